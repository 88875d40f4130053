-- The ground of the village, with a hollow for the pond, and the pond's water. In these files x counts to the left.

local Glb = require "glb"

local pond = {x = -10.6, z = 2, width = 3.5, length = 2.8, depth = 1.1}

local function GetHeight(x, z)
    local fromMiddle = math.sqrt(((x - pond.x) / pond.width) ^ 2 + ((z - pond.z) / pond.length) ^ 2)
    local share = math.max(0, math.min(1, (1 - fromMiddle) / 0.3))
    return -pond.depth * share * share * (3 - 2 * share)
end

-- From one end of the ground to the other, close together only at the pond. The first and the last one lie just below the land around.
local function GetLines(from, to, middle, reach)
    local lines = {from - 4, from}
    for i = -16, 16 do lines[#lines + 1] = middle + reach * i / 16 end
    lines[#lines + 1] = to
    lines[#lines + 1] = to + 4
    return lines
end

local function Write(path, material, positions, triangles, addAttributes)
    local glb = Glb.New()
    local attributes = {POSITION = glb:AddNumbers("float", 3, positions)}
    if addAttributes then addAttributes(glb, attributes) end
    glb:Add("materials", {name = material})
    local surface = {attributes = attributes, indices = glb:AddNumbers("uint16_t", 1, triangles), material = 0}
    glb:AddNode {name = material, mesh = glb:Add("meshes", {name = material, primitives = {surface}})}
    glb:Write(path)
end

local function WriteGround(path)
    local xs, zs = GetLines(-60, 60, pond.x, pond.width), GetLines(-40, 80, pond.z, pond.length)
    local positions, paint, light, triangles = {}, {}, {}, {}
    local function Add(numbers, ...) for _, number in ipairs {...} do numbers[#numbers + 1] = number end end
    for j, z in ipairs(zs) do
        for i, x in ipairs(xs) do
            local isBelow = i == 1 or i == #xs or j == 1 or j == #zs
            Add(positions, x, isBelow and -0.25 or GetHeight(x, z), z)
            Add(paint, x / 3.5, 1 - z / 3.5)
            Add(light, (x + 60) / 120, (80 - z) / 120)
            if i < #xs and j < #zs then
                local a, c = (j - 1) * #xs + i - 1, j * #xs + i
                Add(triangles, a, c, a + 1, a, c - 1, c)
            end
        end
    end
    Write(path, "Grass", positions, triangles, function(glb, attributes)
        attributes.TEXCOORD_0, attributes.TEXCOORD_1 = glb:AddNumbers("float", 2, paint), glb:AddNumbers("float", 2, light)
    end)
end

local function WriteWater(path)
    local positions, triangles, corners = {pond.x, 0, pond.z}, {}, 32
    for i = 1, corners do
        local angle = 2 * math.pi * i / corners
        for _, number in ipairs {pond.x + 0.99 * pond.width * math.cos(angle), 0, pond.z + 0.99 * pond.length * math.sin(angle)} do positions[#positions + 1] = number end
        for _, corner in ipairs {0, i % corners + 1, i} do triangles[#triangles + 1] = corner end
    end
    Write(path, "Water", positions, triangles)
end

return function(folder)
    WriteGround(folder .. "/models/ground.glb")
    WriteWater(folder .. "/models/pond.glb")
end
