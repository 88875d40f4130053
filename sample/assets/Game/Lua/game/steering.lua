-- Where the stick leads: to the place, next to where the player points, to which there is a way without a detour. So he goes round trees and along
-- walls, but not along one that doesn't bring him further.

local steering = {}
local sight = 4 -- as far as he looks
local turns = {0, 10, 20, 30, -10, 40, -20, 50, -30, 60, -40, -50, -60} -- at first to the side where he looks already, or he would dither

-- How far a place is the way the player points.
local function GetProgress(from, way, x, z) return (x - from.x) * way.x + (z - from.z) * way.z end

-- The end of the way to a goal, or next to it. None if there is no way, or only a detour.
local function FindEnd(from, goal, distance)
    if not NavMeshFindWay.FindWay(from.x, from.z, goal.x, goal.z, 0) then return end
    local x, z, length = from.x, from.z, 0
    for i = 1, NavMeshFindWay.GetPathLenth() - 1 do
        local nextX, nextZ = NavMeshFindWay.GetPathPoint(i, nil, nil)
        length = length + math.sqrt((nextX - x) ^ 2 + (nextZ - z) ^ 2)
        x, z = nextX, nextZ
    end
    if length < 1.2 * distance then return x, z end
end

-- As far as there is ground, at most so far. None if it ends at once.
function steering.FindStraight(from, way, distance)
    local x, z = NavMeshFindWay.GetLineEndXY(from.x, from.z, from.x + distance * way.x, from.z + distance * way.z, 0, nil, nil)
    if GetProgress(from, way, x, z) > 0.3 then return x, z end
end

-- Who `looks` some way comes from there. None if he is as far as he gets.
function steering.Find(from, looks, way)
    local aheadX, aheadZ = steering.FindStraight(from, way, sight)
    local ahead = aheadX and GetProgress(from, way, aheadX, aheadZ) or 0
    if ahead > sight - 0.5 then return aheadX, aheadZ end
    local side = Vector3.Cross(way, looks).y > 0 and 1 or -1
    for _, distance in ipairs {sight, sight / 2} do
        for _, degrees in ipairs(turns) do
            local x, z = FindEnd(from, from + Quaternion.Euler(0, side * degrees, 0) * way * distance, distance)
            if x and GetProgress(from, way, x, z) > ahead + 0.5 then return x, z end
        end
    end
    return aheadX, aheadZ
end

return steering
