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
    type.Field("assetMask", &SRPActor::assetMask)
        .Field("lodItems", &SRPActor::lodItems)
        .Field("async", &SRPActor::async)
        .BeforeStore<&SRPActor::Dispose>(); // or copies would take reduced meshes for their own
}

// Its meshes.

void SRPActor::LODItem::SetMesh(Mesh* mesh) {
    if (skinnedMeshRenderer)
        skinnedMeshRenderer->SetSharedMesh(mesh);
    else if (meshFilter)
        meshFilter->SetSharedMesh(mesh);
}

bool SRPActor::LODItem::IsComplete() {
    const bool hasNames = !lodBundleName.empty() && !lodAssetName.empty() && !lodSubAssetName.empty();
    if (hasNames && (skinnedMeshRenderer || meshFilter)) return true;
    if (std::exchange(isKnownIncomplete, true)) return false;
    const Transform* parent = renderer->transform->GetParent();
    Debug::LogError(hasNames
                        ? Format("SRPActor UpdateMesh异常 {0}", renderer->GetName())
                        : Format("[SrpActor] lod asset missing! {0} parent:{1}", renderer->GetName(), parent ? parent->GetName() : ""));
    return false;
}

int SRPActor::LODItem::UseLowMesh(bool async) {
    if ((isLowMeshUsed && GetMesh()) || !renderer || !IsComplete()) return 0; // a bundle may have gone with its meshes
    if (!lowMesh) lowMesh = Actors::Instance().ShareMesh(key);
    Mesh* mesh = lowMesh ? lowMesh->Load(lodBundleName, lodAssetName, lodSubAssetName, async) : nullptr;
    if (!mesh) return 1 + UseOriginalMesh();
    if (!std::exchange(isLowMeshUsed, true)) originalMesh = GetMesh();
    SetMesh(mesh);
    return 5;
}

int SRPActor::LODItem::UseOriginalMesh() {
    if (!std::exchange(isLowMeshUsed, false)) return 0;
    if (renderer) SetMesh(originalMesh.Get());
    return 5;
}

int SRPActor::UpdateMeshes() {
    const bool wantsLowMesh = forceUseLowMesh || (!isNearDistance && !forceUseHighMesh);
    int cost = 0;
    for (LODItem& item : lodItems) cost += wantsLowMesh ? item.UseLowMesh(async) : item.UseOriginalMesh();
    return cost;
}

void SRPActor::Force(bool& which, bool force) {
    if (std::exchange(which, force) != force && cullingId >= 0) UpdateMeshes();
}

// Its box.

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

int SRPActor::Update(const ActorSetting& setting) {
    if (setting.flag == ActorSetting::ActorLodFlag::Low)
        isNearDistance = false, RemoveBox();
    else
        UpdateBox(setting);
    return 2 + UpdateMeshes();
}

// Its life.

void SRPActor::OnCreate() {
    std::optional<Bounds> box;
    for (const LODItem& item : lodItems) {
        if (!item.renderer) continue;
        const Bounds bounds = item.renderer->GetBounds();
        if (!box) box = bounds;
        box->Encapsulate(bounds);
        screenSize = std::max(screenSize, item.screenSize);
    }
    if (box) offset = box->center - transform->GetPosition(), boundsExtents = box->extents;
}

void SRPActor::OnStart() {
    isStarted = true;
    if (isEnabled) Actors::Instance().AddActor(*this);
}

void SRPActor::OnDestroy() { Actors::Instance().RemoveActor(*this); }

void SRPActor::SetEnable(bool enable) {
    if (std::exchange(isEnabled, enable) == enable || !isStarted) return;
    enable ? Actors::Instance().AddActor(*this) : Actors::Instance().RemoveActor(*this);
}

void SRPActor::Dispose() {
    RemoveBox();
    isNearDistance = true;
    for (LODItem& item : lodItems) item.UseOriginalMesh(), item.lowMesh = nullptr;
}

} // namespace SrpEngine::Modules
