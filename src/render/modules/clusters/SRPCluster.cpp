#include "render/modules/clusters/SRPCluster.h"

#include "engine/graphics/Material.h"
#include "render/modules/LayerBits.h"
#include "render/modules/clusters/Clusters.h"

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

static bool IsSamePlace(const Matrix4x4& a, const Matrix4x4& b) {
    constexpr float rounding = 0.001f; // the builder may run on another processor
    return std::ranges::equal(a.values, b.values, [](float x, float y) { return std::abs(x - y) <= rounding; });
}

void SRPCluster::SetDirty(bool isRefreshNow) {
    isDirty = true;
    looks.clear();
    if (isRefreshNow) TryRefresh();
}

void SRPCluster::TryRefresh() {
    if (!isDirty || !clusterData) return; // which may still come
    isDirty = false;
    if (looks.empty())
        for (const Ref<MeshRenderer>& renderer : clusterRenderers)
            looks.push_back(renderer ? Look{MeshOf(*renderer), renderer->GetSharedMaterials()} : Look());
    if (IsAwake()) Clusters::Instance().Show(*this);
}

void SRPCluster::OnDisable() { Clusters::Instance().Withdraw(*this); }

bool SRPCluster::IsValid() const {
    return clusterData && clusterData->IsValid() && looks.size() == clusterData->clusterPerObjectDataCSList.size();
}

bool SRPCluster::IsAsKnown(size_t object) const {
    const MeshRenderer* renderer = clusterRenderers[object].Get();
    return renderer && renderer->GetEnabled() && renderer->sceneObject->IsActiveInHierarchy() && !renderer->forceRenderingOff &&
           renderer->GetDrawnLayers() & static_cast<uint32_t>(LayerBits::ofCameras) && MeshOf(*renderer) == looks[object].mesh.Get() &&
           renderer->GetSharedMaterials() == looks[object].materials &&
           IsSamePlace(renderer->transform->LocalToWorld(), clusterData->clusterPerObjectDataCSList[object].matrics);
}

bool SRPCluster::Replace(ViewChoices& choices, std::vector<uint32_t>& isDrawn) const {
    bool hasChanged = isDrawn.size() != looks.size();
    isDrawn.resize(looks.size());
    for (size_t object = 0; object < looks.size(); ++object) {
        const uint32_t isKnown = IsAsKnown(object);
        hasChanged |= std::exchange(isDrawn[object], isKnown) != isKnown;
        if (isKnown) LayerBits::LeaveOut(choices.For(*clusterRenderers[object]), LayerBits::ofCameras);
    }
    return hasChanged;
}

} // namespace SrpEngine::Cluster
