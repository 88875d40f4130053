#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/jobs/Jobs.h"

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

namespace Engine {

// The triangles of a mesh, in a tree by which queries look at few of them. All colliders of the mesh share it; a job builds it.
class MeshTree {
public:
    // `Of` takes the mesh as it was last read, `Read` as it is now. Null if it has no triangles or, with an error in the log, is damaged.
    static std::shared_ptr<MeshTree> Of(const Mesh& mesh);
    static std::shared_ptr<MeshTree> Read(const Mesh& mesh);
    ~MeshTree();

    btBvhTriangleMeshShape& GetShape() const { return *shape; }
    void Finish() { ordering.Complete(); } // must be called before any query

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
