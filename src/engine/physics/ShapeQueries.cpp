#include "engine/physics/ShapeQueries.h"

#include "engine/physics/colliders/HeightFieldShape.h"
#include "engine/physics/colliders/MeshTree.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <btBulletCollisionCommon.h>

#include <limits>

namespace Engine {

namespace {

constexpr double none = std::numeric_limits<double>::infinity();

// The middle of one of its two caps.
btVector3 EndOf(const btCapsuleShape& capsule) {
    btVector3 end(0, 0, 0);
    end[capsule.getUpAxis()] = capsule.getHalfHeight();
    return end;
}

// A ray, or a sphere on its way, as the shape sees it.
struct Way {
    btVector3 from, direction;
    double length, radius, slack;

    btVector3 At(double distance) const { return from + direction * distance; }
};

struct Touch {
    double distance = none;
    btVector3 normal = {0, 0, 0}; // of any length
};

btVector3 ClosestOnSegment(const btVector3& point, const btVector3& a, const btVector3& b) {
    const btVector3 way = b - a;
    const double squared = way.length2();
    return squared > 0 ? a + way * std::clamp((point - a).dot(way) / squared, 0.0, 1.0) : a;
}

// Whether the point lies over the triangle. There is some slack, so that a ray on a common edge meets one of the neighbours.
bool IsOver(const btVector3& point, const btVector3 corners[3], const btVector3& normal) {
    const double least = -1e-9 * normal.length2();
    for (int i = 0; i < 3; ++i)
        if ((corners[(i + 1) % 3] - corners[i]).cross(point - corners[i]).dot(normal) < least) return false;
    return true;
}

btVector3 ClosestOnTriangle(const btVector3& point, const btVector3 corners[3]) {
    const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    if (normal.length2() > 0 && IsOver(point, corners, normal))
        return point - normal * ((point - corners[0]).dot(normal) / normal.length2());
    btVector3 closest;
    double nearest = none;
    for (int i = 0; i < 3; ++i) {
        const btVector3 candidate = ClosestOnSegment(point, corners[i], corners[(i + 1) % 3]);
        const double distance = candidate.distance2(point);
        if (distance < nearest) nearest = distance, closest = candidate;
    }
    return closest;
}

// For what a sphere is in at its start, with the way from its closest point to the middle.
Touch TouchAtStart(const Way& way, const btVector3& aside, double depth) {
    return depth <= way.slack && aside.dot(way.direction) < 0 ? Touch{-depth, aside} : Touch();
}

// A capsule is all within the radius of a segment: tests its cylinder, then the spheres at its ends.
Touch CastOntoCapsule(const Way& way, const btVector3& a, const btVector3& b, double radius) {
    const double squaredRadius = radius * radius;
    const btVector3 aside = way.from - ClosestOnSegment(way.from, a, b);
    if (aside.length2() < squaredRadius) return TouchAtStart(way, aside, radius - aside.length());
    double first = none;
    const btVector3 axis = b - a;
    const double squaredAxis = axis.length2();
    if (squaredAxis > 0) {
        const btVector3 offset = way.from - a;
        const btVector3 fromAxis = offset - axis * (offset.dot(axis) / squaredAxis);
        const btVector3 motion = way.direction - axis * (way.direction.dot(axis) / squaredAxis);
        const double speed = motion.length2(), approach = fromAxis.dot(motion);
        const double under = approach * approach - speed * (fromAxis.length2() - squaredRadius);
        if (speed > 1e-18 && under >= 0) {
            const double distance = (-approach - std::sqrt(under)) / speed;
            const double along = (offset + way.direction * distance).dot(axis);
            if (distance >= 0 && along >= 0 && along <= squaredAxis) first = distance;
        }
    }
    for (const btVector3& end : {a, b}) {
        const btVector3 offset = way.from - end;
        const double approach = offset.dot(way.direction), under = approach * approach - offset.length2() + squaredRadius;
        if (under < 0) continue;
        const double distance = -approach - std::sqrt(under);
        if (distance >= 0) first = std::min(first, distance);
    }
    if (first > way.length) return {};
    const btVector3 middle = way.At(first);
    return {first, middle - ClosestOnSegment(middle, a, b)};
}

// Finds the first touch with a triangle that faces the motion.
class TriangleCast final : public btTriangleCallback {
public:
    TriangleCast(const Way& way, const btVector3& scale, bool isTurned) : way(way), scale(scale), isTurned(isTurned) {}

