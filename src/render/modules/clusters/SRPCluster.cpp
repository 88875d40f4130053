#include "render/modules/clusters/SRPCluster.h"

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/clusters/Clusters.h"

namespace SrpEngine::Cluster {

ENGINE_DESCRIBE(SRPCluster) { type.Field("clusterData", &SRPCluster::clusterData).Field("clusterRoot", &SRPCluster::clusterRoot); }

void SRPCluster::SetDirty(bool isRefreshNow) {
    isDirty = true;
    if (isRefreshNow) TryRefresh();
}

void SRPCluster::TryRefresh() {
    if (!isDirty || !clusterData) return; // which may still come
    isDirty = false;
    if (IsActiveAndEnabled()) Clusters::Instance().Show(*this);
}

void SRPCluster::OnDisable() { Clusters::Instance().Withdraw(*this); }

void SRPCluster::ShowThings(bool isOn) {
    if (isOn) {
        for (const WeakRef<Renderer>& renderer : hidden)
            if (renderer) renderer->SetEnabled(true);
        hidden.clear();
    } else if (clusterRoot && hidden.empty()) {
        for (MeshRenderer* renderer : clusterRoot->transform->GetComponentsInChildren<MeshRenderer>(false))
            if (renderer->GetEnabled()) {
                renderer->SetEnabled(false);
                hidden.emplace_back(renderer);
            }
    }
}

} // namespace SrpEngine::Cluster
