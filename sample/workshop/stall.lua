-- Market stalls: boxes of wares on a counter of boards, below a striped cloth. From one step away there are still grain, nails and threads.

local Faces = require "faces"
local House = require "house"
local Picture = require "picture"

local perMetre = 400 -- pixels
local function Strip(index) return {bottom = 64 * index, height = 64, metres = 64 / perMetre} end
local boards, beam = {Strip(0), Strip(1), Strip(2), Strip(3), Strip(4)}, Strip(5) -- each as House.paint has them
local wares = { -- side by side above the boards: how many in a row, and from which colour to which
    {5, "#8A1C16", "#E0583A"}, {5, "#A87818", "#F0CC50"}, {3, "#3E6A24", "#A8CC68"}, {4, "#7A4418", "#D89C58"},
}

-- With nails near both ends, and darker where it meets the next one.
local function Board(x, y, index)
    local turn = 2 * math.pi * x / 512 -- the picture begins anew there
    local knot = math.exp(-((x - 80 * index - 40) / 26) ^ 2 - ((y - 20 - 5 * index) / 9) ^ 2)
    local grain = math.sin(0.9 * y + 2.4 * math.sin(turn + 2 * index) + 0.9 * math.sin(3 * turn + index) + 7 * knot)
    local fibre = math.sin(2.3 * y + 5 * math.sin(2 * turn + index)) * math.sin(40 * turn + 1.7 * y)
    local shade = math.min(1, 0.45 + 0.2 * math.min(y, 63 - y)) * (0.92 + 0.08 * math.sin(5 * index)) * (1 - 0.35 * knot)
    for _, nail in ipairs {16, 48} do
        if (x - 14) ^ 2 + (y - nail) ^ 2 < 8 then return 0.2, 0.19, 0.18 end
    end
    local red, green, blue = Picture.Mix("#8A5A32", "#C8955A", 0.5 + 0.28 * grain + 0.16 * fibre)
    if index == 5 then shade = 0.6 * shade end
    return red * shade, green * shade, blue * shade
end

-- Round things, close together.
local function Heap(x, y, count, dark, light)
    local away, tone = math.huge, 0
    for column = 0, count - 1 do
        for row = 0, count - 1 do
            local seed = 7.1 * column + 3.7 * row + count
            local dx, dy = x * count - column - 0.5 - 0.12 * math.sin(9 * seed), y * count - row - 0.5 - 0.12 * math.sin(13 * seed)
            local distance = math.sqrt(dx ^ 2 + dy ^ 2)
            if distance < away then away, tone = distance, 0.15 * math.sin(29 * seed) - 0.5 * dx + 0.5 * dy end
        end
    end
    if away > 0.56 then return 0.12, 0.08, 0.05 end
    return Picture.Mix(dark, light, 0.75 + tone - 1.6 * away ^ 2)
end

local function Paint(x, y)
    x, y = math.floor(512 * x), math.floor(512 * y)
    if y >= 384 then return Heap(x % 128 / 128, (y - 384) / 128, unpack(wares[math.floor(x / 128) + 1])) end
    return Board(x, y % 64, math.floor(y / 64))
end

-- Threads go over and under each other. A stripe is as wide as a white one.
local function Cloth(color)
    return function(x, y)
        x, y = math.floor(256 * x), math.floor(64 * y)
        local column, row = math.floor(x / 4), math.floor(y / 4)
        local isUpright = (column + row) % 2 == 0
        local across = isUpright and x % 4 or y % 4
        local shade = (across == 0 or across == 3) and 0.8 or 1
        shade = shade * (0.95 + 0.05 * math.sin(isUpright and 7 * column or 5 * row))
        local red, green, blue = Picture.Color(x < 128 and color or "#F0E8D4")
        return red * shade, green * shade, blue * shade
    end
end

