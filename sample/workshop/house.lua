-- Timbered houses of any size, all painted from one picture, `town.png`.
--     local inn = House {width = 8, depth = 6, storeys = 2, roof = House.paint.red, wall = House.paint.cream}
-- Its door faces the one who looks along z. It comes with what it looks like from afar. `inn.plan` knows `width` and `depth` of the widest storey, the
-- `outline`, the place before the `door`, the top of the `chimney`, and the corners of the `panes`.

local Faces = require "faces"
local Outline = require "outline"
local Picture = require "picture"

local width, height = 256, 1024
local House = {}

-- Strips go on to the right without an end: where each begins from below, how high it is, and for how many metres that will do.
House.paint = {
    red = {bottom = 0, height = 256, metres = 2.2}, brown = {bottom = 256, height = 256, metres = 2.2},
    cream = {bottom = 512, height = 64, metres = 3}, ochre = {bottom = 576, height = 64, metres = 3}, rose = {bottom = 640, height = 64, metres = 3},
    stone = {bottom = 704, height = 96, metres = 1.5}, beam = {bottom = 800, height = 32, metres = 0.4}, board = {bottom = 832, height = 32, metres = 0.4},
}
-- Single things: left, bottom, right, top.
local window, lattice, door = {1, 865, 111, 967}, {177, 865, 255, 967}, {113, 895, 175, 1023}
House.paint.clock = {1, 969, 55, 1023}
House.paint.boards = {0, 833, 512, 863}

-- A flat side, on which things are placed by metres to the right and up, as seen from the front. `light` is its corner in the house's lightmap, also in
-- metres; small things have none.
local Side = {}
Side.__index = Side

local function NewSide(faces, origin, right, up, light)
    return setmetatable({faces = faces, origin = origin, right = right, up = up, front = Vector3.Cross(up, right), light = light}, Side)
end

-- Where several share a place in the lightmap, the first of them counts: what is in front has to come before what it covers.
function Side:Add(places, out, paint)
    local corners, light, own = {}, self.light and {}, self.light
    for i, place in ipairs(places) do
        local point = self.origin + self.right * place[1] + self.up * place[2] + self.front * (place[3] or out)
        corners[i] = {point.x, point.y, point.z}
        if light then light[i] = {(own[1] + place[1] * (own.scale or 1)) / self.faces.lightSize, (own[2] + place[2] * (own.scale or 1)) / self.faces.lightSize} end
    end
    self.faces:Add(corners, paint, nil, light)
end

-- The light on a spot of it, for what lies in its shade.
function Side:LightAt(right, up) return {self.light[1] + right, self.light[2] + up, scale = 0.05} end

-- In the house, from the lower left one on.
function Side:Corners(left, bottom, right, top, out)
    local corners = {{left, bottom}, {left, top}, {right, top}, {right, bottom}}
    for i, corner in ipairs(corners) do corners[i] = self.origin + self.right * corner[1] + self.up * corner[2] + self.front * out end
    return corners
end

function Side:Picture(left, bottom, right, top, out, paint) self:Add({{left, bottom}, {left, top}, {right, top}, {right, bottom}}, out, paint) end

-- Covers places with a strip, which ends at their highest one.
function Side:Cover(places, out, strip)
    local low, high, paint = math.huge, -math.huge, {}
    for _, place in ipairs(places) do low, high = math.min(low, place[2]), math.max(high, place[2]) end
    for i, place in ipairs(places) do
        paint[i] = {place[1] * strip.height / strip.metres, strip.bottom + 1 + (place[2] - low) / (high - low) * (strip.height - 2)}
    end
    self:Add(places, out, paint)
end

function Side:Fill(left, bottom, right, top, out, strip)
    local rows = math.max(1, math.floor((top - bottom) / strip.metres + 0.3))
    for row = 0, rows - 1 do
        local low, high = bottom + (top - bottom) * row / rows, bottom + (top - bottom) * (row + 1) / rows
        self:Cover({{left, low}, {left, high}, {right, high}, {right, low}}, out, strip)
    end
end

