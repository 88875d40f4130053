-- Pictures that screens name but don't bring: a `LoadRawImage` tells when it is seen, and gets its picture here.

local loaded = require "game.loaded"

local pictures = {}
local pool = Kestrom.Singleton_Kestrom_TexturePool.Instance

local function Load(image, bundle, name)
    pool:Load(AssetID.New(bundle, name), function(texture)
        if not texture then return end
        loaded.Add(bundle, name, texture)
        if IsNil(image) or image.AssetName ~= name then return pool:Free(texture) end -- it shows something else by now
        image:SetTexture(texture)
    end)
end

function pictures.Show(images)
    for image in Each(images) do
        if image.AssetName ~= "" then Load(image, image.BundleName, image.AssetName) end
    end
end

return pictures
