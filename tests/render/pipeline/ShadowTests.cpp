/*
 * Draws small scenes through the pipeline and judges their shadows, mostly by comparing pixels.
 * The fixtures build on each other: the base switches shadows on and makes casters, one adds
 * houses to compare with named pictures, another looks straight down so that world units turn into
 * pixels by a simple sum. A test changes the scene or the asset's shadow setting, runs a frame and
 * only then reads the screen. The last test draws nothing and checks a matrix alone.
 */
#include "support/pictures/PipelineTest.h"

#include "core/SRPEngine.h"
#include "engine/content/Resources.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/passes/ShadowUtils.h"
#include "support/pictures/Allocations.h"

#include <algorithm>

namespace SrpEngine {

struct ShadowTest : PipelineTest {
    // A reference into the asset: writing here changes what the pipeline draws with, and assigning
    // a whole setting copies every field into the asset.
    PipelineShadowSetting& setting = asset->shadow;

    ShadowTest() {
        setting.isSupportShadow = setting.isSupportSoftShadow = true;
        setting.screenShadowShader = Shader::Find("pipeline/ScreenShadow");
    }
    // The bit of value 4 in the mask makes a thing cast: 5 holds it, 1 does not.
    static SceneObject& MakeCaster(PrimitiveType type, const Vector3& position, const Color& color = Color::white) {
        SceneObject& caster = MakeThing(type, position, color);
        caster.GetComponent<Renderer>()->renderingLayerMask = 5;
        return caster;
    }
};

// A thing alone throws no shadow on itself, or its lit sides would have stripes.
TEST_F(ShadowTest, LitSidesArePlainOnAllLevels) {
    UseScreen(320, 240);
    MakeSun(Quaternion::Euler(50, 30, 0) * Vector3::forward).shadows = LightShadows::Soft;
    MakeCameraFor("MainCamera", 0, {0, 2.5f, -5}, {0, 0.5f, 0});
    SceneObject& crate = MakeCaster(PrimitiveType::Cube, {0, 0.5f, 0});
    for (const char* level : {"PipelineNormal", "PipelineGood", "PipelinePerfect"}) {
        setting = Resources::Bundle().LoadAsset<VukRenderPipelineAsset>(level)->shadow;
        asset->MarkDirty();
        size_t dark = 0;
        for (int angle = 0; angle < 90; angle += 10) {
            crate.transform->SetEulerAngles({0, static_cast<float>(angle), 0});
            // Draws the crate without casting (1) or with it (5). There is no ground, so what
            // differs is its shadow on itself. Each call sets its own mask, so the order of the
            // two arguments does not matter.
            const auto drawWith = [&](uint32_t mask) {
                crate.GetComponent<Renderer>()->renderingLayerMask = mask;
                return Draw();
            };
            dark += CountDifferences(drawWith(1), drawWith(5), 8);
        }
        EXPECT_LT(dark, 300u) << level; // few where the light only grazes them
    }
}

// Houses and a passer-by in the shade of one.
struct ShadowPictures : ShadowTest {
    Light& sun = MakeSun({1, -1.1f, -0.35f});

    ShadowPictures() {
        UseScreen(320, 240);
        UseSky();
        MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1}).transform->SetLocalScale({20, 1, 20});
        // About 6.8, 18.9 and 31.9 units from the camera, so the splits 7, 20 and 50 of the test
        // below put each house in another range.
        for (const Vector3& position : {Vector3{0, 0, 0}, Vector3{-4, 0, 12}, Vector3{8, 0, 25}}) MakeHouse(position);
        MakeCaster(PrimitiveType::Capsule, {2.2f, 1, -0.6f}, {0.8f, 0.3f, 0.2f, 1});
        MakeCameraFor("MainCamera", 0, {1, 3, -6}, {1.5f, 0.5f, 2});
    }
    static void MakeHouse(const Vector3& position) {
        MakeCaster(PrimitiveType::Cube, position + Vector3{0, 1, 0}, {0.9f, 0.8f, 0.7f, 1}).transform->SetLocalScale({2, 2, 2});
        // A cube on its edge, centred at the top of the walls, y = 2. Half its diagonal is 1.5 *
        // 1.414 / 2 = 1.06, so the ridge is at 3.06 and the eaves stand out 0.06 beyond the walls.
        SceneObject& roof = MakeCaster(PrimitiveType::Cube, position + Vector3{0, 2, 0}, {0.7f, 0.3f, 0.2f, 1});
        roof.transform->SetLocalScale({1.5f, 1.5f, 2.2f});
        roof.transform->SetEulerAngles({0, 0, 45});
    }
};

