/*
 * Copies the triangles of a mesh, checks them and has a job build Bullet's search tree over them.
 * A table by mesh lets Of hand out a tree that is still in use, while Read makes a new one and
 * puts it in the old one's place. The table holds weak pointers, so a tree lives only as long as
 * someone outside uses it.
 */
#include "engine/physics/colliders/MeshTree.h"

#include "engine/object/ForGood.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/platform/Debug.h"

#include <btBulletCollisionCommon.h>

namespace Engine {

static std::unordered_map<int, std::weak_ptr<MeshTree>>& Trees() { // by mesh
    static auto& trees = ForGood<std::unordered_map<int, std::weak_ptr<MeshTree>>>();
    return trees;
}

// Returns what is wrong, or null if all is sound.
static const char* FindDamage(std::span<const Vector3> vertices, std::span<const int> indices) {
    // 3 << 21 indices are 2097152 triangles, three indices each.
    constexpr size_t most = 3 << 21; // as Bullet numbers triangles with 21 bits
    if (indices.size() % 3 || indices.size() > most) return "such a number of indices";
    if (std::ranges::any_of(indices, [&](int index) { return index < 0 || static_cast<size_t>(index) >= vertices.size(); }))
        return "an index without a vertex";
    // The sum is infinite or undefined as soon as one coordinate is, so one test does for three.
    if (std::ranges::any_of(vertices, [](const Vector3& vertex) { return !std::isfinite(vertex.Sum()); }))
        return "a vertex without a place";
    return nullptr;
}

// Sets the box round all triangles. Bullet would go through them six times to find it.
static void SetBox(btTriangleIndexVertexArray& triangles, std::span<const Vector3> vertices, std::span<const int> indices) {
    // Needs at least one index, which Read makes sure of. Vertices that no triangle uses do not
    // widen the box.
    Vector3 min = vertices[static_cast<size_t>(indices[0])], max = min;
    for (const int index : indices) {
        const Vector3& vertex = vertices[static_cast<size_t>(index)];
        min = Maths::Min(min, vertex), max = Maths::Max(max, vertex);
    }
    triangles.setPremadeAabb(ToBullet(min), ToBullet(max));
}

MeshTree::MeshTree(int mesh, std::vector<Vector3> positions, std::vector<int> list)
    : mesh(mesh), vertices(std::move(positions)), indices(std::move(list)) {
    // Bullet copies none of this data but keeps the pointers, so both lists are const members that
    // stay in place as long as the shape.
    btIndexedMesh part;
    part.m_numTriangles = static_cast<int>(indices.size() / 3);
    part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices.data());
    part.m_triangleIndexStride = 3 * sizeof(int);
    part.m_numVertices = static_cast<int>(vertices.size());
    part.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices.data());
    part.m_vertexStride = sizeof(Vector3);
    part.m_vertexType = PHY_FLOAT;
    triangles = std::make_unique<btTriangleIndexVertexArray>();
    triangles->addIndexedMesh(part, PHY_INTEGER);
    // Must come before the shape is made, whose constructor asks for the box.
    SetBox(*triangles, vertices, indices);
    // The last argument puts off building the tree, which the job below does.
    shape = std::make_unique<btBvhTriangleMeshShape>(triangles.get(), true, false);
    shape->setMargin(0); // else boxes rest above the ground
    shape->setUserPointer(this);
    ordering = Jobs::ParallelFor(1, 1, [tree = shape.get()](int) { tree->buildOptimizedBvh(); });
}

MeshTree::~MeshTree() {
    // The job works on the shape, so it has to end before the members go.
    Finish();
    const auto own = Trees().find(mesh);
    // After a second Read the entry may belong to a newer tree that is still alive; only a dead
    // entry is removed.
    if (own != Trees().end() && own->second.expired()) Trees().erase(own);
}

std::shared_ptr<MeshTree> MeshTree::Of(const Mesh& mesh) {
    const auto known = Trees().find(mesh.GetInstanceID());
    // Locking keeps the tree alive from here on; an entry whose tree has gone gives null, and the
    // mesh is read again.
    const std::shared_ptr<MeshTree> tree = known == Trees().end() ? nullptr : known->second.lock();
    return tree ? tree : Read(mesh);
}

std::shared_ptr<MeshTree> MeshTree::Read(const Mesh& mesh) {
    const auto refuse = [&](const char* why) {
        Debug::LogError("[MeshCollider]Read, " + mesh.name + " has " + why, &mesh);
        return nullptr;
    };
    if (!mesh.IsReadable()) return refuse("no data any more");
    std::vector<Vector3> vertices = mesh.GetVertices();
    std::vector<int> indices = mesh.GetTriangles();
    if (const char* damage = FindDamage(vertices, indices)) return refuse(damage);
    // No triangles is no damage, so nothing is logged.
    if (indices.empty()) return nullptr;
    const std::shared_ptr<MeshTree> tree(new MeshTree(mesh.GetInstanceID(), std::move(vertices), std::move(indices)));
    // Colliders that hold an earlier tree of this mesh keep it; only later calls of Of get this
    // one.
    Trees()[mesh.GetInstanceID()] = tree;
    return tree;
}

} // namespace Engine
