-- All that players read, in both languages. What is named like a screen has the names of its variables.

local Preferences = Engine.PlayerPrefs

local languages = {
    zh = {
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
    },
    en = {
        login = {title = "Lantern Village", hint = "What is your name?", enter = "Enter the village", language = "中文"},
        hud = {hint = "Say something...", say = "Send", leave = "Leave"},
        buttons = {settings = "Settings", bag = "Bag", clothes = "Clothes", horse = "Horse", dash = "Dash"},
        bag = {title = "Bag", show = "Show all"},
        things = {
            sword = {"wooden sword", "For practice. The straw man does not fear it."}, apple = {"apple", "Red and sweet."}, bread = {"bread", "Of this morning."},
            potion = {"potion", "Nobody remembers what it heals."}, key = {"old key", "The mill's door has lost its lock."}, egg = {"goose egg", "Mind its mother."},
            carrot = {"carrot", "Horses like it best."}, letter = {"letter", "Sealed, for the miller."}, ring = {"ring", "It lay beside the well."},
            feather = {"feather", "Writes, and tickles."},
        },
        levels = {"best", "good", "normal", "fast"}, level = "Picture: ", shadows = "Shadows",
        nameless = "Please enter your name first",
        here = "With the others", connecting = "Connecting...", alone = "On your own",
    },
}
local language = Preferences.GetString("language", "zh")

local texts = {}

function texts.Get(name) return languages[language][name] end

-- What a thing is called, in all languages.
function texts.GetAll(name, entry)
    local names = {}
    for _, language in pairs(languages) do names[#names + 1] = language[name][entry][1] end
    return names
end

function texts.SwitchLanguage()
    language = language == "zh" and "en" or "zh"
    Preferences.SetString("language", language)
end

return texts
