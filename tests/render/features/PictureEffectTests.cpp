/*
 * Tests the effects that work on the finished or half-finished picture: blur, waves, bubbles, hot
 * air, a moving edge of light, temporal smoothing and lens flares. The common fixture enables the
 * settings and offers helpers that draw frames, read the screen into a list of pixels and measure
 * how far two such lists lie apart. The usual course is to take a clear picture, add a component,
 * compare with a stored picture, remove the component and ask for the clear picture again. Effects
 * that move are run at several frame rates, because they must follow time and not the number of
 * frames.
 */
#include "render/features/Valley.h"

#include "core/scene/GameLayers.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/object/maths/Random.h"
#include "engine/physics/colliders/BoxCollider.h"
#include "engine/platform/Time.h"
#include "render/features/QxFeaturesSettings.h"
#include "render/features/flares/LensFlare.h"
#include "render/features/picture/CameraTextures.h"
#include "render/features/picture/QxRadialBlur.h"
#include "render/features/picture/QxWaveEffect.h"
#include "render/features/picture/SceneDistort.h"
#include "render/features/picture/SceneEffectGradientSetting.h"
#include "render/features/picture/SrpUIBlur.h"
#include "render/features/picture/UnderWater.h"
#include "render/features/projectors/NpcModelFovHack.h"
#include "render/features/taa/TAAFeature.h"
#include "support/AddedScene.h"
#include "support/pictures/Allocations.h"

namespace SrpEngine {

using Client::DistortCom, Client::GameLayers, Client::QxWaveEffect, Client::UnderWaterStartup;

struct PictureEffectTest : Valley<PipelineTest> {
    using Picture = std::vector<Color32>;
    Ref<Client::QxFeaturesSettings> settings = ScriptableObject::CreateInstance<Client::QxFeaturesSettings>();

    PictureEffectTest() {
        Time::LevelLoaded(); // by which waves go
        asset->featuresSetting = settings;
        // A braced list needs one common pointer type, hence the cast to the base.
        for (BaseFeatureSetting* setting :
             {&settings->radialBlurSetting, &settings->lensFare, static_cast<BaseFeatureSetting*>(&settings->sceneDistortSetting)})
            setting->enable = true;
        for (const Type* feature : {&QxWaveEffect::StaticType(), &Old::SRP::UnderWater::StaticType(),
                                    &SceneEffectGradientSetting::StaticType(), &CameraSettingPass::StaticType()})
            LetRun(*feature);
    }

