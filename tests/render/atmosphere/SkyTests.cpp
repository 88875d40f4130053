/*
 * Tests who owns the sky at a given moment: gradient skies and domes install themselves when
 * enabled and must give back what was there before, in whatever order they end. Most checks read
 * one pixel after one frame, with plain colours telling the owners apart. The domes also report
 * through the log and a static event, which the fixture listens to and clears. Further tests cover
 * the fog and sunlight that domes steer, and the life of toon clouds.
 */
#include "render/atmosphere/day/SkySphere.h"
#include "render/atmosphere/shafts/RadialLightSetting.h"
#include "render/atmosphere/sky/BackgroundDome.h"
#include "render/atmosphere/sky/Sky.h"
#include "render/atmosphere/sky/ToonCloudSetting.h"
#include "render/features/fog/HeightFog.h"

#include "engine/object/maths/Random.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "support/AddedScene.h"
#include "support/pictures/PipelineTest.h"

#include <algorithm>
#include <cmath>

namespace Client {

static std::vector<std::string> skyLines;
static void ListenForSkies(const std::string& text, const std::string&, LogType) {
    // Keeps what follows the first colon, so a line ending in ":First" leaves "First".
    if (text.starts_with("SetOverrideSkyBox:")) skyLines.push_back(text.substr(text.find(':') + 1));
}

struct SkyTest : SrpEngine::PipelineTest {
    SkyTest() {
        MakeCameraFor("MainCamera", 0, {}, {0, 0.6f, 1}).fieldOfView = 80;
        Debug::messageReceived += &ListenForSkies;
    }
    ~SkyTest() override {
        // The log's event and the dome's event are static. Without this, later tests would still
        // call the listeners of this one.
        Debug::messageReceived -= &ListenForSkies;
        skyLines.clear();
        BackgroundDome::OnSkyBoxChangeEvent = {};
    }

