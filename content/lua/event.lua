-- A list of functions, perhaps each with an object that it gets first. Called in order of adding.

Event = Class("Event")

local weak = {__mode = "k"}
local socket = require "socket.core"
local getinfo, getlocal = debug.getinfo, debug.getlocal
local deepest = 200

-- An entry of `functions` has its function as `call`, or false once it is taken out. Equal ones form a ring, so that the oldest is found at once:
-- `newest[f][object]` is the last, and `next` of that the first.
function Event:Init(name)
    self.name = name
    self.functions, self.count, self.gaps, self.newest = {}, 0, 0, setmetatable({}, weak)
    self.depth, self.limit, self.isEndless = 0, deepest, false
end

local function takeOut(self, entry)
    local newest, object = self.newest[entry.call], entry.object
    local before = newest[object]
    while before.next ~= entry do before = before.next end
    before.next = entry.next
    if newest[object] == entry then newest[object] = before ~= entry and before or nil end
    entry.call, self.gaps = false, self.gaps + 1
end

-- Makes a new list, as a call of Fire may still be on its way through the old one.
local function closeGaps(self)
    if self.gaps * 2 <= self.count then return end
    local functions, count = {}, 0
    for i = 1, self.count do
        local entry = self.functions[i]
        if entry.call then
            count = count + 1
            functions[count] = entry
        end
    end
    self.functions, self.count, self.gaps = functions, count, 0
end

function Event:Add(f, object)
    if type(f) ~= "function" then
        local advice = type(self) == "function" and ": write ':' before Add, not '.'" or ""
        error("bad argument #1 to 'Add' (function expected, got " .. type(f) .. ")" .. advice, 2)
    end
    closeGaps(self)
    object = object or false
    local entry, newest = {call = f, object = object}, self.newest[f]
    if not newest then
        newest = {}
        self.newest[f] = newest
    end
    local last = newest[object] or entry
    entry.next, last.next, newest[object] = last.next or entry, entry, entry
    self.count = self.count + 1
    self.functions[self.count] = entry
end

-- The oldest equal pair.
function Event:Remove(f, object)
    local newest = self.newest[f]
    local last = newest and newest[object or false]
    if last then takeOut(self, last.next) end
end

function Event:Clear()
    for i = 1, self.count do
        if self.functions[i].call then takeOut(self, self.functions[i]) end
    end
end

-- How many calls of Fire have led here, counted up to `most`.
local function countCalls(self, most)
    local calls, level = 0, 4
    local frame = getinfo(level, "f")
    while frame and calls < most do
        if frame.func == Event.Fire and select(2, getlocal(level, 1)) == self then calls = calls + 1 end
        level = level + 1
        frame = getinfo(level, "f")
    end
    return calls
end

-- `depth` also has the calls whose routine was stopped while a function waited. So at `limit` those that are really under way are counted.
local function isResting(self)
    local calls = countCalls(self, self.isEndless and 1 or deepest)
    if calls == deepest then
        self.isEndless, self.limit = true, 0
        error("stack overflow: functions of the event '" .. tostring(self.name) .. "' fire it again, without end. Let them return if nothing is left to do", 3)
    end
    if self.isEndless and calls > 0 then return true end
    self.isEndless, self.limit = false, self.depth + deepest - calls
end

-- Whatever is raised becomes a text, as authors may raise tables, too.
local function trace(message)
    return debug.traceback(tostring(message), 2)
end

-- Who is added meanwhile waits for the next time, who is removed is not called any more. Whoever fails is logged, and called again next time.
-- If functions fire the event again without end, that is told once, and until the first call is over there are no further ones.
function Event:Fire(...)
    local depth = self.depth
    if depth >= self.limit and isResting(self) then return end
    closeGaps(self)
    self.depth = depth + 1
    local functions = self.functions
    for i = 1, self.count do
        local entry = functions[i]
        local f, object = entry.call, entry.object
        if f then
            local isDone, message
            if object then isDone, message = xpcall(f, trace, object, ...)
            else isDone, message = xpcall(f, trace, ...) end
            if not isDone then self:Fail(entry, message) end
        end
    end
    self.depth = depth
end

function Event:Fail(_, message) print_error(message) end

-- Whoever fails here may fail in each frame, and is told once a second, with how often he did.
local Beat = Class("Beat", Event)

function Beat:Fail(entry, message)
    local now = socket.gettime()
    entry.failures = (entry.failures or 0) + 1
    if entry.toldAt and math.abs(now - entry.toldAt) < 1 then return end
    print_error((entry.failures > 1 and entry.failures .. " times: " or "") .. message)
    entry.toldAt, entry.failures = now, 0
end

UpdateBeat = Beat.New("UpdateBeat")            -- gets scaled and unscaled time
LateUpdateBeat = Beat.New("LateUpdateBeat")
FixedUpdateBeat = Beat.New("FixedUpdateBeat")  -- gets the step
