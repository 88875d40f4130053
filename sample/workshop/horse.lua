-- The horse that everybody in the village may borrow. He stands with his nose to z and carries his rider at "mount_point".

local Model = require "model"
local Picture = require "picture"
local Wave, Through = Model.Wave, Model.Through

local legs = { -- front ones and hind ones: x, z, where they bend
    {"Front L", -0.14, 0.42, 0.02}, {"Front R", 0.14, 0.42, 0.02}, {"Hind L", -0.15, -0.46, -0.05}, {"Hind R", 0.15, -0.46, -0.05},
}

local function AddBones(horse)
    horse:Bone("Horse", nil, 0, 1.1, 0)
    horse:Bone("mount_point", "Horse", 0, 1.38, 0.02)
    horse:Bone("Neck", "Horse", 0, 1.22, 0.46)
    horse:Bone("Head", "Neck", 0, 1.80, 0.80)
    horse:Bone("Tail", "Horse", 0, 1.24, -0.70)
    horse:Bone("Tail end", "Tail", 0, 0.92, -0.84)
    for _, leg in ipairs(legs) do
        local name, x, z, bend = unpack(leg)
        horse:Bone(name .. " Leg", "Horse", x, 0.98, z)
        horse:Bone(name .. " Knee", name .. " Leg", x, 0.54, z + bend)
        horse:Bone(name .. " Hoof", name .. " Knee", x, 0.14, z)
    end
end

local function AddBody(horse)
    horse:Tube {paint = "coat", sides = 14, between = 1,
        {0, 1.20, -0.76, 0, 0, "Horse"}, {0, 1.17, -0.66, 0.15, 0.17}, {0, 1.11, -0.42, 0.225, 0.245}, {0, 1.06, -0.05, 0.215, 0.235}, {0, 1.07, 0.28, 0.205, 0.245},
        {0, 1.12, 0.50, 0.16, 0.21}, {0, 1.16, 0.64, 0, 0}}
    horse:Tube {paint = "coat", sides = 12, between = 1,
        {0, 1.08, 0.38, 0.13, 0.20, "Horse"}, {0, 1.34, 0.54, 0.10, 0.165, "Neck"}, {0, 1.60, 0.68, 0.078, 0.125}, {0, 1.80, 0.78, 0.07, 0.10, "Head"}, {0, 1.90, 0.80, 0, 0}}
    horse:Tube {paint = "face", sides = 12, between = 1,
        {0, 1.88, 0.70, 0, 0, "Head"}, {0, 1.85, 0.79, 0.082, 0.10}, {0, 1.76, 0.94, 0.078, 0.095}, {0, 1.64, 1.08, 0.055, 0.06}, {0, 1.57, 1.17, 0.052, 0.055},
        {0, 1.54, 1.22, 0, 0}}
    for _, leg in ipairs(legs) do
        local name, x, z, bend = unpack(leg)
        local isHind = z < 0
        horse:Tube {paint = "leg", sides = 8, between = 1,
            {0.9 * x, 1.16, z, isHind and 0.10 or 0.08, isHind and 0.16 or 0.12, "Horse"}, {x, 0.92, z, isHind and 0.10 or 0.078, isHind and 0.13 or 0.092, name .. " Leg"},
            {x, 0.54, z + bend, 0.05, 0.056, name .. " Knee"}, {x, 0.34, z, 0.036, 0.04}, {x, 0.14, z, 0.042, 0.046, name .. " Hoof"}}
        horse:Tube {paint = "hoof", sides = 8, {x, 0.14, z + 0.005, 0.046, 0.05, name .. " Hoof"}, {x, 0, z + 0.02, 0.06, 0.068}}
    end
end

local function AddHair(horse)
    horse:Tube {paint = "mane", sides = 6, between = 2,
        {0, 1.30, 0.30, 0.02, 0.05, "Neck"}, {0, 1.50, 0.46, 0.028, 0.085}, {0, 1.72, 0.62, 0.028, 0.09}, {0, 1.90, 0.74, 0.026, 0.07, "Head"}, {0, 1.92, 0.86, 0, 0}}
    horse:Tube {paint = "mane", sides = 8, between = 2,
        {0, 1.24, -0.70, 0.03, 0.03, "Tail"}, {0, 1.14, -0.80, 0.055, 0.05}, {0, 0.92, -0.85, 0.07, 0.06, "Tail end"}, {0, 0.62, -0.86, 0.05, 0.045}, {0, 0.48, -0.85, 0}}
    for _, x in ipairs {-1, 1} do
        horse:Tube {paint = "coat", sides = 5, {0.045 * x, 1.87, 0.76, 0.026, 0.018, "Head"}, {0.06 * x, 1.95, 0.765, 0.024, 0.012}, {0.058 * x, 2.03, 0.78, 0}}
        horse:Tube {paint = "eye", sides = 8, between = 1, {0.07 * x, 1.79, 0.91, 0, 0, "Head"}, {0.078 * x, 1.79, 0.91, 0.016, 0.02}, {0.088 * x, 1.79, 0.915, 0}}
    end
