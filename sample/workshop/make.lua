-- Makes the sample's figures anew, after a change in this folder:
--     luajit sample/workshop/make.lua [FOLDER]
-- The files go to `sample/assets`, or to another folder of the same form.

jit.off() -- compiled, one run in two hundred gives other numbers
package.path = "sample/workshop/?.lua;" .. package.path
for _, name in ipairs {"ground", "country", "hill", "trees", "wood", "town", "stall", "goose", "hero", "horse", "strawman", "barrel", "effects", "weather", "icons", "sounds"} do require(name)(arg[1] or "sample/assets") end
