-- Somebody on the field: he runs where he is sent, round what bars the way, dresses and rides.
--     local ada = Figure("231000", "Ada")
--     ada:Place(2, 5)
--     ada:Wear {"bluecoat", "hat"}
--     ada:RunTo(8, 5)

local bundles = require "game.bundles"
local clothes = require "game.clothes"
local view = require "game.view"

local Figure = {}
Figure.__index = Figure

function Figure:GetPlace()
    local position = self.transform.position
    return position.x, position.z
end

function Figure:Stand()
    if IsNil(self.transform) then return end -- his scene has just gone
    self.way = {}
    self.mover:StopMove()
    self.legs.animator:SetInteger("status", 0)
end

function Figure:IsRunning() return self.legs.animator:GetInteger "status" ~= 0 end

-- Straight there. Who is to be slow walks.
function Figure:Run(x, z, atSpeed)
    local goal, legs = Vector3.New(x, 0, z), self.legs
    local speed = atSpeed or legs.speed
    local walks = legs.walkSpeed and speed < 2 * legs.walkSpeed
    legs.animator:SetFloat("speed", speed / (walks and legs.walkSpeed or legs.speed))
    legs.animator:SetInteger("status", walks and 2 or 1)
    self.goal, self.pace = goal, speed
    self.mover:MoveTo(goal, speed)
    self.mover:RotateTo(goal, 12)
end

-- Straight there, whatever he was about to do.
function Figure:Go(x, z, atSpeed)
    self.way, self.arrived = {}, nil
    self:Run(x, z, atSpeed)
end

function Figure:GoOn()
    local corner = table.remove(self.way, 1)
    if corner then return self:Run(corner[1], corner[2]) end
    self:Stand()
    local arrived = self.arrived
    self.arrived = nil
    if arrived then arrived() end
end

-- By the shortest way. False if there is none. Whoever is told of the arrival hears of it once, and not at all if something else comes between.
function Figure:RunTo(x, z, arrived)
    local fromX, fromZ = self:GetPlace()
    if not NavMeshFindWay.FindWay(fromX, fromZ, x, z, 0) then return false end
    self.way, self.arrived = {}, arrived
    for i = 1, NavMeshFindWay.GetPathLenth() - 1 do self.way[i] = {NavMeshFindWay.GetPathPoint(i, nil, nil)} end
    self:GoOn()
    return true
end

-- From here to where he will be in so many seconds: on along his way, and from its end straight on.
function Figure:GetWayIn(seconds)
    if not self:IsRunning() then return Vector3.zero end
    local start, ahead = self.transform.position, self.transform.forward
    local place, left = start, self.pace * seconds
    local function Go(x, z)
        local way = Vector3.New(x - place.x, 0, z - place.z)
        local length = math.min(way.magnitude, left)
        if length > 0 then ahead = way.normalized end
        place, left = place + ahead * length, left - length
    end
    Go(self.goal.x, self.goal.z)
    for _, corner in ipairs(self.way) do Go(corner[1], corner[2]) end
    local goal = place + ahead * left
    Go(NavMeshFindWay.GetLineEndXY(place.x, place.z, goal.x, goal.z, 0, nil, nil))
    return place - start
end

function Figure:Face(point)
    self:Stand()
    self.mover:RotateTo(point, 12)
end

-- A state that ends by itself. The function, if there is one, is called when it tells the event.
function Figure:Do(state, event, call)
    if call then self.animator:WaitEvent(event, call) end
    self.animator:CrossFadeInFixedTime(state, 0.08)
end

function Figure:Place(x, z)
    self:Stand()
    self.mover:SetPosition(Vector3.New(x, 0, z))
end

function Figure:PutOn(template)
    local piece = Engine.Object.Instantiate(template, self.transform)
    local bones = piece:GetComponent(typeof(Bones))
    if bones then bones:BindBones(self.body:GetComponent(typeof(BindBones))) else self.body:GetComponent(typeof(AttachSkin)):AttachMesh(piece) end
    table.insert(self.pieces, piece)
end

-- By their names in `clothes.lua`. What he wore before goes.
function Figure:Wear(names)
    for _, piece in ipairs(self.pieces) do Engine.Object.Destroy(piece) end
    self.worn, self.pieces = names, {}
    for _, name in ipairs(names) do
        if clothes.pieces[name] then self:PutOn(bundles.Load("actors_clothes", name .. ".prefab")) end -- others may have newer ones
    end
    self:SetGray(self.isGray)