TEST_F(ShadowPictures, InOneTwoAndFourCascades) {
    using enum ShadowCascadesOption;
    struct Case {
        const char* name;
        ShadowCascadesOption cascades;
        LightShadows kind;
        bool isOnScreen, isSoftOnScreen;
    };
    for (const Case& c : {Case{"shadows_hard", NoCascades, LightShadows::Hard, false, false},
                          {"shadows_two", TwoCascades, LightShadows::Soft, false, false},
                          {"shadows_four", FourCascades, LightShadows::Soft, false, false},
                          {"shadows_screen", FourCascades, LightShadows::Soft, true, false},
                          {"shadows_screen_soft", FourCascades, LightShadows::Soft, true, true}}) {
        setting.shadowCascades = c.cascades;
        setting.csSplit1 = 7, setting.csSplit2 = 20, setting.csSplit3 = 50;
        setting.useScreenShadow = c.isOnScreen, setting.useScreenSoftShadow = c.isSoftOnScreen;
        sun.shadows = c.kind;
        Frame::Run();
        ExpectPicture(c.name);
        // Frames just after a change of setting may still allocate; only a settled one has to do
        // without.
        for (int i = 0; i < 5; ++i) Frame::Run();
        const size_t before = CountAllocations();
        Frame::Run();
        EXPECT_EQ(CountAllocations(), before) << c.name;
    }
}

// Ground from above, 8 pixels a unit, on which a cube of one unit throws its shadow to the right.
struct ShadowsFromAbove : ShadowTest {
    Light& sun = MakeSun({1, -1, 0});
    SceneObject& ground = MakeThing(PrimitiveType::Plane, {});
    SceneObject& cube = MakeCaster(PrimitiveType::Cube, {0, 0.5f, 0});
    // The view goes straight down. The 0.001 along z keeps it from being parallel to the up
    // vector, which would leave the turn of the picture open.
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 10, 0}, {0, 0, 0.001f});

    ShadowsFromAbove() {
        sun.shadows = LightShadows::Hard;
        ground.transform->SetLocalScale({10, 1, 10});
        camera.orthographic = true;
        camera.orthographicSize = 4;
    }
    // Reads the last frame: x = -1 is column 24, x = 1 is column 40. This holds only for the
    // orthographic camera above the origin with its size of 4.
    static int Brightness(float x, float z = 0) { return ScreenPixel(Maths::ToInt(32 + 8 * x), Maths::ToInt(32 + 8 * z)).r; }
    // Of the ground beside the cube, less where the light falls.
    static int Shade() {
        // Each call draws anew and so sees the changes made before it. The sun falls at 45
        // degrees, so the cube darkens the ground from x = 0.5 to 1.5, with x = 1 in the middle.
        // Without a shadow the result is 0.
        Frame::Run();
        return Brightness(-1) - Brightness(1);
    }
};

TEST_F(ShadowsFromAbove, WhoCastsAndWhereItIsSeen) {
    const int shade = Shade();
    EXPECT_GT(shade, 60);
    for (const auto& [x, isDark] : {std::pair{0.7f, true}, {1.3f, true}, {1.8f, false}}) EXPECT_EQ(Brightness(x) < Brightness(-1), isDark);
    sun.shadowStrength = 0.5f;
    EXPECT_LT(Shade(), shade);
    EXPECT_GT(Shade(), 10);
    sun.shadowStrength = 1;
    sun.transform->SetLocalScale(Vector3::one * 360); // as a sun object does
    EXPECT_EQ(Shade(), shade);

    constexpr int unseen = 7;
    // It stands some 28000 units off, on the line from the origin back towards the sun. Were it
    // counted, the shadow map would have to span all that depth.
    MakeCaster(PrimitiveType::Cube, {-20000, 20000, 0}).layer = unseen;
    EXPECT_EQ(Shade(), shade) << "what the camera leaves out spoils no other shadow";
    cube.layer = unseen;
    EXPECT_EQ(Shade(), 0) << "nor does it throw one";
    cube.layer = 0;

    auto& renderer = *cube.GetComponent<Renderer>();
    // The bit of 4 is missing here. With 4 | 32 the cube casts at the first level but not at Good,
    // while 5 casts at Good too. The level stays Good for the rest of the test.
    renderer.renderingLayerMask = 1;
    EXPECT_EQ(Shade(), 0) << "not among those that cast";
    renderer.renderingLayerMask = 4 | 32;
    EXPECT_EQ(Shade(), shade);
    asset->quality.qualityLevel = SRPQualityLevel::Good;
    EXPECT_EQ(Shade(), 0) << "left to the best level";
    renderer.renderingLayerMask = 5;
    const Ref<Material> lit = renderer.GetSharedMaterial();
    for (const int queue : {2000, 3000}) {
        // Its only pass is Forward. In the queue of opaque things it still casts, in that of
        // transparent ones it does not.
        renderer.SetSharedMaterial(MakeOwnMaterial({{"Forward", Color::white}}, queue).Get());
        EXPECT_EQ(Shade(), queue == 2000 ? shade : 0) << "a shader without a pass for shadows, " << queue;
    }
    renderer.SetSharedMaterial(lit.Get());
    setting.isSupportShadow = false;
    EXPECT_EQ(Shade(), 0);
    SRPEngine::DisposeEngine();
    SRPEngine::StartUpEngine();
    setting.isSupportShadow = true;
    EXPECT_EQ(Shade(), shade) << "back after a restart";

    // A figure on a screen has its shadows in its own pass; a second scene in one frame has none.
    setting.useScreenShadow = true;
    camera.sceneObject->tag = "UISceneCamera";
    EXPECT_EQ(Shade(), shade);
    Camera& first = MakeCameraFor("MainCamera", 3, {}, {0, 0, 1});
    // Depth -1 draws this camera before the tagged one, which so becomes the second scene of the
    // frame.
    first.depth = -1;
    camera.clearFlags = CameraClearFlags::SolidColor;
    EXPECT_EQ(Shade(), 0);
}

