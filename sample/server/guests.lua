-- The people who are always there. They stroll between a few places, give way to others, greet who comes and chat with each other. Their words are
-- names of texts in `assets/text`, so that all players read them in their own languages.

local guests = {}
local server -- what `game.lua` gives: `places`, `looks` and `players` by name, `Move`, `Look`, `Say`

local step = 0.2                  -- seconds
local speed = 1.4                 -- units a second
local round = 80                  -- seconds, after which everybody is where he was
local day = 480                   -- seconds from noon to noon, as in `game/sky.lua`
local earshot, elbow = 4.5, 0.8   -- units, as far as one greets and as wide as one stands
local horse = 1.7                 -- as far as one reaches round where its rider is, and nobody stands in that
local now, nextStep = 0, 0
local views = setmetatable({}, {__mode = "k"}) -- by player: where he is since when, and which way he looks

-- Where they go, one place after the other. At those with `leaves` they stay until that second of the round, and first look at a point. Around each
-- way there is room for one more, and round each place for two.
local well = {
    greetings = {"guest.goodday", "guest.welcome", "guest.hello"},
    talks = {{"guest.coin", "guest.sleeves"}, {"guest.strawman", "guest.third"}, {"guest.wood", "guest.market"}, {"guest.geese", "guest.lunch"}},
    {
        name = "Ada", wears = {"bluecoat", "hat"},
        {x = 1.2, z = 23.6, leaves = 40, toX = 4.6, toZ = 21.2}, {x = 0.9, z = 36, leaves = 60, toX = -5.9, toZ = 47},
    },
    {
        name = "Bo", wears = {"redcoat"},
        {x = 2.1, z = 22.6, leaves = 45, toX = 4.6, toZ = 21.2}, {x = -0.4, z = 13.4, leaves = 70, toX = -2.6, toZ = 12.5},
    },
}
local market = {
    greetings = {"guest.fresh", "guest.goodday", "guest.hello"},
    talks = {{"guest.apples", "guest.pears"}, {"guest.clock", "guest.late"}, {"guest.village", "guest.lanterns"}},
    {name = "Cleo", wears = {"greencoat", "cap"}, {x = 116.9, z = 253.3, leaves = 0, toX = 117.2, toZ = 256}}, -- behind her stall
    {
        name = "Dan", wears = {"redcoat", "hat"},
        {x = 117.2, z = 259.6, leaves = 35, toX = 116.9, toZ = 253.3}, {x = 111.7, z = 258.1, leaves = 65, toX = 114, toZ = 262},
    },
    {
        name = "Eve", wears = {"nightcoat", "wreath"},
        {x = 109.4, z = 264.6, leaves = 25, toX = 110.4, toZ = 270}, {x = 109.4, z = 258.3, leaves = 60, toX = 114, toZ = 262},
    },
}

local function Distance(a, b) return math.sqrt((a.x - b.x) ^ 2 + (a.z - b.z) ^ 2) end
local function IsNear(name, other) return Distance(server.places[name], server.places[other]) < earshot end

-- One after the other, again and again.
local function TakeNext(list)
    local next = table.remove(list, 1)
    table.insert(list, next)
    return next
end

local function Pause(seconds)
    local last = now + seconds
    repeat coroutine.yield() until now >= last
end

-- Players.

-- They look where they went last, at first into the village.
local function Watch()
    for name, player in pairs(server.players) do
        local place = server.places[name]
        local last = views[player] or {x = place.x, z = place.z - 1}
        local length = Distance(last, place)
        if length > 0.05 then
            views[player] = {x = place.x, z = place.z, wayX = (place.x - last.x) / length, wayZ = (place.z - last.z) / length, since = now}
        end
    end
end

-- How far before somebody a point is, and how far to his right.
local function SeeFrom(view, point)
    local x, z = point.x - view.x, point.z - view.z
    return x * view.wayX + z * view.wayZ, x * view.wayZ - z * view.wayX
end

-- Who stands there is between a hero at rest and his player, who looks over his shoulder.
local function IsInView(spot)
    for _, player in pairs(server.players) do
        local view = views[player]
        local ahead, right = SeeFrom(view, spot)
        if now - view.since > 1 and ahead < 0 and ahead > -6 and math.abs(right) < elbow then return true end
    end
    return false
end

-- Walking.

local function GetRoom(name) return server.looks[name] and server.looks[name].rides and horse or elbow end

local function IsFree(guest, spot, distance)
    for name, other in pairs(server.places) do
        if name ~= guest.name and Distance(spot, other) < GetRoom(name) + (server.players[name] and distance or 0) then return false end
    end
    return not IsInView(spot)
end

-- The place, or one beside it if somebody else is there. He comes no nearer to a player than is polite.
local function FindRoom(guest, place)
    for _, aside in ipairs {{0, 0}, {0.9, 0}, {-0.9, 0}, {0, -0.9}, {0, 0.9}, {1.8, 0}, {-1.8, 0}, {0, -1.8}, {0, 1.8}} do
        local spot = {x = place.x + aside[1], z = place.z + aside[2]}
        if IsFree(guest, spot, 0.5) then return spot end
    end
    return server.places[guest.name]
