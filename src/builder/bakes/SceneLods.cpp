/*
 * Gives the meshes of still objects up to two simpler levels and records which object uses which
 * mesh. BakeSceneLods walks the model keys and hands fitting renderers to LevelBake, which makes
 * the levels at a mesh's first use and afterwards only refers to them. Levels are loaded if made
 * by hand, or else come from Simplify, which reduces each part, renumbers the remaining vertices
 * and copies them. The new meshes go to `scene.levels`, while `data` refers to them by bundle,
 * asset and name.
 */
#include "builder/bakes/SceneKeys.h"
#include "builder/importers/Model.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/scene/Transform.h"
#include "render/modules/lod/SceneLODsData.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <meshoptimizer.h>

namespace Builder {

using namespace SrpEngine::LOD;

namespace {

constexpr float shares[] = {0.5f, 0.2f};  // of the triangles, at levels 1 and 2
constexpr float largest[] = {0.3f, 0.1f}; // screen sizes up to which they are shown, as in `BoxSizes`
constexpr float smallest = 0.01f;         // screen size below which things aren't drawn

// Where a mesh closes, its two sides may differ by a rounding error. They have to be equal, or a gap would open between them.
std::vector<Vector3> JoinSides(std::vector<Vector3> positions, const Bounds& box) {
    // A largest extent of 8 gives a grid step of about 0.0000076. A mesh without size gives 0 and
    // is left as it is, since the rounding divides by the step.
    const float step = std::max({box.extents.x, box.extents.y, box.extents.z}) / (1 << 20);
    if (step > 0)
        for (Vector3& position : positions)
            position = Vector3::Each([&](float at) { return std::round(at / step) * step + 0.0f; }, position); // nor is -0 like 0
    return positions;
}

// Returns indices into the old vertices. The target is rounded down to whole triangles: half of 7
// is 3, so 9 indices. The error limit of 0.05, relative to the mesh's size, can stop the reduction
// earlier, so the result may be larger than wanted.
std::vector<unsigned> Reduce(const Mesh& mesh, int part, const std::vector<Vector3>& positions, float share) {
    const std::vector<int> indices = mesh.GetIndices(part);
    const std::vector<unsigned> from(indices.begin(), indices.end());
    std::vector<unsigned> to(from.size());
    const auto wanted = static_cast<size_t>(static_cast<float>(from.size() / 3) * share) * 3;
    const unsigned options = mesh.GetSubMeshCount() > 1 ? meshopt_SimplifyLockBorder : 0; // otherwise parts would come apart
    to.resize(meshopt_simplify(to.data(), from.data(), from.size(), &positions[0].x, positions.size(), sizeof(Vector3), wanted, 0.05f,
                               options, nullptr));
    return to;
}

// Copies the vertices that remain, each to its new index.
void MoveVertices(const Mesh& from, const std::vector<unsigned>& places, size_t count, Mesh& to) {
    // The second argument only selects the type V. Vertices that no remaining triangle uses have
    // the place ~0u and are dropped.
    const auto move = [&]<class V>(VertexInput input, V) {
        const std::vector<V> all = from.Get<V>(input);
        std::vector<V> left(count);
        for (size_t i = 0; i < all.size(); ++i)
            if (places[i] != ~0u) left[places[i]] = all[i];
        to.Set<V>(input, left);
    };
    move(VertexInput::Position, Vector3());
    to.SetVertexLayout({from.GetStreams().GetChannels().begin(), from.GetStreams().GetChannels().end()});
    for (const VertexChannel& channel : from.GetStreams().GetChannels())
        if (channel.size <= 2)
            move(channel.input, Vector2());
        else if (channel.size == 3)
            move(channel.input, Vector3());
        else
            move(channel.input, Vector4());
}

Ref<Mesh> Simplify(const Mesh& mesh, float share) {
    const std::vector<Vector3> positions = JoinSides(mesh.GetVertices(), mesh.GetBounds());
    std::vector<std::vector<unsigned>> parts;
    std::vector<unsigned> all;
    for (int part = 0; part < mesh.GetSubMeshCount(); ++part) {
        parts.push_back(Reduce(mesh, part, positions, share));
        all.insert(all.end(), parts.back().begin(), parts.back().end());
    }
    // The parts share one vertex list, so they are renumbered together, in the order of first use:
    // the indices 7, 3, 9, 9, 3, 5 become 0, 1, 2, 2, 1, 3, and `count` is 4.
    std::vector<unsigned> places(positions.size());
    const size_t count = meshopt_optimizeVertexFetchRemap(places.data(), all.data(), all.size(), places.size());
    const Ref<Mesh> simple = New<Mesh>();
    MoveVertices(mesh, places, count, *simple);
    simple->SetSubMeshCount(mesh.GetSubMeshCount());
    for (int part = 0; part < mesh.GetSubMeshCount(); ++part) {
        std::vector<int> indices;
        for (const unsigned index : parts[static_cast<size_t>(part)]) indices.push_back(static_cast<int>(places[index]));
        simple->SetTriangles(indices, part);
    }
    return simple;
}

// Makes the levels of each mesh once.
class LevelBake {
public:
    const Ref<SceneLODsData> data = New<SceneLODsData>();

