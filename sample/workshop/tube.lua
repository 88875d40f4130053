-- A closed surface that leads through rings: bodies, limbs, trunks, beams and balls are all made so. A ring is
--     {x, y, z, half width, half height, bone}
-- Without a height it is round; without a bone it hangs on that of the ring before. Three bones, {left, right, back}, carry a part each.

-- The rings, with `between` more between each two, on a curve.
local function Refine(rings, between)
    local function Read(i, n)
        local ring = rings[math.max(1, math.min(i, #rings))]
        return ring[n] or ring[4]
    end
    local fine, bone = {}, nil
    for i, ring in ipairs(rings) do
        bone = ring[6] or bone
        local nextBone = rings[i + 1] and rings[i + 1][6] or bone
        for step = 0, i < #rings and between or 0 do
            local t, values = step / (between + 1), {}
            for n = 1, 5 do
                local a, b, c, d = Read(i - 1, n), Read(i, n), Read(i + 1, n), Read(i + 2, n)
                values[n] = b + t / 2 * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)))
            end
            local x, y, z, width, height = unpack(values)
            fine[#fine + 1] = {center = Vector3.New(x, y, z), width = width, height = height, bones = {bone, nextBone, share = t}}
        end
    end
    return fine
end

-- Which bone carries a point so far from the ring's centre.
local function Choose(bone, x, z) return type(bone) == "table" and bone[z < 0 and 3 or x > 0 and 2 or 1] or bone end

-- Puts points round it, from the right over the back.
local function Surround(ring, along, across, sides)
    local right = (across - along * Vector3.Dot(across, along)).normalized
    local up = Vector3.Cross(along, right)
    local wide = 1 / math.cos(math.pi / sides) -- so that the sides touch the round, and four make a beam of that size
    for side = 1, sides do
        local angle = (side - 0.5) / sides * 2 * math.pi
        local x, y = math.cos(angle), math.sin(angle)
        local out = right * (x * wide * ring.width) + up * (y * wide * ring.height)
        local bones = {Choose(ring.bones[1], out.x, out.z), Choose(ring.bones[2], out.x, out.z), share = ring.bones.share}
        ring[side] = {position = ring.center + out, along = ring.along, up = 0.5 + 0.5 * y, bones = bones}
        if ring.width <= 0 then ring[side] = ring[1] end -- all the same, so that a tip is round
    end
    ring[sides + 1] = ring[1]
end

-- Gives the triangles, clockwise as seen from outside. Their corners have `position`, `bones` and, for the paint, `along` the way and `up` from the
-- belly to the back, both from 0 to 1. With `isEdged` each side is flat and shows the whole paint.
return function(shape)
    local rings, sides, triangles = Refine(shape, shape.between or 0), shape.sides or 8, {}
    local way, length = rings[#rings].center - rings[1].center, 0
    local isUpright = way.y ^ 2 > way.x ^ 2 + way.z ^ 2
    local across = isUpright and Vector3.right * way.y or Vector3.Cross(Vector3.up, way)
    for i, ring in ipairs(rings) do
        length = length + (ring.center - (rings[i - 1] or ring).center).magnitude
        ring.along = length
    end
    for i, ring in ipairs(rings) do
        ring.along = ring.along / length
        Surround(ring, ((rings[i + 1] or ring).center - (rings[i - 1] or ring).center).normalized, across, sides)
    end

    local function Add(a, b, c)
        if a.position ~= b.position and b.position ~= c.position and c.position ~= a.position then triangles[#triangles + 1] = {a, b, c} end
    end
    local function Corner(point, along, up) return {position = point.position, bones = point.bones, along = along, up = up} end
    for i = 1, #rings - 1 do
        for side = 1, sides do
            local a, b, c, d = rings[i][side], rings[i][side + 1], rings[i + 1][side + 1], rings[i + 1][side]
            if shape.isEdged then a, b, c, d = Corner(a, 0, 0), Corner(b, 0, 1), Corner(c, 1, 1), Corner(d, 1, 0) end
            Add(a, b, c) Add(a, c, d)
        end
    end
    for _, i in ipairs {1, #rings} do -- the ends, with corners of their own, so that their edges are sharp
        local ends = {}
        for side = 1, sides do ends[side] = Corner(rings[i][side], rings[i].along, rings[i][side].up) end
        for side = 2, sides - 1 do
            if i == 1 then Add(ends[1], ends[side + 1], ends[side]) else Add(ends[1], ends[side], ends[side + 1]) end
        end
    end
    return triangles
end
