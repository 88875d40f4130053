-- What there is to carry. A thing has a picture of its name in `ui/things`.

local texts = require "game.texts"

local things = {
    list = {"sword", "apple", "bread", "potion", "key", "egg", "carrot", "letter", "ring", "feather"},
}

function things.GetName(number) return texts.Get("things")[things.list[number]][1] end
function things.GetText(number) return texts.Get("things")[things.list[number]][2] end
function things.GetOriginalName(number) return texts.GetOriginal("things")[things.list[number]][1] end

-- By either name.
function things.Find(name)
    for _, GetNameOf in ipairs {things.GetOriginalName, things.GetName} do
        for number in ipairs(things.list) do
            if GetNameOf(number) == name then return number end
        end
    end
end

-- Shows the picture in an image that has a `LoadRawImage`. No number: none.
function things.Show(image, number)
    image.sceneObject:SetActive(false) -- it asks again when it is enabled
    image.BundleName, image.AssetName = "ui_things", number and things.list[number] or ""
    image.sceneObject:SetActive(number ~= nil)
end

return things
