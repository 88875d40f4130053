-- The lamp in the scene: it swings in the wind, and jumps when somebody taps beside the screens.

local world = {}
local lamp, jump
local frames = 0

local function Jump()
    if IsNil(lamp) or (jump and jump:IsActive()) then return end
    jump = lamp:DOJump(lamp.position, 1, 2, 0.8)
end
GestureInput.On_SimpleTap = GestureInput.On_SimpleTap + Jump

function world.Update()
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
