-- What all say, in a list of any length. Words may hold faces, "[smile]", and things, "【sword】", which can be touched.

local net = require "game.net"
local bag = require "game.bag"
local hud = require "game.hud"
local layout = require "game.layout"
local Plain = require "game.plain"
local things = require "game.things"
local Screen = require "game.screen"

local chat = Screen "Hud"
chat.lines = chat.lines or {} -- each with its markup and height
chat.length = chat.length or 0
chat.shown = chat.shown or -math.huge -- when there was last something to read
chat.read = chat.read or {}           -- how far up, and since when
local mostLines, dropped = 2000, 200
local stay, longest = 10, 30 -- seconds that lines are seen, and that one reads without moving them
local EmojiText = EmojiTextSpace.EmojiText
local list = chat:Find("lines", ListViewSimpleDelegate)
local scroller = chat:Find("lines", TarvelUI.TarvelScroller.TarvelScroller)
local lines = chat.lines

EmojiText.BuildEmojiLookUp(Engine.Resources.Load("ui/emoji/table", typeof(Engine.TextAsset)).text)
list.CellPrefab = Engine.Resources.Load("ui/ChatLine"):GetComponent(typeof(ListViewCell))

-- Nobody sees it. It lies on the list's screen, as letters have other widths on smaller ones, and a text may need a row more.
local function MakeRuler()
    local cell = list:CreateCell()
    cell.sceneObject:SetActive(false)
    cell.transform:SetParent(list.transform, false)
    return cell:GetComponentInChildren(typeof(EmojiText), true)
end
chat.ruler = chat.ruler or MakeRuler()

local function Measure(line)
    chat.ruler.text = line.markup
    line.height = chat.ruler.preferredHeight
    chat.length = chat.length + line.height + scroller.spacing
end

-- Players must not write markup: nobody may forge links or giant letters.
local function Mark(text)
    return things.Replace(Plain(text):gsub("<", "＜"), function(number)
        return ("<color=#8CD0FF><button><%d>【%s】</button></color>"):format(number, things.GetName(number))
    end)
end

-- What the server's own people say it names as `text/*.po` do.
local function Translate(text) return text:find "^guest%.%a+$" and I18N.GetString(text) or text end

-- Before anybody sees the lines their list sleeps, and has no place yet.
local function IsAtEnd() return not chat:Is "recent" or scroller.ScrollPosition >= chat.length - scroller.ScrollRectSize - 20 end

-- The oldest ones. Gives how long they were.
local function Drop()
    local before = chat.length
    for i = 1, dropped do chat.length = chat.length - lines[i].height - scroller.spacing end
    for i = 1, #lines do lines[i] = lines[i + dropped] end
    return before - chat.length
end

-- Whoever reads further up stays there, until he says something himself or has gone on with other things.
local function Add(markup, isOwn)
    local wasAtEnd = isOwn or IsAtEnd()
    lines[#lines + 1] = {markup = markup}
    Measure(lines[#lines])
    chat.shown = Engine.Time.time
    local gone = #lines > mostLines and Drop() or 0
    if wasAtEnd then return scroller:ReloadData(1) end
    scroller:RefreshAndReloadActiveCellViews(false, -1)
    if gone > 0 then scroller.ScrollPosition = scroller.ScrollPosition - gone end
end

local function Fill(cell, index)
    local text, line = cell:GetComponentInChildren(typeof(EmojiText), true), lines[index + 1] -- others speak while the screen is hidden, too
    text:Clear()
    text.text = line.markup
    for number in line.markup:gmatch "<button><(%d+)>" do
        text:AddClickListener(function() bag.Look(tonumber(number)) end, tonumber(number))
    end
end

list.NumberOfCellsDel = function() return #lines end
list.CellSizeDel = function(index) return lines[index + 1].height end
list.CellRefreshDel = Fill

local function ReturnToEnd()
    local position, now = scroller.ScrollPosition, Engine.Time.time
    if position ~= chat.read.position then chat.read = {position = position, since = now} end
    if now > chat.read.since + longest and not IsAtEnd() then scroller:ReloadData(1) end
end

-- The list has the new scale one frame after the screen.
local function FollowScreen()
    local last = chat.scale
    chat.scale = layout.ToUnits(1)
    if chat.scale ~= last then chat.isResized = true return end
    if not chat.isResized then return end
    local wasAtEnd = IsAtEnd()
    chat.isResized, chat.length = false, 0
    for _, line in ipairs(lines) do Measure(line) end
    if wasAtEnd then scroller:ReloadData(1) else chat.Renew() end
end

-- Behind the words is a panel only while the player writes or reads further up. Else they soon go.
function chat.Update()
    FollowScreen()
    local writes = hud.IsWriting()
    if not writes then
        hud.HideFaces()
        ReturnToEnd()
    end
    local talks = writes or not IsAtEnd()
    if talks then chat.shown = Engine.Time.time end
    local isRecent = Engine.Time.time < chat.shown + stay
    if talks ~= chat:Is "talks" or isRecent ~= chat:Is "recent" then chat:Show {talks = talks, recent = isRecent} end
end

function chat.Renew() scroller:RefreshAndReloadActiveCellViews(false, -1) end

chat:Listen(net.on.say, function(message) Add("<color=#FFE3A8>" .. Mark(message.name) .. "</color>: " .. Mark(Translate(message.text)), message.name == hud.player) end)

return chat
