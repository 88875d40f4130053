#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "engine/graphics/geometry/Mesh.h"

namespace SrpEngine::Modules {

// A reduced mesh. It goes back to its loader when this ends, also if it is still to come.
class LodMesh {
public:
    explicit LodMesh(IAssetLoader& loader) : loader(&loader) {}
    ~LodMesh();
    LodMesh(const LodMesh&) = delete;

    Mesh* Get() const { return mesh.Get(); } // none until it has come
    // Asks for it if need be. After a failure the next try takes a while.
    Mesh* Load(const std::string& bundleName, const std::string& assetName, const std::string& subAssetName, bool async);

private:
    const Ref<IAssetLoader> loader;
    Ref<Mesh> mesh;
    int session = 0;
    bool isLoading = false;
    double nextTry = 0;

    void Take(Object* loaded);
};

} // namespace SrpEngine::Modules
