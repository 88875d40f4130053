#include "render/ScriptPictureTest.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/tween/TweenSystem.h"
#include "render/builtin/BuiltinSky.h"
#include "render/builtin/Mirrors.h"
#include "render/builtin/PostEffectBase.h"
#include "render/builtin/PostEffects.h"
#include "render/builtin/QxHableCurve.h"
#include "render/builtin/QxPostProcessLayer.h"
#include "render/builtin/Weather.h"
#include "render/builtin/WeatherFog.h"
#include "render/features/fog/VerticalFog.h"
#include "render/scene/CameraEnvLighting.h"
#include "support/pictures/Allocations.h"

using namespace Engine;
using namespace Client;
using namespace QxPostProcessing;

namespace {

// A field with a few things, drawn without a pipeline asset; scripts change what the camera makes of it.
struct BuiltinSceneTest : ScriptPictureTest {
    using Picture = std::vector<Color32>;
    Camera* camera;

    BuiltinSceneTest() {
        UseScreen(240, 135);
        UseSky();
        MakeSun({-1, -2, 1.5f});
        camera = &MakeCamera({0, 2, -6}, {0, 0.8f, 0});
        camera->sceneObject->name = "Eye";
        MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1}).transform->SetLocalScale({4, 1, 4});
        MakeThing(PrimitiveType::Cube, {-1.5f, 0.5f, 0}, {0.9f, 0.3f, 0.2f, 1});
        MakeThing(PrimitiveType::Capsule, {0.3f, 1, 1}, {1, 0.9f, 0.5f, 1});
        MakeThing(PrimitiveType::Cube, {3, 0.5f, 6}, {0.3f, 0.4f, 0.9f, 1});
        scripts.Run("eye = Engine.SceneObject.Find('Eye')");
    }

    template <class T> T& Add() { return *camera->sceneObject->AddComponent<T>(); }
    static Ref<Shader> Find(const char* name) { return Shader::Find(name); }
    static void FillFog(QxFullScreenFog& fog) {
        fog.FogMaterial = New<Material>(*Find("camera/Fog"));
        fog.FogBlurMaterial = New<Material>(*Find("camera/FogBlur"));
        fog.FogMaterial->SetColor("_VendrelFogColor", {0.8f, 0.85f, 0.9f, 1});
        const std::pair<const char*, float> values[] = {{"_VendrelFogStartDepth", 5},          {"_VendrelFogEndDepth", 400},
                                                        {"_VendrelFogLinearFogFactor", 0.05f}, {"_VendrelFogFactorMax", 0.8f},
                                                        {"_VendrelFogFactorMultiplier", 1},    {"_VendrelFogLightAbsorption", 2},
                                                        {"_VendrelFogDensityScatter", 0.9f}};
        for (const auto& [name, value] : values) fog.FogMaterial->SetFloat(name, value);
    }
    static Picture Draw() {
        Frame::Run();
        Picture pixels;
        for (int y = 0; y < 135; y += 5)
            for (int x = 0; x < 240; x += 5) pixels.push_back(ScreenPixel(x, y));
        return pixels;
    }
};

