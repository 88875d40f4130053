#include "Benchmark.h"
#include "engine/graphics/geometry/Mesh.h"
#include "engine/object/maths/Random.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/colliders/MeshCollider.h"

#include <btBulletDynamicsCommon.h>

using namespace Engine;

namespace {

// Rough ground of 131,072 triangles.
struct Ground {
    static constexpr int cells = 256;
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    Ref<SceneObject> object = SceneObject::Make("ground");

    Ground() {
        for (int z = 0; z <= cells; ++z)
            for (int x = 0; x <= cells; ++x) {
                vertices.push_back({static_cast<float>(x), Random::Range(0.0f, 1.5f), static_cast<float>(z)});
                if (x == cells || z == cells) continue;
                const int corner = z * (cells + 1) + x, next = corner + cells + 1;
                for (const int index : {corner, next + 1, corner + 1, corner, next, next + 1}) triangles.push_back(index);
            }
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(vertices);
        mesh->SetTriangles(triangles);
        object->AddComponent<MeshCollider>()->SetSharedMesh(mesh.Get());
        RaycastHit hit;
        Physics::Raycast({Anywhere(10), Vector3::down}, hit); // waits until the triangles are in order
    }
    ~Ground() { DestroyNow(object.Get()); }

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
            const float onAb = Maths::Dot(way, aside), onAc = Maths::Dot(ray.direction, up);
            if (onAb < 0 || onAc < 0 || onAb + onAc > facing) continue;
            const float distance = Maths::Dot(ac, up) / facing;
            if (distance >= 0) nearest = std::min(nearest, distance);
        }
        return nearest;
    }
};

} // namespace

BENCHMARK("physics/ground", "us") {
    const Ground ground;
    RaycastHit hit;
    volatile float distance; // else nobody would need the search
    benchmark.Compare(
        [&] {
            Physics::Raycast({Ground::Anywhere(10000), Vector3::down}, hit, {20000});
        },
        [&] {
            distance = ground.Search({Ground::Anywhere(10000), Vector3::down});
        });
}

BENCHMARK("physics/spheres", "us") {
    const Ground ground;
    const btSphereShape sphere(0.3);
    int touches = 0;
    const auto forEachWay = [&](auto cast) {
        for (int i = 0; i < 100; ++i) {
            const Vector3 from = Ground::Anywhere(4), way = {Random::Range(-5.0f, 5.0f), -4, Random::Range(-5.0f, 5.0f)};
            touches += cast(from, from + way * 2);
        }
    };
    const auto ours = [](const Vector3& from, const Vector3& to) {
        RaycastHit hit;
        return Physics::SphereCast({from, to - from}, 0.3f, hit, {Maths::Distance(from, to)});
    };
    const auto sweep = [&](const Vector3& from, const Vector3& to) {
        btCollisionWorld::ClosestConvexResultCallback hit(ToBullet(from), ToBullet(to));
        hit.m_collisionFilterGroup = PhysicsWorld::Body;
        PhysicsWorld::Get().convexSweepTest(&sphere, ToBullet(from, {}), ToBullet(to, {}), hit);
        return hit.hasHit();
    };
    benchmark.Compare([&] { forEachWay(ours); }, [&] { forEachWay(sweep); }, 100);
}
