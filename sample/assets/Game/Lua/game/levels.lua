-- Simpler meshes for what is far away. The client asks for their bundles as it needs them; until one has come, things keep all their detail.

local bundles = require "game.bundles"

local levels = {}

function levels.Start()
    local loader = AssetABDelegateLoader.New()
    loader.loadAssetBundleDel = function(name)
        StartRoutine(function()
            while not bundles.Open(name) do Wait(30) end -- by then the line may be back
            loader:OnBundleLoaded(name, bundles.Open(name))
        end)
    end
    loader.releaseAssetBundleDel = bundles.Close
    Loaders.Instance:SetLodLoader(loader)
end

return levels
