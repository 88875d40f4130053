-- Shows in the profiler's report how much memory the functions of all modules take: "game.hud:Renew (12.3KB)".

local watch = {}
local plain -- the functions as they are else, by their module; none while nobody watches

local function Leave(module, name, isGood, ...)
    LuaMemProflier.End(module, name, collectgarbage "count")
    if not isGood then error(..., 0) end
    return ...
end

local function Wrap(module, name, call)
    return function(...)
        if coroutine.running() then return call(...) end -- it may wait, and end in another frame
        LuaMemProflier.Begin(module, name, collectgarbage "count")
        return Leave(module, name, xpcall(call, debug.traceback, ...))
    end
end

local function Begin()
    plain = {}
    for name, module in pairs(package.loaded) do
        if name:find "^game%." and type(module) == "table" then
            plain[module] = {}
            for key, value in pairs(module) do
                if type(value) == "function" then plain[module][key] = value end
            end
            for key, call in pairs(plain[module]) do module[key] = Wrap(name, key, call) end
        end
    end
end

local function End()
    for module, calls in pairs(plain) do
        for key, call in pairs(calls) do module[key] = call end
    end
    plain = nil
end

function watch.Toggle()
    LuaMemProflier.Open = not LuaMemProflier.Open
    if LuaMemProflier.Open then Begin() else End() end
end

return watch
