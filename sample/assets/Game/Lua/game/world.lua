-- What moves in the scene although nobody touches it: so far a lamp in the wind.

local world = {}
local lamp
local frames = 0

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
