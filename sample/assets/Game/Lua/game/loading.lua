-- Behind the loading screen is done what the game would otherwise stop for later: shaders are compiled, and the characters of texts drawn.

local bundles = require "game.bundles"

local loading = {}

-- Waits until all is ready, or cannot be had.
function loading.WarmUp()
    local bundle = bundles.Open "warmup"
    if not bundle then return end
    local bar = Engine.SceneObject.Find("Loading"):GetComponentInChildren(typeof(Engine.UI.Slider))
    local isReady = false
    local warmup = WarmupMgr.Instance
    warmup:Initilize(function(progress) bar.value = progress end, function() isReady = true end)
    warmup:WarmupShader(bundle)
    warmup:WarmupText(bundles.Load("warmup", "texts", typeof(SrpEngine.TextWarmupSetting)))
    warmup:StartWarmUp()
    Wait(function() return isReady end)
end

function loading.End() Engine.Object.Destroy(Engine.SceneObject.Find "Loading") end

return loading
