-- A screen, as its script sees it: values to show, things that the player does, and widgets, all by the names that the screen's author gave them.
--     local login = Screen "Login"
--     login:Show {title = "Welcome"}
--     login:On("enter", function() print_log(login:Find("name", Engine.UI.InputField).text) end)
--     login:Listen(net.changed, function() login:Show {here = net.isHere} end)
--     return login
-- The script can be changed and loaded again while one plays (`console.Reload`). So it keeps in the screen what has to last, as others may hold
-- that. Its listeners go before, and `Renew` shows all anew afterwards.

local Screen = {}
Screen.__index = Screen
local screens = {} -- by the files of their scripts

function Screen:Show(values)
    for name, value in pairs(values) do self.variables:FindVariable(name):SetValue(value) end
end
function Screen:Is(name) return self.variables:FindVariable(name):GetBoolean() end
function Screen:Find(name, class) return self.names:Find(name):GetComponent(typeof(class)) end

function Screen:On(event, listener)
    local handle = self.events:ListenEvent(event, listener)
    self.listening[#self.listening + 1] = function() handle:Dispose() end
end

-- To an event of a script or of a widget.
function Screen:Listen(event, listener)
    local Add, Remove = event.AddListener or event.Add, event.RemoveListener or event.Remove
    Add(event, listener)
    self.listening[#self.listening + 1] = function() Remove(event, listener) end
end

function Screen.Renew() end

return function(name)
    local file = debug.getinfo(2, "S").source
    local screen = screens[file] or setmetatable({listening = {}}, Screen)
    screens[file] = screen
    for _, Stop in ipairs(screen.listening) do Stop() end
    local object = Engine.SceneObject.Find("GameRoot/UILayer/" .. name)
    screen.listening = {}
    screen.variables = object:GetComponent(typeof(UIVariableTable))
    screen.events = object:GetComponent(typeof(UIEventTable))
    screen.names = object:GetComponent(typeof(UINameTable))
    return screen
end
