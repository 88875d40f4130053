-- Bundles that scripts open themselves, as scenes need it. Each is fetched from the content server once, stays on the device under its hash,
-- and opens together with all that it needs.
-- The server has a list of them all. As phones do with their system, the device keeps two versions: the newest list, and the last one that has
-- proved itself. What cannot be had by the newest opens by the proven one. Files that neither names are deleted.
-- All functions that ask or open wait for the outcome, so they belong in routines. What is open already comes at once.

local json = require "cjson.safe"
local BundleList = require "game.bundlelist"
local loaded = require "game.loaded"
local Step = require "game.step"
local Directory, File = Sys.IO.Directory, Sys.IO.File

local bundles = {}
local address            -- of the content server; none until it was reached once
local newest, proven     -- the lists
local usesProven = false -- whether something has opened by that one since these scripts began
local asked = {}         -- whether the server's list is on the way
local here = {}          -- by file ("name-hash"): true once it is on the device, false on the way
local open = {}          -- by file: the bundle, or false on the way. Of one that has changed there may be two
local chosen = {}        -- by name: the files with which it opens until these scripts end, or false while they come
local users = {}         -- by name: who has opened it
local pauses = {}        -- by file that has come whole: how long it isn't fetched again, and when that ends
local patience = 5       -- seconds that those wait for the server who can do without; none once that was in vain, until something comes
local loads = 0          -- how many files are on the way

local data = Engine.Application.persistentDataPath .. "/"
local unpacked, cache = data .. "AssetCache/", data .. "BundleCache/" -- what the first start takes out of the package, and what has come
local newestPath, provenPath, faultsPath = cache .. "AssetBundle.lua", cache .. "AssetBundle.proven.lua", cache .. "AssetBundle.faults.txt"
local longestList = 8 * 2 ^ 20 -- bytes, enough for 12,000 bundles

-- By this clock a paused game still gets its files.
local function Now() return Engine.Time.unscaledTime end
local function Pause(seconds)
    local ending = Now() + seconds
    Wait(function() return Now() >= ending end)
end

local function ReadFile(path, mostBytes)
    local file = io.open(path, "rb")
    local text = file and file:read(mostBytes) or ""
    if file then file:close() end
    return text
end

-- How many starts in a row have ended badly by the newest list, or below zero by the proven one, before somebody had played for a minute. After
-- three of them the files may be at fault, and the other list is the better one.
local faults = tonumber(ReadFile(faultsPath, "*a")) or 0
local hasPlayed = false -- for that minute
local function NoteFaults(count)
    local file = io.open(faultsPath, "w")
    return file and file:write(count) and file:close()
end

-- Waits for the results of work that may already be under way for others; false if some has failed. Who can do without them soon gives up,
-- or later if what he has is at fault.
local function GetAll(results, work, keys, canGiveUp)
    for _, key in ipairs(keys) do
        if results[key] == nil then
            results[key] = false
            StartRoutine(function()
                local isDone, result = pcall(work, key)
                if not isDone then print_error("[bundles]" .. tostring(result)) end
                results[key] = isDone and result or nil
            end)
        end
    end
    local start = Now()
    for _, key in ipairs(keys) do
        while results[key] == false do
            if canGiveUp and Now() > start + patience * (faults <= -3 and 60 or 1) then
                patience = 0
                return false
            end
            Wait()
        end
        if not results[key] then return false end
    end
    return true
end

local function AreHere(files)
    for _, file in ipairs(files) do
        if not File.Exists(unpacked .. file) and not File.Exists(cache .. file) then return false end
    end
    return true
end

-- Only what passes the check replaces what is there. Gives whether it did, and whether anything has come. A line that trickles is given up for
-- another one, each time after twice as many seconds.
local function Download(file, path, mostBytes, md5, check, seconds)
    seconds = seconds or 10
    local fresh, start, isGood, hasCome = path .. ".new", os.time(), nil, nil
    if not address then return false end
    loads = loads + 1
    local request = UtilClient.Download(address .. "/" .. file, fresh, function(isDone, text)
        isGood, hasCome = isDone, isDone or text == "Exception" -- that is another file, or the disk is full
    end, mostBytes, md5)
    Wait(function() return hasCome ~= nil or os.time() > start + seconds end)
    local trickles = hasCome == nil and request:GetByteDownloads() < 1000 * seconds
    if trickles then
        request:Abort()
        patience = 0
    end
    Wait(function() return hasCome ~= nil end)
    loads = loads - 1
    if trickles then return Download(file, path, mostBytes, md5, check, 2 * seconds) end
    if not isGood then return false, hasCome end
    patience = 5
    isGood = check(fresh)
    if isGood then File.Replace(fresh, path, "") else File.Delete(fresh) end
    return isGood, true
