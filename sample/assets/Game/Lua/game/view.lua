-- How the player looks at the field: at first from the road into the village, then over the hero's shoulder. One finger turns the view, two bring it
-- closer.

local bundles = require "game.bundles"

local view = {}
local first = Engine.SceneObject.Find "GameRoot/Main Camera"
local follow   -- the component of the field's camera; none before that
local start = {}

-- Takes the place of the first scene's camera.
function view.Enter()
    local template = bundles.Load("scenes_prefab", "CameraFollow")
    start.position, start.rotation = first.transform.position, first.transform.rotation
    Engine.Object.DestroyNow(first) -- there is only one main camera
    follow = Engine.Object.Instantiate(template, GameRoot.Instance.transform):GetComponent(typeof(CameraFollow))
    view.Rest()
end

function view.IsThere() return follow ~= nil end

function view.Leave()
    Engine.Object.Destroy(follow and follow.sceneObject or first)
    follow = nil
end

function view.Rest()
    follow.enabled, follow.Target = false, nil
    Engine.Camera.main.transform:SetPositionAndRotation(start.position, start.rotation)
end

function view.Follow(transform)
    local camera = Engine.Camera.main.transform
    camera.localPosition, camera.localRotation = Vector3.zero, Quaternion.identity
    follow.enabled, follow.Distance = true, 5.5
    follow:ChangeAngle(Vector2.New(12, transform.eulerAngles.y))
    follow.Target = transform
end

GestureInput.On_Swipe = GestureInput.On_Swipe + function(gesture)
    if follow then follow:Swipe(gesture.deltaPosition.x, gesture.deltaPosition.y) end
end
GestureInput.On_Pinch = GestureInput.On_Pinch + function(gesture)
    if follow then follow:Pinch(gesture.deltaPinch) end
end

return view
