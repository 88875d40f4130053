-- The shape of the land beyond the village: a valley, the rocks that bar its ways, and the hills behind them. Its points lie on lines that lead
-- outwards from the edge of the village's ground.
--     local height = land.HeightAt(63, 152)

local Curve = require "curve"
local Faces = require "faces"

local land = {lines = {}, inValley = 18} -- so many points of each line lie in the valley, the last one at the foot of the rocks

-- The foot of the rocks, against the clock from the lower left corner of the village's ground on, with six points for each of its sides.
local GetFoot = Curve({
    {-166, -126}, {-128, -148}, {-82, -152}, {-30, -134}, {25, -122}, {78, -122},
    {122, -96}, {143, -56}, {148, -8}, {142, 42}, {150, 92}, {174, 134},
    {192, 182}, {200, 240}, {188, 302}, {134, 344}, {66, 338}, {8, 284},
    {-62, 226}, {-118, 196}, {-156, 146}, {-172, 88}, {-170, 26}, {-180, -50},
}, true)
local count = 192 -- of the lines
local middle = {x = 12, z = 92}
local steps = {0, 9, 20, 34, 52, 76, 108, 150, 200, 256, 320, 400} -- of the hills, from the top of the rocks on

-- From 0 to 1.
local function Smooth(t)
    t = math.max(0, math.min(1, t))
    return t * t * (3 - 2 * t)
end

-- Between -1 and 1, about `length` from crest to crest.
local function Wave(x, z, length)
    x, z = 2 * math.pi * x / length, 2 * math.pi * z / length
    return math.sin(x + 1.3 * math.sin(0.7 * z + 1)) * math.cos(z + 1.1 * math.sin(0.6 * x))
end

-- Mill and town stand on a plain of their own, with a hill in the town's west. The land is level where `hill.lua` puts another one. `share` is 0 at the
-- village and 1 at the rocks.
local function GetValleyHeight(x, z, share)
    local plain = 13.4 * Smooth((z - 84) / 62) + 5 * Smooth(1 - math.sqrt((x - 68) ^ 2 + (z - 274) ^ 2) / 40)
    local waves = Smooth(2.5 * share) * (1.1 + 1.1 * Wave(x, z, 88)) + 6 * Smooth(3.4 * share - 2.4)
    return plain + waves * Smooth((math.sqrt((x + 90) ^ 2 + (z + 55) ^ 2) - 62) / 28)
end

-- Above the rocks, so far behind them.
local function GetHillHeight(x, z, away)
    if away == steps[#steps] then return 0 end -- nobody sees what is behind the last hills
    return 3 * Smooth(away / 20) + Smooth(away / 320) * (72 + 44 * Wave(x, z, 330)) + 5 * Smooth(away / 60) * Wave(x, z, 95)
end

local function MakeLine(side) -- from 0 to 4, round the village's ground
    local along, line = 120 * (side % 1), {}
    local start = ({{along - 60, -40}, {60, along - 40}, {60 - along, 80}, {-60, 80 - along}})[math.floor(side) + 1]
    local footX, footZ = GetFoot(6 * side)
    for i = 1, land.inValley do
        local share = (i - 1) / (land.inValley - 1)
        local x, z = start[1] + share * (footX - start[1]), start[2] + share * (footZ - start[2])
        line[i] = Vector3.New(x, GetValleyHeight(x, z, share), z)
    end
    local rocks = 10.5 + 4 * Wave(footX, footZ, 140) + 1.5 * Wave(footX, footZ, 37)
    local out = Vector3.New(footX - middle.x, 0, footZ - middle.z).normalized
    for _, away in ipairs(steps) do
        local x, z = footX + out.x * (away + 0.4 * rocks), footZ + out.z * (away + 0.4 * rocks)
        line[#line + 1] = Vector3.New(x, line[land.inValley].y + rocks + GetHillHeight(x, z, away), z)
    end
    return line
end

-- All that lies on some neighbouring lines, from one of their points to another.
local function MakeSheet(first, last, from, to)
    local sheet, rows = Faces.New("Grass", 3.5, 3.5), {}
    for i = first, last do
        local line, row = land.lines[(i - 1) % count + 1], {}
        for k = from, to do row[#row + 1] = {position = line[k], paint = {line[k].x, line[k].z}} end
        rows[#rows + 1] = row
    end
    sheet:AddSheet(rows)
    return sheet
end

for i = 1, count do land.lines[i] = MakeLine(4 * (i - 1) / count) end
land.plain = MakeSheet(count / 2 + 1, count * 3 / 4 + 1, 1, land.inValley) -- of mill and town
land.valley = MakeSheet(count * 3 / 4 + 1, count * 3 / 2 + 1, 1, land.inValley)
land.hills = MakeSheet(1, count + 1, land.inValley + 1, land.inValley + #steps)

local side = 16 -- of the squares that triangles are found by
local squares = {}
for _, sheet in ipairs {land.plain, land.valley, land.hills} do
    for _, corners in ipairs(sheet.triangles) do
        local a, b, c = sheet.corners[corners[1]].position, sheet.corners[corners[2]].position, sheet.corners[corners[3]].position
        for x = math.floor(math.min(a.x, b.x, c.x) / side), math.floor(math.max(a.x, b.x, c.x) / side) do
            for z = math.floor(math.min(a.z, b.z, c.z) / side), math.floor(math.max(a.z, b.z, c.z) / side) do
                local key = x .. " " .. z
                squares[key] = squares[key] or {}
                table.insert(squares[key], {a, b, c})
            end
        end
    end
end

-- None in the village and in the rocks.
function land.HeightAt(x, z)
    for _, triangle in ipairs(squares[math.floor(x / side) .. " " .. math.floor(z / side)] or {}) do
        local a, b, c = unpack(triangle)
        local area = (b.z - c.z) * (a.x - c.x) + (c.x - b.x) * (a.z - c.z)
        local first = ((b.z - c.z) * (x - c.x) + (c.x - b.x) * (z - c.z)) / area
        local second = ((c.z - a.z) * (x - c.x) + (a.x - c.x) * (z - c.z)) / area
        if first > -1e-6 and second > -1e-6 and first + second < 1 + 1e-6 then return first * a.y + second * b.y + (1 - first - second) * c.y end
    end
end

return land
