-- What always stands on the screen: so far a notice, whose picture comes from the content server.

local hud = {}

function hud.Show()
    local layer = Engine.SceneObject.Find("GameRoot/UILayer")
    layer:GetComponent(typeof(UIVariableTable)):FindVariable("notice"):SetAsset("notices", "welcome")
end

return hud
