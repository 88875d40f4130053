#include "render/modules/lod/SceneLodMeshPool.h"

#include "engine/platform/Time.h"

namespace SrpEngine::LOD {

void SceneLodMeshPool::SetAssetLoder(Modules::IAssetLoader* loader) {
    if (HasLoader(loader)) return;
    Disopse();
    assetLoader = loader;
}

SceneLodMeshPool::Found SceneLodMeshPool::TryGetMesh(int key, int lodLevel) const {
    const auto known = lookup.find(key);
    if (known == lookup.end()) return {};
    const std::vector<Ref<Mesh>>& levels = known->second;
    if (static_cast<size_t>(lodLevel) < levels.size() && levels[static_cast<size_t>(lodLevel)])
        return {levels[static_cast<size_t>(lodLevel)].Get(), lodLevel};
    for (size_t level = 0; level + 1 < levels.size(); ++level)
        if (levels[level]) return {levels[level].Get(), static_cast<int>(level)};
    return {};
}

void SceneLodMeshPool::LoadMesh(const SceneMeshInfo& meshInfo, int lodLevel, bool async) {
    if (!assetLoader || static_cast<size_t>(lodLevel) >= meshInfo.lods.size()) return;
    const SceneLODInfo& lod = meshInfo.lods[static_cast<size_t>(lodLevel)];
    const auto known = loadingSessions.find(lod.key);
    if (known != loadingSessions.end() && (known->second.isUnderWay || Time::Real() < known->second.retryAt)) return;
    loadingSessions[lod.key] = {};
    const auto load = async ? &Modules::IAssetLoader::LoadObjectAsync : &Modules::IAssetLoader::LoadObject;
    const int session = (assetLoader.Get()->*load)(
        lod.bundleName, lod.assetName, lod.subAssetName, Mesh::StaticType(),
        [this, key = meshInfo.key, lodLevel, loadingKey = lod.key](Object* loaded) { LoadCallBack(loaded, key, lodLevel, loadingKey); });
    const auto begun = loadingSessions.find(lod.key); // the answer may have come already
    if (begun != loadingSessions.end()) begun->second.session = session;
}

void SceneLodMeshPool::LoadCallBack(Object* loaded, int key, int level, int loadingKey) {
    constexpr double patience = 30; // seconds: the line may be back by then
    auto* mesh = Cast<Mesh>(loaded);
    if (!mesh) {
        loadingSessions[loadingKey] = {0, false, Time::Real() + patience};
        return;
    }
    std::vector<Ref<Mesh>>& levels = lookup[key];
    levels.resize(std::max(levels.size(), static_cast<size_t>(level) + 1));
    levels[static_cast<size_t>(level)] = mesh;
    loadingSessions.erase(loadingKey);
}

void SceneLodMeshPool::Disopse() {
    const auto meshes = std::exchange(lookup, {});
    const auto sessions = std::exchange(loadingSessions, {});
    if (!assetLoader) return;
    for (const auto& [key, session] : sessions)
        if (session.isUnderWay) assetLoader->StopLoad(session.session);
    for (const auto& [key, levels] : meshes)
        for (const Ref<Mesh>& mesh : levels)
            if (mesh) assetLoader->ReleaseObject(mesh.Get());
}

bool SceneLodMeshPool::ShouldRelease(int offsetLevel, int levelCount, int level) {
    if (levelCount <= 1) return false;
    return offsetLevel > 0 ? level != levelCount - 1 && level < offsetLevel
                           : offsetLevel < 0 && level != 0 && level >= levelCount + offsetLevel;
}

} // namespace SrpEngine::LOD
