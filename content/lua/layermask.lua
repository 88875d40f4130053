-- A set of layers. Native code has filled in `GetMask`, `NameToLayer` and `LayerToName`.

LayerMask.__index = LayerMask

function LayerMask.New(value) return setmetatable({value = value or 0}, LayerMask) end
function LayerMask.__eq(a, b) return a.value == b.value end
