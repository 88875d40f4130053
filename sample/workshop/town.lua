-- The town behind the wood: its ground, its houses along the streets, and what stands on its market place.

local Faces = require "faces"
local HeightAt = require("land").HeightAt
local House = require "house"
local Model = require "model"
local Outline = require "outline"
local Picture = require "picture"
local Template = require "template"

local paint = House.paint
local kinds = { -- by the names of their models
    gabled = {width = 5.6, depth = 7.6, storeys = 3, isGabled = true, roof = paint.red, wall = paint.cream, ground = paint.cream},
    narrow = {width = 5.2, depth = 7.4, storeys = 2, isGabled = true, roof = paint.brown, wall = paint.rose, ground = paint.stone},
    broad = {width = 8.2, depth = 5.8, storeys = 2, roof = paint.red, wall = paint.ochre, ground = paint.ochre},
    inn = {width = 9, depth = 6.2, storeys = 3, roof = paint.brown, wall = paint.cream, ground = paint.stone},
    hut = {width = 7.4, depth = 5.4, storeys = 1, roof = paint.red, wall = paint.rose, ground = paint.rose},
    hall = {width = 12.6, depth = 7.6, storeys = 2, roof = paint.red, wall = paint.cream, ground = paint.stone, hasTower = true},
}

-- The streets are laid out on a grid, with the market place in its middle, and then bent a little.
local function ToScene(x, z) return 114 + x + 2.2 * math.sin(z / 17), 262 + z + 1.5 * math.sin(x / 14) end

local streets = { -- left, near, right, far
    {-2.7, -33, 2.7, 46}, {-13.6, -11.6, 13.6, 11.6}, {-36, -2.2, -13, 2.2}, {-36.2, -28, -31.8, 32},
    {-4.2, -17.6, -2.7, -11.6}, {-4.2, 11.6, -2.7, 17.6}, -- beside the houses
}

-- The market place is level; the hill rises beside it.
local function GroundAt(x, z)
    local sceneX, sceneZ = ToScene(x, z)
    local share = math.max(0, math.min(1, (z + 33) / 22))
    local level = 13.9 + 2.2 * share * share * (3 - 2 * share) - 0.5 * math.max(0, math.min(1, (z - 20) / 25))
    local hill = HeightAt(sceneX, sceneZ) + 0.14
    return (hill + level + math.sqrt((hill - level) ^ 2 + 0.4)) / 2
end

