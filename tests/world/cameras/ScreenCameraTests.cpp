/*
 * Checks the parts that turn what cameras show into something else: a blurred still behind a
 * dialog, pictures kept by name, a fade to dark and back, and an orbiting camera. The fixture
 * builds one small scene and fixes the time step, so results depend on how many frames a test
 * runs. Each test gives its orders first, lets Frame::Run carry them out, and then reads pixels,
 * textures or positions. Expected complaints are taken out of a shared list with std::exchange, so
 * each count covers only what came since the last one.
 */
#include "engine/gestures/GestureInput.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/canvas/RectTransform.h"
#include "render/features/Blur.h"
#include "support/pictures/PipelineTest.h"
#include "world/cameras/CameraFadeInAndOut.h"
#include "world/cameras/SimpleCamera.h"
#include "world/cameras/Snapshots.h"

namespace Client {

using Touch::GestureInput;

// A red and a blue box before a yellow wall, and what shows pictures of them.
struct ScreenCameraTest : SrpEngine::PipelineTest {
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 1, -3}, {0, 1, 0});
    RectTransform* background = nullptr;

    // The camera member is initialised before this body runs, so it can be set up here.
    ScreenCameraTest() {
        LetRun(SrpEngine::Blur::StaticType());
        LetRun(SrpEngine::Grab::StaticType());
        // Each frame counts as a tenth of a second whatever the real clock says, so ten frames are
        // one second.
        Time::captureFramerate = 10;
        // Without this step no tween would move on during Frame::Run.
        Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
        camera.clearFlags = CameraClearFlags::SolidColor;
        MakeThing(PrimitiveType::Cube, {-1.2f, 1, 0}, Color::red);
        MakeThing(PrimitiveType::Cube, {1.2f, 1, 0}, Color::blue);
        MakeThing(PrimitiveType::Cube, {0, 0, 3}, Color{1, 1, 0, 1}).transform->SetLocalScale({5, 2, 1});
        MakeSun({0, -0.3f, 1});
        // No test hands this object to CameraSnapshot, which finds it in the scene by itself, so
        // keep the names and the nesting. Only a RectTransform is added here.
        SceneObject* layer = SceneObject::Make("UILayer", SceneObject::Make("GameRoot")->transform).Get();
        background = SceneObject::Make("SnapShotBackground", layer->transform)->AddComponent<RectTransform>();
        background->SetSizeDelta({64, 64});
    }
    // The frame rate is static and would otherwise reach into the tests that follow.
    ~ScreenCameraTest() override { Time::captureFramerate = 0; }
};

TEST_F(ScreenCameraTest, ABlurredFieldStandsBehindTheQuestion) {
    UseScreen(256, 144);
    background->SetSizeDelta({256, 144});
    auto& snapshot = *SceneObject::Make("snapshot")->AddComponent<CameraSnapshot>();
    snapshot.SnapShot();
    // A second order before any frame has run must do no harm.
    snapshot.SnapShot();
    // The fixture gave the background no RawImage, so the snapshot has added it.
    auto* image = background->GetComponent<UI::RawImage>();
    ASSERT_TRUE(image && image->GetTexture());
    Frame::Run();
    // Covers the screen with the texture alone, so the comparison judges the blurred picture and
    // not the scene.
    Graphics::Blit(image->GetTexture(), nullptr);
    ExpectPicture("BlurredField");
    snapshot.DelSnapShotImg();
    EXPECT_FALSE(image->GetEnabled());
    EXPECT_FALSE(image->GetTexture());
    Frame::Run();
    auto& brief = *SceneObject::Make("brief")->AddComponent<CameraSnapshot>();
    brief.SnapShot();
    EXPECT_TRUE(image->GetEnabled());
    // Destroying the component cleans up just as DelSnapShotImg does: the image is off and holds
    // no texture.
    DestroyNow(&brief);
    EXPECT_FALSE(image->GetEnabled() || image->GetTexture());
    // A background without area leaves no pixels to make a texture of, so the image must stay
    // empty.
    background->SetSizeDelta({0, 0});
    snapshot.SnapShot();
    Frame::Run();
    EXPECT_FALSE(image->GetTexture());
    background->SetSizeDelta({64, 64});
    snapshot.SnapShot();
    EXPECT_TRUE(image->GetTexture()) << "now there is room";
    // With the background gone, removing and taking a snapshot must both run through without it.
    DestroyNow(background->sceneObject);
    snapshot.DelSnapShotImg();
    snapshot.SnapShot();
    Frame::Run();
}