    static Ref<Material> Make(const char* shader) { return New<Material>(*Shader::Find(shader)); }
    // Runs the given number of frames and returns the last one. Tests ask for two where they take
    // a reference picture, so that the scene has settled.
    static Picture Draw(int frames = 1) {
        for (int i = 0; i < frames; ++i) Frame::Run();
        return Capture();
    }
    // Reads the screen without drawing, so it returns the frame that was shown last. Draw would
    // add another one.
    static Picture Capture() {
        const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
        Picture pixels(static_cast<size_t>(picture->width * picture->height));
        // The captured texture supplies the size. Pixels go row by row: with a width of 192, index
        // 200 is column 8 of row 1.
        for (size_t i = 0; i < pixels.size(); ++i)
            pixels[i] = ScreenPixel(static_cast<int>(i) % picture->width, static_cast<int>(i) / picture->width);
        return pixels;
    }
    // The root of the mean square over all channels.
    static double Difference(const Picture& a, const Picture& b) {
        double sum = 0;
        // Both pictures must have the same size, as the length of the first one is used to index
        // the second. Alpha is left out.
        for (size_t i = 0; i < a.size(); ++i)
            for (const int d : {a[i].r - b[i].r, a[i].g - b[i].g, a[i].b - b[i].b}) sum += d * d;
        // Three channels per pixel go into the mean. Two pictures that differ by 6 in each channel
        // give 6, so limits in the tests can be read as steps of colour.
        return std::sqrt(sum / static_cast<double>(3 * a.size()));
    }
    // Ten frames fill caches and pools, then five more must not change the count. The effect under
    // test has to be running when this is called.
    static void ExpectNoAllocations() {
        for (int i = 0; i < 10; ++i) Frame::Run();
        const size_t before = CountAllocations();
        for (int i = 0; i < 5; ++i) Frame::Run();
        EXPECT_EQ(CountAllocations(), before);
    }
};

// As scripts do it: the component first, then what it needs.
TEST_F(PictureEffectTest, ScriptsBlurThePictureAndSendWavesOverIt) {
    const Picture clear = Draw(2);
    auto& blur = *SceneObject::Make("Blur")->AddComponent<Old::SRP::QxRadialBlur>();
    blur.material = Make("features/RadialBlur");
    blur.intensity = 1, blur.sampleDistance = 0.06f, blur.fadeRadius = 0.3f;
    Frame::Run();
    ExpectPicture("radial_blur");
    ExpectNoAllocations();
    // The component stays as it is: the setting alone must be able to stop the blur. It remains
    // off, so the waves below start from the clear picture.
    settings->radialBlurSetting.enable = false;
    EXPECT_EQ(Draw(), clear);

    auto& wave = *camera->sceneObject->AddComponent<QxWaveEffect>();
    wave.material = Make("features/Wave");
    wave.waveStrength = 2, wave.waveWith = 0.5f;
    Frame::Run();
    ExpectPicture("wave");
    ExpectNoAllocations();
    // Removing the component is the other way to stop an effect, and it must leave nothing on the
    // screen either.
    DestroyNow(&wave);
    EXPECT_EQ(Draw(), clear);
}

TEST_F(PictureEffectTest, ShadersFindPictureAndDepthWhileSomebodyAsks) {
    for (const Type* feature : {&Grab::StaticType(), &Old::SRP::DepthMapFeature::StaticType(), &Listener::StaticType()}) LetRun(*feature);
    // The global texture names under test, each with a target that receives a copy of whatever the
    // name stands for during the frame.
    std::pair<const char*, Ref<RenderTexture>> copies[] = {{"_GrabTexture", nullptr}, {"_CameraDepthTexture", nullptr}};
    std::vector<std::string> log;
    const Ref<Listener> reader = New<Listener>("reader", log);
    Features::Instance().AddFeature(*reader, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents);
    // Runs after the transparent things and copies both named textures while they still belong to
    // this frame.
    reader->act = [&](PassEvent, PipelineContext& context) {
        context.Record("copy", [&](CommandBuffer& buffer) {
            for (const auto& [name, copy] : copies) buffer.Blit(Engine::Target::Named(ShaderNames::Id(name)), Engine::Target::Of(*copy));
        });
    };
    const auto expectHouses = [&](bool areThere) {
        // New targets each time, so a copy from an earlier frame can't pass for a present one.
        for (auto& [name, copy] : copies) copy = Target(192, 128);
        Frame::Run();
        // The two places show different things in the valley. If the texture holds the scene they
        // differ, and if nobody fills it they are alike.
        for (const auto& [name, copy] : copies) EXPECT_EQ(Pixel(*copy, 60, 50).r != Pixel(*copy, 96, 120).r, areThere) << name;
    };
    expectHouses(false);
    // The picture is asked for by a component and the depth by a feature. Both requests must start
    // and stop the supply.
    auto& glass = *SceneObject::Make("Glass")->AddComponent<Client::GrabCom>();
    const Ref<Old::SRP::DepthMapFeature> depth = New<Old::SRP::DepthMapFeature>();
    Features::Instance().AddFeature(*depth, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques);
    expectHouses(true);
    glass.SetEnabled(false);
    Features::Instance().RemoveFeature(*depth);
    expectHouses(false);
}

TEST_F(PictureEffectTest, AuthorsSeeWhatWallsHide) {
    using Feature::PVSEditorViewFeature;
    LetRun(PVSEditorViewFeature::StaticType());
    const Ref<PVSEditorViewFeature> view = New<PVSEditorViewFeature>();
    Features::Instance().AddFeature(*view, CameraTagFlag::MainCamera, PassEvent::AfterRenderingTransparents);
    const Picture plain = Draw();
    view->material = Make("effects/Effect");
    // Pure blue is easy to tell from the white of the cube that it is to cover.
    view->material->SetColor({0, 0, 1, 1});
    EXPECT_EQ(Draw(), plain) << "nothing is hidden";
    SceneObject& hidden = MakeThing(PrimitiveType::Cube, {0, 4, 0}, Color::white);
    // The bit is added and not assigned, so the cube is still drawn in the usual way and the view
    // lays its colour over it.
    hidden.GetComponent<Renderer>()->renderingLayerMask |= static_cast<uint32_t>(RenderingLayerMask::PVSEditorInVisible);
    Frame::Run();
    // Finds the cube on the screen instead of relying on a fixed pixel, so a changed camera
    // doesn't break the check.
    const Vector3 middle = camera->WorldToScreenPoint(hidden.transform->GetPosition());
    EXPECT_EQ(ScreenPixel(Maths::ToInt(middle.x), Maths::ToInt(middle.y)), (Color32{0, 0, 255, 255}));
    Features::Instance().RemoveFeature(*view);
}

TEST_F(PictureEffectTest, DiversSeeBubbles) {
    const Picture clear = Draw(2);
    // A capsule made far below the valley lends its mesh to the bubbles and stays out of sight.
    const Ref<Mesh> ball = MakeThing(PrimitiveType::Capsule, {0, -50, 0}).GetComponent<MeshFilter>()->GetSharedMesh();
    const Ref<Material> glass = Make("effects/Effect");
    glass->SetColor({0.8f, 0.95f, 1, 0.7f});
    // Makes a small object that serves as a pattern for spawning. The Ref keeps it for the whole
    // test.
    const auto makeTemplate = [&](const char* name) {
        const Ref<SceneObject> made = New<SceneObject>(name);
        made->transform->SetLocalScale(Vector3::one * 0.06f);
        made->AddComponent<MeshFilter>()->SetSharedMesh(ball.Get());
        made->AddComponent<MeshRenderer>()->SetSharedMaterial(glass.Get());
        return made;
    };
    const Ref<SceneObject> small = makeTemplate("small"), bubble = makeTemplate("bubble");
    small->AddComponent<Client::QxSmallBubbleBehaviour>();
    // A large bubble holds the pattern of the small ones, which therefore has to be made before.
    bubble->AddComponent<Client::QxBubbleBehaviour>()->smallBubble = small;
    for (const int rate : {60, 15}) {
        // The same seed for both rates gives both rounds the same run of random numbers to start
        // from.
        Random::Seed(3);
        Time::captureFramerate = rate;
        SceneObject& diver = *SceneObject::Make("Diver");
        diver.transform->SetPosition({0, 4, -7});
        auto& water = *diver.AddComponent<UnderWaterStartup>();
        water.material = Make("features/Wave");
        water.material->SetFloat("_WaveStrength", 1);
        water.bubble = bubble;
        water.spawnBubbles = true;
        // The diver is at height 4 and so under water, which the bubbles depend on.
        water.waterLevel = 7;
        Frame::Run();
        // Two seconds at either rate: 120 frames at 60 and 30 frames at 15. The number of bubbles
        // must come out near 68 both times.
        for (int i = 0; i < 2 * rate; ++i) Frame::Run();
        // Only one rate has a stored picture, since positions depend on the length of a frame.
        if (rate == 60) ExpectPicture("under_water");
        SceneObject* container = SceneObject::Find("Bubble Container");
        ASSERT_TRUE(container);
        EXPECT_NEAR(static_cast<double>(container->Children().size()), 68, 8) << rate;
        // The container is an object of its own and not a child of the diver, so it has to be
        // destroyed separately before the view is clear.
        DestroyNow(container);
        DestroyNow(&diver);
        EXPECT_EQ(Draw(), clear);
    }

    const Ref<SceneObject> diver = New<SceneObject>("Diver");
    auto& water = *diver->AddComponent<UnderWaterStartup>();
    water.bubble = bubble, water.spawnBubbles = true, water.waterLevel = 7;
    // The diver now belongs to a second scene. The container has to be made in that scene and at
    // its root, so that it goes when the scene is unloaded.
    const Scene scene = AddScene("Sea", {diver});
    Frame::Run();
    const SceneObject* container = SceneObject::Find("Bubble Container");
    ASSERT_TRUE(container);
    EXPECT_EQ(container->GetScene(), scene) << "or they would rise in the next one";
    EXPECT_FALSE(container->transform->GetParent());
    SceneManager::UnloadSceneAsync(scene);
    Frame::Run();
}

// A wall stands before one of the two chimneys.
TEST_F(PictureEffectTest, HotAirWaversButNotTheWallBeforeIt) {
    for (const float x : {-3.0f, 3.0f}) {
        SceneObject& air = MakeThing(PrimitiveType::Cube, {x, 5, 4});
        air.transform->SetLocalScale({4, 6, 0.1f});
        // Assigned and not added, so the plates take part in the distortion and not in the normal
        // picture.
        air.GetComponent<Renderer>()->renderingLayerMask = static_cast<uint32_t>(RenderingLayerMask::Distort);
        air.GetComponent<Renderer>()->SetSharedMaterial(Make("effects/DistortMask").Get());
    }
    // Stands nearer to the camera than the right-hand plate at depth 4. The wavering must stop at
    // its outline.
    MakeThing(PrimitiveType::Cube, {3, 5, 0}, {0.4f, 0.5f, 0.9f, 1}).transform->SetLocalScale({4, 4, 0.2f});
    // Taken with plates and wall in place, so later differences are due to the distortion alone.
    const Picture clear = Draw(2);
    auto& distort = *SceneObject::Make("Distort")->AddComponent<DistortCom>();
    distort.material = Make("features/Distort");
    // The coarse size has a stored picture of its own, because a mask at 30 percent gives softer
    // outlines.
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent30}) {
        settings->sceneDistortSetting.rtSize = size;
        Frame::Run();
        ExpectPicture(size == RtDimensionSize::Full ? "hot_air" : "hot_air_coarse");
    }
    ExpectNoAllocations();
    distort.SetEnabled(false);
    EXPECT_EQ(Draw(), clear);
}

