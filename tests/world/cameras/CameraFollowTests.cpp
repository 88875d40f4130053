/*
 * A camera on a rig follows a hero, and the tests check where it stands, which way it looks and
 * how wide it sees. The fixture puts the camera 10 units behind a hero at the origin, with
 * CameraFollow on the rig, so that a test starts from a known pose. Tests then ask for a distance,
 * angle or field of view, run frames and read the camera, which as a rule glides to what was
 * asked. Walls, shadows, broken numbers and scene loads disturb that path.
 */
#include "world/cameras/CameraFollow.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Graphics.h"
#include "engine/object/text/Format.h"
#include "engine/physics/PhysicsTest.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/scene/Instantiate.h"
#include "render/quality/QualityConfig.h"
#include "support/pictures/Allocations.h"
#include "world/cameras/MainCamera.h"

using namespace Client;

namespace {

// A hero who looks along z, and a camera that begins 10 units behind him, as high as he is.
struct CameraFollowTest : PhysicsTest {
    static inline int changes;
    // The order of these members counts: the rig is made as parent of the camera, and Bind then
    // reaches it through the camera.
    Transform& hero = *SceneObject::Make("hero")->transform;
    Camera& camera = *SceneObject::Make("camera", SceneObject::Make("rig")->transform)->AddComponent<Camera>();
    CameraFollow& follow = *CameraFollow::Bind(*camera.transform->GetParent()->sceneObject);

    CameraFollowTest() {
        follow.ChangeAngle({0, 0});
        follow.SetDistance(10);
        follow.TargetOffset = {0, 0, 0};
        follow.MinDistance = follow.MaxDistance = 0; // looks straight at him
        follow.SetTarget(&hero);
        Frame::Run();
        follow.MinDistance = 3, follow.MaxDistance = 18;
        follow.SyncImmediate();
    }

    static BoxCollider& MakeWall(int layer, float z) {
        BoxCollider& wall = Make<BoxCollider>({0, 0, z}, "wall");
        wall.sceneObject->layer = layer;
        wall.SetSize({20, 20, 1});
        return wall;
    }
    float Behind() const { return hero.GetPosition().z - camera.transform->GetPosition().z; }
    float Yaw() const { return camera.transform->GetEulerAngles().y; }
};

TEST_F(CameraFollowTest, ThePointInThePictureLiesOnTheWall) {
    const Ref<RenderTexture> picture = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64});
    camera.SetTargetTexture(picture.Get());
    EXPECT_FALSE(MainCameraRaycast({1, 1}, -1)) << "there is no main camera";
    camera.sceneObject->tag = "MainCamera";
    BoxCollider& wall = MakeWall(GameLayers::BigBuilding, 5);
    // The round trip has to close: the wall's centre is projected onto the screen, and the ray
    // through that point must hit the same wall. Layers are passed as bits, so -1 means all of
    // them.
    const Vector3 middle = camera.WorldToScreenPoint(wall.transform->GetPosition());
    EXPECT_EQ(MainCameraRaycast({middle.x, middle.y}, 1 << GameLayers::BigBuilding), wall.sceneObject);
    EXPECT_FALSE(MainCameraRaycast({middle.x, middle.y}, 1 << GameLayers::Road));
    follow.SetFieldOfView(20);
    ForceReSetCamera();
    EXPECT_EQ(follow.GetFieldOfView(), 0);
}

TEST_F(CameraFollowTest, ComesForwardBeforeAWallAndGlidesOutAgain) {
    Run(1);
    EXPECT_NEAR(Behind(), 10, 0.01f);
    MakeWall(GameLayers::SmallBuilding, -6);
    Frame::Run();
    EXPECT_NEAR(Behind(), 10, 0.01f);

    // The wall is 1 thick, so its face towards the hero is at -5.5, and one unit nearer gives 4.5.
    // The wall of the SmallBuilding layer at the same place did not stop the camera.
    BoxCollider& wall = MakeWall(GameLayers::BigBuilding, -6);
    Frame::Run();
    EXPECT_NEAR(Behind(), 4.5f, 0.01f) << "a unit before its face at once";
    Run(0.5f);
    EXPECT_NEAR(Behind(), 4.5f, 0.01f);
    follow.useCameraCollider = false;
    Frame::Run();
    EXPECT_NEAR(Behind(), 10, 0.01f);
    follow.useCameraCollider = true;
    Frame::Run();

    // There are 5.5 units to regain. Growth in each frame shows that it moves, and the bound of
    // 1.2 shows that it doesn't jump, as it did when the collider was switched off.
    DestroyNow(wall.sceneObject);
    float last = Behind();
    for (int frame = 0; frame < 10; ++frame) {
        Frame::Run();
        EXPECT_GT(Behind(), last);
        EXPECT_LT(Behind() - last, 1.2f);
        last = Behind();
    }
    Run(1);
    EXPECT_NEAR(Behind(), 10, 0.01f);
}

