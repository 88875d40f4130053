-- A small panel, in which the player says how much his device shall draw.

local hud = require "game.hud"
local quality = require "game.quality"
local texts = require "game.texts"
local Screen = require "game.screen"

local settings = {}
local screen = Screen "Settings"

local function ShowLevel()
    local level = quality.GetLevel()
    screen:Show {level = level, levelText = texts.Get "level" .. texts.Get("levels")[level + 1]}
end

function settings.Toggle()
    ShowLevel()
    screen:Show {open = not screen:Is "open", shadows = quality.HasShadows(), shadowsText = texts.Get "shadows"}
end

screen:On("level", function(level)
    quality.SetLevel(level)
    ShowLevel()
end)
screen:On("shadows", quality.SetShadows)
hud.left:Add(function() screen:Show {open = false} end)

return settings
