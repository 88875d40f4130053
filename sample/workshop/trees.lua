-- The trees of the woods, and their bushes. Near trees have some 60 triangles; from afar each is two crossed pictures of itself, which lie beside its
-- leaves in the same picture. Woods that nobody can reach are made of pictures of many trees.

local Faces = require "faces"
local Picture = require "picture"

local size = 256 -- of the pictures, in pixels: below on the left the leaves, above them the bark, on the right the whole tree
local leaves, bark, whole = {2, 2, 126, 126}, {4, 136, 60, 252}, {128, 0, 256, 192}

local function Trunk(tree, radius, height)
    for side = 0, 2 do
        local function Corner(angle, y, r) return {r * math.cos(angle * 2 * math.pi / 3), y, r * math.sin(angle * 2 * math.pi / 3)} end
        tree:Add({Corner(side, -0.4, radius), Corner(side, height, 0.5 * radius), Corner(side + 1, height, 0.5 * radius), Corner(side + 1, -0.4, radius)}, bark)
    end
end

-- A ball of leaves, and in front of it twigs in all directions.
local function AddCrown(tree, middle, size, count, twigSize)
    local function Round(point) return point - middle + Vector3.up end
    local function Around(angle, up, reach)
        reach = reach * size
        return {middle.x + reach * math.cos(angle) * math.cos(up), middle.y + 1.15 * reach * math.sin(up), middle.z + reach * math.sin(angle) * math.cos(up)}
    end
    local top, bottom = {middle.x, middle.y + 2.1 * size, middle.z}, {middle.x, middle.y - 2 * size, middle.z}
    for side = 0, 4 do
        local angle, next = side * 2 * math.pi / 5, (side + 1) * 2 * math.pi / 5
        local a, b, c, d = Around(angle, 0.45, 1.9), Around(next, 0.45, 1.9), Around(angle, -0.5, 1.8), Around(next, -0.5, 1.8)
        local inside = {44, 44, 84, 84} -- where no gaps are
        tree:Add({a, top, b}, inside, Round)
        tree:Add({c, a, b, d}, inside, Round)
        tree:Add({d, bottom, c}, inside, Round)
    end
    for i = 1, count do
        local angle, up = 2.4 * i, math.asin(1 - 1.75 * (i - 0.5) / count)
        local out = Vector3.New(math.cos(angle) * math.cos(up), math.sin(up), math.sin(angle) * math.cos(up))
        local center = middle + Vector3.New(1.75 * out.x, 1.95 * out.y, 1.75 * out.z) * size
        local right = Vector3.Cross(Vector3.New(math.sin(i), 2, math.cos(3 * i)), out).normalized
        local above = Vector3.Cross(right, out)
        local reach = (1.25 + 0.2 * math.sin(5 * i)) * twigSize
        local function Corner(x, y)
            local point = center + right * (x * reach) + above * (y * reach)
            return {point.x, point.y, point.z}
        end
        tree:Add({Corner(-1, -1), Corner(-1, 1), Corner(1, 1), Corner(1, -1)}, leaves, Round)
    end
end

local function Beech()
    local tree = Faces.New("Beech", size, size)
    Trunk(tree, 0.28, 4.6)
    AddCrown(tree, Vector3.New(0, 5.3, 0), 1, 17, 1)
    return tree
end

-- A bush.
local function Hazel()
    local bush = Faces.New("Beech", size, size)
    AddCrown(bush, Vector3.New(0, 0.35, 0), 0.4, 18, 0.38)
    AddCrown(bush, Vector3.New(0.75, 0.25, 0.25), 0.3, 12, 0.3)
    AddCrown(bush, Vector3.New(-0.55, 0.2, 0.35), 0.24, 9, 0.28)
    return bush
end

