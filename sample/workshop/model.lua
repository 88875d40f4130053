-- Figures and things for the sample: shapes, bones that carry them, clips that move the bones, and one picture for all colours.
--     local flag = Model.New {cloth = "#C03030", wood = "#7A5030"}
--     flag:Bone("Pole", nil, 0, 0, 0)
--     flag:Bone("Cloth", "Pole", 0, 1.8, 0)
--     flag:Mesh "Flag"
--     flag:Tube {paint = "wood", {0, 0, 0, 0.03, 0.03, "Pole"}, {0, 2.1, 0, 0.03}}
--     flag:Tube {paint = "cloth", sides = 4, isEdged = true, {0, 1.8, 0, 0.01, 0.2, "Cloth"}, {1, 1.8, 0, 0.01, 0.2}}
--     flag:Clip("wave", 2, function(t, turn) turn("Cloth", 0, 20 * Model.Wave(t), 0) end)
--     flag:Write "sample/assets/props/flag.glb"
-- Positions and turns count as in the scene, for a figure that stands at (0, 0, 0) and looks along z.

require "maths"
local Glb = require "glb"
local Picture = require "picture"
local Tube = require "tube"

local Model = {}
Model.__index = Model

local edge = 1 / 16 -- of each paint, which no shape shows: from afar it mixes with the next one

-- A paint is a colour, or a function that gives red, green and blue for each point of a shape: `along` it and `up` from its belly to its back.
function Model.New(paints)
    local model = setmetatable({paints = {}, bones = {}, meshes = {}, clips = {}}, Model)
    for name in pairs(paints) do table.insert(model.paints, name) end
    table.sort(model.paints)
    for i, name in ipairs(model.paints) do
        local paint = paints[name]
        model.paints[name] = {column = i - 1, ColorAt = type(paint) == "function" and paint or function() return Picture.Color(paint) end}
    end
    return model
end