end

local function Walk(guest, goal)
    local from, gone, aside = server.places[guest.name], 0, 0
    local length = Distance(from, goal)
    local wayX, wayZ = (goal.x - from.x) / length, (goal.z - from.z) / length

    -- So far to the right nobody is in his way.
    local function GiveWay(x, z)
        for name, other in pairs(server.places) do
            local ahead, right = SeeFrom({x = x, z = z, wayX = wayX, wayZ = wayZ}, other)
            local room = GetRoom(name)
            if name ~= guest.name and ahead > -room and ahead < math.min(2 * room, length - gone + room) and math.abs(right) < room then
                return right > 0.1 and right - room or right + room
            end
        end
        return 0
    end

    while gone < length do
        gone = math.min(length, gone + speed * step)
        local x, z = from.x + wayX * gone, from.z + wayZ * gone
        aside = aside + math.max(-step, math.min(step, GiveWay(x, z) - aside))
        server.Move(guest.name, x + wayZ * aside, z - wayX * aside)
        coroutine.yield()
    end
end

-- Talking.

local function LookAt(name, point)
    local place = server.places[name]
    server.Move(name, place.x, place.z, point.x, point.z)
end

-- Gives who hears it: those who are near, unless it is an answer.
local function Speak(guest, text, to, hearers)
    LookAt(guest.name, server.places[to])
    guest.group.quietUntil = now + 3
    return server.Say(guest.name, text, hearers)
end

local function IsDark() return math.abs(now % day / day - 0.5) < 0.27 end

local function ChooseGreeting(greetings)
    local greeting = TakeNext(greetings)
    return greeting == "guest.goodday" and IsDark() and "guest.evening" or greeting
end

-- Whom he has not seen for some minutes, once he looks that way.
local function Greet(guest)
    for name, player in pairs(server.players) do
        if IsNear(guest.name, name) and SeeFrom(views[player], server.places[guest.name]) > 0 then
            local last = guest.met[player]
            guest.met[player] = now
            if not last or now - last > 300 then
                guest.group.nextChat = now + 8 -- others want to greet him, too
                return Speak(guest, ChooseGreeting(guest.group.greetings), name)
            end
        end
    end
end

-- Another guest who stands there. The two look at each other.
local function Meet(guest)
    for _, other in ipairs(guest.group) do
        if other ~= guest and other.stands and IsNear(guest.name, other.name) then
            LookAt(guest.name, server.places[other.name])
            LookAt(other.name, server.places[guest.name])
            return other
        end
    end
end

-- One begins, and the other one answers. Whoever has heard the question hears that, too, and nobody else.
local function Chat(guest)
    local other, group = Meet(guest), guest.group
    if not other then return end
    local talk = TakeNext(group.talks)
    group.nextChat = now + 40
    local hearers = Speak(guest, talk[1], other.name)
    group.quietUntil = now + 7
    Pause(4)
    if other.stands then Speak(other, talk[2], guest.name, hearers) end
end

-- A player says something.
function guests.Hear(name)
    for _, guest in ipairs(guests) do
        if guest.stands and IsNear(guest.name, name) then LookAt(guest.name, server.places[name]) end
    end
end

-- Living.

local function Stay(guest, place)
    local last = now + (place.leaves - now) % round
    local function Settle()
        local spot = FindRoom(guest, place)
        if Distance(server.places[guest.name], spot) > 0.1 then Walk(guest, spot) end
        if not Meet(guest) then LookAt(guest.name, {x = place.toX, z = place.toZ}) end
    end
    Settle()
    guest.stands = true
    while now < last do
        if not IsFree(guest, server.places[guest.name], 0) then Settle() end
        if now >= guest.group.quietUntil then Greet(guest) end
        if now >= math.max(guest.group.quietUntil, guest.group.nextChat) then Chat(guest) end
        coroutine.yield()
    end
    guest.stands = false
end

local function Live(guest)
    while true do
        for _, place in ipairs(guest) do
            Walk(guest, place)
            if place.leaves then Stay(guest, place) end
        end
    end
end

function guests.Enter(to)
    server = to
    for _, group in ipairs {well, market} do
        group.quietUntil, group.nextChat = 0, 0
        for _, guest in ipairs(group) do
            guest.group, guest.met, guest.life = group, setmetatable({}, {__mode = "k"}), coroutine.create(Live)
            server.Move(guest.name, guest[1].x, guest[1].z)
            server.Look(guest.name, guest.wears, false, "231000")
            table.insert(guests, guest)
        end
    end
end

function guests.Update(time)
    if time < nextStep then return end
    now, nextStep = time, math.max(nextStep + step, time)
    Watch()
    for _, guest in ipairs(guests) do assert(coroutine.resume(guest.life, guest)) end
end

return guests
