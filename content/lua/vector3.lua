local constants = {
    zero = {0, 0, 0}, one = {1, 1, 1}, up = {0, 1, 0}, down = {0, -1, 0}, left = {-1, 0, 0}, right = {1, 0, 0}, forward = {0, 0, 1}, back = {0, 0, -1},
}
local getters = require "base/vectors"(Vector3, {"x", "y", "z"}, constants)
require "base/lengths"(Vector3, getters)

function Vector3.Cross(a, b)
    return Vector3.New(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x)
end
