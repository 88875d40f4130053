-- A list of functions, perhaps each with an object that it gets first. Called in order of adding.

Event = Class("Event")

function Event:Init(name)
    self.name = name
    self.functions, self.selves, self.count = {}, {}, 0
    self.firing, self.hasGaps = 0, false
end

function Event:Add(f, object)
    if type(f) ~= "function" then error("bad argument #1 to 'Add' (function expected, got " .. type(f) .. ")", 2) end
    local count = self.count + 1
    self.functions[count], self.selves[count], self.count = f, object or false, count
end

local function takeOut(self, place)
    self.functions[place], self.selves[place], self.hasGaps = false, false, true
end

-- The oldest equal pair.
function Event:Remove(f, object)
    object = object or false
    for i = 1, self.count do
        if self.functions[i] == f and self.selves[i] == object then return takeOut(self, i) end
    end
end

function Event:Clear()
    for i = 1, self.count do takeOut(self, i) end
end

local function closeGaps(self)
    local functions, selves, kept = self.functions, self.selves, 0
    for i = 1, self.count do
        local f, object = functions[i], selves[i]
        functions[i], selves[i] = nil, nil
        if f then
            kept = kept + 1
            functions[kept], selves[kept] = f, object
        end
    end
    self.count, self.hasGaps = kept, false
end

-- Who is added meanwhile waits for the next time, who is removed is not called any more. A listener that fails is taken out; the first error
-- is raised when all others have run.
function Event:Fire(...)
    if self.hasGaps and self.firing == 0 then closeGaps(self) end
    self.firing = self.firing + 1
    local functions, selves, failure = self.functions, self.selves, nil
    for i = 1, self.count do
        local f, object = functions[i], selves[i]
        if f then
            local isDone, message
            if object then isDone, message = xpcall(f, debug.traceback, object, ...)
            else isDone, message = xpcall(f, debug.traceback, ...) end
            if not isDone then
                if functions[i] == f then takeOut(self, i) end
                failure = failure or message
            end
        end
    end
    self.firing = self.firing - 1
    if failure then error(failure, 0) end
end

UpdateBeat = Event.New("UpdateBeat")            -- gets scaled and unscaled time
LateUpdateBeat = Event.New("LateUpdateBeat")
FixedUpdateBeat = Event.New("FixedUpdateBeat")  -- gets the step
