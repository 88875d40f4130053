-- Where the stick leads: straight on, and along whatever bars the way. Each remembers that for ways of one length.

local Steering = {}
Steering.__index = Steering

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
function Steering:Find(from, way)
    if IsFree(from, way) then
        self.aim = nil
        return from + way
    end
    local back = way * -0.3 -- out of the notches that the rims of ground have
    if IsFree(from, back) then from = from + back end
    if not self.aim or Vector3.Angle(self.aim, way) > 20 then
        local far = way * 2 -- so that he sees which end of a wall is near
        local left, right = FindTurn(from, far, -1) or 180, FindTurn(from, far, 1) or 180
        self.aim, self.sides = way, left < right and {-1, 1} or {1, -1} -- 1 is to the right; the one that he takes first
    end
    while self.sides[1] do
        local turn = FindTurn(from, way, self.sides[1])
        if turn then return from + Turn(way, self.sides[1] * turn) end
        table.remove(self.sides, 1)
    end
end

-- The player lets go: the next time all sides are open again.
function Steering:Forget() self.aim = nil end

return function() return setmetatable({}, Steering) end
