/*
 * Turns the stored lists of a kind of things into matrices and gives each kind the renderer that
 * suits its number and the hardware. A layer finds the object it grows on and spawns its kinds
 * there; each kind first drops damaged elements, then remembers its ground and creates one of
 * three renderers. FindPlaces supplies the matrices, sorted so that the things of a tile lie next
 * to each other. Heights and normals come from the terrain data where patches are drawn, otherwise
 * from the stored positions and from rays against the ground's colliders. Taking a layer down
 * destroys the renderers but keeps the lists.
 */
#include "render/terrain/details/TerrainDetailLayer.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/jobs/Jobs.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/Collider.h"
#include "engine/platform/Debug.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "render/terrain/SRPTerrainData.h"
#include "render/terrain/TerrainSetting.h"
#include "render/terrain/details/TerrainDetailMeshRendererCPU.h"
#include "render/terrain/details/TerrainDetailRendererCPU.h"
#include "render/terrain/details/TerrainDetailRendererGPU.h"

#include <cmath>
#include <numeric>
#include <ranges>

namespace SrpEngine::Terrain {

// One kind of things.

ENGINE_DESCRIBE(TerrainDetailObj) {
    // The renderer, ground, land and lastOrigin are not registered: Spawn and GetOrigin set them
    // and DelSpawn drops them.
    type.Field("prefab", &TerrainDetailObj::prefab)
        .Field("meshLod1", &TerrainDetailObj::meshLod1)
        .Field("meshLod2", &TerrainDetailObj::meshLod2)
        .Field("positions", &TerrainDetailObj::positions)
        .Field("rotaionsOffsetY", &TerrainDetailObj::rotaionsOffsetY)
        .Field("scales", &TerrainDetailObj::scales)
        .Field("flags", &TerrainDetailObj::flags)
        .Field("needNormal", &TerrainDetailObj::needNormal)
        .Field("bakeShadowColor", &TerrainDetailObj::bakeShadowColor);
}

// With a shader that lacks the keyword, all things would be drawn at one place.
static bool CanFollowKernels(const Material& material) {
    static const PropertyName indirect("INDIRECT");
    return material.GetShader() && material.GetShader()->Knows(indirect.id);
}

// Both are defined here because the header only declares TerrainDetailRenderer, and a unique_ptr
// needs the whole type to delete it.
TerrainDetailObj::TerrainDetailObj() = default;
TerrainDetailObj::~TerrainDetailObj() = default;

void TerrainDetailObj::Spawn(SceneObject* layerObject, bool isInGPUTerrain, SRPTerrainData& terrainData) {
    if (renderer) return;
    LeaveOutDamaged();
    // These are set before a renderer is given this object, because FindPlaces and GetOrigin read
    // them.
    ground = layerObject;
    land = isInGPUTerrain ? &terrainData : nullptr;
    const VukRenderPipelineAsset* asset = SRPEngine::GetPipelineAsset();
    const DetailSetting setting = asset ? asset->GetTerrainSetting().detail : DetailSetting();
    const int count = static_cast<int>(positions.size());
    if (count == 0) return;
    const MeshRenderer* drawn = FindRenderer();
    const bool hasKernels = setting.useGPUDriven && setting.gpuSetting.cullingShader && SystemInfos::IsSupportComputeShader() && drawn &&
                            CanFollowKernels(*drawn->GetSharedMaterial());
    // With the default thresholds of 0 and 32, 20 things go to the kernels where there are some.
    // Without kernels they become objects of their own, while 500 things get the
    // TerrainDetailRendererCPU.
    if (hasKernels && count >= setting.gpuDrivenThresholdCount)
        renderer = std::make_unique<TerrainDetailRendererGPU>(*this, terrainData);
    else if (count >= setting.instaningThresoldCount)
        renderer = std::make_unique<TerrainDetailRendererCPU>(*this, terrainData);
    else
        renderer = std::make_unique<TerrainDetailMeshRendererCPU>(*this, terrainData);
}

void TerrainDetailObj::DelSpawn() {
    renderer.reset();
    ground = nullptr, land = nullptr;
    lastOrigin = {};
}

void TerrainDetailObj::SetDirty() {
    if (renderer) renderer->SetDirty();
}

void TerrainDetailObj::LeaveOutDamaged() {
    // The limit also keeps tile numbers within 16384 on both sides of zero, so that they fit an
    // int and SortByTile needs at most 32770 counters for an axis.
    constexpr float largest = 16384; // land
    const auto [least, most] = std::minmax({positions.size(), rotaionsOffsetY.size(), scales.size()});
    size_t kept = 0;
    for (size_t i = 0; i < least; ++i) {
        const Vector3 place = positions[i];
        const std::array numbers = {place.x, place.y, place.z, rotaionsOffsetY[i], scales[i]};
        // Comparisons with NaN are false, so NaN is left out here along with infinite and huge
        // numbers.
        if (!std::ranges::all_of(numbers, [](float number) { return std::abs(number) <= largest; })) continue;
        positions[kept] = place, rotaionsOffsetY[kept] = rotaionsOffsetY[i], scales[kept] = scales[i];
        if (i < flags.size()) flags[kept] = flags[i];
        ++kept;
    }
    // Equality means that the three lists were equally long and nothing was dropped. With lengths
    // of 10, 10 and 8 and one NaN among the first 8, 7 are kept and 3 of 10 are reported.
    if (kept == most) return;
    positions.resize(kept), rotaionsOffsetY.resize(kept), scales.resize(kept);
    flags.resize(std::min(flags.size(), kept));
    Debug::LogError(Format("[TerrainDetailObj]{0} of {1} things are damaged and left out", most - kept, most), prefab.Get());
}

const MeshRenderer* TerrainDetailObj::FindRenderer() const {
    // Only the first renderer counts. If it lacks a filter, mesh or material, the result is null
    // and no other is tried, so a caller may use the material of a result without a test.
    const auto* renderer = prefab ? prefab->GetComponentInChildren<MeshRenderer>(true) : nullptr;
    const auto* filter = renderer ? renderer->GetComponent<MeshFilter>() : nullptr;
    return filter && filter->GetSharedMesh() && renderer->GetSharedMaterial() ? renderer : nullptr;
}

// Their places.

Vector3 TerrainDetailObj::GetOrigin() {
    if (ground) lastOrigin = ground->transform->GetPosition();
    return lastOrigin;
}

namespace {

// Returns the direction of ground that is a model. Beside the ground, that is up.
Vector3 FindNormal(std::span<Collider* const> ground, const Vector3& place) {
    const auto findHeight = [&](float x, float z) {
        constexpr float above = 10000;
        std::optional<float> highest;
        RaycastHit hit;
        for (const Collider* collider : ground)
            if (collider->Raycast({{x, above, z}, Vector3::down}, hit, 2 * above))
                highest = std::max(highest.value_or(hit.point.y), hit.point.y);
        return highest;
    };
    const std::optional<float> right = findHeight(place.x + 1, place.z), ahead = findHeight(place.x, place.z + 1);
    // The place itself serves as the third height, so it should lie on the ground. Where the
    // ground rises by 0.5 to the right, this gives (-0.5, 1, 0) before it is normalized, which
    // leans away from the slope.
    return right && ahead ? Vector3{place.y - *right, 1, place.y - *ahead}.Normalized() : Vector3::up;
}

// The shortest turn of an upright thing to this direction, which leads up.
struct Tilt {
    Vector3 right, up, forward;

