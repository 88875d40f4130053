#include "render/modules/GPUCullingUtility.h"

#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/settings/CullingSetting.h"

namespace SrpEngine::Culling {

void GPUCullingUtility::UseFrustumCulling(const PipelineContext& pipelineContext, CommandBuffer& buffer, ComputeShader& cullingShader) {
    static const PropertyName frustumPlanes("_FrustumPlanes"), isUseFrustumCulling("_IsUseFrustumCulling");
    std::array<Vector4, 6> vectors;
    std::ranges::transform(Cameras::GetFrustumPlanes(), vectors.begin(), [](const Plane& plane) {
        return Vector4{plane.normal.x, plane.normal.y, plane.normal.z, plane.distance};
    });
    buffer.SetComputeVectorArray(cullingShader, frustumPlanes, vectors);
    buffer.SetComputeInt(cullingShader, isUseFrustumCulling, pipelineContext.cullingSetting->useFrustum);
}

} // namespace SrpEngine::Culling
