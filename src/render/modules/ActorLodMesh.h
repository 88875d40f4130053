#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "engine/graphics/geometry/Mesh.h"

namespace SrpEngine::Modules {

// A reduced mesh, which figures share. It goes back to the loader with its last user, also while it is still to come.
class ActorLodMesh {
public:
    explicit ActorLodMesh(IAssetLoader& loader) : loader(&loader) {}
    ~ActorLodMesh();
    ActorLodMesh(const ActorLodMesh&) = delete;

    // None until it has come. After a failure the next try takes a while.
    Mesh* Get(const std::string& bundleName, const std::string& assetName, const std::string& subAssetName, bool async);

private:
    const Ref<IAssetLoader> loader;
    Ref<Mesh> mesh;
    int session = 0;
    bool isLoading = false;
    double nextTry = 0;

    void Take(Object* loaded);
};

} // namespace SrpEngine::Modules
