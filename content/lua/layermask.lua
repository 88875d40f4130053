-- A set of layers. Native code has filled in `NameToLayer` and `LayerToName`.

local bit = require "bit"

LayerMask.__index = LayerMask

function LayerMask.New(value) return setmetatable({value = value or 0}, LayerMask) end
function LayerMask.__eq(a, b) return a.value == b.value end

function LayerMask.GetMask(...)
    local value = 0
    for _, name in ipairs {...} do
        local layer = LayerMask.NameToLayer(name)
        if layer >= 0 then value = bit.bor(value, bit.lshift(1, layer)) end
    end
    return value
end