TEST_F(BuiltinSceneTest, PicturesAreBlurredLieInFogAndLoseColour) {
    const Picture clear = Draw();
    auto& blur = Add<GaussianBlur>();
    blur.BlurRadius = 2, blur.iteration = 3;
    Draw();
    ExpectPicture("GaussianBlur");
    EXPECT_TRUE(scripts.Get<bool>("eye:GetComponent(typeof(GaussianBlur))._Material ~= nil"));
    blur.SetEnabled(false);

    auto& fog = Add<HightFogEffect>();
    fog.shader = Find("features/HeightFog");
    scripts.Run(R"(
        fog = eye:GetComponent(typeof(HightFogEffect))
        before = fog._Material
        fog:SetHightFog(8, Color.New(0.8, 0.85, 0.9, 1), 0, 2, 0.02, Vector3.New(1, 0, 0), 0.2, 0.1))");
    Draw();
    ExpectPicture("HightFog");
    EXPECT_TRUE(scripts.Get<bool>("fog._Material ~= before"));
    fog.SetEnabled(false);

    auto& gray = Add<QxPPGrey::QxPPGrey>();
    gray.shader = Find("camera/Grey");
    gray.tempCameraLayers = {1 << 9 | 1 << 10};
    camera->cullingMask &= ~(1 << 10);
    const int mask = camera->cullingMask;
    SceneObject& ball = MakeThing(PrimitiveType::Capsule, {1.5f, 1, 0}, {0.9f, 0.2f, 0.8f, 1});
    ball.layer = 9;
    camera->transform->SetPosition({1, 2, -6});
    Draw();
    ExpectPicture("Grey");
    camera->transform->SetPosition({1, 3, -6}); // the second camera follows
    Draw();
    camera->transform->SetPosition({1, 2, -6});
    Draw();
    ExpectPicture("Grey");
    camera->SetEnabled(false);
    Frame::Run();
    EXPECT_TRUE(Camera::AllCameras().empty()) << "the second one rests, too";
    camera->SetEnabled(true);
    Draw();
    ExpectPicture("Grey");
    const Ref<SceneObject> rig = SceneObject::Make("Rig");
    camera->transform->SetParent(rig->transform);
    gray.SetEnabled(false), gray.SetEnabled(true);
    Frame::Run();
    const Ref<SceneObject> copy = Instantiate(rig);
    Frame::Run();
    EXPECT_EQ(copy->transform->GetChildCount(), rig->transform->GetChildCount()) << "with one second camera of its own";
    auto& other = *copy->GetComponentInChildren<QxPPGrey::QxPPGrey>();
    other.SetEnabled(false);
    EXPECT_EQ(other.GetComponent<Camera>()->cullingMask, mask);
    DestroyNow(copy.Get());
    camera->transform->SetParent(nullptr);
    camera->transform->SetPosition({0, 2, -6});
    gray.SetEnabled(false);
    EXPECT_EQ(camera->cullingMask, mask);
    DestroyNow(&ball);
    EXPECT_EQ(Draw(), clear);
}

TEST_F(BuiltinSceneTest, PostEffectsAreSwitchedOneByOne) {
    Time::LevelLoaded(); // waves move
    Frame::At(Phase::Animation, "tweens", &Tweening::TweenSystem::Step);
    const Picture clear = Draw();
    camera->sceneObject->SetActive(false);
    auto& effects = Add<PostEffects>();
    effects.downSampleShader = Find("pipeline/Blit");
    effects.brightPassShader = Find("camera/BrightPass");
    effects.blurPassShader = Find("features/Blur");
    effects.combinePassShader = Find("camera/Combine");
    effects.wavePassShader = Find("camera/BlurWave");
    effects.motionBlurPassShader = Find("post/MotionBlur");
    effects.bloomIntensity = 0.8f, effects.bloomThreshold = 0.6f;
    effects.redChannelCurve = AnimationCurve::Constant(0, 1, 0.9f);
    effects.saturation = 0, effects.vignetteIntensity = 1.5f;
    camera->sceneObject->SetActive(true);
    EXPECT_FALSE(effects.GetEnabled()) << "none is on";

    const std::pair<void (PostEffects::*)(bool), const char*> switches[] = {{&PostEffects::SetEnableBloom, "Bloom"},
                                                                            {&PostEffects::SetEnableColorCurve, "ColorCurve"},
                                                                            {&PostEffects::SetEnableSaturation, "Saturation"},
                                                                            {&PostEffects::SetEnableVignette, "Vignette"},
                                                                            {&PostEffects::SetEnableBlur, "Waves"}};
    for (const auto& [set, name] : switches) {
        (effects.*set)(true);
        Draw();
        ExpectPicture(name);
        (effects.*set)(false);
        EXPECT_EQ(Draw(), clear) << name;
    }
    for (const auto& [set, name] : switches) (effects.*set)(true);
    Draw();
    ExpectPicture("AllPostEffects");
    scripts.Run(R"(
        effects = eye:GetComponent(typeof(PostEffects))
        effects.EnableMotionBlur = true
        effects.MotionBlurDist = 0.5
        effects.MotionBlurStrength = 0)");
    for (const int rate : {60, 15}) {
        effects.motionBlurStrength = 0;
        Time::captureFramerate = rate;
        scripts.Run("effects:DoMotionBlurStrength(4, 1)");
        for (int i = 0; i < rate / 2; ++i) Frame::Run();
        EXPECT_GT(effects.motionBlurStrength, 1);
        EXPECT_LT(effects.motionBlurStrength, 4);
        for (int i = 0; i < rate / 2 + 2; ++i) Frame::Run();
        EXPECT_EQ(effects.motionBlurStrength, 4);
    }
    Time::captureFramerate = 0;
    ExpectPicture("MotionBlur");
    effects.SetEnableMotionBlur(false);
    for (const auto& [set, name] : switches) (effects.*set)(false);
    EXPECT_EQ(Draw(), clear);
    EXPECT_TRUE(complaints.empty());
}

