#pragma once

class btCollisionObject;
class btCollisionShape;
class btTransform;
class btVector3;

namespace Engine {

// Queries against a single shape. We don't use Bullet's sweeps, as they see triangles from both sides and shapes from within.
struct ShapeQueries {
    // How far a ray or, with a radius, the middle of a sphere gets; infinite if it passes. The direction has unit length. A shape that the
    // sphere is in at its start counts only if it is in by up to `slack` and goes further in; then this is the depth, below 0.
    static double Cast(const btCollisionObject& object, const btVector3& from, const btVector3& direction, double length, double radius,
                       double slack, btVector3& normal);
    static btVector3 ClosestPoint(const btCollisionShape& shape, const btTransform& pose, const btVector3& point);
};

} // namespace Engine
