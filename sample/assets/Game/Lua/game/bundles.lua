-- Bundles that scripts open themselves, as scenes need it. Each opens together with all that it needs, in the form that the played version has. What
-- the device lacks comes from the content server, so who opens something belongs in a routine. What is open already comes at once.

local files = require "game.files"
local loaded = require "game.loaded"
local version = require "game.version"

local bundles = {}
local open, opening = {}, {} -- by file
local wasDamaged = {}        -- by file: whether it could not be opened when it was asked for last
local needs = {}             -- by name: the files with which it opens
local users = {}             -- by name: who has opened it

local function OpenFile(file)
    local path = files.Find(file)
    open[file] = path and Wait(Engine.AssetBundle.LoadFromFileAsync(path)).assetBundle or nil
    if not open[file] and not wasDamaged[file] then files.Delete(file) end
    wasDamaged[file] = not open[file]
    opening[file] = nil
end

local function OpenAll(wanted)
    for _, file in ipairs(wanted) do
        if not open[file] and not opening[file] then
            opening[file] = true
            StartRoutine(function() OpenFile(file) end)
        end
    end
    for _, file in ipairs(wanted) do
        if opening[file] then Wait(function() return not opening[file] end) end
    end
end

local function AreOpen(wanted)
    for _, file in ipairs(wanted) do
        if not open[file] then return false end
    end
    return true
end

-- Gives the bundle, or false if it cannot be had. It stays open for its users: whoever wants to close it later says who he is.
function bundles.Open(name, user)
    users[name] = users[name] or {}
    users[name][user or bundles] = true
    needs[name] = needs[name] or version.played:Gather {name}
    local wanted = needs[name]
    if not wanted then print_error("[bundles]there is no bundle " .. name) return false end
    for _ = 1, 2 do -- a damaged one comes again
        if AreOpen(wanted) then break end
        if not files.Fetch(wanted) then return false end
        OpenAll(wanted)
    end
    return AreOpen(wanted) and open[wanted[1]]
end

-- Gives what the bundle has by that name, or nothing after an error. A class picks one of several of equal names.
function bundles.Load(name, asset, ...)
    local bundle = bundles.Open(name)
    local object = bundle and bundle:LoadAsset(asset, ...)
    if object then loaded.Add(name, asset, object) elseif bundle then print_error("[bundles]" .. name .. " holds no " .. asset) end
    return object
end

-- Open files that nobody's bundle needs.
local function FindIdle()
    local isNeeded, idle = {}, {}
    for name, wanted in pairs(needs) do
        for _, file in ipairs(next(users[name]) and wanted or {}) do isNeeded[file] = true end
    end
    for file in pairs(open) do
        if not isNeeded[file] then idle[#idle + 1] = file end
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

return bundles
