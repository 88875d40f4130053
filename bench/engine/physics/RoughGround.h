/*
 * Makes a square of ground with random heights, once as a mesh collider in the scene and once as
 * plain arrays that Search goes through without the physics engine. Both hold the same triangles,
 * so a ray can be put to either. The scene object lives until the destructor destroys it.
 */
#pragma once

#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/maths/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/colliders/MeshCollider.h"

namespace Engine {

// Rough ground of 131,072 triangles.
struct RoughGround {
    static constexpr int cells = 256;
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    Ref<SceneObject> object = SceneObject::Make("ground");

    RoughGround() {
        for (int z = 0; z <= cells; ++z)
            for (int x = 0; x <= cells; ++x) {
                vertices.push_back({static_cast<float>(x), Random::Range(0.0f, 1.5f), static_cast<float>(z)});
                // The last row and column give vertices but begin no cell: 257 * 257 vertices make
                // 256 * 256 cells of two triangles.
                if (x == cells || z == cells) continue;
                const int corner = z * (cells + 1) + x, next = corner + cells + 1;
                // Both triangles are wound so that a ray straight down has a positive facing in
                // Search, which skips those seen from behind.
                for (const int index : {corner, next + 1, corner + 1, corner, next, next + 1}) triangles.push_back(index);
            }
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(vertices);
        mesh->SetTriangles(triangles);
        object->AddComponent<MeshCollider>()->SetSharedMesh(mesh.Get());
        RaycastHit hit;
        Physics::Raycast({Anywhere(10), Vector3::down}, hit); // waits until the triangles are in order
    }
    ~RoughGround() { DestroyNow(object.Get()); }

    static Vector3 Anywhere(float height) { return {Random::Range(0.0f, 255.9f), height, Random::Range(0.0f, 255.9f)}; }

    // How far a ray goes, by a look at every triangle.
    float Search(const Ray& ray) const {
        float nearest = std::numeric_limits<float>::infinity();
        for (size_t i = 0; i < triangles.size(); i += 3) {
            const auto corner = [&](size_t number) { return vertices[static_cast<size_t>(triangles[i + number])]; };
            const Vector3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a, aside = Maths::Cross(ray.direction, ac);
            const float facing = Maths::Dot(ab, aside);
            if (facing <= 0) continue;
            const Vector3 way = ray.origin - a, up = Maths::Cross(way, ab);
            // Both values are the place within the triangle times facing, so they are compared
            // with facing, and the division waits until the ray's line is known to pass through.
            const float onAb = Maths::Dot(way, aside), onAc = Maths::Dot(ray.direction, up);
            if (onAb < 0 || onAc < 0 || onAb + onAc > facing) continue;
            const float distance = Maths::Dot(ac, up) / facing;
            // A negative distance lies behind the origin. Infinity remains if nothing is met.
            if (distance >= 0) nearest = std::min(nearest, distance);
        }
        return nearest;
    }
};

} // namespace Engine
