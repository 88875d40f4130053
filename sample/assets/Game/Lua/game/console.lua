-- Commands for developers: "/cmd restart", "/cmd say Hello".

local net = require "game.net"

local console = {}
local commands = {}

function commands.restart() GameRoot.Instance:Restart() end
function commands.say(text) net.Send("say", {text = text}) end
function commands.memory() print_log(collectgarbage("count") .. " KB") end

net.on.say:Add(function(message) print_log("[chat]" .. message.name .. ": " .. message.text) end)

function console.Run(script) print_log(assert(loadstring(script, "console"))()) end

function console.Execute(text)
    local name, rest = text:match("^/cmd%s+(%S+)%s*(.*)")
    if commands[name] then return commands[name](rest) end
    print_warning("[console]there is no command " .. text)
end

-- Its file has changed. Who holds the module has the new functions, too.
function console.Reload(module)
    local old = package.loaded[module]
    package.loaded[module] = nil
    local new = require(module)
    if type(old) ~= "table" then return end
    for name, value in pairs(new) do old[name] = value end
    package.loaded[module] = old
end

return console
