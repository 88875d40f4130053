-- Where the stick leads: straight on, and along whatever bars the way.

local steering = {}
local aim   -- the way that is barred; none while it is free
local sides -- on which there may be a way past that, the one he takes first: 1 to the right, -1 to the left

local function IsFree(from, way) return NavMeshFindWay.IsWayLine(from.x, from.z, from.x + way.x, from.z + way.z, 0) end

local function Turn(way, degrees) return Quaternion.Euler(0, degrees, 0) * way end

-- The least turn to a side after which all of the way is free, to a degree: with fixed turns he would swing along slanted walls.
local function FindTurn(from, way, side)
    local barred = 0
    for _, free in ipairs {30, 60, 90} do
        if IsFree(from, Turn(way, side * free)) then
            for _ = 1, 5 do
                local middle = (barred + free) / 2
                if IsFree(from, Turn(way, side * middle)) then free = middle else barred = middle end
            end
            return free
        end
        barred = free
    end
end

-- Where to run, as far away as the way is long; nowhere if it is barred and there is none past that. He keeps to a side until the way is free, the
-- player aims elsewhere, or the side ends; then he tries the other.
function steering.Find(from, way)
    if IsFree(from, way) then
        aim = nil
        return from + way
    end
    local back = way * -0.3 -- out of the notches that the rims of ground have
    if IsFree(from, back) then from = from + back end
    if not aim or Vector3.Angle(aim, way) > 20 then
        local far = way * 2 -- so that he sees which end of a wall is near
        local left, right = FindTurn(from, far, -1) or 180, FindTurn(from, far, 1) or 180
        aim, sides = way, left < right and {-1, 1} or {1, -1}
    end
    while sides[1] do
        local turn = FindTurn(from, way, sides[1])
        if turn then return from + Turn(way, sides[1] * turn) end
        table.remove(sides, 1)
    end
end

-- The player lets go: the next time all sides are open again.
function steering.Forget() aim = nil end

return steering
