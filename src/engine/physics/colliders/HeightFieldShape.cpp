/*
 * Lets Bullet walk over the height grid and drops the triangles that lie in holes before the
 * caller sees them. Both walks, by box and by ray, pass through LeaveOutHoles, which puts a sieve
 * between Bullet and the caller's callback.
 */
#include "engine/physics/colliders/HeightFieldShape.h"

#include <BulletCollision/CollisionShapes/btTriangleCallback.h>

namespace Engine {

// Cells are cut from (x, z) to (x + 1, z + 1), as the ground is drawn.
HeightFieldShape::HeightFieldShape(int resolution, const std::vector<float>& heights, const std::vector<bool>& holes)
    : btHeightfieldTerrainShape(resolution, resolution, heights.data(), 0.0, 1.0, 1, true), holes(holes) {}

template <class F> void HeightFieldShape::LeaveOutHoles(btTriangleCallback* callback, F find) const {
    struct Sieve final : btTriangleCallback {
        const HeightFieldShape& shape;
        btTriangleCallback& callback;

        Sieve(const HeightFieldShape& shape, btTriangleCallback& callback) : shape(shape), callback(callback) {}
        void processTriangle(btVector3* corners, int part, int index) override {
            // Finds the cell from the triangle's centre, which lies well inside it, while corners
            // lie on borders shared with other cells. Bullet's m_width counts cells, not heights:
            // with 3 heights a side it is 2, so an unscaled centre at x = 0.33 gives 0.33 + 1,
            // column 1.
            const btVector3 middle = (corners[0] + corners[1] + corners[2]) / 3 / shape.m_localScaling;
            const auto column = static_cast<size_t>(middle.x() + shape.m_width / 2),
                       row = static_cast<size_t>(middle.z() + shape.m_length / 2);
            if (!shape.holes[row * static_cast<size_t>(shape.m_width) + column]) callback.processTriangle(corners, part, index);
        }
    } sieve(*this, *callback);
    // Without holes the caller's callback is used directly, which also keeps the sieve from
    // indexing an empty list.
    find(holes.empty() ? callback : &sieve);
}

void HeightFieldShape::processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const {
    LeaveOutHoles(callback, [&](btTriangleCallback* sieve) { btHeightfieldTerrainShape::processAllTriangles(sieve, min, max); });
}

// Hides Bullet's method instead of overriding it, so it must be called on a HeightFieldShape to
// leave out the holes.
void HeightFieldShape::performRaycast(btTriangleCallback* callback, const btVector3& from, const btVector3& to) const {
    LeaveOutHoles(callback, [&](btTriangleCallback* sieve) { btHeightfieldTerrainShape::performRaycast(sieve, from, to); });
}

} // namespace Engine