TEST_F(PictureEffectTest, AnEdgeOfLightTurnsTheSceneGreyButNotTheScreens) {
    Camera& screens = MakeCameraFor("UICamera", GameLayers::UI3D, {0, 0, -6}, {});
    screens.clearFlags = CameraClearFlags::Depth;
    // Drawn after the main camera, and it clears depth alone, so the plate lies over the scene.
    screens.depth = 1;
    MakePlate(GameLayers::UI3D, {2, -1, 0}, Vector3::one, {0.2f, 0.4f, 0.9f, 1});
    // Keeps the plate out of the main view. Otherwise it would turn grey with the scene and spoil
    // the check.
    camera->cullingMask = 1;
    const Picture clear = Draw(2);
    SceneObject& center = *SceneObject::Make("Center");
    auto& gradient = *center.AddComponent<SceneEffectGradientSetting>();
    gradient.edgeMoveSpeed = 17.7f;
    for (int i = 0; i < 25; ++i) Frame::Run();
    ExpectPicture("gradient");
    // Lets the edge run back for a hundred frames, so that the end of the effect is tried from its
    // reversed state as well.
    gradient.isReverse = true;
    gradient.reverseDistance = 40;
    gradient.reverseSpeed = 4;
    for (int i = 0; i < 100; ++i) Frame::Run();
    gradient.edgeWidth = 0;
    DestroyNow(&center);
    EXPECT_EQ(Draw(), clear);
}

