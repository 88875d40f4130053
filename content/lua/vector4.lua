local getters = require "base/vectors"(Vector4, {"x", "y", "z", "w"}, {zero = {0, 0, 0, 0}, one = {1, 1, 1, 1}})
require "base/lengths"(Vector4, getters)
