#include "builder/bakes/Bake.h"

#include "engine/animation/Animation.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Transform.h"
#include "render/atmosphere/weather/WeatherConfig.h"
#include "render/modules/SRPSceneData.h"
#include "render/modules/clusters/ClusterData.h"
#include "render/modules/instances/GPUInstances.h"
#include "render/modules/lod/SceneLODsData.h"
#include "render/modules/props/DynLODSceneData.h"
#include "render/modules/pvs/PVSData.h"
#include "render/terrain/SRPTerrain.h"

#include <algorithm>

namespace Builder {

const Bake* Bake::For(const ValueType& field) {
    static const Bake all[] = {
        // in the order in which they run
        {"Heights", ValueTypeOf<SrpEngine::Terrain::TerrainHeightmap>(), &BakeHeights},
        {"Lightmaps", ValueTypeOf<std::vector<LightmapData>>(), &BakeLightmaps},
        {"Instances", ValueTypeOf<std::vector<SrpEngine::Modules::InstancingDrawItem>>(), &BakeInstances},
        {"SceneData", ValueTypeOf<Ref<SrpEngine::Modules::SRPSceneData>>(), &BakeSceneData},
        {"SceneLods", ValueTypeOf<Ref<SrpEngine::LOD::SceneLODsData>>(), &BakeSceneLods},
        {"Clusters", ValueTypeOf<Ref<SrpEngine::Cluster::ClusterData>>(), &BakeClusters},
        {"RainMask", ValueTypeOf<Ref<SRPWeatherSystem::WeatherHeightMask>>(), &BakeRainMask},
        {"PropLods", ValueTypeOf<Ref<SrpEngine::DynLOD::DynLODAnimatorSceneData>>(), &BakePropLods},
        {"EffectLods", ValueTypeOf<Ref<SrpEngine::DynLOD::DynLODEffectSceneData>>(), &BakeEffectLods},
        {"Pvs", ValueTypeOf<Ref<SrpEngine::PVS::PVSData>>(), &BakePvs},
        {"NavMesh", ValueTypeOf<Ref<Object>>(), &BakeNavMesh},
        {"Splats", ValueTypeOf<Ref<Texture2D>>(), &BakeSplats},
        {"Scatter", ValueTypeOf<Ref<SrpEngine::Terrain::TerrainDetailObj>>(), &BakeScatter},
    };
    const auto found = std::ranges::find(all, &field, [](const Bake& bake) { return &bake.fills; });
    return found == std::end(all) ? nullptr : found;
}

const AssetBake* AssetBake::Find(std::string_view name) {
    static constexpr AssetBake all[] = {
        {"Atlas", &BakeAtlas},
        {"Grid", &BakeGrid},
        {"Emoji", &BakeEmoji},
        {"Noise", &BakeNoise},
    };
    const auto found = std::ranges::find(all, name, &AssetBake::name);
    return found == std::end(all) ? nullptr : found;
}

// Collects the object and all below it that meet the condition. Where it isn't met, nothing further below is searched.
static void Find(SceneObject& object, bool (*isWanted)(const SceneObject&), std::vector<SceneObject*>& found) {
    if (!isWanted(object)) return;
    found.push_back(&object);
    for (const Ref<SceneObject>& child : object.Children()) Find(*child, isWanted, found);
}

std::vector<SceneObject*> FinishedScene::FindActive() const {
    std::vector<SceneObject*> found;
    const auto isActive = [](const SceneObject& object) { return object.IsActiveSelf(); };
    for (const Ref<SceneObject>& root : roots) Builder::Find(*root, isActive, found);
    return found;
}

std::vector<SceneObject*> FinishedScene::FindStill(const Transform& root) {
    std::vector<SceneObject*> found;
    const auto isStill = [](const SceneObject& object) {
        return object.IsActiveSelf() && !object.GetComponent<Animation>() && !object.GetComponent<Rigidbody>();
    };
    Builder::Find(*root.sceneObject, isStill, found);
    return found;
}

std::vector<SrpEngine::Terrain::SRPTerrain*> FinishedScene::FindLand() const {
    std::vector<SrpEngine::Terrain::SRPTerrain*> found;
    for (const SceneObject* object : FindActive())
        if (auto* land = object->GetComponent<SrpEngine::Terrain::SRPTerrain>(); land && land->terrainData) found.push_back(land);
    return found;
}

Transform* FinishedScene::Find(std::string_view path) const {
    const size_t end = std::min(path.find('/'), path.size());
    for (const Ref<SceneObject>& root : roots) {
        if (root->name != path.substr(0, end)) continue;
        if (Transform* found = end == path.size() ? root->transform : root->transform->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

} // namespace Builder
