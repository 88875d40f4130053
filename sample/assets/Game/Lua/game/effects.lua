-- Effects that things name but don't bring: a `SceneObjectAttach` tells when it is seen, and gets its effect here. Projectiles say where they hit,
-- screens where they are touched.

local bundles = require "game.bundles"

local effects = {}
local attached = {} -- by the instance ID of their `SceneObjectAttach`; false on the way

function effects.Attach(attachments)
    for attachment in Each(attachments) do
        local id = attachment:GetInstanceID()
        attached[id] = false
        StartRoutine(function()
            local template = bundles.Load(attachment.BundleName, attachment.AssetName)
            if not template or attached[id] ~= false then return end -- nobody sees it any more
            attached[id] = Engine.Object.Instantiate(template, attachment.transform)
            attachment:OnLoadComplete(attached[id])
        end)
    end
end

function effects.Detach(attachments)
    for attachment in Each(attachments) do
        local id = attachment:GetInstanceID()
        if attached[id] then Engine.Object.Destroy(attached[id]) end
        attached[id] = nil
    end
end

function effects.Forget(ids)
    for id in Each(ids) do attached[id] = nil end
end

-- Once. Gives the `EffectControl` that plays, a copy of the template.
function effects.Play(template, position, rotation)
    local effect = Engine.Object.Instantiate(template, position, rotation or Quaternion.identity)
    effect:WaitFinsh(function() Engine.Object.Destroy(effect.sceneObject) end)
    effect:Play()
    return effect
end

function effects.Hit(template, position, rotation, isTurned, scale, layer)
    local effect = effects.Play(template, position, isTurned and rotation)
    effect.transform.localScale = scale
    effect.sceneObject:SetLayerRecursively(layer)
end

-- Where the finger is. The effect begins anew whenever it is enabled.
function effects.Touch(effect, _, canvas, screen)
    if not effect then return end
    local finger = Engine.Input.mousePosition
    local _, place = Engine.RectTransformUtility.ScreenPointToLocalPointInRectangle(screen, finger, canvas.worldCamera, nil)
    effect.transform.localPosition = place
    effect:SetActive(false)
    effect:SetActive(true)
end

return effects