// One frame with a way divided by a distance of 0 must not take the view away.
TEST_F(CameraFollowTest, ComesBackFromNonsense) {
    constexpr float nothing = std::numeric_limits<float>::quiet_NaN();
    Run(1);
    const Vector3 before = camera.transform->GetPosition();
    // The smoothing and scale entries swap the odd value in, run a frame and put the old one back,
    // because the reset below leaves those fields alone.
    const std::pair<const char*, std::function<void(float)>> values[] = {
        {"hero", [&](float odd) { hero.SetPosition({odd, 0, 0}); }},
        {"Distance", [&](float odd) { follow.SetDistance(odd); }},
        {"FovRatio", [&](float odd) { follow.SetFovRatio(odd); }},
        {"TargetOffset", [&](float odd) { follow.TargetOffset = {0, odd, 0}; }},
        {"ScaleDistance", [&](float odd) { std::swap(follow.ScaleDistance, odd), Frame::Run(), follow.ScaleDistance = odd; }},
        {"ZoomSmoothing", [&](float odd) { std::swap(follow.ZoomSmoothing, odd), Frame::Run(), follow.ZoomSmoothing = odd; }},
        {"FovSmoothing", [&](float odd) { std::swap(follow.FovSmoothing, odd), Frame::Run(), follow.FovSmoothing = odd; }},
        {"Pinch", [&](float odd) { follow.Pinch(odd); }},
        {"Swipe", [&](float odd) { follow.Swipe(odd, 1); }},
        {"ChangeAngle", [&](float odd) { follow.ChangeAngle({0, odd}); }},
    };
    // NaN fails ordered comparisons, so a plain clamp may let it through. The square of 1e30
    // overflows a float to infinity. 1e15 has a finite square, but floats lie so far apart there
    // that adding 10 changes nothing.
    for (const auto& [name, set] : values)
        for (const float odd : {nothing, 1e30f, 1e15f}) {
            set(odd);
            Frame::Run();
            // Only the inputs are set right again. Whatever the smoothing has kept from the odd
            // frame must fade by itself within a second.
            hero.SetPosition({0, 0, 0});
            follow.SetDistance(10);
            follow.SetFovRatio(0);
            follow.TargetOffset = {0, 0, 0};
            follow.ChangeAngle({0, 0});
            Run(1);
            EXPECT_LT(Maths::Distance(camera.transform->GetPosition(), before), 0.1f) << name << " " << odd;
            EXPECT_NEAR(camera.fieldOfView, 60, 0.1f) << name << " " << odd;
        }
}

TEST_F(CameraFollowTest, PinchesCloseUpOnTheFaceAndGoBack) {
    follow.SetDistanceChangeCallback(+[] { ++changes; });
    changes = 0;
    // Each unit of pinch takes 0.03 off the distance: 10 - 3 = 7. The next pinch would take 30 but
    // stops at MinDistance, and what is left over isn't passed on to the zoom.
    follow.Pinch(100);
    EXPECT_EQ(follow.GetDistance(), 7);
    follow.Pinch(1000);
    EXPECT_EQ(follow.GetDistance(), 3);
    EXPECT_EQ(changes, 2);
    // At the shortest distance a pinch narrows the view instead, by 0.005 of the ratio per unit:
    // 100 gives 0.5, halfway between 60 and 30 degrees.
    follow.Pinch(100);
    EXPECT_NEAR(follow.GetFovRatio(), 0.5f, 1e-6f);
    EXPECT_NEAR(camera.fieldOfView, 45, 1e-4f);
    follow.Pinch(1000);
    Run(5);
    EXPECT_EQ(camera.fieldOfView, 30);
    EXPECT_NEAR(Maths::Distance(camera.transform->GetPosition(), follow.GetFocusPosition()), 0.1f, 1e-3f);
    EXPECT_NEAR(Yaw(), 180, 1) << "it looks him in the face";
    EXPECT_NEAR(camera.transform->GetEulerAngles().x, 20, 1e-3f);

    follow.SetAllowFov(false); // back to usual, gliding
    EXPECT_EQ(camera.fieldOfView, 30);
    follow.Pinch(50);
    EXPECT_EQ(follow.GetFovRatio(), 0);
    Run(2);
    EXPECT_NEAR(camera.fieldOfView, 60, 1e-3f);
    follow.Pinch(-10000);
    EXPECT_EQ(follow.GetDistance(), 18);
    follow.StopCameraUpdate = true;
    follow.Pinch(100);
    EXPECT_EQ(follow.GetDistance(), 18);
}

