-- What there is to carry. A thing has a picture of its name in `ui/things`.

local things = {
    list = {"sword", "apple", "bread", "potion", "key", "egg", "carrot", "letter", "ring", "feather"},
}

function things.GetName(number) return I18N.GetString("thing." .. things.list[number]) end
function things.GetText(number) return I18N.GetString("thing." .. things.list[number] .. ".about") end

-- By its own name, or by that which the player reads.
function things.Find(name)
    for number, thing in ipairs(things.list) do
        if name == thing or name == things.GetName(number) then return number end
    end
end

-- Writes anew what the text names in brackets, "【sword】": `write` gets the thing's number. Brackets become single bytes meanwhile, as with
-- the long ones thousands that nobody closes would take minutes.
function things.Replace(text, write)
    text = text:gsub("【", "\1"):gsub("】", "\2"):gsub("\1([^\1\2]*)\2", function(name)
        local number = things.Find(name)
        return number and write(number)
    end)
    return (text:gsub("\1", "【"):gsub("\2", "】"))
end

-- Shows the picture in an image that has a `LoadRawImage`. No number: none.
function things.Show(image, number)
    local name = number and things.list[number] or ""
    if name ~= image.AssetName then image:SetTexture(nil) end -- that of another thing
    image.sceneObject:SetActive(false) -- it asks again when it is enabled
    image.BundleName, image.AssetName = "ui_things", name
    image.sceneObject:SetActive(number ~= nil)
end

return things
