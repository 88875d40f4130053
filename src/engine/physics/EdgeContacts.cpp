/*
 * Corrects contacts between single triangles and convex bodies at the moment Bullet adds them. For
 * a contact whose normal leans away from the face, it takes the nearest edge of the triangle and
 * asks the whole surface for a neighbour across that edge. If the neighbour goes on level or
 * upwards, normal, depth and points are rewritten as if the body lay on the triangle's endless
 * plane.
 */
#include "engine/physics/EdgeContacts.h"

#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <btBulletCollisionCommon.h>

namespace Engine {

namespace {

struct Edge {
    btVector3 from, to, opposite;
};

Edge FindEdge(const btVector3* corners, const btVector3& point) {
    Edge nearest;
    double least = std::numeric_limits<double>::infinity();
    for (int i = 0; i < 3; ++i) {
        const btVector3 &from = corners[i], &to = corners[(i + 1) % 3];
        // The squared distance to the endless line through the edge. From (0,0,0) to (2,0,0) with
        // the point (1,3,0), the cross product has the squared length 36, and 36 / 4 = 9. An edge
        // without length gives NaN, which fails the comparison below.
        const double distance = (to - from).cross(point - from).length2() / from.distance2(to);
        if (distance < least) least = distance, nearest = {from, to, corners[(i + 2) % 3]};
    }
    return nearest;
}

// Does the surface go on beyond the edge, straight on or upwards?
bool GoesOn(const btConcaveShape& surface, const Edge& edge, const btVector3& face) {
    struct Search final : btTriangleCallback {
        const Edge& edge;
        const btVector3& face;
        bool isFound = false;

        Search(const Edge& edge, const btVector3& face) : edge(edge), face(face) {}
        void processTriangle(btVector3* corners, int, int) override {
            const auto isSame = [](const btVector3& a, const btVector3& b) { return a.distance2(b) < 1e-8; };
            for (int i = 0; i < 3; ++i) {
                const btVector3 &a = corners[i], &b = corners[(i + 1) % 3], &c = corners[(i + 2) % 3];
                // Both directions count, so the winding of the neighbour does not matter.
                const bool isNeighbour = (isSame(a, edge.to) && isSame(b, edge.from)) || (isSame(a, edge.from) && isSame(b, edge.to));
                // The triangle itself is found too, and is told by its third corner. A neighbour
                // may drop below the plane by a thousandth of the edge's length, 0.002 for an edge
                // of 2; beyond that the edge sticks out and keeps its contact.
                if (isNeighbour && !isSame(c, edge.opposite)) isFound = isFound || face.dot(c - edge.from) > -1e-3 * a.distance(b);
            }
        }
    } search(edge, face);
    // Whatever shares the edge also touches its middle, so a tiny box there is enough.
    const btVector3 middle = (edge.from + edge.to) / 2, around(1e-3, 1e-3, 1e-3);
    surface.processAllTriangles(&search, middle - around, middle + around);
    return search.isFound;
}

// The normal of the contact points away from the second object.
void Smooth(btManifoldPoint& contact, const btCollisionObjectWrapper& triangle, const btCollisionObjectWrapper& body,
            bool isTriangleSecond) {
    // The wrapper's shape is the single triangle, while its object still has the whole surface,
    // which must be concave itself.
    const auto& surface = static_cast<const btConcaveShape&>(*triangle.getCollisionObject()->getCollisionShape());
    const btTransform& pose = triangle.getWorldTransform();
    const btVector3* corners = static_cast<const btTriangleShape&>(*triangle.getCollisionShape()).m_vertices1;
    const double sign = isTriangleSecond ? 1 : -1;
    // A vector times a matrix turns it back, here from the world into the triangle's space. The
    // sign makes it lead from the triangle to the body.
    const btVector3 normal = sign * contact.m_normalWorldOnB * pose.getBasis();
    btVector3 face = (corners[1] - corners[0]).cross(corners[2] - corners[0]).safeNormalize();
    if (face.dot(normal) < 0) face = -face;
    const btVector3& point = isTriangleSecond ? contact.m_positionWorldOnB : contact.m_positionWorldOnA;
    if (face.dot(normal) > 0.9999 || !GoesOn(surface, FindEdge(corners, pose.invXform(point)), face)) return;

    // The contact that the body would have with an endless plane.
    const btVector3 up = pose.getBasis() * face;
    const auto& shape = static_cast<const btConvexShape&>(*body.getCollisionShape());
    const btVector3 lowest = body.getWorldTransform() * shape.localGetSupportingVertex(-up * body.getWorldTransform().getBasis());
    // Below 0 if the body is in the plane: 0.02 deep gives -0.02, and its partner on the plane
    // then lies 0.02 higher.
    const double distance = up.dot(lowest - pose * corners[0]);
    contact.m_normalWorldOnB = sign * up;
    contact.m_distance1 = distance;
    contact.m_positionWorldOnA = isTriangleSecond ? lowest : lowest - up * distance;
    contact.m_positionWorldOnB = isTriangleSecond ? lowest - up * distance : lowest;
    const auto &a = isTriangleSecond ? body : triangle, &b = isTriangleSecond ? triangle : body;
    // Bullet refreshes lasting contacts from the local points, so without these the old places
    // would come back.
    contact.m_localPointA = a.getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnA);
    contact.m_localPointB = b.getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnB);
}

bool IsTriangle(const btCollisionObjectWrapper& object) { return object.getCollisionShape()->getShapeType() == TRIANGLE_SHAPE_PROXYTYPE; }

bool Adjust(btManifoldPoint& contact, const btCollisionObjectWrapper* a, int, int, const btCollisionObjectWrapper* b, int, int) {
    if (IsTriangle(*a) || IsTriangle(*b)) Smooth(contact, IsTriangle(*b) ? *b : *a, IsTriangle(*b) ? *a : *b, IsTriangle(*b));
    return true;
}

} // namespace

void EdgeContacts::Install() { gContactAddedCallback = &Adjust; }

} // namespace Engine
