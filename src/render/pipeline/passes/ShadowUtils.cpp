/*
 * Holds the matrix and constant setup that shadow passes share; the methods keep no state between
 * calls.
 */
#include "render/pipeline/passes/ShadowUtils.h"

namespace SrpEngine {

Matrix4x4 ShadowUtils::GetShadowTransform(const Matrix4x4& projection, const Matrix4x4& view) {
    constexpr Vector3 half = {0.5f, 0.5f, 0.5f};
    // Applied from right to left: view, projection, then halving and shifting, so that clip values
    // from -1 to 1 become 0 to 1. For example, -0.5 ends at 0.25.
    return Matrix4x4::Translate(half) * Matrix4x4::Scale(half) * projection * view;
}

bool ShadowUtils::ExtractSpotLightMatrix(const CullingResults& results, int light, Matrix4x4& shadow, Matrix4x4& view,
                                         Matrix4x4& projection) {
    ShadowSplit split;
    const bool isSeen = results.ComputeSpotShadowMatrices(light, view, projection, split);
    // Written even when the result is false, so callers must check that first.
    shadow = GetShadowTransform(projection, view);
    return isSeen;
}

void ShadowUtils::SetupShadowCasterConstantBuffer(CommandBuffer& buffer, const VisibleLight& light, const Vector4& bias) {
    static const PropertyName shadowBias("_ShadowBias"), direction("_LightDirection");
    const Vector3 forward = light.light->transform->GetForward();
    buffer.SetGlobalVector(shadowBias, bias);
    buffer.SetGlobalVector(direction, {-forward.x, -forward.y, -forward.z, 0});
}

} // namespace SrpEngine
