#include "render/modules/LodMesh.h"

#include "engine/platform/Time.h"

namespace SrpEngine::Modules {

LodMesh::~LodMesh() {
    if (isLoading) loader->StopLoad(session);
    if (mesh) loader->ReleaseObject(mesh.Get());
}

Mesh* LodMesh::Load(const std::string& bundleName, const std::string& assetName, const std::string& subAssetName, bool async) {
    if (mesh || isLoading || Time::Real() < nextTry) return mesh.Get();
    isLoading = true; // the mesh may arrive within the call
    const auto load = async ? &IAssetLoader::LoadObjectAsync : &IAssetLoader::LoadObject;
    session = (loader.Get()->*load)(bundleName, assetName, subAssetName, Mesh::StaticType(), [this](Object* loaded) { Take(loaded); });
    return mesh.Get();
}

void LodMesh::Take(Object* loaded) {
    constexpr double secondsBetweenTries = 30;
    isLoading = false;
    mesh = Cast<Mesh>(loaded);
    if (mesh) return;
    nextTry = Time::Real() + secondsBetweenTries;
    if (loaded) loader->ReleaseObject(loaded);
}

} // namespace SrpEngine::Modules