-- Lines close together, through all edges of the streets.
local function Lines(from, to, first, second)
    local edges, lines = {from, to}, {}
    for _, street in ipairs(streets) do
        for _, edge in ipairs {street[first], street[second]} do edges[#edges + 1] = edge end
    end
    table.sort(edges)
    for i = 2, #edges do
        local length = edges[i] - edges[i - 1]
        local count = math.ceil(length / 3)
        for part = 0, length > 0.01 and count - 1 or -1 do lines[#lines + 1] = edges[i - 1] + length * part / count end
    end
    lines[#lines + 1] = to
    return lines
end

local function WriteGround(path)
    local left, near, right, far = -54, -33, 34, 50
    local grass, paving = Faces.New("Grass", 1, 1), Faces.New("Paving", 1, 1)
    local xs, zs = Lines(left, right, 1, 3), Lines(near, far, 2, 4)
    local function IsPaved(x, z)
        for _, street in ipairs(streets) do
            if x > street[1] and x < street[3] and z > street[2] and z < street[4] then return true end
        end
    end
    local function AddCell(i, j)
        local isPaved = IsPaved((xs[i - 1] + xs[i]) / 2, (zs[j - 1] + zs[j]) / 2)
        local corners, grid, places, light = {}, {}, {}, {}
        for k, at in ipairs {{i - 1, j - 1}, {i - 1, j}, {i, j}, {i, j - 1}} do
            local x, z = xs[at[1]], zs[at[2]]
            local isEdge = at[1] == 1 or at[1] == #xs or at[2] == 1 or at[2] == #zs -- goes down into the hill
            local sceneX, sceneZ = ToScene(x, z)
            grid[k] = {x, z}
            corners[k] = {sceneX, isEdge and HeightAt(sceneX, sceneZ) - 0.5 or GroundAt(x, z), sceneZ}
            places[k] = isPaved and {x / 2.6, z / 2.6} or {sceneX / 3.5, sceneZ / 3.5}
            -- What is below the hill takes the light from beside it.
            local function Inside(lines, value) return math.max(lines[2], math.min(lines[#lines - 1], value)) end
            light[k] = {(Inside(xs, x) - left) / (right - left), (Inside(zs, z) - near) / (right - left)}
        end
        (isPaved and paving or grass):Add(corners, places, function(_, _, k)
            local x, z = unpack(grid[k])
            return Vector3.New(GroundAt(x - 1, z) - GroundAt(x + 1, z), 2, GroundAt(x, z - 1) - GroundAt(x, z + 1))
        end, light)
    end
    for i = 3, #xs - 1 do
        for j = 3, #zs - 1 do AddCell(i, j) end
    end
    for i = 2, #xs do AddCell(i, 2) AddCell(i, #zs) end
    for j = 3, #zs - 1 do AddCell(2, j) AddCell(#xs, j) end
    Faces.Write(path, {{"Town", grass, paving}})
end

-- Round stones, each in its own shade.
local function Cobbles(x, y)
    local count = 14
    x, y = x * count, y * count
    local nearest, second, shade = math.huge, math.huge, 0
    for column = math.floor(x) - 1, math.floor(x) + 1 do
        for row = math.floor(y) - 1, math.floor(y) + 1 do
            local seed = (column % count) * 7.13 + (row % count) * 3.71
            local away = (x - column - 0.5 - 0.26 * math.sin(9 * seed)) ^ 2 + (y - row - 0.5 - 0.26 * math.sin(13 * seed)) ^ 2
            if away < nearest then nearest, second, shade = away, nearest, math.sin(29 * seed) else second = math.min(second, away) end
        end
    end
    local gap = math.max(0, math.min(1, (math.sqrt(second) - math.sqrt(nearest)) / 0.22))
    return Picture.Mix("#6E604C", shade > 0 and "#B4A88E" or "#A69A86", gap * (0.86 + 0.12 * shade))
end

-- A stone on steps, as old as the market.
local function Monument(sides)
    local stone = House.NewFaces()
    local rings = { -- radius and height
        {1.9, -0.4}, {1.9, 0.25}, {1.4, 0.25}, {1.4, 0.5}, {0.95, 0.5}, {0.95, 0.75}, -- steps
        {0.42, 0.75}, {0.42, 1.5}, {0.26, 1.6}, {0.2, 3.9}, {0.42, 4}, {0.42, 4.25}, {0, 4.9},
    }
    for i = 2, #rings do
        local low, high = rings[i - 1], rings[i]
        for side = 0, sides - 1 do
            local function At(ring, corner) return {ring[1] * math.cos(corner * 2 * math.pi / sides), ring[2], ring[1] * math.sin(corner * 2 * math.pi / sides)} end
            local long = math.max(0.3, math.abs(high[2] - low[2]) + math.abs(high[1] - low[1])) * 32
            local left, far = 30 * side, 30 * side + 1.5 * low[1] * 32
            local places = {{left, 706}, {left, 706 + math.min(90, long)}, {far, 706 + math.min(90, long)}, {far, 706}}
            stone:Add({At(low, side), At(high, side), At(high, side + 1), At(low, side + 1)}, places)
        end
    end
    return stone
end

local function Waystone()
    local stone = House.NewFaces()
    for _, corner in ipairs(House.Corners(0.14, 0.14)) do
        local side = House.NewSide(stone, corner[1], corner[2], Vector3.up)
        side:Fill(0, -0.3, 0.28, 0.7, 0, paint.stone)
        side:Cover({{0, 0.7}, {0.14, 0.85, -0.14}, {0.28, 0.7}}, 0, paint.stone)
    end
    return stone
end

local function WriteFlag(path)
    local flag = Model.New {wood = "#6A4A30", gold = "#D8B040", cloth = function(along, up)
        if math.abs(up - 0.5) < 0.13 then return Picture.Color "#F0E6C8" end
        return Picture.Color(along > 0.85 and "#D8B040" or "#A83028")
    end}
    flag:Bone("Pole", nil, 0, 0, 0)
    local length, parts = 2.2, 4
    for i = 1, parts do flag:Bone("Cloth " .. i, i == 1 and "Pole" or "Cloth " .. i - 1, length * (i - 1) / parts, 5.2, 0) end
    flag:Mesh "Flag"
    flag:Tube {paint = "wood", sides = 6, {0, -0.4, 0, 0.07, 0.07, "Pole"}, {0, 6, 0, 0.05}}
    flag:Tube {paint = "gold", sides = 6, {0, 6, 0, 0.02, 0.02, "Pole"}, {0, 6.08, 0, 0.1}, {0, 6.2, 0, 0}}
    local cloth = {paint = "cloth", sides = 4}
    for i = 0, parts do cloth[i + 1] = {0.05 + length * i / parts, 5.2, 0, 0.008, 0.55 - 0.03 * i, "Cloth " .. math.min(parts, i + 1)} end
    flag:Tube(cloth)
    flag:Clip("wave", 3, function(t, turn)
        for i = 1, parts do turn("Cloth " .. i, 0, (6 + 6 * i) * Model.Wave(2 * t - 0.17 * i), -4 - 2 * Model.Wave(t - 0.1 * i)) end
    end)
    flag:Write(path)
end

-- Houses side by side, as close as their roofs allow: where the first one begins, by the grid of the streets, and where their doors look. With 0 that is
-- near, with 90 to the left, with 180 far, with 270 to the right.
local rows = {
    {-12.6, 11.4, 0, "broad"}, {3.1, 11.4, 0, "inn"}, {-12.6, -11.4, 180, "broad"}, {3.1, -11.4, 180, "inn"}, -- round the market place
    {-13.4, -10.6, 270, "gabled"}, {-13.4, 2.9, 270, "broad"}, {14.1, -13, 90, "narrow", "hall", "narrow"},
    {-3.3, -33.5, 270, "hut", "narrow"}, {3.3, -32, 90, "narrow", "narrow"}, -- on the way there
    {-3.3, 19, 270, "gabled", "narrow", "hut", "narrow"}, {3.3, 19, 90, "narrow", "broad", "gabled"}, -- and on
    {-31, 2.8, 0, "broad"}, {-31.5, -2.8, 180, "broad"}, -- on the hill
    {-36.8, -32, 270, "hut", "narrow", "broad", "narrow"}, {-36.8, 3, 270, "gabled", "hut", "narrow", "hut"},
    {-31.2, -31, 90, "narrow", "hut", "narrow"}, {-31.2, 10, 90, "hut", "narrow", "gabled"},
    {24, 18, 90, "hut"}, {24.5, -25, 90, "hut"}, {-22, 36, 90, "hut"}, {-15, -30, 270, "hut"},
}
local stalls = {{-8, -6.4, 270}, {-9, 5, 270}, {9, -4.8, 90}, {7.4, 6.9, 0}, {-4, 6.7, 0}, {3.9, -7.2, 180}}
local bushes = { -- with their turns, at both ends of what is too narrow for a camera between two rows
    {-12.9, -11.6, 80}, {-12.9, 11.8, 160}, {13.3, 12.4, 240}, {13.3, -12.4, 320},
    {-4.3, 18.2, 90}, {-11, 18.2, 270}, {-4.3, -18.5, 270}, {-11, -18.5, 90}, {4.3, -19.2, 90}, {10.2, -19.2, 270}, {-30.6, -9.9, 90}, {-24.2, -9.9, 270},
    {-22.4, -8.5, 90}, {-22.6, -3.5, 270}, {-25.9, 9.6, 0}, {-31.2, 9.4, 180},
    {-21.1, 3.8, 0}, {-21.3, 8.4, 180}, {-22.2, -29.7, 0}, {-22.2, -24, 180},
}
local flags = {{-3.4, -35}, {3.4, -35}, {-12, -10}, {-12, 10}, {12, -10}, {12, 10}, {12.6, -3.2}, {12.6, 3.2}}

-- Height, and how the grid is turned there, too.
local function Place(x, z)
    local sceneX, sceneZ = ToScene(x, z)
    local aheadX, aheadZ = ToScene(x, z + 1)
    return sceneX, GroundAt(x, z), sceneZ, math.deg(math.atan2(aheadX - sceneX, aheadZ - sceneZ))
end

-- Light behind a pane, brighter towards the middle, and nothing where its frame is.
local function Pane(x, y)
    local isFrame = math.abs(x - 0.5) < 0.06 or math.abs(y - 0.32) < 0.02 or math.abs(y - 0.66) < 0.02
    local red, green, blue = Picture.Mix("#FFD070", "#E08830", 1.6 * math.sqrt((x - 0.5) ^ 2 + (y - 0.45) ^ 2))
    return red, green, blue, isFrame and 0 or 1
end

-- A house whose front has its middle there, by the grid.
local function Stand(name, house, x, z, look)
    local toScene = Quaternion.Euler(0, look, 0)
    local middle = Vector3.New(x, 0, z) + toScene * Vector3.New(0, 0, house.depth / 2)
    local door = middle + toScene * house.door
    local sceneX, _, sceneZ, turn = Place(middle.x, middle.z)
    local stand = {name = name, house = house, position = Vector3.New(sceneX, GroundAt(door.x, door.z), sceneZ), turn = look + turn}
    stand.room = house.outline:At(sceneX, stand.position.y, sceneZ, stand.turn)
    return stand
end

-- The houses, and bushes at both ends of each gap in their rows, in which no camera has room.
local function PlaceHouses(houses)
    local stands, hedges = {}, {}
    local function IsFree(stand)
        for _, other in ipairs(stands) do
            if Outline.DoOverlap(stand.room, other.room) then return false end
        end
        return true
    end
    for _, row in ipairs(rows) do
        local x, z, look = unpack(row)
        local along = look % 180 == 0 and Vector3.right or Vector3.forward
        local back = Quaternion.Euler(0, look, 0) * Vector3.forward
        local free, before = Vector3.New(x, 0, z)
        for i = 4, #row do
            local house, stand = houses[row[i]]
            for step = 0, 15 do
                local middle = free + along * (house.width / 2 + 0.1 * step)
                stand = Stand(row[i], house, middle.x, middle.z, look)
                if IsFree(stand) then
                    for _, away in ipairs(before and {1, math.min(before.depth, house.depth) - 1} or {}) do
                        local hedge = free + along * (0.05 * step) + back * away
                        hedges[#hedges + 1] = {hedge.x, hedge.z, look + 180 * #hedges}
                    end
                    free, before = middle + along * (house.width / 2), house
                    break
                end
                assert(step < 15, "Another row stands in the way.")
            end
            stands[#stands + 1] = stand
        end
    end
    return stands, hedges
end

local function WriteHouses(models, houses)
    local town, smoke = Template.New "The houses of the town and the stalls and bushes on its market place.", Template.New "Out of some of the town's chimneys."
    local windows = Faces.New("Panes", 1, 1) -- that are lit at night
    local stands, hedges = PlaceHouses(houses)
    for count, stand in ipairs(stands) do
        local house, toScene = stand.house, Quaternion.Euler(0, stand.turn, 0)
        town:Add("models/town/" .. stand.name .. ".prefab", stand.name:gsub("^%l", string.upper), stand.position.x, stand.position.y, stand.position.z, stand.turn)
        for number, pane in ipairs(house.panes) do
            local corners = {}
            for k, corner in ipairs(pane) do
                corner = toScene * corner + stand.position
                corners[k] = {corner.x, corner.y, corner.z}
            end
            if (3 * number + count - 1) % 7 < 4 then windows:Add(corners, {0, 0, 1, 1}) end -- not everybody is at home
        end
        if count % 3 == 0 then
            local chimney = toScene * house.chimney + stand.position
            smoke:Add("effects/smoke.prefab", "Smoke", chimney.x, chimney.y, chimney.z)
        end
    end
    for i, stall in ipairs(stalls) do
        local x, y, z, turn = Place(stall[1], stall[2])
        town:Add(i % 2 == 0 and "models/town/redstall.prefab" or "models/town/bluestall.prefab", "Stall", x, y, z, stall[3] + turn)
    end
    for _, list in ipairs {bushes, hedges} do
        for _, bush in ipairs(list) do
            local x, y, z, turn = Place(bush[1], bush[2])
            town:Add("models/bush.prefab", "Bush", x, y, z, bush[3] + turn, list == bushes and 1.3 or 0.8) -- between rows there is more to shut
        end
    end
    local x, y, z = Place(0, 0)
    town:Add("models/town/monument.prefab", "Monument", x, y, z)
    town:Write(models .. "houses.prefab")
    smoke:Write(models .. "smoke.prefab")
    Faces.Write(models .. "windows.glb", {{"windows", windows}})
end

return function(folder)
    local models = folder .. "/models/town/"
    House.WritePaint(folder .. "/materials/town.png")
    Picture.Write(folder .. "/materials/paving.png", 256, 256, Cobbles)
    WriteGround(models .. "ground.glb")
    WriteFlag(models .. "flag.glb")
    local houses = {}
    for name, style in pairs(kinds) do
        local near, far = House(style)
        houses[name] = near.plan
        Faces.Write(models .. name .. ".glb", {{name, near}, {name .. "_LOD1", far}})
    end
    Faces.Write(folder .. "/models/wood/waystone.glb", {{"waystone", Waystone()}})
    Faces.Write(models .. "monument.glb", {{"monument", Monument(8)}, {"monument_LOD1", Monument(5)}})
    Picture.Write(folder .. "/materials/panes.png", 32, 64, Pane)
    WriteHouses(models, houses)
    local banners = Template.New "They wave over the market place and at the way into the town."
    for _, flag in ipairs(flags) do
        local x, y, z = Place(unpack(flag))
        banners:Add("models/town/flag.prefab", "Flag", x, y, z, 30)
    end
    banners:Write(models .. "flags.prefab")
end