struct EdgeTest : PictureEffectTest {
    float edge = 0; // how far it has come
    // Declared before the reader, which is given this list in its initialiser.
    std::vector<std::string> log;
    const Ref<Listener> reader = New<Listener>("reader", log);

    EdgeTest() {
        // The effect hands its progress to the shaders, and the test picks it up from there during
        // the frame, after the opaque things.
        reader->act = [&](PassEvent, PipelineContext&) { edge = Shader::Globals().GetVector("_SceneGradRangeData").x; };
        Features::Instance().AddFeature(*reader, CameraTagFlag::MainCamera, PassEvent::AfterRenderingOpaques, {.ignoreQualityCheck = true});
    }
    // Runs some frames and returns where the edge was in the last of them.
    float After(int frames) {
        for (int i = 0; i < frames; ++i) Frame::Run();
        return edge;
    }
};

// On a thing that survives it, such as the player's figure.
TEST_F(EdgeTest, RunsOnWhenASceneTakesThePlaceOfAnother) {
    // The way that the edge goes in one frame.
    const auto step = [&] {
        const float before = edge;
        return After(1) - before;
    };
    // Some time passes before the effect begins, so the time since the level was loaded differs
    // clearly from the age of the edge.
    After(100);
    SceneObject::Make()->AddComponent<SceneEffectGradientSetting>();
    After(25);
    const float before = step();
    // Sets the level time back. An edge reckoned from that time would leap here instead of taking
    // another step of the same length.
    Time::LevelLoaded();
    EXPECT_NEAR(step(), before, 0.1f);
}

