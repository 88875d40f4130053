-- Rotations; a * b turns by b first. Native code has filled in what needs more than a few products: `Euler`, `AngleAxis`, `LookRotation`,
-- `FromToRotation`, `Angle`, `Lerp`, `Slerp` and `EulerAngles`.

local setmetatable, rawget = setmetatable, rawget
local Quaternion, Vector3 = Quaternion, Vector3
local newVector, eulerAngles = Vector3.New, Quaternion.EulerAngles

local function new(x, y, z, w)
    return setmetatable({x = x or 0, y = y or 0, z = z or 0, w = w or 1}, Quaternion)
end
Quaternion.New = new

function Quaternion.Dot(a, b) return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w end
function Quaternion.Inverse(q) return new(-q.x, -q.y, -q.z, q.w) end
function Quaternion:Set(x, y, z, w) self.x, self.y, self.z, self.w = x, y, z, w end
function Quaternion:Clone() return new(self.x, self.y, self.z, self.w) end

function Quaternion.__mul(a, b)
    if rawget(b, "w") then
        return new(a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                   a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z)
    end
    -- v + 2w (a x v) + 2 a x (a x v)
    local x, y, z = 2 * (a.y * b.z - a.z * b.y), 2 * (a.z * b.x - a.x * b.z), 2 * (a.x * b.y - a.y * b.x)
    return newVector(b.x + a.w * x + a.y * z - a.z * y, b.y + a.w * y + a.z * x - a.x * z, b.z + a.w * z + a.x * y - a.y * x)
end

function Quaternion.__eq(a, b) return Quaternion.Dot(a, b) > 0.999999 end
function Quaternion.__tostring(q) return ("(%.2f, %.2f, %.2f, %.2f)"):format(q.x, q.y, q.z, q.w) end
function Quaternion.__index(q, name)
    if name == "eulerAngles" then return eulerAngles(q) end
    return Quaternion[name]
end
setmetatable(Quaternion, {__index = function(_, name) if name == "identity" then return new() end end})
