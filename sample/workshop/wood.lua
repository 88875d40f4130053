-- What grows beyond the village: the wood before the town, hedges round the fields, trees above the rocks, and woods on the hills. Also what stands beside
-- the road.

local Faces = require "faces"
local fields = require "fields"
local land = require "land"
local road = require "road"
local Template = require "template"

-- In the hollow behind the mill, and on the slopes on both sides of the town.
local function IsWood(x, z)
    if math.sqrt((x - 63.6) ^ 2 + (z - 152) ^ 2) < 16 then return false end
    if x > 60 and x < 147 and z > 226 then return false end -- the town
    local edge = 1 + 0.12 * math.sin(x / 7) * math.cos(z / 9)
    local isHollow = ((x - 97) / 56) ^ 2 + ((z - 201) / 33) ^ 2 < edge
    local isSlope = math.abs(z - 272) < 44 * edge and (math.abs(x - 49) < 9 * edge or math.abs(x - 157) < 11 * edge)
    return isHollow or isSlope
end

local function IsOpen(x, z)
    local isHill = (x + 90) ^ 2 + (z + 55) ^ 2 < 66 ^ 2
    local isTown = x > 52 and x < 152 and z > 222 and z < 318
    return not isHill and not isTown and not fields.HasNear(x, z, 4) and road.DistanceTo(x, z) > 4.2
end