// A pond, a wall that stands in it, and a stone below it that no reflection may show.
TEST_F(BuiltinSceneTest, FloorsOfAllKindsMirrorWhatStandsOnThem) {
    RenderSettings& air = RenderSettings::Active();
    air.fog = true;
    air.fogColor = {0.9f, 0.8f, 0.6f, 1};
    air.fogStartDistance = 4, air.fogEndDistance = 30;
    const Picture dry = Draw();
    const auto makeMirror = [&](PrimitiveType type, const Vector3& position) -> SceneObject& {
        SceneObject& mirror = MakeThing(type, position);
        mirror.GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Shader::Find("features/Mirror")).Get());
        return mirror;
    };
    MakeThing(PrimitiveType::Cube, {0, -1, -1}, Color::red).transform->SetLocalScale({6, 0.5f, 1});
    SceneObject& pond = makeMirror(PrimitiveType::Plane, {0, 0.02f, 0});
    pond.transform->SetLocalScale({0.8f, 1, 0.5f});
    const std::pair<const Type*, const char*> kinds[] = {
        {&Mirror2::StaticType(), "Mirror2"}, {&Mirror::StaticType(), "Mirror"}, {&PlanarReflection::StaticType(), "PlanarReflection"}};
    for (const auto& [type, name] : kinds) {
        Component* mirror = pond.AddComponent(*type);
        Draw();
        ExpectPicture(name);
        DestroyNow(mirror);
    }
    SceneObject& pane = makeMirror(PrimitiveType::Cube, {0, 1, 2});
    auto& shared = *pond.AddComponent<Mirror>();
    shared.renderer = pane.GetComponent<Renderer>();
    Draw();
    EXPECT_TRUE(Cast<RenderTexture>(MaterialOf(pane).GetTexture("_Ref"))) << "it shows what the pond mirrors";
    DestroyNow(&shared);
    DestroyNow(&pane);
    // Two that face each other.
    pond.AddComponent<Mirror2>();
    SceneObject& ceiling = makeMirror(PrimitiveType::Plane, {0, 3, 2});
    ceiling.transform->SetEulerAngles({0, 0, 180});
    ceiling.transform->SetLocalScale({0.4f, 1, 0.4f});
    ceiling.AddComponent<Mirror2>();
    Draw();
    ExpectPicture("FacingMirrors");
    EXPECT_TRUE(air.fog);
    const size_t bytes = Graphics::AllocatedBytes(), objects = Camera::StaticType().objects.size();
    for (int i = 0; i < 100; ++i) {
        pond.GetComponent<Mirror2>()->SetEnabled(i % 2);
        Frame::Run();
    }
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_LE(Graphics::AllocatedBytes(), bytes);
    EXPECT_EQ(Camera::StaticType().objects.size(), objects);
    pond.SetActive(false), ceiling.SetActive(false);
    EXPECT_EQ(Draw(), dry);
}

// With effects that volumes switch on.
struct StackTest : BuiltinSceneTest {
    const Ref<QxPostProcessResources> resources = ScriptableObject::CreateInstance<QxPostProcessResources>();