end

local function AddTack(horse)
    horse:Tube {paint = "blanket", sides = 14, between = 1, {0, 1.075, -0.26, 0.232, 0.25, "Horse"}, {0, 1.065, 0, 0.226, 0.246}, {0, 1.07, 0.20, 0.22, 0.252}}
    horse:Tube {paint = "leather", sides = 10, between = 1,
        {0, 1.37, -0.24, 0, 0, "Horse"}, {0, 1.36, -0.20, 0.13, 0.045}, {0, 1.315, -0.04, 0.12, 0.03}, {0, 1.325, 0.12, 0.08, 0.035}, {0, 1.37, 0.19, 0.03, 0.03}, {0, 1.38, 0.22, 0}}
    horse:Tube {paint = "leather", sides = 12, {0, 1.56, 1.04, 0.066, 0.072, "Head"}, {0, 1.585, 1.05, 0.066, 0.072}}
end

local function AddClips(horse)
    horse:Clip("stand", 5, function(t, turn, move)
        local graze = Through(t, {0, 0}, {0.4, 0}, {0.55, 1}, {0.8, 1}, {1, 0})
        move("Horse", 0, 0.005 * Wave(2 * t), 0)
        turn("Neck", 3 * Wave(t) + 30 * graze, 6 * Wave(t), 0)
        turn("Head", -4 * Wave(2 * t) - 12 * graze, 0, 0)
        turn("Tail", 0, 0, 16 * Wave(2 * t) * Wave(t / 2))
        turn("Tail end", 0, 0, 12 * Wave(2 * t + 0.8) * Wave(t / 2))
    end)
    horse:Clip("run", 0.55, function(t, turn, move) -- 4.4 units a round
        move("Horse", 0, 0.06 * Wave(t), 0)
        turn("Horse", 5 * Wave(t + 0.3), 0, 0)
        turn("Neck", 12 + 8 * Wave(t + 0.75), 0, 0)
        turn("Head", -8 - 5 * Wave(t + 0.75), 0, 0)
        turn("Tail", 48 + 6 * Wave(t), 0, 0)
        turn("Tail end", 14 * Wave(t + 0.7), 0, 0)
        for i, leg in ipairs(legs) do
            local at = t + ({0, 0.12, 0.45, 0.57})[i]
            local swing, lift = Wave(at), math.max(0, Wave(at + 0.2))
            turn(leg[1] .. " Leg", -42 * swing - (i < 3 and 6 or -4), 0, 0)
            turn(leg[1] .. " Knee", i < 3 and 70 * lift or 48 * lift, 0, 0)
            turn(leg[1] .. " Hoof", 34 * lift, 0, 0)
        end
    end)
end

return function(folder)
    local horse = Model.New {
        coat = function(_, up) return Picture.Mix("#7A4322", "#B87440", 0.25 + 0.8 * up) end, leg = function(along) return Picture.Mix("#A8683A", "#2E1C14", 1.3 * along - 0.25) end,
        face = function(along, up) -- with a blaze
            if up > 0.86 and along > 0.25 and along < 0.9 then return Picture.Color "#F2E8D8" end
            return Picture.Mix("#B06C3A", "#5A3424", 1.4 * along - 0.5)
        end,
        mane = function(along, up) return Picture.Mix("#1E1410", "#4A3020", 0.5 + 0.5 * math.sin(30 * up + 4 * along)) end,
        hoof = "#2C2420", eye = "#140E0C", leather = "#6A3A1C", blanket = function(along) return Picture.Color(math.abs(along - 0.5) > 0.4 and "#E8C060" or "#B83A2C") end,
    }
    AddBones(horse)
    horse:Mesh "Body"
    AddBody(horse)
    AddHair(horse)
    AddTack(horse)
    AddClips(horse)
    horse:Write(folder .. "/actors/mount/horse.glb")
end