TEST_F(EdgeTest, GoesByTheTimeOfTheGame) {
    for (const int rate : {15, 30, 144}) {
        Time::captureFramerate = rate;
        auto& gradient = *SceneObject::Make()->AddComponent<SceneEffectGradientSetting>();
        gradient.edgeMoveSpeed = 3;
        // As many frames as the rate make one second. Speed 3 brings the edge to 30 in that time,
        // whatever the rate.
        EXPECT_NEAR(After(rate), 30, 0.1f) << rate;
        // With time standing still ten more frames must not move it.
        Time::timeScale = 0;
        EXPECT_NEAR(After(10), 30, 0.1f) << "while the game is paused";
        Time::timeScale = 1;
        gradient.isReverse = true, gradient.reverseDistance = 40;
        // One frame for the turn, which puts the edge at the distance of 40 before the second of
        // shrinking is measured.
        After(1);
        // The edge loses a thirtieth of its distance thirty times a second: 40 * (29 / 30)^30 is
        // about 14.5. The formula doesn't contain the rate, so frames of other lengths must be
        // converted to it.
        EXPECT_NEAR(After(rate), 40 * std::pow(29.0f / 30, 30.0f), 0.1f) << rate;
        DestroyNow(gradient.sceneObject);
    }
}

struct SmoothTest : PictureEffectTest {
    Ref<TAAPassSetting> setting = ScriptableObject::CreateInstance<TAAPassSetting>();

    SmoothTest() {
        // Links the setting to the pass by name, as the pipeline looks it up in the list of
        // components below.
        setting->typeFeatureFullName = Taa::TAAPass::StaticType().fullName;
        setting->feedback = 0.9f;
        setting->rtSize = RtDimensionSize::Full;
        asset->srpFeaturesSetting->components.push_back(setting);
        camera->transform->SetRotation(camera->transform->GetRotation() * Quaternion::Euler(0, 7, 9)); // so that edges are steps
    }
    // Drawn four times as large and scaled down.
    static Picture DrawFine() {
        // Gives a reference with smooth edges: each pixel is the mean of 16 that were really
        // drawn. A smoothing feature that is active would be part of it, so tests call this before
        // adding one or after destroying it.
        constexpr int width = 192, height = 128, scale = 4;
        UseScreen(scale * width, scale * height);
        const Picture large = Draw(2);
        Picture fine;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                int r = 0, g = 0, b = 0;
                for (int i = 0; i < scale * scale; ++i) {
                    // The sixteen steps of i walk a square of 4 by 4. For x = 1, y = 0 and i = 5
                    // that is row 1 and column 5, so index 768 + 5 = 773.
                    const Color32& from = large[static_cast<size_t>((y * scale + i / scale) * scale * width + x * scale + i % scale)];
                    r += from.r, g += from.g, b += from.b;
                }
                // Sixteen channels of 255 make 4080, which fits an int easily, and the quotient
                // fits a byte. Fractions are dropped.
                const auto mean = [](int sum) { return static_cast<uint8_t>(sum / (scale * scale)); };
                fine.push_back({mean(r), mean(g), mean(b), 255});
            }
        // Back to the normal size, as the callers go on drawing and comparing at 192 by 128.
        UseScreen(width, height);
        return fine;
    }
};

