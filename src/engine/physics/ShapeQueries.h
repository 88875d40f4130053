#pragma once

class btCollisionObject;
class btCollisionShape;
class btTransform;
class btVector3;

namespace Engine {

// What meets a single shape. Our own, since Bullet's sweeps see triangles from both sides and shapes from within.
struct ShapeQueries {
    // How far a ray comes or, with a radius, the middle of a sphere; infinite if it passes. The direction has unit length.
    static double Cast(const btCollisionObject& object, const btVector3& from, const btVector3& direction, double length, double radius,
                       btVector3& normal);
    static btVector3 ClosestPoint(const btCollisionShape& shape, const btTransform& pose, const btVector3& point);
};

} // namespace Engine
