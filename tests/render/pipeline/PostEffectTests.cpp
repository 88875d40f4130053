/*
 * Draws scenes with post effects from a volume's profile and checks named pictures, colours of
 * single pixels or the distance between two pictures. The base fixture allows the effects for
 * scene cameras, makes a main camera with a volume and adds components to it. On top of it, one
 * fixture builds a scene with depth and a lamp for whole pictures, and another shows a plain grey
 * wall for exact colours. Add writes to the volume that was set last, so a main camera has to be
 * made first.
 */
#include "support/pictures/PipelineTest.h"

#include "core/SRPEngine.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "render/pipeline/post/AmbientOcclusion.h"
#include "render/pipeline/post/Bloom.h"
#include "render/pipeline/post/ColorLut.h"
#include "render/pipeline/post/DepthOfField.h"
#include "render/pipeline/post/Distortion.h"
#include "render/pipeline/post/MotionBlur.h"
#include "render/pipeline/post/RadiaBlur.h"
#include "render/pipeline/settings/PipelineResources.h"
#include "support/pictures/Allocations.h"

namespace SrpEngine {

struct PostEffectTest : PipelineTest {
    Volume* volume = nullptr; // of the main camera

    // The enumerators are brought in for this body only: in the whole struct they would hide the
    // effect classes of the same names, such as Bloom, from the tests.
    PostEffectTest() {
        using enum PostProcessingFlag;
        asset->postProcessing.scenePostProcessing =
            Bloom | DepthOfField | ColorLut | Distortion | AmbientOcclusion | RadiaBlur | MotionBlur;
    }

    // Moves the volume pointer to the new camera, so from then on Add no longer reaches an earlier
    // one.
    Camera& MakeMainCamera(const Vector3& position, const Vector3& target) {
        Camera& camera = MakeCameraFor("MainCamera", 0, position, target);
        volume = camera.sceneObject->AddComponent<Volume>();
        volume->profile = New<Rendering::VolumeProfile>();
        return camera;
    }
    // Makes a component of the volume, the last one.
    template <class T> T& Add() {
        const Ref<T> component = New<T>();
        volume->profile->components.push_back(component);
        return *component;
    }
    // Runs a frame before it captures, so changed values are already in the result.
    static std::vector<std::byte> Picture() {
        Frame::Run();
        const auto pixels = ScreenCapture::CaptureAsTexture()->GetRawTextureData();
        return {pixels.begin(), pixels.end()};
    }
};

// Authors may bring a shader of their own for the table.
TEST_F(PostEffectTest, TheTablesShaderGetsItsMeasures) {
    const auto paint = [](const std::string& body) {
        return New<Shader>("@shader Test/Table\n@pass Forward\n@state cull 0 ztest 8 zwrite 0\n@vertex\n"
                           "void main() { gl_Position = vec4(Position.xy, 0.0, 1.0); }\n"
                           "@fragment\nout vec4 color;\n" +
                           body);
    };
    // Works on a copy, as the asset's own resources should keep their shaders.
    const Ref<PipelineResources> own = Instantiate(asset->builtinResources);
    // Each channel comes to one half only if the measures fit a table of 1024 x 32: x = 32, y =
    // 0.5 / 1024 and z = 0.5 / 32. The step turns everything black unless w is at least 1.03,
    // which 32 / 31 = 1.032 is.
    own->postShaders.colorLut = paint("uniform vec4 _Lut_Params;\nvoid main() { color = vec4(_Lut_Params.x / 64.0, _Lut_Params.y * 1024.0, "
                                      "_Lut_Params.z * 32.0, 1.0) * step(1.03, _Lut_Params.w); }\n");
    // Replaces the final pass, so that the screen shows the middle of the table instead of the
    // scene.
    own->postShaders.uber =
        paint("uniform sampler2D _ColorLutTexture;\nvoid main() { color = vec4(texture(_ColorLutTexture, vec2(0.5)).rgb, 1.0); }\n");
    asset->builtinResources = own;
    MakeMainCamera({}, {0, 0, 1});
    Add<Tonemapping>().mode.Override(TonemappingMode::Neutral);
    Frame::Run();
    const Color32 half = ScreenPixel(32, 32);
    for (const int part : {half.r, half.g, half.b}) EXPECT_NEAR(part, 128, 1);
}

// A row of blocks that goes away from the camera, a lamp in the air, and the bar of a screen on top.
struct PostEffectPictures : PostEffectTest {
    static constexpr int screens = 5;
    // The blue of 77 is 0.3 x 255 = 76.5, rounded up.
    static constexpr Color32 bar{255, 255, 77, 255};

