-- Who plays: the player says it. Where: the publishing channel says it; if it names no server, the player is alone.

local json = require "cjson"
local hud = require "game.hud"
local net = require "game.net"
local texts = require "game.texts"
local Screen = require "game.screen"

local login = {}
local screen = Screen "Login"
local field = screen:Find("name", Engine.UI.InputField)

local function GetName() return field.text:match("^%s*(.-)%s*$") end

local function Enter()
    if not screen:Is "ready" then return end -- keys come here even while the button is off
    if GetName() == "" then return screen:Show {trouble = texts.Get "nameless"} end
    screen:Show {ready = false} -- one answer at a time
    ChannelAgent.Login(ChannelUserInfo.New())
end

local function OnLogin(answer)
    local name = GetName()
    Engine.PlayerPrefs.SetString("name", name)
    local host, port = (json.decode(answer).server or ""):match("^(.+):(%d+)$")
    if host then net.Login(host, tonumber(port), name) end
    screen:Show {open = false}
    hud.Open(name)
end

local function SwitchLanguage()
    StartRoutine(function()
        texts.SwitchLanguage()
        screen:Show(texts.Get "login")
        screen:Show {trouble = ""}
    end)
end

function login.Open() screen:Show {open = true, ready = true} end

function login.Start()
    texts.UseLanguage()
    screen:Show(texts.Get "login")
    field.text = Engine.PlayerPrefs.GetString("name", "")
    field.onValueChanged:AddListener(function() screen:Show {trouble = ""} end)
    screen:On("enter", Enter)
    screen:On("language", SwitchLanguage)
    hud.left:Add(login.Open)
    ChannelAgent.InitializedEvent = ChannelAgent.InitializedEvent + function(isReady) screen:Show {ready = isReady} end
    ChannelAgent.LoginEvent = ChannelAgent.LoginEvent + OnLogin
    ChannelAgent.Initialize()
end

net.on.login:Add(function(message) print_log("[login]" .. message.name .. " is here") end)

return login
