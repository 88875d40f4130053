/*
 * Measures how far a camera strays from its place while it is shaken. A watcher on the camera
 * notes the position just before each drawing and checks in its frame callback that the camera is
 * back home. Reach runs some frames and returns the greatest distance noted, and a static counter
 * tells how often a shake reported its end. The shaking advances only because the fixture
 * registers its step for the phase after the late updates.
 */
#include "support/pictures/PictureTest.h"

#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/graphics/scene/CameraShake.h"

#include <numbers>

namespace Engine {

using Client::CameraShake;

// Where the camera stands while it draws, and in frame callbacks.
struct PlaceWatcher : CameraBehaviour {
    ENGINE_TYPE(PlaceWatcher, CameraBehaviour)

public:
    std::vector<Vector3> drawn;
    Vector3 lookedAt;

private:
    void OnBeforeCull() override {
        drawn.push_back(transform->GetPosition());
        lookedAt = transform->GetForward();
    }
    // The comparison is exact: the offset must be taken back after drawing, not merely fade. Tests
    // must therefore leave this camera at its place.
    void OnFrame() override { EXPECT_EQ(transform->GetPosition(), Vector3(1, 2, 3)); }
};
ENGINE_DESCRIBE(PlaceWatcher) {}

struct CameraShakeTest : PictureTest {
    Camera& camera = MakeCamera({1, 2, 3}, {1, 2, 9});
    PlaceWatcher& watcher = *camera.sceneObject->AddComponent<PlaceWatcher>();
    CameraShake& shake = *camera.sceneObject->AddComponent<CameraShake>();
    static inline int calls = 0;
    static void Count() { ++calls; }

    CameraShakeTest() {
        Frame::At(Phase::AfterLate, "camera shakes", &CameraShake::Step);
        calls = 0;
        shake.numberOfShakes = 3;
        // The speed is an angle per second, so one full wave takes 0.2 seconds.
        shake.speed = 2 * std::numbers::pi_v<float> / 0.2f; // ten frames each
        shake.distance = 2;
        shake.decay = 0.5f;
        shake.shakeAmount = {1, 0, 0};
        shake.rotationAmount = {};
    }
    // Ends what a test has left running.
    ~CameraShakeTest() override { CameraShake::CancelShake(); }

    // How far it was off its place at most in these frames.
    float Reach(int frames) {
        watcher.drawn.clear();
        for (int i = 0; i < frames; ++i) Frame::Run();
        float reach = 0;
        for (const Vector3& place : watcher.drawn) reach = std::max(reach, Maths::Distance(place, {1, 2, 3}));
        return reach;
    }
};

TEST_F(CameraShakeTest, CamerasShakeWhileTheyDrawAndAtNoOtherTime) {
    EXPECT_EQ(Reach(2), 0);
    CameraShake::Shake(&Count);
    // The distance starts at 2 and the decay of 0.5 halves it with each of the three shakes.
    for (const float most : {2.0f, 1.0f, 0.5f}) {
        const float reach = Reach(10);
        EXPECT_GT(reach, 0);
        EXPECT_LE(reach, most);
        for (const Vector3& place : watcher.drawn) EXPECT_TRUE(place.y == 2 && place.z == 3);
        // Draws 1 and 6 are five frames apart, half a wave of ten, so their offsets are opposite.
        EXPECT_NEAR(watcher.drawn[1].x - 1, 1 - watcher.drawn[6].x, 1e-4f) << "to and fro";
        // The callback comes once, after the last shake: zero calls in the first two rounds, one
        // in the third.
        EXPECT_EQ(calls, most == 0.5f);
    }
    EXPECT_EQ(Reach(3), 0);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(camera.transform->GetPosition(), Vector3(1, 2, 3));

    shake.shakeAmount = {};
    shake.rotationAmount = {0, 10, 0};
    CameraShake::Shake();
    Reach(3);
    EXPECT_NE(watcher.lookedAt.x, 0);
    EXPECT_EQ(camera.transform->GetForward(), Vector3::forward);
}

TEST_F(CameraShakeTest, EveryShakeEnds) {
    const auto shakeWith = [&](float speed, float distance) {
        // Mind the order: this lambda takes speed first, Shake takes distance first.
        CameraShake::Shake(3, {1, 0, 0}, {}, distance, speed, 0.5f, 1, true, &Count);
    };
    // Without speed no wave would ever be completed, so the shake must end by itself.
    shakeWith(0, 2);
    EXPECT_EQ(Reach(2), 0);
    EXPECT_EQ(calls, 1) << "without speed at once";

    shakeWith(30, 2);
    EXPECT_GT(Reach(3), 0);
    CameraShake::CancelShake();
    EXPECT_EQ(Reach(100), 0);
    // At this speed a wave takes more than six seconds, so only the fading can end it.
    shakeWith(1, 2);
    EXPECT_GT(Reach(10), 0);
    // Fading for 0.1 seconds takes five frames of 0.02: four must still shake, the fifth may do
    // either, and after it all is still.
    CameraShake::CancelShake(0.1f);
    EXPECT_GT(Reach(4), 0);
    Reach(1);
    EXPECT_EQ(Reach(2), 0) << "faded out";
    EXPECT_EQ(calls, 1) << "cancelled ones call nobody";

    shake.cameras = {Ref<Camera>(&camera), Ref<Camera>(&MakeCamera({}, Vector3::forward))};
    shakeWith(30, 2);
    Objects::End(*shake.cameras[1]->sceneObject);
    EXPECT_GT(Reach(3), 0) << "the other one is gone";
    const Sys::Action<> again = +[] { CameraShake::SetInstance(nullptr), CameraShake::Shake(); };
    // At speed 1000 a wave is shorter than a frame, so the callback comes almost at once. It
    // removes the instance and asks for another shake, which must complain once instead of
    // failing.
    CameraShake::Shake(1, {}, {}, 0, 1000, 0, 1, true, again);
    Reach(3);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "nobody is there to shake";
}

// A cut-scene's camera brings one of its own.
TEST_F(CameraShakeTest, TheOneBeforeCountsAgain) {
    Camera& other = MakeCamera({}, Vector3::forward);
    other.sceneObject->AddComponent<CameraShake>();
    CameraShake::SetInstance(&shake); // as a script has chosen
    auto* stage = other.sceneObject->AddComponent<CameraShake>();
    CameraShake::Shake();
    // The newest one now counts and shakes the other camera, while the watched one stands still.
    EXPECT_EQ(Reach(3), 0);
    // The one chosen by the script must follow, not the other camera's first one, although that
    // was added later.
    DestroyNow(stage);
    CameraShake::Shake();
    EXPECT_GT(Reach(3), 0);
}

} // namespace Engine
