#pragma once

#include "render/modules/LodMesh.h"
#include "render/modules/lod/SceneLODsData.h"

namespace SrpEngine::LOD {

// The reduced meshes of a scene, as far as they have been loaded. They come out of bundles that the scripts bring.
class SceneLodMeshPool {
public:
    void SetAssetLoder(Modules::IAssetLoader* loader);                // a new one loads everything anew
    bool HasLoader() const { return static_cast<bool>(assetLoader); } // without one there are no levels
    bool IsLoader(const Modules::IAssetLoader* loader) const { return assetLoader == loader; }

    struct Found {
        Mesh* mesh = nullptr;
        int level = -1;
    };
    Found TryGetMesh(int key, int lodLevel) const; // of that level, else of a finer one; else none
    void LoadMesh(const SceneMeshInfo& meshInfo, int lodLevel, bool async = true);
    void Disopse() { lookup.clear(); } // gives all meshes back, and stops what is on its way

    // Would a level be given up that so few (below 0) or all but so many (above 0) levels are wanted of?
    static bool ShouldRelease(int offsetLevel, int levelCount, int level);

private:
    Ref<Modules::IAssetLoader> assetLoader;
    std::map<int, std::vector<std::unique_ptr<Modules::LodMesh>>> lookup; // by mesh key and level; gaps hold none
};

} // namespace SrpEngine::LOD