    PostEffectPictures() {
        UseScreen(240, 180);
        MakeField();
    }
    void MakeField() {
        UseSky();
        MakeSun({-1, -2, 1.5f});
        MakeThing(PrimitiveType::Plane, {}, {0.5f, 0.6f, 0.4f, 1}).transform->SetLocalScale({10, 1, 10});
        for (int i = 0; i < 8; ++i) {
            // The last block stands at x = 4.9 and z = 17.5, so there is something at many depths
            // for the blurs.
            const auto at = static_cast<float>(i);
            MakeThing(PrimitiveType::Cube, {at * 0.7f, 0.5f, at * 2.5f}, i % 2 ? Color(0.9f, 0.5f, 0.2f, 1) : Color(0.3f, 0.4f, 0.8f, 1));
        }
        MakePlate(0, {-1.2f, 0.9f, 0}, {0.4f, 0.4f, 0.02f}, Color::white);
        MakeMainCamera({0.4f, 1.5f, -4}, {0.6f, 0.7f, 0});
        MakePlate(screens, {0, -0.85f, 5}, {2, 0.2f, 0.01f}, bar);
        Camera& camera = MakeCameraFor("UICamera", screens, {}, {0, 0, 1});
        camera.orthographic = true;
        camera.orthographicSize = 1;
    }
    void UseAll() {
        Add<Bloom>().intensity.Override(1);
        Add<ColorAdjustments>().saturation.Override(-50);
        Add<DepthOfField>().mode.Override(DepthOfFieldMode::Kernels);
        Add<AmbientOcclusion>().openSSAO.Override(true);
        auto& waves = Add<Distortion>();
        waves.mode.Override(DistortionMode::Wave);
        waves.waveStrength.Override(0.001f); // as they move
        Add<RadiaBlur>().blurFactor.Override(0.01f);
        auto& rush = Add<MotionBlur>();
        rush.waveStrength.Override(1);
        rush.blurSpread.Override(0.5f);
    }
};

TEST_F(PostEffectPictures, EachShowsAndLeavesScreensAlone) {
    volume->SetEnabled(false);
    const auto plain = Picture();
    volume->SetEnabled(true);
    // Takes the picture of the effects added since the last call. It then empties the profile, so
    // references from earlier calls of Add must not be used any more.
    const auto look = [this](const char* name) {
        Time::LevelLoaded(); // from when on waves and rays move
        Frame::Run();
        ExpectPicture(name);
        // The bar reaches from y = -0.95 to -0.75 of a view from -1 to 1. At 180 pixels that is
        // rows 4 to 21, so its outermost rows are read, where a blur would show first.
        for (const int edge : {4, 21}) EXPECT_EQ(ScreenPixel(120, edge), bar) << name;
        volume->profile->components.clear();
    };
    Add<Bloom>().intensity.Override(1.5f);
    look("bloom");

    auto& colors = Add<ColorAdjustments>();
    colors.saturation.Override(-60);
    colors.contrast.Override(20);
    colors.colorFilter.Override({1, 0.9f, 0.7f, 1});
    look("color_adjustments");
    Add<WhiteBalance>().temperature.Override(60);
    look("white_balance");
    Add<Tonemapping>().mode.Override(TonemappingMode::Neutral);
    look("tonemapping");

    auto& blur = Add<DepthOfField>();
    blur.mode.Override(DepthOfFieldMode::Gaussian);
    // The nearest block is about 4 away and stays sharp; from the fifth one, about 14 away, the
    // blur is full.
    blur.gaussianStart.Override(5);
    blur.gaussianEnd.Override(12);
    look("depth_of_field");
    auto& lens = Add<DepthOfField>();
    lens.mode.Override(DepthOfFieldMode::Kernels);
    lens.focusDistance.Override(9);
    lens.focalLength.Override(60);
    look("depth_of_field_lens");

    auto& corners = Add<AmbientOcclusion>();
    corners.openSSAO.Override(true);
    corners.intensity.Override(0.6f);
    corners.quaility.Override(12);
    corners.radius.Override(0.5f);
    look("ambient_occlusion");

    auto& waves = Add<Distortion>();
    waves.mode.Override(DistortionMode::Wave);
    waves.waveStrength.Override(2);
    look("distortion");
    auto& rush = Add<MotionBlur>();
    rush.blurSpread.Override(1);
    rush.waveStrength.Override(3);
    look("motion_blur");
    auto& rays = Add<RadiaBlur>();
    rays.blurFactor.Override(0.05f);
    rays.blurCenter.Override({0.3f, 0.5f});
    rays.distortStrength.Override(0.6f);
    rays.additionalColor.Override({0, 0.5f, 1, 1});
    look("radial_blur");

    // The plain picture was taken with the volume disabled; an enabled volume with an empty
    // profile has to give the same.
    EXPECT_EQ(Picture(), plain) << "all are off again";
}

// As that of a figure for a window.
TEST_F(PostEffectTest, AClearBackgroundStaysClear) {
    const Ref<RenderTexture> target = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 48, .depthBufferBits = 16});
    // Looks up from a height of 20 into an empty scene, so the pixel in the middle is pure
    // background and its alpha has to stay 0 through each effect.
    Camera& camera = MakeMainCamera({0, 20, 0}, {0, 30, 1});
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = Color::clear;
    camera.SetTargetTexture(target.Get());
    const auto look = [&](const char* name) {
        Frame::Run();
        EXPECT_EQ(Pixel(*target, 32, 24).a, 0) << name;
        volume->profile->components.clear();
    };
    look("plain");
    auto& blur = Add<DepthOfField>();
    blur.mode.Override(DepthOfFieldMode::Gaussian);
    blur.gaussianStart.Override(2);
    blur.gaussianEnd.Override(5);
    look("depth of field");
    Add<RadiaBlur>().blurFactor.Override(0.05f);
    look("radial blur");
}

