-- A list of the bundles on the content server: the file of each, and what it needs. Anybody on the line may have written it, so it isn't run.
--     local list = BundleList(text)                   -- nil if the text is none
--     local file, size, needs = list:Find "effects"   -- its name and its hash ("effects-0123..."), bytes, and names in quotes
--     local files = list:Gather {"effects", "props"}  -- of these bundles and of all that they need
--     for name, file in list:Each() do                -- all
-- There may be 12,000. So a row is only read when somebody asks for it, and who asks for many may have to wait for some frames.

local Step = require "game.step"

local BundleList = {}
BundleList.__index = BundleList

-- A name becomes a path. It may not lead out of the folder, to the client's scripts, or to where lists and other bundles' files lie.
local wrong = {"/%.?%.?/", "^/luaassetbundle/", "^/assetbundle%.", ("%x"):rep(32) .. "/."}
function BundleList.IsSafe(name)
    for _, pattern in ipairs(wrong) do
        if ("/" .. name:lower() .. "/"):find(pattern) then return false end
    end
    return true
end

-- Nothing if the list has no such bundle, or says nonsense.
function BundleList:Find(name)
    local hash, needs, size = (self.rows[name] or ""):match '^{ hash = "(%x+)", deps = {(.*) }, size = (%d+) },$'
    if not hash or #hash ~= 32 or needs:gsub(',? "[^"]+"', "") ~= "" or tonumber(size) >= 2 ^ 31 or not self.IsSafe(name) then return end
    return name .. "-" .. hash, tonumber(size), needs
end

function BundleList:Each()
    local name, file
    return function()
        repeat
            name = next(self.rows, name)
            file = name and self:Find(name)
        until file or not name
        Step()
        return name, file
    end
end

-- Nothing if one of them is missing, or there are more than that. Some may need each other.
function BundleList:Gather(names, most)
    local files, isIn = {}, {}
    for _, name in ipairs(names) do isIn[name] = true end
    for i, name in ipairs(names) do -- which grows
        local file, _, needs = self:Find(name)
        if not file or i > (most or math.huge) then return end
        files[i] = file
        for needed in needs:gmatch '"([^"]+)"' do
            if not isIn[needed] then names[#names + 1] = needed end
            isIn[needed] = true
        end
        Step()
    end
    return files
end

-- Whether each row makes sense, and all that they need is in the list.
function BundleList:IsSound()
    local names = {}
    for name in pairs(self.rows) do names[#names + 1] = name end
    return self:Gather(names) ~= nil
end

return function(text)
    local rows = text:match "^return { bundleInfos = {\n(.*)} }\n$"
    if not rows then return end
    local list = setmetatable({text = text, rows = {}}, BundleList)
    local length = 0
    for name, row in rows:gmatch '    %["([^"%c]+)"%] = ([^\n]*)\n' do
        list.rows[name] = row
        length = length + #name + #row + 12 -- with what stands round them
    end
    return length == #rows and list or nil
end
