-- The hill to the south-west: how high it is, and what grows where. A path winds up to its top.

local Glb = require "glb"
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

-- Two pictures of grass, one across the other, lit from above.
local function WriteTuft(path)
    local positions, paint, normals, triangles = {}, {}, {}, {}
    for quad = 0, 1 do
        for corner = 0, 3 do
            local across, up = corner % 2 - 0.5, math.floor(corner / 2)
            for _, number in ipairs(quad == 0 and {0.6 * across, 0.4 * up, 0} or {0, 0.4 * up, 0.6 * across}) do positions[#positions + 1] = number end
            for _, number in ipairs {across + 0.5, 1 - up} do paint[#paint + 1] = number end
            for _, number in ipairs {0, 1, 0} do normals[#normals + 1] = number end
        end
        for _, corner in ipairs {0, 1, 3, 0, 3, 2} do triangles[#triangles + 1] = 4 * quad + corner end
    end
    local glb = Glb.New()
    local attributes = {POSITION = glb:AddNumbers("float", 3, positions), TEXCOORD_0 = glb:AddNumbers("float", 2, paint), NORMAL = glb:AddNumbers("float", 3, normals)}
    glb:Add("materials", {name = "Tufts"})
    glb:AddNode {name = "Tuft", mesh = glb:Add("meshes", {name = "Tuft", primitives = {{attributes = attributes, indices = glb:AddNumbers("uint16_t", 1, triangles), material = 0}}})}
    glb:Write(path)
end

return function(folder)
    WriteTuft(folder .. "/models/tuft.glb")
    Picture.Write(folder .. "/materials/earth.png", 256, 256, Earth) -- as large as the picture of the grass
    Picture.WriteHeights(folder .. "/materials/hill.png", 129, HeightAt)
    local function GrassAt(x, y) return 1 - PathAt(x, y) end
    local function TuftsAt(x, y) return (x - 0.5) ^ 2 + (y - 0.5) ^ 2 < 0.44 ^ 2 and GrassAt(x, y) or 0 end -- beyond it is below the land
    for name, share in pairs {hillgrass = GrassAt, hillpath = PathAt, hilltufts = TuftsAt} do
        Picture.Write(folder .. "/materials/" .. name .. ".png", 128, 128, function(x, y)
            local value = math.min(1, share(x, y))
            return value, value, value
        end)
    end
end
