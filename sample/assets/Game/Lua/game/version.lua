-- The version of the game: a list of scripts, signed by the author, which also names the lists of the content that fits them. A game plays one from its
-- start to its end. Each start begins with the package's scripts, which no update can break: they fetch the newest version, and the game starts anew with
-- the one that the client finds best (`GameVersion`).

local BundleList = require "game.bundlelist"
local files = require "game.files"
local Pause = require "game.pause"

-- What belongs to the version with these scripts; nothing if its lists of content aren't here.
local function Open(scripts)
    local content = GameVersion.GetContent(scripts)
    return content ~= "" and BundleList(scripts, content) or nil
end

local version = {
    played = Open(GameVersion.GetPlayed()),
    isSettled = false, -- whether this is the one that players get to see
    progress = 0,      -- how much of the next one has come, from 0 to 1
}

-- Deletes what neither this version names nor those that may be played again.
local function KeepOnly(list)
    local lists = {list}
    for scripts in Each(GameVersion.GetKept()) do lists[#lists + 1] = Open(scripts) end
    files.Keep(lists)
end

-- Gives whether all is here that this version needs at its start: scripts, lists, and its form of all that the device has. The rest comes when somebody
-- asks for it.
local function Fetch(scripts)
    local list = Open(scripts) or files.Fetch(BundleList(scripts):Gather {"AssetBundle.lua", "AssetBundle"}) and Open(scripts)
    if not list then return false end
    local names, isHere = {}, files.GetNames()
    KeepOnly(list) -- now, as some versions never come as a whole
    for name in list:Each() do
        if isHere[name] or name:find "^LuaAssetBundle/" then names[#names + 1] = name end
    end
    return files.Fetch(list:Gather(names), function(progress) version.progress = progress end)
end

-- Gives whether it is here; false also without a line.
local function FetchNewest()
    local scripts = files.Read "LuaAssetBundle/LuaAssetBundle.lua"
    if not scripts then return false end
    if not GameVersion.IsWanted(scripts) then return true end
    local isHere = Fetch(scripts)
    if isHere then GameVersion.Take(scripts) end
    return isHere
end

local function StartAnew()
    GameRoot.Instance:Restart()
    Wait(function() end)
end

-- Whoever came into the world last time doesn't wait long for a slow line: the rest comes while he plays (`Prove`).
local function Choose()
    local ending = Engine.Time.unscaledTime + GameVersion.BeginToWait()
    local isOver = false
    StartRoutine(function()
        local isDone, message = pcall(FetchNewest)
        if not isDone then print_error("[version]" .. message) end
        isOver = true
    end)
    Wait(function() return isOver or Engine.Time.unscaledTime > ending end)
    if GameVersion.Choose(isOver) then StartAnew() end
end

-- A routine, before all else at the start.
function version.Begin()
    if not GameVersion.IsChosen() then Choose() end
    version.isSettled = true
end

-- The player is in the world. While he plays, the next version comes, however often the line breaks.
function version.Prove()
    GameVersion.EnterWorld()
    StartRoutine(function()
        local minutes = 1
        while not FetchNewest() do
            Pause(60 * minutes)
            minutes = minutes + 1
        end
    end)
end

-- The world lacks something that cannot be had. Comes back only if no other version may have it.
function version.TryAnother()
    if GameVersion.GiveWay(FetchNewest()) then StartAnew() end
end

function version.Has(names) return files.HasAll(version.played:Gather(names)) end
function version.Fetch(names) return files.Fetch(version.played:Gather(names)) end

return version