TEST_F(SmoothTest, AStillViewLooksAsIfItWereDrawnFinelyAndAMovingOneLeavesNoTrail) {
    const Picture fine = DrawFine(), rough = Draw(2);
    // Kept to show later that smoothing leaves the camera's projection as it found it.
    const auto projection = camera->GetProjectionMatrix();
    SceneObject& taa = *SceneObject::Make("Smoother");
    taa.AddComponent<TAAFeature>();
    // The component gives its object this name, whatever it was called before.
    EXPECT_EQ(taa.name, "TAA");
    // There is no past to draw on yet, so the result must be close to the unsmoothed picture and
    // neither dark nor empty.
    EXPECT_LT(Difference(Draw(), rough), 6) << "the first picture";
    const Picture smooth = Draw(60);
    ExpectPicture("smooth");
    EXPECT_EQ(camera->GetProjectionMatrix(), projection);
    // The measure is the distance to the finely drawn picture, which smoothing has to cut to less
    // than half.
    EXPECT_LT(Difference(smooth, fine), Difference(rough, fine) / 2);
    ExpectNoAllocations();

    // Twenty steps of 0.2 move the camera 4 units, so old frames no longer fit the new view.
    for (int i = 0; i < 20; ++i) {
        camera->transform->SetPosition(camera->transform->GetPosition() + Vector3{0.2f, 0, 0});
        Frame::Run();
    }
    // Reads the last frame of the movement. Another frame would be drawn from a resting camera and
    // hide a trail.
    const Picture moving = Capture();
    ExpectPicture("smooth_moving");
    DestroyNow(&taa);
    // Both are drawn from where the camera came to rest, now without smoothing.
    const Picture there = DrawFine(), still = Draw(2);
    // A trail would raise the error well above that of a rough picture; half as much again is
    // allowed.
    EXPECT_LT(Difference(moving, there), 1.5 * Difference(still, there));
}

// After each change the first picture goes on from nothing.
TEST_F(SmoothTest, BeginsAnewAfterAChange) {
    setting->quality = 2; // which would show what is wrong in the past
    const Picture before = Draw(2);
    SceneObject::Make()->AddComponent<TAAFeature>();
    Draw(20);
    // Half a turn. Calling it twice restores the view.
    const auto turn = [&] { camera->transform->SetRotation(camera->transform->GetRotation() * Quaternion::Euler(0, 180, 0)); };
    const auto expectFirst = [&](const char* change) { EXPECT_LT(Difference(Draw(), before), 10) << change; };
    // Draws while the camera looks the other way, so the stored past shows a wrong scene. If it
    // were used after the change, the first picture would differ strongly from the one taken
    // before.
    const auto whileTurned = [&](auto&& draw) {
        turn();
        draw();
        turn();
    };
    whileTurned([] {
        // The other size must not leave its past to the pictures drawn at the normal size.
        UseScreen(100, 50);
        Draw(5);
    });
    UseScreen(192, 128);
    expectFirst("of size");
    auto& entries = asset->srpFeaturesSetting->components;
    whileTurned([&] { Draw(5); });
    // Empties the pipeline's own list through the reference, draws without smoothing and puts the
    // setting back. What was stored before the gap shows the opposite view and must not be used.
    const auto level = std::exchange(entries, {});
    Draw(3);
    entries = level;
    expectFirst("of quality");
}

TEST_F(SmoothTest, TheSceneComesBackAfterAScriptHasDividedBy0) {
    const Picture before = Draw(2);
    SceneObject::Make()->AddComponent<TAAFeature>();
    // A field of view that is no number spoils the projection and with it the frames. Blending
    // such a value with a good one gives no number again, so a kept past would never recover by
    // itself.
    const float lens = std::exchange(camera->fieldOfView, std::numeric_limits<float>::quiet_NaN());
    Draw(2);
    camera->fieldOfView = lens;
    EXPECT_LT(Difference(Draw(60), before), 10);
}

