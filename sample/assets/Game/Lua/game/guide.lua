-- Shows beginners, once, what there is to do. At each step all gets dark but for a hole that closes on what they may touch, and a tap ends it.
-- Before that they have time to look round.

local bag = require "game.bag"
local clothes = require "game.clothes"
local hero = require "game.hero"
local hud = require "game.hud"
local mirror = require "game.mirror"
local taps = require "game.taps"
local Preferences = Engine.PlayerPrefs

local secondsToLook, secondsToRead = 8, 2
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

-- Neither at the screen's edge nor under the buttons.
local function IsOnScreen(thing)
    local place = Engine.Camera.main:WorldToViewportPoint(thing.position + Vector3.up)
    return place.z > 0 and math.abs(place.x - 0.5) < 0.4 and math.abs(place.y - 0.6) < 0.3
end

local function IsInTheOpen(thing)
    local eye = Engine.Camera.main.transform.position
    local isHit, hit = Engine.Physics.Raycast(eye, thing.position + Vector3.up - eye, nil, 50)
    return isHit and (hit.transform == thing or hit.transform.parent == thing)
end

-- The hero stands in peace, the player neither talks nor looks at a window, and what the step is about is before him.
local function IsTime(step)
    local me = hero.GetFigure()
    if not me or me:IsRunning() or hero.IsFighting() or not hud:Is "open" or hud:Is "talks" then return false end
    if mirror.isOpen or bag:Is "thing" or hud.panel and hud.panel:Is "open" then return false end
    return not step.thing or IsOnScreen(FindThing(step.thing))
end

local function CanBegin(step) return IsTime(step) and (not step.thing or IsInTheOpen(FindThing(step.thing))) end

-- It ends at once when the player does something else. Returns whether he had time to read it.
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
    local width, readAt = Engine.Screen.width, Engine.Time.time + secondsToRead
    local function IsTurned() return Engine.Screen.width ~= width end
    local function IsRead() return Engine.Time.time >= readAt end
    Wait(function() return IsTurned() or not IsTime(step) or IsRead() and Engine.Input.GetMouseButtonDown(0) end)
    Engine.Object.Destroy(dark.sceneObject)
    if not IsTurned() then return IsRead() end
    Wait(0.1) -- the hole has closed where the part was before
    return Show(step)
end

local hasSteered = false
hud.stick:AddDragUpdateListener(function() hasSteered = true end)

local function IsKnown(step)
    if step.thing then return taps.known[step.thing] end
    if step.name == "clothes" then return #clothes.GetKept() > 0 end
    return hasSteered
end

hud.entered:Add(function()
    if isOn then return end
    isOn = true
    StartRoutine(function()
        for i = Preferences.GetInt("guided", 0) + 1, #steps do
            local step = steps[i]
            repeat
                Wait(secondsToLook)
                local wasTime = CanBegin(step) -- he may stand for a moment only
                Wait(1)
            until IsKnown(step) or wasTime and CanBegin(step) and Show(step)
            Preferences.SetInt("guided", i)
        end
        isOn = false
    end)
end)