end

function Figure:Ride(rides)
    if rides == self:IsRiding() then return end
    self:Stand()
    local rider = self.body:GetComponent(typeof(ActorAttachment))
    if rides then
        local horse = Engine.Object.Instantiate(bundles.Load("actors_mount", "horse.prefab"), self.transform)
        self.legs = {animator = horse:GetComponent(typeof(Engine.Animator)), speed = 8, ahead = 0.7}
        rider:AddMount(horse)
    else
        Engine.Object.Destroy(rider:GetMount())
        rider:RemoveMount()
        self.legs = self.ownLegs
    end
    self:SetGray(self.isGray)
end
function Figure:IsRiding() return self.legs ~= self.ownLegs end

-- Whether one of them, or his horse, is inside the other.
function Figure:IsIn(other)
    local function GetBody(figure)
        local position, ahead = figure.transform.position, figure.transform.forward * figure.legs.ahead
        return {position + ahead * 0.7, position - ahead * 0.7, position - ahead * 1.6}
    end
    for _, mine in ipairs(GetBody(self)) do
        for _, theirs in ipairs(GetBody(other)) do
            if (mine.x - theirs.x) ^ 2 + (mine.z - theirs.z) ^ 2 < 0.3 then return true end
        end
    end
    return false
end

function Figure:SetGray(isGray)
    self.isGray = isGray
    for looks in Each(self.transform.sceneObject:GetComponentsInChildren(typeof(ActorRender))) do looks:SetIsGray(isGray) end
end

-- However far from the field's camera he is.
function Figure:ShowFinest(isOn) self.body:GetComponent(typeof(ActorRender)):ForceSetLodMode(isOn, false) end

-- For so many seconds. All that leaves them keeps the poses of its first ones, so it begins anew: what he wears may be newer than he.
function Figure:LeaveGhosts(seconds)
    for last in Each(self.transform.sceneObject:GetComponentsInChildren(typeof(CharacterGhost))) do
        local object, material = last.sceneObject, last.Material
        Engine.Object.DestroyNow(last)
        local ghosts = object:AddComponent(typeof(CharacterGhost))
        ghosts.Material = material
        ghosts:ShowGhost(0, 5, 5, seconds / 5)
    end
end

function Figure:Leave()
    if not IsNil(self.transform) then Engine.Object.Destroy(self.transform.sceneObject) end
end

-- Leaves before everybody's eyes.
function Figure:Dissolve()
    if IsNil(self.transform) then return end
    self:Stand()
    local noise = Engine.Resources.Load "Dissolve"
    for looks in Each(self.transform.sceneObject:GetComponentsInChildren(typeof(ActorRender))) do looks:PlayDissolveEffect(noise) end
    Engine.Object.Destroy(self.transform.sceneObject, 2)
end

-- Waits for what he looks like, wears and rides, so it belongs in a routine. What cannot be had now is asked for again.
return function(look, name)
    local role = "actors/role/" .. look .. "_prefab"
    while not (bundles.Open(role) and bundles.Open "actors_clothes" and bundles.Open "actors_mount") do Wait(5) end
    Wait(view.IsThere) -- before the field there is no ground to stand on
    local template = bundles.Load(role, look .. ".prefab")
    local object = Engine.SceneObject.New(name)
    local body = Engine.Object.Instantiate(template, object.transform)
    local animator = body:GetComponent(typeof(Engine.Animator))
    local ownLegs = {animator = animator, speed = 4.2, walkSpeed = 1.45, ahead = 0} -- units a second, for which the clips are made
    local figure = setmetatable({
        transform = object.transform, mover = object:AddComponent(typeof(MoveableObject)), body = body, animator = animator,
        legs = ownLegs, ownLegs = ownLegs, way = {}, worn = {}, pieces = {}, isGray = false,
    }, Figure)
    body.transform:Find("Chest"):SetParent(body.transform:FindByName "Bip001 Spine1", false)
    -- Tail and scarf swing: 60 steps a second, damping, elasticity, stiffness, inertia, radius; gravity and wind, in units a step.
    body:GetComponent(typeof(SwayChain)):InitSwayChain(RoleType.Man, 60, 0.15, 0.04, 0.3, 0.4, 0.03, 0, -0.003, 0, 0, 0, 0)
    figure.mover:SetMoveCallback(function(result)
        if result == 1 then figure:GoOn() end
    end)
    return figure
end
