#pragma once

#include "engine/graphics/scene/Camera.h"

namespace SrpEngine {

// What a camera sees, as shapes and matrices.
struct CameraUtility {
    static FrustumPlanes GetFrustumPlanes(const Camera& camera) {
        return GeometryUtility::CalculateFrustumPlanes(camera.GetCullingMatrix());
    }
    // Returns the near plane's corners, then the far plane's, as the camera sees them: lower left, upper left, upper right, lower right.
    static std::array<Vector3, 8> GetFrustumCorners(const Camera& camera);
    static Bounds GetFrustumBounds(const Camera& camera); // around these corners
};

} // namespace SrpEngine
