-- A ring on the ground, where a tap has sent the hero.

local bundles = require "game.bundles"

local mark = {}
local ring

-- Once the field is there.
function mark.Enter()
    ring = Engine.Object.Instantiate(bundles.Load("effects", "mark.prefab"))
    ring:SetActive(false)
end

-- Lies on slopes as they are.
function mark.Show(point, normal)
    if IsNil(ring) then return end
    ring:SetActive(false) -- its life begins anew
    ring.transform:SetPositionAndRotation(point, Quaternion.FromToRotation(Vector3.up, normal))
    ring:SetActive(true)
end

return mark
