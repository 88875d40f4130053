/*
 * Times single rays and batches of 100 sphere casts onto rough ground, the rays against a search
 * through the triangles and the spheres against a direct sweep in Bullet. The two sides draw their
 * own random places, so they meet similar casts, not the same ones.
 */
#include "Benchmark.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RoughGround.h"

#include <btBulletDynamicsCommon.h>

using namespace Engine;

BENCHMARK("physics/ground", "us") {
    const RoughGround ground;
    RaycastHit hit;
    volatile float distance; // else nobody would need the search
    benchmark.Compare(
        [&] {
            // The ray starts at a height of 10,000 over ground that rises to 1.5 at most, so it
            // needs a reach of about that length.
            Physics::Raycast({RoughGround::Anywhere(10000), Vector3::down}, hit, {20000});
        },
        [&] {
            distance = ground.Search({RoughGround::Anywhere(10000), Vector3::down});
        });
}

BENCHMARK("physics/spheres", "us") {
    const RoughGround ground;
    const btSphereShape sphere(0.3);
    int touches = 0;
    const auto forEachWay = [&](auto cast) {
        for (int i = 0; i < 100; ++i) {
            // Doubled, the way leads from a height of 4 down to -4, through the whole range of the
            // ground's heights.
            const Vector3 from = RoughGround::Anywhere(4), way = {Random::Range(-5.0f, 5.0f), -4, Random::Range(-5.0f, 5.0f)};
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