    // If the sphere starts too deep in one, all of the shape is left out: a camera that stands in the ground is not pinned there.
    Touch Get() const { return startsInside ? Touch() : touch; }
    bool IsDecided(double distance) const { return startsInside || touch.distance <= distance; }

    void processTriangle(btVector3* unscaled, int, int) override {
        const btVector3 corners[] = {unscaled[0] * scale, unscaled[isTurned ? 2 : 1] * scale, unscaled[isTurned ? 1 : 2] * scale};
        const btVector3 normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
        const double approach = -normal.dot(way.direction);
        if (approach <= 0) return;
        const double length = way.radius > 0 ? normal.length() : 1; // of which the heights are multiples
        const double height = normal.dot(way.from - corners[0]), radius = way.radius * length;
        const double distance = (height - radius) / approach; // when the sphere reaches the plane
        if (distance > std::min(touch.distance, way.length) || height < -radius) return;
        if (distance >= 0) {
            if (IsOver(way.At(distance), corners, normal)) {
                touch = {distance, normal};
                return;
            }
        } else if (way.radius > 0) {
            const btVector3 aside = way.from - ClosestOnTriangle(way.from, corners);
            if (const double depth = way.radius - aside.length(); depth > 0) {
                const Touch start = TouchAtStart(way, aside, depth);
                if (start.distance < touch.distance) touch = start;
                startsInside = startsInside || depth > way.slack;
                return;
            }
        }
        if (way.radius <= 0 || startsInside) return;
        for (int i = 0; i < 3; ++i) {
            const Touch edge = CastOntoCapsule(way, corners[i], corners[(i + 1) % 3], way.radius);
            if (edge.distance < touch.distance) touch = edge;
        }
    }

private:
    const Way& way;
    const btVector3 scale;
    const bool isTurned; // the other side is the front
    bool startsInside = false;
    Touch touch;
};

// The triangles of a box, by the numbers of its corners, whose bits tell the sides.
constexpr int boxTriangles[][3] = {{1, 3, 7}, {1, 7, 5}, {0, 4, 6}, {0, 6, 2}, {2, 6, 7}, {2, 7, 3},
                                   {0, 1, 5}, {0, 5, 4}, {4, 5, 7}, {4, 7, 6}, {0, 2, 3}, {0, 3, 1}};

Touch CastOntoBox(const Way& way, const btVector3& halfSize) {
    TriangleCast cast(way, halfSize, false);
    for (const auto& triangle : boxTriangles) {
        btVector3 corners[3];
        for (int i = 0; i < 3; ++i) corners[i] = {triangle[i] & 1 ? 1.0 : -1.0, triangle[i] & 2 ? 1.0 : -1.0, triangle[i] & 4 ? 1.0 : -1.0};
        cast.processTriangle(corners, 0, 0);
    }
    return cast.Get();
}

Touch CastOntoMesh(const Way& way, const btScaledBvhTriangleMeshShape& shape) {
    const btVector3 scale = shape.getLocalScaling(), reach = btVector3(way.radius, way.radius, way.radius) / scale.absolute();
    auto& tree = *static_cast<MeshTree*>(shape.getChildShape()->getUserPointer());
    tree.Finish();
    TriangleCast cast(way, scale, scale.x() * scale.y() * scale.z() < 0);
    const btVector3 from = way.from / scale;
    const btVector3 to = way.At(way.length + 0.01) / scale; // a little on, as trees leave out what lies at the very end
    if (way.radius > 0)
        tree.GetShape().performConvexcast(&cast, from, to, -reach, reach);
    else
        tree.GetShape().performRaycast(&cast, from, to);
    return cast.Get();
}

Touch CastOntoHeights(const Way& way, const HeightFieldShape& shape) {
    TriangleCast cast(way, {1, 1, 1}, way.radius <= 0); // Bullet shows the two ways of looking at them different sides
    if (way.radius <= 0) {
        shape.performRaycast(&cast, way.from, way.At(way.length));
        return cast.Get();
    }
    // Piece by piece, as the box round a long way has far more cells than the way.
    const btVector3 reach(way.radius, way.radius, way.radius);
    const double piece = 4 * std::max(shape.getLocalScaling().x(), way.radius);
    for (double start = 0; start <= way.length && !cast.IsDecided(start); start += piece) {
        btVector3 min = way.At(start), max = min;
        const btVector3 end = way.At(std::min(start + piece, way.length));
        min.setMin(end), max.setMax(end);
        shape.processAllTriangles(&cast, min - reach, max + reach);
    }
    return cast.Get();
}

Touch CastOnto(const Way& way, const btCollisionShape& shape) {
    switch (shape.getShapeType()) {
    case SPHERE_SHAPE_PROXYTYPE:
        return CastOntoCapsule(way, {0, 0, 0}, {0, 0, 0}, static_cast<const btSphereShape&>(shape).getRadius() + way.radius);
    case CAPSULE_SHAPE_PROXYTYPE: {
        const auto& capsule = static_cast<const btCapsuleShape&>(shape);
        const btVector3 end = EndOf(capsule);
        return CastOntoCapsule(way, -end, end, capsule.getRadius() + way.radius);
    }
    case BOX_SHAPE_PROXYTYPE: return CastOntoBox(way, static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin());
    case TERRAIN_SHAPE_PROXYTYPE: return CastOntoHeights(way, static_cast<const HeightFieldShape&>(shape));
    default: return CastOntoMesh(way, static_cast<const btScaledBvhTriangleMeshShape&>(shape));
    }
}

// The nearest of all triangles, looked for in a box that grows until it holds that one.
btVector3 ClosestOnSurface(const btVector3& point, const btConcaveShape& shape) {
    struct Nearest final : btTriangleCallback {
        btVector3 point, closest;
        double squared = none;

        void processTriangle(btVector3* corners, int, int) override {
            const btVector3 candidate = ClosestOnTriangle(point, corners);
            if (candidate.distance2(point) < squared) squared = candidate.distance2(point), closest = candidate;
        }
    } nearest;
    nearest.point = nearest.closest = point;
    btVector3 min, max, inBox = point;
    shape.getAabb(btTransform::getIdentity(), min, max);
    inBox.setMax(min), inBox.setMin(max);
    const double size = min.distance(max), farthest = inBox.distance(point) + size;
    for (double reach = farthest - size * 63 / 64; nearest.squared > reach * reach && reach < 2 * farthest; reach *= 2) {
        const btVector3 around(reach, reach, reach);
        shape.processAllTriangles(&nearest, point - around, point + around);
    }
    return nearest.closest;
}

// The closest point in a capsule, which is all within the radius of a segment.
btVector3 ClosestInCapsule(const btVector3& point, const btVector3& end, double radius) {
    const btVector3 middle = ClosestOnSegment(point, -end, end), way = point - middle;
    return way.length2() <= radius * radius ? point : middle + way.normalized() * radius;
}

btVector3 ClosestIn(const btVector3& point, const btCollisionShape& shape) {
    switch (shape.getShapeType()) {
    case SPHERE_SHAPE_PROXYTYPE: return ClosestInCapsule(point, {0, 0, 0}, static_cast<const btSphereShape&>(shape).getRadius());
    case CAPSULE_SHAPE_PROXYTYPE:
        return ClosestInCapsule(point, EndOf(static_cast<const btCapsuleShape&>(shape)),
                                static_cast<const btCapsuleShape&>(shape).getRadius());
    case BOX_SHAPE_PROXYTYPE: {
        const btVector3 halfSize = static_cast<const btBoxShape&>(shape).getHalfExtentsWithMargin();
        btVector3 closest = point;
        closest.setMax(-halfSize), closest.setMin(halfSize);
        return closest;
    }
    default: return ClosestOnSurface(point, static_cast<const btConcaveShape&>(shape));
    }
}

} // namespace

double ShapeQueries::Cast(const btCollisionObject& object, const btVector3& from, const btVector3& direction, double length, double radius,
                          double slack, btVector3& normal) {
    const btTransform& pose = object.getWorldTransform();
    const Way way{pose.invXform(from), direction * pose.getBasis(), length, radius, slack}; // a vector times a matrix: turned back
    const Touch touch = CastOnto(way, *object.getCollisionShape());
    if (touch.distance < none) normal = pose.getBasis() * touch.normal.normalized();
    return touch.distance;
}

btVector3 ShapeQueries::ClosestPoint(const btCollisionShape& shape, const btTransform& pose, const btVector3& point) {
    return pose * ClosestIn(pose.invXform(point), shape);
}

} // namespace Engine
