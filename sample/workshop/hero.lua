-- Who walks in the village: the player's own figure, and that of the others. Both have the same bones, so they share the clips of the first.

local Model = require "model"
local Mix = require("picture").Mix
local Wave, Through = Model.Wave, Model.Through

local sides = {{"L", -1}, {"R", 1}}

-- A tail of hair and the ends of a scarf hang on chains of their own, which swing.
local chains = {
    Bone107 = {"Bip001 Head", {0, 1.69, -0.15}, {0, 1.58, -0.21}, {0, 1.44, -0.23}, {0, 1.29, -0.22}},
    Bone091 = {"Bip001 Neck", {-0.05, 1.45, -0.085}, {-0.07, 1.34, -0.145}, {-0.08, 1.17, -0.155}, {-0.08, 1.00, -0.165}},
    Bone095 = {"Bip001 Neck", {0.05, 1.45, -0.085}, {0.07, 1.34, -0.145}, {0.09, 1.20, -0.155}, {0.09, 1.07, -0.165}},
}
local chainNames = {"Bone107", "Bone091", "Bone095"}

local function New(paints)
    local hero = Model.New(paints)
    hero:Bone("Bip001", nil, 0, 0.95, 0)
    hero:Bone("Bip001 Pelvis", "Bip001", 0, 0.95, 0)
    hero:Bone("Bip001 Spine", "Bip001 Pelvis", 0, 1.02, 0)
    hero:Bone("Bip001 Spine1", "Bip001 Spine", 0, 1.18, 0)
    hero:Bone("Bip001 Neck", "Bip001 Spine1", 0, 1.44, 0)
    hero:Bone("Bip001 Head", "Bip001 Neck", 0, 1.52, 0)
    for _, side in ipairs(sides) do
        local name, x = "Bip001 " .. side[1], side[2]
        hero:Bone(name .. " Thigh", "Bip001 Spine", 0.09 * x, 0.93, 0, 0, 0, 90) -- the leg runs along its -x
        hero:Bone(name .. " Calf", name .. " Thigh", 0.095 * x, 0.52, 0.015, 0, 0, 90)
        hero:Bone(name .. " Foot", name .. " Calf", 0.10 * x, 0.10, -0.02)
        hero:Bone(name .. " UpperArm", "Bip001 Spine1", 0.175 * x, 1.40, -0.01)
        hero:Bone(name .. " Forearm", name .. " UpperArm", 0.255 * x, 1.16, -0.02)
        hero:Bone(name .. " Hand", name .. " Forearm", 0.305 * x, 0.94, 0.02)
    end
    hero:Bone("Seat", "Bip001 Pelvis", 0, 0.86, -0.02) -- comes to lie on a saddle
    for _, root in ipairs(chainNames) do
        local chain = chains[root]
        for i = 2, #chain do
            local x, y, z = unpack(chain[i])
            hero:Bone(i == 2 and root or root .. " " .. i - 1, i == 2 and chain[1] or i == 3 and root or root .. " " .. i - 2, x, y, z)
        end
    end
    return hero
end

local function GetChain(root, paint, widths)
    local rings = {paint = paint}
    for i = 2, #chains[root] do
        local x, y, z = unpack(chains[root][i])
        rings[i - 1] = {x, y, z, widths[i - 1][1], widths[i - 1][2], i == 2 and root or root .. " " .. i - 1}
    end
    return rings
end

