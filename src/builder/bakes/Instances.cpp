#include "builder/bakes/Appearance.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/ReflectionProbe.h"
#include "engine/object/text/Format.h"
#include "engine/scene/Transform.h"
#include "render/modules/LayerBits.h"
#include "render/modules/SRPScene.h"

#include <algorithm>

namespace Builder {

using SrpEngine::Modules::InstancingDrawItem;
using SrpEngine::Modules::LayerBits;
using SrpEngine::Modules::SRPScene;

namespace {

const SRPScene* FindOwner(const FinishedScene& scene, const void* field) {
    for (const Ref<SceneObject>& root : scene.roots)
        for (const SRPScene* owner : root->GetComponentsInChildren<SRPScene>(true))
            if (&owner->instances == field) return owner;
    return nullptr;
}

// Returns whether a reflection probe, which may still be off, shows on something that stands there.
bool IsInProbe(const FinishedScene& scene, const Vector3& place) {
    return std::ranges::any_of(scene.roots, [&](const Ref<SceneObject>& root) {
        return std::ranges::any_of(root->GetComponentsInChildren<ReflectionProbe>(true),
                                   [&](const ReflectionProbe* probe) { return probe->GetBounds().Contains(place); });
    });
}

// What a batch takes part in: cameras draw it.
constexpr auto layersOfBatches = static_cast<uint32_t>(LayerBits::ofCameras);

// Returns whether cameras see the same if it is in a batch: it must be solid, with a single material.
bool CanJoin(const FinishedScene& scene, const MeshRenderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    if (!renderer.GetEnabled() || !filter || !filter->GetSharedMesh() || !renderer.GetSharedMaterial()) return false;
    if (!(renderer.renderingLayerMask & layersOfBatches)) return false;
    const Ref<Mesh> mesh = scene.Load(*filter->GetSharedMesh());
    Material& material = *renderer.GetSharedMaterial();
    return mesh && mesh->GetSubMeshCount() == 1 && FindQueue(scene, material) <= RenderQueue::lastOpaque &&
           !(Mirrors(scene, material) && IsInProbe(scene, renderer.transform->TransformPoint(mesh->GetBounds().center)));
}

void Add(const MeshRenderer& renderer, std::vector<InstancingDrawItem>& items) {
    InstancingDrawItem own = {renderer.GetComponent<MeshFilter>()->GetSharedMesh(),
                              renderer.GetSharedMaterial(),
                              renderer.transform->LocalToWorld().Mirrors(),
                              {},
                              renderer.lightmapIndex,
                              {},
                              renderer.GetLayer(),
                              renderer.renderingLayerMask};
    const auto isSame = [&own](const InstancingDrawItem& item) {
        return item.mesh == own.mesh && item.material == own.material && item.oddNegativeScaling == own.oddNegativeScaling &&
               item.lightmapIndex == own.lightmapIndex && item.layer == own.layer && item.renderingLayerMask == own.renderingLayerMask;
    };
    auto item = std::ranges::find_if(items, isSame);
    if (item == items.end()) item = items.insert(item, std::move(own));
    item->matrices.push_back(renderer.transform->LocalToWorld());
    item->lightmapScaleOffsets.push_back(renderer.lightmapScaleOffset);
}

// Tells of things that would be in batches if they threw no shadows and the like. A single one would gain nothing.
void TellOfOthers(const Authored& parameters, const FinishedScene& scene, const SRPScene& owner,
                  const std::vector<InstancingDrawItem>& others) {
    size_t count = 0;
    for (const InstancingDrawItem& item : others) count += item.matrices.size() > 1 ? item.matrices.size() : 0;
    if (count)
        parameters.Warning(
            Format("{0} equal things below \"{1}\" in the scene \"{2}\" are not baked, as their `renderingLayerMask` lets them "
                   "throw shadows or show in water: set it to 1, or move what needs that elsewhere",
                   count, owner.instancingObjectsBake->name, scene.name));
}

} // namespace

// Makes batches of the renderers below the object that the scene's root names. These renderers are removed from the scene, and so are
// objects that had nothing else. What does more than being drawn, such as throwing a shadow, stays.
void BakeInstances(const Authored& parameters, const FinishedScene& scene, void* field) {
    const SRPScene* owner = FindOwner(scene, field);
    if (!owner || !owner->instancingObjectsBake) return parameters.Error("`instancingObjectsBake` names no object to look below");
    auto& items = *static_cast<std::vector<InstancingDrawItem>*>(field);
    std::vector<InstancingDrawItem> others;
    for (SceneObject* object : FinishedScene::FindStill(*owner->instancingObjectsBake->transform)) {
        auto* renderer = object->GetComponent<MeshRenderer>();
        if (!renderer || !CanJoin(scene, *renderer)) continue;
        const bool isOnlyDrawn = !(renderer->renderingLayerMask & ~layersOfBatches);
        Add(*renderer, isOnlyDrawn ? items : others);
        if (!isOnlyDrawn) continue;
        DestroyNow(renderer);
        DestroyNow(object->GetComponent<MeshFilter>());
        if (object->Components().size() == 1 && object->Children().empty()) DestroyNow(object);
    }
    TellOfOthers(parameters, scene, *owner, others);
}

} // namespace Builder