-- A timber from one place to another, whose ends others cover.
function Side:Beam(fromX, fromY, toX, toY, wide, out)
    local strip, deep = House.paint.beam, 0.12
    local length = math.sqrt((toX - fromX) ^ 2 + (toY - fromY) ^ 2)
    local x, y = -(toY - fromY) / length * wide / 2, (toX - fromX) / length * wide / 2
    local low, high, reach = strip.bottom + 1, strip.bottom + strip.height - 1, 80 * length
    local a, b, c, d = {fromX - x, fromY - y}, {fromX + x, fromY + y}, {toX + x, toY + y}, {toX - x, toY - y}
    local function At(place, depth) return {place[1], place[2], depth} end
    self:Add({a, b, c, d}, out, {{0, low}, {0, high}, {reach, high}, {reach, low}})
    if self.faces.isFar then return end
    self:Add({At(b, out), At(b, out - deep), At(c, out - deep), At(c, out)}, out, {{0, low}, {0, high}, {reach, high}, {reach, low}})
    self:Add({At(d, out), At(d, out - deep), At(a, out - deep), At(a, out)}, out, {{0, low}, {0, high}, {reach, high}, {reach, low}})
end

-- A board or stone that reaches back from `out`, painted along its longer edges and closed on all sides.
function Side:Block(left, bottom, right, top, out, deep, strip)
    local back, pixels = out - deep, strip.height / strip.metres
    local function Face(a, b, c, d, across, up)
        local isUpright = up > across
        local long, wide = pixels * math.max(across, up), strip.bottom + 1 + math.min(strip.height - 2, pixels * math.min(across, up))
        local paint = {{0, strip.bottom + 1}, {0, wide}, {long, wide}, {long, strip.bottom + 1}}
        if isUpright then table.insert(paint, 1, table.remove(paint)) end
        self:Add({a, b, c, d}, out, paint)
    end
    local width, height = right - left, top - bottom
    Face({left, bottom, out}, {left, top, out}, {right, top, out}, {right, bottom, out}, width, height)
    Face({left, top, out}, {left, top, back}, {right, top, back}, {right, top, out}, width, deep)
    Face({left, bottom, back}, {left, top, back}, {left, top, out}, {left, bottom, out}, deep, height)
    Face({right, bottom, out}, {right, top, out}, {right, top, back}, {right, bottom, back}, deep, height)
    if self.faces.isFar then return end
    Face({left, bottom, back}, {left, bottom, out}, {right, bottom, out}, {right, bottom, back}, width, deep)
    Face({right, bottom, back}, {right, top, back}, {left, top, back}, {left, bottom, back}, width, height)
end

-- Timbers and windows of a storey. With `doorAt` one window makes room for a door.
local function AddStorey(side, length, bottom, top, doorAt, isUpper)
    local count = math.max(1, math.floor(length / 2.5))
    local middle = (bottom + top) / 2
    for i = 1, count do
        local x = length * (i - 0.5) / count
        if i == doorAt then
            side:Picture(x - 0.55, bottom, x + 0.55, bottom + 1.95, 0.09, door)
            side:Block(x - 0.62, bottom - 0.08, x + 0.62, bottom, 0.14, 0.14, House.paint.board)
            -- Steps, as far out as the wall keeps people away. The lower one goes into the ground, which may fall.
            for step = 1, 2 do
                side:Block(x - 0.75, bottom - 0.4 - (step - 1) * 0.8, x + 0.75, bottom - 0.2 * step, 0.3 * step, 0.3 * step, House.paint.stone)
            end
            side.faces.plan.door = side:Corners(x, 0, x, 0, 0.6)[1]
        elseif isUpper and count > 2 and (i == 1 or i == count) then
            local way = i == 1 and 0.75 or -0.75
            side:Beam(x - way, bottom + 0.2, x + way, top - 0.15, 0.16, 0.045)
        else
            side:Picture(x - 0.8, middle - 0.6, x + 0.8, middle + 0.75, 0.08, window)
            table.insert(side.faces.plan.panes, side:Corners(x - 0.41, middle - 0.53, x + 0.41, middle + 0.68, 0.11))
            side:Block(x - 0.6, middle - 0.69, x + 0.6, middle - 0.59, 0.16, 0.16, House.paint.board)
        end
    end
    -- At the corners they meet those of the next side.
    side:Beam(-0.07, bottom + 0.1, length + 0.07, bottom + 0.1, 0.22, 0.07)
    side:Beam(-0.06, top - 0.08, length + 0.06, top - 0.08, 0.18, 0.06)
    for i = 0, count do
        local x = math.max(0.1, math.min(length - 0.1, length * i / count))
        side:Beam(x, bottom, x, top, 0.2, 0.05)
    end