-- With fewer corners for those who are far away.
local function AddBody(hero, isNear)
    local function Tube(shape, count)
        shape.sides, shape.between = isNear and count or math.min(count, 5), isNear and 1 or 0
        local share = math.cos(math.pi / shape.sides) / math.cos(math.pi / count) -- else corners would come through coats
        for _, ring in ipairs(shape) do ring[4], ring[5] = share * ring[4], share * (ring[5] or ring[4]) end
        hero:Tube(shape)
    end
    Tube({paint = "tunic", {0, 0.80, 0, 0.205, 0.168, "Bip001 Pelvis"}, {0, 0.92, 0, 0.188, 0.145}, {0, 1.01, 0, 0.142, 0.112, "Bip001 Spine"},
          {0, 1.20, 0, 0.155, 0.115, "Bip001 Spine1"}, {0, 1.36, 0, 0.165, 0.105}, {0, 1.43, 0, 0.10, 0.08}, {0, 1.47, 0, 0.055, 0.055}}, 12)
    Tube({paint = "skin", {0, 1.44, 0, 0.05, 0.05, "Bip001 Neck"}, {0, 1.53, 0.005, 0.048, 0.05, "Bip001 Head"}}, 8)
    Tube({paint = "skin", {0, 1.505, 0.02, 0, 0, "Bip001 Head"}, {0, 1.53, 0.022, 0.065, 0.075}, {0, 1.60, 0.016, 0.118, 0.122}, {0, 1.69, 0.01, 0.124, 0.126},
          {0, 1.77, 0, 0.075, 0.075}, {0, 1.79, 0, 0}}, 12)
    Tube({paint = "hair", {0, 1.745, 0.128, 0, 0, "Bip001 Head"}, {0, 1.752, 0.10, 0.075, 0.034}, {0, 1.735, 0.03, 0.136, 0.086}, {0, 1.69, -0.04, 0.146, 0.126},
          {0, 1.62, -0.11, 0.095, 0.10}, {0, 1.58, -0.15, 0}}, 12)
    Tube(GetChain("Bone107", "hair", {{0.04, 0.04}, {0.05, 0.045}, {0.036, 0.034}, {0.004, 0.004}}), 8)
    Tube({paint = "belt", {0, 0.975, 0, 0.152, 0.12, "Bip001 Spine"}, {0, 1.03, 0, 0.144, 0.114}}, 12)
    Tube({paint = "scarf", {0, 1.40, 0, 0.09, 0.08, "Bip001 Neck"}, {0, 1.425, 0.005, 0.115, 0.105}, {0, 1.46, 0.005, 0.105, 0.10}, {0, 1.48, 0, 0.06, 0.06}}, 12)
    for _, root in ipairs {"Bone091", "Bone095"} do Tube(GetChain(root, "scarf", {{0.035, 0.014}, {0.045, 0.012}, {0.05, 0.01}, {0.042, 0.006}}), 6) end
    for _, side in ipairs(sides) do
        local name, x = "Bip001 " .. side[1], side[2]
        Tube({paint = "trousers", {0.082 * x, 0.90, 0, 0.07, 0.085, name .. " Thigh"}, {0.092 * x, 0.74, 0.01, 0.078, 0.082}, {0.095 * x, 0.52, 0.015, 0.06, 0.062, name .. " Calf"},
              {0.098 * x, 0.34, 0, 0.06, 0.062}}, 8)
        Tube({paint = "boots", {0.097 * x, 0.40, 0, 0.072, 0.074, name .. " Calf"}, {0.099 * x, 0.24, -0.01, 0.058, 0.064}, {0.10 * x, 0.10, -0.02, 0.05, 0.056, name .. " Foot"},
              {0.10 * x, 0.05, -0.02, 0.04, 0.05}}, 8)
        Tube({paint = "boots", {0.10 * x, 0.05, -0.095, 0, 0, name .. " Foot"}, {0.10 * x, 0.05, -0.07, 0.046, 0.046}, {0.104 * x, 0.052, 0.05, 0.056, 0.05},
              {0.11 * x, 0.042, 0.14, 0.05, 0.036}, {0.11 * x, 0.035, 0.175, 0}}, 8)
        Tube({paint = "sleeves", {0.158 * x, 1.44, -0.01, 0, 0, name .. " UpperArm"}, {0.168 * x, 1.41, -0.01, 0.052, 0.056}, {0.19 * x, 1.36, -0.01, 0.064, 0.066}, {0.255 * x, 1.16, -0.02, 0.05, 0.052, name .. " Forearm"},
              {0.30 * x, 0.97, 0.01, 0.046, 0.046}}, 8)
        Tube({paint = "skin", {0.298 * x, 1.0, 0.008, 0.028, 0.03, name .. " Hand"}, {0.312 * x, 0.91, 0.028, 0.036, 0.044}, {0.316 * x, 0.86, 0.04, 0.03, 0.036}, {0.316 * x, 0.835, 0.045, 0}}, 8)
    end
    -- A wooden sword, in the right hand.
    Tube({paint = "belt", {0.314, 0.875, -0.06, 0.013, 0.015, "Bip001 R Hand"}, {0.314, 0.875, 0.09, 0.014, 0.016}}, 8)
    Tube({paint = "belt", {0.314, 0.83, 0.10, 0.014, 0.014, "Bip001 R Hand"}, {0.314, 0.92, 0.10, 0.014, 0.014}}, 4)
    Tube({paint = "sword", {0.314, 0.875, 0.10, 0.007, 0.024, "Bip001 R Hand"}, {0.314, 0.875, 0.62, 0.006, 0.022}, {0.314, 0.875, 0.70, 0.002, 0.002}}, 4)
