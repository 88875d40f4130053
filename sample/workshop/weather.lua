-- What rain falls with: drops on their way, and the double cone round the eye on which they are drawn.

local Glb = require "glb"
local Picture = require "picture"

local function Drops(x, y)
    local column = math.floor(64 * x)
    local start, length = (column * 7919 % 97) / 97, 0.05 + 0.06 * (column * 31 % 7) / 7
    local way = (y + start) % 1
    local shade = column % 3 == 0 and way < length and way / length or 0
    return shade, shade, shade
end

local function WriteCone(path)
    local positions, triangles, corners = {0, 8, 0, 0, -8, 0}, {}, 24
    for i = 0, corners - 1 do
        local angle = 2 * math.pi * i / corners
        for _, number in ipairs {2 * math.cos(angle), 0, 2 * math.sin(angle)} do positions[#positions + 1] = number end
        local now, next = 2 + i, 2 + (i + 1) % corners
        for _, corner in ipairs {0, now, next, 1, next, now} do triangles[#triangles + 1] = corner end
    end
    local glb = Glb.New()
    glb:Add("materials", {name = "Rain"})
    local surface = {attributes = {POSITION = glb:AddNumbers("float", 3, positions)}, indices = glb:AddNumbers("uint16_t", 1, triangles), material = 0}
    glb:AddNode {name = "Rain", mesh = glb:Add("meshes", {name = "Rain", primitives = {surface}})}
    glb:Write(path)
end

return function(folder)
    Picture.Write(folder .. "/materials/drops.png", 64, 256, Drops)
    WriteCone(folder .. "/models/rain.glb")
end
