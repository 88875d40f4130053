-- What belongs to a version of the game.
--     local list = BundleList(scripts, content)        -- the texts of its lists; without the second one only what the first one names
--     local file, size, needs = list:Find "effects"    -- its name and its hash ("effects-0123..."), bytes, and names in quotes
--     local files = list:Gather {"effects", "props"}   -- of these and all that they need, with `files[file]` bytes; nothing if one isn't listed
--     for name, file in list:Each() do                 -- all, scripts as "LuaAssetBundle/luajit64/game"
-- There may be 12,000. So a row is only read when somebody asks for it, and who asks for many may have to wait for some frames.

local Step = require "game.step"

local BundleList = {}
BundleList.__index = BundleList

function BundleList:Find(name)
    local hash, needs, size = (self.rows[name] or ""):match '^{ hash = "(%x+)", deps = {(.-) }, size = (%d+)'
    if hash then return name .. "-" .. hash, tonumber(size), needs end
end

function BundleList:Each()
    local name
    return function()
        name = next(self.rows, name)
        Step()
        return name, name and self:Find(name)
    end
end

-- Some may need each other.
function BundleList:Gather(names)
    local files, found, isFound = {}, {}, {}
    local function Add(name)
        if not isFound[name] then found[#found + 1] = name end
        isFound[name] = true
    end
    for _, name in ipairs(names) do Add(name) end
    for i, name in ipairs(found) do -- which grows
        local file, size, needs = self:Find(name)
        if not file then return end
        files[i], files[file] = file, size
        for needed in needs:gmatch '"([^"]+)"' do Add(needed) end
        Step()
    end
    return files
end

local row = '\n    %["([^"]+)"%] = ([^\n]+)'

return function(scripts, content)
    local rows = {}
    local processor = GameRoot.IsAndroid64() and "^luajit64/" or "^luajit32/"
    for name, text in scripts:gmatch(row) do
        if not name:find "^lua" then
            rows[name] = text
        elseif name:find(processor) then -- it needs no bundles, but says which scripts it holds
            rows["LuaAssetBundle/" .. name] = text:gsub("deps = %b{}", "deps = { }")
        end
    end
    for name, text in (content or ""):gmatch(row) do rows[name] = text end
    return setmetatable({rows = rows}, BundleList)
end
