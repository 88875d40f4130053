-- The line to the game server. It is made anew whenever it is lost, until the player leaves.
--     net.on.say:Add(function(message) print_log(message.text) end)
--     net.Send("say", {text = "Hello"})

local json = require "cjson"

local net = {
    isHere = false, changed = Event.New "changed", -- whether the player is logged in
    on = {},                                       -- what the server says: an event for each message
}
local numbers = {login = 1, move = 2, say = 3, leave = 4, strike = 5, look = 6, refuse = 7}
local events = {} -- by number
for message, number in pairs(numbers) do
    events[number] = Event.New(message)
    net.on[message] = events[number]
end

local secondsToRetry = 2
local secondsToLogin = 20 -- for all of it: finding the server, the line, its answer
local client, host, port, name
local nextTry -- its time, while the player is not logged in
local isAsked = false -- the server owes an answer to the login
local spoken = 0 -- how many words of the player the server should have heard, as far back as it remembers
local unheard = {} -- those that it has not repeated, each with its `number` among them

-- By this the server knows who comes back on another line. Made once.
local function GetSecret()
    local secret = Engine.PlayerPrefs.GetString("secret", "")
    if secret == "" then
        local random = assert(io.open("/dev/urandom", "rb"))
        secret = random:read(16):gsub(".", function(byte) return ("%02x"):format(byte:byte()) end)
        random:close()
        Engine.PlayerPrefs.SetString("secret", secret)
    end
    return secret
end

-- A number in 2 bytes, low one first, then JSON.
local function Send(message, content) client:TrySendEncryptMsg(string.char(numbers[message], 0) .. json.encode(content)) end

-- What came before the line was lost may be told after that. Words still count then, but not who was where.
local function Receive(payload)
    local low, high = payload:byte(1, 2)
    local number = low + 256 * high
    local isLate = not net.isHere and not isAsked
    if not events[number] or isLate and number ~= numbers.say and number ~= numbers.refuse then return end
    events[number]:Fire(json.decode(payload:sub(3)))
end

local function SetHere(isHere)
    net.isHere = isHere
    net.changed:Fire()
end

local function Lose()
    nextTry, isAsked = Engine.Time.unscaledTime + secondsToRetry, false
    SetHere(false)
end

local function Drop()
    if not client then return end
    client:Clear() -- first, so that it doesn't tell of its end
    client:Disconnect()
    client = nil
end

-- Each line needs a client of its own.
local function Connect()
    Drop()
    local line = NetClient.New()
    client, nextTry = line, Engine.Time.unscaledTime + secondsToLogin
    line:ListenMessage(Receive)
    line:ListenDisconnect(Lose)
    line:Connect(host, port, function(isConnected)
        if client ~= line then return line:Disconnect() end -- too late, or the player has left
        if not isConnected then return Lose() end
        line:StartReceive()
        line:SetIsNeedEncryptMsg(true)
        line:TrySendEncryptKeyToServer()
        isAsked = true
        Send("login", {name = name, secret = GetSecret()})
    end)
end

local function Say(text)
    spoken = spoken + 1
    Send("say", {text = text})
end

-- What was on its way when the last line ended: of what the server has heard, only the player himself doesn't know. The rest is said once more, and
-- no more often: it may be what the server ends lines for.
local function SayAgain(heard)
    local again = unheard
    spoken, unheard = heard, {}
    for _, words in ipairs(again) do
        if words.number <= heard then net.on.say:Fire {name = name, text = words.text} else Say(words.text) end
    end
end

net.on.login:Add(function(message)
    if not isAsked or message.name ~= name then return end
    nextTry, isAsked = nil, false
    SayAgain(message.heard or 0)
    SetHere(true)
end)

net.on.say:Add(function(message)
    if message.name ~= name then return end
    for i, words in ipairs(unheard) do
        if words.text == message.text then return table.remove(unheard, i) end
    end
end)

function net.Login(toHost, toPort, asName)
    net.Leave()
    host, port, name = toHost, toPort, asName
    Connect()
end

function net.Leave()
    Drop()
    nextTry, isAsked, unheard = nil, false, {}
    SetHere(false)
end

function net.Reconnect()
    if not client then return end
    Connect()
    SetHere(false)
end

function net.HasServer() return client ~= nil end

-- False while the player is not logged in: the message is lost.
function net.Send(message, content)
    if net.isHere and message == "say" then
        Say(content.text)
        unheard[#unheard + 1] = {text = content.text, number = spoken}
    elseif net.isHere then
        Send(message, content)
    end
    return net.isHere
end

function net.Update()
    if nextTry and Engine.Time.unscaledTime >= nextTry then Connect() end
end

return net