end

local function AddFace(hero)
    for _, side in ipairs(sides) do
        local x = side[2]
        hero:Tube {paint = "eye", sides = 8, between = 1, {0.046 * x, 1.632, 0.122, 0, 0, "Bip001 Head"}, {0.046 * x, 1.632, 0.126, 0.014, 0.019}, {0.046 * x, 1.632, 0.137, 0}}
        hero:Tube {paint = "hair", sides = 5, {0.024 * x, 1.663, 0.135, 0.004, 0.004, "Bip001 Head"}, {0.046 * x, 1.673, 0.130, 0.006, 0.006}, {0.068 * x, 1.670, 0.118, 0.003}}
    end
    hero:Tube {paint = "skin", sides = 6, between = 1, {0, 1.615, 0.122, 0, 0, "Bip001 Head"}, {0, 1.603, 0.138, 0.013, 0.015}, {0, 1.598, 0.148, 0}}
    hero:Tube {paint = "hair", sides = 5, between = 1, {-0.03, 1.574, 0.113, 0.002, 0.002, "Bip001 Head"}, {0, 1.566, 0.121, 0.005, 0.005}, {0.03, 1.574, 0.113, 0.002, 0.002}}
end

local function TurnBoth(turn, part, x, y, z) -- the left one as in a mirror
    turn("Bip001 R " .. part, x, y, z)
    turn("Bip001 L " .. part, x, -y, -z)
end

local function AddWalk(hero)
    hero:Clip("idle", 3, function(t, turn, move)
        local breath = Wave(t)
        move("Bip001", 0.006 * Wave(t + 0.25), -0.006 + 0.005 * breath, 0)
        turn("Bip001 Spine1", 1.5 * breath, 0, 0)
        turn("Bip001 Neck", -breath, 6 * Wave(t + 0.1), 0)
        TurnBoth(turn, "UpperArm", 4, 0, 4 + 1.5 * breath)
        TurnBoth(turn, "Forearm", -18 - 2 * breath, 0, 0)
        turn("Bip001 R Hand", 80, 0, 0) -- the sword points to the ground, not into what he stands before
        TurnBoth(turn, "Thigh", -2, 0, 2)
        TurnBoth(turn, "Calf", 4, 0, 0)
        TurnBoth(turn, "Foot", -2, 0, 0)
    end)
    hero:Clip("run", 0.62, function(t, turn, move) -- 2.6 units a round
        local swing = Wave(t)
        move("Bip001", 0, -0.05 + 0.035 * Wave(2 * t + 0.05), 0)
        turn("Bip001", 12, 7 * swing, 0)
        turn("Bip001 Spine1", 4, -16 * swing, 0)
        turn("Bip001 Head", -10, 9 * swing, 0)
        for _, side in ipairs(sides) do
            local phase = side[2] > 0 and t or t + 0.5
            local name, leg = "Bip001 " .. side[1], Wave(phase)
            turn(name .. " Thigh", -14 - 44 * leg, 0, 0)
            turn(name .. " Calf", 48 + 42 * Wave(phase + 0.28), 0, 0) -- bent while it comes forward
            turn(name .. " Foot", 8 + 16 * Wave(phase + 0.4), 0, 0)
            turn(name .. " UpperArm", 6 + 42 * leg, 0, 8 * side[2])
            turn(name .. " Forearm", -78 + 12 * leg, 0, 0)
        end
    end)
