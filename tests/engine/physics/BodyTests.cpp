/*
 * Checks how rigid bodies fall, slide, bounce, sleep, get pushed and cope with NaN or huge
 * numbers. The helpers put a ball, a crate or a floor into the scene, and a test then moves time
 * on, by Frame::Run for one frame or by Run for some seconds. At the fixture's 50 frames a second
 * a frame is one step of 0.02 s, and many expected numbers rest on that. Results are read from the
 * body where the simulation matters and from the transform where the shown place matters.
 */
#include "PhysicsTest.h"
#include "engine/object/text/Format.h"
#include "engine/physics/Rigidbody.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/physics/colliders/CharacterController.h"
#include "engine/physics/colliders/HeightField.h"
#include "engine/physics/colliders/HeightFieldCollider.h"
#include "engine/physics/colliders/PhysicsMaterial.h"
#include "engine/physics/colliders/SphereCollider.h"
#include "support/pictures/Allocations.h"

using namespace Engine;

namespace {

class BodyTest : public PhysicsTest {
protected:
    static Rigidbody& MakeBall(const Vector3& position) {
        return *Make<SphereCollider>(position, "ball").sceneObject->AddComponent<Rigidbody>();
    }
    static Rigidbody& MakeCrate(const Vector3& position) {
        return *Make<BoxCollider>(position, "crate").sceneObject->AddComponent<Rigidbody>();
    }
    // The upper side lies at y = 0, as the centre is at -0.5 and the box is 1 high. A ball or
    // crate 1 m high therefore rests with its middle at 0.5.
    static Collider& MakeFloor() {
        BoxCollider& floor = Make<BoxCollider>({0, -0.5f, 0}, "floor");
        floor.SetSize({100, 1, 100});
        return floor;
    }
};

TEST_F(BodyTest, FastBodiesComeToRestOnTheGround) {
    const Ref<HeightField> field = New<HeightField>();
    field->size = {64, 10, 64};
    field->SetResolution(33);
    // Heights are parts of size.y: 0.3 of 10 puts the ground at y = 3, so a crate of half-height
    // 0.5 rests at 3.5.
    std::vector<std::vector<float>> rows(33, std::vector<float>(33, 0.3f));
    field->SetHeights(0, 0, rows);
    HeightFieldCollider& ground = Make<HeightFieldCollider>({0, 0, 0});
    ground.SetHeightField(field.Get());
    Rigidbody& crate = MakeCrate({20.3f, 150, 30.1f});
    Frame::Run();
    // At 200 m/s the crate covers 4 m in one step, four times its own height. A check only of the
    // places where steps end could miss the thin surface.
    crate.SetVelocity({0, -200, 0});
    Run(5);
    EXPECT_NEAR(crate.transform->GetPosition().y, 3.5f, 0.005f);
    EXPECT_NEAR(crate.GetVelocity().Magnitude(), 0, 0.01f);
}

TEST_F(BodyTest, FallDragAndForceAreThoseOfTheLessonBook) {
    Rigidbody& free = MakeBall({0, 1000, 0});
    Rigidbody& braked = MakeBall({10, 1000, 0});
    Rigidbody& pushed = MakeBall({20, 1000, 0});
    braked.drag = 1;
    pushed.useGravity = false;
    pushed.mass = 4;
    for (int i = 0; i < 50; ++i) {
        // The force is given anew for each step and must not pile up: 8 N on 4 kg add 2 m/s in a
        // second, which is 50 steps.
        pushed.AddForce({8, 0, 0});
        Frame::Run();
    }
    EXPECT_NEAR(free.GetVelocity().y, -9.81f, 1e-3f);
    // Speed grows before the position moves, so the way is 9.81 * 0.02 * 0.02 * (1 + 2 + ... + 50)
    // = 9.81 * 0.51, a fiftieth more than the book's g / 2.
    EXPECT_NEAR(1000 - free.GetPosition().y, 9.81f / 2 * 1.02f, 1e-2f);
    // A step keeps 1 - drag * 0.02 = 0.98 of the speed and then adds gravity's share. With 0.98^50
    // = 0.364 this comes to about 6.24 m/s after 50 steps.
    EXPECT_NEAR(braked.GetVelocity().y, -9.81f * (1 - std::pow(0.98f, 50.0f)), 1e-2f);
    EXPECT_NEAR(pushed.GetVelocity().x, 2, 1e-4f);
    EXPECT_EQ(pushed.GetPosition().y, 1000);
}

TEST_F(BodyTest, BodiesEndAlikeAtAnyFrameRate) {
    std::vector<std::string> ends;
    for (const int frames : {60, 15}) {
        Time::captureFramerate = frames;
        MakeFloor();
        std::vector<Rigidbody*> crates;
        for (int i = 0; i < 6; ++i) {
            // Each crate hangs 0.3 m further out than the one below. The upper five have their
            // common middle 0.9 m out, past the lowest one's edge at 0.5, so the pile must tumble,
            // and small differences would grow.
            crates.push_back(&MakeCrate({0.3f * static_cast<float>(i), 1 + 1.5f * static_cast<float>(i), 0}));
            crates.back()->interpolate = i % 2;
        }
        Run(10);
        std::string& end = ends.emplace_back();
        // Read from the bodies, because every second crate interpolates and its transform may lag
        // behind. Comparing texts leaves no tolerance in which a difference could hide.
        for (const Rigidbody* crate : crates) end += Format("{0} {1}|", crate->GetPosition(), crate->GetRotation().EulerAngles());
        // The next round needs an empty scene, or its crates would land among these.
        SceneManager::UnloadAll();
    }
    EXPECT_EQ(ends[0], ends[1]);
}

TEST_F(BodyTest, ABarrelTopplesAndIsWhatItConsistsOf) {
    MakeFloor();
    const Ref<SceneObject> barrel = SceneObject::Make("barrel"); // whose place is its foot
    Rigidbody& body = *barrel->AddComponent<Rigidbody>();
    const Ref<SceneObject> belly = SceneObject::Make("belly", barrel->transform);
    belly->transform->SetLocalPosition({0, 1, 0});
    BoxCollider& shape = *belly->AddComponent<BoxCollider>();
    shape.SetSize({1, 2, 1});
    EXPECT_EQ(shape.GetAttachedRigidbody(), &body);
    Run(1);
    EXPECT_NEAR(barrel->transform->GetUp().y, 1, 1e-3f) << "it stands";
    // With a half-width of 0.5 and the middle 1 m up, the box tips over beyond atan(0.5 / 1) =
    // 26.6 degrees. At 35 it has to fall, towards +x.
    body.SetRotation(Quaternion::Euler(0, 0, -35));
    Run(4);
    EXPECT_NEAR(barrel->transform->GetUp().x, 1, 1e-2f) << "it lies";
    EXPECT_NEAR(belly->transform->GetPosition().y, 0.5f, 1e-2f);

    shape.SetSize({1, 2, 3}); // which lies on one side now
    Run(4);
    EXPECT_GT(shape.GetBounds().GetMin().y, -0.02f);
    belly->transform->SetParent(nullptr);
    EXPECT_EQ(shape.GetAttachedRigidbody(), nullptr);
    belly->transform->SetParent(barrel->transform);
    EXPECT_EQ(shape.GetAttachedRigidbody(), &body);
    // With its only shape switched off nothing bears the body, and it drops nearly 5 m in a
    // second, through the floor.
    shape.SetEnabled(false);
    Run(1);
    EXPECT_LT(barrel->transform->GetPosition().y, -1);
    EXPECT_EQ(shape.GetAttachedRigidbody(), nullptr);
    DestroyNow(&body);
    shape.SetEnabled(true);
    RaycastHit hit;
    EXPECT_TRUE(shape.Raycast({shape.transform->GetPosition() + Vector3{0, 9, 0}, Vector3::down}, hit, 10));
}

// Its edges lie in the way every few metres.
TEST_F(BodyTest, ABodyMayBeMadeAnewInOneFrame) {
    MakeFloor();
    Rigidbody& ball = MakeBall({0, 2, 0});
    const Ref<SceneObject> object = ball.sceneObject;
    for (int i = 0; i < 3; ++i) {
        // Destroy only requests the removal, so for a moment the old body and the new one share
        // the object. From here on ball must not be used, as it refers to the first body.
        Destroy(object->GetComponent<Rigidbody>());
        object->AddComponent<Rigidbody>();
        Run(0.1f);
    }
    EXPECT_LT(object->transform->GetPosition().y, 2);
    Run(2);
    EXPECT_NEAR(object->transform->GetPosition().y, 0.5f, 0.01f);
}

TEST_F(BodyTest, NothingStumblesOverEvenGround) {
    const Ref<SceneObject> ground = SceneObject::CreatePrimitive(PrimitiveType::Plane);
    ground->transform->SetLocalScale({5, 1, 5});
    for (const float z : {-8.0f, -5.67f, 0.0f}) {
        Rigidbody& ball = MakeBall({-20, 0.5f, z});
        Rigidbody& crate = MakeCrate({-20, 0.5f, z + 10});
        Frame::Run();
        ball.SetVelocity({5, 0, 0}), crate.SetVelocity({8, 0, 0});
        for (int i = 0; i < 200; ++i) {
            Frame::Run();
            EXPECT_NEAR(ball.GetPosition().y, 0.5f, 0.01f);
            // A crate caught by an edge would be tipped or thrown up, so the upper limit is
            // enough.
            EXPECT_LT(crate.GetPosition().y, 0.52f);
        }
        EXPECT_NEAR(ball.GetPosition().z, z, 0.01f);
    }
}

TEST_F(BodyTest, SleepersWakeWhenTheirGroundGoes) {
    Collider& floor = MakeFloor();
    Rigidbody& lower = MakeCrate({0, 0.5f, 0});
    Rigidbody& upper = MakeCrate({0, 1.5f, 0});
    Run(5);
    // An unchanged version a second later shows that nothing wrote to the transform of the
    // sleeper, not even the same place again.
    const uint32_t version = upper.transform->WorldVersion();
    Run(1);
    EXPECT_EQ(upper.transform->WorldVersion(), version) << "it sleeps";
    lower.transform->SetPosition({5, 0.5f, 0});
    Run(2);
    EXPECT_NEAR(upper.GetPosition().y, 0.5f, 0.01f);
    Run(5);
    floor.SetEnabled(false);
    Run(1);
    EXPECT_LT(upper.GetPosition().y, -1);
}

TEST_F(BodyTest, KinematicBodiesGoWhereTheyAreToldAndPushOthers) {
    MakeFloor();
    Rigidbody& lift = MakeCrate({0, 0.5f, 0});
    lift.isKinematic = true;
    Rigidbody& crate = MakeCrate({1.2f, 0.5f, 0});
    Frame::Run();
    for (int i = 1; i <= 50; ++i) {
        // 0.04 m in a step of 0.02 s make the 2 m/s that the body has to report, though no
        // velocity was set.
        lift.MovePosition({0.04f * static_cast<float>(i), 0.5f, 0});
        Frame::Run();
    }
    EXPECT_NEAR(lift.transform->GetPosition().x, 2, 1e-5f);
    EXPECT_NEAR(lift.GetVelocity().x, 2, 1e-3f);
    EXPECT_GT(crate.GetPosition().x, 2.95f);
    Run(1);
    EXPECT_EQ(lift.transform->GetPosition(), (Vector3{2, 0.5f, 0}));
    const Ref<SceneObject> deck = SceneObject::CreatePrimitive(PrimitiveType::Plane); // of triangles
    // As a child the deck becomes part of the lift's body, and has to carry the guest at 4 + 0.5 =
    // 4.5.
    deck->transform->SetParent(lift.transform);
    deck->transform->SetPosition({2, 4, 0});
    Rigidbody& guest = MakeCrate({2, 6, 0});
    Run(3);
    EXPECT_NEAR(guest.GetPosition().y, 4.5f, 0.01f);
    DestroyNow(deck.Get());

    crate.freezeRotation = true;
    crate.SetRotation(Quaternion::identity);
    crate.SetPosition({20, 7, 0});
    EXPECT_EQ(crate.transform->GetPosition(), (Vector3{20, 7, 0}));
    Run(3);
    EXPECT_NEAR(crate.GetPosition().y, 0.5f, 0.01f);
    EXPECT_EQ(crate.GetRotation(), Quaternion::identity);
}

TEST_F(BodyTest, WhatIsFrozenInTheAirLandsOnItsEdge) {
    MakeFloor();
    Rigidbody& crate = MakeCrate({0, 5, 0});
    const Quaternion tilted = Quaternion::Euler(30, 0, 0);
    crate.SetRotation(tilted);
    Run(0.1f);
    // Frozen after falling only some centimetres, so still in the air. A free crate tilted by 30
    // degrees would settle on a face; this one must keep its angle.
    crate.freezeRotation = true;
    Run(3);
    EXPECT_LT(Maths::Angle(crate.GetRotation(), tilted), 0.1f);
}

TEST_F(BodyTest, MaterialsThrowBackAndHold) {
    Collider& floor = MakeFloor();
    Rigidbody& rubber = MakeBall({0, 5, 0});
    Rigidbody& stone = MakeBall({10, 5, 0});
    // GetMaterial gives the collider a material of its own, so these changes reach neither the
    // stone nor the floor, which still has none.
    PhysicsMaterial& bouncy = *rubber.GetComponent<Collider>()->GetMaterial();
    bouncy.bounciness = 1;
    bouncy.bounceCombine = PhysicsMaterialCombine::Maximum;
    Rigidbody& sledge = MakeCrate({0, 0.5f, 20});
    Rigidbody& chest = MakeCrate({10, 0.5f, 20});
    PhysicsMaterial& ice = *sledge.GetComponent<Collider>()->GetMaterial();
    ice.dynamicFriction = 0;
    ice.frictionCombine = PhysicsMaterialCombine::Multiply;
    EXPECT_FALSE(floor.GetSharedMaterial());
    Frame::Run();
    sledge.SetVelocity({0, 0, 5}), chest.SetVelocity({0, 0, 5});
    float highest = 0;
    for (int i = 0; i < 100; ++i) {
        Frame::Run();
        // Falling 4.5 m takes about 48 frames and rising as many again. Without the limit of 60
        // the start at 5 m would satisfy the check by itself.
        if (i > 60) highest = std::max(highest, rubber.GetPosition().y);
    }
    EXPECT_GT(highest, 4.5f);
    EXPECT_NEAR(stone.GetPosition().y, 0.5f, 0.02f);
    EXPECT_NEAR(sledge.GetPosition().z, 30, 0.3f);
    // Friction of 0.6 brakes by 0.6 * 9.81 = 5.89 m/s each second, so the chest stops after 25 /
    // (2 * 5.89) = 2.12 m. The sledge goes on for 5 m/s * 2 s = 10 m.
    EXPECT_NEAR(chest.GetPosition().z, 20 + 25 / (2 * 0.6f * 9.81f), 0.2f);
}

// Two frames a step: those that interpolate are half-way in the first of them.
TEST_F(BodyTest, TransformsMayBeOnTheirWayBetweenSteps) {
    Time::captureFramerate = 100;
    Rigidbody& smooth = *SceneObject::Make("smooth")->AddComponent<Rigidbody>();
    Rigidbody& rough = *SceneObject::Make("rough")->AddComponent<Rigidbody>();
    smooth.useGravity = rough.useGravity = false;
    smooth.interpolate = true;
    smooth.SetVelocity({1, 0, 0}), rough.SetVelocity({1, 0, 0});
    Run(1);
    std::map<int, int> steps; // by length in millimetres
    for (int i = 0; i < 20; ++i) {
        const float before = smooth.transform->GetPosition().x, roughBefore = rough.transform->GetPosition().x;
        Frame::Run();
        EXPECT_NEAR(smooth.transform->GetPosition().x - before, 0.01f, 1e-4f);
        ++steps[Maths::RoundToInt((rough.transform->GetPosition().x - roughBefore) * 1000)];
        EXPECT_EQ(smooth.GetPosition(), rough.GetPosition());
    }
    // The 20 frames hold 10 steps of 1 m/s * 0.02 s = 20 mm, so the rough one stands still in half
    // of them. The smooth one moves 10 mm in each.
    EXPECT_EQ(steps, (std::map<int, int>{{0, 10}, {20, 10}}));
    // A place set from outside must not be blended with the former one, or the body would be shown
    // somewhere on the way to 100.
    smooth.transform->SetPosition({100, 0, 0});
    Frame::Run();
    EXPECT_NEAR(smooth.transform->GetPosition().x, 100, 0.03f) << "it jumped";
}

TEST_F(BodyTest, SteadyFramesAllocateNothing) {
    MakeFloor();
    for (int i = 0; i < 20; ++i) MakeCrate({static_cast<float>(i % 5), 0.5f + static_cast<float>(i / 5), 0});
    Make<BoxCollider>({0, 1, 0}).SetIsTrigger(true);
    CharacterController& hero = Make<CharacterController>({0, 1, 5});
    Rigidbody& ball = MakeBall({0, 0.5f, 20});
    size_t before = 0;
    for (int i = 0; i < 100; ++i) {
        // The first 50 rounds let buffers grow to the size they need. After that neither steps,
        // nor character moves, nor queries may allocate.
        if (i == 50) before = CountAllocations();
        ball.AddForce({1, 0, 0});
        Frame::Run();
        hero.Move({0.01f, -0.1f, 0});
        RaycastHit hit;
        Physics::Raycast({{0, 100, 0}, Vector3::down}, hit);
        Physics::SphereCast({{0, 100, 0}, Vector3::down}, 0.3f, hit);
    }
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(BodyTest, NonsenseMovesNobody) {
    MakeFloor();
    Rigidbody& crate = MakeCrate({0, 0.5f, 0});
    Rigidbody& other = MakeCrate({0, 1.5f, 0});
    Run(0.5f);
    const float nothing = std::numeric_limits<float>::quiet_NaN();
    crate.AddForce({nothing, 0, 0});
    Run(0.5f);
    crate.transform->SetPosition({0, nothing, 0});
    Run(0.5f);
    crate.MovePosition({0, nothing, 0});
    crate.mass = nothing;
    Run(0.5f);
    crate.mass = 1;
    // 1e30 squared is beyond a float's 3.4e38 and becomes infinite, while 1e12 squared is a finite
    // 1e24 that a mere test for infinity lets through.
    for (const float endless : {1e30f, 1e12f}) {
        crate.SetVelocity({0, endless, endless});
        crate.AddForce({endless, 0, 0});
        Run(0.1f);
        crate.drag = nothing;
        Run(0.1f);
        crate.drag = 0;
        crate.mass = endless;
        Run(0.5f);
        crate.mass = 1;
        BoxCollider& grown = Make<BoxCollider>({5, 0.5f, 0}); // beside them, for a moment
        // Of this size the box would reach over both crates, yet it must not push them. The same
        // is tried by scale below.
        grown.SetSize({endless, endless, endless});
        Run(0.1f);
        grown.SetSize(Vector3::one);
        grown.transform->SetLocalScale({endless, endless, endless});
        Run(0.1f);
        DestroyNow(grown.sceneObject);
        Run(0.5f);
    }
    EXPECT_NEAR(crate.transform->GetPosition().y, 0.5f, 0.02f);
    EXPECT_NEAR(other.transform->GetPosition().y, 1.5f, 0.02f);
}

} // namespace
