-- Small pictures: the faces that players put into their words, the things in their bags and wardrobes, and what makes windows pretty.

local Picture = require "picture"
local Color = Picture.Color

-- A picture is a list of shapes, the last one on top. A shape tells how far inside it a point lies: 0 at its edge, 1 well within.
local function Disc(x, y, width, height)
    return function(u, v) return 1 - math.sqrt(((u - x) / width) ^ 2 + ((v - y) / (height or width)) ^ 2) end
end
local function Beam(x1, y1, x2, y2, from, to)
    local dx, dy = x2 - x1, y2 - y1
    return function(u, v)
        local t = math.max(0, math.min(1, ((u - x1) * dx + (v - y1) * dy) / (dx * dx + dy * dy)))
        local width = from + ((to or from) - from) * t
        return 1 - math.sqrt((u - x1 - t * dx) ^ 2 + (v - y1 - t * dy) ^ 2) / width
    end
end
local function Arc(x, y, radius, from, to, width) -- in degrees, against the clock from the right
    return function(u, v)
        local angle = math.deg(math.atan2(v - y, u - x)) % 360
        if (angle - from) % 360 > to - from then return -1 end
        return 1 - math.abs(math.sqrt((u - x) ^ 2 + (v - y) ^ 2) - radius) / width
    end
end
local function Without(shape, other)
    return function(u, v) return math.min(shape(u, v), -other(u, v)) end
end
local function Heart(x, y, size)
    return function(u, v)
        u, v = (u - x) / size, (v - y) / size
        return -((u * u + v * v - 1) ^ 3 - u * u * v ^ 3)
    end
end

local fine = 4 -- samples of a pixel in each direction

local function Draw(path, size, shapes, part) -- of the height, if it is not all
    for _, shape in ipairs(shapes) do shape.red, shape.green, shape.blue = Color(shape[1]) end
    local function Sample(u, v)
        for i = #shapes, 1, -1 do
            local shape = shapes[i]
            local depth = shape[2](u, v)
            if depth > 0 then
                local shade = shape.isFlat and 1 or 0.8 + 0.25 * math.min(1, 2.5 * depth) * (0.6 + 0.6 * v)
                return shape.red * shade, shape.green * shade, shape.blue * shade, 1
            end
        end
        return 0, 0, 0, 0
    end
    Picture.Write(path, size, size * (part or 1), function(x, y)
        y = y * (part or 1)
        local sums, count = {0, 0, 0}, 0
        for i = 0, fine * fine - 1 do
            local red, green, blue, alpha = Sample(x + (i % fine + 0.5 - fine / 2) / fine / size, y + (math.floor(i / fine) + 0.5 - fine / 2) / fine / size)
            sums[1], sums[2], sums[3], count = sums[1] + red, sums[2] + green, sums[3] + blue, count + alpha
        end
        if count == 0 then return 1, 1, 1, 0 end
        return sums[1] / count, sums[2] / count, sums[3] / count, count / fine ^ 2
    end)
end

local dark = "#4A2C14"
local function Face(color, ...) return {{"#8A5A1C", Disc(0.5, 0.5, 0.47), isFlat = true}, {color, Disc(0.5, 0.5, 0.43)}, ...} end
local function Eyes(y, height) return {dark, Disc(0.34, y, 0.05, height), isFlat = true}, {dark, Disc(0.66, y, 0.05, height), isFlat = true} end
local function Flat(color, shape) return {color, shape, isFlat = true} end
local yellow = "#FFD23C"
local left, right = Eyes(0.6, 0.085)

local emoji = {
    smile = Face(yellow, left, right, Flat(dark, Arc(0.5, 0.48, 0.22, 200, 340, 0.035))),
    laugh = Face(yellow, Flat(dark, Arc(0.33, 0.55, 0.08, 20, 160, 0.03)), Flat(dark, Arc(0.67, 0.55, 0.08, 20, 160, 0.03)),
                 Flat(dark, Without(Disc(0.5, 0.44, 0.25, 0.25), Disc(0.5, 0.94, 0.5))), Flat("#E85048", Disc(0.5, 0.25, 0.11, 0.07))),
    wink = Face(yellow, left, Flat(dark, Beam(0.58, 0.6, 0.74, 0.6, 0.03)), Flat(dark, Arc(0.5, 0.48, 0.22, 210, 345, 0.035))),
    sad = Face("#F0C850", left, right, Flat(dark, Arc(0.5, 0.18, 0.18, 35, 145, 0.035)), Flat("#58A8E8", Disc(0.7, 0.42, 0.05, 0.09))),
    angry = Face("#F07048", left, right, Flat(dark, Beam(0.24, 0.78, 0.42, 0.7, 0.03)), Flat(dark, Beam(0.76, 0.78, 0.58, 0.7, 0.03)),
                 Flat(dark, Arc(0.5, 0.18, 0.18, 40, 140, 0.035))),
    heart = {{"#E83848", Heart(0.5, 0.46, 0.38)}},
    goose = {{"#E88A24", Beam(0.72, 0.7, 0.95, 0.64, 0.07, 0.03)}, {"#F8F4EA", Disc(0.36, 0.3, 0.32, 0.22)}, {"#F8F4EA", Beam(0.5, 0.35, 0.64, 0.72, 0.12, 0.1)},
             {"#F8F4EA", Disc(0.66, 0.74, 0.14)}, Flat(dark, Disc(0.71, 0.77, 0.03))},
    lantern = {{"#3C4450", Beam(0.5, 0.82, 0.5, 0.95, 0.03)}, {"#3C4450", Beam(0.3, 0.78, 0.7, 0.78, 0.06)}, {"#FFC850", Beam(0.5, 0.3, 0.5, 0.64, 0.2)},
               {"#3C4450", Beam(0.3, 0.14, 0.7, 0.14, 0.06)}},
}

