-- The version of the game: a list of scripts, signed by the author, which also names the lists of the content that fits them. From its start to its
-- end a game plays one. A newer one comes beside it, and when it is here as a whole, the next start plays it. The client chooses (`GameVersion`): if
-- a version fails three times, the one before comes back.

local BundleList = require "game.bundlelist"
local files = require "game.files"
local Pause = require "game.pause"

local text = GameVersion.GetPlayed()
local version = {played = BundleList(text)}
local next -- the newer one that comes, or has come
local isAsking, isNextHere

-- What neither the played version nor the former or next one names.
local function DeleteOthers()
    local isWanted = {}
    for _, list in ipairs {version.played, BundleList(GameVersion.GetFormer()), next} do
        for _, file in list:Each() do isWanted[file] = true end
    end
    files.Keep(isWanted)
end

-- The content server's version, if the client wants it, and its list of scripts.
local function FindNext()
    local last
    for _ = 1, 3 do
        local scripts = files.Read "LuaAssetBundle/LuaAssetBundle.lua"
        if not scripts or scripts == last or text:sub(1, #scripts) == scripts then return end
        last = scripts -- else it was damaged on the way
        if GameVersion.IsWanted(scripts) then
            local lists = BundleList(scripts):Gather {"AssetBundle.lua", "AssetBundle"}
            if not files.Fetch(lists) then return end
            return BundleList(scripts .. Sys.IO.File.ReadAllText(files.Find(lists[1]))), scripts
        end
    end
end

-- Its scripts and lists, and all that the device has, in its new form. The rest comes when somebody asks for it.
local function FetchNext()
    local list, scripts = FindNext()
    if not list then return end
    next = list
    DeleteOthers()
    local names = {"AssetBundle.lua", "AssetBundle"}
    for name in next:Each() do
        local file = version.played:Find(name)
        if name:find "^LuaAssetBundle/" or file and files.Find(file) then names[#names + 1] = name end
    end
    isNextHere = files.Fetch(next:Gather(names)) and GameVersion.Take(scripts)
end

function version.Has(names) return files.HasAll(version.played:Gather(names)) end
function version.Fetch(names) return files.Fetch(version.played:Gather(names)) end

-- Only so many until there is a world, as servers may disagree.
local restartsKey, mostRestarts = "restartsForVersions", 2
local function Restart(number)
    UtilClient.CacheData(restartsKey, number)
    GameRoot.Instance:Restart()
    Wait(function() end)
end

-- Before anybody plays: a newer version that comes within 8 seconds is played at once. Who lacks one of these bundles, which the world needs, waits as
-- long as anything comes.
function version.Refresh(names)
    local longest = version.Has(names) and 8 or math.huge
    local ending = Engine.Time.unscaledTime + longest
    if not isAsking then
        isAsking = true
        StartRoutine(function()
            local isDone, message = pcall(FetchNext)
            if not isDone then print_error("[version]" .. message) end
            isAsking = false
        end)
    end
    Wait(function() return not isAsking or Engine.Time.unscaledTime > ending end)
    local restarts = UtilClient.GetCacheData(restartsKey) or 0
    if isNextHere and restarts < mostRestarts then Restart(restarts + 1) end
end

-- Whether the last version can come back: all is here that it has needed for the world.
local worldKey, world = "worldOfVersion", {}
local function HasFormer()
    local former, known = BundleList(GameVersion.GetFormer()), {}
    for name in Engine.PlayerPrefs.GetString(worldKey, ""):gmatch "[^\n]+" do
        if former:Find(name) then known[#known + 1] = name end
    end
    return #known > 0 and files.HasAll(former:Gather(known))
end

-- Gives whether all is here that these bundles need. From then on it is the version's fault if no world comes. If something cannot be had, the last
-- version comes back: until there is a line, or for good if this one has no such bundle.
function version.FetchWorld(names)
    world = names
    local wanted = version.played:Gather(names)
    if not wanted then print_warning("[version]this one lacks some of " .. table.concat(names, ", ")) end
    local isHere = files.Fetch(wanted)
    if isHere or not wanted then GameVersion.ExpectWorld() end
    if isHere then return true end
    if HasFormer() then
        GameVersion.GoBack(not wanted)
        Restart(mostRestarts)
    end
    GameVersion.Forgive() -- some only end the game because it loads for long
    return false
end

-- A routine, from when he is in the world: when he has played for a minute, the version has proved itself.
function version.Prove()
    GameVersion.EnterWorld()
    UtilClient.CacheData(restartsKey, 0)
    if GameVersion.GetFormer() ~= "" then
        Pause(60)
        GameVersion.Prove()
        DeleteOthers()
    end
    Engine.PlayerPrefs.SetString(worldKey, table.concat(world, "\n"))
    Engine.PlayerPrefs.Save()
end

return version
