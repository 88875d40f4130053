/*
 * Computes the eight corners of a camera's view volume and the box around them, in the space in
 * which the camera returns the corners.
 */
#include "render/pipeline/cameras/CameraUtility.h"

#include <algorithm>

namespace SrpEngine {

std::array<Vector3, 8> CameraUtility::GetFrustumCorners(const Camera& camera) {
    std::array<Vector3, 8> corners;
    std::array<Vector3, 4> side;
    camera.CalculateFrustumCorners({0, 0, 1, 1}, camera.nearClipPlane, side);
    std::ranges::copy(side, corners.begin());
    camera.CalculateFrustumCorners({0, 0, 1, 1}, camera.farClipPlane, side);
    // The far corners take indices 4 to 7, so corner i and corner i + 4 share an edge.
    std::ranges::copy(side, corners.begin() + side.size());
    return corners;
}

Bounds CameraUtility::GetFrustumBounds(const Camera& camera) {
    const std::array<Vector3, 8> corners = GetFrustumCorners(camera);
    Vector3 min = corners[0], max = corners[0];
    for (const Vector3& corner : corners) min = Maths::Min(min, corner), max = Maths::Max(max, corner);
    // For x from -2 to 6 the centre is 2 and the size is 8, the full width and not half of it.
    return Bounds::FromSize((min + max) / 2, max - min);
}

} // namespace SrpEngine
