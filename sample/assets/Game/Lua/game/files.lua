-- Files of the content server. Each comes once, when somebody asks for it, and stays on the device under its name and hash: "effects-0123...". The
-- client's own loaders use the same ones. What fetches something belongs in routines.

local json = require "cjson.safe"
local Pause = require "game.pause"
local Step = require "game.step"
local Directory, File = Sys.IO.Directory, Sys.IO.File
local Result = Engine.Networking.WebRequest.Result

local files = {}
local server        -- its address, once the channel has said it
local asking        -- the channel: another table each time
local coming = {}   -- by file, while it is on the way
local requests = {} -- by path, for those that are running
local refusals = {} -- by file that cannot be had: when it may be asked for it again, and after how many seconds once more
local lines = 0     -- how many files are on the way
local heard = 0     -- answers, and bytes of requests that have ended
local isSilent      -- it was out of reach when it was asked last

local data, package = Engine.Application.persistentDataPath .. "/", Engine.Application.streamingAssetsPath .. "/AssetBundle/"
local cache = data .. "AssetCache/"
local folders = {cache, data .. EncryptMgr.GetEncryptPath "BundleCache", data .. "BundleCache"} -- the last one has what a slip has put there
local isPackaged = {}
for file in StreamingAssets.ReadAllText("file_list.txt"):gmatch "AssetBundle/([^\n]+)" do isPackaged[file] = true end

-- Scripts lie where the client looks for them, under names that may be scrambled.
local function PlaceOf(file)
    return file:find "^LuaAssetBundle/" and data .. EncryptMgr.GetEncryptPath("BundleCache/" .. file) or cache .. file
end

-- Its path, or nothing if it isn't here.
function files.Find(file)
    local path = PlaceOf(file)
    return File.Exists(path) and path or isPackaged[file] and package .. file
end

-- An array of files, which also has the bytes of each by its name (`BundleList`). Nothing is never here.
function files.HasAll(wanted)
    for _, file in ipairs(wanted or {}) do
        if not files.Find(file) then return false end
        Step()
    end
    return wanted ~= nil
end

-- Gives whether it has come, and its request. One that brings nothing for 10 seconds ends by itself.
local function Download(url, path, mostBytes, hash)
    local isDone
    local request = UtilClient.Download(url, path, function(...) isDone = ... end, mostBytes, hash)
    requests[path] = request
    Wait(function() return isDone ~= nil end)
    requests[path] = nil
    heard = heard + request:GetByteDownloads() + (request.responseCode > 0 and 1 or 0)
    return isDone, request
end

-- Grows as long as anything comes on any line.
local function CountHeard()
    local count = heard
    for _, request in pairs(requests) do count = count + request:GetByteDownloads() end
    return count
end

local function Read(url, name)
    local path = cache .. name -- stays, as another client on this device may be about to read it
    return Download(url, path, 8 * 2 ^ 20) and File.ReadAllText(path)
end

local function AskForServer()
    if server then return end
    local current = asking
    if current then return Wait(function() return asking ~= current end) end -- else each in turn would find out that there is no line
    asking = {}
    local answer = json.decode(Read(ChannelAgent.GetInitUrl(), "server.json") or "")
    if type(answer) == "table" and type(answer.update_url) == "string" then server = answer.update_url end -- a login page says something else
    asking = nil
end

local function Fetch(file, size)
    local name, hash = file:match "^(.+)%-(%x+)$"
    local try, last, progress = 0, refusals[file] and 0 or 3, 0
    local isDone, request
    repeat -- what is damaged on the way comes again
        if try > 0 then Pause(2 ^ try / 2) end
        local before = CountHeard()
        isDone, request = Download(server .. "/" .. name .. "?v=" .. hash, PlaceOf(file), size, hash)
        isSilent = CountHeard() == before
        if isDone or isSilent then return end
        local come = request.downloadProgress
        if request.result == Result.DataProcessingError and come < 1 then break end -- this device has no room for it
        try = try + 1
        if request.result == Result.ConnectionError and come > progress + 0.01 then -- a weak line brings it piece by piece
            try, last, progress = 1, 3, come
        end
    until try > last
    local seconds = refusals[file] and math.min(2 * refusals[file].seconds, 300) or 10
    refusals[file] = {ending = Engine.Time.unscaledTime + seconds, seconds = seconds}
    print_error("[files]" .. file .. " cannot be had: " .. request.error)
end

-- Waits until all are here, and gives whether they are. Meanwhile `tell`, if there is one, hears how much has come of what was missing, from 0 to 1.
function files.Fetch(wanted, tell)
    isSilent = false
    local missing, size, begun, progress = {}, 0, 0, 0
    for _, file in ipairs(wanted or {}) do
        if not files.Find(file) then missing[#missing + 1], size = file, size + wanted[file] end
        Step()
    end
    local function Tell()
        local come = 0
        for i = 1, begun do
            local file = missing[i]
            local request = requests[PlaceOf(file)]
            if request or not coming[file] then come = come + wanted[file] * (request and request.downloadProgress or 1) end
        end
        progress = math.max(progress, come / size) -- what has come of a broken download counts until it goes on
        tell(progress)
    end
    local function Await(isOver)
        Wait(function()
            if tell then Tell() end
            return isOver()
        end)
    end

    for i, file in ipairs(missing) do
        AskForServer()
        if lines == 8 then Await(function() return lines < 8 end) end -- a slow line brings few at a time, and handles are few
        local refusal = refusals[file]
        if not server or isSilent or refusal and Engine.Time.unscaledTime < refusal.ending then return false end
        if not coming[file] then
            coming[file], lines = true, lines + 1
            StartRoutine(function()
                Fetch(file, wanted[file])
                coming[file], lines = nil, lines - 1
            end)
        end
        begun = i
        Step()
    end
    for _, file in ipairs(missing) do
        if coming[file] then Await(function() return not coming[file] end) end
    end
    return files.HasAll(wanted)
end

-- Gives the text of a file that changes, or nothing.
function files.Read(name)
    AskForServer()
    return server and Read(server .. "/" .. name, name) or nil
end

function files.Delete(file) pcall(File.Delete, files.Find(file)) end -- the folder may be one that nobody can write

local function EachIn(folder)
    if not Directory.Exists(folder) then return function() end end
    return Each(Directory.GetFiles(folder, "*", Sys.IO.SearchOption.AllDirectories))
end

-- The names of all content that is here, in whatever form, as keys.
function files.GetNames()
    local names = {}
    local function Add(file)
        local name = file:match "^(.+)%-%x+$"
        if name then names[name] = true end
        Step()
    end
    for file in pairs(isPackaged) do Add(file) end
    for path in EachIn(cache) do Add(path:sub(#cache + 1)) end
    return names
end

-- Deletes what none of these lists names (`BundleList`), with what is left of broken downloads.
function files.Keep(lists)
    local isPlace = {}
    for _, list in ipairs(lists) do
        for _, file in list:Each() do isPlace[PlaceOf(file)] = true end
    end
    for _, folder in ipairs(folders) do
        for path in EachIn(folder) do
            local place, hash = path:match "^(.+%-(%x+))"
            if place and #hash == 32 and not isPlace[place] then pcall(File.Delete, path) end
            Step()
        end
    end
end

-- All come again when they are needed next, or from the package at the next start.
function files.DeleteAll()
    for _, folder in ipairs(folders) do pcall(Directory.Delete, folder, true) end
end

return files
