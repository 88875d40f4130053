-- What the player carries, and what each thing is. A thing can be named in the chat.

local hud = require "game.hud"
local things = require "game.things"
local Screen = require "game.screen"

local bag = Screen "Bag"
local pages, columns, rows = 3, 5, 4
local secondsToRead = 15
local slots = bag:Find("slots", PageViewSimpleDelegate)
local picture = bag:Find("picture", Game.LoadRawImage)
local carried = {1, 2, 2, 3, 10, 10, 5, 4, [22] = 6, [23] = 6, [25] = 7, [31] = 8, [42] = 9} -- a thing's number, by its place

-- The list counts from below, column by column; places are read like a book.
local function GetPlace(index)
    local column, row = math.floor(index / rows), rows - 1 - index % rows
    return (math.floor(column / columns) * rows + row) * columns + column % columns + 1
end

-- Without the bag it goes by itself.
function bag.Look(number)
    bag.seen = {number = number}
    bag:Show {thing = true, name = things.GetName(number), text = things.GetText(number)}
    things.Show(picture, number)
    local seen = bag.seen
    StartRoutine(function()
        Wait(secondsToRead)
        if bag.seen == seen and not bag:Is "open" then bag:Show {thing = false} end
    end)
end

slots.NumberOfCellsDel = function() return pages * columns * rows end
slots.CellRefreshDel = function(index, slot)
    local number = carried[GetPlace(index)]
    things.Show(slot.transform:Find("Thing"):GetComponent(typeof(Game.LoadRawImage)), number)
    local button = slot:GetComponent(typeof(Engine.UI.Button))
    button.onClick:RemoveAllListeners()
    if number then button.onClick:AddListener(function() bag.Look(number) end) end
end

local function Forget() bag:Show {thing = false} end

local paging = bag:Find("slots", ListViewPageScroll2)
paging.JumpToPageEvent = paging.JumpToPageEvent + Forget

function bag.Renew()
    if not bag:Is "open" then return end
    bag:Find("slots", Kestrom.ListView):Reload()
    paging:SetPageCount(pages)
end

function bag.Toggle()
    bag:Show {open = not bag:Is "open", thing = false}
    bag.Renew()
    if bag:Is "open" then paging:JumpToPageImmidate(0) end
end

bag:On("forget", Forget)
bag:On("show", function()
    hud.Write("【" .. things.GetName(bag.seen.number) .. "】")
    Forget()
end)
bag:Listen(hud.hidden, function() bag:Show {open = false, thing = false} end)

return bag
