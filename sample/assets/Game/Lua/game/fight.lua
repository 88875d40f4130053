-- Blows at the straw man. He sways; every third one fells him, and he gets up again. From afar the hero throws pebbles.

local bundles = require "game.bundles"
local effects = require "game.effects"
local hero = require "game.hero"
local hud = require "game.hud"
local others = require "game.others"
local taps = require "game.taps"

local fight = {}
local reach, range = 1.25, 7
local man, animator, lean, body, chest -- the straw man
local straw, pebble                     -- effects
local hits = 0

-- From the straw man to the hero.
local function GetWay(me)
    local way = me.transform.position - man.position
    way.y = 0
    return way
end

-- He sways and falls away from who struck him, wherever he looks.
local function Hurt(from)
    hits = hits + 1
    lean.rotation = Quaternion.LookRotation(from)
    body.localRotation = Quaternion.Inverse(lean.localRotation)
    effects.Play(straw, chest.position)
    animator:Play(hits % 3 == 0 and "fall" or "sway", 0, 0)
end

local function IsDown() return animator:GetCurrentAnimatorStateInfo(0):IsName "fall" end

local function Strike()
    local from = GetWay(hero.GetFigure())
    hero.Strike("attack", man.position, "hit", function()
        CameraShake.Shake(2, Vector3.New(0.03, 0.03, 0), Vector3.New(0.3, 0.3, 0.3), 0.02, 60, 0.3, 1, true)
        Hurt(from)
    end)
end

-- A pebble hurts three times.
local function Throw(figure)
    local from = GetWay(figure)
    hero.Strike("throw", man.position, "throw", function()
        local thrown = Engine.Object.Instantiate(pebble, figure.body.transform:FindByName("Bip001 L Hand").position, Quaternion.identity)
        thrown:Play(Vector3.one, chest, figure.body.layer, function()
            StartRoutine(function()
                for _ = 1, 3 do
                    Hurt(from)
                    Wait(0.12)
                end
            end)
        end, function() Engine.Object.Destroy(thrown.sceneObject) end)
    end)
end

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
    if other and other < hud.player then GoAnd(Strike, me) else Strike() end
end

function fight.Attack()
    local me = hero.GetFigure()
    if not me or IsDown() then return end
    if me:IsRiding() then hero.ToggleHorse() end
    local distance = GetWay(me).magnitude
    if distance < reach + 0.2 then StrikeFromHere() elseif CanThrow(me, distance) then Throw(me) else GoAnd(StrikeFromHere, me) end
end

-- Once the field is there.
function fight.Enter()
    straw = bundles.Load("effects", "straw.prefab"):GetComponent(typeof(EffectControl))
    pebble = bundles.Load("effects", "pebble.prefab"):GetComponent(typeof(ProjectileSingle))
    man = Engine.SceneObject.Find("Main/Models/Straw man").transform
    animator, lean, body = man:GetComponent(typeof(Engine.Animator)), man:Find "Lean", man:FindByName "Body"
    chest = Engine.SceneObject.New("Chest").transform
    chest:SetParent(body, false)
    chest.localPosition = Vector3.New(0, 0.5, 0)
    taps.Listen(man, fight.Attack)
end

return fight