-- The turn, too, counts from the figure and not from the parent. It matters only to what hangs on the bone.
function Model:Bone(name, parent, x, y, z, turnX, turnY, turnZ)
    local bone = {name = name, parent = self.bones[parent], index = #self.bones}
    bone.position, bone.rotation = Vector3.New(x, y, z), Quaternion.Euler(turnX or 0, turnY or 0, turnZ or 0)
    self.bones[#self.bones + 1], self.bones[name] = bone, bone
end

-- The shapes that follow belong to it. "Body_LOD1" is a reduced "Body".
function Model:Mesh(name) table.insert(self.meshes, {name = name, corners = {}, triangles = {}}) end

-- See `tube.lua`.
function Model:Tube(shape)
    local mesh, column = self.meshes[#self.meshes], self.paints[shape.paint].column
    for _, triangle in ipairs(Tube(shape)) do
        for _, corner in ipairs(triangle) do
            if not corner.index then
                corner.index = #mesh.corners
                corner.u = (column + edge + (1 - 2 * edge) * corner.along) / #self.paints
                corner.v = 1 - edge - (1 - 2 * edge) * corner.up
                table.insert(mesh.corners, corner)
            end
        end
        for _, i in ipairs {1, 3, 2} do table.insert(mesh.triangles, triangle[i].index) end
    end
end

-- `pose(t, turn, move)` tells the pose at each moment t from 0 to 1. It calls the other two, each with a bone and three numbers, for the same bones
-- at all moments. A bone also follows its parent.
function Model:Clip(name, seconds, pose) table.insert(self.clips, {name = name, seconds = seconds, pose = pose}) end

-- To and fro, once between 0 and 1.
function Model.Wave(t) return math.sin(2 * math.pi * t) end

-- Softly through values at moments: Model.Through(t, {0, 0}, {0.3, 60}, {1, 0}).
function Model.Through(t, ...)
    local keys = {...}
    for i = 2, #keys do
        local from, to = keys[i - 1], keys[i]
        if t <= to[1] then
            local part = (t - from[1]) / (to[1] - from[1])
            return from[2] + (to[2] - from[2]) * part * part * (3 - 2 * part)
        end
    end
    return keys[#keys][2]
end

-- As seen from the parent, after a move or turn that counts from the figure.
local function LocalPosition(bone, move)
    if not bone.parent then return bone.position + move end
    return Quaternion.Inverse(bone.parent.rotation) * (bone.position - bone.parent.position + move)
end
local function LocalRotation(bone, turn)
    if not bone.parent then return turn * bone.rotation end
    return Quaternion.Inverse(bone.parent.rotation) * turn * bone.rotation
end

local function AddBones(glb, bones)
    local joints, matrices = {}, {}
    for i, bone in ipairs(bones) do
        local position, rotation = LocalPosition(bone, Vector3.zero), LocalRotation(bone, Quaternion.New())
        local node = {name = bone.name, translation = Glb.Position(position), rotation = Glb.Rotation(rotation)}
        joints[i] = glb:AddNode(node, bone.parent and joints[bone.parent.index + 1])
        -- The way from the figure to the bone, column by column.
        local back = Quaternion.Inverse(Quaternion.New(unpack(Glb.Rotation(bone.rotation))))
        for column, axis in ipairs {Vector3.right, Vector3.up, Vector3.forward, -Vector3.New(unpack(Glb.Position(bone.position)))} do
            local v = back * axis
            for _, number in ipairs {v.x, v.y, v.z, column == 4 and 1 or 0} do matrices[#matrices + 1] = number end
        end
    end
    if #bones > 0 then glb:Add("skins", {joints = joints, inverseBindMatrices = glb:AddNumbers("float", 16, matrices)}) end
end

local function AddMesh(glb, bones, mesh)
    local hasBones, positions, paint, joints, weights = #bones > 0, {}, {}, {}, {}
    local function Add(numbers, ...) for _, number in ipairs {...} do numbers[#numbers + 1] = number end end
    for _, corner in ipairs(mesh.corners) do
        Add(positions, unpack(Glb.Position(corner.position)))
        Add(paint, corner.u, corner.v)
        if hasBones then
            Add(joints, bones[corner.bones[1]].index, bones[corner.bones[2]].index, 0, 0)
            Add(weights, 1 - corner.bones.share, corner.bones.share, 0, 0)
        end
    end
    local attributes = {POSITION = glb:AddNumbers("float", 3, positions), TEXCOORD_0 = glb:AddNumbers("float", 2, paint)}
    if hasBones then attributes.JOINTS_0, attributes.WEIGHTS_0 = glb:AddNumbers("uint8_t", 4, joints), glb:AddNumbers("float", 4, weights) end
    local surface = {attributes = attributes, indices = glb:AddNumbers("uint16_t", 1, mesh.triangles), material = 0}
    glb:AddNode {name = mesh.name, mesh = glb:Add("meshes", {name = mesh.name, primitives = {surface}}), skin = hasBones and 0 or nil}
end

local function AddClip(glb, bones, clip)
    local frames, times, tracks = math.max(1, math.floor(30 * clip.seconds + 0.5)), {}, {}
    local function Note(name, path, values)
        local track = tracks[name .. path]
        if not track then
            track = {target = {node = bones[name].index, path = path}, values = {}}
            tracks[#tracks + 1], tracks[name .. path] = track, track
        end
        for _, value in ipairs(values) do table.insert(track.values, value) end
    end
    local function NoteTurn(name, ...) Note(name, "rotation", Glb.Rotation(LocalRotation(bones[name], Quaternion.Euler(...)))) end
    local function NoteMove(name, ...) Note(name, "translation", Glb.Position(LocalPosition(bones[name], Vector3.New(...)))) end
    for frame = 0, frames do
        times[frame + 1] = frame / frames * clip.seconds
        clip.pose(frame / frames, NoteTurn, NoteMove)
    end
    local animation, input = {name = clip.name, samplers = {}, channels = {}}, glb:AddNumbers("float", 1, times)
    for i, track in ipairs(tracks) do
        animation.samplers[i] = {input = input, output = glb:AddNumbers("float", #track.values / #times, track.values)}
        animation.channels[i] = {sampler = i - 1, target = track.target}
    end
    glb:Add("animations", animation)
end

function Model:Write(path)
    local glb = Glb.New()
    AddBones(glb, self.bones)
    for _, mesh in ipairs(self.meshes) do AddMesh(glb, self.bones, mesh) end
    for _, clip in ipairs(self.clips) do AddClip(glb, self.bones, clip) end
    if #self.paints == 0 then return glb:Write(path) end
    local picture = Picture.Encode(64 * #self.paints, 64, function(x, y)
        local column, along = math.modf(x * #self.paints)
        return self.paints[self.paints[column + 1]].ColorAt((along - edge) / (1 - 2 * edge), (y - edge) / (1 - 2 * edge))
    end)
    glb:Add("images", {name = "Paint", mimeType = "image/png", bufferView = glb:AddBytes(picture)})
    glb:Add("textures", {source = 0})
    glb:Add("materials", {name = "Paint", pbrMetallicRoughness = {baseColorTexture = {index = 0}, metallicFactor = 0}})
    glb:Write(path)
end

return Model