// How far apart on average, of 255.
static double Difference(const std::vector<std::byte>& a, const std::vector<std::byte>& b) {
    double sum = 0;
    for (size_t i = 0; i < a.size(); ++i) sum += std::abs(std::to_integer<int>(a[i]) - std::to_integer<int>(b.at(i)));
    return sum / static_cast<double>(a.size());
}

TEST_F(PostEffectPictures, TheFirstPictureIsRightWhateverHappenedBefore) {
    const auto plain = Picture();
    UseAll();
    const auto picture = Picture();
    // The effects must show clearly, or the comparisons below would prove nothing.
    EXPECT_GT(Difference(picture, plain), 5);
    SRPEngine::DisposeEngine();
    // A frame while the engine is stopped, so that the start has to cope with whatever that
    // leaves.
    Frame::Run();
    SRPEngine::StartUpEngine();
    EXPECT_LT(Difference(Picture(), picture), 0.1) << "restarted";
    // Another size makes the textures of the first one useless, and the way back must not find old
    // contents in them. The limit is not zero because the waves move a little.
    UseScreen(160, 200);
    Frame::Run();
    UseScreen(240, 180);
    EXPECT_LT(Difference(Picture(), picture), 0.1) << "resized";
    SceneManager::UnloadAll();
    // Sets the volume pointer anew, as the old one went with the scene.
    MakeField();
    volume->GetComponent<Camera>()->clearFlags = CameraClearFlags::Skybox; // it is the first one again
    EXPECT_LT(Difference(Picture(), plain), 0.1) << "another scene";
    UseAll();
    EXPECT_LT(Difference(Picture(), picture), 0.1);
}

