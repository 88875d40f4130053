-- How the player looks at the field: at first from the road into the village, then over the hero's shoulder. One finger turns the view, two bring it
-- closer. Where a wall leaves no room behind him, or fills half of the picture, one looks from higher up, from lower below leaves, or from the side.
-- Where there is no room at all, and while a finger turns the view past a wall, he vanishes.

local bundles = require "game.bundles"

local view = {}
local first = Engine.SceneObject.Find "GameRoot/Main Camera"
local follow   -- the component of the field's camera; none before that
local start = {}
local offset   -- where it looks, seen from who walks
local figure   -- whom it follows
local pitch    -- as the player wants it
local shown    -- the angle that comes of it
local swiped = 0 -- when a finger turned the view last,
local side     -- and to which: 1 or -1; none once the figure has run
local isHidden -- the figure is
local lift = 0 -- of the view above a rider's saddle
local room = 1.5 -- how near the player can bring it; only walls bring it nearer
local usual = room + 0.3 -- how much of it there is to be behind him
local walls = LayerMask.GetMask("Walkable", "Road", "BigBuilding", "CameraCollider")
local things = LayerMask.GetMask("BigBuilding", "CameraCollider", "SmallBuilding")
local rise, turn = 0, 0 -- how much higher and how far aside there is room
local nextLook = 0 -- when that is found out again, as it takes many rays

-- Takes the place of the first scene's camera.
function view.Enter()
    local template = bundles.Load("scenes_prefab", "CameraFollow")
    start.position, start.rotation = first.transform.position, first.transform.rotation
    Engine.Object.DestroyNow(first) -- there is only one main camera
    follow = Engine.Object.Instantiate(template, GameRoot.Instance.transform):GetComponent(typeof(CameraFollow))
    offset = follow.TargetOffset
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

function view.Follow(who)
    local camera = Engine.Camera.main.transform
    camera.localPosition, camera.localRotation = Vector3.zero, Quaternion.identity
    follow.enabled, follow.Distance = true, 5.5
    figure, pitch, rise, turn, side, nextLook = who, 12, 0, 0, nil, 0
    follow:ChangeAngle(Vector2.New(pitch, who.transform.eulerAngles.y))
    shown = follow:GetAngle()
    follow.Target = who.transform
end

local function Clamp(value, low, high) return math.max(low, math.min(value, high)) end

local rays = {Vector3.zero, Vector3.up * 0.25, Vector3.right * 0.25, Vector3.left * 0.25, Vector3.down * 0.25} -- the view is not a point
local function HasRoom(focus, direction, least)
    local back = direction * Vector3.back
    local distance = least + figure.legs.ahead * math.max(0, Vector3.Dot(back, figure.transform.forward)) -- from before a rider there is his horse
    for _, aside in ipairs(rays) do
        if Engine.Physics.Raycast(focus + direction * aside, back, distance, walls) then return false end
    end
    return true
end

-- The pitch next to the player's own at which there is room behind the hero, but none from which one no longer sees where he is going.
local function FindPitch(focus, yaw, least)
    local highest = math.max(pitch, 45)
    for aside = 0, 60, 5 do
        for _, degrees in ipairs {pitch + aside, pitch - aside} do
            local isAllowed = degrees >= follow.MinPitchAngle and degrees <= highest
            if isAllowed and HasRoom(focus, Quaternion.Euler(degrees, yaw, 0), least) then return degrees end
        end
    end
end

-- Nothing stands close beside the eye, nor between it and his hips. To a finger it is enough that the eye is in nothing.
local function IsClear(focus, direction)
    local back = direction * Vector3.back
    local isHit, hit = Engine.Physics.Raycast(focus, back, nil, follow.Distance, walls)
    local distance = isHit and hit.distance or follow.Distance
    if side then return not Engine.Physics.CheckBox(focus + back * (distance - 0.3), Vector3.New(0.2, 0.2, 0.1), direction, things) end
    if Engine.Physics.CheckBox(focus + back * (distance - 0.6), Vector3.New(0.6, 0.5, 0.1), direction, things) then return false end
    local eye = focus + back * distance
    local way = focus + Vector3.down * 0.6 - eye
    return not Engine.Physics.Raycast(eye, way, way.magnitude - 0.3, things)
