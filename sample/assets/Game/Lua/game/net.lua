-- The line to the game server. It is made anew whenever it is lost, until the player leaves.
--     net.on.say:Add(function(message) print_log(message.text) end)
--     net.Send("say", {text = "Hello"})

local json = require "cjson"

local net = {
    isHere = false, changed = Event.New "changed", -- whether the player is logged in
    on = {},                                       -- what the server says: an event for each message
}
local numbers = {login = 1, move = 2, say = 3, leave = 4, strike = 5, look = 6}
local events = {} -- by number
for message, number in pairs(numbers) do
    events[number] = Event.New(message)
    net.on[message] = events[number]
end

local secondsToRetry = 2
local client, host, port, name
local retryTime -- while the line is lost

-- A number in 2 bytes, low one first, then JSON.
local function Send(message, content) client:TrySendEncryptMsg(string.char(numbers[message], 0) .. json.encode(content)) end

local function Receive(payload)
    local low, high = payload:byte(1, 2)
    local event = events[low + 256 * high]
    if event then event:Fire(json.decode(payload:sub(3))) end
end

local function SetHere(isHere)
    net.isHere = isHere
    net.changed:Fire()
end

local function Lose()
    retryTime = Engine.Time.time + secondsToRetry
    SetHere(false)
end

-- Each line needs a client of its own.
local function Connect()
    local line = NetClient.New()
    client, retryTime = line, nil
    line:ListenMessage(Receive)
    line:ListenDisconnect(Lose)
    line:Connect(host, port, function(isConnected)
        if client ~= line then return line:Disconnect() end -- the player has left meanwhile
        if not isConnected then return Lose() end
        line:StartReceive()
        line:SetIsNeedEncryptMsg(true)
        line:TrySendEncryptKeyToServer()
        Send("login", {name = name})
    end)
end

net.on.login:Add(function(message)
    if message.name == name then SetHere(true) end
end)

function net.Login(toHost, toPort, asName)
    net.Leave()
    host, port, name = toHost, toPort, asName
    Connect()
end

function net.Leave()
    if client then
        client:Disconnect()
        client:Clear()
    end
    client, retryTime = nil, nil
    SetHere(false)
end

function net.Reconnect()
    if client then net.Login(host, port, name) end
end

function net.HasServer() return client ~= nil end

-- False while the player is not logged in: the message is lost.
function net.Send(message, content)
    if net.isHere then Send(message, content) end
    return net.isHere
end

function net.Update()
    if retryTime and Engine.Time.time >= retryTime then Connect() end
end

return net
