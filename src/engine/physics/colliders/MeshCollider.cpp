/*
 * Gives a collider the triangles of a mesh through a MeshTree, which colliders of the same mesh
 * can share. Each shape adds only its own scale and holds the tree alive.
 */
#include "engine/physics/colliders/MeshCollider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/colliders/MeshTree.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

namespace Engine {

ENGINE_DESCRIBE(MeshCollider) { type.Field("sharedMesh", &MeshCollider::sharedMesh); }

namespace {

class MeshShape final : public btScaledBvhTriangleMeshShape {
public:
    MeshShape(std::shared_ptr<MeshTree> tree, const btVector3& scale)
        : btScaledBvhTriangleMeshShape(&tree->GetShape(), scale), tree(std::move(tree)) {}

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const override {
        // The job may still be building the tree that the next line searches.
        tree->Finish();
        btScaledBvhTriangleMeshShape::processAllTriangles(callback, min, max);
    }

private:
    std::shared_ptr<MeshTree> tree;
};

} // namespace

void MeshCollider::SetSharedMesh(Mesh* mesh) {
    sharedMesh = mesh;
    tree = mesh ? MeshTree::Read(*mesh) : nullptr;
    isRead = true;
    Renew();
}

std::unique_ptr<btCollisionShape> MeshCollider::MakeShape(const Vector3& scale, Vector3& middle) {
    // Reads only once, so a damaged mesh does not log its error again at each rebuild.
    if (!std::exchange(isRead, true) && sharedMesh) tree = MeshTree::Of(*sharedMesh);
    if (!tree) return nullptr;
    middle = {};
    // Bullet divides by the scale, so a flat axis gets 1e-6 instead of 0; a mirrored one such as
    // -2 keeps its sign.
    const auto divisible = [](float size) { return std::abs(size) < 1e-6f ? 1e-6f : size; };
    return std::make_unique<MeshShape>(tree, btVector3(divisible(scale.x), divisible(scale.y), divisible(scale.z)));
}

} // namespace Engine
