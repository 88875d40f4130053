-- The player's own figure. It goes where he taps, and tells the others where it is.

local hud = require "game.hud"
local net = require "game.net"
local view = require "game.view"
local Figure = require "game.figure"

local hero = {}
local me
local told = {time = 0}

function hero.Enter(name)
    StartRoutine(function()
        me = Figure("1201001", name, 0.6, -3)
        view.Follow(me.transform)
    end)
end

function hero.Leave()
    if not me then return end
    view.Rest()
    me:Leave()
    me = nil
end

function hero.GetFigure() return me end -- none while he is not on the field

function hero.GoTo(point)
    if me then me:RunTo(point.x, point.z) end
end

-- A few times a second while he runs, and once where he stands.
function hero.Update()
    if not me or Engine.Time.time < told.time then return end
    local x, z = me:GetPlace()
    if x == told.x and z == told.z then return end
    if net.Send("move", {x = x, z = z}) then told = {x = x, z = z, time = Engine.Time.time + 0.2} end
end

hud.entered:Add(hero.Enter)
hud.left:Add(hero.Leave)
net.changed:Add(function() told.x = nil end) -- nobody knows yet where he is

return hero
