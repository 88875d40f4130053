#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "render/modules/clusters/ClusterData.h"

namespace Engine {
class ViewChoices;
}

namespace SrpEngine::Cluster {

// The clusters of a scene. Only one set is drawn at a time: the last one that was enabled.
class SRPCluster : public Behaviour {
    ENGINE_TYPE(SRPCluster, Behaviour)

public:
    Ref<ClusterData> clusterData;
    std::vector<Ref<MeshRenderer>> clusterRenderers; // of the data's objects, in their order. `Clusters` in the builder writes both

    void SetDirty(bool isRefreshNow); // call this when the data have changed

    bool IsValid() const; // everything that clusters need is there
    // Chooses the objects that are drawn by clusters, and leaves their renderers out of the view. Objects that are gone, off, moved or
    // changed are drawn by their renderers. Returns whether the list has changed.
    bool Replace(ViewChoices& choices, std::vector<uint32_t>& isDrawn) const;

private:
    struct Look {
        WeakRef<const Mesh> mesh;
        std::vector<Ref<Material>> materials;
    };
    bool isDirty = false;
    std::vector<Look> looks; // of the renderers, as the data know them

    bool IsAsKnown(size_t object) const;
    void TryRefresh();
    void OnEnable() override { isDirty = true; }
    void OnFrame() override { TryRefresh(); }
    void OnDisable() override;
};

} // namespace SrpEngine::Cluster
