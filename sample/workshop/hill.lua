-- The hill to the south-west: how high it is, and what grows where. A path winds up to its top.

local Picture = require "picture"

local function HeightAt(x, y)
    local away = 2 * math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2)
    local height = (1 + math.cos(math.pi * math.min(away / 0.94, 1))) / 2
    return height * (0.92 + 0.04 * math.sin(26 * x) * math.cos(21 * y))
end

-- Half a turn round the top, from the village up.
local function PathAt(x, y)
    local away, angle = math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2), math.atan2(y - 0.5, x - 0.5)
    return math.max(0, 1 - math.abs(away - 0.47 * (1 - (angle + 0.6) / 4)) / 0.025) * ((angle > -0.6 and angle < 3) and 1 or 0)
end

local function Earth(x, y)
    local function Wave(count, shift) return math.sin(2 * math.pi * (count * x + shift)) * math.cos(2 * math.pi * (count * y - shift)) end
    return Picture.Mix("#7C5C38", "#B8946A", 0.5 + 0.2 * Wave(3, 0.1) + 0.16 * Wave(7, 0.4) + 0.14 * Wave(19, 0.7))
end

return function(folder)
    Picture.Write(folder .. "/materials/earth.png", 256, 256, Earth) -- as large as the picture of the grass
    Picture.WriteHeights(folder .. "/materials/hill.png", 129, HeightAt)
    for name, share in pairs {hillgrass = function(x, y) return 1 - PathAt(x, y) end, hillpath = PathAt} do
        Picture.Write(folder .. "/materials/" .. name .. ".png", 128, 128, function(x, y)
            local value = math.min(1, share(x, y))
            return value, value, value
        end)
    end
end
