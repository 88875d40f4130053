-- Who plays: the player says it. Where: the publishing channel says it; if it names no server, the player is alone.

local json = require "cjson"
local field = require "game.field"
local hud = require "game.hud"
local language = require "game.language"
local net = require "game.net"
local Screen = require "game.screen"

local login = Screen "Login"
local nameField = login:Find("name", Engine.UI.InputField)

local function GetName() return nameField.text:match("^%s*(.-)%s*$") end

function login.Open() login:Show {open = true, ready = true} end

-- The channel answers.
function login.Enter(answer)
    local name = GetName()
    Engine.PlayerPrefs.SetString("name", name)
    local host, port = (json.decode(answer).server or ""):match("^(.+):(%d+)$")
    if host then net.Login(host, tonumber(port), name) end
    login:Show {open = false}
    hud.Open(name)
end

function login.Start()
    nameField.text = Engine.PlayerPrefs.GetString("name", "")
    ChannelAgent.InitializedEvent = ChannelAgent.InitializedEvent + function(isReady) login:Show {ready = isReady} end
    ChannelAgent.LoginEvent = ChannelAgent.LoginEvent + function(answer) login.Enter(answer) end
    login:Show {open = true}
    ChannelAgent.Initialize()
end

local function HideTrouble() login:Show {trouble = ""} end

login:On("enter", function()
    if not login:Is "ready" then return end -- keys come here even while the button is off
    if GetName() == "" then return login:Show {trouble = I18N.GetString "login.nameless"} end
    if field.isAway then return login:Show {trouble = I18N.GetString "login.away"} end
    login:Show {ready = false} -- one answer at a time
    ChannelAgent.Login(ChannelUserInfo.New())
end)
login:On("language", function()
    language.Switch()
    HideTrouble()
end)
login:Listen(nameField.onValueChanged, HideTrouble)
login:Listen(field.inReach, HideTrouble)
login:Listen(hud.left, login.Open)
login:Listen(net.on.refuse, function()
    hud.Leave()
    login:Show {trouble = I18N.GetString "login.taken"}
end)
login:Listen(net.on.login, function(message) print_log("[login]" .. message.name .. " is here") end)

return login
