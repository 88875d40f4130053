-- In which language the player reads. The words stand in `text/*.po`, by names. Screens show them by themselves (`TextI18N`); scripts ask for
-- what they show just then: `I18N.GetString "line.here"`.

local Preferences = Engine.PlayerPrefs
local Language = Engine.SystemLanguage

local language = {}

function language.Switch()
    I18N.Language = I18N.Language == Language.English and Language.ChineseSimplified or Language.English
    Preferences.SetInt("language", I18N.Language:ToInt())
end

-- Until he has chosen, it is the device's.
I18N.Language = Language.IntToEnum(Preferences.GetInt("language", I18N.Language:ToInt()))

return language
