-- The geese of the village. They wander about the place where the scene has put them, graze and rest; the young ones keep to the first grown one.
-- Whoever is frightened flaps away, with all that are near. At night they rest.

local sky = require "game.sky"

local NavMesh, Physics = Engine.AI.NavMesh, Engine.Physics

local geese = {flock = {}}
local Goose = {}
Goose.__index = Goose
local ground = LayerMask.GetMask("Walkable", "Road")

local function Between(low, high) return low + (high - low) * math.random() end

function Goose:Do(state, seconds)
    if state ~= self.state then self.animator:CrossFadeInFixedTime(state, 0.25) end
    self.state, self.seconds, self.way = state, seconds, nil
end

-- Sets out that way, no further than to the next wall. False if that is too near.
function Goose:Go(state, speed, direction, distance)
    local from = Vector3.New(self.position.x, -10, self.position.z) -- to walkers all ground lies there
    local isStopped, hit = NavMesh.Raycast(from, from + direction * distance, nil, -1)
    if isStopped then distance = hit.distance - 0.2 end
    if distance < 0.6 then return false end
    self:Do(state)
    self.way = {rotation = Quaternion.LookRotation(direction), direction = direction, length = distance, gone = 0, speed = speed}
    self.animator:SetFloat("speed", speed / self.size / 0.7) -- so that the feet stay where they tread
    return true
end

function Goose:Wander()
    local home, reach = self.home, 4
    if self.size < 0.5 then home, reach = geese.flock[1].position, 1.2 end
    local goal = home + Vector3.New(Between(-reach, reach), 0, Between(-reach, reach))
    for _, other in ipairs(geese.flock) do
        if other ~= self and Vector3.Distance(goal, other.position) < 0.6 then return false end
    end
    local way = goal - self.position
    way.y = 0
    return self:Go("walk", 0.7, way.normalized, way.magnitude)
end

function Goose:Decide()
    if sky.IsNight() then return self:Do("rest", Between(10, 30)) end
    local chance = math.random()
    if chance < 0.55 and self:Wander() then return end
    if chance < 0.85 then return self:Do("peck", 2.4 * math.random(3)) end
    if chance < 0.95 then
        if chance < 0.89 then self.voice:Play() end
        return self:Do("stand", Between(2, 6))
    end
    self:Do("rest", Between(8, 16))
end

function Goose:Flee(from)
    if self.state == "flap" then return end
    local away = self.position - from
    away.y = 0
    local isGone
    for i = 1, 24 do -- before a wall to the side
        local widest = 50 + 5 * i
        isGone = isGone or self:Go("flap", 4.5, Quaternion.Euler(0, Between(-widest, widest), 0) * away.normalized, Between(5, 8))
    end
    if not isGone then self:Do("flap", 1) end
    self.feathers:Play()
    self.voice:Play()
end

function Goose:Update()
    local way, height = self.way, 0
    if way then
        self.rotation = Quaternion.Slerp(self.rotation, way.rotation, 8 * Engine.Time.deltaTime)
        if Quaternion.Angle(self.rotation, way.rotation) < 40 then
            local step = math.min(way.speed * Engine.Time.deltaTime, way.length - way.gone)
            self.position, way.gone = self.position + way.direction * step, way.gone + step
        end
        if self.state == "flap" then height = 0.8 * math.sin(math.pi * way.gone / way.length) end
        if way.gone == way.length then self:Do("stand", Between(0.5, 2)) end
    else
        self.seconds = self.seconds - Engine.Time.deltaTime
        if self.seconds <= 0 then return self:Decide() end
    end
    local isGround, hit = Physics.Raycast(self.position + Vector3.up * 2, Vector3.down, nil, 10, ground)
    if isGround then self.position.y = hit.point.y end
    self.transform:SetPositionAndRotation(self.position + Vector3.up * height, self.rotation)
end

-- Once the field is there.
function geese.Gather()
    for transform in Each(Engine.SceneObject.Find("Main/Geese").transform) do
        local goose = setmetatable({
            transform = transform, home = transform.position, position = transform.position, rotation = transform.rotation,
            size = transform.localScale.x, animator = transform:GetComponent(typeof(Engine.Animator)),
            feathers = transform:GetComponentInChildren(typeof(Engine.ParticleSystem)), voice = transform:GetComponent(typeof(Engine.AudioSource)),
        }, Goose)
        goose:Do("stand", Between(0, 3))
        table.insert(geese.flock, goose)
    end
end

function geese.Update()
    if geese.flock[1] and IsNil(geese.flock[1].transform) then geese.flock = {} end -- the field has gone
    for _, goose in ipairs(geese.flock) do goose:Update() end
end

-- By someone who stands there.
function geese.Frighten(victim, from)
    for _, goose in ipairs(geese.flock) do
        if Vector3.Distance(goose.position, victim.position) < 3.5 then goose:Flee(from) end
    end
end

return geese
