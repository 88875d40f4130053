/*
 * Draws a layer as instanced flat patches, which it culls and sorts by level of detail on the CPU.
 * Prepare starts a job that finds visibility and level for each patch; Draw waits for it, gathers
 * the visible patches into one batch per level, and uploads all levels in a constant buffer. The
 * job works through raw pointers into patchHeights and visiblePatches, so neither may be resized
 * or freed before culling.Complete().
 */
#include "render/terrain/TerrainLayerRendererCPU.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/terrain/TerrainSetting.h"

namespace SrpEngine::Terrain {

// Each element of the constant buffer has 16 bytes and so holds four levels of 4 bytes.
static constexpr size_t mostPatches = size_t{4} * TerrainCore::PathCBufferLength;

// TryCreateTerrainRenderer asks this before it makes this renderer, because Draw writes one level
// per patch into an array of mostPatches entries.
bool TerrainLayerRendererCPU::HasRoomFor(const SRPTerrainData& data) {
    const auto [columns, rows] = data.GetPatchCounts();
    return static_cast<size_t>(columns) * static_cast<size_t>(rows) <= mostPatches;
}

TerrainLayerRendererCPU::~TerrainLayerRendererCPU() {
    // The job must end before the arrays it writes to are destroyed.
    culling.Complete();
    if (patchLodLevelBuffer) patchLodLevelBuffer->Release();
}

void TerrainLayerRendererCPU::Prepare(PipelineContext& pipelineContext) {
    // A job from an earlier camera may still run if its Draw never came, and the code below
    // reassigns its arrays.
    culling.Complete();
    material = IsDraw(pipelineContext) ? GetMaterial(pipelineContext, byDraw) : nullptr;
    if (!material) return;
    if (std::exchange(isDirty, false)) {
        TryUpdateTerrainCollider();
        UpdateMeshLod(pipelineContext.terrainSetting->patch);
        UpdatePatchHeights();
        visiblePatches.assign(patchHeights.size(), {});
        // Sized for the whole buffer and not for the patches at hand, so that the upload in Draw
        // always fills it.
        patchLodLevels.assign(mostPatches, 0);
        if (!patchLodLevelBuffer)
            patchLodLevelBuffer = New<GraphicsBuffer>(TerrainCore::PathCBufferLength, 16, GraphicsBuffer::Kind::Constant);
    }
    StartCulling(pipelineContext);
}

// With 4 columns and a side of 64, patch 6 is in column 2 and row 1, so its corner lies at (128,
// 0, 64) from the layer's object.
Vector3 TerrainLayerRendererCPU::CornerOf(size_t patch) const {
    const int columns = terrainData.GetPatchCounts()[0], id = static_cast<int>(patch), side = terrainData.patchSize[0];
    return terrainLayer.GetLayerObject()->transform->GetPosition() +
           Vector3{static_cast<float>(id % columns * side), 0, static_cast<float>(id / columns * side)};
}

// Half of the level depends on the distance, half on how flat the patch is.
static int FindLod(std::span<const Vector4> settings, float distance, float height) {
    // Distances rise, so the last setting that the patch has reached wins.
    float byDistance = 0;
    for (const Vector4& setting : settings)
        if (setting.y <= distance) byDistance = setting.x;
    const auto byHeight = std::ranges::find_if(settings, [&](const Vector4& setting) { return setting.z <= height; });
    // Say the levels are 0, 1, 2, the distances 0, 100, 200 and the heights 20, 5, 0. A patch 250
    // away with a height range of 6 gets 2 by distance and 1 by height, so 1.5 is wanted, and the
    // search below rounds up to level 2.
    const float wanted = (byDistance + (byHeight == settings.end() ? 0 : byHeight->x)) / 2;
    const auto found = std::ranges::find_if(settings, [&](const Vector4& setting) { return setting.x >= wanted; });
    return found == settings.end() ? 0 : static_cast<int>(found - settings.begin());
}

void TerrainLayerRendererCPU::StartCulling(const PipelineContext& pipelineContext) {
    const int columns = terrainData.GetPatchCounts()[0];
    const auto side = static_cast<float>(terrainData.patchSize[0]);
    // Camera, planes and settings are copied into the job, so it doesn't touch them while the
    // frame goes on. Each index writes only its own element, which needs no lock.
    const auto test = [=, origin = terrainLayer.GetLayerObject()->transform->GetPosition(),
                       eye = pipelineContext.camera->transform->GetPosition(), planes = Cameras::GetFrustumPlanes(),
                       settings = meshLodSettings, count = static_cast<size_t>(meshLodCount), heights = patchHeights.data(),
                       visible = visiblePatches.data()](int i) {
        const Vector3 corner = origin + Vector3{static_cast<float>(i % columns), 0, static_cast<float>(i / columns)} * side;
        const Bounds box = BoxOf(corner, side, heights[i]);
        visible[i] = {FindLod(std::span(settings).first(count), Maths::Distance(box.center, eye), heights[i].y - heights[i].x),
                      GeometryUtility::TestPlanesAABB(planes, box)};
    };
    culling = Jobs::ParallelFor(static_cast<int>(visiblePatches.size()), 32, test);
}

void TerrainLayerRendererCPU::Draw(PipelineContext& pipelineContext) {
    if (!material) return;
    culling.Complete();
    for (Batch& batch : batches) batch.Clear();
    for (size_t i = 0; i < visiblePatches.size(); ++i) {
        const auto lod = static_cast<size_t>(visiblePatches[i].lodIndex);
        // Patches out of view get their level too, so that the buffer is up to date for every
        // patch index.
        patchLodLevels[i] = Maths::ToInt(meshLodSettings[lod].x);
        if (visiblePatches[i].isVisible) batches[lod].Add(CornerOf(i));
    }
    patchLodLevelBuffer->SetData(std::as_bytes(std::span(patchLodLevels)));
    // There is no renderer to pass; the base versions of the lightmap and reflection updates
    // ignore it and use the data and the camera.
    UpdateMaterialProperty(pipelineContext, nullptr, false, false);
    UpdatePatchProperty();
    UpdateCausticsProperty();
    propertyBlock.SetKeyword(TerrainKeyword::KEYWORD_ENABLE_TERRAIN_CBUFFER, true);
    propertyBlock.SetConstantBuffer(TerrainShaderID::PatchsLodLevelArrayPerDraw, patchLodLevelBuffer.Get(), 0,
                                    static_cast<uint32_t>(mostPatches * sizeof(int32_t)));
    // Settings cut short by TryMeshLods leave fewer than three meshes. FindLod stays below their
    // count, so the later batches are empty, and the remainder only keeps the index in range.
    for (size_t i = 0; i < batches.size(); ++i)
        DrawBatch(pipelineContext, "TerrainLayer", batches[i], *patchLodMeshs[i % patchLodMeshs.size()], *material,
                  material->FindPass(ShaderPassName::Forward));
}

} // namespace SrpEngine::Terrain
