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

-- Trodden, with pebbles.
local function Earth(x, y)
    local function Wave(across, up, shift) return math.sin(2 * math.pi * (across * x + up * y + shift)) end
    for i = 1, 90 do
        local right, above = (x - 0.6180 * i + 0.5) % 1 - 0.5, (y - 0.7549 * i + 0.5) % 1 - 0.5
        local size = 0.008 + 0.006 * math.sin(7 * i)
        if right ^ 2 + 2 * above ^ 2 < size ^ 2 then return Picture.Mix("#7A6A54", "#D8C8A8", 0.5 + 0.4 * above / size + 0.2 * math.sin(5 * i)) end
    end
    return Picture.Mix("#7C5C38", "#B8946A", 0.5 + 0.12 * Wave(1, 2, 0.3 * Wave(2, -1, 0)) + 0.1 * Wave(3, -2, 0.3 * Wave(1, 3, 0)))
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
