-- A box along the axes, kept as centre and half sizes.

local getters = {
    size = function(box) return box.extents * 2 end,
    min = function(box) return box.center - box.extents end,
    max = function(box) return box.center + box.extents end,
}
function Bounds.__index(box, name)
    local getter = getters[name]
    if getter then return getter(box) end
    return Bounds[name]
end

function Bounds.New(center, size)
    return setmetatable({center = center or Vector3.zero, extents = (size or Vector3.zero) / 2}, Bounds)
end
function Bounds.__eq(a, b) return a.center == b.center and a.extents == b.extents end

local function corners(other)  -- of a box or a point
    if rawget(other, "center") then return other.min, other.max end
    return other, other
end
function Bounds:Intersects(other)
    local a, b = self.min, self.max
    local c, d = corners(other)
    return a.x <= d.x and b.x >= c.x and a.y <= d.y and b.y >= c.y and a.z <= d.z and b.z >= c.z
end
Bounds.Contains = Bounds.Intersects

-- Grows to hold a point or a box.
function Bounds:Encapsulate(other)
    local low, high = corners(other)
    low, high = Vector3.Min(self.min, low), Vector3.Max(self.max, high)
    self.center, self.extents = (low + high) / 2, (high - low) / 2
end
-- By a number or a vector, half of it on each side.
function Bounds:Expand(size)
    if type(size) == "number" then size = Vector3.one * size end
    self.extents = self.extents + size / 2
end
