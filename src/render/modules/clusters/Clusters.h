#pragma once

#include "core/Singleton.h"
#include "render/modules/clusters/ClusterBuffers.h"
#include "render/modules/clusters/ClusterMaterialBinder.h"
#include "render/modules/clusters/SRPCluster.h"
#include "render/pipeline/Executers.h"

namespace Engine {
struct PassTags;
}

namespace SrpEngine::Cluster {

// Draws a scene's clusters for the main camera, where the device can.
class Clusters final : public Singleton<Clusters>, public EngineModule, public IExecute {
    ENGINE_TYPE(Clusters, Singleton<Clusters>)

public:
    void Initialize() override;
    void Dispose() override;

    void Show(SRPCluster& cluster);           // instead of the previous ones
    void Withdraw(const SRPCluster& cluster); // if it is still the one that shows

    void Execute(ProcessStep step, PipelineContext& pipelineContext) override;
    bool IsCanUseCluster(const PipelineContext& pipelineContext) const;
    void DrawOpaque(PipelineContext& pipelineContext, std::span<const int> tags); // of the passes that the camera draws

private:
    // Everything that is made for the data, from the first draw on.
    struct Drawn {
        Ref<Mesh> mesh; // the corners of a cluster, without places
        ClusterBuffers buffers;
        ClusterMaterialBinder materials;

        Drawn(const ClusterData& data, bool hasTriangles);
        ~Drawn();
    };

    bool isInitialized = false;
    WeakRef<SRPCluster> shown;
    std::unique_ptr<Drawn> drawn;
    std::vector<uint32_t> isDrawn; // by object
    bool hasChanged = false;       // since it was sent to the card
    PropertyBlock materialPropertyBlock;

    void Release() { drawn = nullptr; }
    void UpdateSurroundings();
    void DrawPasses(PipelineContext& pipelineContext, const PassTags& tags, bool ignoresAlphaTest);
};

} // namespace SrpEngine::Cluster
