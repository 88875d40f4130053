-- A binary glTF file on its way: what refers to its bytes, and the bytes. glTF counts x to the left, so x turns, and with it all that depends on
-- the hand.

local ffi = require "ffi"

local Glb = {}
Glb.__index = Glb

-- Keys in order, so that the same model is always the same file.
local function ToJson(value)
    if type(value) == "string" then return ("%q"):format(value) end
    if type(value) ~= "table" then return tostring(value) end
    local parts, keys = {}, {}
    for _, element in ipairs(value) do parts[#parts + 1] = ToJson(element) end
    if #parts > 0 then return "[" .. table.concat(parts, ",") .. "]" end
    for key in pairs(value) do keys[#keys + 1] = key end
    table.sort(keys)
    for _, key in ipairs(keys) do parts[#parts + 1] = ToJson(key) .. ":" .. ToJson(value[key]) end
    return "{" .. table.concat(parts, ",") .. "}"
end

function Glb.New() return setmetatable({parts = {}, size = 0, content = {asset = {version = "2.0"}, scene = 0, scenes = {{}}}}, Glb) end

-- Each gives the number by which others refer to what was added, from 0 on.
function Glb:Add(list, thing)
    local all = self.content[list] or {}
    self.content[list] = all
    all[#all + 1] = thing
    return #all - 1
end

function Glb:AddNode(node, parent)
    local index = self:Add("nodes", node)
    local above, list = self.content.scenes[1], "nodes"
    if parent then above, list = self.content.nodes[parent + 1], "children" end
    above[list] = above[list] or {}
    table.insert(above[list], index)
    return index
end

function Glb:AddBytes(bytes)
    local view = self:Add("bufferViews", {buffer = 0, byteOffset = self.size, byteLength = #bytes})
    bytes = bytes .. ("\0"):rep(-#bytes % 4)
    self.parts[#self.parts + 1], self.size = bytes, self.size + #bytes
    return view
end

local kinds = {float = 5126, uint8_t = 5121, uint16_t = 5123}
local shapes = {"SCALAR", "VEC2", "VEC3", "VEC4", [16] = "MAT4"}
function Glb:AddNumbers(kind, size, numbers)
    local bytes = ffi.string(ffi.new(kind .. "[?]", #numbers, numbers), #numbers * ffi.sizeof(kind))
    return self:Add("accessors", {bufferView = self:AddBytes(bytes), componentType = kinds[kind], count = #numbers / size, type = shapes[size]})
end

function Glb.Position(v) return {-v.x, v.y, v.z} end
function Glb.Rotation(q) return {q.x, -q.y, -q.z, q.w} end

function Glb:Write(path)
    local function ToBytes(number) return ffi.string(ffi.new("uint32_t[1]", number), 4) end
    self.content.buffers = {{byteLength = self.size}}
    local json = ToJson(self.content)
    json = json .. (" "):rep(-#json % 4)
    local file = assert(io.open(path, "wb"))
    file:write("glTF", ToBytes(2), ToBytes(28 + #json + self.size), ToBytes(#json), "JSON", json, ToBytes(self.size), "BIN\0", unpack(self.parts))
    file:close()
end

-- What such a file says, as tables, and the numbers of its accessors by their number from 0 on.
function Glb.Read(path)
    local file = assert(io.open(path, "rb"))
    local bytes = file:read "*a"
    file:close()
    local function Number(kind, place) return tonumber(ffi.cast("const " .. kind .. "*", ffi.cast("const char*", bytes) + place)[0]) end
    local size = Number("uint32_t", 12)
    local text = bytes:sub(21, 20 + size):gsub("%[", "{"):gsub("%]", "}"):gsub('"([^"]*)"%s*:', '["%1"]=')
    local content = assert(loadstring("return " .. text))()
    return content, function(accessor)
        accessor = content.accessors[accessor + 1]
        local view, kind, width, numbers = content.bufferViews[accessor.bufferView + 1], nil, nil, {}
        for name, code in pairs(kinds) do kind = code == accessor.componentType and name or kind end
        for count, name in pairs(shapes) do width = name == accessor.type and count or width end
        local start = 28 + size + (view.byteOffset or 0) + (accessor.byteOffset or 0)
        for i = 0, accessor.count * width - 1 do numbers[i + 1] = Number(kind, start + i * ffi.sizeof(kind)) end
        return numbers
    end
end

return Glb
