-- Shows beginners, once, where the wardrobe is: all gets dark but for a hole that closes on its button. The first tap ends it.

local hud = require "game.hud"
local Preferences = Engine.PlayerPrefs

local dark = Engine.SceneObject.Find("GameRoot/UILayer").transform:Find "Guide"
local target = dark:Find "Target"

local function PointAt(button)
    target:SetParent(button, false)
    dark.sceneObject:SetActive(true)
    StartRoutine(function()
        Wait(function() return Engine.Input.GetMouseButtonDown(0) end)
        dark.sceneObject:SetActive(false)
    end)
end

hud.entered:Add(function()
    if Preferences.GetInt("guided", 0) == 1 then return end
    Preferences.SetInt("guided", 1)
    PointAt(Engine.SceneObject.Find("GameRoot/UILayer/Hud/Window/Buttons/clothes").transform)
end)
