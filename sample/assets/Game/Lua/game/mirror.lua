-- The hero in his window, dressed as on the field, with a lantern in his hand. A finger turns him, and he is grey when he is grey there.

local hero = require "game.hero"
local hud = require "game.hud"
local layout = require "game.layout"
local Figure = require "game.figure"
local Screen = require "game.screen"

local mirror = Screen "Hero" -- `copy` is the figure in it, once that is there
local place = mirror:Find("figure", UI3DModel) -- shows what stands below it
local hand = "Bip001/Bip001 Pelvis/Bip001 Spine/Bip001 Spine1/Bip001 L UpperArm/Bip001 L Forearm/Bip001 L Hand"

function mirror.Renew()
    local me, copy = hero.GetFigure(), mirror.copy
    if not me or not copy then return end
    copy:Wear(me.worn)
    for _, piece in ipairs(copy.pieces) do place:OnAddSceneobject(piece) end
    place:SetIsGrey(me.isGray)
end

function mirror.Close()
    mirror.isOpen = false
    mirror:Show {open = false}
    if mirror.copy then mirror.copy:Leave() end
    mirror.copy = nil
end

function mirror.Toggle()
    if mirror.isOpen or not hero.GetFigure() then return mirror.Close() end
    mirror.isOpen = true
    StartRoutine(function()
        local copy = Figure("1201001", "Copy")
        if not mirror.isOpen or mirror.copy then return copy:Leave() end -- it was closed meanwhile
        mirror.copy = copy
        copy.mover.enabled = false
        copy.transform:SetParent(place.transform, false)
        copy.transform.localPosition, copy.transform.localRotation = Vector3.zero, Quaternion.Euler(0, 160, 0)
        place:OnAddSceneobject(copy.body)
        for _, part in ipairs {"lantern", "sparks"} do mirror:Find(part, AttachTransform).target = copy.body.transform:Find(hand) end
        mirror:Show {open = true, name = hero.GetFigure().transform.name}
        mirror.Renew()
    end)
end

mirror:Find("turn", PenetratableDragEventListener).onDrag = function(drag)
    if mirror.copy then mirror.copy.transform:Rotate(0, -0.5 * layout.ToUnits(drag.delta.x), 0) end
end
mirror:Listen(hero.changed, function(me)
    if me then mirror.Renew() else mirror.Close() end
end)
mirror:Listen(hud.hidden, mirror.Close)

return mirror