end

local function AddGable(side, length, bottom, rise, wall)
    side:Picture(length / 2 - 0.45, bottom + 0.1 * rise, length / 2 + 0.45, bottom + 0.1 * rise + 1.1, 0.09, lattice)
    side:Beam(length / 2, bottom, length / 2, bottom + rise, 0.2, 0.05)
    side:Beam(length * 0.22, bottom + 0.44 * rise, length * 0.78, bottom + 0.44 * rise, 0.16, 0.06)
    for _, x in ipairs {0.3, 0.7} do side:Beam(length * x, bottom, length * (x < 0.5 and x - 0.08 or x + 0.08), bottom + 0.44 * rise, 0.16, 0.05) end
    side:Cover({{0, bottom}, {length / 2, bottom + rise}, {length, bottom}}, 0, wall)
end

-- From the eaves above this side up to the ridge, which is `run` behind it. Boards close it towards the gables.
local function AddSlope(side, length, eaves, run, rise, roof, light)
    local over, slope = 0.45, math.sqrt(run ^ 2 + rise ^ 2)
    local up = (side.up * rise - side.front * run) / slope
    local from = side.origin + side.up * eaves - side.right * over - up * over
    local reach = slope + over
    local top = NewSide(side.faces, from + Vector3.Cross(up, side.right) * 0.1, side.right, up, light)
    local below = NewSide(side.faces, from + side.right * (length + 2 * over), -side.right, up, side:LightAt(length / 2, eaves - 1))
    below:Picture(0, 0, length + 2 * over, reach, 0, House.paint.boards)
    local width, ridge = length + 2 * over, reach + 0.13 * rise / run -- where it meets the other slope
    for _, x in ipairs {0, width - 0.16} do top:Block(x, 0, x + 0.16, ridge, 0.03, 0.25, House.paint.beam) end
    top:Block(0.16, 0, width - 0.16, 0.16, 0.03, 0.2, House.paint.beam)
    top:Fill(0, 0, width, ridge, 0, roof)
end

-- Four sides from the front on to the right: where each begins, and which way it goes.
local function Corners(halfWidth, halfDepth)
    return {
        {Vector3.New(-halfWidth, 0, -halfDepth), Vector3.right, 2 * halfWidth}, {Vector3.New(halfWidth, 0, -halfDepth), Vector3.forward, 2 * halfDepth},
        {Vector3.New(halfWidth, 0, halfDepth), -Vector3.right, 2 * halfWidth}, {Vector3.New(-halfWidth, 0, halfDepth), -Vector3.forward, 2 * halfDepth},
    }
end

local function AddChimney(faces, place, bottom, top, light)
    for i, corner in ipairs(Corners(0.38, 0.32)) do
        local side = NewSide(faces, corner[1] + place, corner[2], Vector3.up, {light[1] + i - 1, light[2]})
        side:Fill(0, bottom, corner[3], top, 0, House.paint.stone)
        side:Fill(-0.07, top - 0.25, corner[3] + 0.07, top - 0.05, 0.07, House.paint.stone)
    end
end

