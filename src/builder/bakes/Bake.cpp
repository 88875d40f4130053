/*
 * Lists the bakes and gives them what they share: checks of parameters, search for input files and
 * search through the finished scene. A bake for a field is chosen by the field's type, one for a
 * whole asset by its name. The searches in the scene go down from the roots and give up a branch
 * at the first object that doesn't qualify.
 */
#include "builder/bakes/Bake.h"

#include "engine/animation/Animation.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/object/text/Suggestion.h"
#include "engine/object/text/Text.h"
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

// Each type stands in the table once, so a field's type alone settles the bake. A second bake for
// the same type would never be found.
const Bake* Bake::For(const ValueType& field) {
    static const Bake all[] = {
        // in the order in which they run
        {"Heights", "picture resolution", ValueTypeOf<SrpEngine::Terrain::TerrainHeightmap>(), &BakeHeights},
        {"Lightmaps", "lights", ValueTypeOf<std::vector<LightmapData>>(), &BakeLightmaps},
        {"Instances", "", ValueTypeOf<std::vector<SrpEngine::Modules::InstancingDrawItem>>(), &BakeInstances},
        {"SceneData", "", ValueTypeOf<Ref<SrpEngine::Modules::SRPSceneData>>(), &BakeSceneData},
        {"SceneLods", "", ValueTypeOf<Ref<SrpEngine::LOD::SceneLODsData>>(), &BakeSceneLods},
        {"Clusters", "root", ValueTypeOf<Ref<SrpEngine::Cluster::ClusterData>>(), &BakeClusters},
        {"RainMask", "cameraPosHeight heightmapInfo", ValueTypeOf<Ref<SRPWeatherSystem::WeatherHeightMask>>(), &BakeRainMask},
        {"PropLods", "", ValueTypeOf<Ref<SrpEngine::DynLOD::DynLODAnimatorSceneData>>(), &BakePropLods},
        {"EffectLods", "", ValueTypeOf<Ref<SrpEngine::DynLOD::DynLODEffectSceneData>>(), &BakeEffectLods},
        {"Pvs", "areas", ValueTypeOf<Ref<SrpEngine::PVS::PVSData>>(), &BakePvs},
        {"NavMesh", "slope agentRadius agentHeight climb", ValueTypeOf<Ref<Object>>(), &BakeNavMesh},
        {"Splats", "pictures give", ValueTypeOf<Ref<Texture2D>>(), &BakeSplats},
        {"Scatter", "picture count seed prefab meshLod1 meshLod2 needNormal", ValueTypeOf<Ref<SrpEngine::Terrain::TerrainDetailObj>>(),
         &BakeScatter},
    };
    // Compares addresses, not contents, so `field` must be the very object that ValueTypeOf
    // returns for the type. The table is static, so the returned pointer stays valid.
    const auto found = std::ranges::find(all, &field, [](const Bake& bake) { return &bake.fills; });
    return found == std::end(all) ? nullptr : found;
}

// An asset has no field whose type could choose the bake, so the name does.
const AssetBake* AssetBake::Find(std::string_view name) {
    static constexpr AssetBake all[] = {
        {"Atlas", "folder", &BakeAtlas},
        {"Grid", "picture", &BakeGrid},
        {"Emoji", "folder", &BakeEmoji},
        {"Noise", "size depth cells octaves seed normals", &BakeNoise},
    };
    const auto found = std::ranges::find(all, name, &AssetBake::name);
    return found == std::end(all) ? nullptr : found;
}

// `known` is a list such as "size depth cells". "bake" itself is let through, as it names the bake
// and is no parameter. An unknown name only gives a warning, so the bake still runs.
void CheckParameters(const Authored& parameters, std::string_view known) {
    const std::vector<std::string_view> names = Split(known, ' ');
    for (const auto& [name, unused] : parameters->items())
        if (name != "bake" && !std::ranges::count(names, name))
            parameters[name].Warning("the bake has no such parameter" + Suggest(name, names));
}

static std::filesystem::path Find(const Authored& name, const std::string& kind, std::filesystem::file_type type) {
    if (!name->is_string()) return name.Error("expected the path of a " + kind), "";
    // Paths are relative to the folder of the file that names them: "heights/a.png" in
    // maps/a.scene means maps/heights/a.png.
    const std::filesystem::path path = std::filesystem::path(name.GetFile()).parent_path() / name->get<std::string>();
    // A missing path has a type of its own, not_found, so it fails here like a path of the wrong
    // kind, without an exception.
    if (std::filesystem::status(path).type() == type) return path;
    return name.Error("there is no " + kind + " " + name->dump()), "";
}
std::filesystem::path FindPicture(const Authored& name) { return Find(name, "picture", std::filesystem::file_type::regular); }
std::filesystem::path FindFolder(const Authored& name) { return Find(name, "folder", std::filesystem::file_type::directory); }

// Collects the object and all below it that meet the condition. Where it isn't met, nothing further below is searched.
static void Find(SceneObject& object, bool (*isWanted)(const SceneObject&), std::vector<SceneObject*>& found) {
    if (!isWanted(object)) return;
    found.push_back(&object);
    for (const Ref<SceneObject>& child : object.Children()) Find(*child, isWanted, found);
}

std::vector<SceneObject*> FinishedScene::FindActive() const {
    std::vector<SceneObject*> found;
    // Asking for the object's own state is enough, as the search only gets to objects whose
    // parents are all active.
    const auto isActive = [](const SceneObject& object) { return object.IsActiveSelf(); };
    // The namespace must be written out, as the member Find hides the function.
    for (const Ref<SceneObject>& root : roots) Builder::Find(*root, isActive, found);
    return found;
}

std::vector<SceneObject*> FinishedScene::FindStill(const Transform& root) {
    std::vector<SceneObject*> found;
    // What has an animation or a body may move and takes its children along, so the whole branch
    // is left out. This holds for the root, too: if it can move, the result is empty. Whether
    // parents of the root are active isn't asked.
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
    // For "Main/Models" this is 4, so "Main" is compared with the roots and "Models" is searched
    // below. Without a slash, it is the length, and the root itself is the result.
    const size_t end = std::min(path.find('/'), path.size());
    for (const Ref<SceneObject>& root : roots) {
        if (root->name != path.substr(0, end)) continue;
        // Goes on to the next root if the rest of the path isn't found, as several roots may have
        // the same name. Inactive objects aren't left out here, unlike in FindActive.
        if (Transform* found = end == path.size() ? root->transform : root->transform->Find(path.substr(end + 1))) return found;
    }
    return nullptr;
}

} // namespace Builder
