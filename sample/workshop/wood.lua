-- The wood between the village and the town: where its trees stand, and what grows and stands beside the road.

local HeightAt = require "land"
local Template = require "template"

local road = {{35, 134}, {46, 152}, {60, 170}, {71, 182}, {85, 200}, {95, 212}, {113, 231}, {114, 240}}

local function DistanceToRoad(x, z)
    local nearest = math.huge
    for i = 2, #road do
        local from, to = road[i - 1], road[i]
        local wayX, wayZ = to[1] - from[1], to[2] - from[2]
        local share = math.max(0, math.min(1, ((x - from[1]) * wayX + (z - from[2]) * wayZ) / (wayX ^ 2 + wayZ ^ 2)))
        nearest = math.min(nearest, math.sqrt((x - from[1] - share * wayX) ^ 2 + (z - from[2] - share * wayZ) ^ 2))
    end
    return nearest
end

-- In the hollow behind the mill, and on the slopes on both sides of the town.
local function IsWood(x, z)
    if math.sqrt((x - 63.6) ^ 2 + (z - 152) ^ 2) < 16 then return false end
    if x > 60 and x < 147 and z > 226 then return false end -- the town
    local edge = 1 + 0.12 * math.sin(x / 7) * math.cos(z / 9)
    local isHollow = ((x - 97) / 56) ^ 2 + ((z - 201) / 33) ^ 2 < edge
    local isSlope = math.abs(z - 272) < 44 * edge and (math.abs(x - 49) < 9 * edge or math.abs(x - 157) < 11 * edge)
    return isHollow or isSlope
end

return function(folder)
    math.randomseed(7)
    local wood, trees = Template.New "The trees between the village and the town.", {}
    local function HasRoom(x, z, room)
        for _, tree in ipairs(trees) do
            if (tree[1] - x) ^ 2 + (tree[2] - z) ^ 2 < room ^ 2 then return false end
        end
        return DistanceToRoad(x, z) > 4.2
    end
    while #trees < 500 do
        local x, z = 35 + 140 * math.random(), 160 + 160 * math.random()
        if IsWood(x, z) and HasRoom(x, z, 2.9) then
            trees[#trees + 1] = {x, z}
            local isSpruce = math.random() < 0.5 + 0.5 * math.sin(x / 13) * math.sin(z / 11 + 1)
            wood:Add(isSpruce and "models/wood/spruce.prefab" or "models/wood/beech.prefab", isSpruce and "Spruce" or "Beech", x, HeightAt(x, z), z,
                360 * math.random(), 0.8 + 0.4 * math.random())
        end
    end
    wood:Write(folder .. "/models/wood/trees.prefab")

    local roadside = Template.New "Stones that mark the road, and grass in tufts. The builder makes batches of them."
    for i = 3, #road - 2 do
        local from, to = road[i], road[i + 1]
        local length = math.sqrt((to[1] - from[1]) ^ 2 + (to[2] - from[2]) ^ 2)
        for _, side in ipairs {-3, 3} do
            local x, z = from[1] - side * (to[2] - from[2]) / length, from[2] + side * (to[1] - from[1]) / length
            roadside:Add("models/wood/waystone.prefab", "Stone", x, HeightAt(x, z), z, 90 * math.random())
        end
    end
    for _ = 1, 150 do
        local x, z = 50 + 90 * math.random(), 168 + 58 * math.random()
        for _ = 1, IsWood(x, z) and 5 or 0 do
            local tuftX, tuftZ = x + 1.6 * math.random(), z + 1.6 * math.random()
            local turn, size = 360 * math.random(), 1.2 + 0.8 * math.random()
            if DistanceToRoad(tuftX, tuftZ) > 2.6 then roadside:Add("models/tuft.prefab", "Tuft", tuftX, HeightAt(tuftX, tuftZ), tuftZ, turn, size) end
        end
    end
    roadside:Write(folder .. "/models/wood/roadside.prefab")
end