    static Ref<Texture2D> MakePicture(const Color& color) {
        // One texel is enough: the colour on the screen then doesn't depend on where the dome is
        // sampled.
        const Ref<Texture2D> picture = New<Texture2D>(1, 1);
        picture->SetPixels(std::array{color});
        picture->Apply();
        return picture;
    }
    static Ref<Cubemap> MakeStars() {
        constexpr int size = 64;
        const Ref<Cubemap> stars = New<Cubemap>();
        stars->width = stars->height = size, stars->mipmaps = false;
        // Six faces of 64 by 64 make 24576 texels. The fixed seed keeps the stars in place for the
        // stored picture. Two draws may hit the same texel, so 600 is the most there can be.
        std::vector<uint32_t> pixels(6 * size * size, 0xFF200000);
        RandomGenerator random(5);
        for (int i = 0; i < 600; ++i) pixels[static_cast<size_t>(random.Range(0, static_cast<int>(pixels.size())))] = 0xFFFFFFFF;
        stars->SetRawTextureData(std::as_bytes(std::span(pixels)));
        return stars;
    }
    static Sky& MakeSky() {
        Sky& sky = *SceneObject::Make("Sky")->AddComponent<Sky>();
        // The object is already active, so the shader has to be set before the next frame: a Sky
        // without one switches itself off.
        sky.skyboxShader = Shader::Find("atmosphere/GradientSky");
        return sky;
    }
    static BackgroundDome& MakeDome(const std::string& name, const Color& color) {
        SceneObject& object = *SceneObject::Make(name);
        // Enabling a dome installs its sky, so the mesh, shader and textures are set while the
        // object is off.
        object.SetActive(false);
        object.AddComponent<MeshFilter>()->SetSharedMesh(
            SrpEngine::SrpFeatures::SkySphere::Create("Dome", 2, SrpEngine::SrpFeatures::UVMode::Dome).Get());
        BackgroundDome& dome = *object.AddComponent<BackgroundDome>();
        dome.skyDome = &object;
        dome.shader = Shader::Find("atmosphere/Dome");
        dome.texture = MakePicture(color);
        dome.secondTexture = MakePicture(Color::blue);
        object.SetActive(true);
        return dome;
    }
    static Color32 Draw() {
        Frame::Run();
        return ScreenPixel(32, 50);
    }
};

TEST_F(SkyTest, HasMoonStarsAndASecondLook) {
    UseScreen(160, 120);
    MakeSun({0.5f, -0.45f, -1});
    Sky& sky = MakeSky();
    sky.skyGradient = {{{{0.5f, 0.35f, 0.4f, 1}, 0}, {{0.05f, 0.07f, 0.2f, 1}, 1}}, {}};
    sky.moonTex = MakePicture({1, 1, 0.9f, 1});
    sky.moonRotX = 45, sky.moonRotY = 160, sky.moonSize = 0.9f, sky.moonAlpha = 1;
    sky.spaceTex = MakeStars();
    sky.spaceRotX = 30, sky.spaceAlpha = 0.9f;
    Frame::Run();
    ExpectPicture("NightSky");
    const Gradient morning = {{{{1, 0.7f, 0.4f, 1}, 0}, {{0.3f, 0.5f, 0.9f, 1}, 1}}, {}};
    sky.StartBlending(&morning);
    sky.UpdateBlending(0.6f);
    sky.spaceAlpha = 0.2f;
    Frame::Run();
    ExpectPicture("MorningSky");
}

TEST_F(SkyTest, BlendsIntoColoursThatThenStay) {
    Sky& sky = MakeSky();
    sky.sunColor = Color::black;
    const auto plain = [](const Color& color) { return Gradient{{{color, 0}}, {}}; };
    sky.SetGradient(plain(Color::red));
    EXPECT_EQ(Draw(), (Color32{255, 0, 0, 255}));
    const Gradient blue = plain(Color::blue);
    sky.StartBlending(&blue);
    EXPECT_EQ(Draw(), (Color32{255, 0, 0, 255}));
    sky.UpdateBlending(1);
    EXPECT_EQ(Draw(), (Color32{0, 0, 255, 255}));
    // The blue must outlast the blend. The new size calls for a texture of another height, which
    // has to be painted with blue again and not with the red from before.
    sky.StopBlending();
    sky.textureSize = EnumTextureSize::_64x1;
    EXPECT_EQ(Draw(), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(RenderSettings::Active().skybox->GetMainTexture()->height, 64);

    sky.UpdateBlending(1);
    sky.StopBlending();
    sky.StartBlending(nullptr);
    const std::string idle = "【渐变天空盒】没有在blending状态";
    EXPECT_EQ(std::exchange(complaints, {}), (std::vector<std::string>{idle, idle, "【渐变天空盒】Gradient为null"}));
}

TEST_F(SkyTest, GivesTheFormerSkyBack) {
    UseSky();
    const Color32 before = Draw();
    Sky& sky = MakeSky();
    EXPECT_NE(Draw(), before);
    sky.SetEnabled(false);
    EXPECT_EQ(Draw(), before);
    sky.skyboxShader = nullptr;
    sky.SetEnabled(true);
    EXPECT_EQ(Draw(), before);
    EXPECT_FALSE(sky.IsActiveAndEnabled());
    EXPECT_EQ(std::exchange(complaints, {}),
              (std::vector<std::string>{"【渐变天空盒】无法创建天空盒材质，天空盒已关闭",
                                        "[Sky] It is off, as it has no `SkyboxShader`, such as shaders/atmosphere/GradientSky.shader"}));

    // One takes over from another.
    Sky &day = MakeSky(), &night = *SceneObject::Make("Night")->AddComponent<Sky>();
    night.skyboxShader = day.skyboxShader;
    Draw();
    // Day ends first although night came later. Night must therefore not give day's sky back when
    // it ends, but the one from before both.
    day.SetEnabled(false);
    EXPECT_NE(Draw(), before);
    night.SetEnabled(false);
    EXPECT_EQ(Draw(), before);
}

TEST_F(SkyTest, OfSeveralDomesTheLastOneShows) {
    static std::string calls;
    calls.clear();
    // The unary plus turns the lambda into a plain function pointer. That allows no captures,
    // which is why calls is static and has to be cleared at the start.
    BackgroundDome::OnSkyBoxChangeEvent = +[](int change) { calls += std::to_string(change); };
    const Color32 own = Draw(), red = {255, 0, 0, 255}, green = {0, 255, 0, 255}, blue = {0, 0, 255, 255};
    BackgroundDome &first = MakeDome("First", Color::red), &second = MakeDome("Second", Color::green);
    EXPECT_EQ(Draw(), green);
    first.SetEnabled(false);
    EXPECT_EQ(Draw(), green) << "the first one takes away its own sky alone";
    second.SetSkyBoxBlendRatio(1);
    EXPECT_EQ(Draw(), blue);
    first.SetEnabled(true);
    EXPECT_EQ(Draw(), red);
    DestroyNow(first.sceneObject);
    EXPECT_EQ(Draw(), blue);
    second.SetEnabled(false);
    EXPECT_EQ(Draw(), own);
    // Disabling first while second is on top installs nothing, hence no line for it. Destroying
    // first later uncovers second, which is told as a new installation.
    EXPECT_EQ(skyLines, (std::vector<std::string>{"First", "Second", "First", "Second", "null"}));

    second.texture = nullptr; // installs nothing, but tells
    second.SetEnabled(true);
    EXPECT_EQ(Draw(), own);
    EXPECT_EQ(skyLines.size(), 5u);
    // One digit for each change, in order: first on, second on, first off, first on, first
    // destroyed, second off, second on without a texture.
    EXPECT_EQ(calls, "1101001");
}

TEST_F(SkyTest, ADisabledDomeCanBeShownUntilItEnds) {
    UseSky();
    const Color32 own = Draw(), green = {0, 255, 0, 255};
    BackgroundDome& dome = MakeDome("Dome", Color::green);
    dome.SetEnabled(false);
    // Shows the sky without enabling the dome. The dome's disabling is already over, so its
    // destruction has to take the sky away.
    dome.ResetSkyBox();
    EXPECT_EQ(Draw(), green);
    DestroyNow(dome.sceneObject);
    EXPECT_EQ(Draw(), own);
}

// Wakes before the dome below it.
struct DomeEnd : Behaviour {
    ENGINE_TYPE(DomeEnd, Behaviour)
    void OnEnable() override {
        // The parent is enabled first, so the dome below hasn't had its turn. Its sky is installed
        // by hand, and the dome is destroyed before it was ever enabled.
        auto* dome = GetComponentInChildren<BackgroundDome>();
        dome->ResetSkyBox();
        DestroyNow(dome);
    }
};
ENGINE_DESCRIBE(DomeEnd) {}

TEST_F(SkyTest, ADomeThatEndsBeforeItWakesIsForgotten) {
    UseSky();
    const Color32 own = Draw();
    SceneObject* dome = MakeDome("Dome", Color::green).sceneObject;
    SceneObject& scene = *SceneObject::Make("Scene");
    scene.SetActive(false);
    scene.AddComponent<DomeEnd>();
    // Under an inactive parent the copy doesn't wake yet. The original is destroyed next, so any
    // green left at the end would come from the copy.
    Instantiate(dome, scene.transform);
    DestroyNow(dome);
    scene.SetActive(true);
    EXPECT_EQ(Draw(), own);
}

TEST_F(SkyTest, DomesColourTheHeightFog) {
    LetRun(SrpEngine::SrpMatHeightFog::StaticType());
    MakeThing(PrimitiveType::Cube, {0, 0, 20}).transform->SetLocalScale({200, 200, 1});
    BackgroundDome::SetHighFogColor(Color::red); // there is none yet
    const Color32 clear = Draw();
    auto& fog = *SceneObject::Make("Fog")->AddComponent<SrpEngine::SrpMatHeightFog>();
    // The fog is full from a depth of 10, while the wall's face lies at 19.5 and fills the view,
    // so the pixel takes the fog's colour.
    fog.fogRate = 1, fog.depthStart = 1, fog.depthEnd = 10;
    BackgroundDome::SetHighFogColor(Color::green);
    const Color32 green = Draw();
    BackgroundDome::SetHighFogColor(Color::red);
    const Color32 red = Draw();
    EXPECT_TRUE(green.g > red.g + 100 && red.r > green.r + 100 && clear != red);
}

TEST_F(SkyTest, DomesSteerTheSunsLight) {
    BackgroundDome::SetRadialLightEnabled(true); // there is none yet
    auto& light = *SceneObject::Make("Light")->AddComponent<SRPWeatherSystem::RadialLightSetting>();
    BackgroundDome::SetRadialLightEnabled(false);
    EXPECT_FALSE(light.IsActiveAndEnabled());
    BackgroundDome::SetRadialLightEnabled(true);
    EXPECT_TRUE(light.IsActiveAndEnabled());
    BackgroundDome::SetSunLightColor(Color::red, Color::green);
    EXPECT_EQ(light.sunRadialColor, Color::red);
    EXPECT_EQ(light.sunColor, Color::green);

    const Ref<SceneObject> next = New<SceneObject>("Light");
    auto& nextLight = *next->AddComponent<SRPWeatherSystem::RadialLightSetting>();
    // Both lights exist now and share a name. The next call has to go by the active scene and not
    // hold on to the light it found before.
    SceneManager::SetActiveScene(AddScene("Next", {next})); // the last one hasn't gone yet
    BackgroundDome::SetSunLightColor(Color::blue, Color::blue);
    EXPECT_EQ(nextLight.sunColor, Color::blue);
    EXPECT_EQ(light.sunColor, Color::green);
}

TEST_F(SkyTest, ToonCloudsComeAndGo) {
    Time::captureFramerate = 10;
    // At 10 frames a second a life of 2.95 seconds ends between frames 29 and 30, clear of
    // rounding. Of the six places one is null, and three clouds may show at a time.
    ToonCloudConfig config{.animTime = 2.95f, .maxCount = 3, .gos = {nullptr}};
    for (int i = 0; i < 5; ++i) config.gos.emplace_back(&MakeThing(PrimitiveType::Cube, {0, 0, -9}));
    SceneObject& object = *SceneObject::Make("Clouds");
    object.SetActive(false);
    object.AddComponent<ToonCloudSetting>()->toonCloudConfigs = {config};
    object.SetActive(true);
    // An age is the time since _PlayOffset in tenths of a second. The component has its own copy
    // of config, but both refer to the same objects, so the clouds can be read here.
    const auto findAges = [&] {
        std::vector<long> ages; // in frames
        for (const Ref<SceneObject>& cloud : config.gos)
            if (cloud && !cloud->GetComponent<Renderer>()->forceRenderingOff)
                ages.push_back(std::lround(10 * (Time::GetTimeSinceLevelLoad() - MaterialOf(*cloud).GetFloat("_PlayOffset"))));
        std::ranges::sort(ages);
        return ages;
    };
    EXPECT_EQ(findAges(), (std::vector<long>{0, 10, 20}));
    for (int i = 0; i < 9; ++i) Frame::Run();
    EXPECT_EQ(findAges(), (std::vector<long>{9, 19, 29}));
    Frame::Run();
    // The oldest would now be about 30 frames old, past its 2.95 seconds, so it has ended and
    // another has begun at 0.
    EXPECT_EQ(findAges(), (std::vector<long>{0, 10, 20}));
}

TEST_F(SkyTest, ToonCloudsAreDarkAtNight) {
    SceneObject& cloud = MakeThing(PrimitiveType::Cube, {0, 3, 5});
    cloud.transform->SetLocalScale({4, 4, 1});
    const Ref<Material> material = New<Material>(*Shader::Find("atmosphere/ToonCloud"));
    // A life of 1000 seconds that began 500 seconds before time 0 is half over, so the few frames
    // drawn here hardly move it along.
    material->SetFloat("_AnimTime", 1000), material->SetFloat("_PlayOffset", -500);
    cloud.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
    const auto brightness = [](const Vector4& hour) {
        Shader::Globals().SetVector("_DayNightColor", hour);
        Frame::Run();
        return ScreenPixel(32, 32).g;
    };
    EXPECT_GT(brightness({}), 240);
    EXPECT_LT(brightness({0.2f, 0.2f, 0.3f, 1}), 120);
    // Shader globals outlast the test, so the zero vector, which left the cloud bright above, is
    // put back.
    brightness({});
}

} // namespace Client
