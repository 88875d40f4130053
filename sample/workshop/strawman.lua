-- The straw man on the green, at whom everybody may strike.

local Model = require "model"
local Mix = require("picture").Mix
local Wave, Through = Model.Wave, Model.Through

-- Stalks side by side.
local function Straw(along, up)
    local stalk = math.floor(31 * up)
    return Mix("#A87C2C", "#F0D078", 0.45 + 0.3 * math.sin(5.3 * stalk) + 0.25 * math.sin(23 * along + 3 * stalk))
end

return function(folder)
    local man = Model.New {straw = Straw, wood = "#6E4A2A", rope = "#B89A68", sack = "#C8B088", eye = "#2A2018", coat = function(along, up)
        return Mix("#5C2C24", "#A8503C", 0.6 + 0.4 * up - 0.25 * math.abs(math.sin(14 * along)))
    end}
    man:Bone("Lean", nil, 0, 0, 0) -- from here on his z leads to whoever strikes him
    man:Bone("Post", "Lean", 0, 0, 0)
    man:Bone("Trunk", "Post", 0, 0.55, 0)
    man:Bone("Body", "Trunk", 0, 0.55, 0) -- and from here on where he looks
    man:Bone("Head", "Body", 0, 1.42, 0)
    man:Mesh "Strawman"
    man:Tube {paint = "wood", sides = 6, {0, -0.2, 0, 0.05, 0.05, "Post"}, {0, 0.7, 0, 0.045}}
    man:Tube {paint = "straw", sides = 10, between = 1, {0, 0.52, 0, 0.13, 0.13, "Body"}, {0, 0.6, 0, 0.19, 0.17}, {0, 0.85, 0, 0.2, 0.18}, {0, 1.0, 0, 0.15, 0.14}}
    man:Tube {paint = "coat", sides = 10, between = 1, {0, 0.76, 0, 0.225, 0.205, "Body"}, {0, 1.0, 0, 0.195, 0.175}, {0, 1.26, 0, 0.21, 0.165}, {0, 1.4, 0, 0.1, 0.1}}
    man:Tube {paint = "rope", sides = 10, {0, 0.97, 0, 0.205, 0.185, "Body"}, {0, 1.02, 0, 0.205, 0.185}}
    man:Tube {paint = "wood", sides = 5, {-0.72, 1.25, 0, 0.025, 0.025, "Body"}, {0.72, 1.25, 0, 0.025, 0.025}}
    for _, x in ipairs {-1, 1} do
        man:Tube {paint = "coat", sides = 8, between = 1, {0.12 * x, 1.28, 0, 0.08, 0.09, "Body"}, {0.3 * x, 1.27, 0, 0.075, 0.08}, {0.52 * x, 1.25, 0, 0.085, 0.085}}
        man:Tube {paint = "straw", sides = 7, {0.48 * x, 1.25, 0, 0.05, 0.05, "Body"}, {0.66 * x, 1.25, 0, 0.09, 0.085}}
        man:Tube {paint = "eye", sides = 6, between = 1, {0.055 * x, 1.6, 0.12, 0, 0, "Head"}, {0.055 * x, 1.6, 0.132, 0.02, 0.02}, {0.055 * x, 1.6, 0.142, 0}}
    end
    man:Tube {paint = "sack", sides = 10, between = 1, {0, 1.40, 0, 0.06, 0.06, "Head"}, {0, 1.46, 0, 0.12, 0.12}, {0, 1.58, 0, 0.15, 0.145}, {0, 1.7, 0, 0.11, 0.11}, {0, 1.74, 0, 0}}
    man:Tube {paint = "eye", sides = 4, {-0.06, 1.515, 0.136, 0.006, 0.006, "Head"}, {0, 1.5, 0.143, 0.006, 0.006}, {0.06, 1.515, 0.136, 0.006, 0.006}}
    man:Tube {paint = "straw", sides = 14, {0, 1.665, 0, 0.27, 0.27, "Head"}, {0, 1.69, 0, 0.25, 0.25}}
    man:Tube {paint = "straw", sides = 10, between = 1, {0, 1.68, 0, 0.155, 0.155, "Head"}, {0, 1.78, 0, 0.12, 0.12}, {0, 1.86, 0, 0}}

    man:Clip("stand", 4, function(t, turn)
        turn("Trunk", Wave(t), 0, 0.7 * Wave(t + 0.3))
        turn("Head", 0, 0, 1.5 * Wave(t))
    end)
    man:Clip("sway", 1.1, function(t, turn)
        local swing = math.sin(2 * math.pi * 2.2 * t) * (1 - t) ^ 1.5
        turn("Trunk", -24 * swing, 6 * swing, 0)
        turn("Head", -20 * math.sin(2 * math.pi * (2.2 * t - 0.12)) * (1 - t) ^ 1.5, 0, 0)
    end)
    man:Clip("fall", 3.2, function(t, turn) -- and gets up again
        local down = Through(t, {0, 0}, {0.14, 1}, {0.17, 0.93}, {0.2, 1}, {0.72, 1}, {0.92, -0.06}, {1, 0})
        turn("Post", -84 * down, 0, 0)
        turn("Head", -10 * Through(t, {0, 0}, {0.14, -1}, {0.2, 1}, {0.3, 0}, {1, 0}), 0, 0)
    end)
    man:Write(folder .. "/actors/monster/strawman.glb")
end
