-- On a phone that is held upright screens are as large as on one that lies. What else stands side by side then stands one above the other.

local layout = {}
local layer = Engine.SceneObject.Find "GameRoot/UILayer"
local lying = CommonUtils.GetReferenceResolution(layer)
local upright = Vector2.New(lying.y, lying.x)
local isUpright = false

-- By their paths: where they are moved to.
local places = {
    ["Hud/Window/Chat"] = Vector2.New(20, 212),
    ["Hud/Window/Buttons"] = Vector2.New(-20, 80),
    ["Bag/Thing"] = Vector2.New(-20, 330),
    ["Hero/Window"] = Vector2.New(20, -108),
    ["Wardrobe/Window"] = Vector2.New(-20, -540),
    ["Settings/Window"] = Vector2.New(-20, 472),
}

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