-- Anywhere between two places on the lines of the land, counted from the village on.
local function Pick(from, to)
    local line, place = land.lines[math.random(#land.lines)], from + (to - from) * math.random()
    local point = Vector3.Lerp(line[math.floor(place)], line[math.floor(place) + 1], place % 1)
    return point.x + 6 * math.random() - 3, point.z + 6 * math.random() - 3
end

local function IsGrove(x, z) return math.sin(x / 31 + 2) * math.sin(z / 27 + x / 60) > 0.1 end

local function WriteTrees(path)
    local wood, trees = Template.New "The trees between the village and the town, before the rocks and on them.", {}
    local function Plant(x, z, room)
        for _, tree in ipairs(trees) do
            if (tree[1] - x) ^ 2 + (tree[2] - z) ^ 2 < room ^ 2 then return end
        end
        local height = land.HeightAt(x, z)
        if not height or road.DistanceTo(x, z) < 4.2 then return end
        trees[#trees + 1] = {x, z}
        local isSpruce = math.random() < 0.5 + 0.5 * math.sin(x / 13) * math.sin(z / 11 + 1)
        wood:Add(isSpruce and "models/wood/spruce.prefab" or "models/wood/beech.prefab", isSpruce and "Spruce" or "Beech", x, height, z,
            360 * math.random(), 0.8 + 0.4 * math.random())
    end
    while #trees < 500 do
        local x, z = 35 + 140 * math.random(), 160 + 160 * math.random()
        if IsWood(x, z) then Plant(x, z, 2.9) end
    end
    while #trees < 660 do
        local x, z = Pick(land.inValley - 4, land.inValley - 0.4)
        if IsGrove(x, z) and IsOpen(x, z) then Plant(x, z, 4) end
    end
    while #trees < 900 do
        local x, z = Pick(land.inValley + 1, land.inValley + 2.6)
        Plant(x, z, 3.5)
    end
    wood:Write(path)
end

-- Rows of trees in one picture, which look at the valley.
local function MakeFarWoods()
    local woods, length = Faces.New("Woods", 1, 1), 26
    for k = land.inValley + 3, #land.lines[1] - 2 do
        for part = 0, 0.8, k < land.inValley + 6 and 0.5 or 0.2 do
            local i = math.random(3)
            while i < #land.lines do
                local line, nextLine, depth = land.lines[i], land.lines[i + 1], part + 0.25 * math.random()
                local right, left = Vector3.Lerp(line[k], line[k + 1], depth), Vector3.Lerp(nextLine[k], nextLine[k + 1], depth) -- as seen from the valley
                local density = math.sin(right.x / 47 + 1) * math.sin(right.z / 53) + 0.35 * math.sin(right.x / 17) * math.sin(right.z / 19)
                if density > 0.25 * math.random() - 0.1 then
                    local way, size = (left - right).normalized * length, 0.85 + 0.3 * math.random()
                    local row = math.random() < 0.5 + 0.4 * math.sin(right.x / 71) and 0 or 0.5
                    local function Corner(side, up)
                        local point = right + way * side
                        return {point.x, (land.HeightAt(point.x, point.z) or point.y) - 0.8 + up * size, point.z}
                    end
                    woods:Add({Corner(1, 0), Corner(1, 11.4), Corner(0, 11.4), Corner(0, 0)}, {0, row, 1, row + 0.44}, function(_, flat) return flat + Vector3.up * 1.5 end)
                end
                i = i + math.max(1, math.floor((0.7 + 0.4 * math.random()) * length / (left - right).magnitude))
            end
        end
    end
    return woods
end

local function AddStones(roadside)
    for i = 1, #road.middle - 1, 5 do
        local from, to = road.middle[i], road.middle[i + 1]
        local length = math.sqrt((to[1] - from[1]) ^ 2 + (to[2] - from[2]) ^ 2)
        for _, side in ipairs(from[2] > 158 and from[2] < 224 and {-3, 3} or {}) do
            local x, z = from[1] - side * (to[2] - from[2]) / length, from[2] + side * (to[1] - from[1]) / length
            roadside:Add("models/wood/waystone.prefab", "Stone", x, land.HeightAt(x, z), z, 90 * math.random())
        end
    end
end

-- Six tufts of grass, each of two pictures, one across the other.
local function MakeTufts()
    local tufts = Faces.New("Tufts", 1, 1)
    for i = 1, 6 do
        local x, z, size, turn = 0.5 * i ^ 0.5 * math.cos(2.4 * i), 0.5 * i ^ 0.5 * math.sin(2.4 * i), 0.8 + 0.2 * math.sin(7 * i), 1.3 * i
        for quad = 0, 1 do
            local wayX, wayZ = 0.45 * size * math.cos(turn + quad * math.pi / 2), 0.45 * size * math.sin(turn + quad * math.pi / 2)
            local low, high = -0.05, 0.62 * size
            local corners = {{x - wayX, low, z - wayZ}, {x - wayX, high, z - wayZ}, {x + wayX, high, z + wayZ}, {x + wayX, low, z + wayZ}}
            tufts:Add(corners, {0, 0, 1, 1}, function() return Vector3.up end)
        end
    end
    return tufts
end

local function AddTufts(roadside)
    local function Plant(x, z)
        local height = land.HeightAt(x, z)
        if height and road.DistanceTo(x, z) > 3.2 then roadside:Add("models/wood/tufts.prefab", "Tufts", x, height, z, 360 * math.random(), 0.9 + 0.5 * math.random()) end
    end
    for _ = 1, 150 do
        local x, z = 50 + 90 * math.random(), 168 + 58 * math.random()
        if IsWood(x, z) then Plant(x, z) end
    end
    for _, place in ipairs(road.middle) do Plant(place[1] + 14 * math.random() - 7, place[2] + 14 * math.random() - 7) end
    for _ = 1, 400 do
        local x, z = Pick(1, land.inValley)
        if IsOpen(x, z) then Plant(x, z) end
    end
end

-- With gaps, through which one comes to the field. Others stand by themselves on the slopes.
local function AddBushes(roadside)
    local function AddBush(x, z)
        local height = land.HeightAt(x, z)
        if height and road.DistanceTo(x, z) > 3.4 then roadside:Add("models/wood/hazel.prefab", "Hazel", x, height, z, 360 * math.random(), 0.8 + 0.5 * math.random()) end
    end
    for number, field in ipairs(fields) do
        local width, length = field.width / 2 + 1.8, field.length / 2 + 1.8
        for _, edge in ipairs {{-width, -length, 0, 1, 2 * length}, {width, -length, 0, 1, 2 * length}, {-width, length, 1, 0, 2 * width}} do
            for way = 0, edge[5], 2.4 do
                if math.sin(way / 4.3 + 2 * number) > -0.2 then AddBush(fields.ToScene(field, edge[1] + edge[3] * way, edge[2] + edge[4] * way)) end
            end
        end
    end
    for i = 1, 130 do
        local x, z = Pick(i > 50 and 6 or land.inValley - 1, land.inValley - 0.5)
        for _ = 1, IsOpen(x, z) and math.random(3) or 0 do AddBush(x + 4 * math.random(), z + 4 * math.random()) end
    end
end

return function(folder)
    math.randomseed(7)
    WriteTrees(folder .. "/models/wood/trees.prefab")
    Faces.Write(folder .. "/models/woods.glb", {{"Woods", MakeFarWoods()}})
    Faces.Write(folder .. "/models/wood/tufts.glb", {{"Tufts", MakeTufts()}})
    local roadside = Template.New "Stones that mark the road, grass in tufts, and bushes. The builder makes batches of them."
    AddStones(roadside)
    AddTufts(roadside)
    AddBushes(roadside)
    roadside:Write(folder .. "/models/wood/roadside.prefab")
end
