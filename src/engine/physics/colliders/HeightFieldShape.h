#pragma once

#include <BulletCollision/CollisionShapes/btHeightfieldTerrainShape.h>

#include <vector>

namespace Engine {

// Ground from which some cells are missing. Both lists must outlive it.
class HeightFieldShape final : public btHeightfieldTerrainShape {
public:
    HeightFieldShape(int resolution, const std::vector<float>& heights, const std::vector<bool>& holes);

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const override;
    void performRaycast(btTriangleCallback* callback, const btVector3& from, const btVector3& to) const;

private:
    const std::vector<bool>& holes; // row by row; empty, or one a cell

    template <class F> void LeaveOutHoles(btTriangleCallback* callback, F find) const;
};

} // namespace Engine
