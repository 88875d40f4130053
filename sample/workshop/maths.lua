-- Vectors and rotations, as the game's scripts know them. What native code does for those stands here.

Vector3, Quaternion = {}, {}

local function About(axis, degrees)
    local sine = math.sin(math.rad(degrees) / 2)
    return Quaternion.New(axis.x * sine, axis.y * sine, axis.z * sine, math.cos(math.rad(degrees) / 2))
end
function Quaternion.Euler(x, y, z) return About(Vector3.up, y) * About(Vector3.right, x) * About(Vector3.forward, z) end

table.insert(package.loaders, function(name) return loadfile("content/lua/" .. name:gsub("^base/", "") .. ".lua") end)
require "base/vector3"
require "base/quaternion"
