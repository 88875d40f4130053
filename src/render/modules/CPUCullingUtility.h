#pragma once

#include "core/maths/BoundsUtility.h"

#include <algorithm>

namespace SrpEngine::Culling {

// Tests whether a box looks large enough. `SrpBoundsCal` returns its size on the screen. Jobs may call this, too.
struct CPUCullingUtility {
    // Compares the larger one of the box's shares of the screen's width and height.
    static bool SizeTest(const Bounds& box, const Matrix4x4& vpMatrix, float minScreenSizePercent) {
        const Vector2 size = Algorithm::SrpBoundsCal::CalcBoundsScreenUV(box.center, box.extents, vpMatrix);
        return std::max({size.x, size.y, 0.0f}) > minScreenSizePercent;
    }
    // Compares its longest side with the height of the view at its distance. This is cheaper, and the same all around the camera.
    static bool SizeTestInEvalute(const Vector3& cameraPos, float fov, const Bounds& box, float minScreenSizePercent) {
        return Algorithm::SrpBoundsCal::SizeTestInEvalute(cameraPos, fov, box.center, box.extents) > minScreenSizePercent;
    }
};

} // namespace SrpEngine::Culling
