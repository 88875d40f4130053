-- Somebody on the field: he runs where he is sent, round what bars the way.
--     local ada = Figure("231000", "Ada", 2, 5)
--     ada:RunTo(8, 5)

local bundles = require "game.bundles"

local speed = 4.2 -- units a second, for which the clip is made

local Figure = {}
Figure.__index = Figure

function Figure:GetPlace()
    local position = self.transform.position
    return position.x, position.z
end

function Figure:Stand()
    self.way = {}
    self.mover:StopMove()
    self.animator:SetInteger("status", 0)
end

-- Straight there.
function Figure:Run(x, z, atSpeed)
    local goal = Vector3.New(x, 0, z)
    self.animator:SetFloat("speed", (atSpeed or speed) / speed)
    self.animator:SetInteger("status", 1)
    self.mover:MoveTo(goal, atSpeed or speed)
    self.mover:RotateTo(goal, 12)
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

function Figure:Leave() Engine.Object.Destroy(self.transform.sceneObject) end

-- Waits for what he looks like, so it belongs in a routine.
return function(look, name, x, z)
    local template = bundles.Open("actors/role/" .. look .. "_prefab"):LoadAsset(look .. ".prefab")
    local object = Engine.SceneObject.New(name)
    local body = Engine.Object.Instantiate(template, object.transform)
    local figure = setmetatable({
        transform = object.transform, mover = object:AddComponent(typeof(MoveableObject)), animator = body:GetComponent(typeof(Engine.Animator)),
        fighter = body:GetComponent(typeof(ActorController)), way = {},
    }, Figure)
    -- Tail and scarf swing: 60 steps a second, damping, elasticity, stiffness, inertia, radius; gravity and wind, in units a step.
    body:GetComponent(typeof(SwayChain)):InitSwayChain(RoleType.Man, 60, 0.15, 0.04, 0.3, 0.4, 0.03, 0, -0.003, 0, 0, 0, 0)
    figure.mover:SetMoveCallback(function(result)
        if result == 1 then figure:GoOn() end
    end)
    figure:Place(x, z)
    return figure
end
