-- Bundles that scripts open themselves, as scenes need it. Each is fetched from the content server once, stays on the device under its hash,
-- and opens together with all that it needs. When the server has newer files, the old ones stay and open until all of those have come.
-- All functions that ask or open wait for the outcome, so they belong in routines. What is open already comes at once.

local json = require "cjson.safe"
local loaded = require "game.loaded"
local Directory, File = Sys.IO.Directory, Sys.IO.File

local bundles = {}
local address      -- of the content server; none until it was reached once
local infos = {}   -- what lies there, by name: file ("name-hash"), size in bytes, and the names of what it needs
local older = {}   -- by name: the files with which a bundle opens until all have come that the server has now
local here = {}    -- by file: true once it is on the device, false on the way
local open = {}    -- by file: the bundle, or false on the way. Of one that has changed there may be two
local chosen = {}  -- by name: the files with which it opens until these scripts end, or false while they come
local users = {}   -- by name: who has opened it
local pauses = {}  -- by file that has come whole: how long it isn't fetched again, and when that ends
local patience = 5 -- seconds that those wait for the server who can do without; none once that was in vain, until something comes
local isAsking = false
local loads = 0    -- how many files are on the way

local data = Engine.Application.persistentDataPath .. "/"
local cache = data .. "BundleCache/"
local listPath = cache .. "AssetBundle.lua"

-- By this clock a paused game still gets its files.
local function Now() return Engine.Time.unscaledTime end
local function Pause(seconds)
    local ending = Now() + seconds
    Wait(function() return Now() >= ending end)
end

-- One of the client's requests, which tell their outcome to a function.
local function Ask(request)
    local isGood, text
    request(function(...) isGood, text = ... end)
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

-- Waits for the results of these and no others, and no longer than until one has failed. Who can do without them soon gives up.
local function GetAll(results, work, keys, canGiveUp)
    for _, key in ipairs(keys) do
        if results[key] == nil then
            results[key] = false
            Begin(work, key, function(result) results[key] = result end)
        end
    end
    local start = Now()
    while true do
        local areThere = true
        for _, key in ipairs(keys) do
            if results[key] == nil then return false end
            areThere = areThere and results[key]
        end
        if areThere then return true end
        if canGiveUp and Now() > start + patience then
            patience = 0
            return false
        end
        Wait()
    end
end

-- A name becomes a path: it may neither lead out of the folder nor to the client's scripts.
local function IsSafe(name) return not ("/" .. name .. "/"):find "/%.?%.?/" and not name:lower():find "^luaassetbundle/" end

