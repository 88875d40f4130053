#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Matrix4x4.h"

#include <span>

namespace SrpEngine {

struct BoundsUtility {
    static Bounds CalcBoundsInPositions(std::span<const Vector4> positions); // ignores w
};

namespace Algorithm {

// Tells how large a box is on the screen.
struct SrpBoundsCal {
    // Returns width and height as fractions of the screen's. Only for boxes in front of the camera.
    static Vector2 CalcBoundsScreenUV(const Vector3& center, const Vector3& extent, const Matrix4x4& viewProjection);
    // Returns the longest half edge divided by the half height of the view at the centre's distance.
    static float SizeTestInEvalute(const Vector3& cameraPosition, float fieldOfView, const Vector3& center, const Vector3& extents);
};

} // namespace Algorithm

} // namespace SrpEngine