TEST_F(CameraFollowTest, DragsTurnItAndPushItAlongTheGround) {
    // Half a degree per unit: 20 across gives a yaw of 10. The smaller part of the drag, 10 along
    // y, leaves the pitch at 0.
    follow.Swipe(20, 10);
    EXPECT_EQ(follow.GetAngle(), (Vector2{0, 10}));
    follow.Swipe(0, 100); // down to the ground
    EXPECT_EQ(follow.GetAngle(), (Vector2{-20, 10}));
    // The pitch is at its limit of -20, so the drag shortens the distance by 0.06 per unit: 10 - 3
    // = 7. Dragging back gives 7 + 1.8 = 8.8 and then stops at the remembered 10, before the pitch
    // changes again.
    follow.Swipe(0, 50); // and on, closer
    EXPECT_EQ(follow.GetDistance(), 7);
    EXPECT_EQ(follow.GetTouchGroundDis(), 10);
    follow.Swipe(0, -30);
    EXPECT_NEAR(follow.GetDistance(), 8.8f, 1e-5f);
    follow.Swipe(0, -50);
    EXPECT_EQ(follow.GetDistance(), 10) << "no farther than it was";
    EXPECT_EQ(follow.GetAngle().x, -20);
    follow.Swipe(0, -20); // and up again
    EXPECT_EQ(follow.GetAngle(), (Vector2{-10, 10}));

    follow.AllowYRotation = follow.AllowXRotation = false;
    follow.Swipe(100, 300);
    EXPECT_EQ(follow.GetAngle(), (Vector2{-10, 10}));
    follow.ChangeAngle({350, 370});
    EXPECT_EQ(follow.GetAngle(), (Vector2{-10, 10}));
}

TEST_F(CameraFollowTest, TurnsBehindHimWhenNobodyDrags) {
    hero.SetEulerAngles({0, 270, 0});
    Run(3);
    EXPECT_NEAR(Yaw(), 0, 0.01f);
    follow.AutoRotation = true;
    // After this drag it holds still for at least 1.4 seconds, then turns from 360 down towards
    // 270 rather than up through 180.
    follow.Swipe(0.01f, 0);
    Run(1.4f);
    EXPECT_NEAR(Yaw(), 0, 0.1f);
    Run(1);
    EXPECT_GT(Yaw(), 280) << "by the short way";
    Run(3);
    EXPECT_NEAR(Yaw(), 270, 9);
}

TEST_F(CameraFollowTest, TurnsPastNorthByTheShortWay) {
    follow.ChangeAngle({0, 350});
    follow.SyncImmediate();
    follow.ChangeAngle({0, 10});
    for (int frame = 0; frame < 60; ++frame) {
        Frame::Run();
        EXPECT_TRUE(Yaw() > 345 || Yaw() < 15) << Yaw();
    }
}

TEST_F(CameraFollowTest, LagsBehindAHeroWhoRuns) {
    Frame::Run();
    // The frame before lets first-time allocations happen, so the count covers only steady
    // following, which must not allocate.
    const size_t allocations = CountAllocations();
    for (int frame = 0; frame < 100; ++frame) {
        // At 0.5 a frame the camera falls behind until it lags by 2, which makes 10 + 2 = 12.
        hero.Translate({0, 0, 0.5f});
        Frame::Run();
        EXPECT_LE(Behind(), 12.01f);
    }
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_NEAR(Behind(), 12, 0.01f);
    Run(3);
    EXPECT_NEAR(Behind(), 10, 0.01f);
}

TEST_F(CameraFollowTest, ScriptsTakeOverForAShot) {
    follow.StopCameraUpdate = true;
    // Distance, pitch, yaw and field of view, in that order. With a yaw of 90 it looks along x, so
    // 5 units back is x = -5.
    follow.DirectControl(5, 0, 90, 40);
    Run(0.5f);
    EXPECT_NEAR(camera.transform->GetPosition().x, -5, 1e-3f);
    EXPECT_NEAR(Behind(), 0, 1e-3f);
    float distance, pitch, yaw, fov;
    follow.GetOldParameters(distance, pitch, yaw, fov);
    EXPECT_EQ((std::array{distance, pitch, yaw, fov}), (std::array{5.0f, 0.0f, 90.0f, 40.0f}));
    follow.StopCameraUpdate = false;
    Frame::Run();
    EXPECT_GT(Yaw(), 45);
    Run(2);
    EXPECT_NEAR(Behind(), 10, 0.01f);
    EXPECT_NEAR(camera.fieldOfView, 60, 1e-3f);
}

TEST_F(CameraFollowTest, AFieldOfViewOfZeroIsTheAuthoredOne) {
    follow.SetFieldOfView(50);
    EXPECT_EQ(camera.fieldOfView, 50);
    follow.SetFieldOfView(0);
    EXPECT_EQ(camera.fieldOfView, 60);
    EXPECT_EQ(follow.GetFieldOfView(), 0);
    follow.MaxDistance = 5;
    follow.ResetParameters();
    EXPECT_EQ(follow.GetFieldOfView(), 60);
    EXPECT_EQ(follow.MaxDistance, 18);
}

