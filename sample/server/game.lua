-- The sample's game server. Players log in, walk and talk, and all who are logged in hear of it. Some guests are always there.
--     luajit sample/server/game.lua [--port N] [--cut N]
-- Port 0 is any free one; the first line of output tells which. With --cut each line breaks after N messages, as on a bad network.
--
-- A message is its length in 4 bytes and so many bytes of payload: a number in 2 bytes, then JSON. Low bytes come first. The client may send a
-- key, with which all later payloads are combined, both ways.
--
-- A name belongs to who came by it first, until he leaves. The secret that he sent along lets him come back on another line. The answer to his login
-- tells the `time`, which is the same for all, and how many of his words were `heard`: he says the others again. It also tells the last blow that
-- `felled` the straw man, who may still lie there.

local socket = require "socket"
local json = require "cjson.safe"
local ffi = require "ffi"
package.path = arg[0]:gsub("[^/]*$", "?.lua;") .. package.path
local guests = require "guests"

local LOGIN, MOVE, SAY, LEAVE, STRIKE, LOOK, REFUSE, KEY = 1, 2, 3, 4, 5, 6, 7, 0xFFFF
local longestMessage = 4096
local longestBacklog = 2 ^ 20 -- of a player who doesn't listen

local options = {port = 7171, cut = math.huge}
for i = 1, #arg, 2 do
    local name, value = arg[i]:match("^%-%-(%a+)$"), tonumber(arg[i + 1])
    if not options[name or ""] or not value then
        io.stderr:write("game.lua [--port N] [--cut N]\n")
        os.exit(2)
    end
    options[name] = value
end

-- Bytes.

local function ToBytes(number, count)
    local bytes = {}
    for i = 1, count do
        bytes[i] = number % 256
        number = math.floor(number / 256)
    end
    return string.char(unpack(bytes))
end

local function ToNumber(text, at, count)
    local number = 0
    for i = at + count - 1, at, -1 do number = number * 256 + text:byte(i) end
    return number
end