local wood, steel, gold = "#9A6A3C", "#C8D4DC", "#F0C040"
local things = {
    sword = {{wood, Beam(0.2, 0.2, 0.34, 0.34, 0.045)}, {gold, Beam(0.24, 0.46, 0.46, 0.24, 0.04)}, {steel, Beam(0.38, 0.38, 0.86, 0.86, 0.06, 0.015)}},
    apple = {{"#D83830", Disc(0.38, 0.42, 0.27, 0.32)}, {"#D83830", Disc(0.62, 0.42, 0.27, 0.32)}, {wood, Beam(0.5, 0.66, 0.56, 0.86, 0.025)}, {"#58A838", Disc(0.68, 0.82, 0.13, 0.06)}},
    bread = {{"#B8742C", Beam(0.24, 0.4, 0.76, 0.6, 0.2)}, {"#E8B468", Beam(0.3, 0.56, 0.38, 0.36, 0.025)}, {"#E8B468", Beam(0.46, 0.62, 0.54, 0.42, 0.025)}, {"#E8B468", Beam(0.62, 0.68, 0.7, 0.48, 0.025)}},
    potion = {{"#D8E8E8", Beam(0.5, 0.55, 0.5, 0.82, 0.09)}, {"#D8E8E8", Disc(0.5, 0.36, 0.29)}, {"#9848C8", Without(Disc(0.5, 0.36, 0.24), Disc(0.5, 0.68, 0.22))}, {wood, Beam(0.44, 0.88, 0.56, 0.88, 0.05)}},
    key = {{gold, Without(Disc(0.32, 0.68, 0.2), Disc(0.32, 0.68, 0.1))}, {gold, Beam(0.45, 0.55, 0.82, 0.18, 0.045)}, {gold, Beam(0.68, 0.32, 0.78, 0.42, 0.04)}, {gold, Beam(0.78, 0.22, 0.88, 0.32, 0.04)}},
    egg = {{"#F4E8D0", Disc(0.5, 0.46, 0.27, 0.36)}},
    carrot = {{"#58A838", Beam(0.64, 0.66, 0.8, 0.9, 0.04, 0.02)}, {"#58A838", Beam(0.66, 0.64, 0.9, 0.76, 0.04, 0.02)}, {"#F08028", Beam(0.62, 0.62, 0.18, 0.16, 0.13, 0.01)}},
    letter = {{"#F0E4C8", Beam(0.22, 0.5, 0.78, 0.5, 0.22)}, {"#C8B088", Beam(0.12, 0.66, 0.5, 0.42, 0.015)}, {"#C8B088", Beam(0.88, 0.66, 0.5, 0.42, 0.015)}, {"#C83028", Disc(0.5, 0.42, 0.08)}},
    ring = {{gold, Without(Disc(0.5, 0.4, 0.28), Disc(0.5, 0.4, 0.19))}, {"#48B8D8", Disc(0.5, 0.74, 0.13)}},
    feather = {{"#F8F4EA", Beam(0.28, 0.24, 0.78, 0.8, 0.04, 0.16)}, {"#C8BCA0", Beam(0.18, 0.12, 0.72, 0.74, 0.018, 0.008)}},
}

local function Coat(cloth, trim)
    return {{cloth, Beam(0.37, 0.76, 0.17, 0.36, 0.085)}, {cloth, Beam(0.63, 0.76, 0.83, 0.36, 0.085)}, {trim, Beam(0.13, 0.37, 0.21, 0.33, 0.05)}, {trim, Beam(0.87, 0.37, 0.79, 0.33, 0.05)},
            {trim, Beam(0.3, 0.12, 0.7, 0.12, 0.05)}, {cloth, Without(Beam(0.5, 0.24, 0.5, 0.74, 0.27, 0.17), Beam(0, 0, 1, 0, 0.13))}, {trim, Beam(0.34, 0.46, 0.66, 0.46, 0.03)},
            {trim, Beam(0.5, 0.16, 0.5, 0.78, 0.014)}, {trim, Arc(0.5, 0.96, 0.13, 200, 340, 0.035)}}
