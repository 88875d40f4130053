-- What fingers tap on the field. A house, a tree or a bush bars what lies behind, unless it has a hole there: the hero goes to its foot.

local hero = require "game.hero"
local mark = require "game.mark"
local view = require "game.view"

local taps = {known = {}} -- the names of things that have been tapped
local airy = LayerMask.NameToLayer "FlyCollider" -- trees, bushes and awnings
local bars = {[LayerMask.NameToLayer "BigBuilding"] = true, [LayerMask.NameToLayer "CameraCollider"] = true, [airy] = true}
local ground = LayerMask.GetMask("Walkable", "Road")
local all = LayerMask.GetMask("Walkable", "Road", "BigBuilding", "CameraCollider", "FlyCollider", "Clickable")
local isBarred -- the last tap was

-- To the nearest place where one can stand, or as near to that as there is a way.
local function Go(point)
    local isThere, x, z = NavMeshFindWay.GetWalkablePosByXZ(point.x, point.z, 20, 0, nil, nil)
    if not isThere then return end
    local isGround, below = Engine.Physics.Raycast(Vector3.New(x, point.y + 5, z), Vector3.down, nil, 50, ground)
    if isGround and hero.GoTo(below.point) then mark.Show(below.point, below.normal) end
end

-- From there towards the player, until there is ground to stand on.
local function GoToFoot(point, eye)
    local step = eye - point
    step.y = 0
    step = step.normalized * 0.25
    for _ = 1, 60 do
        point = point + step
        if NavMeshFindWay.IsWayLine(point.x, point.z, point.x, point.z, 0) then return Go(point) end
    end
end

local function FindTapped(ray)
    local isHit, hit = Engine.Physics.Raycast(ray, nil, 1000, all)
    while isHit and hit.collider.sceneObject.layer == airy and view.IsOpenAt(hit.point) do
        isHit, hit = Engine.Physics.Raycast(hit.point + ray.direction * 0.01, ray.direction, nil, 1000, all)
    end
    return isHit, hit
end

-- Hears of each tap before the things do that are tapped.
GestureInput.On_SimpleTap = GestureInput.On_SimpleTap + function(gesture)
    isBarred = false
    local camera = Engine.Camera.main
    if not hero.GetFigure() or not camera then return end
    local ray = camera:ScreenPointToRay(gesture.position)
    local isHit, hit = FindTapped(ray)
    isBarred = isHit and bars[hit.collider.sceneObject.layer]
    if isBarred then GoToFoot(hit.point, ray.origin) end
end

-- The object has a `ClickableObject`.
function taps.Listen(transform, tap)
    transform:GetComponent(typeof(ClickableObject)):SetClickListener(function()
        if isBarred then return end
        taps.known[transform.name] = true
        tap()
    end)
end

-- Once the field is there.
function taps.Enter()
    mark.Enter()
    ClickManager.Instance:ListenClickGround(function(hit)
        if not isBarred then Go(hit.point) end
    end)
end

return taps