end

local function AddClips(hero)
    AddWalk(hero)
    hero:Clip("walk", 1.1, function(t, turn, move) -- 1.6 units a round
        local swing = Wave(t)
        move("Bip001", 0, -0.022 + 0.01 * Wave(2 * t + 0.25), 0)
        turn("Bip001", 2, 4 * swing, 0)
        turn("Bip001 Spine1", 0, -8 * swing, 0)
        turn("Bip001 Head", 0, 4 * swing, 0)
        for _, side in ipairs(sides) do
            local phase = side[2] > 0 and t or t + 0.5
            local name, leg = "Bip001 " .. side[1], Wave(phase) - Wave(3 * phase) / 9 -- at one speed while the foot is on the ground
            turn(name .. " Thigh", -4 - 20 * leg, 0, 0)
            turn(name .. " Calf", 10 + 42 * math.max(0, Wave(phase + 0.27)) ^ 1.3, 0, 0)
            turn(name .. " Foot", -7 - 16 * math.max(0, Wave(phase + 0.29)) + 10 * math.max(0, -leg) ^ 2, 0, 0)
            turn(name .. " UpperArm", 4 + 18 * leg, 0, 4 * side[2])
            turn(name .. " Forearm", -20 + 6 * leg, 0, 0)
        end
        turn("Bip001 R Hand", 80, 0, 0)
    end)
    hero:Clip("attack", 0.7, function(t, turn, move) -- from above the right shoulder down to the left; it hits at 0.4
        local back = Through(t, {0, 0}, {0.26, 1}, {0.42, 0}, {1, 0})
        local blow = Through(t, {0, 0}, {0.26, 0}, {0.42, 1}, {0.62, 1}, {1, 0})
        local step = Through(t, {0, 0}, {0.4, 1}, {0.7, 1}, {1, 0})
        move("Bip001", 0, -0.06 * step, 0.08 * step)
        turn("Bip001", 6 * step, 0, 0)
        turn("Bip001 Spine1", -8 * back + 16 * blow, 30 * back - 38 * blow, 0)
        turn("Bip001 Head", 4 * blow, -22 * back + 26 * blow, 0)
        turn("Bip001 R UpperArm", -150 * back - 62 * blow, 10 * back - 30 * blow, 18 * back)
        turn("Bip001 R Forearm", -70 * back - 18 * blow, 0, 0)
        turn("Bip001 L UpperArm", 20 * blow - 30 * back, 0, -24 * step)
        turn("Bip001 L Forearm", -46 * step, 0, 0)
        turn("Bip001 L Thigh", -34 * step, 0, 0)
        turn("Bip001 L Calf", 40 * step, 0, 0)
        turn("Bip001 L Foot", -12 * step, 0, 0)
        turn("Bip001 R Thigh", 20 * step, 0, 0)
        turn("Bip001 R Calf", 14 * step, 0, 0)
        turn("Bip001 R Foot", -10 * step, 0, 0)
    end)
    hero:Clip("throw", 0.7, function(t, turn, move) -- with the left hand; it flies at 0.45
        local back = Through(t, {0, 0}, {0.28, 1}, {0.45, 0}, {1, 0})
        local out = Through(t, {0, 0}, {0.28, 0}, {0.45, 1}, {0.6, 1}, {1, 0})
        move("Bip001", 0, -0.03 * (back + out), 0.05 * out)
        turn("Bip001 Spine1", 10 * out, -34 * back + 26 * out, 0)
        turn("Bip001 Head", 0, 28 * back - 18 * out, 0)
        turn("Bip001 L UpperArm", 40 * back - 95 * out, 0, -50 * back - 10 * out)
        turn("Bip001 L Forearm", -95 * back - 14 * out, 0, 0)
        turn("Bip001 R UpperArm", -26 * back, 0, 14)
        turn("Bip001 R Forearm", -30, 0, 0)
        turn("Bip001 R Thigh", -20 * out, 0, 0)
        turn("Bip001 R Calf", 26 * out, 0, 0)
    end)
    hero:Clip("leap", 1, function(t, turn, move) -- through the air
        move("Bip001", 0, 0.02 * Wave(t), 0)
        turn("Bip001", 16, 0, 0)
        turn("Bip001 Head", -14, 0, 0)
        TurnBoth(turn, "UpperArm", 46 + 4 * Wave(t), 0, 34 + 4 * Wave(t + 0.2))
        TurnBoth(turn, "Forearm", -16, 0, 0)
        turn("Bip001 R Thigh", -72, 0, 0)
        turn("Bip001 R Calf", 92, 0, 0)
        turn("Bip001 L Thigh", 12, 0, 0)
        turn("Bip001 L Calf", 34, 0, 0)
        TurnBoth(turn, "Foot", 24, 0, 0)
    end)
    hero:Clip("ride", 0.8, function(t, turn, move) -- in the saddle
        move("Bip001", 0, 0.008 * Wave(t), 0)
        turn("Bip001 Spine1", 6 + 2 * Wave(t), 0, 0)
        turn("Bip001 Head", -4 - 2 * Wave(t), 0, 0)
        TurnBoth(turn, "Thigh", -66, 0, 30)
        TurnBoth(turn, "Calf", 62, 0, 0)
        TurnBoth(turn, "Foot", 0, 0, 0)
        TurnBoth(turn, "UpperArm", -30 + 3 * Wave(t + 0.1), 0, 6)
        TurnBoth(turn, "Forearm", -42, 0, 0)
    end)