    StackTest() {
        Time::LevelLoaded(); // waves move
        resources->shaders = {.bloom = Find("camera/StackBloom"),
                              .copyStd = Find("pipeline/Blit"),
                              .uber = Find("camera/StackUber"),
                              .lut2DBaker = Find("camera/StackGrading"),
                              .wave = Find("features/Wave"),
                              .finalPass = Find("pipeline/Blit"),
                              .depthOfField = Find("camera/StackDepthOfField")};
    }
    QxPostProcessLayer& MakeLayer(Camera& on, int layer) const {
        auto& made = *on.sceneObject->AddComponent<QxPostProcessLayer>();
        made.m_Resources = resources;
        made.volumeLayer = {1 << layer};
        return made;
    }
    static QxPostProcessProfile& MakeVolume(int layer) { // with all effects, none of them active
        SceneObject& object = *SceneObject::Make("Volume");
        object.layer = layer;
        auto& volume = *object.AddComponent<QxPostProcessVolume>();
        volume.isGlobal = true;
        const Ref<QxPostProcessProfile> profile = ScriptableObject::CreateInstance<QxPostProcessProfile>();
        volume.profile = profile;
        const Ref<QxBloom> bloom = ScriptableObject::CreateInstance<QxBloom>();
        bloom->intensity.Override(5), bloom->threshold.Override(0.6f);
        const Ref<QxDepthOfField> depthOfField = ScriptableObject::CreateInstance<QxDepthOfField>();
        depthOfField->aperture.Override(1.4f), depthOfField->focalLength.Override(100), depthOfField->focusDistance.Override(6);
        const Ref<QxColorGrading> grading = ScriptableObject::CreateInstance<QxColorGrading>();
        const Ref<QxWave> wave = ScriptableObject::CreateInstance<QxWave>();
        wave->waveStrength.Override(0.5f);
        profile->components = {bloom, depthOfField, grading, wave};
        for (const auto& one : profile->components) {
            static_cast<QxPostProcessEffectSettings&>(*one).enabled.Override(true);
            one->active = false;
        }
        return *profile;
    }
};

// Two cameras side by side, each with volumes of its own on another layer.
TEST_F(StackTest, EachCameraFollowsTheVolumesOfItsLayers) {
    const Picture clear = Draw();
    QxPostProcessLayer& layer = MakeLayer(*camera, 9);
    QxPostProcessProfile& profile = MakeVolume(9);
    EXPECT_EQ(Draw(), clear) << "nothing is active";
    const std::pair<Rendering::VolumeComponent*, const char*> effects[] = {
        {profile.GetQxBloom(), "StackBloom"}, {profile.GetDepthOfField(), "StackDepthOfField"}, {profile.GetWaveSetting(), "StackWave"}};
    for (const auto& [effect, name] : effects) {
        effect->active = true;
        Draw();
        ExpectPicture(name);
        effect->active = false;
    }
    profile.GetClorGrading()->active = true;
    const Picture same = Draw();
    for (size_t i = 0; i < same.size(); ++i) EXPECT_NEAR(same[i].g, clear[i].g, 3) << "colours stay as they are";
    layer.SetEnabled(false), layer.SetEnabled(true);
    EXPECT_EQ(Draw(), same);

    // A script finds the profile, and changes it.
    scripts.Run("profile = QxPostProcessing.QxPostProcessProfile.New()");
    const Ref<QxPostProcessProfile> ofScript = static_cast<QxPostProcessProfile*>(QxPostProcessProfile::StaticType().AllObjects().back());
    ofScript->components = profile.components;
    scripts.Run(R"(
        profile:GetQxBloom().active = true
        profile:GetQxBloom().intensity.value = 3
        local colors = profile:GetClorGrading()
        colors.saturation:Override(-60)
        colors.hueShift = QxPostProcessing.QxFloatParameter.New(40, true)
        colors.enabled = profile:GetQxBloom().enabled)");
    EXPECT_EQ(profile.GetQxBloom()->intensity.GetValue(), 3);
    EXPECT_TRUE(
        scripts.Get<bool>("(function(one) one:Interp(1, 5, 0.5) return one.value == 3 end)(QxPostProcessing.QxFloatParameter.New())"));
    EXPECT_TRUE(scripts.Get<bool>(
        "(function(one) one:Interp(1, 5, 0.5) return one.value == 5 end)(QxPostProcessing.QxParameterOverride_float.New())"));
    EXPECT_TRUE(scripts.Get<bool>("not pcall(function() profile:GetClorGrading().gamma = profile:GetQxBloom().enabled end)"));

    Camera& right = MakeCamera({0, 2, -6}, {0, 0.8f, 0});
    camera->rect = {0, 0, 0.5f, 1}, right.rect = {0.5f, 0, 0.5f, 1};
    MakeLayer(right, 10);
    MakeVolume(10).GetWaveSetting()->active = true;
    Draw();
    ExpectPicture("StacksSideBySide");

    resources->shaders.bloom = nullptr; // one is missing: told once, and the picture is there
    DestroyNow(right.sceneObject);
    camera->rect = {0, 0, 1, 1};
    EXPECT_EQ(Draw(), clear);
    Draw();
    EXPECT_EQ(std::exchange(complaints, {}).size(), 1u);
    for (int i = 0; i < 10; ++i) Frame::Run();
    resources->shaders.bloom = Find("camera/StackBloom");
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t allocations = CountAllocations();
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), allocations);
    const size_t bytes = Graphics::AllocatedBytes();
    for (int i = 0; i < 200; ++i) {
        layer.SetEnabled(i % 2 == 0);
        Frame::Run();
    }
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_LE(Graphics::AllocatedBytes(), bytes);
    EXPECT_EQ(Draw(), clear);
}

