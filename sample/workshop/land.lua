-- How high the land lies beyond the village, for what stands on it.

local Glb = require "glb"

local side = 16 -- of the squares that triangles are found by
local squares = {}

local function Gather()
    local content, read = Glb.Read "sample/assets/models/hills.glb"
    local surface = content.meshes[1].primitives[1]
    local numbers, corners = read(surface.attributes.POSITION), read(surface.indices)
    for i = 1, #corners, 3 do
        local triangle = {}
        for k = 0, 2 do
            local at = 3 * corners[i + k]
            triangle[k + 1] = {x = -numbers[at + 1], y = numbers[at + 2], z = numbers[at + 3]}
        end
        local a, b, c = unpack(triangle)
        for x = math.floor(math.min(a.x, b.x, c.x) / side), math.floor(math.max(a.x, b.x, c.x) / side) do
            for z = math.floor(math.min(a.z, b.z, c.z) / side), math.floor(math.max(a.z, b.z, c.z) / side) do
                local key = x .. " " .. z
                squares[key] = squares[key] or {}
                table.insert(squares[key], triangle)
            end
        end
    end
end
Gather()

return function(x, z)
    for _, triangle in ipairs(squares[math.floor(x / side) .. " " .. math.floor(z / side)]) do
        local a, b, c = unpack(triangle)
        local area = (b.z - c.z) * (a.x - c.x) + (c.x - b.x) * (a.z - c.z)
        local first = ((b.z - c.z) * (x - c.x) + (c.x - b.x) * (z - c.z)) / area
        local second = ((c.z - a.z) * (x - c.x) + (a.x - c.x) * (z - c.z)) / area
        if first > -1e-6 and second > -1e-6 and first + second < 1 + 1e-6 then return first * a.y + second * b.y + (1 - first - second) * c.y end
    end
    error(("there is no land at %g, %g"):format(x, z))
end
