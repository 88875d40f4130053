-- How much the device draws. The player chooses among the levels of `Resources/QualityConfig.asset`, of which 0 is the best, and his choice is
-- remembered.

local Preferences = Engine.PlayerPrefs

local quality = {}
local last = 3 -- the fastest level

function quality.GetLevel() return QualityConfig.QualityLevel end
function quality.HasShadows() return Preferences.GetInt("shadows", 1) == 1 end

function quality.SetLevel(level)
    Preferences.SetInt("quality", level)
    QualityConfig.QualityLevel = level
end

function quality.SetShadows(isOn)
    Preferences.SetInt("shadows", isOn and 1 or 0)
    QualityConfig.SetEnableShadow(isOn)
end

function quality.Start()
    local level = Preferences.GetInt("quality", 1) -- he may have chosen one that only another version of the game has
    QualityConfig.QualityLevel = math.max(0, math.min(level, last)) -- with which the levels begin as soon as they are loaded
    Engine.Resources.Load "QualityConfig"
    QualityConfig.SetEnableShadow(quality.HasShadows())
end

return quality
