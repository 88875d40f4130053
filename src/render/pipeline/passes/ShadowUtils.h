#pragma once

#include "render/pipeline/PipelineContext.h"

namespace SrpEngine {

// Helpers for all kinds of shadows.
struct ShadowUtils {
    // Returns the matrix from the world into a texture that was drawn with these matrices.
    static Matrix4x4 GetShadowTransform(const Matrix4x4& projection, const Matrix4x4& view);
    // Finds the matrices of a spot light. Returns false if nothing throws shadows there.
    static bool ExtractSpotLightMatrix(const CullingResults& results, int light, Matrix4x4& shadow, Matrix4x4& view, Matrix4x4& projection);
    // Sets the values for the passes of casters. `bias` moves casters away from the light (x) and along their normals (y).
    static void SetupShadowCasterConstantBuffer(CommandBuffer& buffer, const VisibleLight& light, const Vector4& bias);
};

} // namespace SrpEngine
