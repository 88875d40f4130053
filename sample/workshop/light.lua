-- Gives the land and the road beyond the village their places in the light maps. The wood between village and town has most of the room, as only there
-- fine shadows lie on them.

local Glb = require "glb"

local wood = {36, 142, 191, 323} -- with the mill, from x and z to x and z

-- Where a place between two ends comes to lie between 0 and 1, if what lies from `from` to `to` takes nine tenths.
local function Spread(place, low, from, to, high)
    if place < from then return 0.05 * (place - low) / (from - low) end
    if place > to then return 1 - 0.05 * (high - place) / (high - to) end
    return 0.05 + 0.9 * (place - from) / (to - from)
end

local function Light(folder, file)
    local content, read = Glb.Read("sample/assets" .. file)
    local mesh = content.meshes[1]
    local surface = mesh.primitives[1]
    local positions, places, low, high = read(surface.attributes.POSITION), {}, {math.huge, math.huge}, {-math.huge, -math.huge}
    for i = 1, #positions, 3 do
        for axis, place in ipairs {-positions[i], positions[i + 2]} do low[axis], high[axis] = math.min(low[axis], place), math.max(high[axis], place) end
    end
    for i = 1, #positions, 3 do
        for axis, place in ipairs {-positions[i], positions[i + 2]} do
            places[#places + 1] = Spread(place, low[axis], math.max(low[axis], wood[axis]), math.min(high[axis], wood[axis + 2]), high[axis])
        end
    end
    local glb, attributes = Glb.New(), {}
    for _, name in ipairs {"POSITION", "NORMAL", "TEXCOORD_0"} do
        attributes[name] = glb:AddNumbers("float", name == "TEXCOORD_0" and 2 or 3, read(surface.attributes[name]))
    end
    attributes.TEXCOORD_1 = glb:AddNumbers("float", 2, places)
    glb:Add("materials", {name = content.materials[1].name})
    local lit = {attributes = attributes, indices = glb:AddNumbers("uint16_t", 1, read(surface.indices)), material = 0}
    glb:AddNode {name = mesh.name, mesh = glb:Add("meshes", {name = mesh.name, primitives = {lit}})}
    glb:Write(folder .. file)
end

return function(folder)
    Light(folder, "/models/hills.glb")
    Light(folder, "/models/way.glb")
end
