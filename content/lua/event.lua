-- A list of functions, perhaps each with an object that it gets first. Called in order of adding.

Event = Class("Event")

local weak = {__mode = "k"}

-- Equal pairs form a ring by their places, so that the oldest is found at once: `newest[f][object]` is the last, and `next` of that the first.
function Event:Init(name)
    self.name = name
    self.functions, self.selves, self.count, self.gaps = {}, {}, 0, 0
    self.newest, self.next = setmetatable({}, weak), {}
    self.firing, self.isEndless = 0, false
end

local function append(self, f, object)
    local place, next, newest = self.count + 1, self.next, self.newest[f]
    self.functions[place], self.selves[place], self.count = f, object, place
    if not newest then
        newest = {}
        self.newest[f] = newest
    end
    local last = newest[object]
    next[place] = last and next[last] or place
    if last then next[last] = place end
    newest[object] = place
end

local function takeOut(self, place)
    local next, object, newest = self.next, self.selves[place], self.newest[self.functions[place]]
    local before = newest[object]
    while next[before] ~= place do before = next[before] end
    next[before] = next[place]
    if newest[object] == place then newest[object] = before ~= place and before or nil end
    self.functions[place], self.selves[place], self.gaps = false, false, self.gaps + 1
end

local function closeGaps(self)
    if self.firing > 0 or self.gaps * 2 <= self.count then return end
    local functions, selves, newest, count = self.functions, self.selves, self.newest, self.count
    for i = 1, count do
        if functions[i] then newest[functions[i]][selves[i]] = nil end
    end
    self.count, self.gaps = 0, 0
    for i = 1, count do
        local f, object = functions[i], selves[i]
        functions[i], selves[i] = nil, nil
        if f then append(self, f, object) end
    end
end

function Event:Add(f, object)
    if type(f) ~= "function" then
        local advice = type(self) == "function" and ": write ':' before Add, not '.'" or ""
        error("bad argument #1 to 'Add' (function expected, got " .. type(f) .. ")" .. advice, 2)
    end
    closeGaps(self)
    append(self, f, object or false)
end

-- The oldest equal pair.
function Event:Remove(f, object)
    local newest = self.newest[f]
    local last = newest and newest[object or false]
    if last then takeOut(self, self.next[last]) end
end

function Event:Clear()
    for i = 1, self.count do
        if self.functions[i] then takeOut(self, i) end
    end
end

local deepest = 200

-- Who is added meanwhile waits for the next time, who is removed is not called any more. Whoever fails is logged, and called again next time.
-- If functions fire the event again without end, that is told once, and until the first call is over there are no further ones.
function Event:Fire(...)
    if self.isEndless then return end
    if self.firing == deepest then
        self.isEndless = true
        error("stack overflow: functions of the event '" .. tostring(self.name) .. "' fire it again, without end. Let them return if nothing is left to do", 2)
    end
    closeGaps(self)
    self.firing = self.firing + 1
    local functions, selves = self.functions, self.selves
    for i = 1, self.count do
        local f, object = functions[i], selves[i]
        if f then
            local isDone, message
            if object then isDone, message = xpcall(f, debug.traceback, object, ...)
            else isDone, message = xpcall(f, debug.traceback, ...) end
            if not isDone then self:Fail(i, message) end
        end
    end
    self.firing = self.firing - 1
    if self.firing == 0 then self.isEndless = false end
end

function Event:Fail(_, message) print_error(message) end

-- Whoever fails here would fail again in each frame, and is taken out. The first error is raised when all others have run.
local Beat = Class("Beat", Event)

function Beat:Fail(place, message)
    if self.functions[place] then takeOut(self, place) end
    self.failure = self.failure or message
end

function Beat:Fire(...)
    Event.Fire(self, ...)
    local failure = self.failure
    self.failure = nil
    if failure then error(failure, 0) end
end

UpdateBeat = Beat.New("UpdateBeat")            -- gets scaled and unscaled time
LateUpdateBeat = Beat.New("LateUpdateBeat")
FixedUpdateBeat = Beat.New("FixedUpdateBeat")  -- gets the step
