-- What answers to taps: geese flee, barrels fall over, and the lamp jumps, which else swings in the wind.

local geese = require "game.geese"
local taps = require "game.taps"
require "Engine.Rigidbody"

local world = {}
local lamp, jump
local frames = 0

local function Jump()
    if IsNil(lamp) or (jump and jump:IsActive()) then return end
    jump = lamp:DOJump(lamp.position, 1, 2, 0.8)
end

-- Away from the one who looks.
local function Push(body, from)
    local away = body.position - from
    away.y = 0
    if body.transform.up.y < 0.7 then body.velocity = away.normalized * 2 return end -- it lies, and rolls
    body:GetComponent(typeof(Engine.AI.NavMeshObstacle)).carving = false -- whoever walks steps over it
    local lean = Quaternion.AngleAxis(60, Vector3.Cross(Vector3.up, away)) * body.rotation
    body:DORotate(lean.eulerAngles, 0.3):SetEase(Tweening.Ease.InQuad)
end

-- Once the field is there.
function world.Enter()
    local function GetEye() return Engine.Camera.main.transform.position end
    for _, goose in ipairs(geese.flock) do
        taps.Listen(goose.transform, function() geese.Frighten(goose, GetEye()) end)
    end
    for model in Each(Engine.SceneObject.Find("Main/Models").transform) do
        local body = model:GetComponent(typeof(Engine.Rigidbody))
        if body then taps.Listen(model, function() Push(body, GetEye()) end) end
    end
    taps.Listen(Engine.SceneObject.Find("House/Lamp").transform, Jump)
end

function world.Update()
    geese.Update()
    if IsNil(lamp) then
        local object = Engine.SceneObject.Find("House/Lamp")
        if not object then return end
        lamp = object.transform
    end
    lamp.localRotation = Quaternion.Euler(0, 0, 10 * math.sin(2 * Engine.Time.time))

    frames = frames + 1
    if frames == 10 then print_log("[world]ten frames, and the lamp swings") end
end

return world
