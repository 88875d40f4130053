-- The base scripts, in the order in which they build on each other.
for _, name in ipairs {"class", "list", "event", "vector2", "vector3", "vector4", "quaternion", "color", "ray", "bounds", "layermask", "each", "routine"} do
    require("base/" .. name)
end