end

-- Over the tunic. Whoever wears it has the same bones. In front its skirt goes with the legs, also on a horse.
local function AddCoat(hero)
    local legs = {"Bip001 L Thigh", "Bip001 R Thigh", "Bip001 Pelvis"}
    hero:Tube {paint = "cloth", sides = 16, between = 1,
        {0, 0.56, 0, 0.30, 0.275, legs}, {0, 0.75, 0, 0.275, 0.26}, {0, 0.985, 0, 0.214, 0.19, "Bip001 Pelvis"}, {0, 1.02, 0, 0.165, 0.135, "Bip001 Spine"}, {0, 1.20, 0, 0.178, 0.138, "Bip001 Spine1"},
        {0, 1.37, 0, 0.186, 0.125}, {0, 1.44, 0, 0.12, 0.10}}
    hero:Tube {paint = "trim", sides = 16, {0, 0.545, 0, 0.303, 0.278, legs}, {0, 0.60, 0, 0.297, 0.273}}
    hero:Tube {paint = "trim", sides = 12, {0, 1.0, 0, 0.172, 0.142, "Bip001 Spine"}, {0, 1.05, 0, 0.170, 0.140}}
    for _, side in ipairs(sides) do
        local name, x = "Bip001 " .. side[1], side[2]
        hero:Tube {paint = "cloth", sides = 8, between = 1, {0.155 * x, 1.46, -0.01, 0, 0, name .. " UpperArm"}, {0.17 * x, 1.42, -0.01, 0.062, 0.066}, {0.19 * x, 1.36, -0.01, 0.076, 0.078},
                   {0.255 * x, 1.16, -0.02, 0.064, 0.066, name .. " Forearm"}, {0.298 * x, 0.99, 0.008, 0.074, 0.072}}
        hero:Tube {paint = "trim", sides = 8, {0.294 * x, 1.01, 0.004, 0.078, 0.076, name .. " Forearm"}, {0.302 * x, 0.97, 0.01, 0.080, 0.078}}
    end
end

-- Darker below and in folds.
local function Cloth(color, shade)
    return function(along, up) return Mix(shade, color, 0.55 + 0.45 * up - 0.18 * math.abs(math.sin(9 * up + 3 * along))) end
