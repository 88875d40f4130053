-- What the player has in view on the field: his name, the state of the line, what all say.

local net = require "game.net"
local things = require "game.things"
local Screen = require "game.screen"

local hud = Screen "Hud"
hud.entered = hud.entered or Event.New "entered" -- with the player's name
hud.left = hud.left or Event.New "left"
hud.hidden = hud.hidden or Event.New "hidden" -- all other windows close, too
hud.nameTapped = hud.nameTapped or Event.New "nameTapped"
hud.stick = hud:Find("stick", UIJoystick)
hud.buttons = hud.buttons or {} -- their texts, by name

local field = hud:Find("say", Engine.UI.InputField)
local names = Engine.SceneObject.Find("GameRoot/UILayer").transform:Find("Names").sceneObject

local function ShowLine()
    hud:Show {here = net.isHere, line = I18N.GetString("line." .. (net.isHere and "here" or net.HasServer() and "connecting" or "alone"))}
end

function hud.Renew()
    hud:Show {player = hud.player or ""}
    for name, text in pairs(hud.buttons) do text:SetValue(I18N.GetString("button." .. name)) end
    ShowLine()
end

function hud.Open(player)
    hud.player = player
    hud.Renew()
    hud.SetVisible(true)
    hud.entered:Fire(player)
end

-- With the names over the others' heads.
function hud.SetVisible(isVisible)
    hud:Show {open = isVisible}
    names:SetActive(isVisible)
    if not isVisible then hud.hidden:Fire() end
end

-- One more beside "leave", from right to left and upwards. What it says stands in `text/*.po`.
function hud.AddButton(name, press)
    local template = hud:Find("button", Engine.UI.Button)
    local button = Engine.Object.Instantiate(template, template.transform.parent)
    button.name = name
    button.onClick:AddListener(press)
    button.sceneObject:SetActive(true)
    hud.buttons[name] = button:GetComponent(typeof(UIVariableTable)):FindVariable "text"
end

-- One that opens a panel. They all stand at the right, so it closes the one that was open.
function hud.AddPanel(name, panel)
    hud.AddButton(name, function()
        if hud.panel and hud.panel ~= panel and hud.panel:Is "open" then hud.panel.Toggle() end
        hud.panel = panel
        panel.Toggle()
    end)
end

-- Into the line that the player is writing, and then goes on with.
function hud.Write(text)
    field.text = field.text .. text
    field:Select()
end

local faces = hud:Find("faces", Engine.UI.Button)
local choice = faces.transform:Find "Panel"

-- Also while a finger chooses a face, which takes the line its cursor until it lifts.
function hud.IsWriting() return field.isFocused or choice.sceneObject.activeSelf and Engine.Input.touchCount > 0 end
function hud.HideFaces() choice.sceneObject:SetActive(false) end

-- Things go by their own names, which each player reads in his language.
hud:On("say", function()
    hud.HideFaces()
    local text = things.Replace(field.text, function(number) return "【" .. things.list[number] .. "】" end)
    if text:find "%S" and net.Send("say", {text = text}) then field.text = "" end
end)

function hud.Leave()
    net.Leave()
    hud.SetVisible(false)
    hud.left:Fire()
end
hud:On("leave", hud.Leave)

hud:Listen(faces.onClick, function()
    choice.sceneObject:SetActive(not choice.sceneObject.activeSelf)
    field:Select()
end)
for face in Each(choice) do
    hud:Listen(face:GetComponent(typeof(Engine.UI.Button)).onClick, function() hud.Write("[" .. face.name .. "]") end)
end

hud:Listen(hud:Find("player", Engine.UI.Button).onClick, function() hud.nameTapped:Fire() end)
hud:Listen(net.changed, ShowLine)

return hud