TEST_F(PostEffectPictures, CoarseOcclusionKeepsThePictureSharp) {
    const auto plain = Picture();
    auto& corners = Add<AmbientOcclusion>();
    corners.openSSAO.Override(true);
    corners.mode.Override(RtDimensionSize::Percent10);
    const auto darker = Picture();
    EXPECT_NE(darker, plain);
    // Occlusion can only darken. If colours were taken from the coarse texture too, a dark pixel
    // beside a bright one would become brighter than before.
    for (size_t i = 0; i < plain.size(); ++i) ASSERT_LE(darker[i], plain[i]) << "nothing is mixed with its neighbours";
}

TEST_F(PostEffectPictures, NoValueMakesThePictureBlack) {
    const auto plain = Picture();
    auto& corners = Add<AmbientOcclusion>();
    corners.openSSAO.Override(true);
    // A radius of zero must not end in a division by zero or a black picture.
    corners.radius.Override(0);
    EXPECT_EQ(Picture(), plain) << "nothing is that near";
    volume->profile->components.clear();
    const auto brightness = [](const std::vector<std::byte>& picture) {
        size_t sum = 0;
        for (const std::byte value : picture) sum += std::to_integer<size_t>(value);
        return static_cast<float>(sum) / static_cast<float>(picture.size());
    };
    // Sets one of the three to zero at a time, in a fresh component. Tone mapping darkens somewhat
    // by itself, so a fifth of the brightness may be lost.
    for (auto value : {&Tonemapping::factorF, &Tonemapping::whiteLevel, &Tonemapping::whiteClip}) {
        auto& tones = Add<Tonemapping>();
        tones.mode.Override(TonemappingMode::Neutral);
        (tones.*value).Override(0);
        EXPECT_GT(brightness(Picture()), 0.8f * brightness(plain));
        volume->profile->components.clear();
    }
}

TEST_F(PostEffectPictures, SteadyFramesAllocateNothing) {
    UseAll();
    // Textures and buffers are made in the first frames; after these both counts have to stand
    // still.
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t allocations = CountAllocations(), textures = RenderTexture::StaticType().objects.size();
    for (int i = 0; i < 10; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), allocations);
    EXPECT_EQ(RenderTexture::StaticType().objects.size(), textures);
}

// Grey walls, so that a pixel tells what happens to a colour.
struct PostEffectColors : PostEffectTest {
    Camera& main = MakeMainCamera({}, {0, 0, 1});

    PostEffectColors() { Paint(main, {0.5f, 0.5f, 0.5f, 1}); }
    static void Paint(Camera& camera, const Color& color) {
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = color;
    }
    // Reads a pixel near the left edge, which things in the middle of the view do not cover.
    static Color32 Wall() {
        Frame::Run();
        return ScreenPixel(10, 32);
    }
};

