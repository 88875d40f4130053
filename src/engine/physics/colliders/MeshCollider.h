#pragma once

#include "engine/physics/colliders/Collider.h"

namespace Engine {

class Mesh;
class MeshTree;

// The front sides of a mesh as it was when it was assigned.
class MeshCollider final : public Collider {
    ENGINE_TYPE(MeshCollider, Collider)

public:
    Mesh* GetSharedMesh() const { return sharedMesh.Get(); }
    void SetSharedMesh(Mesh* mesh);

private:
    Ref<Mesh> sharedMesh;
    std::shared_ptr<MeshTree> tree;
    bool isRead = false;

    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale, Vector3& middle) override;
};

} // namespace Engine
