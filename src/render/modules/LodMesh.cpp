/*
 * Loads one reduced mesh through its loader and gives it back at the end. `Load` only queues the
 * request, `Take` receives the result and `GiveBack` queues the return.
 */
#include "render/modules/LodMesh.h"

#include "assets/loaders/Loaders.h"
#include "engine/platform/Time.h"

namespace SrpEngine::Modules {

LodMesh::~LodMesh() {
    if (isLoading) loader->StopLoad(session);
    GiveBack(mesh.Get());
}

bool LodMesh::Load(const std::string& bundleName, const std::string& assetName, const std::string& subAssetName, bool async) {
    if (mesh) return true;
    if (isLoading || Time::Real() < nextTry) return false;
    isLoading = true;
    const auto load = async ? &IAssetLoader::LoadObjectAsync : &IAssetLoader::LoadObject;
    // The weak pointer lets this object end before the queued step runs; then nothing is
    // requested.
    Loaders::Instance().CallLater([weak = weak_from_this(), load, bundleName, assetName, subAssetName] {
        const auto self = weak.lock();
        if (!self) return;
        const auto take = [mesh = self.get()](Object* loaded) { mesh->Take(loaded); };
        self->session = ((*self->loader).*load)(bundleName, assetName, subAssetName, Mesh::StaticType(), take);
    });
    return true;
}

void LodMesh::Take(Object* loaded) {
    constexpr double secondsBetweenTries = 30;
    isLoading = false;
    mesh = Cast<Mesh>(loaded);
    if (mesh) return;
    // A failure at second 100 blocks new requests until second 130.
    nextTry = Time::Real() + secondsBetweenTries;
    GiveBack(loaded);
}

void LodMesh::GiveBack(Object* loaded) const {
    if (!loaded) return;
    // The queued call holds its own references, since the destructor may have finished by then.
    Loaders::Instance().CallLater([loader = loader, loaded = Ref<Object>(loaded)] {
        if (loaded) loader->ReleaseObject(loaded.Get());
    });
}

} // namespace SrpEngine::Modules
