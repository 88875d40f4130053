/*
 * Draws terrain patches as instances of one full-resolution mesh, choosing them on the processor.
 * Prepare picks the material and, after a change, brings the patch heights up to date; Draw then
 * sorts the patches in view into batches by distance and draws batch after batch. The heights
 * shape the boxes tested against the frustum, so Prepare has to come before Draw.
 */
#include "render/terrain/TerrainLayerRendererCPUInstance.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/passes/ForwardLight.h"
#include "render/pipeline/passes/ShaderConstants.h"
#include "render/terrain/TerrainSetting.h"

#include <bit>
#include <cmath>

namespace SrpEngine::Terrain {

void TerrainLayerRendererCPUInstance::Prepare(PipelineContext& pipelineContext) {
    material = IsDraw(pipelineContext) ? GetMaterial(pipelineContext, byKernels) : nullptr;
    // Without a material the exchange is not reached, so isDirty stays set and the update is made
    // up for in the first picture that draws.
    if (!material || !std::exchange(isDirty, false)) return;
    TryUpdateTerrainCollider();
    UpdatePatchHeights();
}

void TerrainLayerRendererCPUInstance::Draw(PipelineContext& pipelineContext) {
    if (!material) return;
    PatchCull(pipelineContext);
    UpdateMaterialProperty(pipelineContext, nullptr, false, false);
    UpdatePatchProperty();
    propertyBlock.SetFloat(TerrainShaderID::PatchLift, 1);
    const Ref<Mesh> mesh = GetPatchMesh(terrainData.patchSize[0], GetFullResolution(), true);
    const int nearPass = material->FindPass(ShaderPassName::Forward), midPass = material->FindPass(ShaderPassName::Forward_Mid);
    const int farPass = midPass < 0 ? nearPass : midPass; // other materials may lack it
    for (const Batch& batch : batches)
        DrawBatch(pipelineContext, "DrawCPUTerrain", batch, *mesh, *material, &batch == &batches[0] ? nearPass : farPass);
}

void TerrainLayerRendererCPUInstance::PatchCull(const PipelineContext& pipelineContext) {
    const PatchSetting& setting = pipelineContext.terrainSetting->patch;
    const Transform& eye = *pipelineContext.camera->transform;
    const Vector3 origin = terrainLayer.GetLayerObject()->transform->GetPosition(), from = eye.GetPosition() - origin;
    const auto side = static_cast<float>(terrainData.patchSize[0]);
    const auto [columns, rows] = terrainData.GetPatchCounts();
    for (Batch& batch : batches) batch.Clear();

    // The land before the camera, however it is tilted. When it looks down, also the land behind it that it sees.
    const Quaternion turn = Quaternion::Euler(0, eye.GetEulerAngles().y, 0);
    const Vector3 right = turn * Vector3::right * setting.cpuTerrainViewHalfWidth, forward = turn * Vector3::forward;
    float back = 0;
    // The corners are turned by the camera's full rotation but measured along its level heading,
    // so looking down can give a negative reach. It stays 0 if no corner lies behind.
    for (const Vector3& corner : Cameras::GetFrustumCorners()) back = std::min(back, Maths::Dot(eye.GetRotation() * corner, forward));
    Bounds view = Bounds::FromSize(from, {});
    for (const float distance : {std::max(back, -setting.cpuTerrainViewDistance), setting.cpuTerrainViewDistance})
        for (const float sign : {-1.0f, 1.0f}) view.Encapsulate(from + forward * distance + right * sign);

    // One spare patch on either side, cut to the grid. With a side of 64, 130 falls into patch 2,
    // so first gives 1 and last gives 3. If the view misses the grid, first exceeds last and
    // nothing is visited.
    const auto first = [&](float at) { return std::max(Maths::ToInt(std::floor(at / side)) - 1, 0); };
    const auto last = [&](float at, int count) { return std::min(Maths::ToInt(std::floor(at / side)) + 1, count - 1); };
    // Raised to 0 before the cast, as a negative number would become a huge size_t and lift the
    // limit.
    const auto most = static_cast<size_t>(std::max(setting.cpuTerrainMaxPatch, 0));
    for (int row = first(view.GetMin().z); row <= last(view.GetMax().z, rows); ++row)
        for (int column = first(view.GetMin().x); column <= last(view.GetMax().x, columns); ++column) {
            const Vector2 heights = patchHeights[static_cast<size_t>(row * columns + column)];
            const Vector3 corner = origin + Vector3{static_cast<float>(column) * side, 0, static_cast<float>(row) * side};
            if (!GeometryUtility::TestPlanesAABB(Cameras::GetFrustumPlanes(), BoxOf(corner, side, heights))) continue;
            // Measured to the patch's centre at the terrain's base, whatever its heights, so a
            // camera high above also gets the farther batches. Exactly 60 still counts as near.
            const float distance = Maths::Distance(corner + Vector3{side, 0, side} / 2, eye.GetPosition());
            Batch& batch = batches[distance <= 60 ? 0 : distance <= 120 ? 1 : 2];
            if (batch.matrices.size() < most) batch.Add(corner);
        }
}

} // namespace SrpEngine::Terrain
