-- The road: from the place where rocks have buried it through the village to the mill and the town.

local Curve = require "curve"

local road = {middle = {}} -- a place every three metres or so
local places = {
    {-80, -150}, {-76, -138}, {-67.7, -129.4}, {-59, -120.4}, {-48.9, -108.4}, {-40.5, -96.4}, {-32.5, -84.4}, {-24, -72.4}, {-15.9, -60.4}, {-9.6, -48.4},
    {-6.5, -40}, {-3.9, -31}, {-1.7, -22}, {-0.4, -13}, {0.5, -4}, {0.9, 5}, {0.6, 14}, {-0.2, 23}, {-0.8, 32}, {-0.8, 41}, {-0.1, 50}, {2, 59}, {4.5, 68}, {7, 77},
    {11.8, 91.4}, {17.9, 103.4}, {25.5, 115.4}, {33.1, 127.4}, {40.1, 139.4}, {47.5, 151.4}, {56.6, 163.4}, {67, 175.4}, {77.1, 187.4}, {86.5, 199.4},
    {96.2, 211.4}, {107.5, 223.4}, {116.9, 232.4},
}
local GetPlace = Curve(places)
for part = 0, 4 * (#places - 1) do road.middle[part + 1] = {GetPlace(part / 4)} end

function road.DistanceTo(x, z)
    local nearest = math.huge
    for _, place in ipairs(road.middle) do nearest = math.min(nearest, (place[1] - x) ^ 2 + (place[2] - z) ^ 2) end
    return math.sqrt(nearest)
end

return road
