-- The player's own figure. It goes where he taps or steers, and tells the others where it is.

local clothes = require "game.clothes"
local hud = require "game.hud"
local net = require "game.net"
local others = require "game.others"
local view = require "game.view"
local Figure = require "game.figure"
local steering = require "game.steering"

local hero = {changed = Event.New "changed"} -- with his figure, when he looks different; without one when he leaves
local me
local entered -- his name, while he is there or on his way
local start = {x = 0.6, z = -3} -- where he begins
local told = {time = 0}
local struck, dashed = 0, 0 -- when his last blow ends, and his last dash
local settles -- when he sees whether he has stopped in somebody; not while he stays
local isSteered = false -- by the stick

function hero.Enter(name)
    entered = name
    StartRoutine(function()
        local figure = Figure("1201001", name)
        if entered ~= name or me then return figure:Leave() end -- the player has left meanwhile
        me = figure
        me:Place(start.x, start.z)
        hero.Wear(clothes.GetKept())
        view.Follow(me)
    end)
end

function hero.Leave()
    entered = nil
    if not me then return end
    local last = me
    me = nil
    hero.changed:Fire() -- whoever plays with him ends, and gives the view back
    view.Rest()
    last:Leave()
end

-- None while he is not on the field, or when that has just gone.
function hero.GetFigure()
    if me and not IsNil(me.transform) then return me end
end

-- The point, or one beside whoever stands there: on the side from which he comes, or on any if he is there already.
local function FindRoom(point)
    if not others.FindAt(point, me.legs.ahead) then return point end
    local way = me.transform.position - point
    way.y = 0
    if way.magnitude < 0.5 then way = Quaternion.Euler(0, math.random(360), 0) * Vector3.forward end
    for distance = 0.8, 4, 0.4 do
        for _, degrees in ipairs {0, 45, -45, 90, -90, 135, -135, 180} do
            local spot = point + Quaternion.Euler(0, degrees, 0) * way.normalized * distance
            if not others.FindAt(spot, me.legs.ahead) and NavMeshFindWay.IsWayLine(point.x, point.z, spot.x, spot.z, 0) then return spot end
        end
    end
    return point
end

-- False if he is not there, or there is no way.
function hero.GoTo(point)
    if not hero.GetFigure() then return false end
    local spot = FindRoom(point)
    return me:RunTo(spot.x, spot.z)
end

-- Guests give way to him, so he waits a second. Of two who stopped in one another at once both do so.
local function Settle()
    if me:IsRunning() then settles = Engine.Time.time + 1 end
    if not settles or Engine.Time.time < settles then return end
    settles = nil
    if others.IsSomebodyIn(me) then hero.GoTo(me.transform.position) end
end

-- The stick points as the player sees the field. In its middle he stands, and may go where a tap sends him.
local function Steer(right, up)
    local stick, wasSteered = Vector3.New(right, 0, up), isSteered
    isSteered = stick.magnitude > hud.stick.radius / 5
    if not hero.GetFigure() or Engine.Time.time < math.max(struck, dashed) then return end
    if not isSteered then return wasSteered and me:Stand() end
    local place, way = me.transform.position, Quaternion.Euler(0, Engine.Camera.main.transform.eulerAngles.y, 0) * stick.normalized
    local x, z = steering.Find(place, me.transform.forward, way)
    if x then me:RunTo(x, z) else me:Face(place + way) end
end

local function TellLooks()
    if hero.GetFigure() then net.Send("look", {wears = me.worn, rides = me:IsRiding()}) end
end

function hero.Wear(names)
    if not hero.GetFigure() then return end
    me:Wear(names)
    clothes.Keep(names)
    hero.changed:Fire(me)
    TellLooks()
end

function hero.ToggleHorse()
    if not hero.GetFigure() then return end
    me:Ride(not me:IsRiding())
    TellLooks()
end

-- Ahead, at triple speed for half a second. Just before its end the stick may lead him on.
function hero.Dash()
    if not hero.GetFigure() then return end
    local speed = 3 * me.legs.speed
    local x, z = steering.FindStraight(me.transform.position, me.transform.forward, speed / 2)
    if not x then return end
    me:Go(x, z, speed)
    me:LeaveGhosts(0.5)
    dashed = Engine.Time.time + 0.4
end

-- A blow tells itself which way he turns for it.
local function TellPlace()
    local x, z = me:GetPlace()
    local ahead = me.transform.forward
    if x == told.x and z == told.z and (Engine.Time.time < struck or Vector3.Angle(ahead, told.ahead) < 5) then return end
    if net.Send("move", {x = x, z = z, toX = x + ahead.x, toZ = z + ahead.z}) then
        told = {x = x, z = z, ahead = ahead, time = Engine.Time.time + 0.2}
    end
end

-- The others hear of him a few times a second while he runs or turns, and once where he stands.
function hero.Update()
    if not hero.GetFigure() then return end
    Settle()
    if Engine.Time.time >= told.time then TellPlace() end
end

-- Turns to the point, and tells the others of a blow that they see from the same place, and the same way. `fells` says whether who is struck falls.
-- False while the last blow lasts.
function hero.Strike(with, point, fells)
    if Engine.Time.time < struck then return false end
    struck = Engine.Time.time + me.animator:GetAnimationClip(with).length
    local way = point - me.transform.position
    me:Face(point)
    TellPlace()
    net.Send("strike", {with = with, x = way.x, z = way.z, fells = fells})
    return true
end

-- The next blow may come soon.
function hero.IsFighting() return Engine.Time.time < struck + 3 end

hud.stick:AddDragUpdateListener(Steer)
hud.stick:AddDragEndListener(Steer)

-- The server gives each player a place of his own. Whoever has left the old one meanwhile stays where he is.
net.on.login:Add(function(message)
    if message.name ~= hud.player or not message.x then return end
    local last = start
    start = message
    if not hero.GetFigure() then return end
    local x, z = me:GetPlace()
    if math.abs(x - last.x) + math.abs(z - last.z) < 0.1 then me:Place(start.x, start.z) end
end)

hud.entered:Add(hero.Enter)
hud.left:Add(hero.Leave)
net.changed:Add(function() -- nobody knows yet where he is; without the others he is grey
    told.x = nil
    TellLooks()
    if not hero.GetFigure() then return end
    me:SetGray(net.HasServer() and not net.isHere)
    hero.changed:Fire(me)
end)

return hero
