-- The geese of the village. White ones, grey ones and young ones have the same bones, so they share the clips of the white one.

local Model = require "model"
local Mix = require("picture").Mix
local Wave, Through = Model.Wave, Model.Through

local sides = {{"Left", -1}, {"Right", 1}}

local function New(paints)
    local model = Model.New(paints)
    model:Bone("Body", nil, 0, 0.40, -0.04)
    model:Bone("Tail", "Body", 0, 0.46, -0.30)
    model:Bone("Neck", "Body", 0, 0.46, 0.20)
    model:Bone("Throat", "Neck", 0, 0.66, 0.30)
    model:Bone("Head", "Throat", 0, 0.86, 0.30)
    for _, side in ipairs(sides) do
        local name, x = unpack(side)
        model:Bone(name .. " Wing", "Body", 0.13 * x, 0.50, 0.10)
        model:Bone(name .. " Tip", name .. " Wing", 0.18 * x, 0.48, -0.14)
        model:Bone(name .. " Leg", "Body", 0.09 * x, 0.28, -0.02)
        model:Bone(name .. " Foot", name .. " Leg", 0.09 * x, 0.03, -0.02)
    end
    return model
end

local function AddLegs(model)
    for _, side in ipairs(sides) do
        local name, x = unpack(side)
        model:Tube {paint = "beak", sides = 6,
            {0.09 * x, 0.02, -0.02, 0.014, 0.014, name .. " Foot"}, {0.09 * x, 0.28, -0.02, 0.022, 0.022, name .. " Leg"}}
        model:Tube {paint = "beak", sides = 4,
            {0.09 * x, 0.012, -0.05, 0.008, 0.008, name .. " Foot"}, {0.09 * x, 0.012, 0.01, 0.025}, {0.09 * x, 0.008, 0.10, 0.06, 0.004}}
    end
end

-- The beak ends there, and the eyes are so far from the middle.
local function AddFace(model, size, y, z, eyes)
    model:Tube {paint = "beak", between = 1, {0, y + 0.03 * size, z - 0.14 * size, 0.034 * size, 0.034 * size, "Head"},
                {0, y + 0.015 * size, z - 0.08 * size, 0.027 * size, 0.022 * size}, {0, y, z - 0.015 * size, 0.02 * size, 0.01 * size}, {0, y, z, 0}}
    for _, side in ipairs(sides) do
        local x, eyeY, eyeZ = side[2], y + 0.052 * size, z - 0.175 * size
        model:Tube {paint = "eye", sides = 6, between = 1, {(eyes - 0.01 * size) * x, eyeY, eyeZ, 0, 0, "Head"}, {eyes * x, eyeY, eyeZ, 0.012 * size},
                    {(eyes + 0.006 * size) * x, eyeY, eyeZ, 0}}
    end
end

local function MakeGrown(paints)
    local goose = New(paints)
    goose:Mesh "Goose"
    goose:Tube {paint = "plumage", sides = 12, between = 1,
        {0, 0.54, -0.54, 0, 0, "Tail"}, {0, 0.515, -0.45, 0.07, 0.022}, {0, 0.46, -0.33, 0.13, 0.09, "Body"}, {0, 0.40, -0.14, 0.185, 0.165},
        {0, 0.39, 0.05, 0.18, 0.175}, {0, 0.44, 0.19, 0.125, 0.135, "Neck"}, {0, 0.56, 0.275, 0.068, 0.072}, {0, 0.69, 0.30, 0.046, 0.048, "Throat"},
        {0, 0.82, 0.30, 0.042, 0.042}, {0, 0.90, 0.33, 0.053, 0.053, "Head"}, {0, 0.925, 0.40, 0.05, 0.048}, {0, 0.91, 0.455, 0.032, 0.03},
        {0, 0.90, 0.475, 0, 0}}
    AddFace(goose, 1, 0.885, 0.575, 0.047)
    for _, side in ipairs(sides) do
        local name, x = unpack(side)
        goose:Tube {paint = "wing", sides = 8, between = 1,
            {0.12 * x, 0.46, 0.15, 0, 0, name .. " Wing"}, {0.165 * x, 0.47, 0.08, 0.03, 0.095}, {0.19 * x, 0.455, -0.10, 0.03, 0.12, name .. " Tip"},
            {0.155 * x, 0.475, -0.30, 0.022, 0.075}, {0.08 * x, 0.52, -0.50, 0, 0}}
    end
    AddLegs(goose)
    return goose
end

-- As large as a grown one: the scene makes it small.
local function MakeYoung(paints)
    local gosling = New(paints)
    gosling:Mesh "Gosling"
    gosling:Tube {paint = "plumage", sides = 12, between = 1,
        {0, 0.52, -0.40, 0, 0, "Tail"}, {0, 0.47, -0.32, 0.10, 0.08}, {0, 0.40, -0.16, 0.20, 0.18, "Body"}, {0, 0.39, 0.02, 0.22, 0.21},
        {0, 0.47, 0.16, 0.17, 0.17, "Neck"}, {0, 0.62, 0.25, 0.10, 0.11, "Throat"}, {0, 0.80, 0.28, 0.08, 0.08, "Head"}}
    gosling:Tube {paint = "plumage", sides = 12, between = 1,
        {0, 0.84, 0.13, 0, 0, "Head"}, {0, 0.85, 0.18, 0.10, 0.09}, {0, 0.86, 0.30, 0.145, 0.14}, {0, 0.845, 0.42, 0.10, 0.095}, {0, 0.84, 0.47, 0}}
    AddFace(gosling, 1.5, 0.81, 0.60, 0.132)
    for _, side in ipairs(sides) do
        local name, x = unpack(side)
        gosling:Tube {paint = "wing", sides = 6, between = 1,
            {0.19 * x, 0.46, 0.10, 0, 0, name .. " Wing"}, {0.225 * x, 0.45, 0.02, 0.03, 0.08}, {0.20 * x, 0.48, -0.20, 0, 0, name .. " Tip"}}
    end
    AddLegs(gosling)
    return gosling
