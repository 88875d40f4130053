/*
 * Keeps a scene's clusters in buffers on the card and issues the kernels that pick the visible
 * ones and sort them by batch for indirect draws. The constructor uploads what stays the same, and
 * SetObjects supplies the objects' records before they are used. Cull fills `visible` and copies
 * its counter, Sort turns these into `arguments` and a list by batch, and SetGlobals hands the
 * buffers to the drawing shaders. With `hasTriangles`, Cull goes on to single triangles, and Sort
 * orders those instead of clusters.
 */
#include "render/modules/clusters/ClusterBuffers.h"

#include "render/modules/GPUCullingUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/ClusterSetting.h"

namespace SrpEngine::Cluster {

using Culling::GPUCullingUtility;

namespace {

constexpr int groupSize = 64;
// Each entry has 4 bytes: three corners, object and batch make 5 * 4 = 20, and without the batch 4
// * 4 = 16. The kernels' structs must have the same sizes.
constexpr int triangleBytes = 20, sortedTriangleBytes = 16; // corners, object, batch; without the batch

namespace Names {
// The shaders are addressed by these strings, so a spelling such as `_ClsuterVisibleList_IN` can
// only be changed on both sides at once.
const PropertyName vertices("_ClusterVertices"), verticesScale("_ClusterVerticesScale"), verticesUVScale("_ClusterVerticesUVScale"),
    indices("_ClusterIndices"), maxCount("_ClusterMaxCount"), batchCount("_ClusterBatchCount"), perIndicesCount("_ClusterPerIndicesCount"),
    perTriangleCount("_ClusterPerTriangleCount"), clusters("_ClusterClusterDataArray"), counters("_ClusterCounters"),
    visibleIn("_ClsuterVisibleList_IN"), visibleOut("_ClsuterVisibleList_OUT"), trianglesIn("_TriangleVisibleList_IN"),
    trianglesOut("_TriangleVisibleList_OUT"), objects("_ClusterPerObjectDatasCS"), objectsToDraw("_ClusterPerObjectDatasVS"),
    drawnObjects("_ClusterDrawnObjects"), batches("_ClusterBatchArray"), sortedIn("_ClusterBatchVisible_IN"),
    sortedOut("_ClusterBatchVisible_OUT"), sortedTriangles("_TriangleBatchVisible_OUT"), arguments("_IndirectBufferWithArgs"),
    triangleArguments("_TriangleIndirectBufferWithArgs"), groups("_DispatchIndirectBufferWithArgs"),
    clustersToDraw("_ClusterVisibleArrayVS"), trianglesToDraw("_TriangleVisibleArrayVS"), useSize("_CusterIsUseSizeCulling"),
    sizeParams("_ClusterSizeCullingParams"), cameraParams("_ClusterCameraParams"), cameraPos("_ClusterCameraPos"),
    cameraVPMatrix("_CameraVPMatrix"), byTriangles("_CLUSTER_TRIANGLE_CULLING_ON");
}

struct ClusterBatchCS {
    int bufferOffset, clusterCount;
};

// Binds a kernel with the buffers that it reads and writes.
class Kernel {
public:
    // The references in the list are used only in here, but those to the command buffer and the
    // shader are kept, so a kernel must not outlive them.
    Kernel(CommandBuffer& buffer, ComputeShader& shader, const char* name,
           std::initializer_list<std::pair<PropertyName, const Ref<GraphicsBuffer>&>> buffers)
        : buffer(buffer), shader(shader), number(shader.FindKernel(name)) {
        for (const auto& [property, records] : buffers) buffer.SetComputeBuffer(shader, number, property, records.Get());
    }
    int GetNumber() const { return number; }
    void Run(int groups) const { buffer.Dispatch(shader, number, groups, 1, 1); }
    // Rounds up so that the last, partly filled group runs as well: 128 things take 2 groups, 130
    // take 3, and 0 take none.
    void RunForEach(int count) const { Run((count + groupSize - 1) / groupSize); }
    void Run(GraphicsBuffer& groups) const { buffer.Dispatch(shader, number, groups); }

private:
    CommandBuffer& buffer;
    ComputeShader& shader;
    const int number;
};

} // namespace

Ref<GraphicsBuffer> ClusterBuffers::Make(size_t count, int stride, Kind kind) {
    // An empty list still gives a buffer of one element, so there is something to bind. `all`
    // shares the ownership, which lets the destructor release the buffers without knowing the
    // members.
    return all.emplace_back(New<GraphicsBuffer>(std::max(static_cast<int>(count), 1), stride, kind));
}

template <class T> Ref<GraphicsBuffer> ClusterBuffers::Make(std::span<const T> records, Kind kind) {
    const Ref<GraphicsBuffer> buffer = Make(records.size(), sizeof(T), kind);
    buffer->SetData(std::as_bytes(records));
    return buffer;
}

ClusterBuffers::ClusterBuffers(const ClusterData& data, bool hasTriangles)
    : hasTriangles(hasTriangles), clusterCount(static_cast<int>(data.clusterDataCSList.size())),
      batchCount(static_cast<int>(data.clusterBatchList.size())), verticesCount(data.GetMesh().verticesCount),
      verticesScale(data.GetMesh().verticesScale), uvScale(data.GetMesh().uvScale) {
    const auto count = static_cast<size_t>(clusterCount), batchesCount = static_cast<size_t>(batchCount);
    std::vector<ClusterBatchCS> places(batchesCount);
    // Five words for each batch, zero at first. Only the first word, the number of corners in a
    // cluster, is set here. The draw of batch 2 begins at word 10, which is byte 40.
    std::vector<uint32_t> draws(5 * batchesCount);
    for (const ClusterBatchItemData& batch : data.clusterBatchList) {
        // Records are placed by `batchIndex`, not by their position in the list.
        // ClusterData::CheckNumbers has made sure that these numbers are in range and that none
        // occurs twice.
        const auto place = static_cast<size_t>(batch.batchIndex);
        places[place] = {batch.bufferOffset, batch.batchClusterCount};
        draws[5 * place] = ClusterCore::ClusterIndicesCount;
    }
    vertices = Make(data.GetMesh().vertices);
    indices = Make(data.GetMesh().indices);
    clusters = Make(std::span(data.clusterDataCSList));
    objects = Make(std::span(data.clusterPerObjectDataCSList));
    // This buffer and the next one get no contents here; SetObjects writes them.
    objectsToDraw = Make(data.clusterPerObjectDataVSList.size(), sizeof(ClusterPerObjectDataVS));
    drawnObjects = Make(data.clusterPerObjectDataCSList.size(), sizeof(uint32_t));
    batches = Make(std::span<const ClusterBatchCS>(places));
    arguments = Make(std::span<const uint32_t>(draws), Kind::IndirectArguments);
    // Sort binds this one to CSClusterClear in either mode, so it is made before the return below.
    triangleArguments = Make(std::span<const uint32_t>(draws), Kind::IndirectArguments);
    counters = Make(2, sizeof(uint32_t));
    // There is room for all clusters, so appending cannot overflow even if everything is in view.
    // The same holds for the triangles below.
    visible = Make(count, sizeof(int), Kind::Append);
    // Slots start at -1, which is not the number of any cluster.
    sorted = Make(std::span<const int>(std::vector<int>(count, -1)));
    dense = Make(count, sizeof(int));
    if (!hasTriangles) return;
    visibleTriangles = Make(count * ClusterCore::ClusterTriangleCount, triangleBytes, Kind::Append);
    sortedTriangles = Make(count * ClusterCore::ClusterTriangleCount, sortedTriangleBytes);
    // The numbers of groups in x, y and z for an indirect dispatch, one group to begin with.
    // CullTriangles binds it to the kernel that works out the real number.
    groups = Make(std::span<const uint32_t>(std::array<uint32_t, 3>{1, 1, 1}), Kind::IndirectArguments);
}

ClusterBuffers::~ClusterBuffers() {
    for (const Ref<GraphicsBuffer>& buffer : all) buffer->Release();
}

void ClusterBuffers::SetObjects(std::span<const ClusterPerObjectDataVS> places, std::span<const uint32_t> isDrawn) {
    objectsToDraw->SetData(std::as_bytes(places));
    drawnObjects->SetData(std::as_bytes(isDrawn));
}

void ClusterBuffers::Cull(const PipelineContext& pipelineContext, CommandBuffer& buffer) {
    ComputeShader& shader = *pipelineContext.clusterSetting->cullingShader;
    const Kernel cull(
        buffer, shader, "CSCulsterGPUCulling",
        {{Names::clusters, clusters}, {Names::objects, objects}, {Names::drawnObjects, drawnObjects}, {Names::visibleOut, visible}});
    buffer.SetComputeInt(shader, Names::maxCount, clusterCount);
    // An append buffer goes on from its counter, so without the reset the clusters of the last run
    // would stay in the list.
    buffer.SetCounter(*visible, 0);
    GPUCullingUtility::UseFrustumCulling(pipelineContext, buffer, shader);
    // This takes the kernel's number besides the shader, unlike the other two tests, so it has to
    // be repeated for any other kernel that uses it.
    GPUCullingUtility::UseHizCulling(pipelineContext, buffer, shader, cull.GetNumber());
    GPUCullingUtility::UseBackfaceCulling(pipelineContext, buffer, shader);
    cull.RunForEach(clusterCount);
    // Later kernels read the count from `counters`, so the copy comes after the dispatch. Clusters
    // are counted at byte 0, triangles at byte 4.
    buffer.CopyCounter(*visible, *counters, 0);
    if (hasTriangles) CullTriangles(pipelineContext, buffer);
}

void ClusterBuffers::CullTriangles(const PipelineContext& pipelineContext, CommandBuffer& buffer) {
    ComputeShader& shader = *pipelineContext.clusterSetting->triangleCullingShader;
    buffer.SetComputeInt(shader, Names::perTriangleCount, ClusterCore::ClusterTriangleCount);
    buffer.SetComputeInt(shader, Names::perIndicesCount, ClusterCore::ClusterIndicesCount);
    buffer.SetComputeFloat(shader, Names::verticesScale, verticesScale);
    // The processor doesn't know how many clusters are visible, so a single group turns the count
    // on the card into `groups`. This needs the count that Cull has just copied, and has to come
    // before the indirect dispatch below.
    Kernel(buffer, shader, "CSStatisticsTraingleDispatchCount", {{Names::counters, counters}, {Names::groups, groups}}).Run(1);
    const Kernel cull(buffer, shader, "CSTriangleGPUCulling",
                      {{Names::vertices, vertices},
                       {Names::clusters, clusters},
                       {Names::objects, objects},
                       {Names::visibleIn, visible},
                       {Names::counters, counters},
                       {Names::indices, indices},
                       {Names::trianglesOut, visibleTriangles}});
    buffer.SetCounter(*visibleTriangles, 0);
    GPUCullingUtility::UseFrustumCulling(pipelineContext, buffer, shader);
    GPUCullingUtility::UseHizCulling(pipelineContext, buffer, shader, cull.GetNumber());
    cull.Run(*groups);
    buffer.CopyCounter(*visibleTriangles, *counters, sizeof(uint32_t));
}

// Works on the results of the last Cull. `size` only matters for whole clusters and is ignored
// with `hasTriangles`.
void ClusterBuffers::Sort(const PipelineContext& pipelineContext, CommandBuffer& buffer, const SizeSetting* size) {
    ComputeShader& shader = *pipelineContext.clusterSetting->cullingShader;
    buffer.SetComputeInt(shader, Names::batchCount, batchCount);
    // Runs one group for each batch on both argument buffers, before the kernels below write their
    // counts there.
    Kernel(buffer, shader, "CSClusterClear", {{Names::arguments, arguments}, {Names::triangleArguments, triangleArguments}})
        .Run(batchCount);
    if (hasTriangles)
        SortTriangles(buffer, *pipelineContext.clusterSetting->triangleCullingShader);
    else
        SortClusters(pipelineContext, buffer, size);
}

void ClusterBuffers::SortClusters(const PipelineContext& pipelineContext, CommandBuffer& buffer, const SizeSetting* size) {
    ComputeShader& shader = *pipelineContext.clusterSetting->cullingShader;
    // Set on each call, also to 0, because the value stays with the shader and one from an earlier
    // call with `size` would still apply.
    buffer.SetComputeInt(shader, Names::useSize, size != nullptr);
    if (size) {
        const Vector3 eye = Cameras::GetCameraPosition();
        buffer.SetComputeVector(shader, Names::cameraPos, {eye.x, eye.y, eye.z, 0});
        buffer.SetComputeVector(shader, Names::cameraParams,
                                {static_cast<float>(Cameras::GetCameraWidth()), static_cast<float>(Cameras::GetCamerHeight()), 0, 0});
        buffer.SetComputeVector(shader, Names::sizeParams, {size->nearDistance, size->farDistance, size->nearSize, size->farSize});
        buffer.SetComputeMatrix(shader, Names::cameraVPMatrix, Cameras::GetVpMatrix());
    }
    Kernel(buffer, shader, "CSCulsterBatch",
           {{Names::clusters, clusters},
            {Names::objects, objects},
            {Names::visibleIn, visible},
            {Names::counters, counters},
            {Names::batches, batches},
            {Names::sortedOut, sorted},
            {Names::arguments, arguments}})
        .RunForEach(clusterCount);
    // Closes the gaps, with one group for each batch: `sorted` is read and `dense` written, and
    // the latter is what the drawing shaders get. `sortedOut` can name another buffer than above
    // since buffers are bound for each kernel separately.
    Kernel(buffer, shader, "CSClusterBatchCompaction", {{Names::batches, batches}, {Names::sortedIn, sorted}, {Names::sortedOut, dense}})
        .Run(batchCount);
}

void ClusterBuffers::SortTriangles(CommandBuffer& buffer, ComputeShader& shader) {
    Kernel(buffer, shader, "CSTriangleBatch",
           {{Names::counters, counters},
            {Names::batches, batches},
            {Names::trianglesIn, visibleTriangles},
            {Names::sortedTriangles, sortedTriangles},
            {Names::triangleArguments, triangleArguments}})
        .Run(*groups);
    // Sort has set this only for the other shader, and values are not shared between shaders.
    buffer.SetComputeInt(shader, Names::batchCount, batchCount);
    // The caller draws from `arguments` in either mode, so this kernel is given both argument
    // buffers, once the triangles have been sorted.
    Kernel(buffer, shader, "CSTriangleRender",
           {{Names::arguments, arguments},
            {Names::triangleArguments, triangleArguments},
            {Names::batches, batches},
            {Names::sortedTriangles, sortedTriangles}})
        .Run(1);
}

// Globals stay until they are set again, so with several instances this has to be called before
// the draws of each. `trianglesToDraw` gets null without `hasTriangles`; the keyword tells the
// shaders which mode is on.
void ClusterBuffers::SetGlobals(CommandBuffer& buffer) const {
    buffer.SetGlobalInt(Names::perTriangleCount, ClusterCore::ClusterTriangleCount);
    buffer.SetGlobalFloat(Names::verticesScale, verticesScale);
    buffer.SetGlobalFloat(Names::verticesUVScale, uvScale);
    buffer.SetGlobalBuffer(Names::vertices, vertices.Get());
    buffer.SetGlobalBuffer(Names::indices, indices.Get());
    buffer.SetGlobalBuffer(Names::clusters, clusters.Get());
    buffer.SetGlobalBuffer(Names::objectsToDraw, objectsToDraw.Get());
    buffer.SetGlobalBuffer(Names::clustersToDraw, dense.Get());
    buffer.SetGlobalBuffer(Names::trianglesToDraw, sortedTriangles.Get());
    buffer.SetKeyword(Names::byTriangles, hasTriangles);
}

} // namespace SrpEngine::Cluster