TEST_F(PostEffectColors, FollowTheirValues) {
    auto& colors = Add<ColorAdjustments>();
    colors.postExposure.Override(1);
    const Color32 brighter = Wall();
    // The doubling happens in linear light: 0.5 is about 0.214 there, twice that is 0.428, and
    // this is about 175 of 255 on the screen. Doubling the stored value would give 255.
    EXPECT_NEAR(brighter.r, 176, 2) << "twice the light";
    EXPECT_NEAR(brighter.b, brighter.r, 1);
    colors.postExposure.Override(0);
    colors.colorFilter.Override({1, 0.5f, 0.5f, 1});
    EXPECT_EQ(Wall().b, 128) << "a filter alone does nothing";
    // A tiny shift is enough to switch the adjustments on, and the filter with them. Its 0.5
    // counts as 0.214 in linear light too: 0.214 x 0.214 = 0.046, which is about 60 on the screen.
    colors.hueShift.Override(0.001f);
    EXPECT_NEAR(Wall().b, 61, 2);
    colors.hueShift.Override(120);
    EXPECT_NEAR(Wall().g, 128, 4) << "red has become green";
    colors.saturation.Override(-100);
    const Color32 grey = Wall();
    EXPECT_NEAR(grey.r, grey.g, 1);
    EXPECT_NEAR(grey.r, grey.b, 1);
    // The component stays in the profile, so it has to be switched off for the balance to be seen
    // alone.
    colors.active = false;

    auto& balance = Add<WhiteBalance>();
    for (const float temperature : {-50.0f, 50.0f}) {
        balance.temperature.Override(temperature);
        const Color32 wall = Wall();
        EXPECT_EQ(wall.r > wall.b, temperature > 0);
    }

    std::vector<Color> swapped; // red and blue
    // The table is 32 squares of 32 x 32 side by side. Normally the column within a square is red
    // and the number of the square is blue; here it is the other way round, so column 31 of row 0
    // holds pure blue instead of pure red.
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 1024; ++x)
            swapped.push_back(Color(static_cast<float>(x / 32), static_cast<float>(y), static_cast<float>(x % 32)) / 31);
    const Ref<Texture2D> table = New<Texture2D>(1024, 32, TextureFormat::RGBA32, false);
    table->SetPixels(swapped);
    table->Apply();
    Add<ColorLookup>().texture.Override(table);
    Paint(main, {0.2f, 0.4f, 0.8f, 1});
    const Color32 wall = Wall();
    // Red now has the 0.8 of blue, 0.8 x 255 = 204, blue has the 0.2 of red, 51, and green keeps
    // 0.4, 102.
    EXPECT_NEAR(wall.r, 204, 2);
    EXPECT_NEAR(wall.g, 102, 2);
    EXPECT_NEAR(wall.b, 51, 2);
}

// Its smaller copies would, wherever colours change from one pixel to the next.
TEST_F(PostEffectColors, ATableThatChangesNothingLeavesEdgesAlone) {
    // The last argument asks for the smaller copies, which the lookup then has to leave unused.
    const Ref<Texture2D> table = New<Texture2D>(1024, 32, TextureFormat::RGBA32, true);
    std::vector<Color> same;
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 1024; ++x)
            same.push_back(Color(static_cast<float>(x % 32), static_cast<float>(y), static_cast<float>(x / 32)) / 31);
    table->SetPixels(same);
    table->Apply();
    // Its outline gives the sharp changes of colour that an empty wall lacks.
    MakeThing(PrimitiveType::Capsule, {0, 0, 3}, {0.9f, 0.6f, 0.1f, 1});
    const std::vector<std::byte> plain = Draw();
    Add<ColorLookup>().texture.Override(table);
    EXPECT_EQ(Draw(), plain);
}

// Each on its layer; the tables are made in turn.
TEST_F(PostEffectColors, CamerasHaveTheirOwn) {
    const Ref<Texture2D> red = New<Texture2D>(1024, 32, TextureFormat::RGBA32, false);
    red->SetPixels(std::vector(1024 * 32, Color::red));
    red->Apply();
    // The fixture allows effects for scene cameras only, and the second camera is a screen camera.
    asset->postProcessing.uiPostProcessing = PostProcessingFlag::ColorLut;
    auto& first = Add<ColorAdjustments>();
    first.postExposure.Override(1);
    Camera& right = MakeCameraFor("UICamera", 0, {}, {0, 0, 1});
    Paint(right, {0.5f, 0.5f, 0.5f, 1});
    right.rect = {0.5f, 0, 0.5f, 1};
    right.sceneObject->layer = 5;
    // From here on Add goes to the right camera; the first one keeps its exposure.
    volume = right.sceneObject->AddComponent<Volume>();
    volume->profile = New<Rendering::VolumeProfile>();
    auto& second = Add<WhiteBalance>();
    second.temperature.Override(80);
    // The wall's pixel lies in the left half and column 50 in the right one. The left must be
    // brighter but grey, the right warm, so a table used for both cameras fails on one side.
    const auto expectBoth = [&](const char* when) {
        EXPECT_NEAR(Wall().r, 176, 2) << when;
        EXPECT_NEAR(ScreenPixel(10, 32).b, 176, 2) << when;
        EXPECT_GT(ScreenPixel(50, 32).r, ScreenPixel(50, 32).b + 40) << when;
    };
    expectBoth("from the start");
    expectBoth("later");
    Add<ColorLookup>().texture.Override(red);
    for (int i = 0; i < 2; ++i) {
        EXPECT_NEAR(Wall().b, 176, 2);
        EXPECT_EQ(ScreenPixel(50, 32), (Color32{255, 0, 0, 255})) << "an author's table";
    }
    // Takes off the lookup, which was added last, so the right camera has to go back to a table of
    // its own.
    volume->profile->components.pop_back();
    expectBoth("without it");
}