end

-- Hats, which hang on a single bone.
local hats = {
    hat = {{straw = function(along, up) return Mix("#A87C34", "#EBCB7C", 0.5 + 0.3 * math.sin(60 * along) + 0.2 * up) end, band = "#B8402C"}, function(hat)
        hat:Tube {paint = "straw", sides = 16, between = 1, {0, 1.70, 0, 0.12, 0.12, "Bip001 Head"}, {0, 1.675, 0, 0.32, 0.32}, {0, 1.69, 0, 0.325, 0.325}, {0, 1.80, 0, 0.175, 0.175},
                  {0, 1.92, 0, 0.03, 0.03}, {0, 1.935, 0, 0}}
        hat:Tube {paint = "band", sides = 16, {0, 1.775, 0, 0.212, 0.212, "Bip001 Head"}, {0, 1.80, 0, 0.182, 0.182}}
    end},
    cap = {{felt = Cloth("#4C8038", "#28481C"), band = "#5A3418", feather = Cloth("#E85038", "#A82818")}, function(cap) -- of felt, with a feather
        cap:Tube {paint = "felt", sides = 16, between = 1, {0, 1.715, 0.01, 0.15, 0.15, "Bip001 Head"}, {0, 1.71, 0.015, 0.21, 0.25}, {0, 1.745, 0.01, 0.20, 0.235}, {0, 1.76, 0, 0.165, 0.165},
                  {0, 1.86, -0.015, 0.135, 0.14}, {0, 1.93, -0.05, 0.06, 0.06}, {0, 1.945, -0.055, 0}}
        cap:Tube {paint = "band", sides = 16, {0, 1.765, 0, 0.174, 0.174, "Bip001 Head"}, {0, 1.795, -0.003, 0.164, 0.164}}
        cap:Tube {paint = "feather", sides = 4, between = 1, {0.165, 1.76, 0.03, 0.005, 0.012, "Bip001 Head"}, {0.19, 1.86, -0.03, 0.006, 0.04}, {0.185, 1.97, -0.12, 0.006, 0.035}, {0.17, 2.03, -0.2, 0}}
    end},
    crown = {{gold = Cloth("#FFD860", "#C08820"), velvet = Cloth("#A82838", "#601420"), ruby = "#E83050", sapphire = "#3870E0"}, function(crown)
        crown:Tube {paint = "velvet", sides = 16, between = 1, {0, 1.74, 0, 0.15, 0.15, "Bip001 Head"}, {0, 1.82, 0, 0.135, 0.135}, {0, 1.87, 0, 0.06, 0.06}, {0, 1.88, 0, 0}}
        crown:Tube {paint = "gold", sides = 16, {0, 1.725, 0, 0.163, 0.163, "Bip001 Head"}, {0, 1.785, 0, 0.168, 0.168}}
        for i = 0, 7 do
            local x, z = math.sin(math.pi * i / 4), math.cos(math.pi * i / 4)
            crown:Tube {paint = "gold", sides = 6, {0.158 * x, 1.77, 0.158 * z, 0.036, 0.036, "Bip001 Head"}, {0.172 * x, 1.865, 0.172 * z, 0.006, 0.006}}
            crown:Tube {paint = "gold", sides = 8, between = 1, {0.173 * x, 1.85, 0.173 * z, 0, 0, "Bip001 Head"}, {0.173 * x, 1.87, 0.173 * z, 0.017, 0.017}, {0.173 * x, 1.89, 0.173 * z, 0}}
            crown:Tube {paint = i % 2 == 0 and "ruby" or "sapphire", sides = 8, between = 1, {0.168 * x, 1.737, 0.168 * z, 0, 0, "Bip001 Head"}, {0.168 * x, 1.755, 0.168 * z, 0.017, 0.017}, {0.168 * x, 1.773, 0.168 * z, 0}}
        end
    end},
    wreath = {{leaves = Cloth("#5C9C3C", "#305C1C"), poppy = Cloth("#F06048", "#C03020"), daisy = Cloth("#FFFAF0", "#D8D0C0"), heart = "#FFC830"}, function(wreath) -- of flowers
        for i = 0, 11 do
            local x, z = math.sin(math.pi * i / 6), math.cos(math.pi * i / 6)
            local nextX, nextZ = math.sin(math.pi * (i + 1) / 6), math.cos(math.pi * (i + 1) / 6)
            wreath:Tube {paint = "leaves", sides = 6, {0.15 * x, 1.735, 0.15 * z, 0.022, 0.022, "Bip001 Head"}, {0.15 * nextX, 1.735, 0.15 * nextZ, 0.022, 0.022}}
            local size = i % 2 == 0 and 0.042 or 0.034
            wreath:Tube {paint = i % 2 == 0 and "poppy" or "daisy", sides = 8, between = 1, {0.15 * x, 1.745, 0.15 * z, 0, 0, "Bip001 Head"}, {0.162 * x, 1.755, 0.162 * z, size, size}, {0.178 * x, 1.763, 0.178 * z, size, size}, {0.18 * x, 1.764, 0.18 * z, 0}}
            wreath:Tube {paint = "heart", sides = 6, between = 1, {0.176 * x, 1.762, 0.176 * z, 0, 0, "Bip001 Head"}, {0.182 * x, 1.765, 0.182 * z, 0.014, 0.014}, {0.19 * x, 1.768, 0.19 * z, 0}}
        end
    end},
}

