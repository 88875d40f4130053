/*
 * Decides which renderers of a scene clusters can stand in for. `TryRefresh` notes how each
 * renderer looks and offers the set to `Clusters`, which then calls `Replace` to compare the
 * renderers with those notes. An object that passes is left out of the cameras' view, any other
 * keeps drawing itself. `looks`, `objects`, `clusterRenderers` and the object lists of the data
 * are all read with the same object number, so their order must agree.
 */
#include "render/modules/clusters/SRPCluster.h"

#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/pipeline/ObjectData.h"
#include "engine/graphics/scene/ReflectionChoice.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "render/modules/LayerBits.h"
#include "render/modules/clusters/Clusters.h"
#include "render/pipeline/PipelineContext.h"
#include "render/pipeline/settings/PipelineQualitySetting.h"

#include <algorithm>

namespace SrpEngine::Cluster {

using Modules::LayerBits;

ENGINE_DESCRIBE(SRPCluster) {
    type.Field("clusterData", &SRPCluster::clusterData).Field("clusterRenderers", &SRPCluster::clusterRenderers);
}

static const Mesh* MeshOf(const MeshRenderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    return filter ? filter->GetSharedMesh() : nullptr;
}

// Compares each number of the matrix: a shift of 0.0005 is still the same place, one of 0.002 is
// not.
static bool IsSamePlace(const Matrix4x4& a, const Matrix4x4& b) {
    constexpr float rounding = 0.001f; // the builder may run on another processor
    return std::ranges::equal(a.values, b.values, [](float x, float y) { return std::abs(x - y) <= rounding; });
}

// With the looks gone, `IsValid` fails for data that have objects, so old looks are not compared
// with new data. Without `isRefreshNow` the next frame takes them again.
void SRPCluster::SetDirty(bool isRefreshNow) {
    isDirty = true;
    looks.clear();
    if (isRefreshNow) TryRefresh();
}

void SRPCluster::TryRefresh() {
    // The flag stays set while there are no data, so each frame tries again.
    if (!isDirty || !clusterData) return; // which may still come
    isDirty = false;
    // Looks that are there are kept when the component is enabled again. What changed while it was
    // off therefore still counts as changed.
    if (looks.empty()) {
        // A missing renderer gets an empty look, or the numbers of those after it would shift.
        for (const Ref<MeshRenderer>& renderer : clusterRenderers) looks.push_back(renderer ? FindLook(*renderer) : Look());
        objects = clusterData->clusterPerObjectDataVSList;
    }
    if (IsAwake()) Clusters::Instance().Show(*this);
}

void SRPCluster::OnDisable() { Clusters::Instance().Withdraw(*this); }

bool SRPCluster::IsValid() const {
    return clusterData && clusterData->IsValid() && looks.size() == clusterData->clusterPerObjectDataCSList.size();
}

// Notes the mesh, the materials and their values. If a material already differs from the copy made
// at the cut, the values of that copy are noted instead. The object then counts as changed and
// draws itself until the material has these values again.
SRPCluster::Look SRPCluster::FindLook(const MeshRenderer& renderer) const {
    Look look = {MeshOf(renderer), renderer.GetSharedMaterials(), {}};
    for (const Ref<Material>& material : look.materials) {
        const auto batch = std::ranges::find(clusterData->clusterBatchList, material, &ClusterBatchItemData::material);
        const bool hasChanged = batch != clusterData->clusterBatchList.end() && batch->look && material &&
                                batch->look->GetValues() != material->GetValues(); // by a script, before this began
        look.values.push_back(hasChanged ? batch->look->GetValues() : material ? material->GetValues() : ShaderValues());
    }
    return look;
}

// Any difference makes the object draw itself. A missing material fails too, so whoever asks after
// this may use the renderer and its materials without testing them.
bool SRPCluster::IsAsKnown(size_t object) const {
    const Look& look = looks[object];
    const auto looksAs = [](const Ref<Material>& material, const ShaderValues& values) {
        return material && material->GetRenderQueue() <= RenderQueue::lastOpaque && material->GetValues() == values;
    };
    const MeshRenderer* renderer = clusterRenderers[object].Get();
    return renderer && renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy() && !renderer->forceRenderingOff &&
           !ObjectData::HasBlock(*renderer) && MeshOf(*renderer) == look.mesh.Get() && renderer->GetSharedMaterials() == look.materials &&
           std::ranges::equal(look.materials, look.values, looksAs) &&
           IsSamePlace(renderer->transform->LocalToWorld(), clusterData->clusterPerObjectDataCSList[object].matrics);
}

// Clusters read the light maps that they were cut with. Without one they are lit alike, but light probes are not.
bool SRPCluster::HasKnownLight(size_t object, const RenderSettings& settings) const {
    const Renderer& renderer = *clusterRenderers[object];
    const ClusterPerObjectDataVS& known = clusterData->clusterPerObjectDataVSList[object];
    const auto index = static_cast<size_t>(known.lightmapIndex);
    if (renderer.lightmapIndex < 0) return RenderSettings::Active().lightProbes.probes.empty();
    // Both sizes are tested before the lists are read, as the scene may have fewer light maps
    // loaded than the data know.
    return renderer.lightmapIndex == known.lightmapIndex && renderer.lightmapScaleOffset == known.lightmapST &&
           index < settings.lightmaps.size() && index < clusterData->lightmapAtlas.size() &&
           settings.lightmaps[index].lightmapColor == clusterData->lightmapAtlas[index];
}

// The first object that mirrors something decides for all.
bool SRPCluster::MirrorsTheSame(size_t object) {
    static const PropertyName smoothness("_Smoothness"), metallic("_Metallic");
    const Renderer& renderer = *clusterRenderers[object];
    const auto isRough = [](const Ref<Material>& one) { return one->GetFloat(smoothness) <= 0 && one->GetFloat(metallic) <= 0; };
    // Without probes, or if no material is smooth or metallic, there is nothing to mirror. Such an
    // object passes without becoming the one that decides.
    if (ReflectionProbe::All().empty() || std::ranges::all_of(looks[object].materials, isRough)) return true;
    // The first one is compared with itself and so passes.
    if (!mirror) mirror = &renderer;
    return ReflectionChoice::For(renderer, renderer.GetBounds()) == ReflectionChoice::For(*mirror, mirror->GetBounds());
}

// Goes through all objects and writes 1 or 0 for each into `isDrawn`, which the caller keeps
// between calls so that changes can be seen.
bool SRPCluster::Replace(PipelineContext& pipelineContext, std::vector<uint32_t>& isDrawn) {
    const uint32_t shownLayers = LayerBits::ShownAt(pipelineContext.quality->GetLevel());
    constexpr auto catchesShadows = static_cast<uint32_t>(RenderingLayerMask::ShadowReceive); // which need its exact surface
    const RenderSettings& settings = RenderSettings::BakedFor(*sceneObject);
    const auto isShown = [&](const Renderer& renderer) {
        return renderer.GetDrawnLayers() & shownLayers && !(renderer.GetDrawnLayers() & catchesShadows) &&
               pipelineContext.camera->cullingMask & LayerMask::Bit(renderer.GetLayer());
    };
    bool hasChanged = isDrawn.size() != looks.size();
    isDrawn.resize(looks.size());
    // Chosen anew each time, as the previous one may have moved or gone.
    mirror = nullptr;
    for (size_t object = 0; object < looks.size(); ++object) {
        // The order matters: `IsAsKnown` makes sure that there is a renderer, which the others use
        // untested. `MirrorsTheSame` comes last, so that only an object that passed all else can
        // decide the reflection.
        const uint32_t isKnown =
            IsAsKnown(object) && isShown(*clusterRenderers[object]) && HasKnownLight(object, settings) && MirrorsTheSame(object);
        // The new value is stored even if a change was found before, which `||` would skip.
        hasChanged |= std::exchange(isDrawn[object], isKnown) != isKnown;
        if (!isKnown) continue;
        const MeshRenderer& renderer = *clusterRenderers[object];
        LayerBits::LeaveOut(pipelineContext.choices.For(renderer), LayerBits::ofCameras);
        const Matrix4x4& place = renderer.transform->LocalToWorld();
        // This comparison is exact, unlike the one in `IsSamePlace`: a shift of 0.0004 leaves the
        // object known, but its new matrix is taken over and counts as a change.
        hasChanged |= std::exchange(objects[object].object.matrics, place) != place;
    }
    return hasChanged;
}

} // namespace SrpEngine::Cluster