// As much in the shaders of things as on the finished picture, of any size.
TEST_F(ShadowsFromAbove, ShadowsOnThePictureLieWhereTheyShould) {
    setting.screenShadowIntensity = 1;
    for (const bool isOrthographic : {true, false})
        for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent80}) {
            camera.orthographic = isOrthographic;
            camera.transform->SetPosition({0, 7, 0});
            asset->quality.mainCameraResolution = size;
            std::array<std::vector<bool>, 2> isDark;
            for (const bool isOnScreen : {false, true}) {
                setting.useScreenShadow = isOnScreen;
                Frame::Run();
                // These columns lie right of the cube. Dark means more than 30 below column 8,
                // which is on the lit side.
                for (int x = 38; x < 64; ++x) isDark[isOnScreen].push_back(ScreenPixel(x, 32).r < ScreenPixel(8, 32).r - 30);
            }
            EXPECT_EQ(isDark[0], isDark[1]);
            // Two rows without any shadow would be equal too.
            EXPECT_GT(std::ranges::count(isDark[0], true), 3);
        }
}

// They take no more than the sun has given: nothing from what faces away from it, little at dusk. What is drawn later is as dark.
TEST_F(ShadowsFromAbove, ShadowsOnThePictureAreAsDarkAsInShaders) {
    setting.screenShadowIntensity = 1;
    // A thin pane just above the ground, inside the cube's shadow, which the lower sun set below
    // stretches from x = 0.5 to 2.5.
    SceneObject& glass = MakeThing(PrimitiveType::Cube, {1, 0.05f, 0.3f});
    glass.transform->SetLocalScale({0.5f, 0.01f, 0.3f});
    MaterialOf(glass).SetRenderQueue(3000);
    sun.transform->SetForward({1, -0.5f, 0});
    camera.transform->SetPosition({5, 4, 0}); // on the side of the cube that faces away
    camera.transform->LookAt({0.8f, 0, 0.001f});
    camera.orthographicSize = 2;
    const auto pictureAt = [&](float intensity, bool isOnScreen) {
        sun.intensity = intensity;
        setting.useScreenShadow = isOnScreen;
        return Draw();
    };
    for (const float intensity : {1.0f, 0.1f})
        EXPECT_LT(CountDifferences(pictureAt(intensity, false), pictureAt(intensity, true), 16), 100) << intensity;
    RenderSettings& settings = RenderSettings::Active();
    // The camera is about 5.8 units from its aim, so the ground there is partly in fog and the
    // shadow has to fade with it.
    settings.fog = true, settings.fogStartDistance = 0, settings.fogEndDistance = 8;
    EXPECT_LT(CountDifferences(pictureAt(1, false), pictureAt(1, true), 16), 100) << "through fog";
}

// A second camera has its usual shadows: over the main one the same, in a texture none.
TEST_F(ShadowsFromAbove, ShadowsOnThePictureAreForTheMainCameraAlone) {
    asset->depthmap = VukRenderPipelineAsset::DepthMapOption::DelayBlit;
    setting.screenShadowIntensity = 1;
    // It stands where the main camera stands and clears the screen itself, so the row read shows
    // its own picture.
    Camera& second = MakeCameraFor("", 0, {0, 10, 0}, {0, 0, 0.001f});
    second.clearFlags = CameraClearFlags::SolidColor;
    second.orthographic = true;
    second.orthographicSize = 4;
    const auto rowWith = [&](bool isOnScreen) {
        setting.useScreenShadow = isOnScreen;
        for (int i = 0; i < 2; ++i) Frame::Run();
        std::vector<int> row;
        for (int x = 0; x < 64; ++x) row.push_back(Pixel(second.GetTarget(), x, 32).r);
        return row;
    };
    EXPECT_EQ(rowWith(true), rowWith(false));
    const Ref<RenderTexture> texture = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64, .depthBufferBits = 24});
    second.SetTargetTexture(texture.Get());
    EXPECT_EQ(rowWith(true), rowWith(false));
    rowWith(true);
    sun.SetEnabled(false); // as at night
    Frame::Run();
}

