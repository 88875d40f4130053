/*
 * Times a move of 100 character controllers against three bare capsule sweeps a figure. The sweeps
 * begin where the controllers stand at that moment but change a local copy of the position, so the
 * figures are moved by the first side alone.
 */
#include "Benchmark.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/RoughGround.h"
#include "engine/physics/colliders/CharacterController.h"

#include <btBulletDynamicsCommon.h>

using namespace Engine;

BENCHMARK("physics/figures", "us") { // a step over rough ground, against a capsule swept up, onwards and down
    const RoughGround ground;
    std::vector<CharacterController*> figures;
    for (int i = 0; i < 100; ++i) {
        const Ref<SceneObject> object = SceneObject::Make("figure");
        object->transform->SetPosition(RoughGround::Anywhere(3));
        figures.push_back(object->AddComponent<CharacterController>());
    }
    // Bullet's height leaves out the round ends, so this capsule is 1 + 2 * 0.5 = 2 high.
    const btCapsuleShape capsule(0.5, 1);
    const auto sweep = [&](Vector3& from, const Vector3& way) {
        btCollisionWorld::ClosestConvexResultCallback hit(ToBullet(from), ToBullet(from + way));
        hit.m_collisionFilterGroup = PhysicsWorld::Body;
        PhysicsWorld::Get().convexSweepTest(&capsule, ToBullet(from, {}), ToBullet(from + way, {}), hit);
        // The fraction stays 1 when nothing is hit, which takes the whole way.
        from += way * static_cast<float>(hit.m_closestHitFraction);
    };
    float angle = 0;
    benchmark.Compare(
        [&] {
            angle += 3;
            for (CharacterController* figure : figures) figure->Move(Quaternion::Euler(0, angle, 0) * Vector3{0, -0.1f, 0.07f});
        },
        [&] {
            for (const CharacterController* figure : figures) {
                Vector3 position = figure->transform->GetPosition();
                // Each sweep goes on from where the last one ended. Unhindered they add up to 0.3
                // - 0.4 = -0.1 in height and 0.07 onwards, as far as Move is asked to go.
                for (const Vector3& way : {Vector3{0, 0.3f, 0}, Vector3{0, 0, 0.07f}, Vector3{0, -0.4f, 0}}) sweep(position, way);
            }
        },
        100);
    for (const CharacterController* figure : figures) DestroyNow(figure->sceneObject);
}
