-- What the player has in view on the field: his name, the state of the line, what all say.

local net = require "game.net"
local texts = require "game.texts"
local things = require "game.things"
local Screen = require "game.screen"

local hud = {entered = Event.New "entered", left = Event.New "left"} -- the first with the player's name
local screen = Screen "Hud"
local field = screen:Find("say", Engine.UI.InputField)
hud.stick = screen:Find("stick", UIJoystick)
local names = Engine.SceneObject.Find "GameRoot/UILayer/Names"
local buttons = {} -- their texts, by name

local function ShowLine()
    screen:Show {here = net.isHere, line = texts.Get(net.isHere and "here" or net.HasServer() and "connecting" or "alone")}
end

-- Into the line that the player is writing.
function hud.Write(text) field.text = field.text .. text end

-- Things go by their original names, which all can translate.
local function Say()
    local text = field.text:gsub("【(.-)】", function(name)
        local number = things.Find(name)
        return number and "【" .. things.GetOriginalName(number) .. "】"
    end)
    if text:find "%S" and net.Send("say", {text = text}) then field.text = "" end
end

local function Leave()
    net.Leave()
    screen:Show {open = false}
    hud.left:Fire()
end

function hud.WhenNameIsTapped(call) screen:Find("player", Engine.UI.Button).onClick:AddListener(call) end

-- With the names over the others' heads.
function hud.SetVisible(isVisible)
    screen:Show {open = isVisible}
    names:SetActive(isVisible)
end

-- One more beside "leave", from right to left and upwards. What it says stands in `texts.lua`, under `buttons`.
function hud.AddButton(name, press)
    local template = screen:Find("button", Engine.UI.Button)
    local button = Engine.Object.Instantiate(template, template.transform.parent)
    button.name = name
    button.onClick:AddListener(press)
    button.sceneObject:SetActive(true)
    buttons[name] = button:GetComponentInChildren(typeof(Engine.UI.Text))
end

function hud.Open(player)
    screen:Show(texts.Get "hud")
    for name, text in pairs(buttons) do text.text = texts.Get("buttons")[name] end
    screen:Show {open = true, player = player}
    ShowLine()
    hud.entered:Fire(player)
end

local faces = screen:Find("faces", Engine.UI.Button)
local panel = faces.transform:Find "Panel"
faces.onClick:AddListener(function() panel.sceneObject:SetActive(not panel.sceneObject.activeSelf) end)
for face in Each(panel) do
    face:GetComponent(typeof(Engine.UI.Button)).onClick:AddListener(function()
        hud.Write("[" .. face.name .. "]")
        panel.sceneObject:SetActive(false)
    end)
end

screen:On("say", Say)
screen:On("leave", Leave)
net.changed:Add(ShowLine)

return hud
