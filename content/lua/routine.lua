-- Work that waits: a function that may call Wait. Native code resumes it, in the order of all routines.

local start, running, yield = StartRoutine, coroutine.running, coroutine.yield
local routines = setmetatable({}, {__mode = "k"})

-- Runs f up to its first wait and gives what StopRoutine takes.
function StartRoutine(f, ...)
    if type(f) ~= "function" then error("bad argument #1 to 'StartRoutine' (function expected, got " .. type(f) .. ")", 2) end
    local routine = coroutine.create(f)
    routines[routine] = true
    return start(routine, ...)
end

-- For the next frame; for seconds of game time; until an object is done, which it gives back; until a function gives true.
function Wait(what)
    if not routines[running() or false] then error("Wait outside a routine", 2) end
    yield(what)
    return what
end
