-- Simpler meshes for what is far away. The client asks for their bundles as it needs them; until one has come, things keep all their detail.

local bundles = require "game.bundles"

local levels = {}

function levels.Start()
    local loader = AssetABDelegateLoader.New()
    loader.loadAssetBundleDel = function(name)
        StartRoutine(function()
            local bundle = bundles.Open(name, levels)
            while not bundle do
                Wait(30) -- by then the line may be back
                bundle = bundles.Open(name, levels)
            end
            loader:OnBundleLoaded(name, bundle)
        end)
    end
    loader.releaseAssetBundleDel = function(name) bundles.Close(name, levels) end -- if it is a figure's own, it stays for that
    Loaders.Instance:SetLodLoader(loader)
end

return levels
