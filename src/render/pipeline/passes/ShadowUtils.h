#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// What all kinds of shadows share.
struct ShadowUtils {
    // From the world into a texture that was drawn with these matrices.
    static Matrix4x4 GetShadowTransform(const Matrix4x4& projection, const Matrix4x4& view);
    // The same for a spot light; false if nothing throws shadows there.
    static bool ExtractSpotLightMatrix(const CullingResults& results, int light, Matrix4x4& shadow, Matrix4x4& view, Matrix4x4& projection);
    // For the passes of casters. The bias moves them: away from the light, and along their normals.
    static void SetupShadowCasterConstantBuffer(CommandBuffer& buffer, const VisibleLight& light, const Vector4& bias);
};

} // namespace SrpEngine
