-- Blows at the straw man. He sways; every third one fells him, and he gets up again. From afar the hero throws pebbles.

local hero = require "game.hero"
local net = require "game.net"

local fight = {}
local reach, range = 1.25, 7
local man, animator, chest -- the straw man
local hits = 0

local function Hurt()
    hits = hits + 1
    animator:Play(hits % 3 == 0 and "fall" or "sway", 0, 0)
end

local function IsDown() return animator:GetCurrentAnimatorStateInfo(0):IsName "fall" end

-- What the figure's prefab has for that action, when the blow lands.
local function Strike(figure)
    net.Send("strike", {with = "attack"})
    figure:Face(man.position)
    figure:Do("attack", "hit", function()
        CameraShake.Shake(2, Vector3.New(0.03, 0.03, 0), Vector3.New(0.3, 0.3, 0.3), 0.02, 60, 0.3, 1, true)
        figure.fighter:PlayHurtShow("attack", man, chest, Hurt)
    end)
end

local function Throw(figure)
    net.Send("strike", {with = "throw"})
    figure:Face(man.position)
    figure:Do("throw", "throw", function()
        figure.fighter:PlayProjectile("throw", nil, chest, function() figure.fighter:PlayHurtShow("throw", man, chest, Hurt) end)
    end)
end

function fight.Attack()
    local me = hero.GetFigure()
    if not me or IsDown() then return end
    if me:IsRiding() then hero.ToggleHorse() end
    local way = me.transform.position - man.position
    way.y = 0
    if way.magnitude < reach + 0.2 then return Strike(me) end
    if way.magnitude > range then
        local place = man.position + way.normalized * reach
        return me:RunTo(place.x, place.z, function() Strike(me) end)
    end
    Throw(me)
end

-- Once the field is there.
function fight.Enter()
    man = Engine.SceneObject.Find("Main/Models/Straw man").transform
    animator, chest = man:GetComponent(typeof(Engine.Animator)), man:Find "Post/Body"
    man:GetComponent(typeof(ClickableObject)):SetClickListener(fight.Attack)
end

return fight