    // Needs a direction of length 1 that does not point straight down, where 1 + n.y would be 0.
    // For (0.6, 0.8, 0), right becomes (0.8, -0.6, 0) and forward stays (0, 0, 1). As forward
    // reads right.z, right has to stay declared before it.
    explicit Tilt(const Vector3& n)
        : right{1 - n.x * n.x / (1 + n.y), -n.x, -n.x * n.z / (1 + n.y)}, up(n), forward{right.z, -n.z, 1 - n.z * n.z / (1 + n.y)} {}
    Vector3 operator*(const Vector3& v) const { return right * v.x + up * v.y + forward * v.z; }
};

struct Tile {
    int column, row;

    Tile(const Vector3& place, float size) : column(RoundDown(place.x / size)), row(RoundDown(place.z / size)) {}
    bool operator==(const Tile&) const = default;

private:
    static int RoundDown(float number) { // faster than by the library
        // The cast cuts towards zero, so -0.5 becomes 0 and the comparison takes it down to -1.
        // Whole numbers such as -2 stay as they are.
        const int whole = static_cast<int>(number);
        return whole - (number < static_cast<float>(whole));
    }
};

} // namespace

// Sorts by column, then by row. The second sort keeps the order of the first.
static std::vector<int> SortByTile(std::span<const Tile> tiles) {
    std::vector<int> order(tiles.size()), sorted(tiles.size());
    std::iota(order.begin(), order.end(), 0);
    for (const auto axis : {&Tile::column, &Tile::row}) {
        // The list must not be empty, as minmax needs an element. Spawn creates no renderer for a
        // kind without things.
        const auto [lowest, highest] = std::ranges::minmax(tiles | std::views::transform(axis));
        // Counts are stored one place further on, so that their sums give the first index of each
        // value. Columns 3, 5, 3 give the counts 0, 2, 0, 1 and the sums 0, 2, 2, 3: column 3
        // begins at 0 and column 5 at 2.
        std::vector<int> begins(static_cast<size_t>(highest - lowest) + 2);
        for (const Tile& tile : tiles) ++begins[static_cast<size_t>(tile.*axis - lowest) + 1];
        std::partial_sum(begins.begin(), begins.end(), begins.begin());
        for (const int i : order) {
            int& next = begins[static_cast<size_t>(tiles[static_cast<size_t>(i)].*axis - lowest)];
            sorted[static_cast<size_t>(next++)] = i;
        }
        order.swap(sorted);
    }
    return order;
}

TerrainDetailObj::Places TerrainDetailObj::FindPlaces(int wantedTileSize) {
    // At least 1, as places are divided by it.
    const auto tileSize = static_cast<float>(std::max(wantedTileSize, 1));
    const Vector3 origin = GetOrigin();
    const std::vector<Collider*> model = ground && !land ? ground->GetComponents<Collider>() : std::vector<Collider*>();
    // The position of the prefab is left out, as each thing has its own. The prefab must not be
    // null here.
    const Matrix4x4 pose = Matrix4x4::Rotate(prefab->transform->GetLocalRotation()) * Matrix4x4::Scale(prefab->transform->GetLocalScale());
    const std::array axes = {pose.MultiplyVector(Vector3::right), pose.MultiplyVector(Vector3::up), pose.MultiplyVector(Vector3::forward)};

    std::vector<Tile> tiles;
    tiles.reserve(positions.size());
    for (const Vector3& place : positions) tiles.emplace_back(place, tileSize);
    const std::vector<int> order = SortByTile(tiles);
    Places places;
    places.matrices.resize(order.size());
    const auto put = [&](int at) {
        const auto i = static_cast<size_t>(order[static_cast<size_t>(at)]);
        Vector3 place = origin + positions[i], normal = Vector3::up;
        if (land) {
            const SRPTerrainData::Ground drawn = land->GetGround(positions[i].x, positions[i].z);
            // On patches the stored height is ignored and the thing is put on the terrain as its
            // data has it now.
            place.y = origin.y + drawn.height, normal = drawn.normal;
        } else if (needNormal)
            normal = FindNormal(model, place);
        const float yaw = rotaionsOffsetY[i] * Maths::degreesToRadians, sine = std::sin(yaw), cosine = std::cos(yaw);
        const Tilt tilt(needNormal ? normal : Vector3::up);
        Matrix4x4& matrix = places.matrices[static_cast<size_t>(at)];
        matrix = Matrix4x4::Translate(place);
        float* column = matrix.values;
        // Each axis of the prefab is turned about y, tilted and scaled, then written over one of
        // the first three columns. The step of 4 passes over the last value of a column, and the
        // fourth column keeps the translation.
        for (const Vector3& axis : axes) {
            const Vector3 turned = tilt * Vector3{cosine * axis.x + sine * axis.z, axis.y, cosine * axis.z - sine * axis.x};
            column[0] = turned.x * scales[i], column[1] = turned.y * scales[i], column[2] = turned.z * scales[i];
            column += 4;
        }
    };
    if (land) {
        land->heightmap.GetHeights(); // this checks and repairs them: from here on, jobs only read them
        // Each call writes only its own matrix, in a list that already has its full size. The wait
        // is needed because put refers to local variables.
        Jobs::ParallelFor(static_cast<int>(order.size()), 1024, put).Complete();
    } else
        for (int at = 0; at < static_cast<int>(order.size()); ++at) put(at);

    const Tile* last = nullptr;
    for (size_t at = 0; at < order.size(); ++at) {
        const Tile& tile = tiles[static_cast<size_t>(order[at])];
        if (!last || tile != *last) {
            // With a size of 4, column 2 and row -1 have their middle at 10 and -2 from the
            // origin. The height is that of the tile's first thing. The matrices of a tile begin
            // at the sum of the earlier counts.
            const Vector3 middle = {static_cast<float>(tile.column) + 0.5f, 0, static_cast<float>(tile.row) + 0.5f};
            const Vector3 place = origin + middle * tileSize;
            places.tiles.push_back({place.x, places.matrices[at].GetPosition().y, place.z, 0});
        }
        last = &tile;
        ++places.tiles.back().w;
    }
    return places;
}

// The layer that holds the kinds.

ENGINE_DESCRIBE(TerrainDetailLayer) {
    type.Field("detailObjs", &TerrainDetailLayer::detailObjs).Field("layerDrivenType", &TerrainDetailLayer::layerDrivenType);
}

SceneObject* TerrainDetailLayer::FindGround() {
    SceneObject* object = GetLayerObject();
    if (!object) return Debug::LogError(Format("找不到{0}", layerPath)), nullptr;
    if (layerDrivenType == TerrainDrawDrivenType::GPUDriven || object->GetComponent<MeshRenderer>()) return object;
    return Debug::LogError(Format("丢失MeshRenderer组件！{0}", object->name)), nullptr;
}

void TerrainDetailLayer::SpawnTerrainLayerDetails(SRPTerrainData& terrainData) {
    // The order matters: a layer without a driven type is not marked as spawning, but one without
    // kinds is, so that a kind added later is spawned at once.
    if (layerDrivenType == TerrainDrawDrivenType::None || std::exchange(isSpawning, true) || detailObjs.empty()) return;
    SceneObject* ground = FindGround();
    for (const Ref<TerrainDetailObj>& object : detailObjs)
        if (object) object->Spawn(ground, layerDrivenType == TerrainDrawDrivenType::GPUDriven, terrainData);
}

void TerrainDetailLayer::DelTerrainLayerDetails() {
    if (!std::exchange(isSpawning, false)) return;
    for (const Ref<TerrainDetailObj>& object : detailObjs)
        if (object) object->DelSpawn();
}

void TerrainDetailLayer::SetDetailObjectDirty() {
    for (const Ref<TerrainDetailObj>& object : detailObjs)
        if (object) object->SetDirty();
}

void TerrainDetailLayer::AddDetailObject(SceneObject* prefab, SRPTerrainData& terrainData) {
    const auto isIt = [&](const auto& object) { return object && object->prefab.Get() == prefab; };
    if (!prefab || std::ranges::any_of(detailObjs, isIt)) return;
    const Ref<TerrainDetailObj>& object = detailObjs.emplace_back(New<TerrainDetailObj>());
    object->prefab = prefab;
    // A new kind has no positions yet, so this only records its ground. It gets a renderer from a
    // Spawn that finds some.
    if (isSpawning) object->Spawn(FindGround(), layerDrivenType == TerrainDrawDrivenType::GPUDriven, terrainData);
}

void TerrainDetailLayer::DeleteDetailObject(const SceneObject* prefab) {
    std::erase_if(detailObjs, [&](const Ref<TerrainDetailObj>& object) {
        const bool isIt = object && object->prefab.Get() == prefab;
        // Others may still hold the object, so its renderer is dropped here and not left to the
        // destructor. Null as the prefab removes the kinds that have none.
        if (isIt) object->DelSpawn();
        return isIt;
    });
}

} // namespace SrpEngine::Terrain