local function Build(material)
    local wood, cloth = Faces.New("Stall", 512, 512), Faces.New(material, 256, 64)
    local front = House.NewSide(wood, Vector3.New(0, 0, 0), Vector3.right, Vector3.up)
    -- Boards round a box, one above the other.
    local function Fence(left, right, near, far, bottom, count, height)
        for i = 1, count do
            local low, high, strip = bottom + height * (i - 1), bottom + height * i - 0.008, boards[(i + math.floor(4 * right)) % #boards + 1]
            front:Block(left, low, right, high, -near, 0.025, strip)
            front:Block(left, low, right, high, 0.025 - far, 0.025, strip)
            for _, x in ipairs {left, right - 0.025} do front:Block(x, low, x + 0.025, high, -near - 0.025, far - near - 0.05, strip) end
        end
    end
    for _, z in ipairs {-0.9, 0.9} do
        local top = z < 0 and 2.2 or 2.7
        for _, x in ipairs {-1.5, 1.5} do front:Block(x - 0.05, -0.3, x + 0.05, top, 0.05 - z, 0.1, beam) end
        front:Block(-1.75, top - 0.1, 1.75, top - 0.02, 0.09 - z, 0.04, beam) -- carries the cloth
    end
    Fence(-1.4, 1.4, -0.8, 0.2, -0.3, 7, 0.16)
    for i = 0, 7 do front:Block(-1.52, 0.82, 1.52, 0.86, 0.92 - 0.155 * i, 0.15, boards[i % #boards + 1]) end
    for i = 1, 4 do
        local left, right, near, far, top = 0.68 * i - 1.96, 0.68 * i - 1.44, -0.62, 0.02, 1.02
        Fence(left, right, near, far, 0.86, 2, 0.11)
        local middle, paint = {(left + right) / 2, top + 0.1, (near + far) / 2}, 128 * (i - 1)
        local corners = {{left, top, near, paint + 1, 385}, {left, top, far, paint + 1, 511}, {right, top, far, paint + 127, 511}, {right, top, near, paint + 127, 385}}
        for k, a in ipairs(corners) do
            local b = corners[k % 4 + 1]
            wood:Add({{a[1], a[2], a[3]}, {b[1], b[2], b[3]}, middle}, {{a[4], a[5]}, {b[4], b[5]}, {paint + 64, 448}})
        end
    end
    -- The cloth has two sides, and points that hang down before the counter.
    local near, back, low, high, half, point = -1.5, 1.1, 2.05, 2.8, 1.8, 0.3
    local long = math.sqrt((back - near) ^ 2 + (high - low) ^ 2)
    local function AddCloth(corners)
        local places, behind, placesBehind = {}, {}, {}
        for i, corner in ipairs(corners) do
            places[i] = {corner[1] * 256 / (2 * point), corner[4] * 256 / (2 * point)}
            behind[#corners + 1 - i], placesBehind[#corners + 1 - i] = corner, places[i]
        end
        cloth:Add(corners, places)
        cloth:Add(behind, placesBehind)
    end
    AddCloth {{-half, low, near, 0}, {-half, high, back, long}, {half, high, back, long}, {half, low, near, 0}}
    for i = 0, 2 * half / point - 1 do
        local left = point * i - half
        AddCloth {{left, low - 0.2, near, -0.2}, {left, low, near, 0}, {left + point, low, near, 0}, {left + point, low - 0.2, near, -0.2}, {left + point / 2, low - 0.3, near, -0.3}}
    end
    return wood, cloth
end

return function(folder)
    Picture.Write(folder .. "/materials/stall.png", 512, 512, Paint)
    for name, color in pairs {red = "#B83A30", blue = "#3A62A0"} do
        Picture.Write(folder .. "/materials/" .. name .. "cloth.png", 256, 64, Cloth(color))
        Faces.Write(folder .. "/models/town/" .. name .. "stall.glb", {{name .. "stall", Build(name:gsub("^%l", string.upper) .. "Cloth")}})
    end
end
