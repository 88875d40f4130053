-- How the player looks at the field: at first from the road into the village, then over the hero's shoulder. One finger turns the view, two bring it
-- closer; nothing else turns it. Ground, rocks and houses push it towards him. All else between them has a hole: the shaders know his place.

local bundles = require "game.bundles"
local layout = require "game.layout"

local view = {}
local first = Engine.SceneObject.Find "GameRoot/Main Camera"
local follow   -- the component of the field's camera; none before that
local camera   -- the one below it, which walls push towards him
local start = {}
local offset   -- where it looks, seen from who walks
local wide     -- its angle in a wide picture
local figure   -- whom it follows
local lift = 0 -- of the view above a rider's saddle
local kept     -- the place that is kept in view: his chest
local near     -- how much of the way from him to where the player wants the view it has
local yaw      -- of the view, in the last frame
local moved = 0 -- when he ran or a finger turned the view last
local walls = LayerMask.GetMask("Walkable", "Road", "BigBuilding", "CameraCollider")

-- Takes the place of the first scene's camera.
function view.Enter()
    local template = bundles.Load("scenes_prefab", "CameraFollow")
    start.position, start.rotation = first.transform.position, first.transform.rotation
    Engine.Object.DestroyNow(first) -- there is only one main camera
    follow = Engine.Object.Instantiate(template, GameRoot.Instance.transform):GetComponent(typeof(CameraFollow))
    follow.useCameraCollider = false -- it leaps
    camera = follow:GetComponentInChildren(typeof(Engine.Camera))
    offset, wide = follow.TargetOffset, camera.fieldOfView
    view.Rest()
end

function view.IsThere() return follow ~= nil end

function view.Leave()
    Engine.Object.Destroy(follow and follow.sceneObject or first)
    follow = nil
end

local function KeepInView(point, radius)
    kept = point
    Engine.Shader.SetGlobalVector("_KeptInView", Vector4.New(point.x, point.y, point.z, radius))
end

function view.Rest()
    follow.enabled, follow.Target, follow.FieldOfView = false, nil, 0 -- as authored
    follow.transform:SetPositionAndRotation(start.position, start.rotation)
    camera.transform.localPosition = Vector3.zero
    KeepInView(Vector3.zero, 0)
end

function view.Follow(who)
    follow.enabled, follow.Distance = true, 5.5
    figure, near, yaw = who, nil, nil
    follow:ChangeAngle(Vector2.New(12, who.transform.eulerAngles.y))
    follow.Target = who.transform
end

local function Clamp(value, low, high) return math.max(low, math.min(value, high)) end

-- A rider sits higher.
local function Lift()
    local most = 2 * Engine.Time.deltaTime
    lift = lift + Clamp((figure:IsRiding() and 0.7 or 0) - lift, -most, most)
    follow.TargetOffset = offset + Vector3.up * lift
end

function view.Update()
    if not follow or not follow.Target then return end
    Lift()
    local angle = Engine.Screen.height > Engine.Screen.width and 75 or wide -- upright there must be room from side to side
    follow.FieldOfView = 2 * math.deg(math.atan(math.tan(math.rad(angle / 2)) * (near or 1) ^ -0.5)) -- or he would fill the picture from close by
end

local aside = {Vector3.zero, Vector3.right * 0.2, Vector3.left * 0.2, Vector3.up * 0.15, Vector3.down * 0.15} -- the view is no point

-- How much of the way is free, for a view that is so many times as wide.
local function FindRoom(from, way, rays, width)
    local room, rotation = way.magnitude, follow.transform.rotation
    for i = 1, rays do
        local isHit, hit = Engine.Physics.Raycast(from + rotation * aside[i] * (width or 1), way, nil, room, walls)
        if isHit then room = math.max(hit.distance - 0.2 / math.max(-Vector3.Dot(hit.normal, way.normalized), 0.4), 0.15) end
    end
    return room / way.magnitude
end

-- The share of its distance that the view makes in a second, at most: to be in time for a wall, for one where he may never get, and back.
local inwards, calm, outwards = 3.7, 0.75, 0.5
local moments = {0.07, 0.15, 0.25, 0.5, 1, 1.5, 2, 3} -- in so many seconds; after the third one he may be elsewhere

-- Walls don't push the view at once. It looks where he and a finger lead it, and sets out so early that it is in time. `turn` is in degrees a second.
local function Approach(head, way, turn)
    local room, seconds = FindRoom(head, way, #aside), Engine.Time.deltaTime
    near = near or room
    local speed = math.max(math.log(near / room) / seconds, -outwards)
    if near < room and FindRoom(head, way, #aside, 3) < near then speed = 0 end -- or a wall would come into view
    if figure:IsRunning() or math.abs(turn) > 1 then moved = Engine.Time.time end
    for i, moment in ipairs(Engine.Time.time < moved + 1 and moments or {}) do
        local from, later = head + figure:GetWayIn(moment), Quaternion.Euler(0, turn * math.min(moment, 0.4), 0) * way
        local needed = math.log(near / FindRoom(from, later, i < 3 and #aside or 1)) / moment
        if needed > 0 then speed = math.max(speed, i > 3 and math.min(needed, calm) or needed) end
    end
    near = near * math.exp(-math.min(speed, inwards) * seconds)
end

function view.LateUpdate()
    if not follow or not follow.Target or Engine.Time.deltaTime == 0 then return end
    local head = follow:GetFocusPosition() + Vector3.up * (0.5 - 0.3 * lift) -- from close by one looks over his head
    local way, last = follow.transform.position - head, yaw
    yaw = follow.transform.eulerAngles.y
    Approach(head, way, ((yaw - (last or yaw) + 180) % 360 - 180) / Engine.Time.deltaTime)
    camera.transform.position = head + way * near
    KeepInView(figure.body.transform.position + Vector3.up * 1.2, camera.enabled and 1 or 0) -- none while another one shows him
end

-- Whether trees and the like have a hole there.
function view.IsOpenAt(point)
    local eye = camera.transform.position
    local way, to = kept - eye, point - eye
    local along = Vector3.Dot(to, way.normalized)
    return along < way.magnitude - 0.7 and (to - way.normalized * along).magnitude < 0.8
end

local function Turn(gesture)
    if follow then follow:Swipe(layout.ToUnits(gesture.swipeVector.x), layout.ToUnits(gesture.swipeVector.y)) end
end
GestureInput.On_SwipeStart = GestureInput.On_SwipeStart + Turn -- on a slow device a quick swipe has no more than this
GestureInput.On_Swipe = GestureInput.On_Swipe + Turn
GestureInput.On_Pinch = GestureInput.On_Pinch + function(gesture)
    local isWheel = gesture.twoFingerDistance == 0 -- its notches are no way on the screen
    if follow then follow:Pinch(isWheel and gesture.deltaPinch or layout.ToUnits(gesture.deltaPinch)) end
end

return view
