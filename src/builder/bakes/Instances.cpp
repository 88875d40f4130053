#include "builder/bakes/Appearance.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/ReflectionProbe.h"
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

// Returns whether it looks the same in a batch: it must be solid, with a single material, and neither throw a shadow nor show in water.
bool CanJoin(const FinishedScene& scene, const MeshRenderer& renderer) {
    const auto* filter = renderer.GetComponent<MeshFilter>();
    if (!renderer.GetEnabled() || !filter || !filter->GetSharedMesh() || !renderer.GetSharedMaterial()) return false;
    const uint32_t layers = renderer.renderingLayerMask;
    if (!layers || layers & ~static_cast<uint32_t>(LayerBits::ofCameras)) return false;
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

} // namespace

// Makes batches of the renderers below the object that the scene's root names. These renderers are removed from the scene, and so are
// objects that had nothing else.
void BakeInstances(const Authored& parameters, const FinishedScene& scene, void* field) {
    const SRPScene* owner = FindOwner(scene, field);
    if (!owner || !owner->instancingObjectsBake) return parameters.Error("`instancingObjectsBake` names no object to look below");
    auto& items = *static_cast<std::vector<InstancingDrawItem>*>(field);
    for (SceneObject* object : FinishedScene::FindStill(*owner->instancingObjectsBake->transform)) {
        auto* renderer = object->GetComponent<MeshRenderer>();
        if (!renderer || !CanJoin(scene, *renderer)) continue;
        Add(*renderer, items);
        DestroyNow(renderer);
        DestroyNow(object->GetComponent<MeshFilter>());
        if (object->Components().size() == 1 && object->Children().empty()) DestroyNow(object);
    }
}

} // namespace Builder