struct Grading {
    const char* what;
    void (*set)(QxColorGrading& grading);
    Vector3 (*expected)(const Vector3& before); // average of the picture's colours
};
static QxSplineParameter Line(float from, float to) {
    QxSplineParameter made{QxSpline{AnimationCurve::Linear(0, from, 1, to)}};
    made.overrideState = true;
    return made;
}
static Ref<Texture> MakeStrip(bool isNegative) {
    constexpr int side = 16;
    const Ref<Texture2D> strip = New<Texture2D>(side * side, side, TextureFormat::RGBA32, false);
    std::vector<Color> colors;
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side * side; ++x) {
            const Vector3 c = Vector3{static_cast<float>(x % side), static_cast<float>(y), static_cast<float>(x / side)} / (side - 1);
            colors.push_back(isNegative ? Color{1 - c.x, 1 - c.y, 1 - c.z, 1} : Color{c.x, c.y, c.z, 1});
        }
    strip->linear = true, strip->wrapMode = TextureWrapMode::Clamp;
    strip->SetPixels(colors);
    strip->Apply();
    return strip;
}
static Vector3 Same(const Vector3& c) { return c; }
static Vector3 Half(const Vector3& c) { return c / 2; }
static Vector3 Negative(const Vector3& c) { return Vector3::one - c; }
static Vector3 Gray(const Vector3& c) { return Vector3::one * Maths::Dot(c, {0.2126f, 0.7152f, 0.0722f}); }
static const Grading gradings[] = {
    {"nothing", [](QxColorGrading&) {}, &Same},
    {"brightness", [](QxColorGrading& g) { g.brightness.Override(-50); }, &Half},
    {"gain", [](QxColorGrading& g) { g.gain.Override(Vector4(1, 1, 1, -0.5f)); }, &Half},
    {"lift", [](QxColorGrading& g) { g.lift.Override(Vector4(1, 1, 1, -0.1f)); }, [](const Vector3& c) { return c - Vector3::one * 0.1f; }},
    {"contrast", [](QxColorGrading& g) { g.contrast.Override(-100); }, [](const Vector3&) { return Vector3::one / 2; }},
    {"saturation", [](QxColorGrading& g) { g.saturation.Override(-100); }, &Gray},
    {"hue", [](QxColorGrading& g) { g.hueShift.Override(120); }, [](const Vector3& c) { return Vector3(c.z, c.x, c.y); }},
    {"filter", [](QxColorGrading& g) { g.colorFilter.Override(Color::green); }, [](const Vector3& c) { return Vector3(0, c.y, 0); }},
    {"mixer", [](QxColorGrading& g) { g.mixerRedOutRedIn.Override(0), g.mixerRedOutBlueIn.Override(100); },
     [](const Vector3& c) { return Vector3(c.z, c.y, c.z); }},
    {"curve", [](QxColorGrading& g) { g.masterCurve = Line(0, 0.5f); }, &Half},
    {"red curve", [](QxColorGrading& g) { g.redCurve = Line(0, 0); }, [](const Vector3& c) { return Vector3(0, c.y, c.z); }},
    {"saturation by hue", [](QxColorGrading& g) { g.hueVsSatCurve = Line(0, 0); }, &Gray},
    {"strip", [](QxColorGrading& g) { g.ldrLut.Override(MakeStrip(false)); }, &Same},
    {"negative strip", [](QxColorGrading& g) { g.ldrLut.Override(MakeStrip(true)); }, &Negative},
    {"strip that does not count", [](QxColorGrading& g) { g.ldrLut.Override(MakeStrip(true)), g.ldrLutContribution.Override(0); }, &Same},
};

