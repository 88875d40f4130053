/*
 * Culls and draws the clusters of the one set that is shown. When the main camera begins,
 * `Execute` lets that set choose the objects that clusters stand in for. `DrawOpaque` then makes
 * buffers and materials if there are none, sends the objects if they have changed, culls, and
 * draws each batch indirectly, after a depth pass if the settings want one. `hasChanged` carries
 * the news from the first step to the second.
 */
#include "render/modules/clusters/Clusters.h"

#include "engine/graphics/GraphicsInfo.h"
#include "engine/graphics/RenderQueue.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/scene/SceneObject.h"
#include "render/pipeline/SystemInfos.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/settings/ClusterSetting.h"

#include <numeric>

namespace SrpEngine::Cluster {

ENGINE_DESCRIBE(Clusters) {}

static bool HasTriangles(const ClusterSetting& setting) { return setting.useTriangleCulling && setting.triangleCullingShader; }

// The flag lets a second call pass without adding the executer again. `Dispose` clears it, so that
// the module can start anew.
void Clusters::Initialize() {
    if (!std::exchange(isInitialized, true)) Executers::Instance().AddExecuter(*this);
}

void Clusters::Dispose() {
    Release();
    isInitialized = false;
    Executers::Instance().RemoveExectuter(*this);
}

// What was made belongs to the previous data, even if the same set comes back with new ones. The
// next `DrawOpaque` makes it again.
void Clusters::Show(SRPCluster& cluster) {
    Release();
    shown = &cluster;
}

// A set may go after another has taken its place: if A shows, then B, and A is disabled now, B
// must stay.
void Clusters::Withdraw(const SRPCluster& cluster) {
    if (shown != &cluster) return;
    Release();
    shown = nullptr;
}

void Clusters::Execute(ProcessStep step, PipelineContext& pipelineContext) {
    if (step == ProcessStep::PipelineDispose) Release();
    // The change is added to what is already noted, as a frame may choose objects and never draw
    // them. Plain assignment would lose it. `shown` may be used here because the test before it
    // includes it.
    if (step == ProcessStep::CameraRenderBegin && IsCanUseCluster(pipelineContext)) hasChanged |= shown->Replace(pipelineContext, isDrawn);
}

// `Execute` and `DrawOpaque` both ask this, so that renderers are left out only where clusters can
// be drawn for them. The device is asked once, the rest each time.
bool Clusters::IsCanUseCluster(const PipelineContext& pipelineContext) const {
    constexpr int buffersOfKernels = 7, buffersOfVertices = 5;
    static const bool canDevice = SystemInfos::IsSupportComputeShader() && GraphicsInfo::GetComputeBuffers() >= buffersOfKernels &&
                                  GraphicsInfo::GetVertexBuffers() >= buffersOfVertices;
    const ClusterSetting& setting = *pipelineContext.clusterSetting;
    return canDevice && pipelineContext.IsMainCamera() && setting.useCluster && setting.cullingShader && shown && shown->IsValid();
}

// 64 triangles have 192 corners, numbered 0 to 191. No two triangles share one, so the number of a
// vertex tells both the triangle and its corner.
Clusters::Drawn::Drawn(const ClusterData& data, bool hasTriangles) : mesh(New<Mesh>()), buffers(data, hasTriangles), materials(data) {
    std::vector<int> corners(ClusterCore::ClusterIndicesCount);
    std::iota(corners.begin(), corners.end(), 0);
    mesh->SetVertices(std::vector<Vector3>(corners.size()));
    mesh->SetTriangles(corners);
    mesh->UploadMeshData(true);
}

Clusters::Drawn::~Drawn() { DestroyNow(mesh.Get()); }

void Clusters::DrawOpaque(PipelineContext& pipelineContext, std::span<const int> tags) {
    if (!IsCanUseCluster(pipelineContext)) return;
    ClusterSetting& setting = *pipelineContext.clusterSetting;
    // Buffers are made either with triangle culling or without, so a switch of it needs new ones.
    // The dirty flag is taken first, so it is cleared even when nothing has been made yet.
    if (std::exchange(setting.isDirty, false) || (drawn && drawn->buffers.hasTriangles != HasTriangles(setting))) drawn = nullptr;
    if (!drawn) {
        drawn = std::make_unique<Drawn>(*shown->clusterData, HasTriangles(setting));
        // New buffers have not been given the objects yet, so these must be sent even if `Replace`
        // found no change.
        hasChanged = true;
    }
    if (std::exchange(hasChanged, false)) drawn->buffers.SetObjects(shown->GetObjects(), isDrawn);
    UpdateSurroundings();
    const SizeSetting* size = setting.cullingSize.useSizeCulling ? &setting.cullingSize.sizeSetting : nullptr;
    pipelineContext.Record("CSCulster Culling(GPUDriven)", [&](CommandBuffer& buffer) {
        drawn->buffers.Cull(pipelineContext, buffer);
        drawn->buffers.SetGlobals(buffer);
    });
    if (setting.earlyZ.useEarlyZ) {
        // Without a limit of its own the depth pass takes that of the colour pass. A cluster that
        // fills the depth but is too small for the colour pass would hide what is behind it and
        // show nothing itself.
        const SizeSetting* sizeOfDepth = setting.earlyZ.useSizeCulling ? &setting.earlyZ.sizeSetting : size; // or there would be holes
        pipelineContext.Record("CSCulster DepthPass(GPUDriven)",
                               [&](CommandBuffer& buffer) { drawn->buffers.Sort(pipelineContext, buffer, sizeOfDepth); });
        DrawPasses(pipelineContext, std::span(&ShaderTagIds::DepthOnly, 1), !setting.earlyZ.includeAlphaTest);
    }
    // Both passes draw by the same arguments, so the clusters are sorted again with the limit of
    // this pass.
    pipelineContext.Record("CSCulster(GPUDriven)", [&](CommandBuffer& buffer) { drawn->buffers.Sort(pipelineContext, buffer, size); });
    DrawPasses(pipelineContext, tags, false);
}

// One block serves all batches, so its light and reflection are taken once, with the probes read
// at the origin. That fits because `SRPCluster` accepts an object without a light map only while
// the active scene has no light probes.
void Clusters::UpdateSurroundings() {
    static const PropertyName lightmaps("_ClusterLightmaps"), decode("Lightmap_HDR");
    materialPropertyBlock.Clear();
    materialPropertyBlock.SetTexture(lightmaps, drawn->materials.GetLightmapAtlas());
    materialPropertyBlock.SetVector(decode, {2, 1, 0, 0}); // as for renderers
    LightProbeUtility::SampleLightProbe(Vector3(), materialPropertyBlock);
    if (const Renderer* mirror = shown->GetMirror()) ReflectionProbeUtility::SampleReflectionProbe(*mirror, materialPropertyBlock);
    ForwardLight::UpdateMaterialBlock(materialPropertyBlock);
}

void Clusters::DrawPasses(PipelineContext& pipelineContext, const PassTags& tags, bool ignoresAlphaTest) {
    static const PropertyName offset("_ClusterDataIndicesOffset"), hasLightmap("LIGHTMAP_ON");
    pipelineContext.Record("CSCulster(GPUDriven)", [&](CommandBuffer& buffer) {
        for (const ClusterBatchItemData& batch : shown->clusterData->clusterBatchList) {
            if (ignoresAlphaTest && batch.renderQueue == RenderQueue::alphaTest) continue;
            Material& material = drawn->materials.GetMaterial(batch);
            if (!material.GetShader()) continue;
            // Set for each batch, as the block is shared and would otherwise keep the value of the
            // batch before.
            materialPropertyBlock.SetKeyword(hasLightmap, batch.isLightmapOn && drawn->materials.GetLightmapAtlas());
            buffer.SetGlobalInt(offset, batch.bufferOffset);
            buffer.SetInvertCulling(batch.oddNegativeScaling);
            tags.ForEachPass(*material.GetShader(), [&](int pass, uint32_t) {
                // The arguments of a batch are found by its `batchIndex`, not by its turn in this
                // loop: batch 3 begins at three times `argumentBytes`.
                buffer.DrawMeshInstancedIndirect(*drawn->mesh, 0, material, pass, drawn->buffers.GetArguments(),
                                                 static_cast<uint32_t>(ClusterBuffers::argumentBytes * batch.batchIndex),
                                                 &materialPropertyBlock);
            });
        }
        // The last batch may have been mirrored, and what is drawn next must not be turned inside
        // out.
        buffer.SetInvertCulling(false);
    });
}

} // namespace SrpEngine::Cluster
