#pragma once

#include "engine/graphics/renderers/Renderer.h"
#include "render/modules/clusters/ClusterData.h"

namespace SrpEngine::Cluster {

// Clusters of a scene. One set is drawn at a time: the last that was switched on.
class SRPCluster : public Behaviour {
    ENGINE_TYPE(SRPCluster, Behaviour)

public:
    Ref<ClusterData> clusterData;
    Ref<SceneObject> clusterRoot; // things below it are in the data, and stand there for devices without clusters

    void SetDirty(bool isRefreshNow); // the data have changed
    void ShowThings(bool isOn);       // by who draws the clusters in their place

private:
    bool isDirty = false;
    std::vector<WeakRef<Renderer>> hidden;

    void TryRefresh();
    void OnEnable() override { isDirty = true; }
    void OnFrame() override { TryRefresh(); }
    void OnDisable() override;
};

} // namespace SrpEngine::Cluster
