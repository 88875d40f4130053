-- Templates with many objects, a line for each: woods, rows of houses.
--     local wood = Template.New "What grows by the road."
--     wood:Add("models/beech.prefab", "Beech", 12, 3.5, 40, 90, 1.2)
--     wood:Write "sample/assets/models/wood.prefab"

local Template = {}
Template.__index = Template

function Template.New(comment) return setmetatable({comment = comment, lines = {}, counts = {}}, Template) end

local function Number(value) return (("%.2f"):format(value):gsub("%.?0+$", ""):gsub("^%-0$", "0")) end

-- At a place, turned by degrees about the upright axis, and larger or smaller.
function Template:Add(prefab, name, x, y, z, turn, size)
    self.counts[name] = (self.counts[name] or 0) + 1
    local pose = ('"localPosition": [%s, %s, %s]'):format(Number(x), Number(y), Number(z))
    if (turn or 0) % 360 ~= 0 then pose = pose .. (', "localRotation": [0, %s, 0]'):format(Number(turn % 360)) end
    if (size or 1) ~= 1 then pose = pose .. (', "localScale": [%s, %s, %s]'):format(Number(size), Number(size), Number(size)) end
    table.insert(self.lines, ('    { "prefab": "%s", "name": "%s %d", "components": [{ "Transform": { %s } }] }'):format(prefab, name, self.counts[name], pose))
end

function Template:Write(path)
    local file = assert(io.open(path, "wb"))
    file:write("// ", self.comment, " `sample/workshop` makes it.\n{\n  \"children\": [\n", table.concat(self.lines, ",\n"), "\n  ]\n}\n")
    file:close()
end

return Template
