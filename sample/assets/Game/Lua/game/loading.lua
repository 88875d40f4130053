-- Behind the loading screen the newest version comes, and what the game would otherwise stop for later is done: shaders are compiled, and the
-- characters of texts drawn.

local bundles = require "game.bundles"
local version = require "game.version"

local loading = {}
local layer = Engine.SceneObject.Find "GameRoot/UILayer"
local night = layer:GetComponent(typeof(UIVariableTable)):FindVariable "night"

local function MoveBar(progress)
    local screen = Engine.SceneObject.Find "Loading"
    local bar = screen and screen:GetComponentInChildren(typeof(Engine.UI.Slider))
    if bar then bar.value = progress end
end

function loading.AwaitVersion()
    Wait(function()
        MoveBar(version.progress)
        return version.isSettled
    end)
end

-- Far beside the screen. Some drivers finish a shader for letters and faces only when it draws them: that would be when a guest says his first words.
local function DrawWords()
    local line = Engine.Object.Instantiate(Engine.Resources.Load "ui/ChatLine", layer.transform)
    line.transform.localPosition = Vector3.New(1e4, 0, 0)
    line:GetComponentInChildren(typeof(EmojiTextSpace.EmojiText)).text = "A [smile]"
    return line
end

local function Prepare()
    local bundle = bundles.Open "warmup"
    if not bundle then return end
    local words = DrawWords()
    local isReady = false
    local warmup = WarmupMgr.Instance
    warmup:Initilize(MoveBar, function() isReady = true end)
    warmup:WarmupShader(bundle)
    warmup:WarmupText(bundles.Load("warmup", "texts", typeof(SrpEngine.TextWarmupSetting)))
    warmup:StartWarmUp()
    Wait(function() return isReady end)
    Engine.Object.Destroy(words)
end

-- Waits until all is ready. Nobody waits for its list to come: at the first start that is ready while the player gives his name.
function loading.WarmUp()
    if version.Has {"warmup"} then return Prepare() end
    StartRoutine(function()
        if version.Fetch {"warmup"} then Prepare() end
    end)
end

-- It is destroyed, as the next start of the scripts brings another one.
function loading.End() Engine.Object.Destroy(Engine.SceneObject.Find "Loading") end

-- Until then a picture stands before it.
function loading.ShowWorld() night:SetValue(false) end

return loading
