-- Behind the loading screen is done what the game would otherwise stop for later: shaders are compiled, and the characters of texts drawn.

local bundles = require "game.bundles"
local version = require "game.version"

local loading = {}
local night = Engine.SceneObject.Find("GameRoot/UILayer"):GetComponent(typeof(UIVariableTable)):FindVariable "night"

-- Far beside the screen. Some drivers finish a shader for letters and faces only when it draws them: that would be when a guest says his first words.
local function DrawWords(screen)
    local line = Engine.Object.Instantiate(Engine.Resources.Load "ui/ChatLine", screen)
    line.transform.localPosition = Vector3.New(1e4, 0, 0)
    line:GetComponentInChildren(typeof(EmojiTextSpace.EmojiText)).text = "A [smile]"
end

-- Waits until all is ready. If its list still has to come, that is for the next start.
function loading.WarmUp()
    if not version.Has {"warmup"} then return StartRoutine(function() version.Fetch {"warmup"} end) end
    local bundle = bundles.Open "warmup"
    if not bundle then return end
    local screen = Engine.SceneObject.Find "Loading"
    DrawWords(screen.transform)
    local bar = screen:GetComponentInChildren(typeof(Engine.UI.Slider))
    local isReady = false
    local warmup = WarmupMgr.Instance
    warmup:Initilize(function(progress) bar.value = progress end, function() isReady = true end)
    warmup:WarmupShader(bundle)
    warmup:WarmupText(bundles.Load("warmup", "texts", typeof(SrpEngine.TextWarmupSetting)))
    warmup:StartWarmUp()
    Wait(function() return isReady end)
end

-- It is destroyed, as the next start of the scripts brings another one.
function loading.End() Engine.Object.Destroy(Engine.SceneObject.Find "Loading") end

-- Until then a picture stands before it.
function loading.ShowWorld() night:SetValue(false) end

return loading