TEST_F(ScreenCameraTest, WithoutAPipelineTheSceneStaysInView) {
    auto& snapshot = *SceneObject::Make("snapshot")->AddComponent<CameraSnapshot>();
    snapshot.SnapShot();
    const auto& image = *background->GetComponent<UI::RawImage>();
    // Sets the pipeline and runs two frames, so that the image can follow the change and a
    // complaint raised in every frame would be counted twice.
    const auto isShownBy = [&](RenderPipelineAsset* pipeline) {
        GraphicsSettings::SetRenderPipelineAsset(pipeline);
        Frame::Run();
        Frame::Run();
        return image.GetEnabled();
    };
    EXPECT_TRUE(isShownBy(asset.Get()));
    EXPECT_FALSE(isShownBy(nullptr));
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "once";
    // The image comes back with the pipeline, without a new call to SnapShot.
    EXPECT_TRUE(isShownBy(asset.Get()));
}

TEST_F(ScreenCameraTest, PicturesByNameStayAsTheyWere) {
    auto& snapshots = *camera.sceneObject->AddComponent<UiCameraSnapShot>();
    snapshots.TakeSnapshot("field", false);
    // The first picture is still waiting for its frame, so this order is refused with one
    // complaint and has to be given again below.
    snapshots.TakeSnapshot("other", true);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "one at a time";
    Frame::Run();
    Frame::Run();
    camera.backgroundColor = Color::green;
    // With no layer left to draw, the camera sees only the green background. "other" must show
    // that, while "field" keeps the red box from before the change.
    camera.cullingMask = 0;
    snapshots.TakeSnapshot("other", false);
    Frame::Run();
    Frame::Run();
    Texture* field = snapshots.GetSnapshotImage("field");
    const auto colorOf = [](Texture* texture) { return Pixel(*Cast<RenderTexture>(texture), 10, 32); };
    EXPECT_GT(colorOf(snapshots.GetSnapshotImage("other")).g, 200);
    EXPECT_GT(colorOf(field).r, 100);
    EXPECT_LT(colorOf(field).g, 100);

    snapshots.TakeSnapshot("field", true);
    // No frame has run since the new order, so the old texture is still the one handed out.
    EXPECT_EQ(snapshots.GetSnapshotImage("field"), field);
    // Releasing a name whose picture is still being waited for brings a complaint, and the name
    // has no image afterwards.
    snapshots.ReleaseSnapshot("field");
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u) << "too early";
    EXPECT_FALSE(snapshots.GetSnapshotImage("field"));
    snapshots.TakeSnapshot("", true);
    // The list was last emptied before the lookup above, so this one complaint covers both that
    // lookup and the empty name.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
}