TEST_F(StackTest, ColoursAreGradedAsAuthored) {
    const auto average = [] {
        const Picture picture = Draw();
        Vector3 sum;
        for (const Color32& pixel : picture)
            sum += Vector3{static_cast<float>(pixel.r), static_cast<float>(pixel.g), static_cast<float>(pixel.b)};
        return sum / (255 * static_cast<float>(picture.size()));
    };
    const Vector3 before = average();
    MakeLayer(*camera, 9);
    QxPostProcessProfile& profile = MakeVolume(9);
    for (const Grading& one : gradings) {
        const Ref<QxColorGrading> grading = ScriptableObject::CreateInstance<QxColorGrading>();
        grading->enabled.Override(true);
        one.set(*grading);
        profile.components[2] = grading;
        const Vector3 after = average();
        EXPECT_LT(Maths::Distance(after, one.expected(before)), 0.03f) << one.what;
    }
    profile.components[2]->active = false;
    profile.GetQxBloom()->active = true;
    const Vector3 glow = average();
    profile.GetQxBloom()->dirtTexture.Override(MakeStrip(true));
    profile.GetQxBloom()->dirtIntensity.Override(5);
    EXPECT_GT(average().x, glow.x + 0.01f);
}

TEST_F(BuiltinSceneTest, WeatherBringsFogInWhichGlassStaysInItsPlace) {
    const Ref<Material> glass = New<Material>(*Shader::Find("effects/Effect"));
    glass->SetColor({1, 0, 1, 0.6f});
    MakeThing(PrimitiveType::Cube, {-1.5f, 1.5f, 8}, Color::white).transform->SetLocalScale({3, 3, 0.2f});
    for (const Vector3& place : {Vector3{-2, 1.5f, 9}, Vector3{-0.6f, 1.5f, 4}})
        MakeThing(PrimitiveType::Cube, place).GetComponent<Renderer>()->SetSharedMaterial(glass.Get());
    camera->sceneObject->tag = "MainCamera";
    const Picture clear = Draw();

    SceneObject& weather = *SceneObject::Make("Weather");
    weather.AddComponent<QxCommandBufferManager>();
    auto& lights = *weather.AddComponent<QxLightManager>();
    auto& fog = *weather.AddComponent<QxFullScreenFog>();
    FillFog(fog);
    Frame::Run();
    EXPECT_EQ(Draw(), clear) << "nothing without the root";
    auto& root = *weather.AddComponent<QxWeather>();
    Draw();
    ExpectPicture("Weather");

    // Together with what else draws without a pipeline.
    auto& depth = *camera->sceneObject->AddComponent<QxCameraDepth>();
    auto& blur = Add<GaussianBlur>();
    camera->rect = {0.5f, 0, 0.5f, 1};
    Draw();
    ExpectPicture("WeatherOnAPart");
    EXPECT_TRUE(Shader::Globals().GetTexture("_QxDepthTexture"));
    camera->rect = {0, 0, 1, 1};
    DestroyNow(&blur), DestroyNow(&depth);

    // One that comes with another scene takes over.
    SceneObject& next = *SceneObject::Make("Next");
    next.AddComponent<QxCommandBufferManager>();
    weather.GetComponent<QxCommandBufferManager>()->SetEnabled(false);
    EXPECT_TRUE(QxCommandBufferManager::instance);
    DestroyNow(&next);
    weather.GetComponent<QxCommandBufferManager>()->SetEnabled(true);

    auto& sky = *weather.AddComponent<QxSkySphere>();
    sky.SkyProfile = ScriptableObject::CreateInstance<QxSkyProfile>();
    auto& sun = *SceneObject::Make("Sun")->AddComponent<QxCelestialObject>();
    lights.Suns.emplace_back(&sun);
    Frame::Run(); // without an atmosphere
    sky.SkyProfile->AtmosphereProfile = ScriptableObject::CreateInstance<QxAtmosphereProfile>();
    Frame::Run();
    EXPECT_NEAR(Maths::Distance(sun.transform->GetPosition(), camera->transform->GetPosition()), 288, 0.1f);
    EXPECT_NEAR(Shader::Globals().GetVector("_VendrelSkyMie").x, 0.38727f, 1e-4f);

    EXPECT_EQ(QxWeather::ResolveCameraMode({}, nullptr), CameraMode::Perspective);
    EXPECT_EQ(QxWeather::ResolveCameraMode(CameraMode::Unknown, camera), CameraMode::OrthographicXZ);
    EXPECT_FALSE(QxWeather::ShouldIgnoreCamera(&root, camera));
    root.SetEnabled(false);
    EXPECT_TRUE(QxWeather::ShouldIgnoreCamera(&root, camera));

    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t bytes = Graphics::AllocatedBytes();
    for (int i = 0; i < 101; ++i) {
        fog.SetEnabled(i % 2);
        Frame::Run();
    }
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_LE(Graphics::AllocatedBytes(), bytes);
    EXPECT_EQ(Draw(), clear);
}

