#pragma once

#include "core/maths/BoundsUtility.h"

#include <algorithm>

namespace SrpEngine::Culling {

// Does a box look large enough? How large it does `SrpBoundsCal` tells, and `GeometryUtility` whether it is in view. Jobs may ask, too.
struct CPUCullingUtility {
    // By the larger one of the shares of the screen's width and height.
    static bool SizeTest(const Bounds& box, const Matrix4x4& vpMatrix, float minScreenSizePercent) {
        const Vector2 size = Algorithm::SrpBoundsCal::CalcBoundsScreenUV(box.center, box.extents, vpMatrix);
        return std::max({size.x, size.y, 0.0f}) > minScreenSizePercent;
    }
    // By its longest side against the height of the view at its distance. Cheaper, and the same wherever it stands around the camera.
    static bool SizeTestInEvalute(const Vector3& cameraPos, float fov, const Bounds& box, float minScreenSizePercent) {
        return Algorithm::SrpBoundsCal::SizeTestInEvalute(cameraPos, fov, box.center, box.extents) > minScreenSizePercent;
    }
};

} // namespace SrpEngine::Culling
