-- A small panel, in which the player says how much his device shall draw.

local hud = require "game.hud"
local quality = require "game.quality"
local Screen = require "game.screen"

local settings = Screen "Settings"

local function ShowLevel()
    local level = quality.GetLevel()
    settings:Show {level = level, levelName = I18N.GetString("level." .. level)}
end

function settings.Renew()
    ShowLevel()
    settings:Show {shadows = quality.HasShadows()}
end

function settings.Toggle()
    settings.Renew()
    settings:Show {open = not settings:Is "open"}
end

settings:On("level", function(level)
    quality.SetLevel(level)
    ShowLevel()
end)
settings:On("shadows", quality.SetShadows)
settings:Listen(hud.hidden, function() settings:Show {open = false} end)

return settings
