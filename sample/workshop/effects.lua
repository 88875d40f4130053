-- Pictures of what flies through the air.

local Picture = require "picture"

-- Soft to the edge, with lumps.
local function Smoke(x, y)
    local angle, distance = math.atan2(y - 0.5, x - 0.5), 2 * math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2)
    local thick = math.max(0, 1 - distance / (0.9 + 0.05 * math.sin(2 * angle + 1) + 0.05 * math.sin(3 * angle)))
    local shade = 0.85 + 0.15 * y
    return shade, shade, shade, thick * thick * (3 - 2 * thick)
end

-- A bent quill with a vane on both sides, which has a few slits. It lies aslant.
local function Feather(x, y)
    x, y = 0.5 + 0.7 * (x - 0.5) - 0.7 * (y - 0.5), 0.5 + 0.7 * (x - 0.5) + 0.7 * (y - 0.5)
    local across = (x - 0.5 - 0.22 * (y - 0.5) ^ 2 + 0.03) / 0.21
    local wide = y < 0.2 and 0.05 or math.sin(math.pi * ((y - 0.2) / 0.78) ^ 0.8) ^ 0.6
    if y > 0.97 or y < 0.03 or math.abs(across) > wide then return 1, 1, 1, 0 end
    local isSlit = math.abs(across) > 0.45 and (9 * y - 1.2 * math.abs(across)) % 3 < 0.25
    local shade = math.abs(across) < 0.07 and 0.8 or 0.97 - 0.05 * math.sin(40 * (y - 0.25 * math.abs(across)))
    return shade, shade, 0.97 * shade, isSlit and 0 or 1
end

-- The way of a blade from the upper right to the left, bright where it is.
local function Slash(x, y)
    x, y = x - 0.62, y - 0.38
    local angle, distance = (math.atan2(y, x) / math.pi + 2.1) % 2, math.sqrt(x ^ 2 + y ^ 2)
    if angle > 1 then return 1, 1, 1, 0 end
    local thin = math.max(0, 1 - math.abs(distance - 0.42) / (0.005 + 0.06 * math.sin(math.pi * angle)))
    return 1, 1, 0.92, thin ^ 0.7 * angle ^ 0.8
end

-- The sole of a boot, heel below.
local function Print(x, y)
    local width = y < 0.32 and 0.27 or 0.36
    local middle = y < 0.32 and 0.18 or 0.66
    local reach = ((x - 0.5) / width) ^ 2 + ((y - middle) / (y < 0.32 and 0.17 or 0.33)) ^ 2
    return 1, 1, 1, math.max(0, math.min(1, 3 * (1 - reach))) * (0.75 + 0.25 * math.sin(60 * y))
end

local function Spark(x, y)
    local near = math.max(0, 1 - 2 * math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2))
    return 1, 1, 1, math.min(1, 0.35 * near + 2.5 * near ^ 4)
end

-- Two stalks, one across the other.
local function Stalks(x, y)
    for _, lean in ipairs {-0.55, 0.8} do
        local off = x - 0.5 - lean * (y - 0.5) - 0.1 * math.sin(4 * y)
        if math.abs(off) < 0.05 and math.abs(y - 0.5) < 0.42 then return 0.93, 0.78 - 2 * math.abs(off), 0.4, 1 end
    end
    return 0.9, 0.7, 0.4, 0
end

-- Three arcs of a circle that chase each other, and a dot.
local function Mark(x, y)
    local distance, angle = 2 * math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2), math.atan2(y - 0.5, x - 0.5)
    local along = (1.5 * angle / math.pi) % 1 -- of the arc
    local wide = 0.2 * along ^ 0.7
    local arc = along < 0.82 and 1 - math.abs(distance - 0.76) / (wide + 0.01) or 0
    return 1, 1, 1, math.max(0, math.min(1, math.max(4 * arc, 12 * (0.14 - distance))))
end

-- Grains, each of which goes at its own time.
local function Dissolve(x, y)
    local grain = 43758.5453 * math.sin(127.1 * math.floor(24 * x) + 311.7 * math.floor(24 * y)) % 1
    return grain, grain, grain
end

return function(folder)
    Picture.Write(folder .. "/effects/smoke.png", 128, 128, Smoke)
    Picture.Write(folder .. "/effects/feather.png", 64, 64, Feather)
    Picture.Write(folder .. "/effects/slash.png", 128, 128, Slash)
    Picture.Write(folder .. "/effects/straw.png", 32, 32, Stalks)
    Picture.Write(folder .. "/effects/print.png", 32, 64, Print)
    Picture.Write(folder .. "/effects/spark.png", 32, 32, Spark)
    Picture.Write(folder .. "/effects/mark.png", 128, 128, Mark)
    Picture.Write(folder .. "/Resources/Dissolve.png", 24, 24, Dissolve)
end