end

local function IsForThisClient(path) -- or for newer ones alone
    local bundle = Wait(Engine.AssetBundle.LoadFromFileAsync(path)).assetBundle
    if bundle then bundle:Unload(true) end
    return bundle and true
end

-- What has come whole is only fetched again if it was of no use. That may last, so the pause before doubles each time, up to 5 minutes.
local function Fetch(file)
    if AreHere {file} then return true end
    local pause = pauses[file] or {seconds = 0.5, ending = 0}
    if Now() < pause.ending then return false end
    Wait(function() return loads < 8 end) -- a slow line brings few at a time, and the device has no handles for thousands
    local name, hash = file:match "^(.+)%-(%x+)$"
    local wanted, size = newest:Find(name)
    if wanted ~= file then return false end -- the server has another one by now
    local isGood, hasCome = Download(name .. "?v=" .. hash, cache .. file, size, hash, IsForThisClient)
    if hasCome then pauses[file] = {seconds = math.min(2 * pause.seconds, 300), ending = Now() + pause.seconds} end
    return isGood
end

-- What neither list names, and what is left of its broken downloads. Others may still be on the way.
local function DeleteOldFiles()
    local isNamed = {}
    for _, list in ipairs {newest, proven} do
        for _, file in list:Each() do isNamed[file] = true end
    end
    for path in Each(Directory.GetFiles(cache, "*", Sys.IO.SearchOption.AllDirectories)) do
        local file, hash = path:sub(#cache + 1):match "^(.+%-(%x+))"
        if file and #hash == 32 and newest.IsSafe(file) and not isNamed[file] and here[file] ~= false then
            here[file] = nil
            pcall(File.Delete, path)
        end
        Step()
    end
end

-- An end in good order is no fault. So this is called when Lua lets go of all objects, and when the phone puts the game to sleep.
function bundles.Leave() NoteFaults(faults) end
bundles.ending = newproxy(true)
getmetatable(bundles.ending).__gc = bundles.Leave

local function TakeList(path)
    local text = ReadFile(path, "*a")
    if text == newest.text then return true end
    local list = BundleList(text)
    if not list or not list:IsSound() then return false end
    usesProven = usesProven or next(chosen) ~= nil -- by the one before, in any case
    newest, faults = list, math.min(faults, 0)
    NoteFaults(faults)
    return true
end

-- Until the server answers, its last list counts, or else that of the package.
newest = BundleList(ReadFile(newestPath, longestList)) or BundleList(StreamingAssets.ReadAllText "AssetBundle/AssetBundle.lua")

-- Earlier clients had one list, by which somebody has played. Its last line told with which files bundles opened until newer ones had come.
local function LoadProven()
    if not File.Exists(faultsPath) then pcall(File.Copy, newestPath, provenPath, true) end
    local text = ReadFile(provenPath, longestList)
    if text == newest.text then return newest end
    local whole, older = text:match "^(.*} }\n)%-%- ({.*)$"
    local list = BundleList(whole or text)
    for name, files in pairs(list and json.decode(older or "{}") or {}) do
        local needs = (table.concat(files, "\n") .. "\n"):gsub("(.-)%-%x+\n", ' "%1",')
        list.rows[name] = ('{ hash = "%s", deps = {%s }, size = 0 },'):format(files[1]:match "%x+$", needs:sub(1, -2))
    end
    return list or newest
end
proven = LoadProven()

local function SetProven()
    File.Copy(newestPath, provenPath .. ".new", true)
    File.Replace(provenPath .. ".new", provenPath, "")
    proven = newest
end

local function AskForList()
    local isGood, text
    UtilClient.RequestGet(ChannelAgent.GetInitUrl(), function(...) isGood, text = ... end)
    Wait(function() return isGood ~= nil end)
    local answer = isGood and json.decode(text)
    if type(answer) == "table" and type(answer.update_url) == "string" then address = answer.update_url end
    local last = newest
    for pause = 0, 1, 0.5 do -- a damaged one comes again
        if not address then return end
        Pause(pause)
        if Download("AssetBundle.lua", newestPath, longestList, nil, TakeList) then break end
    end
    if newest ~= last then StartRoutine(DeleteOldFiles) end
end

-- Asks what there is, but doesn't wait long: the answer may also come later. That of a login page, in the server's place, doesn't count.
function bundles.Refresh() GetAll(asked, AskForList, {"list"}, true) end

-- The files with which a bundle opens: the newest if all are here or come soon, else the proven ones if those are here.
local function Choose(name)
    local older = proven:Gather {name}
    if older and not AreHere(older) then older = nil end
    local files = newest:Gather({name}, older and 1000) -- a forged list may name more than the device can open
    if not files or older and faults >= 3 or not GetAll(here, Fetch, files, older) then
        files, usesProven = older, usesProven or older ~= nil
    end
    if files and not hasPlayed then NoteFaults(usesProven and math.min(faults, 0) - 1 or math.max(faults, 0) + 1) end -- until it ends well
    return files
end

local function OpenFile(file)
    for _, path in ipairs {unpacked .. file, cache .. file} do
        local bundle = File.Exists(path) and Wait(Engine.AssetBundle.LoadFromFileAsync(path)).assetBundle
        if bundle then return bundle end
        pcall(File.Delete, path) -- it is damaged, and comes again; the folder may be one that nobody can write
    end
    here[file] = nil
end

-- Gives the bundle, or false after some tries. It stays open for its users: whoever wants to close it later says who he is.
function bundles.Open(name, user)
    users[name] = users[name] or {}
    users[name][user or bundles] = true
    for pause = 0, 3 do
        if pause > 0 then
            Pause(2 ^ pause / 2)
            bundles.Refresh() -- the server may have other files by now
        end
        if GetAll(chosen, Choose, {name}) then
            local files = chosen[name]
            if GetAll(open, OpenFile, files) then return open[files[1]] end
            chosen[name] = nil -- one of them is damaged
        end
        if not address then
            StartRoutine(bundles.Refresh) -- for the next one who asks
            return false
        end
    end
    print_error("[bundles]" .. name .. " cannot be had")
    return false
end

-- Gives what the bundle has by that name, or nothing after an error. A class picks one of several of equal names.
function bundles.Load(name, asset, ...)
    local bundle = bundles.Open(name)
    local object = bundle and bundle:LoadAsset(asset, ...)
    if object then loaded.Add(name, asset, object) end
    return object
end

-- Open files that nobody's bundle needs.
local function FindIdle()
    local isNeeded, idle = {}, {}
    for name, files in pairs(chosen) do
        for _, file in ipairs(next(users[name]) and files or {}) do isNeeded[file] = true end
    end
    for file, bundle in pairs(open) do
        if bundle and not isNeeded[file] then idle[#idle + 1] = file end
    end
    return idle
end

-- For this user. When nobody needs it any more, it goes with all that was loaded from it, and so does what only it has needed.
function bundles.Close(name, user)
    if users[name] then users[name][user] = nil end
    for _, file in ipairs(FindIdle()) do
        open[file]:Unload(true)
        open[file] = nil
    end
end

function bundles.GetLeaks()
    local names = {}
    for i, file in ipairs(FindIdle()) do names[i] = file:match "^(.+)%-" end
    return names
end

-- Whoever lets the player into the world starts this as a routine just before. The newest list has proved itself when he has played by it for a
-- minute, and all has come by it that the proven one has on the device.
function bundles.Prove()
    local list = newest
    if File.Exists(newestPath) and not File.Exists(provenPath) then SetProven() end -- there is nothing better
    Pause(60)
    faults, hasPlayed = usesProven and math.max(faults, 0) or 0, true
    NoteFaults(faults)
    if usesProven or proven == list then return end
    local names = {}
    for name, file in proven:Each() do
        if list:Find(name) and AreHere {file} then names[#names + 1] = name end
    end
    for _, file in ipairs(list:Gather(names)) do -- one after the other, as somebody plays
        if not GetAll(here, Fetch, {file}) then return end
        Step()
    end
    if newest ~= list then return end
    SetProven()
    DeleteOldFiles()
end

-- All files come again from the content server when they are needed next, or from the package at the next start.
function bundles.DeleteFiles()
    for _, folder in ipairs {"BundleCache", "AssetCache"} do pcall(Directory.Delete, data .. folder, true) end
end

return bundles
