-- Blows at the straw man. He sways; every third one fells him, and he gets up again. From afar one throws pebbles. Who strikes says whether he falls,
-- so that all players see the same.

local bundles = require "game.bundles"
local effects = require "game.effects"
local hero = require "game.hero"
local hud = require "game.hud"
local net = require "game.net"
local others = require "game.others"
local taps = require "game.taps"

local fight = {}
local reach, range = 1.25, 7
local man, animator, lean, body, chest -- the straw man
local straw, pebble                     -- effects
local lies = 3.2 -- seconds, until he has got up again
local hits, fall = 0, {time = -lies} -- how many he has had since he fell last; when that was, and from whom

-- From the straw man to somebody.
local function GetWay(figure)
    local way = figure.transform.position - man.position
    way.y = 0
    return way
end

local function IsDown() return Engine.Time.time < fall.time + lies end

-- Away from who struck him, wherever he looks.
local function Play(state, from, part)
    lean.rotation = Quaternion.LookRotation(from)
    body.localRotation = Quaternion.Inverse(lean.localRotation)
    animator:Play(state, 0, part)
end

local function ShowFall() Play("fall", fall.from, (Engine.Time.time - fall.time) / lies) end

-- So many seconds ago: perhaps before this player came, or before there was a field.
local function Fall(from, ago)
    if IsDown() then return end
    hits, fall = 0, {from = from, time = Engine.Time.time - ago}
    if man and IsDown() then ShowFall() end
end

local function Hurt(from, fells)
    effects.Play(straw, chest.position)
    if fells then return Fall(from, 0) end
    if IsDown() then return end
    hits = hits + 1
    Play("sway", from, 0)
end

-- What somebody does, and what comes of it.
local blows = {}

function blows.attack(figure, fells)
    local from = GetWay(figure)
    figure:Do("attack", "hit", function()
        if figure == hero.GetFigure() then CameraShake.Shake(2, Vector3.New(0.03, 0.03, 0), Vector3.New(0.3, 0.3, 0.3), 0.02, 60, 0.3, 1, true) end
        Hurt(from, fells)
    end)
end

-- A pebble hurts three times.
function blows.throw(figure, fells)
    local from = GetWay(figure)
    figure:Do("throw", "throw", function()
        local thrown = Engine.Object.Instantiate(pebble, figure.body.transform:FindByName("Bip001 L Hand").position, Quaternion.identity)
        thrown:Play(Vector3.one, chest, figure.body.layer, function()
            StartRoutine(function()
                for i = 1, 3 do
                    Hurt(from, fells and i == 3)
                    Wait(0.12)
                end
            end)
        end, function() Engine.Object.Destroy(thrown.sceneObject) end)
    end)
end

-- Of a grey hero nobody hears just now, so the straw man only sways: he would still stand for the others.
local function Strike(with)
    local me = hero.GetFigure()
    local fells = not me.isGray and (with == "throw" or hits >= 2)
    if hero.Strike(with, man.position, fells) then blows[with](me, fells) end
end
local function Hit() Strike "attack" end

-- Nothing may stand between.
local function CanThrow(me, distance)
    local x, z = me:GetPlace()
    local place = man.position + GetWay(me).normalized * reach
    return distance < range and NavMeshFindWay.IsWayLine(x, z, place.x, place.z, 0)
end

-- Who stands there hides the straw man from the player.
local function IsBefore(way)
    local view = Engine.Camera.main.transform.position - man.position
    view.y = 0
    return Vector3.Angle(view, way) < 40
end

-- Where one comes to the straw man, or next to that: neither before his face nor where somebody is.
local function FindPlace(way)
    for _, degrees in ipairs {0, 50, -50, 100, -100} do
        local aside = Quaternion.Euler(0, degrees, 0) * way * reach
        if not IsBefore(aside) and not others.FindAt(man.position + aside) then return man.position + aside end
    end
    return man.position + way * reach
end

local function GoAnd(strike, me)
    local place = FindPlace(GetWay(me).normalized)
    me:RunTo(place.x, place.z, strike)
end

-- Two who came in the same moment stand in one another. One of them steps aside.
local function StrikeFromHere()
    local me = hero.GetFigure()
    local other = others.FindAt(me.transform.position)
    if other and other < hud.player then GoAnd(Hit, me) else Hit() end
end

function fight.Attack()
    local me = hero.GetFigure()
    if not me or IsDown() then return end
    if me:IsRiding() then hero.ToggleHorse() end
    local distance = GetWay(me).magnitude
    if distance < reach + 0.2 then StrikeFromHere() elseif CanThrow(me, distance) then Strike "throw" else GoAnd(StrikeFromHere, me) end
end

-- By what others do. Whose figure isn't there yet fells him all the same.
others.struck:Add(function(message, figure)
    if figure then blows[message.with](figure, message.fells) elseif message.fells then Fall(Vector3.New(-message.x, 0, -message.z), 0) end
end)
net.on.login:Add(function(message)
    local last = message.name == hud.player and message.felled
    if last then Fall(Vector3.New(-last.x, 0, -last.z), math.max(0, message.time - last.time - 0.5)) end -- the blow itself takes a moment
end)

-- Once the field is there.
function fight.Enter()
    straw = bundles.Load("effects", "straw.prefab"):GetComponent(typeof(EffectControl))
    pebble = bundles.Load("effects", "pebble.prefab"):GetComponent(typeof(ProjectileSingle))
    man = Engine.SceneObject.Find("Main/Models/Straw man").transform
    animator, lean, body = man:GetComponent(typeof(Engine.Animator)), man:Find "Lean", man:FindByName "Body"
    chest = Engine.SceneObject.New("Chest").transform
    chest:SetParent(body, false)
    chest.localPosition = Vector3.New(0, 0.5, 0)
    if IsDown() then ShowFall() end
    taps.Listen(man, fight.Attack)
end

return fight
