/*
 * Loads small objects with one or two movement components from text, lets frames run and compares
 * where they stand and how they are turned. Signs follow the main camera, mills turn by
 * themselves, a label follows a ship, and a coin travels along a curve and calls back.
 * MakeAuthored replaces the fixture's bundle without unloading the old one, so tests that call it
 * in a loop unload it at the end of each round.
 */
#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/scene/Instantiate.h"
#include "support/TemporaryFolder.h"
#include "world/actors/CurveMove.h"
#include "world/actors/Rotators.h"

namespace Client {

// Gives Bind an object with a method to call, and counts how often that happens.
struct Counter : Sys::Object {
    ENGINE_TYPE(Counter, Sys::Object)

public:
    int calls = 0;
    void Count() { ++calls; }
};
ENGINE_DESCRIBE(Counter) {}

struct MoverTest : PhysicsTest {
    const TemporaryFolder folder;
    Ref<AssetBundle> bundle;

    ~MoverTest() override {
        SceneManager::UnloadAll();
        // The bundle is unloaded without asking whether there is one, so each test must have
        // called MakeAuthored.
        bundle->Unload(true);
    }
    // An object with these components.
    SceneObject& MakeAuthored(const std::string& components) {
        Builder::TextBundles texts;
        texts.Add("things", "thing.prefab", R"({ "components": [)" + components + "] }");
        texts.Write("things", folder / "things");
        bundle = AssetBundle::LoadFromFile(folder / "things");
        return *Instantiate(bundle->LoadAsset<SceneObject>("thing.prefab"));
    }
};

TEST_F(MoverTest, SignsFaceWhoLooksAtThem) {
    Camera& eye = *SceneObject::Make("eye")->AddComponent<Camera>();
    eye.sceneObject->tag = "MainCamera";
    // The camera looks along x and 45 degrees down. With "up" the sign stays upright and faces
    // (-1, 0, 0); with "billboard" it tilts too and looks straight back into the camera.
    eye.transform->SetEulerAngles({45, 90, 0});
    for (const auto& [axis, forward] : {std::pair{"up", Vector3{-1, 0, 0}}, {"billboard", Vector3{-1, 1, 0}.Normalized()}}) {
        const SceneObject& sign = MakeAuthored(R"({ "Billboard": { "axis": ")" + std::string(axis) + R"(" } })");
        Run(0.1f);
        EXPECT_LT(Maths::Distance(sign.transform->GetForward(), forward), 1e-3f) << axis;
        bundle->Unload(true);
    }
    // The loop has unloaded its last bundle; this empty object brings a fresh one for the
    // destructor to unload.
    MakeAuthored("");
}

TEST_F(MoverTest, TurnAsAuthored) {
    for (const char* mover : {R"({ "SelfRotate": { "y": 90 } })", R"({ "RotateThis": { "rotationSpeedX": 0, "rotationSpeedY": 90 } })"}) {
        const SceneObject& mill = MakeAuthored(mover);
        Run(1);
        // Ninety degrees a second for one second; the tolerance leaves room for a frame's share.
        EXPECT_NEAR(mill.transform->GetEulerAngles().y, 90, 2);
        bundle->Unload(true);
    }
    const SceneObject& label = MakeAuthored(R"({ "LockRotation": { "offY": 90 } })");
    // Without a parent the label keeps the angles it is given, and offY does not count.
    label.transform->SetEulerAngles({10, 20, 30});
    Run(0.1f);
    EXPECT_EQ(label.transform->GetRotation(), Quaternion::Euler(10, 20, 30));
    Transform& ship = *SceneObject::Make("ship")->transform;
    ship.SetEulerAngles({0, 180, 0});
    // From here on the ship's turn and offY decide, and the label's own tilt of 10 and 30 degrees
    // is gone.
    label.GetComponent<LockRotation>()->SetParentTransform(&ship);
    Run(0.1f);
    EXPECT_EQ(label.transform->GetRotation(), Quaternion::Euler(0, 89, 0));
}

TEST_F(MoverTest, BillboardsLookAtWhoSeesThem) {
    Camera& eye = *SceneObject::Make("Eye")->AddComponent<Camera>();
    eye.sceneObject->tag = "MainCamera";
    eye.transform->SetEulerAngles({30, 40, 0});
    // The camera is turned by 40 degrees and looks 30 down. Facing it means 40 + 180 = 220, and
    // for "billboard" also 30 up, written as 330.
    for (const auto& [axis, angles] : {std::pair{"up", Vector3{0, 220, 0}}, {"billboard", {330, 220, 0}}}) {
        const SceneObject& sign = MakeAuthored(R"({ "lss.Billboard": { "axis": ")" + std::string(axis) + "\" } }");
        Run(0.1f);
        EXPECT_LT(Maths::Distance(sign.transform->GetForward(), Quaternion::Euler(angles) * Vector3::forward), 0.001f) << axis;
        bundle->Unload(true);
    }
    MakeAuthored("");
}

TEST_F(MoverTest, AnimatorsMayBeginLater) {
    const SceneObject& door = MakeAuthored(R"({ "Animator": {} }, { "DelayAnimator": { "delayTime": 0.5 } })");
    Time::captureFramerate = 10;
    int frames = 0;
    // The first frame is run before counting starts, so 24 means the 25th frame: 25 * 0.02 = 0.5
    // seconds. Counted by frames of a tenth of a second it would be about 5. The bound of 100 ends
    // the loop if the animator never starts.
    for (Frame::Run(); !door.GetComponent<Animator>()->GetEnabled() && frames < 100; Frame::Run()) ++frames;
    EXPECT_EQ(frames, 24); // steps of 0.02 seconds, however long a frame is
}

TEST_F(MoverTest, CurvesLeadToWhereItShallGo) {
    // The curve is 1 from beginning to end. Halfway, y is therefore already at 1 and not at 2.5,
    // the middle between 4 and 1.
    const SceneObject& coin = MakeAuthored(R"({ "CurveMove": { "elasticY": { "keys": [{ "value": 1 }, { "time": 1, "value": 1 }] } } })");
    const Ref<Counter> counter = New<Counter>();
    CurveMove& mover = *coin.GetComponent<CurveMove>();
    coin.transform->SetLocalPosition({10, 4, 0});
    mover.MoveTo({2, 1, 5}, 0.5f, Bind<&Counter::Count>(*counter));
    Run(0.25f);
    const Vector3 half = coin.transform->GetLocalPosition();
    // Half of the time has passed: x is midway between 10 and 2, and the coin has shrunk to half
    // its size.
    EXPECT_NEAR(half.x, 6, 0.4f);
    EXPECT_EQ(half.y, 1);
    EXPECT_NEAR(coin.transform->GetLocalScale().x, 0.5f, 0.05f);
    Run(1);
    EXPECT_LT(Maths::Distance(coin.transform->GetLocalPosition(), {2, 1, 5}), 0.4f);
    EXPECT_FALSE(mover.IsMoveing());
    mover.Move({0, 0, 1}, 10, Bind<&Counter::Count>(*counter));
    // Stopped before a frame has run. The move after it has a duration of 0.
    mover.StopMove();
    mover.Move({0, 0, 1}, 0, Bind<&Counter::Count>(*counter));
    Run(0.1f);
    // Three moves were given the callback, yet it must have been called only once in all.
    EXPECT_EQ(counter->calls, 1);
}

} // namespace Client
