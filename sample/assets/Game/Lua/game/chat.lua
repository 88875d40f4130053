-- What all say, in a list of any length. Words may hold faces, "[smile]", and things, "【sword】", which can be touched.

local net = require "game.net"
local bag = require "game.bag"
local things = require "game.things"
local Screen = require "game.screen"

local chat = {}
local mostLines, dropped = 2000, 200
local EmojiText = EmojiTextSpace.EmojiText
local screen = Screen "Hud"
local list = screen:Find("lines", ListViewSimpleDelegate)
local scroller = screen:Find("lines", TarvelUI.TarvelScroller.TarvelScroller)
local lines, length = {}, 0 -- each with its markup and height

EmojiText.BuildEmojiLookUp(Engine.Resources.Load("ui/emoji/table", typeof(Engine.TextAsset)).text)
list.CellPrefab = Engine.Resources.Load("ui/ChatLine"):GetComponent(typeof(ListViewCell))
local ruler = list:CreateCell():GetComponentInChildren(typeof(EmojiText)) -- no list shows it

-- Players must not write markup: nobody may forge links or giant letters.
local function Mark(text)
    return (text:gsub("<", "＜"):gsub("【(.-)】", function(name)
        local number = things.Find(name)
        return number and ("<color=#8CD0FF><button><%d>【%s】</button></color>"):format(number, things.GetName(number))
    end))
end

local function IsAtEnd() return scroller.ScrollPosition >= length - scroller.ScrollRectSize - 20 end

-- The oldest ones. Gives how long they were.
local function Drop()
    local before = length
    for i = 1, dropped do length = length - lines[i].height - scroller.spacing end
    for i = 1, #lines do lines[i] = lines[i + dropped] end
    return before - length
end

-- Whoever reads further up stays there.
local function Add(markup)
    local wasAtEnd = IsAtEnd()
    ruler.text = markup
    lines[#lines + 1] = {markup = markup, height = ruler.preferredHeight}
    length = length + lines[#lines].height + scroller.spacing
    local gone = #lines > mostLines and Drop() or 0
    if wasAtEnd then return scroller:ReloadData(1) end
    scroller:RefreshAndReloadActiveCellViews(false, -1)
    if gone > 0 then scroller.ScrollPosition = scroller.ScrollPosition - gone end
end

local function Fill(cell, index)
    local text, line = cell:GetComponentInChildren(typeof(EmojiText)), lines[index + 1]
    text:Clear()
    text.text = line.markup
    for number in line.markup:gmatch "<button><(%d+)>" do
        text:AddClickListener(function() bag.Look(tonumber(number)) end, tonumber(number))
    end
end

list.NumberOfCellsDel = function() return #lines end
list.CellSizeDel = function(index) return lines[index + 1].height end
list.CellRefreshDel = Fill

net.on.say:Add(function(message) Add("<color=#FFE3A8>" .. Mark(message.name) .. "</color>: " .. Mark(message.text)) end)

return chat
