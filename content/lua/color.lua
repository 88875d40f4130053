local constants = {
    white = {1, 1, 1, 1}, black = {0, 0, 0, 1}, gray = {0.5, 0.5, 0.5, 1}, clear = {0, 0, 0, 0},
    red = {1, 0, 0, 1}, green = {0, 1, 0, 1}, blue = {0, 0, 1, 1}, yellow = {1, 0.92156863, 0.015686275, 1},
}
require "base/vectors"(Color, {"r", "g", "b", "a"}, constants)

local new = Color.New
function Color.New(r, g, b, a) return new(r, g, b, a or 1) end