// As when the next scene is there before the last one has gone.
TEST_F(SmoothTest, TwoSmoothThePictureNoMoreThanOne) {
    const auto projection = camera->GetProjectionMatrix();
    const Ref<SceneObject> first = SceneObject::Make(), second = SceneObject::Make();
    first->AddComponent<TAAFeature>();
    const Picture smooth = Draw(60);
    // The second one must neither smooth again nor shift the view again.
    second->AddComponent<TAAFeature>();
    EXPECT_LT(Difference(Draw(60), smooth), 1);
    // The first goes while the second is still there. Its end must not switch off what the other
    // needs.
    DestroyNow(first.Get());
    EXPECT_LT(Difference(Draw(60), smooth), 1);
    DestroyNow(second.Get());
    EXPECT_EQ(camera->GetProjectionMatrix(), projection);
    // A projection set by hand would ignore the lens from then on. This makes sure that the last
    // smoother has given the control back.
    camera->fieldOfView /= 2;
    EXPECT_NE(camera->GetProjectionMatrix(), projection) << "it still follows the lens";
}

TEST_F(SmoothTest, AFigureWithItsOwnLensIsAsSmooth) {
    MakePlate(GameLayers::NpcModel, {0, 4, 0}, {2, 5, 0.1f}, {0.9f, 0.8f, 0.2f, 1});
    // The main view leaves the figure's layer out, so the plate is drawn with the lens of 40
    // alone.
    camera->cullingMask = 1;
    LetRun(Client::QxFovHack::StaticType());
    SceneObject::Make("Lens")->AddComponent<Client::NpcModelFovHack>()->fieldOfView = 40;
    // Both references are taken with the separate lens at work, so that the comparison is about
    // smoothness and not about size.
    const Picture fine = DrawFine(), rough = Draw(2);
    SceneObject::Make()->AddComponent<TAAFeature>();
    const Picture smooth = Draw(60);
    ExpectPicture("smooth_figure");
    EXPECT_LT(Difference(smooth, fine), Difference(rough, fine) / 2);
}

TEST_F(PictureEffectTest, AnImageShowsATextureBlurred) {
    MakeCameraFor("UICamera", GameLayers::UI3D, {0, 0, -6}, {});
    LetRun(Client::SrpUIBlur::StaticType());
    // Makes a texture whose lower-numbered rows are white and whose other rows are black, with one
    // hard edge in the middle.
    const auto halves = [](int size) {
        const Ref<Texture2D> texture = New<Texture2D>(size, size);
        std::vector<Color> pixels(static_cast<size_t>(size * size), Color::black);
        std::fill(pixels.begin(), pixels.begin() + size * size / 2, Color::white);
        texture->SetPixels(pixels);
        texture->Apply();
        return texture;
    };
    SceneObject& object = *SceneObject::Make("Image");
    const auto& image = *object.AddComponent<UI::RawImage>();
    auto& blur = *object.AddComponent<Client::SrpUIBlur>();
    blur.blurFactor = 8;
    // The second, smaller texture checks that the blurred result takes on the size of its source.
    for (const int size : {64, 32}) {
        blur.texture = halves(size);
        Frame::Run();
        auto* shown = Cast<RenderTexture>(image.GetTexture());
        ASSERT_TRUE(shown);
        EXPECT_EQ(shown->width, size);
        // Reads the middle column at a given row.
        const auto at = [&](int y) { return Pixel(*shown, size / 2, y).r; };
        // Far from the edge the halves must still differ clearly. The absolute value leaves open
        // which of them is at the top.
        EXPECT_GT(std::abs(at(1) - at(size - 2)), 100);
        // A sharp edge would give 0 or 255 here; a blurred one gives something around the mean of
        // 128.
        EXPECT_NEAR(at(size / 2), 128, 60);
    }
    // Without a source the image must lose the blurred texture and not go on showing the last one.
    blur.texture = nullptr;
    Frame::Run();
    EXPECT_FALSE(image.GetTexture());
}

