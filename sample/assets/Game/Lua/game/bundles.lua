-- Bundles that scripts open themselves, as scenes need it. Each is fetched from the content server once, stays on the device under its hash,
-- and opens together with all that it needs. All functions that ask or open wait for the outcome, so they belong in routines.

local json = require "cjson"
local loaded = require "game.loaded"
local Directory, File = Sys.IO.Directory, Sys.IO.File

local bundles = {}
local address    -- of the content server; none until it was reached once
local infos = {} -- what lies there, by name: hash, and the names of what it needs
local open = {}  -- by these infos; false on the way. Of a bundle that has changed on the server there may be two
local users = {} -- by name: who has opened it
local isAsking = false

local function PathOf(file) return Engine.Application.persistentDataPath .. "/BundleCache/" .. file end

-- One of the client's requests, which tell their outcome to a function at the end.
local function Ask(request, ...)
    local isGood, text
    local arguments = {...}
    arguments[#arguments + 1] = function(...) isGood, text = ... end
    request(unpack(arguments))
    Wait(function() return isGood ~= nil end)
    return isGood, text
end

-- Work that others wait for: `finish` is called even if it fails, then without a result.
local function Begin(work, argument, finish)
    StartRoutine(function()
        local isGood, result = pcall(work, argument)
        if not isGood then print_error("[bundles]" .. tostring(result)) end
        finish(isGood and result or nil)
    end)
end

-- None if it is no whole list. Anybody on the line may have written it: it isn't run, and as names become paths, none may lead elsewhere.
local function Parse(text)
    local lines = text:match "^return { bundleInfos = {\n(.*)} }\n$"
    if not lines then return end
    local list = {}
    for line in lines:gmatch "[^\n]*\n" do
        local name, hash, deps = line:match '^    %["([^"]+)"%] = { hash = "(%x+)", deps = {(.*) }, size = %d+ },\n$'
        if not name or #hash ~= 32 or name:find("..", 1, true) then return end
        local needs = {}
        local rest = deps:gsub(',? "([^"]+)"', function(needed)
            needs[#needs + 1] = needed
            return ""
        end)
        if rest ~= "" then return end
        list[name] = {name = name, hash = hash, needs = needs}
    end
    for _, info in pairs(list) do
        for _, needed in ipairs(info.needs) do
            if not list[needed] then return end
        end
    end
    return list
end
local function ReadList(path) return File.Exists(path) and Parse(File.ReadAllText(path)) or nil end

local function HasHash(path, hash)
    local file = assert(io.open(path, "rb"))
    local bytes = file:read "*a"
    file:close()
    return MD52.GetMD5(bytes) == hash
end

-- Only what passes the check replaces what is there.
local function Download(file, path, check, ...)
    local fresh = path .. ".new"
    if not address or not Ask(UtilClient.Download, address .. "/" .. file, fresh) or not check(fresh, ...) then return false end
    File.Replace(fresh, path, "")
    return true
end

-- Of bundles that the list names; whatever else lies there is not ours.
local function DeleteOldVersions()
    local folders = {}
    for name in pairs(infos) do
        local folder = PathOf(name):match "^.*/"
        folders[folder] = Directory.Exists(folder) or nil
    end
    for folder in pairs(folders) do
        for path in Each(Directory.GetFiles(folder)) do
            local name, hash = path:sub(#PathOf "" + 1):match "^(.+)%-(%x+)"
            if infos[name] and infos[name].hash ~= hash then pcall(File.Delete, path) end
        end
    end
end

local function AskForList()
    local isGood, text = Ask(UtilClient.RequestGet, ChannelAgent.GetInitUrl())
    local isAnswer, answer = pcall(json.decode, text)
    if isGood and isAnswer and type(answer) == "table" and type(answer.update_url) == "string" then address = answer.update_url end
    local path = PathOf "AssetBundle.lua"
    local tries = 0
    while address and not Download("AssetBundle.lua", path, ReadList) and tries < 2 do -- a damaged one comes again
        tries = tries + 1
        Wait(tries / 2)
    end
    local list = ReadList(path) or Parse(StreamingAssets.ReadAllText "AssetBundle/AssetBundle.lua") or {} -- or that of the package
    for name, info in pairs(list) do
        local last = infos[name]
        if last and last.hash == info.hash then -- it may be open
            last.needs = info.needs
            list[name] = last
        end
    end
    infos = list
    DeleteOldVersions()
end

-- Asks what there is. Without a line counts what there was the last time; so it does behind a login page, which answers in the server's place.
function bundles.Refresh()
    if not isAsking then
        isAsking = true
        Begin(AskForList, nil, function() isAsking = false end)
    end
    Wait(function() return not isAsking end)
end

local function OpenFile(path)
    local bundle = File.Exists(path) and Wait(Engine.AssetBundle.LoadFromFileAsync(path)).assetBundle
    if not bundle then pcall(File.Delete, path) end -- it is damaged, and comes again; the folder may be one that nobody can write
    return bundle
end

local function Fetch(info)
    local file = info.name .. "-" .. info.hash
    local unpacked = Engine.Application.persistentDataPath .. "/AssetCache/" .. file -- by the first start, from the package
    local path = PathOf(file)
    return OpenFile(unpacked) or OpenFile(path)
        or Download(info.name .. "?v=" .. info.hash, path, HasHash, info.hash) and OpenFile(path)
end

-- The bundle and all that it needs. Some may need each other.
local function Gather(name)
    local all, isIn = {infos[name]}, {[name] = true}
    for _, info in ipairs(all) do -- which grows
        for _, needed in ipairs(info.needs) do
            if not isIn[needed] then all[#all + 1] = infos[needed] end
            isIn[needed] = true
        end
    end
    return all
end

-- Waits for these and no others, and no longer than until one of them has failed.
local function OpenAll(all)
    for _, info in ipairs(all) do
        if open[info] == nil then
            open[info] = false
            Begin(Fetch, info, function(bundle) open[info] = bundle end)
        end
    end
    while true do
        local areOpen = true
        for _, info in ipairs(all) do
            if open[info] == nil then return false end
            areOpen = areOpen and open[info]
        end
        if areOpen then return true end
        Wait()
    end
end

-- Gives the bundle, or false after some tries. It stays open for its users: whoever wants to close it later says who he is.
function bundles.Open(name, user)
    users[name] = users[name] or {}
    users[name][user or bundles] = true
    for pause = 0, 3 do
        if pause > 0 then
            Wait(2 ^ pause / 2)
            bundles.Refresh() -- the server may have other files by now
        end
        local info = infos[name]
        if info and OpenAll(Gather(name)) then return open[info] end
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

-- Those that neither a user needs, nor a bundle that is on the way, nor what these two need.
local function FindIdle()
    local isNeeded, idle = {}, {}
    local function Keep(name)
        if isNeeded[name] then return end
        isNeeded[name] = true
        for info in pairs(open) do
            if info.name == name then
                for _, needed in ipairs(info.needs) do Keep(needed) end
            end
        end
    end
    for info, bundle in pairs(open) do
        if not bundle or next(users[info.name] or {}) then Keep(info.name) end
    end
    for info, bundle in pairs(open) do
        if bundle and not isNeeded[info.name] then idle[#idle + 1] = info end
    end
    return idle
end

-- For this user. When nobody needs it any more, it goes with all that was loaded from it, and so does what only it has needed.
function bundles.Close(name, user)
    if users[name] then users[name][user] = nil end
    for _, info in ipairs(FindIdle()) do
        open[info]:Unload(true)
        open[info] = nil
    end
end

function bundles.GetLeaks()
    local names = {}
    for i, info in ipairs(FindIdle()) do names[i] = info.name end
    return names
end

-- All files come again from the content server when they are needed next, or from the package at the next start.
function bundles.DeleteFiles()
    for _, folder in ipairs {"BundleCache", "AssetCache"} do
        pcall(Directory.Delete, Engine.Application.persistentDataPath .. "/" .. folder, true)
    end
end

return bundles