TEST_F(BuiltinSceneTest, EffectsFollowTheQualityLevel) {
    using Kestrom::QualityConfig;
    const Picture clear = Draw();
    const Ref<QualityConfig> config = New<QualityConfig>();
    const auto pipeline = ScriptableObject::CreateInstance<SrpEngine::VukRenderPipelineAsset>();
    config->levels = {{.name = "Bare"}, {.name = "Dear"}, {.name = "Pipeline", .renderPipeline = pipeline}};
    QualityConfig::SetQualityLevel(0);
    config->Enable();
    camera->sceneObject->SetActive(false);
    auto& effects = Add<PostEffects>();
    effects.combinePassShader = Find("camera/Combine");
    effects.saturation = 0;
    auto& control = Add<QualityControlPostEffects>();
    control.saturationEnabledLevels = {0, 1, 1};
    camera->sceneObject->SetActive(true);
    EXPECT_EQ(Draw(), clear);
    QualityConfig::SetQualityLevel(1);
    const Picture gray = Draw();
    EXPECT_EQ(gray[0].r, gray[0].g);
    for (int i = 0; i < 5; ++i) {
        QualityConfig::SetQualityLevel(2);
        Frame::Run();
        QualityConfig::SetQualityLevel(0);
        EXPECT_EQ(Draw(), clear);
    }
    QualityConfig::ClearInstance();
    QualityConfig::OnGameStop();
    QualityConfig::SetQualityLevel(0);
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    QualitySettings::Use(nullptr);
}

