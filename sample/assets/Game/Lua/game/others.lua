-- The other players on the field. What the server says of them comes a few times a second; they run on meanwhile.

local hud = require "game.hud"
local net = require "game.net"
local Figure = require "game.figure"
local Plain = require "game.plain"

local others = {struck = Event.New "struck"} -- with the message of a blow, and with whose figure strikes if that is there
local figures = {} -- by name; false while it is on its way
local places = {}  -- by name: what the server has said last of where they are
local looks = {}   -- and of what they wear and ride
local me

local labels = Engine.SceneObject.Find("GameRoot/UILayer/Names").transform

-- The name of somebody who stands there, or will in a moment. A horse needs more room, `ahead` of whoever comes.
function others.FindAt(point, ahead)
    for name, place in pairs(places) do
        local room = 0.7 + (ahead or 0) + (looks[name] and looks[name].rides and 1.2 or 0)
        if (place.x - point.x) ^ 2 + (place.z - point.z) ^ 2 < room ^ 2 then return name end
    end
end

-- All who are there.
function others.ForEach(call)
    for _, figure in pairs(figures) do
        if figure and not IsNil(figure.transform) then call(figure) end
    end
end

function others.IsSomebodyIn(figure)
    local isIn = false
    others.ForEach(function(other) isIn = isIn or not other:IsRunning() and figure:IsIn(other) end)
    return isIn
end

local function AddLabel(figure, name)
    local label = Engine.Object.Instantiate(Engine.Resources.Load "ui/Name", labels)
    local text = label:GetComponent(typeof(Engine.UI.Text))
    text.text, text.enabled = Plain(name), false -- until it has its place
    local follower = label:GetComponent(typeof(UIFollowTarget))
    follower.Target, follower.Canvas = figure.body.transform, labels:GetComponent(typeof(Engine.Canvas))
    label:GetComponent(typeof(UIFollowDistance)).TargetTransform = figure.transform
    figure.label, figure.name, figure.above = label, text, follower.Offset
end

-- Which way he looks. He may have to catch up first.
local function Turn(name)
    local figure, place = figures[name], places[name]
    if not place.toX then return end
    local function Face()
        if places[name] == place then figure:Face(Vector3.New(place.toX, 0, place.toZ)) end -- else he has gone on
    end
    if figure:IsRunning() then figure.arrived = Face else Face() end
end

-- To where he is on his own device. Who strikes goes on afterwards.
local function Follow(name)
    local figure, place = figures[name], places[name]
    if figure.blows > 0 then return end
    local x, z = figure:GetPlace()
    local distance = math.sqrt((place.x - x) ^ 2 + (place.z - z) ^ 2)
    if distance > 8 then figure:Place(place.x, place.z) end
    if distance > 0.05 then figure:Run(place.x, place.z, math.max(1, distance / 0.25)) end -- there when the next message comes
    Turn(name)
end

local function Show(name)
    local figure, look = figures[name], looks[name]
    if not figure or not look then return end
    figure:Wear(look.wears)
    if look.rides == figure:IsRiding() then return end
    figure:Ride(look.rides)
    Follow(name) -- he has stopped for that
end

local function Forget(name)
    if figures[name] then Engine.Object.Destroy(figures[name].label) end
    figures[name], places[name], looks[name] = nil, nil, nil
end

local function ForgetAll()
    for name, figure in pairs(figures) do
        Forget(name)
        if figure then figure:Leave() end
    end
    looks = {}
end

local function Come(name)
    figures[name] = false
    StartRoutine(function()
        local look = looks[name]
        local figure = Figure(look and look.figure or "1201001", name) -- players look as they do to themselves
        if figures[name] ~= false then return figure:Leave() end -- he has gone meanwhile
        figures[name], figure.blows = figure, 0
        figure:Place(places[name].x, places[name].z)
        Turn(name)
        AddLabel(figure, name)
        Show(name)
    end)
end

net.on.move:Add(function(message)
    if not me or message.name == me then return end
    local figure = figures[message.name]
    places[message.name] = message
    if figure == nil then return Come(message.name) end
    if figure and not IsNil(figure.transform) then Follow(message.name) end
end)

-- Blows come one after the other, from where they were struck: on a bad line all of it may be told at once.
local function Strike(figure, message)
    local place = places[message.name]
    figure.blows = figure.blows + 1
    StartRoutine(function()
        local function IsReady() return IsNil(figure.transform) or not figure:IsRunning() and Engine.Time.time >= (figure.struck or 0) end
        if not IsReady() then Wait(IsReady) end
        if IsNil(figure.transform) then return end
        local seconds = figure.animator:GetAnimationClip(message.with).length
        figure.struck = Engine.Time.time + seconds
        figure:Face(figure.transform.position + Vector3.New(message.x, 0, message.z))
        others.struck:Fire(message, figure)
        Wait(seconds)
        figure.blows = figure.blows - 1
        if figures[message.name] == figure and places[message.name] ~= place then Follow(message.name) end
    end)
end

net.on.strike:Add(function(message)
    if not me or message.name == me then return end
    local figure = figures[message.name]
    if figure and not IsNil(figure.transform) then Strike(figure, message) else others.struck:Fire(message) end
end)
net.on.look:Add(function(message)
    if message.name == me then return end
    looks[message.name] = message
    Show(message.name)
end)
net.on.leave:Add(function(message)
    local figure = figures[message.name]
    Forget(message.name)
    if figure then figure:Dissolve() end
end)
net.changed:Add(function()
    if not net.isHere then ForgetAll() end
end)
hud.entered:Add(function(name) me = name end)
hud.left:Add(function()
    me = nil
    ForgetAll()
end)

return others
