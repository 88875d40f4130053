-- The room that a thing takes: in each slice of its height a rectangle round all of its faces. So a roof may reach over a lower one.
--     local outline = Outline.New(faces)
--     local here, there = outline:At(x, y, z, turn), outline:At(x + 5, y, z, turn)
--     if Outline.DoOverlap(here, there) then error "They stand in each other." end

local Outline = {}
Outline.__index = Outline

local thickness = 0.25 -- of a slice

function Outline.New(faces)
    local outline = setmetatable({}, Outline)
    local function Note(index, point)
        local slice = outline[index] or {left = math.huge, right = -math.huge, near = math.huge, far = -math.huge}
        outline[index] = slice
        slice.left, slice.right = math.min(slice.left, point.x), math.max(slice.right, point.x)
        slice.near, slice.far = math.min(slice.near, point.z), math.max(slice.far, point.z)
    end
    for _, triangle in ipairs(faces.triangles) do
        for i = 1, 3 do
            local from, to = faces.corners[triangle[i]].position, faces.corners[triangle[i % 3 + 1]].position
            if from.y > to.y then from, to = to, from end
            local first, last = math.floor(from.y / thickness), math.floor(to.y / thickness)
            Note(first, from)
            Note(last, to)
            for index = first + 1, last do -- where the edge goes from one slice to the next
                local point = from + (to - from) * ((index * thickness - from.y) / (to.y - from.y))
                Note(index - 1, point)
                Note(index, point)
            end
        end
    end
    return outline
end

-- In the scene, turned by degrees about the upright axis.
function Outline:At(x, y, z, turn)
    local place, rotation = {}, Quaternion.Euler(0, turn, 0)
    for index, slice in pairs(self) do
        local corners = {}
        for i, corner in ipairs {{slice.left, slice.near}, {slice.right, slice.near}, {slice.right, slice.far}, {slice.left, slice.far}} do
            corners[i] = rotation * Vector3.New(corner[1], 0, corner[2]) + Vector3.New(x, 0, z)
        end
        table.insert(place, {bottom = y + index * thickness, corners = corners})
    end
    return place
end

-- Whether all of one rectangle lies beyond a side of the other.
local function IsBeyondSide(corners, others)
    for i = 1, 4 do
        local along, isBeyond = corners[i % 4 + 1] - corners[i], true
        for _, other in ipairs(others) do
            local away = other - corners[i]
            isBeyond = isBeyond and along.x * away.z - along.z * away.x <= 0
        end
        if isBeyond then return true end
    end
    return false
end

function Outline.DoOverlap(place, other)
    for _, a in ipairs(place) do
        for _, b in ipairs(other) do
            if math.abs(a.bottom - b.bottom) < thickness and not IsBeyondSide(a.corners, b.corners) and not IsBeyondSide(b.corners, a.corners) then return true end
        end
    end
    return false
end

return Outline
