#pragma once

#include "builder/bundles/RecordWriter.h"
#include "builder/textassets/ValueReader.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/scene/SceneObject.h"

#include <filesystem>
#include <functional>
#include <span>

namespace Engine {
class RenderSettings;
}
namespace SrpEngine::Terrain {
class SRPTerrain;
}

namespace Builder {

// The input of bakes: a scene whose objects are all in place.
struct FinishedScene {
    std::string name, bundle;
    std::span<const Ref<SceneObject>> roots;
    std::function<Ref<Object>(Object&, const std::string& suffix)> load;
    ObjectNotes& notes;
    std::vector<Ref<Object>>& levels;                                   // what bakes add to the asset that `Asset::levels` is about
    std::function<std::string(const std::filesystem::path& file)> read; // the scene is built again when one of these files changes
    const RenderSettings* settings = nullptr;
    // Refers to an object of another asset, as a field would: "props/tuft.glb#Tuft". If there is none, reports so there and returns null.
    std::function<Ref<Object>(const std::string& reference, const Authored& where, const Type& type)> refer = {};

    Transform* Find(std::string_view path) const; // "Main/Models"
    std::vector<SceneObject*> FindActive() const; // parents first
    // Returns active objects at and below this one, except those that move and all below them.
    static std::vector<SceneObject*> FindStill(const Transform& root);
    std::vector<SrpEngine::Terrain::SRPTerrain*> FindLand() const; // active, with data
    // Returns an object of another asset with its full content, as the scene only has an empty stand-in for it. With a suffix, returns the
    // object with that added to its name, if there is one.
    template <class T> Ref<T> Load(T& object, const std::string& suffix = "") const { return Cast<T>(load(object, suffix)); }
};

// Computes a field from the whole scene. It is written as `{ "bake": "Lightmaps", parameters }` in place of the field's value. Fields with
// equal text share one result.
struct Bake {
    std::string_view name, parameters; // names with spaces between them
    const ValueType& fills;
    void (*run)(const Authored& parameters, const FinishedScene& scene, void* field);

    static const Bake* For(const ValueType& field); // null if nothing can be worked out for it
};

class Import;

// Computes a whole asset while it is imported. It is written as { "bake": "Atlas", parameters } in place of the asset's content.
struct AssetBake {
    std::string_view name, parameters;
    void (*run)(const Authored& parameters, Import& import);

    static const AssetBake* Find(std::string_view name);
};

// Warns of parameters that the bake doesn't know.
void CheckParameters(const Authored& parameters, std::string_view known);

// Return the path of what a parameter names, seen from the file in which it stands. Empty, and an error, if there is no such thing.
std::filesystem::path FindPicture(const Authored& name);
std::filesystem::path FindFolder(const Authored& name);

// Each bake has a source file.
void BakeHeights(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeSplats(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeScatter(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeLightmaps(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeSceneData(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeSceneLods(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeClusters(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeRainMask(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeInstances(const Authored& parameters, const FinishedScene& scene, void* field);
void BakePropLods(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeEffectLods(const Authored& parameters, const FinishedScene& scene, void* field);
void BakePvs(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeNavMesh(const Authored& parameters, const FinishedScene& scene, void* field);
void BakeAtlas(const Authored& parameters, Import& import);
void BakeGrid(const Authored& parameters, Import& import);
void BakeEmoji(const Authored& parameters, Import& import);
void BakeNoise(const Authored& parameters, Import& import);

} // namespace Builder
