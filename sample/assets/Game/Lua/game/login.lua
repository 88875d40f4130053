-- Who plays, and where: the publishing channel says it. If it names no server, the player is alone.

local json = require "cjson"
local net = require "game.net"

local login = {}

local function OnInitialized(isReady)
    if isReady then ChannelAgent.Login(ChannelUserInfo.New()) end
end

local function OnLogin(answer)
    local account = json.decode(answer)
    local host, port = (account.server or ""):match("^(.+):(%d+)$")
    if host then net.Login(host, tonumber(port), "Player " .. account.userID) end
end

function login.Start()
    ChannelAgent.InitializedEvent = ChannelAgent.InitializedEvent + OnInitialized
    ChannelAgent.LoginEvent = ChannelAgent.LoginEvent + OnLogin
    ChannelAgent.Initialize()
end

net.on.login:Add(function(message) print_log("[login]" .. message.name .. " is here") end)

return login
