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

return function(folder)
    Picture.Write(folder .. "/effects/smoke.png", 128, 128, Smoke)
    Picture.Write(folder .. "/effects/feather.png", 64, 64, Feather)
end