end

local turns = {0}
for degrees = 15, 180, 15 do
    table.insert(turns, degrees)
    table.insert(turns, -degrees)
end

-- The change of pitch, and the least turn: to the side to which a finger has turned the view, else to any. It is not taken back, as who steers runs
-- where the player looks. For the same reason it is no more than he needs while he runs.
local function FindRoom(focus, yaw, least)
    local firstRise, firstTurn
    for _, degrees in ipairs(turns) do
        if firstRise and math.abs(degrees) > 90 then break end
        local free = degrees * (side or 0) >= 0 and FindPitch(focus, yaw + degrees, least)
        if free and (figure:IsRunning() or IsClear(focus, Quaternion.Euler(free, yaw + degrees, 0))) then return free - pitch, degrees end
        if free and not firstRise then firstRise, firstTurn = free - pitch, degrees end
    end
    return firstRise, firstTurn
end

-- Nobody turns the view against a finger. Where it is very narrow the hero is rather large than not to be seen.
local function Look(focus, yaw)
    if Engine.Time.time < swiped + 0.5 then
        rise, turn = (FindPitch(focus, yaw, usual) or pitch) - pitch, 0
        return
    end
    for _, least in ipairs {usual, room} do
        rise, turn = FindRoom(focus, yaw, least)
        if rise then return end
    end
    rise, turn = 0, 0
end

-- A rider sits higher, and ducks below branches.
local function Lift()
    local back = figure.transform.position + Vector3.up * 1.2
    local wanted = figure:IsRiding() and not Engine.Physics.Raycast(back, Vector3.up, 1.5, walls) and 0.7 or 0
    local most = 2 * Engine.Time.deltaTime
    lift = lift + Clamp(wanted - lift, -most, most)
    follow.TargetOffset = offset + Vector3.up * lift
end

function view.Update()
    if not follow or not follow.Target then return end
    Lift()
    follow.FieldOfView = Engine.Screen.height > Engine.Screen.width and 75 or 0 -- upright there must be room from side to side; 0: as authored
    local angle, focus = follow:GetAngle(), follow:GetFocusPosition()
    local isSqueezed = figure:GetDistance(follow.transform.position) < room
    local most = (isSqueezed and 360 or 90) * Engine.Time.deltaTime
    pitch = Clamp(pitch + angle.x - shown.x, follow.MinPitchAngle, follow.MaxPitchAngle) -- the player may have dragged it
    if figure:IsRunning() then side = nil end
    if turn == 0 and Engine.Time.time >= nextLook then
        Look(focus, angle.y)
        nextLook = Engine.Time.time + 0.1
    end
    local step = Clamp(turn, -most, most)
    turn = turn - step
    follow:ChangeAngle(Vector2.New(angle.x + Clamp(pitch + rise - angle.x, -most, most), angle.y + step))
    shown = follow:GetAngle()
end

-- Who is in the way vanishes, or one would see him from inside.
function view.LateUpdate()
    if not follow or not follow.Target then return end
    local distance, isActing = figure:GetDistance(follow.transform.position), not figure.mover.enabled -- before another camera
    if distance < 1.1 then isHidden = true elseif distance > 1.25 then isHidden = false end
    figure:SetSeen(isActing or not isHidden)
end

local function Turn(gesture)
    if not follow then return end
    swiped, side, turn = Engine.Time.time, gesture.swipeVector.x < 0 and -1 or 1, 0
    follow:Swipe(gesture.swipeVector.x, gesture.swipeVector.y)
end
GestureInput.On_SwipeStart = GestureInput.On_SwipeStart + Turn -- on a slow device a quick swipe has no more than this
GestureInput.On_Swipe = GestureInput.On_Swipe + Turn
GestureInput.On_Pinch = GestureInput.On_Pinch + function(gesture)
    if follow then follow:Pinch(gesture.deltaPinch) end
end

return view