-- Skirts of needles, one above the other, with ragged rims.
local function Spruce()
    local tree = Faces.New("Spruce", size, size)
    Trunk(tree, 0.22, 4)
    local skirts, sides = 5, 8
    for skirt = 0, skirts - 1 do
        local share = skirt / skirts
        local low, high, reach = 2.7 + 5.8 * share, 5.4 + 5.2 * share, 2.3 * (1 - share) ^ 0.8 + 0.15
        for side = 0, sides - 1 do
            local function Rim(i)
                local angle = (i + 0.5 * (skirt % 2)) * 2 * math.pi / sides
                local r = reach * (i % 2 == 0 and 1 or 0.82)
                return {r * math.cos(angle), low + (i % 2 == 0 and -0.15 or 0.1), r * math.sin(angle)}
            end
            tree:Add({Rim(side), {0, high, 0}, Rim(side + 1)}, leaves, function(point, flat) return Vector3.New(point.x, 0.8, point.z) + flat end)
        end
    end
    return tree
end

-- What holds the camera before leaves and needles: closed, and through rings of which each has its height and radius.
local function WriteCrown(path, rings, top)
    local crown, sides = Faces.New("Crown", size, size), 8
    for side = 0, sides - 1 do
        local function Rim(ring, i) return {ring[2] * math.cos(i * 2 * math.pi / sides), ring[1], ring[2] * math.sin(i * 2 * math.pi / sides)} end
        crown:Add({Rim(rings[1], side + 1), {0, rings[1][1], 0}, Rim(rings[1], side)}, leaves)
        for i = 2, #rings do
            local low, high = rings[i - 1], rings[i]
            crown:Add({Rim(low, side), Rim(high, side), Rim(high, side + 1), Rim(low, side + 1)}, leaves)
        end
        crown:Add({Rim(rings[#rings], side), {0, top, 0}, Rim(rings[#rings], side + 1)}, leaves)
    end
    Faces.Write(path, {{"Crown", crown}})
end

-- Crossed, each with two sides, lit as if it were round.
local function FromAfar(tree, reach, height)
    local far = Faces.New(tree.material, size, size)
    local function Round(point, flat) return Vector3.New(point.x, 0.5 * (point.y - 0.5 * height), point.z) + flat * 1.2 + Vector3.up end
    for side = 0, 3 do
        local x, z = reach * math.cos(side * math.pi / 2), reach * math.sin(side * math.pi / 2)
        far:Add({{-x, -0.2, -z}, {-x, height, -z}, {x, height, z}, {x, -0.2, z}}, whole, Round)
    end
    return far
end

local function Write(folder, tree, reach, height, paint)
    local name = tree.material
    local seen = tree:Draw(whole[3] - whole[1], whole[4] - whole[2], -reach, -0.2, reach, height, paint)
    Picture.Write(folder .. "/materials/" .. name:lower() .. ".png", size, size, function(x, y)
        if x < 0.5 or y > 0.75 then return paint(x * size, y * size) end
        local red, green, blue = seen(2 * x - 1, y / 0.75)
        if red then return red, green, blue, 1 end
        red, green, blue = paint(64, 64)
        return red, green, blue, 0
    end)
    Faces.Write(folder .. "/models/wood/" .. name:lower() .. ".glb", {{name, tree}, {name .. "_LOD1", FromAfar(tree, reach, height)}})
    return function(x, y) -- in metres, from the middle of its foot on
        x, y = (x + reach) / 2 / reach, (y + 0.2) / (height + 0.2)
        if x >= 0 and x < 1 and y >= 0 and y < 1 then return seen(x, y) end
    end
end

-- Two rows of trees, below mostly beeches, above them mostly spruces. Each is 26 metres long and has room of half that height.
local function WriteRows(path, beech, spruce)
    local rows = {{}, {}}
    for i = 1, 20 do
        for row, trees in ipairs(rows) do
            local isSpruce = (i * 5 + row) % 7 < (row == 1 and 1 or 5)
            trees[i] = {see = isSpruce and spruce or beech, x = 2.8 + 20.4 * (i * 0.382 % 1), size = 0.78 + 0.22 * math.sin(5 * i + row), shade = 1.03 - 0.02 * i}
        end
    end
    Picture.Write(path, size, size, function(x, y)
        local row = y < 0.5 and 1 or 2
        x, y = 26 * x, 26 * (y % 0.5)
        for _, tree in ipairs(rows[row]) do -- the nearest first
            local red, green, blue = tree.see((x - tree.x) / tree.size, y / tree.size)
            if red then return red * tree.shade, green * tree.shade, blue * tree.shade, 1 end
        end
        local isBush = y < 4.6 + 0.7 * math.sin(2.1 * x) + 0.4 * math.sin(5.3 * x) - 60 / (x + 1) ^ 3 - 60 / (27 - x) ^ 3
        return 0.16, 0.27, 0.11, isBush and 1 or 0
    end)
end

-- Twigs that lie over each other, the lower ones darker.
local function BeechPaint()
    local _, _, twig = Picture.Read "sample/assets/materials/twig.png"
    return function(x, y)
        if y >= 128 then
            local shade = 0.9 + 0.08 * math.sin(0.35 * x + 0.6 * math.sin(0.1 * y)) + 0.06 * math.sin(0.9 * y) * math.sin(0.7 * x)
            return 0.5 * shade, 0.44 * shade, 0.36 * shade, 1
        end
        for i = 1, 15 do
            local angle, away = 2.4 * i, i > 8 and 37 or 14
            local red, green, blue, alpha = twig(64 + 2.1 * (x - 64 - away * math.cos(angle)), 64 + 2.1 * (y - 64 - away * math.sin(angle)))
            local isInside = math.abs(x - 64 - away * math.cos(angle)) < 30 and math.abs(y - 64 - away * math.sin(angle)) < 30
            if isInside and alpha > 0.5 then
                local shade = 1 - 0.012 * i
                return red * shade, green * shade, blue * shade, 1
            end
        end
        return 0.3, 0.43, 0.14, (x - 64) ^ 2 + (y - 64) ^ 2 < 42 ^ 2 and 1 or 0
    end
end

-- Needles hang down from a twig that leads from the tip at the top to the rim.
local function SprucePaint()
    return function(x, y)
        if y >= 128 then
            local shade = 0.85 + 0.1 * math.sin(0.8 * x) * math.sin(0.25 * y + math.sin(x))
            return 0.42 * shade, 0.3 * shade, 0.22 * shade, 1
        end
        local row, strand = math.floor((y + 5 * math.sin(0.35 * x)) / 13), math.floor(x / 5)
        local hangs = ((y + 5 * math.sin(0.35 * x)) / 13) % 1
        local shade = 0.62 + 0.4 * hangs + 0.1 * math.sin(7 * strand + 3 * row)
        local rim = 11 + 9 * math.abs(math.sin(0.31 * x)) + 5 * math.sin(2.1 * x)
        return 0.2 * shade, 0.42 * shade, 0.21 * shade, y > rim and 1 or 0
    end
end

return function(folder)
    local beech, spruce = Write(folder, Beech(), 3.4, 8.6, BeechPaint()), Write(folder, Spruce(), 2.6, 10.8, SprucePaint())
    WriteRows(folder .. "/materials/woods.png", beech, spruce)
    Faces.Write(folder .. "/models/wood/hazel.glb", {{"Hazel", Hazel()}})
    WriteCrown(folder .. "/models/wood/sprucecrown.glb", {{2.6, 2.3}}, 10.4)
    WriteCrown(folder .. "/models/wood/beechcrown.glb", {{2.8, 2}, {3.8, 2.8}, {5.2, 3}, {6.5, 2.9}}, 8.6)
    WriteCrown(folder .. "/models/oakcrown.glb", {{2.6, 2.5}, {3.2, 3.4}, {4.8, 3.5}, {6, 2.8}}, 7.8)
end