    explicit LevelBake(const FinishedScene& scene) : scene(scene) {}

    void Add(int key, const MeshRenderer& renderer, Mesh& mesh) {
        // The index is taken before its entry exists. The private Add then appends exactly one
        // entry, even for a mesh that can't be loaded, which makes the index valid.
        const auto [known, isNew] = meshes.try_emplace(&mesh, static_cast<int>(data->meshInfos.size()));
        if (isNew) Add(mesh);
        data->keyList.push_back(key);
        data->indexMap.push_back(known->second);
        SceneLightMapInfo& places = data->lightMapInfos.emplace_back();
        // Taken only after Add, which may move the elements of `meshInfos`.
        const SceneMeshInfo& info = data->meshInfos[static_cast<size_t>(known->second)];
        for (const SceneLODInfo& lod : info.lods)
            places.lightMapInfos.push_back({lod.level, renderer.lightmapIndex, renderer.lightmapScaleOffset});
    }

private:
    const FinishedScene& scene;
    std::map<const Mesh*, int> meshes; // from stand-ins to indices in `meshInfos`
    Names names;

    void Add(Mesh& standIn) {
        SceneMeshInfo info{.key = static_cast<int>(data->meshInfos.size()), .cullScreenSize = smallest, .lods = {{}}};
        if (const Ref<Mesh> mesh = scene.Load(standIn)) {
            const std::string name = names.Add(mesh->name, "Mesh");
            // A first level made by hand turns the computation off for both levels. If the second
            // is missing then, it is skipped.
            const bool isByHand{scene.Load(standIn, "_LOD1")};
            size_t triangles = mesh->GetTriangles().size();
            for (size_t i = 0; i < std::size(shares); ++i) {
                const Ref<Mesh> level = isByHand ? scene.Load(standIn, "_LOD" + std::to_string(i + 1)) : Simplify(*mesh, shares[i]);
                // The sizes are index counts. After 3000 a level may have at most 2400; if one
                // with 1500 is taken, the next may have 1200. A skipped level leaves the limit as
                // it was.
                if (!level || level->GetTriangles().size() > triangles * 4 / 5) continue; // it would save too little
                triangles = level->GetTriangles().size();
                AddLevel(info, *level, name, largest[i]);
            }
        }
        data->meshInfos.push_back(std::move(info));
    }
    void AddLevel(SceneMeshInfo& info, Mesh& mesh, const std::string& name, float screenSize) const {
        // Counts the levels that were taken, not those tried, so a skipped one leaves no gap.
        const int level = ++info.lodCount;
        mesh.name = name + "_" + std::to_string(level);
        // Each mesh has four numbers to itself: level 2 of mesh 5 gets 22. Levels have to stay
        // below 4, or the numbers of two meshes would meet.
        info.lods.push_back({info.key * 4 + level, level, screenSize, Asset::LevelsOf(scene.bundle), scene.name + ".lods", mesh.name});
        scene.levels.push_back(&mesh);
    }
};

} // namespace

// Provides simpler meshes for still objects below "Main/Models", made by hand or computed. They are stored in a bundle of their own.
void BakeSceneLods(const Authored&, const FinishedScene& scene, void* field) {
    LevelBake bake(scene);
    const SceneKeys keys(scene);
    const Transform* models = scene.Find(SceneKeys::roots[SceneKeys::Models]);
    const std::vector<SceneObject*> found = models ? FinishedScene::FindStill(*models) : std::vector<SceneObject*>();
    const std::set<const SceneObject*> still(found.begin(), found.end());
    // Runs over all places, as a skipped object still uses up its key. The renderer needs no check
    // for null because SceneKeys fills this group from MeshRenderers.
    for (size_t place = 0; place < keys.In(SceneKeys::Models).size(); ++place) {
        const SceneObject& object = *keys.In(SceneKeys::Models)[place];
        const auto* renderer = object.GetComponent<MeshRenderer>();
        const auto* filter = object.GetComponent<MeshFilter>();
        if (still.contains(&object) && renderer->GetEnabled() && renderer->GetSharedMaterial() && filter && filter->GetSharedMesh())
            bake.Add(SceneKeys::KeyOf(SceneKeys::Models, place), *renderer, *filter->GetSharedMesh());
    }
    *static_cast<Ref<SceneLODsData>*>(field) = bake.data;
}

} // namespace Builder
