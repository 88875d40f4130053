/*
 * Records the inputs of culling kernels into a command buffer; nothing is computed here, the
 * values take effect when the buffer runs. Frustum, depth, backface and size culling each write an
 * on/off switch on every call, so a shader used for several cameras keeps no switch from the one
 * before. The level-of-detail inputs have no switch and are also what size culling builds on.
 */
#include "render/modules/GPUCullingUtility.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/CullingSetting.h"

namespace SrpEngine::Culling {

void GPUCullingUtility::UseFrustumCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader) {
    static const PropertyName frustumPlanes("_FrustumPlanes"), isUseFrustumCulling("_IsUseFrustumCulling");
    std::array<Vector4, 6> vectors;
    std::ranges::transform(Cameras::GetFrustumPlanes(), vectors.begin(), [](const Plane& plane) {
        // A plane becomes its normal in xyz and its distance in w, so a point p lies on the side
        // of the normal if dot(xyz, p) + w is positive.
        return Vector4{plane.normal.x, plane.normal.y, plane.normal.z, plane.distance};
    });
    buffer.SetComputeVectorArray(cullingShader, frustumPlanes, vectors);
    buffer.SetComputeInt(cullingShader, isUseFrustumCulling, pipelineContext.cullingSetting->useFrustum);
}

void GPUCullingUtility::UseHizCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader,
                                      int kernel) {
    static const PropertyName isUseHizCulling("_IsUseHizCulling"), hizMipmap("_HizMipmap"), hizResParams("_HizResParams"),
        lastCameraVPMatrix("_LastCameraVPMatrix");
    RenderTexture* map = pipelineContext.lastHizMipmap;
    // The depth pyramid and the matrix below come from an earlier picture of the main camera.
    // After a jump they no longer fit what it sees, and things now in view could be culled by old
    // depth.
    const bool isOn =
        pipelineContext.cullingSetting->hiz.useHiz && map && pipelineContext.IsMainCamera() && !Cameras::HasMainCameraJumped();
    buffer.SetComputeInt(cullingShader, isUseHizCulling, isOn);
    // Bound even if the test is off, so that the kernel has something set for this name in either
    // case.
    buffer.SetComputeTexture(cullingShader, kernel, hizMipmap, map ? Target::Of(*map) : Target::None());
    if (!isOn) return;
    buffer.SetComputeVector(cullingShader, hizResParams,
                            {static_cast<float>(map->width), static_cast<float>(map->height), static_cast<float>(map->mipmapCount), 0});
    buffer.SetComputeMatrix(cullingShader, lastCameraVPMatrix, pipelineContext.lastVpMatrix);
}

void GPUCullingUtility::UseBackfaceCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader) {
    static const PropertyName isUseBackfaceCulling("_IsUseBackfaceCulling");
    buffer.SetComputeInt(cullingShader, isUseBackfaceCulling, pipelineContext.IsMainCamera());
}

void GPUCullingUtility::UseLodCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader) {
    static const PropertyName cameraVPMatrix("_CameraVPMatrix"), cameraParams("_CameraParams"), cameraPosition("_CameraPosition");
    // For other cameras nothing is written, so a kernel must not rely on these three values there.
    if (!pipelineContext.IsMainCamera()) return;
    const Vector3 eye = Cameras::GetCameraCullingPosition();
    buffer.SetComputeMatrix(cullingShader, cameraVPMatrix, Cameras::GetVpMatrix());
    buffer.SetComputeVector(cullingShader, cameraParams,
                            {static_cast<float>(Cameras::GetCameraWidth()), static_cast<float>(Cameras::GetCamerHeight()), 0, 0});
    buffer.SetComputeVector(cullingShader, cameraPosition, {eye.x, eye.y, eye.z, 0});
}

bool GPUCullingUtility::UseSizeCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader,
                                       float cullingSize, float cullingNear) {
    static const PropertyName isUseSizeCulling("_IsUseSizeCulling"), cullingSizeParams("_CullingSizeParams");
    const SizeSetting& setting = pipelineContext.cullingSetting->sizeCulling;
    const bool isOn = setting.useSize && pipelineContext.IsMainCamera();
    buffer.SetComputeInt(cullingShader, isUseSizeCulling, isOn);
    if (!isOn) return false;
    UseLodCulling(pipelineContext, buffer, cullingShader);
    // With exactly -1 both values come from the settings and a passed `cullingNear` is ignored.
    // With 0.02 and 10 the shader gets 0.02 and 10.
    const bool isBySetting = cullingSize == -1;
    buffer.SetComputeVector(cullingShader, cullingSizeParams,
                            {isBySetting ? setting.screenSizeCulling : cullingSize, isBySetting ? setting.cullingNear : cullingNear, 0, 0});
    return true;
}

} // namespace SrpEngine::Culling
