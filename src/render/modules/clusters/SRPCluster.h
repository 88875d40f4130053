#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/modules/clusters/ClusterData.h"

namespace SrpEngine {
struct PipelineContext;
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
    // Chooses the objects that look the same as clusters, and leaves their renderers out of the view. The others draw themselves: what is
    // gone, off, moved, changed, transparent or lit in a way of its own. Returns whether the list or `GetObjects` has changed.
    bool Replace(PipelineContext& pipelineContext, std::vector<uint32_t>& isDrawn);
    std::span<const ClusterPerObjectDataVS> GetObjects() const { return objects; }
    const Renderer* GetMirror() const { return mirror.Get(); } // one that mirrors what they all mirror; null if they mirror no probe

private:
    struct Look {
        WeakRef<const Mesh> mesh;
        std::vector<Ref<Material>> materials;
        std::vector<ShaderValues> values; // of these
    };
    bool isDirty = false;
    std::vector<Look> looks;                     // of the renderers, as the data know them
    std::vector<ClusterPerObjectDataVS> objects; // those of the data, but exactly where the renderers are, as others draw on their surface
    WeakRef<const Renderer> mirror;

    Look FindLook(const MeshRenderer& renderer) const;
    bool IsAsKnown(size_t object) const;
    bool HasKnownLight(size_t object, const RenderSettings& settings) const;
    bool MirrorsTheSame(size_t object);
    void TryRefresh();
    void OnEnable() override { isDirty = true; }
    void OnFrame() override { TryRefresh(); }
    void OnDisable() override;
};

} // namespace SrpEngine::Cluster
