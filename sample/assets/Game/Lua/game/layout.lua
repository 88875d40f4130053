-- On a phone that is held upright screens are as large as on one that lies. What else stands side by side then stands one above the other.

local layout = {}
local layer = Engine.SceneObject.Find "GameRoot/UILayer"
local lying = CommonUtils.GetReferenceResolution(layer)
local upright = Vector2.New(lying.y, lying.x)
local isUpright = false

-- By their paths: where they are moved to.
local places = {
    ["Hud/Window/Buttons"] = Vector2.New(-152, 212),
    ["Hud/Window/Leave"] = Vector2.New(-20, 212),
    ["Bag/Thing"] = Vector2.New(20, -520),
}

-- Fingers move by pixels, of which some devices have more than others. In units of the screens the same way is the same everywhere.
function layout.ToUnits(pixels) return pixels * lying.y / math.min(Engine.Screen.width, Engine.Screen.height) end

local function Swap()
    isUpright = not isUpright
    CommonUtils.SetReferenceResolution(layer, isUpright and upright or lying)
    for path, place in pairs(places) do
        local part = layer.transform:Find(path)
        places[path] = part.anchoredPosition
        part.anchoredPosition = place
    end
end

function layout.Update()
    if (Engine.Screen.height > Engine.Screen.width) ~= isUpright then Swap() end
end

return layout