TEST_F(ShadowsFromAbove, EdgesStandStillWhileTheCameraMoves) {
    cube.transform->SetEulerAngles({0, 30, 0});
    sun.transform->SetForward({1, -1, 0.4f});
    // When the camera moves right by some pixels, each place appears as many columns further left:
    // after one step of 0.125 units, column 36 is found at 35.
    const auto row = [](int shift) {
        Frame::Run();
        std::vector<int> pixels;
        for (int z = 20; z < 44; ++z)
            for (int x = 36; x < 56; ++x) pixels.push_back(ScreenPixel(x - shift, z).r);
        return pixels;
    };
    const std::vector<int> still = row(0);
    // The window must hold both light and shadow, or plain ground would pass as standing still.
    EXPECT_GT(*std::ranges::max_element(still), *std::ranges::min_element(still) + 60);
    for (int step = 1; step < 8; ++step) { // whole pixels, which are no whole texels
        camera.transform->SetPosition({static_cast<float>(step) / 8, 10, 0});
        EXPECT_EQ(row(step), still) << step;
    }
}

// As where the ground itself casts none.
TEST_F(ShadowsFromAbove, ACascadeWithoutCastersStaysLit) {
    camera.orthographic = false;
    camera.transform->SetPosition({-10, 6, 0});
    camera.transform->LookAt({0, 0, 0});
    setting.shadowCascades = ShadowCascadesOption::FourCascades;
    // The three places compared last are about 7.2, 8.5 and 10 units from the camera, on both
    // sides of the first split, while the cube is 11.7 away.
    setting.csSplit1 = 8, setting.csSplit2 = 20, setting.csSplit3 = 50;
    sun.transform->SetForward({0, -1, 1});
    Frame::Run();
    const auto at = [&](const Vector3& position) {
        const Vector3 pixel = camera.WorldToScreenPoint(position);
        return ScreenPixel(Maths::ToInt(pixel.x), Maths::ToInt(pixel.y)).r;
    };
    EXPECT_LT(at({0, 0, 1}), at({0, 0, -2}) - 60);
    for (const float x : {-6.0f, -4.0f, -2.0f}) EXPECT_EQ(at({x, 0, 0}), at({0, 0, -2}));
}

// Light maps hold the sun already.
TEST_F(ShadowsFromAbove, BakedLightIsDarkenedWhereTheSunSaysSo) {
    const Ref<Texture2D> light = New<Texture2D>(1, 1, TextureFormat::RGBA32, false);
    light->SetPixels(std::vector{Color{0.4f, 0.4f, 0.4f, 1}});
    light->Apply();
    RenderSettings::Active().lightmaps = {{light}};
    ground.GetComponent<Renderer>()->lightmapIndex = 0;
    EXPECT_EQ(Shade(), 0);
    sun.bakingOutput = {.isMixed = true, .isSubtractive = true};
    EXPECT_GT(Shade(), 30);
}

TEST_F(ShadowTest, ASpotLightHasAMatrixOfItsOwn) {
    Light& spot = MakeSun({0, -1, 0});
    spot.type = LightType::Spot;
    spot.transform->SetPosition({0, 5, 0});
    MakeThing(PrimitiveType::Cube, {});
    CullingParameters parameters = MakeCamera({0, 1, -5}, {}).GetCullingParameters();
    parameters.shadowDistance = 50;
    Matrix4x4 shadow, view, projection;
    ASSERT_TRUE(ShadowUtils::ExtractSpotLightMatrix(CullingResults::Cull(parameters), 0, shadow, view, projection));
    // This point lies on the light's axis, three units below it. The matrix leads to map
    // coordinates from 0 to 1, so the axis lands at 0.5 in both.
    const Vector3 middle = shadow.MultiplyPoint({0, 2, 0});
    EXPECT_NEAR(middle.x, 0.5f, 1e-4f);
    EXPECT_NEAR(middle.y, 0.5f, 1e-4f);
    EXPECT_GT(middle.z, 0);
    EXPECT_LT(middle.z, 1);
}

} // namespace SrpEngine
