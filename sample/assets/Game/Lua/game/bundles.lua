-- Bundles that scripts open themselves, as scenes need it. Each is fetched from the content server once, stays on the device under its hash,
-- and opens together with all that it needs. All functions here wait for what isn't open yet, so they belong in routines.

local json = require "cjson"
local loaded = require "game.loaded"
local File = Sys.IO.File

local bundles = {}
local address       -- of the content server; none without a line
local infos = {}    -- what lies there, by name: hash, size, and what it needs
local open = {}     -- by name; false on the way
local asked = {}    -- by name: opened for its own sake, not only because another needs it
local underWay = 0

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

-- These two: none if it is no list.
local function Parse(text)
    local isGood, list = pcall(load(text, "=AssetBundle.lua", "t", {}) or error)
    return isGood and type(list) == "table" and list.bundleInfos or nil
end
local function ReadList(path) return File.Exists(path) and Parse(File.ReadAllText(path)) or nil end

-- Asks what there is. Without a line counts what there was the last time; so it does behind a login page, which answers in the server's place.
function bundles.Refresh()
    local list = PathOf "AssetBundle.lua"
    local fresh = list .. ".new"
    local isGood, text = Ask(UtilClient.RequestGet, ChannelAgent.GetInitUrl())
    local isAnswer, answer = pcall(json.decode, text)
    address = isGood and isAnswer and type(answer) == "table" and answer.update_url or nil
    if address and Ask(UtilClient.Download, address .. "/AssetBundle.lua", fresh) and ReadList(fresh) then File.Replace(fresh, list, "") end
    infos = ReadList(list) or Parse(StreamingAssets.ReadAllText "AssetBundle/AssetBundle.lua") -- or that of the package
end

local function Fetch(name)
    local file = name .. "-" .. infos[name].hash
    local path = Engine.Application.persistentDataPath .. "/AssetCache/" .. file -- there the first start unpacks what the package brings
    if not File.Exists(path) then path = PathOf(file) end
    for _ = 1, 2 do -- one that does not open is damaged, and comes again
        if not File.Exists(path) and address then Ask(UtilClient.Download, address .. "/" .. name .. "?v=" .. infos[name].hash, path) end
        local bundle = File.Exists(path) and Wait(Engine.AssetBundle.LoadFromFileAsync(path)).assetBundle
        if bundle then return bundle end
        pcall(File.Delete, path) -- the folder may be one that nobody can write
    end
    if address then print_error("[bundles]" .. file .. " cannot be had") end
    return false
end

local function Begin(name)
    if open[name] ~= nil then return end
    open[name] = false
    underWay = underWay + 1
    StartRoutine(function()
        open[name] = Fetch(name) or nil -- the next one who asks tries again
        underWay = underWay - 1
    end)
    for _, needed in ipairs(infos[name].deps) do Begin(needed) end
end

local function IsOpen(name)
    for _, needed in ipairs(infos[name].deps) do
        if not IsOpen(needed) then return false end
    end
    return open[name]
end

-- Gives the bundle, or false after an error.
function bundles.Open(name)
    if not infos[name] then return false end
    asked[name] = true
    if IsOpen(name) then return open[name] end
    Begin(name)
    Wait(function() return underWay == 0 end)
    return open[name] or false
end

-- Gives what the bundle has by that name, or nothing after an error. A class picks one of several of equal names.
function bundles.Load(name, asset, ...)
    local bundle = bundles.Open(name)
    local object = bundle and bundle:LoadAsset(asset, ...)
    if object then loaded.Add(name, asset, object) end
    return object
end

-- With all that was loaded from it.
function bundles.Close(name)
    if open[name] then open[name]:Unload(true) end
    open[name], asked[name] = nil, nil
end

-- Those that others have needed which are closed by now.
function bundles.GetLeaks()
    local needed, leaks = {}, {}
    for name in pairs(open) do
        for _, other in ipairs(infos[name].deps) do needed[other] = true end
    end
    for name in pairs(open) do
        if not asked[name] and not needed[name] then leaks[#leaks + 1] = name end
    end
    return leaks
end

-- All files come again from the content server when they are needed next.
function bundles.DeleteFiles() pcall(Sys.IO.Directory.Delete, PathOf "", true) end

return bundles
