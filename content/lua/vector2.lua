local constants = {zero = {0, 0}, one = {1, 1}, up = {0, 1}, down = {0, -1}, left = {-1, 0}, right = {1, 0}}
local getters = require "base/vectors"(Vector2, {"x", "y"}, constants)
require "base/lengths"(Vector2, getters)
