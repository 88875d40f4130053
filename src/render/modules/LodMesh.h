#pragma once

#include "assets/loaders/IAssetLoader.h"
#include "engine/graphics/geometry/Mesh.h"

namespace SrpEngine::Modules {

// A reduced mesh. The destructor returns it to its loader, even if it is still loading. Its loader hears of all this in the next step of
// `Loaders`.
class LodMesh : public std::enable_shared_from_this<LodMesh> {
public:
    explicit LodMesh(IAssetLoader& loader) : loader(&loader) {}
    ~LodMesh();
    LodMesh(const LodMesh&) = delete;

    Mesh* Get() const { return mesh.Get(); } // null until it is loaded
    // Loads the mesh if it is not there yet. After a failure it waits a while before it tries again. Returns whether it is there, or may be
    // from the next step on, which then takes its time.
    bool Load(const std::string& bundleName, const std::string& assetName, const std::string& subAssetName, bool async);

private:
    const Ref<IAssetLoader> loader;
    Ref<Mesh> mesh;
    int session = 0;
    bool isLoading = false;
    double nextTry = 0;

    void Take(Object* loaded);
    void GiveBack(Object* loaded) const;
};

} // namespace SrpEngine::Modules
