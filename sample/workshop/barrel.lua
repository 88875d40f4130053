-- A barrel, which may fall over, and a pebble, which may fly.

local Model = require "model"
local Picture = require "picture"
local Color, Mix = Picture.Color, Picture.Mix

-- Boards side by side, also on the lids.
local function Boards(along, up)
    local part = 9 * math.asin(2 * math.max(0, math.min(1, up)) - 1) / math.pi + 0.5
    local board = math.floor(part)
    if part - board < 0.08 then return Color "#5A3C22" end -- the gap to the next one
    return Mix("#8A5E36", "#B07C48", 0.5 + 0.3 * math.sin(7 * board) + 0.2 * math.sin(25 * (part - board) + 9 * along + 5 * board))
end

return function(folder)
    local barrel = Model.New {boards = Boards, iron = "#4A4844"}
    barrel:Mesh "Barrel"
    barrel:Tube {paint = "boards", sides = 16, between = 1,
        {0, 0, 0, 0.27}, {0, 0.22, 0, 0.33}, {0, 0.45, 0, 0.35}, {0, 0.68, 0, 0.33}, {0, 0.9, 0, 0.27}}
    for _, hoop in ipairs {{0.05, 0.295}, {0.25, 0.343}, {0.59, 0.352}, {0.79, 0.31}} do
        local y, size = unpack(hoop)
        barrel:Tube {paint = "iron", sides = 16, {0, y, 0, size}, {0, y + 0.06, 0, size + (y < 0.45 and 0.01 or -0.01)}}
    end
    barrel:Write(folder .. "/models/barrel.glb")

    local pebble = Model.New {stone = "#8C8880"}
    pebble:Mesh "Pebble"
    pebble:Tube {paint = "stone", sides = 6, between = 1, {-0.05, 0, 0, 0}, {-0.02, 0, 0, 0.035, 0.028}, {0.02, 0.005, 0, 0.038, 0.03}, {0.05, 0, 0, 0}}
    pebble:Write(folder .. "/effects/pebble.glb")
end
