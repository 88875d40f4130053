#pragma once

#include "render/modules/LodMesh.h"
#include "render/modules/lod/SceneLODsData.h"

namespace SrpEngine::LOD {

// The reduced meshes of a scene that have been loaded so far. They lie in bundles that the scripts load.
class SceneLodMeshPool {
public:
    void SetAssetLoder(Modules::IAssetLoader* loader);                // after a change, everything is loaded again
    bool HasLoader() const { return static_cast<bool>(assetLoader); } // without one there are no levels
    bool IsLoader(const Modules::IAssetLoader* loader) const { return assetLoader == loader; }

    struct Found {
        Mesh* mesh = nullptr;
        int level = -1;
    };
    Found TryGetMesh(int key, int lodLevel) const; // of that level, else of a finer one; else null
    void LoadMesh(const SceneMeshInfo& meshInfo, int lodLevel, bool async = true);
    void Disopse() { lookup.clear(); } // releases all meshes and cancels those that are loading

    // Whether to release a level. `offsetLevel` is the number of finest levels to release or, below 0, of coarsest ones.
    static bool ShouldRelease(int offsetLevel, int levelCount, int level);

private:
    Ref<Modules::IAssetLoader> assetLoader;
    std::map<int, std::vector<std::shared_ptr<Modules::LodMesh>>> lookup; // by mesh key and level; null where there is none
};

} // namespace SrpEngine::LOD
