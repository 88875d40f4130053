-- A tap on the well: the hero throws a coin in, and it answers. Meanwhile the game's own screens are gone.

local bundles = require "game.bundles"
local hero = require "game.hero"
local hud = require "game.hud"
local others = require "game.others"
local taps = require "game.taps"

local wish = {}
local well, stage
local usual -- the field's camera, which is off meanwhile: it rains only before the main one
local isOn = false
local rode = false -- before
local hidden = {}  -- renderers of the other players

-- Calls behind a dark picture.
local function InTheDark(call)
    local fade = CameraFadeInAndOut.Instance
    fade:TriggerFade()
    StartRoutine(function()
        Wait(fade.time)
        call()
    end)
end

-- One of them might stand before him, or where he does.
local function HideOthers()
    others.ForEach(function(other)
        for part in Each(other.transform.sceneObject:GetComponentsInChildren(typeof(Engine.Renderer))) do
            if part.enabled then table.insert(hidden, part) end
            part.enabled = false
        end
    end)
end

function wish.End()
    for _, part in ipairs(hidden) do
        if not IsNil(part) then part.enabled = true end
    end
    if not IsNil(stage) then Engine.Object.DestroyNow(stage) end
    if not IsNil(usual) then usual.enabled = true end
    if rode then hero.ToggleHorse() end
    if hero.GetFigure() then hud.SetVisible(true) end
    stage, isOn, rode, hidden = nil, false, false, {}
end

-- An upright phone shows as much from side to side as others from top to bottom. It may be turned meanwhile.
local function Widen(camera)
    local angle = camera.fieldOfView
    StartRoutine(function()
        while not IsNil(camera) do
            local share = math.min(1, Engine.Screen.width / Engine.Screen.height)
            camera.fieldOfView = math.deg(2 * math.atan(math.tan(math.rad(angle / 2)) / share))
            Wait()
        end
    end)
end

local function Begin()
    local me = hero.GetFigure()
    if not me or not isOn then return end -- he has just left, and may be back already
    me:Stand() -- the stick may have sent him on
    rode = me:IsRiding()
    if rode then hero.ToggleHorse() end
    usual = Engine.Camera.main
    usual.enabled = false
    stage = Engine.Object.Instantiate(bundles.Load("scenes_prefab", "Wish"), well)
    local scene, skip = stage:GetComponent(typeof(CGController)), stage.transform:Find("Screen/Safe/Skip"):GetComponent(typeof(Engine.UI.Button))
    Widen(scene.Camera:GetComponent(typeof(Engine.Camera)))
    HideOthers()
    me:ShowFinest(true)
    me.mover.enabled = false -- taps on the ground don't send him away
    scene:AddActor(me.body, "MainRoleActTrack")
    local function Finish() -- he stays in the picture until it is dark
        scene:SetPlayEndCallback(nil)
        skip.interactable = false
        InTheDark(function()
            if IsNil(stage) then return end
            scene:Skip()
            me:ShowFinest(false)
            me:Stand()
            me.mover.enabled = true
            wish.End()
        end)
    end
    scene:SetPlayEndCallback(Finish)
    skip.onClick:AddListener(Finish)
    scene:Play()
    hud.SetVisible(false)
end

function wish.Make()
    local me = hero.GetFigure()
    if not me or isOn then return end
    isOn = true
    me:Stand()
    InTheDark(Begin)
end

-- The server may send him away at any time.
hero.changed:Add(function(me)
    if not me and isOn then wish.End() end
end)

-- Once the field is there.
function wish.Enter()
    well = Engine.SceneObject.Find("Main/Models/Well").transform
    taps.Listen(well, wish.Make)
end

return wish
