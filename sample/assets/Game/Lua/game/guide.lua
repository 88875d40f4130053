-- Shows beginners, once, what there is to do. At each step all gets dark but for a hole that closes on what they may touch, and a tap ends it.
-- Before that they have time to look round.

local bag = require "game.bag"
local hero = require "game.hero"
local hud = require "game.hud"
local mirror = require "game.mirror"
local taps = require "game.taps"
local Preferences = Engine.PlayerPrefs

local secondsToLook = 8
local layer = Engine.SceneObject.Find("GameRoot/UILayer").transform
local template = layer:Find "Guide"
local isOn = false

-- What they say stands in `text/*.po`. Each is about a part of the HUD, or about a thing on the field.
local steps = {
    {name = "walk", part = "Stick"},
    {name = "clothes", part = "Buttons/clothes"},
    {name = "strawman", thing = "Straw man"},
    {name = "well", thing = "Well"},
}

local function FindThing(name) return Engine.SceneObject.Find("Main/Models/" .. name).transform end

-- It stands in the open, neither at the screen's edge nor under the buttons.
local function IsInView(thing)
    local camera, middle = Engine.Camera.main, thing.position + Vector3.up
    local place, eye = camera:WorldToViewportPoint(middle), camera.transform.position
    if place.z < 0 or math.abs(place.x - 0.5) > 0.4 or math.abs(place.y - 0.6) > 0.3 then return false end
    local isHit, hit = Engine.Physics.Raycast(eye, middle - eye, nil, 50)
    return isHit and (hit.transform == thing or hit.transform.parent == thing)
end

-- The hero stands, the player neither talks nor looks at a window, and he sees what the step is about.
local function IsTime(step)
    local me = hero.GetFigure()
    if not me or me:IsRunning() or not hud:Is "open" or hud:Is "talks" then return false end
    if mirror.isOpen or bag:Is "thing" or hud.panel and hud.panel:Is "open" then return false end
    return not step.thing or IsInView(FindThing(step.thing))
end

local function Show(step)
    local dark = Engine.Object.Instantiate(template, layer)
    local target = dark:Find "Target"
    if step.thing then
        target:GetComponent(typeof(UIFollowTarget)).Target = FindThing(step.thing)
    else
        local part = layer:Find("Hud/Window/" .. step.part)
        target.pivot, target.position, target.sizeDelta = part.pivot, part.position, part.rect.size + Vector2.New(16, 16)
    end
    dark:GetComponent(typeof(UIVariableTable)):FindVariable("words"):SetValue(I18N.GetString("guide." .. step.name))
    dark.sceneObject:SetActive(true)
    local width = Engine.Screen.width
    local function IsTurned() return Engine.Screen.width ~= width end
    Wait(2) -- the player may just have tapped something else
    Wait(function() return IsTurned() or Engine.Input.GetMouseButtonDown(0) or not hud:Is "open" end)
    Engine.Object.Destroy(dark.sceneObject)
    if IsTurned() then -- the hole has closed where the part was before
        Wait(0.1)
        Show(step)
    end
end

hud.entered:Add(function()
    if isOn then return end
    isOn = true
    StartRoutine(function()
        for i = Preferences.GetInt("guided", 0) + 1, #steps do
            local function IsKnown() return taps.known[steps[i].thing] end
            repeat
                Wait(secondsToLook)
                local wasTime = IsTime(steps[i]) -- he may stand for a moment only
                Wait(1)
            until IsKnown() or wasTime and IsTime(steps[i])
            Preferences.SetInt("guided", i)
            if not IsKnown() then Show(steps[i]) end
        end
        isOn = false
    end)
end)