-- With a clock on each side, as town halls have it.
local function AddTower(faces, place, half, bottom, top, light, style)
    for i, corner in ipairs(Corners(half, half)) do
        local side = NewSide(faces, corner[1] + place, corner[2], Vector3.up, {light[1] + (2 * half + 1) * (i - 1), light[2]})
        for _, y in ipairs {bottom + 0.1, top - 1.9, top - 0.1} do side:Beam(0, y, 2 * half, y, 0.22, 0.07) end
        for _, x in ipairs {0.1, 2 * half - 0.1} do side:Beam(x, bottom, x, top, 0.24, 0.06) end
        side:Picture(half - 0.75, top - 1.7, half + 0.75, top - 0.2, 0.1, House.paint.clock)
        side:Fill(0, bottom, 2 * half, top, 0, style.wall)
        local peak, over = 2.4 * half, 0.4
        local slope = math.sqrt(peak ^ 2 + (half + over) ^ 2)
        local roof = NewSide(faces, corner[1] + place + Vector3.up * top - corner[2] * over + side.front * over, corner[2],
            (Vector3.up * peak - side.front * (half + over)) / slope, {light[1] + (2 * half + 1.5) * (i + 3), light[2] + bottom})
        roof:Cover({{0, 0}, {half + over, slope}, {2 * half + 2 * over, 0}}, 0, style.roof)
        local below = NewSide(faces, roof.origin + corner[2] * (2 * half + 2 * over), -corner[2], roof.up, side:LightAt(half, top - 1))
        below:Add({{0, 0}, {half + over, slope}, {2 * half + 2 * over, 0}}, 0, House.paint.boards)
    end
end

-- For whatever is painted from the same picture.
function House.NewFaces() return Faces.New("Town", width, height) end

local function Build(style, isFar)
    local faces = House.NewFaces()
    faces.isFar = isFar
    local storeyHeight, base, jut = 2.6, 0.6, 0.22
    local storeys, eaves = style.storeys, base + storeyHeight * style.storeys
    local halfWidth, halfDepth = style.width / 2 + jut * (storeys - 1), style.depth / 2 + jut * (storeys - 1)
    faces.plan = {width = 2 * halfWidth, depth = 2 * halfDepth, panes = {}}
    local run = style.isGabled and halfWidth or halfDepth
    local rise = 1.05 * run
    local place = 0.5 -- in the lightmap: walls side by side, above them the roof, and at last chimney and tower
    faces.lightSize = math.max(4 * (halfWidth + halfDepth) + 5, eaves + 2 * rise + 8)
    for i = 1, 4 do
        local isGable = (i % 2 == 1) == (style.isGabled or false)
        local side, length
        for storey = 0, storeys - 1 do
            local corner = Corners(style.width / 2 + jut * storey, style.depth / 2 + jut * storey)[i]
            local bottom = base + storeyHeight * storey
            side, length = NewSide(faces, corner[1], corner[2], Vector3.up, {place, 2}), corner[3]
            AddStorey(side, length, bottom, bottom + storeyHeight, i == 1 and storey == 0 and math.ceil(length / 5), storey > 0)
            side:Fill(0, bottom, length, bottom + storeyHeight, 0, storey == 0 and style.ground or style.wall)
            if storey == 0 then side:Fill(-0.05, -1.6, length + 0.05, base, 0.05, House.paint.stone)
            else side:Add({{jut, bottom, -jut}, {0, bottom, 0}, {length, bottom, 0}, {length - jut, bottom, -jut}}, 0, House.paint.boards) end
        end
        if isGable then AddGable(side, length, eaves, rise, style.wall) else AddSlope(side, length, eaves, run, rise, style.roof, {place, eaves + 3}) end
        place = place + length + 1
    end
    local chimney, above = Vector3.New(0.55 * halfWidth, 0, 0.4 * halfDepth), 6 + math.sqrt(run ^ 2 + rise ^ 2)
    AddChimney(faces, chimney, eaves, eaves + rise + 0.7, {1, above})
    if style.hasTower then AddTower(faces, Vector3.New(0, 0, 1.2 - halfDepth), 1.7, eaves - 0.5, eaves + rise + 3.4, {6, above + 0.5}, style) end
    faces.plan.chimney, faces.plan.outline = chimney + Vector3.up * (eaves + rise + 0.9), Outline.New(faces)
    return faces
end

