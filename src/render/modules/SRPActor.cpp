/*
 * Lets the main view draw a figure with reduced meshes while the renderers keep their full ones.
 * `OnStart` measures a box around all parts and signs up with `Actors`. `Update` then moves that
 * box and loads meshes that are wanted, `OnCullingInvoke` brings back whether the figure counts as
 * near, and `Choose` writes the reduced meshes into the choices of one view.
 */
#include "render/modules/SRPActor.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/modules/Actors.h"

#include <algorithm>

namespace SrpEngine::Modules {

void SRPActor::LODItem::Describe(TypeBuilder<LODItem>& type) {
    type.Field("renderer", &LODItem::renderer)
        .Field("skinnedMeshRenderer", &LODItem::skinnedMeshRenderer)
        .Field("meshFilter", &LODItem::meshFilter)
        .Field("screenSize", &LODItem::screenSize)
        .Field("lodBundleName", &LODItem::lodBundleName)
        .Field("lodAssetName", &LODItem::lodAssetName)
        .Field("lodSubAssetName", &LODItem::lodSubAssetName)
        .Field("key", &LODItem::key);
}

ENGINE_DESCRIBE(SRPActor) {
    type.Field("assetMask", &SRPActor::assetMask).Field("lodItems", &SRPActor::lodItems).Field("async", &SRPActor::async);
}

// The meshes of a part.

bool SRPActor::LODItem::IsComplete() {
    const bool hasNames = !lodBundleName.empty() && !lodAssetName.empty() && !lodSubAssetName.empty();
    // Names alone are not enough: without a skinned renderer or a mesh filter `GetMesh` returns
    // null, and there is no full mesh to stand in for.
    if (hasNames && (skinnedMeshRenderer || meshFilter)) return true;
    if (std::exchange(isKnownIncomplete, true)) return false;
    const Transform* parent = renderer->transform->GetParent();
    Debug::LogError(hasNames
                        ? Format("SRPActor UpdateMesh异常 {0}", renderer->GetName())
                        : Format("[SrpActor] lod asset missing! {0} parent:{1}", renderer->GetName(), parent ? parent->GetName() : ""));
    return false;
}

// The cost is 0 if there is nothing to do, 5 if a load was started and 1 if it must wait. Three
// parts that all start loading make `Update` cost 2 + 3 * 5 = 17.
int SRPActor::LODItem::LoadLowMesh(bool async) {
    if ((lowMesh && lowMesh->Get()) || !renderer || !IsComplete()) return 0; // a bundle may have been unloaded with its meshes
    if (!lowMesh) lowMesh = Actors::Instance().ShareMesh(key);
    return lowMesh && lowMesh->Load(lodBundleName, lodAssetName, lodSubAssetName, async) ? 5 : 1;
}

void SRPActor::LODItem::Choose(ViewChoices& choices) const {
    Mesh* mesh = lowMesh ? lowMesh->Get() : nullptr;
    // If the part has been given another mesh since `OnStart`, the reduced one no longer matches
    // it and is not used.
    if (!mesh || !renderer || !renderer->GetEnabled() || !renderer->sceneObject->IsActiveInHierarchy() || GetMesh() != fullMesh.Get())
        return;
    ViewChoice& choice = choices.For(*renderer);
    choice.mesh = mesh;
    // The choice carries the lightmap placement too, so the reduced mesh is lit from the same
    // region as the full one.
    choice.lightmapIndex = renderer->lightmapIndex;
    choice.lightmapScaleOffset = renderer->lightmapScaleOffset;
}

void SRPActor::Choose(ViewChoices& choices) const {
    if (!WantsLowMesh()) return;
    for (const LODItem& item : lodItems) item.Choose(choices);
}

// The figure's box.

void SRPActor::UpdateBox(const ActorSetting& setting) {
    const BoundsCullings::Box box{
        {transform->GetPosition() + offset, boundsExtents}, setting.minDistance, screenSize * setting.screenSizeFactor};
    if (cullingId >= 0)
        BoundsCullings::Instance().UpdateCullingBounds(cullingId, box);
    else
        cullingId = BoundsCullings::Instance().AddCullingBounds(box, *this, 0, isNearDistance);
}

void SRPActor::RemoveBox() { BoundsCullings::Instance().RemoveCullingBounds(std::exchange(cullingId, -1)); }

int SRPActor::OnCullingInvoke(bool active, int) {
    isNearDistance = active;
    return 1;
}

void SRPActor::ForgetView() {
    if (cullingId < 0) return;
    RemoveBox();
    isNearDistance = true;
}

int SRPActor::Update(const ActorSetting& setting) {
    // This setting needs no box: the figure counts as far at once, though a forced high mesh still
    // wins in `WantsLowMesh`.
    if (setting.flag == ActorSetting::ActorLodFlag::Low)
        isNearDistance = false, RemoveBox();
    else
        UpdateBox(setting);
    int cost = 2;
    if (WantsLowMesh())
        for (LODItem& item : lodItems) cost += item.LoadLowMesh(async);
    return cost;
}

// Its lifetime.

// Runs when all its parts are awake, as they have no size before.
void SRPActor::OnStart() {
    std::optional<Bounds> box;
    for (LODItem& item : lodItems) {
        if (!item.renderer) continue;
        item.fullMesh = item.GetMesh();
        const Bounds bounds = item.renderer->GetBounds();
        if (!box) box = bounds;
        box->Encapsulate(bounds);
        screenSize = std::max(screenSize, item.screenSize);
    }
    // The offset is a difference in world space, taken once. `UpdateBox` adds it to the current
    // position, so the box follows movement but not later turns or scaling.
    if (box) offset = box->center - transform->GetPosition(), boundsExtents = box->extents;
    isStarted = true;
    if (isEnabled) Actors::Instance().AddActor(*this);
}

void SRPActor::OnDestroy() { Actors::Instance().RemoveActor(*this); }

void SRPActor::SetEnable(bool enable) {
    // The exchange comes first so that a change before `OnStart` is remembered; `OnStart` then
    // reads the flag and signs up only if it is set.
    if (std::exchange(isEnabled, enable) == enable || !isStarted) return;
    enable ? Actors::Instance().AddActor(*this) : Actors::Instance().RemoveActor(*this);
}

void SRPActor::Dispose() {
    RemoveBox();
    isNearDistance = true;
    // Drops only this figure's share; the mesh goes back to its loader when the last holder lets
    // go.
    for (LODItem& item : lodItems) item.lowMesh = nullptr;
}

} // namespace SrpEngine::Modules