TEST_F(ScreenCameraTest, TheFadeTakesThePictureToTheDarkAndBack) {
    Camera& last = MakeCameraFor("Untagged", 0, {}, {0, 0, 1});
    // This camera draws no objects of its own. It only carries the fade, so the picture comes from
    // the main camera.
    last.cullingMask = 0;
    last.sceneObject->AddComponent<CameraFadeInAndOut>();
    // Adding the component has set Instance. Its shader is then filled in through the type's field
    // list, which needs the field to keep the name "shader".
    CameraFadeInAndOut& fade = *CameraFadeInAndOut::Instance;
    *static_cast<Ref<Shader>*>(CameraFadeInAndOut::StaticType().FindField("shader")->In(&fade)) = Shader::Find("features/ScreenFade");
    Frame::Run();
    const int bright = ScreenPixel(10, 32).r;
    std::vector<int> seen;
    fade.TriggerFade();
    // Ten steps down and ten up, with the start counted too: index 5 is half dark, 10 is dark, 15
    // is half bright and 20 is the full picture again.
    for (int i = 0; i < 21; ++i) {
        Frame::Run();
        seen.push_back(ScreenPixel(10, 32).r);
        if (i == 5) ExpectPicture("HalfFaded");
    }
    EXPECT_NEAR(seen[5], bright / 2, 20);
    EXPECT_LT(seen[10], 10);
    EXPECT_NEAR(seen[15], bright / 2, 20);
    EXPECT_EQ(seen.back(), bright);
    // When it is done, the fade switches off both itself and its camera. The next TriggerFade has
    // to work from that state.
    EXPECT_FALSE(fade.GetEnabled());
    EXPECT_FALSE(last.GetEnabled());
    fade.TriggerFade();
    for (int i = 0; i < 5; ++i) Frame::Run();
    // Five frames in, the picture is about half dark. A new trigger starts from the bright end, so
    // the next frame may have lost less than 40.
    fade.TriggerFade();
    Frame::Run();
    EXPECT_GT(ScreenPixel(10, 32).r, bright - 40) << "begins anew";
}

TEST_F(ScreenCameraTest, PlayersTurnRoundHimself) {
    Transform& hero = *SceneObject::Make("hero")->transform;
    auto& orbit = *SceneObject::Make("orbit")->AddComponent<SimpleCamera>();
    orbit.Target = &hero;
    // The camera glides to its place, so positions are compared only after 100 frames, or ten
    // seconds.
    const auto settle = [] {
        for (int i = 0; i < 100; ++i) Frame::Run();
    };
    // Both angles are first brought into a single turn: 350 becomes -10, which is then held at the
    // lower limit of -5, and 450 becomes 90.
    orbit.ChangeAngle({350, 450});
    EXPECT_EQ(orbit.Angle, (Vector2{-5, 90}));
    settle();
    EXPECT_LT(Maths::Distance(orbit.transform->GetPosition(), Quaternion::Euler(-5, 90, 0) * Vector3{0, 0, -10}), 0.05f);

    const Ref<Touch::Gesture> gesture = New<Touch::Gesture>();
    gesture->swipeVector = {100, 0};
    GestureInput::On_Swipe(gesture.Get());
    // Of the 100 pixels swiped 20 count, at half a degree each: 90 + 20 * 0.5 = 100.
    EXPECT_EQ(orbit.Angle.y, 100) << "20 pixels at most";
    gesture->deltaPinch = 100;
    GestureInput::On_Pinch(gesture.Get());
    orbit.OnDrag(0, 50); // on the ground it goes closer
    settle();
    EXPECT_NEAR(orbit.transform->GetPosition().Magnitude(), 4, 0.05f);
    orbit.OnDrag(0, -100); // and back
    orbit.OnDrag(0, -30);
    settle();
    EXPECT_NEAR(orbit.transform->GetPosition().Magnitude(), 7, 0.05f);
    EXPECT_EQ(orbit.Angle.x, 10);

    const float nothing = std::numeric_limits<float>::quiet_NaN();
    const Vector3 before = orbit.transform->GetPosition();
    orbit.Pinch(nothing);
    orbit.OnDrag(nothing, 0);
    orbit.MoveToTarget();
    settle();
    // Writing the field directly goes past the checks in ChangeAngle, so the camera itself must
    // refuse such angles. It stays where it is and complains once, not in each of the 100 frames.
    orbit.Angle = {nothing, 1e30f};
    settle();
    EXPECT_LT(Maths::Distance(orbit.transform->GetPosition(), before), 0.05f);
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    DestroyNow(orbit.sceneObject);
    // The event is static, so a handler left behind would call into a destroyed camera.
    EXPECT_TRUE(GestureInput::On_Swipe == nullptr);
}

} // namespace Client
