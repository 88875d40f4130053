-- A screen, as scripts see it: values to show, things that the player does, and widgets, all by the names that the screen's author gave them.
--     local login = Screen "Login"
--     login:Show {title = "Welcome"}
--     login:On("enter", function() print_log(login:Find("name", Engine.UI.InputField).text) end)

local Screen = {}
Screen.__index = Screen

function Screen:Show(values)
    for name, value in pairs(values) do self.variables:FindVariable(name):SetValue(value) end
end
function Screen:Is(name) return self.variables:FindVariable(name):GetBoolean() end
function Screen:On(event, listener) self.events:ListenEvent(event, listener) end
function Screen:Find(name, class) return self.names:Find(name):GetComponent(typeof(class)) end

return function(name)
    local object = Engine.SceneObject.Find("GameRoot/UILayer/" .. name)
    return setmetatable({
        variables = object:GetComponent(typeof(UIVariableTable)),
        events = object:GetComponent(typeof(UIEventTable)),
        names = object:GetComponent(typeof(UINameTable)),
    }, Screen)
end