struct FlareTest : PictureEffectTest {
    Ref<LensFlareAsset> flares = ScriptableObject::CreateInstance<LensFlareAsset>();
    SceneObject& lantern = *SceneObject::Make("Lantern");

    FlareTest() {
        LetRun(SRPLensFlare::StaticType());
        const Ref<Texture2D> glow = New<Texture2D>(32, 32);
        std::vector<Color> pixels;
        // A round glow around 15.5, the middle of 32 pixels. Beside the middle the distance is
        // about 0.7 and the value 0.96; in a corner it is 21.9, which would give a negative value
        // and is clamped to 0.
        for (int i = 0; i < 32 * 32; ++i) {
            const float x = static_cast<float>(i % 32) - 15.5f, y = static_cast<float>(i / 32) - 15.5f;
            pixels.push_back(Color::white * Maths::Clamp01(1 - std::hypot(x, y) / 16));
        }
        glow->SetPixels(pixels);
        glow->Apply();
        flares->flareSprite = glow;
        flares->fadeWithAlpha = true;
        // Four parts at different offsets, whose size and colour follow from the offset: -0.6
        // gives scale 0.8, green 0.7 and blue 0.65. The last two are also turned, so the stored
        // picture covers both kinds.
        for (const float offset : {0.0f, -0.6f, -1.2f, -1.7f})
            flares->spriteBlocks.push_back({.useRotation = offset < -1,
                                            .block = {0, 0, 1, 1},
                                            .scale = 1 + offset / 3,
                                            .offset = offset,
                                            .color = {1, 0.9f + offset / 3, 0.5f - offset / 4, 1}});
        lantern.transform->SetPosition({-1, 7, 4});
    }
    // The lantern is switched off while the component is added and filled, so that the flare comes
    // to life with its data in place.
    template <class T> T& Light() {
        lantern.SetActive(false);
        auto& flare = *lantern.AddComponent<T>();
        flare.lightData.asset = flares;
        flare.lightData.ignoreLayers = {1};
        lantern.SetActive(true);
        return flare;
    }
};

TEST_F(FlareTest, FadesBehindAHouseAndReturns) {
    const Picture clear = Draw(2);
    Light<Client::LensFareCom>();
    SceneObject& wall = *SceneObject::Make("Wall");
    // A collider and nothing to draw, so the wall can change the picture only by hiding the
    // lantern. It starts far above the scene.
    wall.AddComponent<BoxCollider>()->SetSize({5, 5, 1});
    wall.transform->SetPosition({0, 100, 0});
    const Picture lit = Draw(20);
    ExpectPicture("flare");
    ExpectNoAllocations();
    // Moves the wall and counts the frames until the picture equals the wanted one, the first
    // frame being 1. After 99 frames without a match it returns 0, which fails the checks below.
    const auto countFrames = [&](float height, const Picture& until) {
        wall.transform->SetPosition({-1, height, 0});
        for (int frames = 1; frames < 100; ++frames)
            if (Draw() == until) return frames;
        return 0;
    };
    for (const int rate : {60, 15}) {
        Time::captureFramerate = rate;
        // Fading takes a tenth of a second: 6 frames at 60, and between 1 and 2 at 15. The
        // tolerance allows for one frame at either end. At height 7 the wall stands in line with
        // the lantern.
        EXPECT_NEAR(countFrames(7, clear), 0.1 * rate, 1.1) << rate;
        EXPECT_NEAR(countFrames(100, lit), 0.1 * rate, 1.1) << rate;
    }
    settings->lensFare.enable = false;
    EXPECT_EQ(Draw(), clear);
}

TEST_F(FlareTest, TheSunHasOneAsWell) {
    lantern.transform->SetPosition({500, -30, 0}); // wherever it stands
    // For a directional light the direction counts. It shines towards negative z and downwards, so
    // its source appears ahead of the camera and above.
    lantern.transform->SetForward({0.1f, -0.25f, -1});
    Light<LensFareCom>().lightData.directional = true;
    // Gives the flare time to fade in before the picture is compared.
    for (int i = 0; i < 10; ++i) Frame::Run();
    ExpectPicture("sun_flare");
}

} // namespace SrpEngine
