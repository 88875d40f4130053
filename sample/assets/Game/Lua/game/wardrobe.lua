-- Where the player dresses his hero. In the list glows what he wears, and what he lacks is grey. The chosen piece turns in a preview.

local bundles = require "game.bundles"
local clothes = require "game.clothes"
local hero = require "game.hero"
local hud = require "game.hud"
local Screen = require "game.screen"

local wardrobe = Screen "Wardrobe"
wardrobe.chosen = wardrobe.chosen or clothes.list[1]

local list, scroller = wardrobe:Find("list", ListViewSimpleDelegate), wardrobe:Find("list", TarvelUI.TarvelScroller.TarvelScroller)

local function Wears(piece)
    local me = hero.GetFigure()
    for _, name in ipairs(me and me.worn or {}) do
        if name == piece.name then return true end
    end
    return false
end

function wardrobe.Renew()
    local piece = wardrobe.chosen
    scroller:RefreshActiveCellViews()
    local act = not piece.isOwned and "lacks" or Wears(piece) and "takeOff" or "putOn"
    wardrobe:Show {name = clothes.GetName(piece), owned = piece.isOwned, wear = I18N.GetString("wardrobe." .. act)}
end

local function Clear()
    if wardrobe.model then Engine.Object.Destroy(wardrobe.model) end
    wardrobe.model = nil
end

local function Choose(piece)
    wardrobe.chosen = piece
    wardrobe.Renew()
    StartRoutine(function()
        local template = bundles.Load("actors_clothes", piece.name .. ".prefab")
        if wardrobe.chosen ~= piece or not wardrobe:Is "open" then return end -- the player was faster
        Clear()
        local model = Engine.Object.Instantiate(template)
        wardrobe.model = model
        wardrobe:Find("preview", UI3DDisplay):Display(model, wardrobe:Find(piece.kind, Engine.Camera))
        model.transform:DOLocalRotate(Vector3.New(0, 360, 0), 8, Tweening.RotateMode.FastBeyond360):SetEase(Tweening.Ease.Linear):SetLoops(-1)
    end)
end

list.CellPrefab = Engine.Resources.Load("ui/Piece"):GetComponent(typeof(ListViewCell))
list.NumberOfCellsDel = function() return #clothes.list end
list.CellRefreshDel = function(cell, index)
    local piece, values = clothes.list[index + 1], cell:GetComponent(typeof(UIVariableTable))
    values:FindVariable("name"):SetValue(clothes.GetName(piece))
    values:FindVariable("picture"):SetAsset("ui_clothes", piece.name)
    values:FindVariable("owned"):SetValue(piece.isOwned)
    values:FindVariable("worn"):SetValue(Wears(piece))
    values:FindVariable("chosen"):SetValue(piece == wardrobe.chosen)
    local button = cell:GetComponent(typeof(Engine.UI.Button))
    button.onClick:RemoveAllListeners()
    button.onClick:AddListener(function() Choose(piece) end)
end

function wardrobe.Close()
    wardrobe:Show {open = false}
    Clear()
end

function wardrobe.Toggle()
    if wardrobe:Is "open" or not hero.GetFigure() then return wardrobe.Close() end
    wardrobe:Show {open = true}
    if not wardrobe.isFilled then scroller:ReloadData(0) end -- once: rows that change places show their old pictures for a moment
    wardrobe.isFilled = true
    Choose(wardrobe.chosen)
end

wardrobe:On("wear", function()
    local me = hero.GetFigure()
    if me then hero.Wear(clothes.Change(me.worn, wardrobe.chosen)) end
end)
wardrobe:Listen(hero.changed, function(me)
    if me then wardrobe.Renew() else wardrobe.Close() end
end)
wardrobe:Listen(hud.hidden, wardrobe.Close)

return wardrobe
