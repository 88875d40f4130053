-- All that players read, in both languages. What is named like a screen has the names of its variables.

local Preferences = Engine.PlayerPrefs

local languages = {
    zh = {
        login = {title = "灯火村", hint = "你叫什么名字？", enter = "进入村庄", language = "English"},
        hud = {hint = "对大家说点什么…", say = "发送", leave = "离开"},
        buttons = {settings = "设置"},
        levels = {"极致", "高", "中", "低"}, level = "画质：", shadows = "阴影",
        nameless = "请先输入你的名字",
        here = "大家都在", connecting = "正在连接…", alone = "独自一人",
    },
    en = {
        login = {title = "Lantern Village", hint = "What is your name?", enter = "Enter the village", language = "中文"},
        hud = {hint = "Say something...", say = "Send", leave = "Leave"},
        buttons = {settings = "Settings"},
        levels = {"best", "good", "normal", "fast"}, level = "Picture: ", shadows = "Shadows",
        nameless = "Please enter your name first",
        here = "With the others", connecting = "Connecting...", alone = "On your own",
    },
}
local language = Preferences.GetString("language", "zh")

local texts = {}

function texts.Get(name) return languages[language][name] end

function texts.SwitchLanguage()
    language = language == "zh" and "en" or "zh"
    Preferences.SetString("language", language)
end

return texts
