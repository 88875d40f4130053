#pragma once

#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Matrix4x4.h"

#include <array>
#include <vector>

namespace Engine {

// Left, right, bottom, top, near, far; the normals point inwards.
using FrustumPlanes = std::array<Plane, 6>;

struct GeometryUtility {
    static FrustumPlanes CalculateFrustumPlanes(const Matrix4x4& worldToClip);
    static bool TestPlanesAABB(const FrustumPlanes& planes, const Bounds& box); // false if it lies wholly behind one of them
};

// Returns the box around a box that was moved by the matrix.
Bounds Move(const Bounds& box, const Matrix4x4& matrix);

} // namespace Engine