// Each size twice, so that all that follows the window has done so.
TEST_F(BuiltinSceneTest, AllOfItFollowsTheWindowAndEndsWithItsScene) {
    camera->sceneObject->tag = "MainCamera";
    auto& band = Add<Kestrom::VerticalFog>();
    band.top = 2, band.bottom = 0, band.density = 1;
    auto& air = Add<Kestrom::CameraEnvLighting>();
    air.ambientMode = Rendering::AmbientMode::Flat;
    air.ambientIntensity = 1, air.ambientLight = {0.5f, 0.1f, 0.1f, 1};
    Add<GaussianBlur>();
    Add<QxCameraDepth>();
    auto& gray = Add<QxPPGrey::QxPPGrey>();
    gray.shader = Find("camera/Grey");
    gray.tempCameraLayers = {1 << 9};
    SceneObject& pond = MakeThing(PrimitiveType::Plane, {0, 0.02f, 0});
    pond.GetComponent<Renderer>()->SetSharedMaterial(New<Material>(*Find("features/Mirror")).Get());
    pond.layer = 9;
    pond.AddComponent<Mirror2>();
    SceneObject& weather = *SceneObject::Make("Weather");
    weather.AddComponent<QxWeather>();
    weather.AddComponent<QxCommandBufferManager>();
    weather.AddComponent<QxLightManager>();
    auto& fog = *weather.AddComponent<QxFullScreenFog>();
    FillFog(fog);

    size_t bytes[2] = {};
    for (int round = 0; round < 4; ++round)
        for (const int size : {0, 1}) {
            UseScreen(size ? 240 : 90, size ? 135 : 160);
            for (int i = 0; i < 20; ++i) Frame::Run();
            EXPECT_TRUE(!round || Graphics::AllocatedBytes() <= bytes[size]);
            bytes[size] = Graphics::AllocatedBytes();
        }
    Draw();
    ExpectPicture("Everything");
    SceneManager::UnloadAll();
    for (int i = 0; i < 20; ++i) Frame::Run();
    EXPECT_TRUE(Camera::AllCameras().empty());
    EXPECT_EQ(ScreenPixel(5, 5).r, 0);
    EXPECT_TRUE(complaints.empty());
}

TEST_F(StackTest, AVolumeCanHaveAProfileOfItsOwn) {
    const Ref<QxPostProcessProfile> shared = ScriptableObject::CreateInstance<QxPostProcessProfile>();
    const Ref<QxBloom> bloom = ScriptableObject::CreateInstance<QxBloom>();
    bloom->intensity.Override(5);
    shared->components = {nullptr, bloom, ScriptableObject::CreateInstance<QxColorGrading>()};
    auto& volume = *SceneObject::Make("Volume")->AddComponent<QxPostProcessVolume>();
    volume.profile = shared;
    EXPECT_FALSE(volume.HasInstantiatedProfile());
    QxPostProcessProfile& own = *volume.GetProfile();
    EXPECT_EQ(volume.GetProfile(), &own);
    EXPECT_EQ(volume.GetProfileRef(), &own);
    EXPECT_EQ(own.GetQxBloom()->intensity.GetValue(), 5);
    EXPECT_FALSE(own.GetWaveSetting());
    const std::tuple<int, bool, bool> qualities[] = {{2, false, false}, {1, true, false}, {0, true, true}};
    for (const auto& [quality, glows, isGraded] : qualities) {
        own.SetQualityChange(quality);
        EXPECT_EQ(own.GetQxBloom()->active, glows) << quality;
        EXPECT_EQ(own.GetClorGrading()->active, isGraded) << quality;
        EXPECT_TRUE(bloom->active);
    }
}

TEST(QxHableCurveTest, WhiteStaysWhiteAndTheCurveRises) {
    QxPostProcessing::QxHableCurve curve;
    for (const auto& [toe, length, shoulder, shoulderLength, angle, gamma] : {std::array{0.0f, 0.5f, 0.0f, 0.5f, 0.0f, 1.0f},
                                                                              {0.5f, 0.5f, 0.5f, 0.5f, 0.5f, 1.0f},
                                                                              {0.8f, 0.3f, 0.9f, 2.0f, 1.0f, 2.2f},
                                                                              {1.0f, 0.0f, 1.0f, 0.0f, 0.0f, 1.0f}}) {
        curve.Init(toe, length, shoulder, shoulderLength, angle, gamma);
        EXPECT_NEAR(curve.Eval(curve.whitePoint), 1, 1e-4f);
        EXPECT_EQ(curve.Eval(0), 0);
        for (float x = 0, before = 0; x < curve.whitePoint; x += 0.01f) {
            const float y = curve.Eval(x);
            EXPECT_GE(y, before - 1e-4f) << x;
            before = y;
        }
    }
}

} // namespace
