-- What the player carries, and what each thing is. A thing can be named in the chat.

local hud = require "game.hud"
local texts = require "game.texts"
local things = require "game.things"
local Screen = require "game.screen"

local bag = {}
local pages, places = 3, 60
local screen = Screen "Bag"
local slots = screen:Find("slots", PageViewSimpleDelegate)
local picture = screen:Find("picture", Game.LoadRawImage)
local carried = {1, 2, 2, 3, 10, 10, 5, 4, [22] = 6, [23] = 6, [25] = 7, [31] = 8, [42] = 9} -- a thing's number, by its place
local seen

function bag.Look(number)
    seen = number
    screen:Show {thing = true, name = things.GetName(number), text = things.GetText(number)}
    things.Show(picture, number)
end

slots.NumberOfCellsDel = function() return places end
slots.CellRefreshDel = function(index, slot)
    local number = carried[index + 1]
    things.Show(slot.transform:Find("Thing"):GetComponent(typeof(Game.LoadRawImage)), number)
    local button = slot:GetComponent(typeof(Engine.UI.Button))
    button.onClick:RemoveAllListeners()
    if number then button.onClick:AddListener(function() bag.Look(number) end) end
end

function bag.Toggle()
    local isOpen = not screen:Is "open"
    screen:Show(texts.Get "bag")
    screen:Show {open = isOpen, thing = false}
    if not isOpen then return end
    local list = screen:Find("slots", Kestrom.ListView)
    list:Reload()
    list:JumpToIndex(0)
    screen:Find("slots", ListViewPageScroll2):SetPageCount(pages)
end

screen:On("forget", function() screen:Show {thing = false} end)
screen:On("show", function()
    hud.Write("【" .. things.GetName(seen) .. "】")
    screen:Show {thing = false}
end)
hud.left:Add(function() screen:Show {open = false, thing = false} end)

return bag
