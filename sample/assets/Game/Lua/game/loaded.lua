-- Where in the scripts things were loaded. Developers' tools ask for it, and count how often each bundle is used.

local loaded = {}
local places = {} -- by the thing's instance ID

function loaded.Add(bundle, name, object)
    places[object:GetInstanceID()] = debug.traceback(bundle .. " " .. name, 3)
    RuntimeGUIMgr.Instance:OnLoadObject(bundle, name, object)
end

function loaded.GetIDs()
    local ids = {}
    for id in pairs(places) do ids[#ids + 1] = id end
    return ids
end

function loaded.GetPlace(id) return places[id] or "" end

return loaded