end
local clothes = {
    redcoat = Coat("#B83C30", "#E8C060"), bluecoat = Coat("#4468A8", "#D8DCE0"), greencoat = Coat("#6C9848", "#7C5030"), nightcoat = Coat("#544A80", "#C0A8F8"),
    hat = {{"#DCB468", Disc(0.5, 0.34, 0.46, 0.14)}, {"#EBCB7C", Beam(0.5, 0.4, 0.5, 0.78, 0.24, 0.05)}, {"#B8402C", Beam(0.31, 0.42, 0.69, 0.42, 0.045)}},
    cap = {{"#3E6C2C", Disc(0.5, 0.34, 0.44, 0.14)}, {"#E85038", Beam(0.66, 0.44, 0.82, 0.88, 0.03, 0.06)}, {"#5C9444", Beam(0.5, 0.44, 0.42, 0.7, 0.22, 0.12)}, {"#5A3418", Beam(0.31, 0.4, 0.69, 0.4, 0.04)}},
    crown = {{"#A82838", Disc(0.5, 0.5, 0.3, 0.2)}, {gold, Beam(0.24, 0.4, 0.17, 0.74, 0.08, 0.02)}, {gold, Beam(0.5, 0.4, 0.5, 0.8, 0.09, 0.02)}, {gold, Beam(0.76, 0.4, 0.83, 0.74, 0.08, 0.02)},
             {gold, Beam(0.24, 0.32, 0.76, 0.32, 0.09)}, {gold, Disc(0.17, 0.77, 0.05)}, {gold, Disc(0.5, 0.84, 0.05)}, {gold, Disc(0.83, 0.77, 0.05)},
             {"#E83050", Disc(0.5, 0.33, 0.06)}, {"#3870E0", Disc(0.3, 0.33, 0.045)}, {"#3870E0", Disc(0.7, 0.33, 0.045)}},
    wreath = {{"#4C8830", Without(Disc(0.5, 0.46, 0.4, 0.26), Disc(0.5, 0.49, 0.28, 0.15))}},
}
for i = 0, 9 do
    local x, y = 0.5 + 0.35 * math.sin(math.pi * i / 5), 0.47 + 0.21 * math.cos(math.pi * i / 5)
    table.insert(clothes.wreath, {i % 2 == 0 and "#F06048" or "#FFFAF0", Disc(x, y, 0.09)})
    table.insert(clothes.wreath, Flat("#FFC830", Disc(x, y, 0.03)))
end

local function Band(left, bottom, right, top)
    return function(u, v) return 20 * math.min(u - left, right - u, v - bottom, top - v) end
end
local function Notch(x, y, way) return function(u, v) return 20 * (0.07 - math.abs(v - y) - way * (u - x)) end end -- cut into an end
local ribbon = {{"#8C2C20", Without(Band(0, 0.02, 0.2, 0.17), Notch(0, 0.095, 1))}, {"#8C2C20", Without(Band(0.8, 0.02, 1, 0.17), Notch(1, 0.095, -1))},
                {"#5C1810", Band(0.13, 0.02, 0.2, 0.06)}, {"#5C1810", Band(0.8, 0.02, 0.87, 0.06)}, {"#E8C060", Band(0.13, 0.055, 0.87, 0.235)}, {"#B83C30", Band(0.13, 0.07, 0.87, 0.22)}}

return function(folder)
    for name, shapes in pairs(emoji) do Draw(folder .. "/Resources/ui/emoji/" .. name .. ".png", 32, shapes) end
    for name, shapes in pairs(things) do Draw(folder .. "/ui/things/" .. name .. ".png", 64, shapes) end
    for name, shapes in pairs(clothes) do Draw(folder .. "/ui/clothes/" .. name .. ".png", 64, shapes) end
    Draw(folder .. "/Resources/ui/ribbon.png", 256, ribbon, 0.25)
    Draw(folder .. "/Resources/ui/disc.png", 128, {Flat("#FFFFFF", Disc(0.5, 0.5, 0.5))})
    Picture.Write(folder .. "/Resources/ui/glow.png", 64, 64, function(x, y) return 1, 1, 1, math.max(0, 1 - 2 * math.sqrt((x - 0.5) ^ 2 + (y - 0.5) ^ 2)) ^ 2 end)
    Picture.Write(folder .. "/Resources/ui/fade.png", 4, 64, function(_, y) -- for the edges of lists
        local part = math.min(1, 10 * math.min(y, 1 - y))
        return part, part, part
    end)
end
