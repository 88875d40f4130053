-- A tap on the well: the hero throws a coin in, and it answers. Meanwhile the game's own screens are gone.

local bundles = require "game.bundles"
local hero = require "game.hero"
local hud = require "game.hud"
local taps = require "game.taps"

local wish = {}
local well, stage
local isOn = false

-- Calls behind a dark picture.
local function InTheDark(call)
    local fade = CameraFadeInAndOut.Instance
    fade:TriggerFade()
    StartRoutine(function()
        Wait(fade.time)
        call()
    end)
end

local function End()
    if not IsNil(stage) then Engine.Object.Destroy(stage) end
    stage, isOn = nil, false
    if hero.GetFigure() then hud.SetVisible(true) end
end

-- An upright phone shows as much from side to side as others from top to bottom.
local function Widen(camera)
    local share = math.min(1, Engine.Screen.width / Engine.Screen.height)
    camera.fieldOfView = math.deg(2 * math.atan(math.tan(math.rad(camera.fieldOfView / 2)) / share))
end

local function Begin()
    local me = hero.GetFigure()
    if not me then return End() end -- he has just left
    local hour = Engine.RenderSettings.fogColor
    stage = Engine.Object.Instantiate(bundles.Load("scenes_prefab", "Wish"), well)
    Engine.RenderSettings.fogColor = Engine.RenderSettings.fogColor * hour.b -- the scene's blue, as dark as the hour
    local scene = stage:GetComponent(typeof(CGController))
    Widen(scene.Camera:GetComponent(typeof(Engine.Camera)))
    me:ShowFinest(true)
    me.mover.enabled = false -- taps on the ground don't send him away
    me:SetAlpha(1) -- a wall may have faded him
    scene:AddActor(me.body, "MainRoleActTrack")
    scene:SetPlayEndCallback(function()
        me:ShowFinest(false)
        me:Stand()
        me.mover.enabled = true
        InTheDark(End)
    end)
    scene:Play()
    hud.SetVisible(false)
end

function wish.Make()
    local me = hero.GetFigure()
    if not me or isOn then return end
    isOn = true
    me:Ride(false)
    me:Stand()
    InTheDark(Begin)
end

-- Once the field is there.
function wish.Enter()
    well = Engine.SceneObject.Find("Main/Models/Well").transform
    taps.Listen(well, wish.Make)
end

return wish
