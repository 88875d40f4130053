-- Commands for developers: "/cmd restart".

local console = {}
local commands = {}

function commands.restart() GameRoot.Instance:Restart() end
function commands.memory() print_log(collectgarbage("count") .. " KB") end

function console.Run(script) print_log(assert(loadstring(script, "console"))()) end

function console.Execute(text)
    local name, rest = text:match("^/cmd%s+(%S+)%s*(.*)")
    if commands[name] then return commands[name](rest) end
    print_warning("[console]there is no command " .. text)
end

return console