-- None if it is no whole list. Anybody on the line may have written it, so it isn't run.
local function Parse(text)
    local lines = text:match "^return { bundleInfos = {\n(.*)} }\n$"
    if not lines then return end
    local list = {}
    for line in lines:gmatch "[^\n]*\n" do
        local name, hash, deps, size = line:match '^    %["([^"%c]+)"%] = { hash = "(%x+)", deps = {(.*) }, size = (%d+) },\n$'
        if not name or #hash ~= 32 or not IsSafe(name) or tonumber(size) >= 2 ^ 31 then return end
        local needs = {}
        local rest = deps:gsub(',? "([^"]+)"', function(needed)
            needs[#needs + 1] = needed
            return ""
        end)
        if rest ~= "" then return end
        list[name] = {file = name .. "-" .. hash, size = tonumber(size), needs = needs}
    end
    for _, info in pairs(list) do
        for _, needed in ipairs(info.needs) do
            if not list[needed] then return end
        end
    end
    return list
end

-- The files of the bundle and of all that it needs. Some may need each other.
local function Gather(list, name)
    local names, files, isIn = {name}, {}, {[name] = true}
    for i, one in ipairs(names) do -- which grows
        files[i] = list[one].file
        for _, needed in ipairs(list[one].needs) do
            if not isIn[needed] then names[#names + 1] = needed end
            isIn[needed] = true
        end
    end
    return files
end

-- Where a file may lie: the first start unpacks some from the package.
local function GetPaths(file) return data .. "AssetCache/" .. file, cache .. file end

local function AreHere(files)
    for _, file in ipairs(files) do
        local unpacked, fetched = GetPaths(file)
        if not File.Exists(unpacked) and not File.Exists(fetched) then return false end
    end
    return true
end

-- Only what passes the check replaces what is there.
local function Download(file, path, mostBytes, check)
    local fresh = path .. ".new"
    local function Request(answer) UtilClient.Download(address .. "/" .. file, fresh, answer, mostBytes) end
    if not address then return false end
    loads = loads + 1
    local hasCome = Ask(Request)
    loads = loads - 1
    if not hasCome then return false end
    patience = 5
    local isDone, isGood = pcall(check, fresh)
    if isDone and isGood then File.Replace(fresh, path, "") else File.Delete(fresh) end
    if not isDone then error(isGood, 0) end
    return isGood
end

-- What has come whole is only fetched again if it was of no use. That may last, so the pause before doubles each time, up to 5 minutes.
local function Fetch(file)
    if AreHere {file} then return true end
    local pause = pauses[file] or {seconds = 0.5, ending = 0}
    if Now() < pause.ending then return false end
    local name, hash = file:match "^(.+)%-(%x+)$"
    local size = infos[name].size
    Wait(function() return loads < 8 end) -- a slow line brings few at a time, and the device has no handles for thousands
    return Download(name .. "?v=" .. hash, cache .. file, size, function(path)
        pauses[file] = {seconds = math.min(2 * pause.seconds, 300), ending = Now() + pause.seconds}
        local opened = assert(io.open(path, "rb"))
        local bytes = opened:read "*a"
        opened:close()
        local bundle = MD52.GetMD5(bytes) == hash and Engine.AssetBundle.LoadFromFile(path) -- it may be for newer clients alone
        if bundle then bundle:Unload(true) end
        return bundle and true
    end)
end

-- Bundles that neither the list names nor `older` needs, and what is left of broken downloads. Others may still be on the way.
local function DeleteOldFiles()
    local isNeeded, folders = {}, {}
    for _, info in pairs(infos) do
        isNeeded[info.file] = true
        local folder = (cache .. info.file):match "^.*/"
        folders[folder] = Directory.Exists(folder) or nil
    end
    for _, files in pairs(older) do
        for _, file in ipairs(files) do isNeeded[file] = true end
    end
    for folder in pairs(folders) do
        for path in Each(Directory.GetFiles(folder)) do
            local file, hash = path:sub(#cache + 1):match "^(.+%-(%x+))"
            if file and #hash == 32 and not isNeeded[file] and here[file] ~= false then pcall(File.Delete, path) end
        end
    end
end

-- From now on the server's list counts. What could be opened before still can, even after a restart: the file's last line tells how.
local function TakeList(path)
    local list = Parse(File.ReadAllText(path))
    if not list then return false end
    local rest = {}
    for name, files in pairs(older) do rest[name] = files end
    for name, info in pairs(infos) do
        local files = AreHere {info.file} and Gather(infos, name) -- a forged list may have thousands that need each other
        if files and AreHere(files) then rest[name] = files end
    end
    for name in pairs(rest) do
        if list[name] and AreHere(Gather(list, name)) then rest[name] = nil end
    end
    if next(rest) then
        local file = assert(io.open(path, "a"))
        assert(file:write("-- ", json.encode(rest), "\n") and file:close())
    end
    infos, older = list, rest
    return true
end

-- Until the server answers, its last list counts, or else that of the package.
do
    local _, text = pcall(File.ReadAllText, listPath) -- an error's text is no list either
    local list, rest = text:match "^(.*\n} }\n)%-%- ({.*)$"
    infos = Parse(list or text) or Parse(StreamingAssets.ReadAllText "AssetBundle/AssetBundle.lua") or {}
    older = json.decode(rest or "{}") or {}
end

local function AskForList()
    local isGood, text = Ask(function(answer) UtilClient.RequestGet(ChannelAgent.GetInitUrl(), answer) end)
    local answer = isGood and json.decode(text)
    if type(answer) == "table" and type(answer.update_url) == "string" then address = answer.update_url end
    for pause = 0, 1, 0.5 do -- a damaged one comes again
        if not address then return end
        Pause(pause)
        if Download("AssetBundle.lua", listPath, 64 * 2 ^ 20, TakeList) then return DeleteOldFiles() end
    end
end

-- Asks what there is, but doesn't wait long: the answer may also come later. That of a login page, in the server's place, doesn't count.
function bundles.Refresh()
    if not isAsking then
        isAsking = true
        Begin(AskForList, nil, function() isAsking = false end)
    end
    local start = Now()
    Wait(function() return not isAsking or Now() > start + patience end)
end

-- The server's files, or the older ones if those cannot be had now.
local function Choose(name)
    local files = infos[name] and Gather(infos, name)
    return files and GetAll(here, Fetch, files, older[name]) and files or older[name]
end

local function OpenFile(file)
    for _, path in ipairs {GetPaths(file)} do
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

-- All files come again from the content server when they are needed next, or from the package at the next start.
function bundles.DeleteFiles()
    for _, folder in ipairs {"BundleCache", "AssetCache"} do pcall(Directory.Delete, data .. folder, true) end
end

return bundles