-- Two wings with a cross in each, between shutters.
local function Window(x, y)
    if x < 22 or x >= 88 then
        local shade = (y % 8 < 1.5 or x % 22 < 2 or x % 22 > 19) and 0.72 or 1
        return 0.13 * shade, 0.34 * shade, 0.2 * shade
    end
    if x < 27 or x >= 83 or y < 5 or y >= 97 or math.abs(x - 55) < 3 or math.abs(y - 34) < 1.5 or math.abs(y - 66) < 1.5 then return 0.93, 0.9, 0.82 end
    local shine = (x + 0.6 * y) % 60 < 16 and 0.1 or 0
    return 0.16 + shine, 0.24 + shine, 0.34 + shine
end

local function Lattice(x, y)
    if x < 5 or x >= 73 or y < 5 or y >= 97 then return 0.42, 0.27, 0.16 end
    if (x + y) % 14 < 1.6 or (x - y) % 14 < 1.6 then return 0.2, 0.19, 0.18 end
    return 0.3 + 0.04 * math.sin(x * y), 0.38, 0.42
end

local function Door(x, y)
    if x < 5 or x >= 57 or y >= 122 then return 0.34, 0.2, 0.11 end
    if (x - 48) ^ 2 + (y - 58) ^ 2 < 7 then return 0.85, 0.7, 0.3 end
    local shade = x % 13 < 1.5 and 0.6 or 0.92 + 0.08 * math.sin(0.5 * y + 3 * math.floor(x / 13))
    if math.abs(y - 22) < 2.5 or math.abs(y - 98) < 2.5 then return 0.2, 0.18, 0.17 end
    return 0.55 * shade, 0.29 * shade, 0.13 * shade
end

local function Clock(x, y)
    x, y = x - 27, y - 27
    local away, hour = math.sqrt(x ^ 2 + y ^ 2), (math.atan2(y, x) * 6 / math.pi) % 1
    if away > 26 then return 0.36, 0.23, 0.13 end
    if away > 23 then return 0.78, 0.62, 0.25 end
    local isMark = away > 17 and (hour < 0.1 or hour > 0.9)
    local isHand = math.abs(x) < 1.2 and y > 0 and y < 17 or math.abs(y - 0.5 * x) < 1.5 and x > 0 and x < 11
    if isMark or isHand then return 0.12, 0.12, 0.14 end
    return 0.95, 0.92, 0.84
end

-- Their picture, of the village's own tiles, stones and boards.
local function WritePaint(path)
    local function From(name, red, green, blue, isTurned)
        local _, _, at = Picture.Read("sample/assets/materials/" .. name .. ".png")
        return function(x, y)
            if isTurned then x, y = y, x end
            local r, g, b = at(x, name == "plaster" and 2 * y or y)
            return r * red, g * green, b * blue
        end
    end
    local paints = {
        {House.paint.red, From("roof", 1, 1, 1)}, {House.paint.brown, From("roof", 0.62, 0.78, 0.86)},
        {House.paint.cream, From("plaster", 1, 1, 1)}, {House.paint.ochre, From("plaster", 0.98, 0.84, 0.6)}, {House.paint.rose, From("plaster", 0.98, 0.8, 0.72)},
        {House.paint.stone, From("stone", 1, 1, 1)}, {House.paint.beam, From("wood", 0.72, 0.66, 0.62, true)}, {House.paint.board, From("wood", 1.35, 1.25, 1.1, true)},
    }
    local pictures = {
        {window, Window}, {lattice, Lattice}, {door, Door}, {House.paint.clock, Clock},
    }
    Picture.Write(path, width, height, function(x, y)
        x, y = math.floor(x * width), math.floor(y * height)
        for _, strip in ipairs(paints) do
            if y >= strip[1].bottom and y < strip[1].bottom + strip[1].height then return strip[2](x, y - strip[1].bottom) end
        end
        for _, picture in ipairs(pictures) do
            local left, bottom, right, top = unpack(picture[1])
            if x >= left - 1 and x <= right and y >= bottom - 1 and y <= top then return picture[2](x - left, y - bottom) end
        end
        return 0.5, 0.5, 0.5
    end)
end

House.NewSide, House.Corners, House.WritePaint = NewSide, Corners, WritePaint
return setmetatable(House, {__call = function(_, style) return Build(style, false), Build(style, true) end})
