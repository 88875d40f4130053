#pragma once

class btCollisionObject;
class btCollisionShape;
class btTransform;
class btVector3;

namespace Engine {

// Queries against a single shape. We don't use Bullet's sweeps, as they see triangles from both sides and shapes from within.
struct ShapeQueries {
    // How far a ray or, with a radius, the middle of a sphere gets; infinite if it passes. The direction has unit length.
    static double Cast(const btCollisionObject& object, const btVector3& from, const btVector3& direction, double length, double radius,
                       btVector3& normal);
    static btVector3 ClosestPoint(const btCollisionShape& shape, const btTransform& pose, const btVector3& point);
};

} // namespace Engine
