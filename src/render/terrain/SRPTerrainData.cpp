/*
 * Checks the stored sizes of a piece of land, answers questions about its heights, and starts or
 * ends what draws its ground and details. `SRPTerrain` drives it: `SetTerrainObject` comes first,
 * so that the layers know their scene, then renderers are created and details spawned. `Dispose`
 * ends both but keeps the lists and heights, so the same land can be shown again. The heightmap
 * holds shares of `terrainSize.y`, so heights are scaled by it before they are returned.
 */
#include "render/terrain/SRPTerrainData.h"

#include "engine/platform/Debug.h"
#include "render/terrain/TerrainLayerRenderer.h"

#include <bit>
#include <cmath>

namespace SrpEngine::Terrain {

void PatchBakeInfo::Describe(TypeBuilder<PatchBakeInfo>& type) {
    type.Field("keywordFlag", &PatchBakeInfo::keywordFlag).Field("heightOS", &PatchBakeInfo::heightOS);
}

// `terrainObject` isn't registered, as `SetTerrainObject` sets it whenever the land is shown.
ENGINE_DESCRIBE(SRPTerrainData) {
    type.Field("version", &SRPTerrainData::version)
        .Field("overrideMaterial", &SRPTerrainData::overrideMaterial)
        .Field("detailLayers", &SRPTerrainData::detailLayers)
        .Field("heightmap", &SRPTerrainData::heightmap)
        .Field("drawDrivenType", &SRPTerrainData::drawDrivenType)
        .Field("terrainSize", &SRPTerrainData::terrainSize)
        .Field("patchSize", &SRPTerrainData::patchSize)
        .Field("lightmapDecode", &SRPTerrainData::lightmapDecode)
        .Field("terrainSplats", &SRPTerrainData::terrainSplats)
        .Field("terrainLayers", &SRPTerrainData::terrainLayers)
        .Field("lightmapIndex", &SRPTerrainData::lightmapIndex)
        .Field("lightmapScaleOffset", &SRPTerrainData::lightmapScaleOffset)
        .Field("patchBakeInfos", &SRPTerrainData::patchBakeInfos)
        .Field("causticsTex", &SRPTerrainData::causticsTex)
        .Field("causticsArray", &SRPTerrainData::causticsArray)
        .Field("enableRain", &SRPTerrainData::enableRain)
        .Field("enableRainRipple", &SRPTerrainData::enableRainRipple)
        .Field("waterDensity", &SRPTerrainData::waterDensity)
        .Field("waterSpeed", &SRPTerrainData::waterSpeed)
        .Field("rainBumpScale", &SRPTerrainData::rainBumpScale)
        .Field("rainBumpTex", &SRPTerrainData::rainBumpTex)
        .Field("rippleIntensity", &SRPTerrainData::rippleIntensity)
        .Field("rippleFrequency", &SRPTerrainData::rippleFrequency)
        .Field("rippleDensity", &SRPTerrainData::rippleDensity)
        .Field("rippleTex", &SRPTerrainData::rippleTex);
}

void SRPTerrainData::OnEnable() {
    constexpr float largest = 16384;
    constexpr int largestPatch = 1024, mostPatches = 1 << 20;
    // A size that isn't a number fails both comparisons and so counts as damaged, too.
    const auto isSound = [](float length) { return length > 0 && length <= largest; };
    const auto [shortest, longest] = std::ranges::minmax(patchSize);
    // The order matters: `GetPatchCounts` divides by the patch size, so that is checked first. The
    // last test divides the limit by the rows instead of multiplying columns by rows, which could
    // overflow. Land of 1000 x 1000 units with patches of 32 has 31 x 31 = 961 patches and passes.
    if (!isSound(terrainSize.x) || !isSound(terrainSize.y) || !isSound(terrainSize.z) || shortest < 1 || longest > largestPatch ||
        GetPatchCounts()[0] > mostPatches / std::max(GetPatchCounts()[1], 1)) {
        Debug::LogError("[SRPTerrainData]the size of the land or of its patches is damaged: there is none", this);
        // With no extent the patch counts become 0, and a patch size of 1 keeps their division
        // defined.
        terrainSize = {}, patchSize = {1, 1};
    }
    if (patchBakeInfos.empty()) patchBakeInfos.emplace_back(); // kernels need at least one element
}

float SRPTerrainData::GetHeight(float x, float z, bool useHigherSample) const {
    if (useHigherSample) return GetGround(x, z).height;
    const auto samples = static_cast<float>(heightmap.GetResolution());
    // Takes one sample without blending. With 1025 samples over 1000 units, x = 500 gives 512.5
    // and so sample 512.
    return heightmap.GetHeightInPixels(Maths::ToInt(samples / terrainSize.x * x), Maths::ToInt(samples / terrainSize.z * z)) *
           terrainSize.y;
}

// Reads the grid of a patch. Each of its cells is cut from its corner to the opposite one.
SRPTerrainData::Ground SRPTerrainData::GetGround(float x, float z) const {
    const auto samples = static_cast<float>(heightmap.GetResolution());
    const float side = static_cast<float>(patchSize[0]);
    // A patch is split into as many cells a side as the largest power of two within its size: 32
    // gives cells of 1 unit, 48 gives 48 / 32 = 1.5 units.
    const float cell = side / static_cast<float>(std::bit_floor(static_cast<unsigned>(std::ranges::min(patchSize))));
    const float column = std::floor(x / cell), row = std::floor(z / cell);
    const auto corner = [&](float right, float forward) {
        const Vector3 place = {(column + right) * cell, 0, (row + forward) * cell};
        // Rounds to the nearest sample. A corner at 10 of 1000 units with 1025 samples is at 0.01
        // x 1024 = 10.24, so it reads sample 10.
        const auto sample = [&](float share) { return Maths::ToInt(std::floor(share * (samples - 1) + 0.5f)); };
        const float height = heightmap.GetHeightInPixels(sample(place.x / terrainSize.x), sample(place.z / terrainSize.z));
        return place + Vector3::up * height * terrainSize.y;
    };
    // Compares how far the place is into its cell each way, to pick the triangle on its side of
    // the diagonal. In cells of 1 unit, (3.7, 5.2) gives 0.7 > 0.2, so the third corner is the one
    // to the right.
    const bool isRight = x / cell - column > z / cell - row;
    const Vector3 near = corner(0, 0), far = corner(1, 1), beside = isRight ? corner(1, 0) : corner(0, 1);
    const Vector3 normal = Maths::Cross(far - near, beside - near).Normalized();
    // The two triangles wind in opposite directions, so the cross product points up for the right
    // one and down for the other, which is therefore turned round.
    return {TerrainHeightmap::SampleHeightByFormula(near, far, beside, x, z), isRight ? normal : -normal};
}

std::array<int, 2> SRPTerrainData::GetPatchCounts() const {
    const auto side = static_cast<float>(patchSize[0]);
    return {Maths::ToInt(terrainSize.x / side), Maths::ToInt(terrainSize.z / side)};
}

Vector2 SRPTerrainData::GetPatchHeights(int column, int row) const {
    const auto side = static_cast<float>(patchSize[0]), cells = static_cast<float>(heightmap.GetResolution() - 1);
    // Both ends are rounded outwards, so that the samples around the patch's edges count as well.
    // For patch 1 of 32 units, on 1000 units with 1025 samples, 32.77 becomes 32 and 65.54 becomes
    // 66.
    const auto from = [&](int patch, float size) { return Maths::ToInt(std::floor(static_cast<float>(patch) * side / size * cells)); };
    const auto to = [&](int patch, float size) { return Maths::ToInt(std::ceil(static_cast<float>(patch + 1) * side / size * cells)); };
    // Starts inside out: as heights lie between 0 and 1, the first sample replaces both ends.
    Vector2 range = {1, 0};
    for (int z = from(row, terrainSize.z); z <= to(row, terrainSize.z); ++z)
        for (int x = from(column, terrainSize.x); x <= to(column, terrainSize.x); ++x) {
            const float height = heightmap.GetHeightInPixels(x, z);
            range = {std::min(range.x, height), std::max(range.y, height)};
        }
    return range * terrainSize.y;
}

TerrainLayer* SRPTerrainData::GetGPUTerrainLayer() const {
    const auto found =
        std::ranges::find(terrainLayers, TerrainDrawDrivenType::GPUDriven, [](const auto& layer) { return layer->drawDrivenType; });
    return found == terrainLayers.end() ? nullptr : found->Get();
}

// An object has one layer here at most by this way: one of the same kind is kept as it is, one of
// another kind is removed before the new one is made.
void SRPTerrainData::AddTerrainLayer(SceneObject& object, TerrainDrawDrivenType type) {
    if (const TerrainLayer* old = GetTerrainLayer(object)) {
        if (old->drawDrivenType == type) return;
        RemoveTerrainLayer(*old);
    }
    const Ref<TerrainLayer> layer = New<TerrainLayer>();
    layer->drawDrivenType = type;
    layer->SetLayerObject(&object);
    // The call passes no kind or object, so both must be set on the layer before it.
    layer->TryCreateTerrainRenderer(*this);
    terrainLayers.push_back(layer);
}

// Ends the drawing while the list still holds the layer, since erasing may drop the last reference
// to it. A layer that isn't listed is ignored.
void SRPTerrainData::RemoveTerrainLayer(const TerrainLayer& layer) {
    const auto found = std::ranges::find(terrainLayers, &layer, &Ref<TerrainLayer>::Get);
    if (found == terrainLayers.end()) return;
    (*found)->DeleteTerrainRenderer();
    terrainLayers.erase(found);
}

void SRPTerrainData::AddTerrainDetailLayer(SceneObject& object, TerrainDrawDrivenType type) {
    TerrainDetailLayer* layer = GetTerrainDetailLayer(object);
    if (!layer) {
        layer = detailLayers.emplace_back(New<TerrainDetailLayer>()).Get();
        layer->SetLayerObject(&object);
    }
    layer->layerDrivenType = type;
}

void SRPTerrainData::RemoveTerrainDetailLayer(const TerrainDetailLayer& layer) {
    const auto found = std::ranges::find(detailLayers, &layer, &Ref<TerrainDetailLayer>::Get);
    if (found == detailLayers.end()) return;
    // Keeps the layer alive past the erasure, as its details are deleted afterwards and `layer`
    // may refer to the same object.
    const Ref<TerrainDetailLayer> removed = *found;
    detailLayers.erase(found);
    removed->DelTerrainLayerDetails();
}

// The details go first, because they are reached through the list that is emptied next.
void SRPTerrainData::RemoveAllTerrainDetailLayers() {
    DelAllTerrainLayerDetails();
    detailLayers.clear();
}

// Without a `terrainObject` only the kind is stored. Otherwise the object's own layers are
// switched over, and missing ones are added unless the kind is `None`; with `None`, existing
// layers stay listed under that kind.
void SRPTerrainData::SetTerrainDrawDriven(TerrainDrawDrivenType type) {
    drawDrivenType = type;
    if (!terrainObject) return;
    TerrainLayer* layer = GetTerrainLayer(*terrainObject);
    TerrainDetailLayer* details = GetTerrainDetailLayer(*terrainObject);
    if (layer && layer->drawDrivenType != type) {
        // Deletes the renderer while the layer still has its old kind, then creates one for the
        // new kind. The details below follow the same order.
        layer->DeleteTerrainRenderer();
        layer->drawDrivenType = type;
        layer->TryCreateTerrainRenderer(*this);
    }
    if (details && details->layerDrivenType != type) {
        details->DelTerrainLayerDetails();
        details->layerDrivenType = type;
        details->SpawnTerrainLayerDetails(*this);
    }
    if (type == TerrainDrawDrivenType::None) return;
    if (!layer) AddTerrainLayer(*terrainObject, type);
    if (!details) AddTerrainDetailLayer(*terrainObject, type);
}

void SRPTerrainData::SetMaterial(Material* material) {
    overrideMaterial = material;
    // Layers without a renderer are left alone, so a change of material doesn't start drawing
    // them.
    for (const Ref<TerrainLayer>& layer : terrainLayers) // not every renderer can draw with every shader
        if (layer && layer->GetRenderer()) layer->DeleteTerrainRenderer(), layer->TryCreateTerrainRenderer(*this);
}

// Must come before renderers and details are made, since layers look for their objects in the
// scene handed on here.
void SRPTerrainData::SetTerrainObject(SceneObject& object) {
    terrainObject = &object;
    const Scene scene = object.GetScene();
    for (const Ref<TerrainLayer>& layer : terrainLayers)
        if (layer) layer->SetScene(scene);
    for (const Ref<TerrainDetailLayer>& layer : detailLayers)
        if (layer) layer->SetScene(scene);
}

void SRPTerrainData::CreateAllTerrainLayerRenderers() {
    terrainSplats.SetDirty();
    for (const Ref<TerrainLayer>& layer : terrainLayers)
        if (layer) layer->TryCreateTerrainRenderer(*this);
}

void SRPTerrainData::DeleteAllTerrainLayerRenderers() {
    for (const Ref<TerrainLayer>& layer : terrainLayers)
        if (layer) layer->DeleteTerrainRenderer();
}

void SRPTerrainData::SpawnAllTerrainLayerDetails() {
    for (const Ref<TerrainDetailLayer>& layer : detailLayers)
        if (layer) layer->SpawnTerrainLayerDetails(*this);
}

void SRPTerrainData::DelAllTerrainLayerDetails() {
    for (const Ref<TerrainDetailLayer>& layer : detailLayers)
        if (layer) layer->DelTerrainLayerDetails();
}

// Ends the renderers and details before the splats and height textures that belong to the same
// land.
void SRPTerrainData::Dispose() {
    DeleteAllTerrainLayerRenderers();
    DelAllTerrainLayerDetails();
    terrainSplats.OnDestory();
    heightmap.DestoryAllTextures();
}

// Ground layers are marked only if they have a renderer; detail layers take the mark themselves.
void SRPTerrainData::DirtyLayers() {
    for (const Ref<TerrainDetailLayer>& layer : detailLayers)
        if (layer) layer->SetDetailObjectDirty();
    for (const Ref<TerrainLayer>& layer : terrainLayers)
        if (layer && layer->GetRenderer()) layer->GetRenderer()->SetDirty();
}

} // namespace SrpEngine::Terrain
