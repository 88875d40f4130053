-- Where the names of the others hang: over their heads, but neither before the hero nor before one another.

local hero = require "game.hero"
local others = require "game.others"

local names = {}
local houses, awnings = LayerMask.GetMask "BigBuilding", LayerMask.GetMask("CameraCollider", "FlyCollider")
local canvas = Engine.SceneObject.Find("GameRoot/UILayer/Names").transform

local function GetPlace(figure) return figure.body.transform.position + figure.above end

local function IsBarred(eye, point, by)
    local way = point - eye
    return Engine.Physics.Raycast(eye, way, way.magnitude, by)
end

-- Names don't shine through houses. Below an awning one would seem to hang before it, even if its owner is seen.
local function IsSeen(figure, eye)
    local feet = figure.transform.position
    return not IsBarred(eye, GetPlace(figure), awnings)
        and not (IsBarred(eye, feet + Vector3.up * 1.7, houses) and IsBarred(eye, feet + Vector3.up * 0.5, houses))
end

local function IsFree(box, taken)
    for _, other in ipairs(taken) do
        if box.left < other.right and other.left < box.right and box.bottom < other.top and other.bottom < box.top then return false end
    end
    return true
end

-- Boxes on the screen that no name may cover: at first only the hero's.
local function GetTaken(camera)
    local me = hero.GetFigure()
    if not me then return {} end
    local feet, head = camera:WorldToScreenPoint(me.transform.position), camera:WorldToScreenPoint(me.body.transform.position + Vector3.up * 1.75)
    local half = (head.y - feet.y) / 6
    return {{left = feet.x - half, right = feet.x + half, bottom = feet.y, top = head.y}}
end

-- A name that would cover something steps up, and hides if that is not enough.
local function Arrange(figure, camera, taken)
    local point, label = camera:WorldToScreenPoint(GetPlace(figure)), figure.label.transform
    local size = label.localScale.x * Engine.Screen.height / canvas.rect.height
    local height = label.rect.height * size
    local half = figure.name.preferredWidth / 2 * size + height / 6 -- names without a gap would read as one
    for step = 0, 1 do
        local bottom = point.y + step * height
        local box = {left = point.x - half, right = point.x + half, bottom = bottom, top = bottom + height}
        if IsFree(box, taken) then
            label.pivot = Vector2.New(0.5, -step)
            return table.insert(taken, box)
        end
    end
    figure.name.enabled = false
end

local function IsNearer(a, b) return a.distance < b.distance end

function names.Update()
    local camera, seen = Engine.Camera.main, {}
    if not camera then return end
    local eye = camera.transform.position
    others.ForEach(function(figure)
        figure.distance, figure.name.enabled = Vector3.Distance(eye, figure.transform.position), IsSeen(figure, eye)
        if figure.name.enabled then table.insert(seen, figure) end
    end)
    if not seen[1] then return end
    table.sort(seen, IsNearer)
    local taken = GetTaken(camera)
    for _, figure in ipairs(seen) do Arrange(figure, camera, taken) end
end

return names
