-- What one sees beyond the village: the valley with its road and fields, the rocks round it, and the hills behind them.

local Faces = require "faces"
local fields = require "fields"
local land = require "land"
local Picture = require "picture"
local road = require "road"

-- Spreads the corners over the light map.
local function AddLight(faces)
    local low, high = Vector3.one * math.huge, Vector3.one * -math.huge
    for _, corner in ipairs(faces.corners) do low, high = Vector3.Min(low, corner.position), Vector3.Max(high, corner.position) end
    for _, corner in ipairs(faces.corners) do
        corner.light = {(corner.position.x - low.x) / (high.x - low.x), (corner.position.z - low.z) / (high.z - low.z)}
    end
end

-- Three corners abreast. Its parts lie side by side in the light map, which is so many metres large.
local function MakeRoad()
    local size, way, rows, length, start, part = 44, Faces.New("Path", 1, 1), {}, 0, 0, 0
    for i, place in ipairs(road.middle) do
        local before, after = road.middle[i - 1] or place, road.middle[i + 1] or place
        local ahead = Vector3.New(after[1] - before[1], 0, after[2] - before[2]).normalized
        local width = 3.3 + 2 * math.exp(-((place[2] - 22) / 4) ^ 2) -- at the well it is wider
        length = length + math.sqrt((place[1] - before[1]) ^ 2 + (place[2] - before[2]) ^ 2)
        local function AddRow()
            local row = {}
            for k = 1, 3 do
                local aside = width * (k - 2) / 2
                local x, z = place[1] + aside * ahead.z, place[2] - aside * ahead.x
                local height = land.HeightAt(x, z)
                row[k] = {
                    position = Vector3.New(x, height and height + 0.12 or 0.03, z), paint = {(k - 1) / 2, length / 4.8},
                    light = {(length - start) / size, (4 * part + 2 + 3.3 * (k - 2) / 2) / size},
                }
            end
            rows[#rows + 1] = row
        end
        AddRow()
        if length - start > size - 4 or i == #road.middle then
            way:AddSheet(rows)
            rows, start, part = {}, length, part + 1
            AddRow()
        end
    end
    return way
end

-- Wheat as high as ankles, down to the ground at the edges.
local function MakeFields()
    local wheat, parts = Faces.New("Wheat", 8, 8), 17
    for _, field in ipairs(fields) do
        local rows = {}
        for i = 0, parts do
            rows[i + 1] = {}
            for k = 0, parts do
                local function Place(part, size) return size * (math.max(0.5, math.min(parts - 0.5, part)) - parts / 2) / (parts - 1) end
                local right, ahead = Place(i, field.width), -Place(k, field.length)
                local isEdge = i % parts == 0 or k % parts == 0
                local x, z = fields.ToScene(field, right, ahead)
                rows[i + 1][k + 1] = {position = Vector3.New(x, land.HeightAt(x, z) + (isEdge and -0.3 or 0.14), z), paint = {right, ahead}}
            end
        end
        wheat:AddSheet(rows)
    end
    return wheat
end

-- Stones lie at the foot of the rocks, large ones where they have buried the road.
local function AddStone(rocks, x, y, z, size)
    local function Corner(up, i)
        local angle, reach = 2 * math.pi * (i % 5 + 0.5 * up) / 5, size * (0.95 - 0.2 * up + 0.3 * math.sin(7 * i + 5 * up + x))
        return {x + reach * math.cos(angle), y + size * (0.9 * up - 0.5 + 0.2 * math.sin(3 * i + z)), z + reach * math.sin(angle)}
    end
    local function Paint(...) -- by the sides
        local places = {}
        for i, corner in ipairs {...} do places[i] = {corner[1] + corner[3], corner[2] + 0.3 * corner[3]} end
        return places
    end
    local top = {x + 0.1 * size, y + 0.8 * size, z}
    for i = 0, 4 do
        local a, b, c, d = Corner(0, i), Corner(1, i), Corner(0, (i + 1) % 5), Corner(1, (i + 1) % 5)
        rocks:Add({a, b, d, c}, Paint(a, b, d, c))
        rocks:Add({b, top, d}, Paint(b, top, d))
    end
end

-- Ragged, and too steep for everybody. Between two lines of the land there is a column more, which ends below the edge of the hills.
local function MakeRocks()
    local rocks, columns = Faces.New("Rock", 9, 9), {}
    for i, line in ipairs(land.lines) do
        local nextLine = land.lines[i % #land.lines + 1]
        for part = 0, 1 do
            local low, high = Vector3.Lerp(line[land.inValley], nextLine[land.inValley], part / 2), Vector3.Lerp(line[land.inValley + 1], nextLine[land.inValley + 1], part / 2)
            local across, number = high - low, 2 * i + part
            local function Point(out, up, aside) return low + Vector3.New(across.x * out + across.z * aside, across.y * up, across.z * out - across.x * aside) end
            local foot = Point(-0.1, -0.1, 0)
            local column = {foot + Vector3.down * 2, foot} -- in the ground
            for k, place in ipairs {{0.25, 0.4}, {0.55, 0.8}} do
                local jut = 0.4 * math.sin(12.9 * number + 4 * k)
                column[k + 2] = Point(place[1] + jut, place[2] + 0.3 * jut, 0.4 * math.sin(7.7 * number + 5 * k))
            end
            column[5] = part == 0 and high or nil
            column.floor = {Point(-0.05, 0, 0) + Vector3.down * 0.1, Point(0.6, 0, 0) + Vector3.down * 0.1} -- the ground ends where they begin to lean
            columns[#columns + 1] = column
        end
    end
    for i, right in ipairs(columns) do
        local left = columns[i % #columns + 1]
        local function Add(...) -- points, each with the number of its column
            local corners, paint = {}, {}
            for n, place in ipairs {...} do
                local point, column = unpack(place)
                corners[n], paint[n] = {point.x, point.y, point.z}, {-4.5 * column, point.y}
            end
            rocks:Add(corners, paint)
        end
        Add({left.floor[1], i + 1}, {left.floor[2], i + 1}, {right.floor[2], i}, {right.floor[1], i})
        for k = 1, 3 do Add({left[k], i + 1}, {left[k + 1], i + 1}, {right[k + 1], i}, {right[k], i}) end
        if right[5] then
            local last = columns[(i + 1) % #columns + 1]
            Add({left[4], i + 1}, {right[5], i}, {right[4], i})
            Add({left[4], i + 1}, {last[5], i + 2}, {right[5], i})
            Add({last[4], i + 2}, {last[5], i + 2}, {left[4], i + 1})
        end
    end
    math.randomseed(3)
    for i = 1, #land.lines, 2 do
        local foot, before = land.lines[i][land.inValley], land.lines[i][land.inValley - 1]
        local nextFoot = land.lines[i % #land.lines + 1][land.inValley]
        for _ = 1, math.random(1, 3) do
            local size = 0.35 + 0.65 * math.random() ^ 2 -- of larger ones slabs would stick out of the rocks
            local place = Vector3.Lerp(foot, nextFoot, math.random()) + (before - foot).normalized * 0.3 * size
            AddStone(rocks, place.x, land.HeightAt(place.x, place.z) or place.y, place.z, size)
        end
    end
    for _, stone in ipairs {{-80.5, -149, 3}, {-77.5, -146, 2.4}, {-82, -145.5, 2}, {-75, -149.5, 2.2}, {-78.5, -142.5, 1.5}, {-75.2, -143, 0.9}, {-80.6, -140.6, 0.8}} do
        AddStone(rocks, stone[1], land.HeightAt(stone[1], stone[2]) or 13, stone[2], stone[3])
    end
    return rocks
end

-- Rough layers with cracks.
local function RockPaint(x, y)
    local count, nearest, second, shade = 9, math.huge, math.huge, 0
    local function Wave(across, up, shift) return math.sin(2 * math.pi * (across * x + up * y + shift)) end
    local column, row = 0.5 * count * x + 0.3 * Wave(2, 3, 0.1), count * y + 0.25 * Wave(2, -1, 0) + 0.12 * Wave(5, 4, 0.3)
    for i = math.floor(column) - 1, math.floor(column) + 1 do
        for k = math.floor(row) - 1, math.floor(row) + 1 do
            local seed = (i % (0.5 * count)) * 7.13 + (k % count) * 3.71
            local away = (column - i - 0.5 - 0.45 * math.sin(9 * seed)) ^ 2 + (row - k - 0.5 - 0.4 * math.sin(13 * seed)) ^ 2
            if away < nearest then nearest, second, shade = away, nearest, math.sin(29 * seed) else second = math.min(second, away) end
        end
    end
    local gap = math.min(1, (math.sqrt(second) - math.sqrt(nearest)) / 0.12)
    return Picture.Mix("#6A6050", "#BDB096", 0.5 + 0.13 * shade + 0.14 * Wave(0, 3, 0.2 * Wave(1, 0, 0)) + 0.05 * Wave(4, 7, 0.3 * Wave(3, -2, 0) + 0.2 * Wave(5, 4, 0)) - 0.2 * (1 - gap))
end

return function(folder)
    local models = folder .. "/models/"
    AddLight(land.plain)
    AddLight(land.valley)
    AddLight(land.hills)
    Faces.Write(models .. "hills.glb", {{"Plain", land.plain}, {"Valley", land.valley}})
    Faces.Write(models .. "mountains.glb", {{"Hills", land.hills}})
    Faces.Write(models .. "way.glb", {{"Way", MakeRoad()}})
    Faces.Write(models .. "fields.glb", {{"Fields", MakeFields()}})
    Faces.Write(models .. "rocks.glb", {{"Rocks", MakeRocks()}})
    Picture.Write(folder .. "/materials/rock.png", 256, 256, RockPaint)
end
