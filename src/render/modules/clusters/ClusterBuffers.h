#pragma once

#include "engine/graphics/device/GraphicsBuffer.h"
#include "render/modules/clusters/ClusterData.h"
#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {
struct SizeSetting;
}

namespace SrpEngine::Cluster {

// The clusters on the card, and what kernels find out about them. The processor reads nothing of it.
class ClusterBuffers {
public:
    static constexpr int argumentBytes = 5 * sizeof(uint32_t); // of a batch's draw

    const bool hasTriangles;

    ClusterBuffers(const ClusterData& data, bool hasTriangles);
    ~ClusterBuffers();

    void SetObjects(std::span<const ClusterPerObjectDataVS> places, std::span<const uint32_t> isDrawn); // the others are left out
    void Cull(const PipelineContext& pipelineContext, CommandBuffer& buffer);
    // Sorts the visible clusters by batches, for a draw. `size` leaves out small ones.
    void Sort(const PipelineContext& pipelineContext, CommandBuffer& buffer, const SizeSetting* size);
    void SetGlobals(CommandBuffer& buffer) const;
    GraphicsBuffer& GetArguments() { return *arguments; }

private:
    const int clusterCount, batchCount;
    const uint32_t verticesCount;
    const float verticesScale, uvScale;
    std::vector<Ref<GraphicsBuffer>> all;
    Ref<GraphicsBuffer> vertices, indices, clusters, objects, objectsToDraw, drawnObjects, batches;
    Ref<GraphicsBuffer> counters, visible;        // how many clusters and triangles are in view; the clusters
    Ref<GraphicsBuffer> sorted, dense, arguments; // by batch: first with gaps
    // These exist only if single triangles are culled, too.
    Ref<GraphicsBuffer> visibleTriangles, sortedTriangles, triangleArguments, groups;

    using Kind = GraphicsBuffer::Kind;
    Ref<GraphicsBuffer> Make(size_t count, int stride, Kind kind = Kind::Structured);
    template <class T> Ref<GraphicsBuffer> Make(std::span<const T> records, Kind kind = Kind::Structured);
    void CullTriangles(const PipelineContext& pipelineContext, CommandBuffer& buffer);
    void SortClusters(const PipelineContext& pipelineContext, CommandBuffer& buffer, const SizeSetting* size);
    void SortTriangles(CommandBuffer& buffer, ComputeShader& shader);
};

} // namespace SrpEngine::Cluster
