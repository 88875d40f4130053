-- The notice of the day: a picture from the content server.

local notice = {}

function notice.Show()
    local layer = Engine.SceneObject.Find("GameRoot/UILayer")
    layer:GetComponent(typeof(UIVariableTable)):FindVariable("notice"):SetAsset("notices", "welcome")
end

return notice