return function(folder)
    local function Make(name, paints)
        local hero = New(paints)
        hero:Mesh "Body"
        AddBody(hero, true)
        AddFace(hero)
        hero:Mesh "Body_LOD1"
        AddBody(hero, false)
        return hero, folder .. "/actors/role/" .. name .. ".glb"
    end
    local eye, skin = "#20242C", function(_, up) return Mix("#D99A74", "#F2C39C", 0.4 + 0.8 * up) end
    local sword = function(along) return Mix("#C89A5C", "#E8C88C", along) end

    local hero, path = Make("1201001", {eye = eye, skin = skin, sword = sword, tunic = Cloth("#2E8C94", "#175A68"), sleeves = Cloth("#F0E6D0", "#B8A888"), trousers = Cloth("#8C7050", "#5A4630"),
                                        boots = Cloth("#6E4428", "#3C2414"), belt = "#5A3418", scarf = Cloth("#D8482C", "#98281C"), hair = Cloth("#5C3A22", "#2E1C10")})
    AddClips(hero)
    hero:Write(path)

    hero = New {} -- what a test of a scene needs
    AddWalk(hero)
    hero:Write(folder .. "/Resources/TestController/Role/walk.glb")

    hero, path = Make("231000", {eye = eye, skin = skin, sword = sword, tunic = Cloth("#B8863A", "#7C5420"), sleeves = Cloth("#C8D4CC", "#8C9C94"), trousers = Cloth("#54607C", "#303A54"),
                                 boots = Cloth("#4C4440", "#2C2624"), belt = "#3C2C20", scarf = Cloth("#5C8C3C", "#34581C"), hair = Cloth("#2C2830", "#141218")})
    hero:Write(path)

    for name, paints in pairs {redcoat = {cloth = Cloth("#A83228", "#681C1C"), trim = "#E8C060"}, bluecoat = {cloth = Cloth("#3C5C94", "#20345C"), trim = "#D8DCE0"},
                               greencoat = {cloth = Cloth("#5C8440", "#34501F"), trim = "#6E4428"}, nightcoat = {cloth = Cloth("#443C68", "#241E40"), trim = "#B8A0F0"}} do
        local coat = New(paints)
        coat:Mesh "Coat"
        AddCoat(coat)
        coat:Write(folder .. "/actors/clothes/" .. name .. ".glb")
    end
    for name, hat in pairs(hats) do
        local model = Model.New(hat[1])
        model:Bone("Bip001 Head", nil, 0, 1.52, 0)
        model:Mesh "Hat"
        hat[2](model)
        model:Write(folder .. "/actors/clothes/" .. name .. ".glb")
    end
end