TEST_F(PostEffectColors, BrightThingsGlowAtAnySizeOfThePyramid) {
    MakePlate(0, {0, 0, 5}, {1, 1, 0.01f}, {0.95f, 0.95f, 0.95f, 1});
    auto& bloom = Add<Bloom>();
    bloom.intensity.Override(2);
    bloom.threshold.Override(0.8f);
    PipelinePostProcessingSetting& setting = asset->postProcessing;
    // Values outside of the useful range must do no harm. With up to two levels the glow does not
    // reach column 10, with more it does.
    for (const int levels : {-1, 0, 1, 2, 8, 100}) {
        setting.bloomPyramidSize = levels;
        const Color32 wall = Wall();
        EXPECT_EQ(ScreenPixel(32, 32).r, 255) << levels << " levels";
        EXPECT_EQ(wall.r > 128, levels > 2) << levels << " levels";
    }
    setting.bloomPrefilterSize = RtDimensionSize::Percent10; // one level of 6 x 6
    EXPECT_EQ(Wall().r, 128);
    EXPECT_EQ(ScreenPixel(32, 32).r, 255);
    setting.bloomPrefilterSize = RtDimensionSize::Percent50;
    bloom.tint.Override(Color::red);
    // The red tint may not raise green, while red still glows.
    EXPECT_EQ(Wall().g, 128);
    EXPECT_GT(Wall().r, 128);
    const Ref<Texture2D> dirt = New<Texture2D>(2, 1, TextureFormat::RGBA32, false);
    dirt->SetPixels(std::vector{Color::white, Color::black});
    dirt->Apply();
    bloom.dirtTexture.Override(dirt);
    bloom.dirtIntensity.Override(5);
    const Color32 dirty = Wall();
    // Columns 10 and 53 are mirror images on a screen 64 wide, so without the dirt, which is white
    // on the left only, both would glow alike.
    EXPECT_GT(dirty.r, ScreenPixel(53, 32).r) << "on the left";
    // Hardly anything is left to halve here, so the pyramid must not come down to a size of zero.
    UseScreen(3, 2);
    Frame::Run(); // which is no error
}

// A focus within the lens, which nothing can have.
TEST_F(PostEffectColors, NoLensBlursWithoutEnd) {
    MakePlate(0, {0, 0, 5}, {1, 1, 0.01f}, Color::white);
    auto& lens = Add<DepthOfField>();
    lens.mode.Override(DepthOfFieldMode::Kernels);
    // 300 millimetres are 0.3 in units of the scene. A lens formula that divides by focus minus
    // focal length gets a negative number at 0.1 and zero at 0.3; 0.31 is only just outside.
    lens.focalLength.Override(300);
    for (const float focus : {0.1f, 0.3f, 0.31f, 5.0f}) {
        lens.focusDistance.Override(focus);
        // The wall must not take on the white of the plate, nor the middle of the plate the grey
        // of the wall, however strong the blur gets.
        EXPECT_NEAR(Wall().r, 128, 1) << focus;
        EXPECT_NEAR(ScreenPixel(32, 32).r, 255, 1) << focus;
    }
}

} // namespace SrpEngine