-- There and back.
local function Scramble(payload, key)
    if not key then return payload end
    local bytes = ffi.new("uint8_t[?]", #payload)
    for i = 0, #payload - 1 do bytes[i] = bit.bxor(payload:byte(i + 1), key:byte(i % #key + 1)) end
    return ffi.string(bytes, #payload)
end

-- Players. A line has its `socket`, what came in and is to go out, the number of messages, and once they are known `key`, `name` and `secret`.

local lines = {}   -- by socket
local players = {} -- their lines, by name
local places = {}  -- where everybody stands, by name
local looks = {}   -- what everybody wears and rides, by name
local heard = {}   -- how many words of each player, by his secret: he may come back
local felled       -- from where and when

local function TellOne(line, number, content)
    local payload = ToBytes(number, 2) .. json.encode(content)
    line.output = line.output .. ToBytes(#payload, 4) .. Scramble(payload, line.key)
end

local function Tell(number, content)
    for _, line in pairs(lines) do
        if line.name then TellOne(line, number, content) end
    end
end

local function IsFree(x, z)
    for _, place in pairs(places) do
        if (place.x - x) ^ 2 + (place.z - z) ^ 2 < 0.5 ^ 2 then return false end
    end
    return true
end

-- Where players begin: four abreast on the road.
local function FindPlace()
    local x, z, count = 0.6, -3, 0
    while not IsFree(x, z) do
        count = count + 1
        x, z = 0.6 - 0.7 * (count % 4), -3 - math.floor(count / 4)
    end
    return x, z
end

-- Who stands there may look at a point.
local function Move(name, x, z, toX, toZ)
    places[name] = {name = name, x = x, z = z, toX = toX, toZ = toZ}
    Tell(MOVE, places[name])
end

-- Who is no player has a figure of his own.
local function Look(name, wears, rides, figure)
    looks[name] = {name = name, wears = wears, rides = rides, figure = figure}
    Tell(LOOK, looks[name])
end

local function IsPlace(number) return type(number) == "number" and math.abs(number) < 1e6 end
local function IsText(text, longest) return type(text) == "string" and text ~= "" and #text <= longest end
local function AreClothes(names)
    if type(names) ~= "table" then return false end
    local count = 0
    for _, name in pairs(names) do
        count = count + 1
        if count > 2 or not IsText(name, 20) then return false end
    end
    return true
end

-- Gives false when the line is to end.
local function Write(line)
    if line.output == "" then return true end
    local last, problem, lastOfPart = line.socket:send(line.output)
    line.output = line.output:sub((last or lastOfPart) + 1)
    return problem ~= "closed" and #line.output <= longestBacklog
end

local function End(line)
    Write(line)
    lines[line.socket] = nil
    line.socket:setoption("linger", {on = true, timeout = 0}) -- at once, without a farewell
    line.socket:close()
    if not line.name then return end
    players[line.name], places[line.name], looks[line.name] = nil, nil, nil
    Tell(LEAVE, {name = line.name})
end

-- False if somebody else has the name, or if the player has given up waiting: he may be here on another line already.
local function TakeName(line, name, secret)
    if line.isClosed then return false end
    local last = players[name]
    if places[name] and not (last and secret and secret == last.secret) then return false end
    if last then
        last.name = nil -- he stays
        TellOne(last, REFUSE, {})
        End(last)
    else
        local x, z = FindPlace()
        places[name] = {name = name, x = x, z = z}
    end
    line.name, line.secret, players[name] = name, secret, line
    return true
end

-- What players may send. Whoever sends anything else loses the line.
local handlers = {
    [LOGIN] = function(line, message)
        if line.name or not IsText(message.name, 64) or message.secret and not IsText(message.secret, 64) then return false end
        if not TakeName(line, message.name, message.secret) then
            TellOne(line, REFUSE, {})
            return false
        end
        local own = places[line.name]
        Tell(LOGIN, {name = line.name, x = own.x, z = own.z, time = socket.gettime(), heard = heard[line.secret] or 0, felled = felled})
        for name, place in pairs(places) do
            if name ~= line.name then
                if looks[name] then TellOne(line, LOOK, looks[name]) end
                TellOne(line, MOVE, place) -- then he is seen
            end
        end
        return true
    end,
    [MOVE] = function(line, message)
        if not line.name or not IsPlace(message.x) or not IsPlace(message.z) then return false end
        if not IsPlace(message.toX or 0) or not IsPlace(message.toZ or 0) then return false end
        Move(line.name, message.x, message.z, message.toX, message.toZ)
        return true
    end,
    [SAY] = function(line, message)
        if not line.name or not IsText(message.text, 1000) then return false end
        if line.secret then heard[line.secret] = (heard[line.secret] or 0) + 1 end
        Tell(SAY, {name = line.name, text = message.text})
        guests.Hear(line.name)
        return true
    end,
    [STRIKE] = function(line, message)
        local isBlow = message.with == "attack" or message.with == "throw"
        if not line.name or not isBlow or not IsPlace(message.x) or not IsPlace(message.z) then return false end
        local fells = message.fells == true
        if fells then felled = {x = message.x, z = message.z, time = socket.gettime()} end
        Tell(STRIKE, {name = line.name, with = message.with, x = message.x, z = message.z, fells = fells}) -- that way
        return true
    end,
    [LOOK] = function(line, message)
        if not line.name or not AreClothes(message.wears) or type(message.rides) ~= "boolean" then return false end
        Look(line.name, message.wears, message.rides)
        return true
    end,
}

local function Handle(line, payload)
    if #payload < 2 then return false end
    -- No scrambled message looks like a key, as no byte of a key is 255.
    if ToNumber(payload, 1, 2) == KEY then
        line.key = payload:sub(5)
        return #line.key == 256
    end
    payload = Scramble(payload, line.key)
    local handler, message = handlers[ToNumber(payload, 1, 2)], json.decode(payload:sub(3))
    return handler and type(message) == "table" and handler(line, message)
end

-- So does this.
local function Read(line)
    local all, problem, part = line.socket:receive(65536)
    local input, at = line.input .. (all or part), 1
    line.isClosed = problem == "closed"
    while #input - at >= 3 do
        local size = ToNumber(input, at, 4)
        if size > longestMessage then return false end
        if #input - at - 3 < size then break end
        if not Handle(line, input:sub(at + 4, at + 3 + size)) then return false end
        at = at + 4 + size
        line.count = line.count + 1
        if line.count >= options.cut then return false end
    end
    line.input = input:sub(at)
    return not line.isClosed
end

local function Accept(server)
    local connection = server:accept()
    if not connection then return end
    connection:settimeout(0)
    connection:setoption("tcp-nodelay", true)
    lines[connection] = {socket = connection, input = "", output = "", count = 0}
end

local function FindNear(name)
    local found = {}
    for other in pairs(players) do
        local x, z = places[other].x - places[name].x, places[other].z - places[name].z
        if x ^ 2 + z ^ 2 < 15 ^ 2 then table.insert(found, other) end
    end
    return found
end

-- All but players are heard only by those who are near. Gives their names, so that the same ones can hear the answer.
local function Say(name, text, hearers)
    hearers = hearers or FindNear(name)
    for _, hearer in ipairs(hearers) do
        if players[hearer] then TellOne(players[hearer], SAY, {name = name, text = text}) end
    end
    return hearers
end

guests.Enter {places = places, looks = looks, players = players, Move = Move, Look = Look, Say = Say}

local server = assert(socket.bind("127.0.0.1", options.port))
server:settimeout(0)
print("port " .. select(2, server:getsockname()))
io.stdout:flush()

while true do
    local sockets = {server}
    for connection in pairs(lines) do sockets[#sockets + 1] = connection end
    for _, ready in ipairs((socket.select(sockets, nil, 0.02))) do
        if ready == server then Accept(server)
        elseif lines[ready] and not Read(lines[ready]) then End(lines[ready]) end -- its player may just have changed to another
    end
    guests.Update(socket.gettime())
    for _, line in pairs(lines) do
        if not Write(line) then End(line) end
    end
end
