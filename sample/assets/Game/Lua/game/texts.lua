-- All that players read, as it was written; `text/en.po` has it in English. What is named like a screen has the names of its variables.

local Preferences = Engine.PlayerPrefs
local languages = {zh = Engine.SystemLanguage.ChineseSimplified, en = Engine.SystemLanguage.English}

local originals = {
    login = {title = "灯火村", hint = "你叫什么名字？", enter = "进入村庄", language = "English"},
    hud = {hint = "对大家说点什么…", say = "发送", leave = "离开"},
    buttons = {settings = "设置", bag = "背包", clothes = "换装", horse = "骑马", dash = "冲刺"},
    bag = {title = "背包", show = "给大家看"},
    things = {
        sword = {"木剑", "练习用的。稻草人不怕它。"}, apple = {"苹果", "又红又甜。"}, bread = {"面包", "今天早上刚出炉。"},
        potion = {"紫药水", "没人记得它治什么。"}, key = {"旧钥匙", "磨坊的门早就没锁了。"}, egg = {"鹅蛋", "小心鹅妈妈。"},
        carrot = {"胡萝卜", "马最喜欢。"}, letter = {"信", "封着火漆，写给磨坊主。"}, ring = {"戒指", "在井边捡到的。"},
        feather = {"鹅毛", "可以写字，也可以挠痒。"},
    },
    levels = {"极致", "高", "中", "低"}, level = "画质：", shadows = "阴影",
    nameless = "请先输入你的名字",
    here = "大家都在", connecting = "正在连接…", alone = "独自一人",
}
local texts = {}

local function Translate(entry)
    if type(entry) == "string" then return I18N.GetString(entry) end
    local translated = {}
    for name, part in pairs(entry) do translated[name] = Translate(part) end
    return translated
end
function texts.Get(name) return Translate(originals[name]) end
function texts.GetOriginal(name) return originals[name] end

local function GetLanguage() return Preferences.GetString("language", "zh") end

-- Waits until the translations are there, so it belongs in a routine.
function texts.UseLanguage()
    I18N.Language = languages[GetLanguage()]
    Wait(function() return I18N.GetString "zh" == GetLanguage() end)
end

function texts.SwitchLanguage()
    Preferences.SetString("language", GetLanguage() == "zh" and "en" or "zh")
    texts.UseLanguage()
end

return texts
