-- Commands for developers: "/cmd restart", "/cmd say Hello", "/cmd sky night".

local net = require "game.net"
local sky = require "game.sky"
local watch = require "game.watch"

local console = {}
local commands = {}

function commands.restart() GameRoot.Instance:Restart() end
function commands.say(text) net.Send("say", {text = text}) end
function commands.memory() print_log(collectgarbage("count") .. " KB") end
function commands.sky(name) sky.SetTime(({rain = 30, night = 240, noon = 480})[name] or tonumber(name)) end
commands.luaprofiler = watch.Toggle

net.on.say:Add(function(message) print_log("[chat]" .. message.name .. ": " .. message.text) end)

function console.Run(script) print_log(assert(loadstring(script, "console"))()) end

function console.Execute(text)
    local name, rest = text:match("^/cmd%s+(%S+)%s*(.*)")
    if commands[name] then return commands[name](rest) end
    print_warning("[console]there is no command " .. text)
end

-- Its file has changed. Screens show that at once; other modules have too much under way.
function console.Reload(module)
    local screen = package.loaded[module]
    if type(screen) ~= "table" or not screen.Renew then return print_log("[console]" .. module .. " changes at the next restart") end
    package.loaded[module] = nil
    local isGood, message = xpcall(require, debug.traceback, module)
    package.loaded[module] = screen
    if not isGood then error(message, 0) end
    screen.Renew()
end

return console