TEST_F(CameraFollowTest, StandsBackWhileItIsOff) {
    camera.transform->SetLocalPosition({0, 1, 0});
    follow.SetEnabled(false);
    EXPECT_EQ(camera.transform->GetLocalPosition(), (Vector3{0, 0, -3}));
    follow.SetFieldOfView(30);
    // The copy is taken while the first is off, yet puts its camera back at (0, 1, 0), so the
    // remembered place is copied too. The 30 degrees set before are not: it reports 60.
    const Ref<CameraFollow> copy = Instantiate(Ref<CameraFollow>(&follow));
    copy->SetEnabled(true);
    EXPECT_EQ(copy->GetComponentInChildren<Camera>()->transform->GetLocalPosition(), (Vector3{0, 1, 0}));
    EXPECT_EQ(copy->GetFieldOfView(), 60);
    follow.SetEnabled(true);
    EXPECT_EQ(camera.transform->GetLocalPosition(), (Vector3{0, 1, 0}));

    auto& own = *CameraFollow::Bind(*camera.sceneObject); // on the camera itself
    own.SetEnabled(false);
    EXPECT_EQ(camera.transform->GetLocalPosition(), (Vector3{0, 1, 0}));
}

TEST_F(CameraFollowTest, ShadowsReachAsFarAsItSees) {
    const auto pipeline = ScriptableObject::CreateInstance<SrpEngine::VukRenderPipelineAsset>();
    const SrpEngine::PipelineShadowSetting& shadow = pipeline->shadow;
    pipeline->shadow.isSupportShadow = true;
    const Ref<Kestrom::QualityConfig> config = New<Kestrom::QualityConfig>();
    config->levels = {{.renderPipeline = pipeline}};
    config->Enable();
    Run(0.2f);
    EXPECT_NEAR(shadow.shadowDistance, 14, 0.1f);
    EXPECT_EQ(shadow.GetCascadesCount(), 1);
    // The reach is the distance plus 4, but at least 10: 3 gives 10, 7.8 gives 11.8. The number of
    // cascades depends on where it comes from: 11.8 keeps 4 on the way out and 1 on the way back,
    // and only 12.2 and 11.3 switch it.
    for (const auto& [distance, reach, cascades] :
         {std::tuple{3.0f, 10.0f, 4}, {7.8f, 11.8f, 4}, {8.2f, 12.2f, 1}, {7.8f, 11.8f, 1}, {7.3f, 11.3f, 4}}) {
        follow.SetDistance(distance);
        Run(2);
        EXPECT_NEAR(shadow.shadowDistance, reach, 0.1f);
        EXPECT_EQ(shadow.GetCascadesCount(), cascades) << reach;
    }
    follow.SetEnabled(false); // another camera shows the scene
    EXPECT_EQ(shadow.shadowDistance, SrpEngine::PipelineShadowSetting().shadowDistance);
    Kestrom::QualityConfig::ClearInstance();
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    QualitySettings::Use(nullptr);
}

// Any scene has a hero at (100, 0, 0).
struct HeroSource : SceneManager::Source {
    std::string NameOf(int) override { return ""; }
    Read Open(const std::string& name) override {
        return {name, [] {
                    const Ref<SceneObject> hero = New<SceneObject>("next hero");
                    hero->transform->SetLocalPosition({100, 0, 0});
                    return Content{{hero}, nullptr};
                }};
    }
    Ref<AsyncOperation> Prepare(const std::string&) override { return nullptr; }
};

TEST_F(CameraFollowTest, FollowsAgainInTheNextScene) {
    HeroSource source;
    SceneManager::SetSource(&source);
    SurviveSceneLoads(follow);
    SceneManager::LoadScene("Next");
    Run(0.1f);
    EXPECT_EQ(SceneObject::Find("hero"), nullptr);
    follow.SetTarget(SceneObject::Find("next hero")->transform);
    Run(0.1f);
    EXPECT_NEAR(camera.transform->GetPosition().x, 100, 0.01f);
    EXPECT_NEAR(camera.transform->GetPosition().z, -10, 0.01f);

    follow.ClearFocalPoint(); // then it stands still until somebody makes another one
    follow.GetTarget()->SetPosition({0, 0, 0});
    Run(0.1f);
    EXPECT_NEAR(camera.transform->GetPosition().x, 100, 0.01f);
    follow.CreateFocalPoint();
    Run(0.1f);
    EXPECT_NEAR(camera.transform->GetPosition().x, 0, 0.01f);
    // The source lives on this stack frame, so the manager must let go of it before the test ends.
    SceneManager::SetSource(nullptr);
}

} // namespace