end

local function AddClips(goose)
    local function TurnBoth(turn, part, x, y, z) -- the left one as in a mirror
        turn("Right " .. part, x, y, z)
        turn("Left " .. part, x, -y, -z)
    end

    goose:Clip("stand", 4, function(t, turn, move) -- looks about
        local look = Through(t, {0, 0}, {0.12, -40}, {0.35, -40}, {0.5, 25}, {0.75, 30}, {0.9, 0}, {1, 0})
        move("Body", 0, 0.004 * Wave(2 * t), 0)
        turn("Neck", 3 * Wave(t), 0, 0)
        turn("Throat", 0, 0.4 * look, 0)
        turn("Head", 3 * Wave(2 * t), 0.6 * look, 0)
        turn("Tail", 0, Through(t, {0, 0}, {0.8, 0}, {0.83, 18}, {0.86, -18}, {0.89, 14}, {0.92, -8}, {0.95, 0}, {1, 0}), 0)
    end)
    goose:Clip("walk", 0.8, function(t, turn, move) -- 0.55 units a round
        local swing = 28 * Wave(t)
        move("Body", 0.015 * Wave(t + 0.25), -0.012 + 0.012 * Wave(2 * t + 0.25), 0)
        turn("Body", 2, 5 * Wave(t), 7 * Wave(t + 0.25))
        turn("Neck", 6 + 6 * Wave(2 * t), -4 * Wave(t), 0)
        turn("Throat", -4, 0, 0)
        turn("Head", -4 - 6 * Wave(2 * t), -2 * Wave(t), -5 * Wave(t + 0.25))
        turn("Tail", 0, -10 * Wave(t), 0)
        turn("Right Leg", -swing, 0, 0)
        turn("Left Leg", swing, 0, 0)
        turn("Right Foot", 0.6 * swing + 15 * math.max(0, Wave(t + 0.25)), 0, 0)
        turn("Left Foot", -0.6 * swing + 15 * math.max(0, Wave(t + 0.75)), 0, 0)
    end)
    goose:Clip("peck", 2.4, function(t, turn, move) -- grazes, and looks up now and then
        local down = Through(t, {0, 0}, {0.18, 1}, {0.24, 0.86}, {0.3, 1}, {0.38, 0.84}, {0.44, 1}, {0.52, 0.86}, {0.58, 1}, {0.78, 0}, {1, 0})
        move("Body", 0, -0.01 * down, 0)
        turn("Body", 12 * down, 0, 0)
        turn("Neck", 74 * down, 0, 0)
        turn("Throat", 22 * down, 12 * down * Wave(t), 0)
        turn("Head", -30 * down, 0, 0)
        TurnBoth(turn, "Leg", -12 * down, 0, 0)
    end)
    goose:Clip("rest", 5, function(t, turn, move) -- on the ground, the neck drawn in
        move("Body", 0, -0.225 + 0.005 * Wave(2 * t), 0)
        turn("Neck", -38, 0, 0)
        turn("Throat", 40 + 2 * Wave(2 * t), 0, 0)
        turn("Head", 4, 20 * Wave(t), 0)
        turn("Tail", -6, 0, 0)
        for _, side in ipairs(sides) do move(side[1] .. " Leg", 0, 0.215, 0) end
    end)
    goose:Clip("flap", 0.4, function(t, turn, move) -- off and away
        local beat = 50 * Wave(t)
        move("Body", 0, -0.02 * Wave(t), 0)
        turn("Body", -12, 0, 0)
        turn("Neck", 30 + 4 * Wave(t + 0.5), 0, 0)
        turn("Throat", 8, 0, 0)
        turn("Head", -20, 0, 0)
        TurnBoth(turn, "Wing", 10 + beat, -78, 80)
        TurnBoth(turn, "Tip", 30 * Wave(t - 0.15), 0, 0)
        turn("Right Leg", 40 + 30 * Wave(t), 0, 0)
        turn("Left Leg", 40 - 30 * Wave(t), 0, 0)
    end)
end

-- Feathers lie over each other: each row is darker where the next one begins.
local function Rows(from, to)
    return function(along, up) return Mix(from, to, (7 * along + 0.6 * math.abs(up - 0.5)) % 1 * (0.35 + 0.65 * along)) end
end

return function(folder)
    local function Write(model, name) model:Write(folder .. "/actors/monster/" .. name .. ".glb") end
    local beak, eye = "#E88A24", "#1C1814"

    local white = MakeGrown {beak = beak, eye = eye, wing = Rows("#FBF8F0", "#CFC8B8"),
                             plumage = function(along, up) return Mix("#DCD3C0", "#FBF8F0", 3 * up) end}
    AddClips(white)
    Write(white, "goose")

    Write(MakeGrown {beak = beak, eye = eye, wing = Rows("#8A7E70", "#463E36"), plumage = function(along, up)
        if along < 0.34 and up < 0.45 or along < 0.07 then return Mix("#F4EEE2", "#B8AC9C", 2 * up) end -- below and behind it is white
        return Mix("#B4A898", "#6C6156", along < 0.6 and 1.2 * up or 0.9)
    end}, "greygoose")

    Write(MakeYoung {beak = "#B0703C", eye = eye, wing = "#B89A3C", plumage = function(along, up)
        return Mix("#F6DE78", "#A88A38", 4 * up - 2.9)
    end}, "gosling")
end
