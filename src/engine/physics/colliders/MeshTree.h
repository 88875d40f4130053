#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/jobs/Jobs.h"

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

namespace Engine {

// The triangles of a mesh, in an order in which few are looked at; one for all colliders of the mesh. A job makes the order.
class MeshTree {
public:
    // As the mesh was when it was last read; as it is now. None if it has no triangles or, with an error, if it is damaged.
    static std::shared_ptr<MeshTree> Of(const Mesh& mesh);
    static std::shared_ptr<MeshTree> Read(const Mesh& mesh);
    ~MeshTree();

    btBvhTriangleMeshShape& GetShape() const { return *shape; }
    void Finish() { ordering.Complete(); } // comes before its triangles are looked for

private:
    const int mesh;
    const std::vector<Vector3> vertices;
    const std::vector<int> indices;
    std::unique_ptr<btTriangleIndexVertexArray> triangles;
    std::unique_ptr<btBvhTriangleMeshShape> shape;
    JobHandle ordering;

    MeshTree(int mesh, std::vector<Vector3> vertices, std::vector<int> indices);
};

} // namespace Engine
