-- A window in which the player sees his hero.

local hero = require "game.hero"
local hud = require "game.hud"
local Figure = require "game.figure"
local Screen = require "game.screen"

local mirror = {}
local screen = Screen "Hero"
local display = screen:Find("picture", UI3DDisplay)
local isOpen = false
local copy -- of him, once it is there

local function Close()
    isOpen = false
    screen:Show {open = false}
    if copy then copy:Leave() end
    copy = nil
end

function mirror.Toggle()
    if isOpen then return Close() end
    local me = hero.GetFigure()
    if not me then return end
    isOpen = true
    StartRoutine(function()
        local figure = Figure("1201001", "Copy", 0, 0)
        if not isOpen or copy then return figure:Leave() end -- it was closed meanwhile
        copy = figure
        copy.mover.enabled = false
        copy:Wear(me.outfit)
        copy:ShowFinest(true)
        screen:Show {open = true}
        display:Display(copy.transform.sceneObject, screen:Find("eye", Engine.Camera))
    end)
end

hero.dressed:Add(function(outfit)
    if copy then copy:Wear(outfit) end
end)
hud.left:Add(Close)

return mirror
