-- In which language the player reads. The words stand in `text/*.po`, by names. Screens show them by themselves (`TextI18N`); scripts ask for
-- what they show just then: `I18N.GetString "line.here"`.

local Preferences = Engine.PlayerPrefs
local Language = Engine.SystemLanguage

local language = {}

-- What the game offers: each with the next one, to which the button leads.
local offered = {[Language.English] = Language.ChineseSimplified, [Language.ChineseSimplified] = Language.English}

function language.Switch()
    I18N.Language = offered[I18N.Language] or Language.English
    Preferences.SetInt("language", I18N.Language:ToInt())
end

-- Until he has chosen, it is the device's. He may have chosen one that only another version of the game offers.
local chosen = Language.IntToEnum(Preferences.GetInt "language")
if offered[chosen] then I18N.Language = chosen end

return language
