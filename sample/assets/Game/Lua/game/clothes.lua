-- What there is to wear: a coat and a hat at a time. A piece has a figure of its name in `actors/clothes`, and a picture in `ui/clothes`.

local clothes = {
    pieces = {}, -- by name
    list = {
        {name = "redcoat", kind = "coat", isOwned = true}, {name = "hat", kind = "hat", isOwned = true},
        {name = "bluecoat", kind = "coat", isOwned = true}, {name = "crown", kind = "hat", isOwned = false},
        {name = "greencoat", kind = "coat", isOwned = true}, {name = "cap", kind = "hat", isOwned = true},
        {name = "nightcoat", kind = "coat", isOwned = false}, {name = "wreath", kind = "hat", isOwned = true},
    },
}
for _, piece in ipairs(clothes.list) do clothes.pieces[piece.name] = piece end

function clothes.GetName(piece) return I18N.GetString("clothes." .. piece.name) end

-- Names of what somebody wears, once he has put that on or taken it off. It replaces what he wore in its place.
function clothes.Change(worn, piece)
    local changed = {}
    local isWorn = false
    for _, name in ipairs(worn) do
        isWorn = isWorn or name == piece.name
        if clothes.pieces[name].kind ~= piece.kind then table.insert(changed, name) end
    end
    if not isWorn then table.insert(changed, piece.name) end
    return changed
end

-- What the player wore last, beside his name.
function clothes.Keep(names) Engine.PlayerPrefs.SetString("clothes", table.concat(names, " ")) end
function clothes.GetKept()
    local names = {}
    for name in Engine.PlayerPrefs.GetString("clothes", ""):gmatch "%S+" do
        if clothes.pieces[name] then table.insert(names, name) end -- the game may have others by now
    end
    return names
end

return clothes
