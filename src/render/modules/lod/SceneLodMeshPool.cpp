/*
 * Stores reduced meshes by mesh key and level, loads them on request and hands out one that is
 * ready, so callers can show a substitute while theirs loads.
 */
#include "render/modules/lod/SceneLodMeshPool.h"

namespace SrpEngine::LOD {

void SceneLodMeshPool::SetAssetLoder(Modules::IAssetLoader* loader) {
    if (IsLoader(loader)) return;
    // The entries were made with the old loader, so they go before it is replaced.
    Disopse();
    assetLoader = loader;
}

SceneLodMeshPool::Found SceneLodMeshPool::TryGetMesh(int key, int lodLevel) const {
    const auto known = lookup.find(key);
    if (known == lookup.end()) return {};
    const auto meshOf = [&levels = known->second](size_t level) { return levels[level] ? levels[level]->Get() : nullptr; };
    const size_t count = known->second.size();
    if (static_cast<size_t>(lodLevel) < count)
        if (Mesh* mesh = meshOf(static_cast<size_t>(lodLevel))) return {mesh, lodLevel};
    // If level 3 is wanted and 1 and 2 are loaded, this gives 1. The last slot is left out.
    for (size_t level = 0; level + 1 < count; ++level)
        if (Mesh* mesh = meshOf(level)) return {mesh, static_cast<int>(level)};
    return {};
}

void SceneLodMeshPool::LoadMesh(const SceneMeshInfo& meshInfo, int lodLevel, bool async) {
    if (!assetLoader || static_cast<size_t>(lodLevel) >= meshInfo.lods.size()) return;
    const SceneLODInfo& lod = meshInfo.lods[static_cast<size_t>(lodLevel)];
    auto& levels = lookup[meshInfo.key];
    // Grows but never shrinks, as slots of coarser levels may hold meshes; new slots are null.
    levels.resize(std::max(levels.size(), static_cast<size_t>(lodLevel) + 1));
    auto& mesh = levels[static_cast<size_t>(lodLevel)];
    if (!mesh) mesh = std::make_shared<Modules::LodMesh>(*assetLoader);
    mesh->Load(lod.bundleName, lod.assetName, lod.subAssetName, async);
}

// Of four levels, offset 2 releases 0 and 1, and -1 releases 3. An offset of 9 still keeps the
// coarsest, -9 the finest.
bool SceneLodMeshPool::ShouldRelease(int offsetLevel, int levelCount, int level) {
    if (levelCount <= 1) return false;
    return offsetLevel > 0 ? level != levelCount - 1 && level < offsetLevel
                           : offsetLevel < 0 && level != 0 && level >= levelCount + offsetLevel;
}

} // namespace SrpEngine::LOD
