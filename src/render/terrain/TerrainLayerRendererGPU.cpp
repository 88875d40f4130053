/*
 * Leaves the choice of patches and their detail to compute kernels and draws the result with
 * indirect arguments, so the processor needn't know how many patches are in view. Prepare rebuilds
 * the buffers after a change and records the culling for the current camera. PreDraw and Draw then
 * record one indirect draw per batch from what the kernels wrote, and Release can read the counts
 * back for the log. The material and depth pass that Prepare picks steer the later steps, so it
 * has to run first for each picture.
 */
#include "render/terrain/TerrainLayerRendererGPU.h"

#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "render/modules/GPUCullingUtility.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/pipeline/targets/RenderTextures.h"
#include "render/terrain/TerrainDebug.h"
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine::Terrain {

// Indexed by batch in CullPatches, so it needs a name for each of the batchCount batches.
static const std::array<PropertyName, 3> argumentNames = {TerrainShaderID::BufferWithArgs1, TerrainShaderID::BufferWithArgs2,
                                                          TerrainShaderID::BufferWithArgs3};

void TerrainLayerRendererGPU::Prepare(PipelineContext& pipelineContext) {
    const PatchSetting& setting = pipelineContext.terrainSetting->patch;
    material = setting.cullingShader && IsDraw(pipelineContext) ? GetMaterial(pipelineContext, byKernels) : nullptr;
    if (!material) return;
    // Reached only with a material, so a change that comes while nothing is drawn stays marked
    // until the buffers are needed.
    if (std::exchange(isDirty, false)) {
        UpdateBuffers(setting);
        TryUpdateTerrainCollider();
    }
    CullPatches(pipelineContext);
    // Kept for the whole picture: PreDraw draws depth only if this is not negative, and Draw tells
    // the shader by the same test whether depth is already there. A material without such a pass
    // thus goes without it in both.
    depthShaderPass = setting.usePreZPass ? material->FindPass(ShaderPassName::DepthOnly) : -1;
}

void TerrainLayerRendererGPU::UpdateBuffers(const PatchSetting& setting) {
    ClearCpBuffers();
    const auto [columns, rows] = terrainData.GetPatchCounts();
    patchCount = columns * rows;
    patchLodLevelRWTex = RenderTextures::GetRWTexture(patchCount, "TerrainLayer_PatchLodLevel", RenderTextureFormat::RFloat);
    // Each batch has room for all patches, so none can run into the next, even if every patch
    // lands in one batch. With 256 patches and three batches that is 768 entries, and the batches
    // start at 0, 256 and 512.
    patchIdsRWTex = RenderTextures::GetRWTexture(patchCount * batchCount, "TerrainLayer_PatchIds", RenderTextureFormat::RFloat);
    const std::span<const PatchBakeInfo> infos = terrainData.patchBakeInfos;
    // Has at least one element even if nothing was baked, as a buffer can't be empty and the
    // kernel has this one bound in any case.
    patchBakeInfosBuffer = New<GraphicsBuffer>(std::max(static_cast<int>(infos.size()), 1), static_cast<int>(sizeof(PatchBakeInfo)));
    patchBakeInfosBuffer->SetData(std::as_bytes(infos));
    UpdateMeshLod(setting);
    for (size_t batch = 0; batch < batchCount; ++batch) {
        // MeshOf wraps around, so a single mesh in patchLodMeshs serves all batches. The list must
        // not be empty here, or the modulo would divide by zero.
        const Mesh& mesh = MeshOf(batch);
        // The instance count, the second number, starts at 0 and is left to the kernels; the rest
        // describes the mesh and has to be written again when the meshes change.
        const Arguments arguments = {mesh.GetIndexCount(0), 0, mesh.GetIndexStart(0), mesh.GetBaseVertex(0), 0};
        bufferWithArgs[batch] = New<GraphicsBuffer>(1, static_cast<int>(sizeof(Arguments)), GraphicsBuffer::Kind::IndirectArguments);
        bufferWithArgs[batch]->SetData(std::as_bytes(std::span(arguments)));
    }
}

// Also called by the destructor and before the first build, when nothing has been made yet, hence
// the null checks. The textures are temporary ones and go back to their pool, while the buffers
// are released for good.
void TerrainLayerRendererGPU::ClearCpBuffers() {
    for (Ref<RenderTexture>* texture : {&patchLodLevelRWTex, &patchIdsRWTex}) {
        if (*texture) RenderTexture::ReleaseTemporary(texture->Get());
        *texture = nullptr;
    }
    if (patchBakeInfosBuffer) patchBakeInfosBuffer->Release();
    for (const Ref<GraphicsBuffer>& buffer : bufferWithArgs)
        if (buffer) buffer->Release();
}

void TerrainLayerRendererGPU::CullPatches(PipelineContext& pipelineContext) {
    const PatchSetting& setting = pipelineContext.terrainSetting->patch;
    ComputeShader& shader = *setting.cullingShader;
    const int clear = shader.FindKernel("CSTerrainPatchClear"), cull = shader.FindKernel("CSTerrainPatchCulling");
    // Baked records are used only if there is one for every patch. With 256 patches and 255
    // records the kernel is told to do without them.
    const bool hasBakeInfo = setting.useBakeInfoInMobile && terrainData.patchBakeInfos.size() >= static_cast<size_t>(patchCount);
    const Vector3 position = terrainLayer.GetLayerObject()->transform->GetPosition(), size = terrainData.terrainSize;
    const Vector3 eye = pipelineContext.camera->transform->GetPosition();
    const auto side = static_cast<float>(terrainData.patchSize[0]);
    pipelineContext.Record("TerrainLayer(GPUDriven)", [&](CommandBuffer& buffer) {
        // Buffers are bound per kernel, so both the clearing and the culling kernel need the
        // arguments.
        for (size_t batch = 0; batch < batchCount; ++batch)
            for (const int kernel : {clear, cull})
                buffer.SetComputeBuffer(shader, kernel, argumentNames[batch], bufferWithArgs[batch].Get());
        buffer.SetComputeInt(shader, TerrainShaderID::PatchBatchCount, batchCount);
        // The arguments outlive the picture, as UpdateBuffers runs only after a change. They
        // therefore have to be cleared before the culling kernel fills them again.
        buffer.Dispatch(shader, clear, 1, 1, 1);

        buffer.SetComputeInt(shader, TerrainShaderID::PatchUseBakeInfo, hasBakeInfo);
        buffer.SetComputeBuffer(shader, cull, TerrainShaderID::PatchBakeInfoArray, patchBakeInfosBuffer.Get());
        buffer.SetComputeTexture(shader, cull, TerrainShaderID::PatchsLodLevelRWTex, Target::Of(*patchLodLevelRWTex));
        buffer.SetComputeTexture(shader, cull, TerrainShaderID::PatchIdsRWTex, Target::Of(*patchIdsRWTex));
        buffer.SetComputeTexture(shader, cull, TerrainShaderID::HeightmapTexture, Target::Of(terrainData.heightmap.GetHeightmap()));
        buffer.SetComputeInt(shader, TerrainShaderID::PatchsPosOSArraySize, patchCount);
        buffer.SetComputeInt(shader, TerrainShaderID::HeightmapResoulution, terrainData.heightmap.GetResolution());
        buffer.SetComputeVector(shader, TerrainShaderID::TerrainPos, {position.x, position.y, position.z, 0});
        buffer.SetComputeVector(shader, TerrainShaderID::TerrainSize, {size.x, size.y, size.z, 0});
        buffer.SetComputeVector(shader, TerrainShaderID::PatchSize, {side, static_cast<float>(terrainData.patchSize[1]), 0, 0});
        buffer.SetComputeVector(shader, TerrainShaderID::CameraPos, {eye.x, eye.y, eye.z, 0});
        buffer.SetComputeVectorArray(shader, TerrainShaderID::PatchLodSettingArray, meshLodSettings);
        buffer.SetComputeInt(shader, TerrainShaderID::PatchMaxLodCount, meshLodCount);
        Culling::GPUCullingUtility::UseFrustumCulling(pipelineContext, buffer, shader);
        Culling::GPUCullingUtility::UseHizCulling(pipelineContext, buffer, shader, cull);
        // Rounds up to groups of 64 patches: 64 patches take one group, 65 take two. The last
        // group may reach beyond the last patch, so the kernel is also given patchCount.
        buffer.Dispatch(shader, cull, (patchCount + 63) / 64, 1, 1);
    });
}

void TerrainLayerRendererGPU::PreDraw(PipelineContext& pipelineContext) {
    if (material && depthShaderPass >= 0) DrawPatches(pipelineContext, "TerrainLayer(GPUDriven+PreZ)", depthShaderPass, false);
}

void TerrainLayerRendererGPU::Draw(PipelineContext& pipelineContext) {
    if (material)
        DrawPatches(pipelineContext, "TerrainLayer(GPUDriven)", material->FindPass(ShaderPassName::Forward), depthShaderPass >= 0);
}

// Depth and colour both come through here and read the same kernel results, so the two passes
// cover the same patches at the same detail.
void TerrainLayerRendererGPU::DrawPatches(PipelineContext& pipelineContext, std::string_view name, int pass, bool usePreZPass) {
    UpdateMaterialProperty(pipelineContext, nullptr, true, usePreZPass);
    UpdatePatchProperty();
    propertyBlock.SetTexture(TerrainShaderID::PatchsLodLevelRWTex, patchLodLevelRWTex.Get());
    propertyBlock.SetTexture(TerrainShaderID::PatchIdsRWTex, patchIdsRWTex.Get());
    UpdateCausticsProperty();
    pipelineContext.Record(name, [&](CommandBuffer& buffer) {
        for (size_t batch = 0; batch < batchCount; ++batch) {
            // Tells the shader where the batch starts in patchIdsRWTex. It is recorded as a
            // command between the draws because they all share one property block.
            buffer.SetGlobalInt(TerrainShaderID::PatchIdOffset, patchCount * static_cast<int>(batch));
            buffer.DrawMeshInstancedIndirect(MeshOf(batch), 0, *material, pass, *bufferWithArgs[batch], 0, &propertyBlock);
        }
    });
}

void TerrainLayerRendererGPU::Release(PipelineContext& pipelineContext) {
    // Without a material nothing was culled for this picture, and the argument buffers may not
    // even exist.
    if (!material || !pipelineContext.terrainSetting->patch.analyze.useDebguInfo) return;
    std::string text;
    uint32_t total = 0;
    for (size_t batch = 0; batch < batchCount; ++batch) {
        Arguments arguments;
        bufferWithArgs[batch]->GetData(std::as_writable_bytes(std::span(arguments)));
        // The card has written the instance count by now. A mesh with 6144 indices has 2048 faces,
        // so 10 instances add 20480 to the total.
        const uint32_t count = arguments[1], faces = arguments[0] / 3;
        text += Format("【lod{0}】数量={1} 面数={2}    ", batch, count, faces);
        total += count * faces;
    }
    TerrainDebug::terrainTriangleCount = static_cast<int>(total);
    Debug::Log(Format("总面数={0} \n", total) + text);
}

} // namespace SrpEngine::Terrain
