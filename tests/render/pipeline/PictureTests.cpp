/*
 * Runs whole frames with up to three cameras on one screen and compares the results with named
 * pictures, single pixels or an earlier frame. The fixture offers a field, a figure and a screen,
 * which each test puts together as it needs. The tests then change the asset's quality or
 * optimisation settings between frames, and these changes add up within a test. Covered are
 * coarser resolutions, cameras on parts of the screen, cameras with a texture, restarts of the
 * engine, and frames without a pipeline or a camera.
 */
#include "support/pictures/PipelineTest.h"

#include "core/SRPEngine.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/pipeline/RenderPipelineManager.h"
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/graphics/scene/RenderSettings.h"
#include "render/pipeline/cameras/Cameras.h"
#include "render/pipeline/targets/RenderTarget.h"
#include "support/pictures/Allocations.h"

#include <algorithm>

namespace SrpEngine {

struct PipelinePictures : PipelineTest {
    static constexpr int scene = 0, screens = 5, figure = 8; // layers
    // Set by MakeField; a test without the field has to set it before use.
    Camera* main = nullptr;

    PipelinePictures() { UseScreen(320, 240); }

    // A field with a pane of red glass.
    void MakeField() {
        UseSky();
        MakeSun({-1, -2, 1.5f});
        MakeThing(PrimitiveType::Plane, {}, {0.4f, 0.6f, 0.3f, 1});
        MakeThing(PrimitiveType::Cube, {0, 0.5f, 0}, {0.9f, 0.5f, 0.2f, 1});
        MakePlate(scene, {-0.6f, 0.6f, -1}, {0.8f, 1.2f, 0.05f}, {0.9f, 0.1f, 0.1f, 0.5f});
        main = &MakeCameraFor("MainCamera", scene, {2, 2, -4}, {0, 0.5f, 0});
    }
    // A capsule on the right, between the field and the screens.
    void MakeFigure() {
        MakeThing(PrimitiveType::Capsule, {100, 0, 0}, {0.4f, 0.5f, 0.9f, 1}).layer = figure;
        // The camera stands 1.2 to the left of the capsule and looks straight ahead, which puts
        // the capsule right of the middle. At x = 100 both are far away from the field.
        MakeCameraFor("UISceneCamera", figure, {98.8f, 0, -4}, {98.8f, 0, 0});
    }
    // A bar along the lower edge.
    void MakeScreen() {
        MakePlate(screens, {0, -0.8f, 5}, {2, 0.3f, 0.01f}, {1, 1, 0.3f, 0.7f});
        Camera& camera = MakeCameraFor("UICamera", screens, {}, {0, 0, 1});
        camera.orthographic = true;
        // Half the height of the view, so the screen shows y from -1 to 1. The bar reaches from
        // -0.95 to -0.65, which is rows 6 to 41 of 240.
        camera.orthographicSize = 1;
    }
    // Copies what the screen holds now and draws nothing itself, so a frame has to run first.
    static std::vector<std::byte> Picture() {
        const auto pixels = std::as_bytes(std::span(ScreenCapture::CaptureAsTexture()->GetRawTextureData()));
        return {pixels.begin(), pixels.end()};
    }
};

TEST_F(PipelinePictures, AMissingMainCameraIsToldOnce) {
    MakeField();
    main->sceneObject->tag = "Untagged";
    for (int i = 0; i < 150; ++i) Frame::Run();
    // The exchange empties the list while reading it. One entry after 150 frames shows that the
    // complaint is not repeated with each frame.
    EXPECT_EQ(std::exchange(complaints, {}),
              std::vector<std::string>{R"([Camera]the main camera is missing: does "Camera" lack the tag "MainCamera"?)"});
}

TEST_F(PipelinePictures, CamerasDrawOverEachOther) {
    MakeField(), MakeFigure(), MakeScreen();
    Frame::Run();
    ExpectPicture("cameras");

    // From here on each step keeps the settings of the steps before it, so the last picture has a
    // coarse field, coarse screens and even coarser glass.
    asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    Frame::Run();
    ExpectPicture("cameras_coarse_field");
    asset->quality.uiCameraResolution = RtDimensionSize::Percent80; // so that all three share the intermediate textures
    Frame::Run();
    ExpectPicture("cameras_coarse");
    asset->quality.mainCameraTransparentResolution = RtDimensionSize::Percent40;
    Frame::Run();
    ExpectPicture("cameras_coarse_glass");
}

TEST_F(PipelinePictures, AScreenOfAnotherResolutionTakesThePictureOver) {
    MakeField(), MakeScreen();
    Frame::Run();
    ExpectPicture("screen");
    // The field stays at full size, so the picture has to pass from one resolution to another
    // before the bar is drawn.
    asset->quality.uiCameraResolution = RtDimensionSize::Percent70;
    Frame::Run();
    ExpectPicture("screen_coarse");
}

// Each goes by the pixels that it stands on, also where a coarser picture lies below.
TEST_F(PipelinePictures, ACameraDrawsOnAPartOfTheScreen) {
    MakeField();
    // Looks down from above. The target is moved by 0.01 in z because a view exactly along the up
    // axis would leave the camera's roll undefined.
    Camera& corner = MakeCameraFor("", scene, {0, 6, 0}, {0, 0, 0.01f});
    // Shares of the screen: of 320 x 240 pixels it covers 80 x 72, beginning at column 224 and row
    // 156.
    corner.rect = {0.7f, 0.65f, 0.25f, 0.3f};
    corner.clearFlags = CameraClearFlags::SolidColor;
    MakeScreen();
    Frame::Run();
    ExpectPicture("corner");
    asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    asset->quality.uiCameraResolution = RtDimensionSize::Percent80;
    Frame::Run();
    ExpectPicture("corner_coarse");

    // The same picture as before is expected, so the setting must not cost any pixel outside the
    // corner.
    asset->optimizeSetting->useRenderBuffAction = true; // what lies beside it is kept
    Device::showsDiscarded = true;
    Frame::Run();
    // The flag is static and would outlast this test, so it is set back at once.
    Device::showsDiscarded = false;
    ExpectPicture("corner_coarse");
    corner.rect = {0.7f, 0.65f, 0, 0}; // nothing to draw on, which is no error
    corner.clearFlags = CameraClearFlags::Depth;
    Frame::Run();
}

// At full size and below, where the picture comes out of intermediate textures.
TEST_F(PipelinePictures, TheBarsBesideALetterboxedPictureKeepNothing) {
    MakeField(), MakeScreen();
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent80}) {
        asset->quality.mainCameraResolution = asset->quality.uiCameraResolution = size;
        // Fills the whole screen with the field first, so that there is something old which the
        // bars could wrongly keep. The second round needs it too, as the first one leaves the
        // narrow rect behind.
        main->rect = {0, 0, 1, 1};
        Frame::Run();
        main->rect = {0, 0.2f, 1, 0.6f};
        main->backgroundColor = Color::black;
        Frame::Run();
        // The rect covers rows 48 to 191 of 240. Row 220 lies in the upper bar, away from the
        // yellow bar of the screen camera, which is drawn across the lower one.
        EXPECT_EQ(ScreenPixel(160, 220), Color32(Color::black));
        ExpectPicture(size == RtDimensionSize::Full ? "letterbox" : "letterbox_coarse");
    }
}

TEST_F(PipelinePictures, ACameraOnAPartGoesOnWithTheDepthThere) {
    main = &MakeCameraFor("MainCamera", scene, {}, {0, 0, 1});
    main->clearFlags = CameraClearFlags::SolidColor;
    // Ten wide around x = -5, so it ends at x = 0, the middle of the view. Its front at z = 4.5 is
    // nearer than the blue plate at z = 9, which therefore has to fail the depth test on the left
    // half.
    MakeThing(PrimitiveType::Cube, {-5, 0, 5}, Color::red).transform->SetLocalScale({10, 10, 1}); // on the left half
    MakePlate(screens, {0, 0, 9}, {30, 30, 1}, Color::blue);
    Camera& part = MakeCameraFor("UICamera", screens, {}, {0, 0, 1});
    // Keeps the main camera's depth, which is the only thing that can hide the plate from this
    // camera.
    part.clearFlags = CameraClearFlags::Nothing;
    for (const auto& [tag, size] : {std::pair{"UICamera", RtDimensionSize::Full},
                                    {"UICamera", RtDimensionSize::Percent80},
                                    {"Untagged", RtDimensionSize::Percent80}}) { // which needs no textures of its own
        SCOPED_TRACE(tag);
        part.sceneObject->tag = tag;
        asset->quality.mainCameraResolution = asset->quality.uiCameraResolution = size;
        part.rect = {0, 0, 0.5f, 1};
        Frame::Run();
        // Should the plate come through the wall, this pixel would be blue as well and the next
        // comparisons would still hold. The check on the right half then fails, as it wants more
        // blue than here.
        const Color32 wall = ScreenPixel(20, 120);
        for (const int x : {60, 100, 140}) EXPECT_EQ(ScreenPixel(x, 120), wall) << "behind the wall";
        part.rect = {0.5f, 0, 0.5f, 1};
        Frame::Run();
        for (const int x : {180, 240, 300}) EXPECT_GT(ScreenPixel(x, 120).b, wall.b) << "beside the wall";
    }
}

TEST_F(PipelinePictures, ACameraThatClearsNothingGoesOnWithThePicture) {
    MakeField();
    Frame::Run();
    const Color32 field = ScreenPixel(160, 60);
    main->clearFlags = CameraClearFlags::Nothing;
    // With nothing cleared and every layer masked out, this camera adds no pixel, so the field can
    // only come from the frame before.
    main->cullingMask = 0;
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent80}) {
        asset->quality.mainCameraResolution = size;
        Frame::Run();
        EXPECT_EQ(ScreenPixel(160, 60), field);
    }
}

// It would take the others' textures from them.
TEST_F(PipelinePictures, NoCameraDrawsAmidThePictureOfOthers) {
    MakeField(), MakeScreen();
    asset->quality.mainCameraResolution = asset->quality.uiCameraResolution = RtDimensionSize::Percent80;
    Frame::Run();
    const auto picture = Picture();
    using Rendering = Delegate<void(RenderContext&, Camera&)>;
    // The plus turns the lambda into a function pointer. It is kept in a variable because the same
    // handler has to be taken off again; the event is static and would otherwise call it in later
    // tests.
    const Rendering drawAgain = +[](RenderContext&, Camera& camera) { camera.Render(); };
    RenderPipelineManager::beginCameraRendering += drawAgain;
    Frame::Run();
    RenderPipelineManager::beginCameraRendering -= drawAgain;
    EXPECT_EQ(Picture(), picture);
    // One complaint for each of the two cameras, whose calls from within their own rendering are
    // refused.
    EXPECT_EQ(std::exchange(complaints, {}).size(), 2u);
    // Outside of a frame the call is allowed. The bar of the screen camera is missing then, hence
    // another picture.
    main->Render(); // alone
    EXPECT_NE(Picture(), picture);
}

TEST_F(PipelinePictures, ATextureCameraKeepsItsImage) {
    MakeField(), MakeScreen();
    const Ref<RenderTexture> image = New<RenderTexture>(RenderTextureDescriptor{.width = 64, .height = 64, .depthBufferBits = 24});
    Camera& camera = MakeCameraFor("", figure, {100, 0, -3}, {100, 0, 0});
    camera.SetTargetTexture(image.Get());
    camera.clearFlags = CameraClearFlags::SolidColor;
    camera.backgroundColor = {0, 0, 1, 1};
    MakeThing(PrimitiveType::Capsule, {100, 0, 0}).layer = figure;
    for (const RtDimensionSize size : {RtDimensionSize::Full, RtDimensionSize::Percent70}) {
        asset->quality.uiCameraResolution = size;
        Frame::Run();
        // The names are those of the test with a field and a screen only, so the camera with the
        // texture must leave no trace on the screen.
        ExpectPicture(size == RtDimensionSize::Full ? "screen" : "screen_coarse");
        // The corner shows the blue background, and the middle of the 64 x 64 image shows the
        // capsule.
        EXPECT_EQ(Pixel(*image, 2, 2), (Color32{0, 0, 255, 255}));
        EXPECT_GT(Pixel(*image, 32, 32).r, 50);
    }
    asset->depthmap = VukRenderPipelineAsset::DepthMapOption::DelayBlit; // by way of a texture of a format without alpha
    asset->quality.colorFormat = ColorRtForamt::RGB565;
    camera.backgroundColor = Color::clear;
    Frame::Run();
    // The alpha has to survive the way through RGB565, which cannot store it: 0 for the
    // background, 255 for the capsule.
    EXPECT_EQ(Pixel(*image, 2, 2).a, 0);
    EXPECT_EQ(Pixel(*image, 32, 32).a, 255);
}

TEST_F(PipelinePictures, RenderSizesAreCutOff) {
    UseScreen(1920, 1080);
    MakeField();
    asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    Frame::Run();
    // 80 percent of 1920 x 1080 is exactly 1536 x 864, but one less is expected each time.
    // Rounding to the nearest size instead of cutting off would break this.
    EXPECT_EQ(Cameras::GetCameraWidth(), 1535);
    EXPECT_EQ(Cameras::GetCamerHeight(), 863);
}

TEST_F(PipelinePictures, TheEngineStopsAndStartsAgain) {
    MakeField(), MakeFigure(), MakeScreen();
    asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    Frame::Run();
    const auto picture = Picture();
    // Counts the render textures alive after ten more frames, which give unused ones time to be
    // released. Without that wait the count would depend on what was drawn just before.
    const auto countTextures = [] {
        for (int i = 0; i < 10; ++i) Frame::Run(); // idle ones go
        return RenderTexture::StaticType().objects.size();
    };
    const size_t textures = countTextures();
    // Several rounds, so that a texture left behind by one stop or start shows as a growing count.
    for (int round = 0; round < 3; ++round) {
        SRPEngine::DisposeEngine();
        EXPECT_EQ(ScreenPixel(160, 120), (Color32{0, 0, 0, 255}));
        EXPECT_EQ(countTextures(), 1u); // the screen
        // Checked again after the frames of countTextures: a stopped engine must not draw.
        EXPECT_EQ(ScreenPixel(160, 120), (Color32{0, 0, 0, 255}));
        SRPEngine::StartUpEngine();
        Frame::Run();
        EXPECT_EQ(Picture(), picture);
        EXPECT_EQ(countTextures(), textures);
    }
}

// Some quality levels may have none.
TEST_F(PipelinePictures, ScenesWithoutAPipelineFindNothingOfTheLastOne) {
    const std::string vertex = "@vertex\nvoid main() { gl_Position = ToClip(ToWorld(Position)); }\n@fragment\nout vec4 color;\n";
    // The colour tells which path was taken: red is the upper subshader with the keyword, green
    // the same without it, blue the lower subshader, which is picked at low quality.
    const Ref<Shader> shader =
        New<Shader>("@shader Levels\n@keywords _MIXED_LIGHTING_SUBTRACTIVE\n@subshader 300\n@pass Forward\n" + vertex + R"(
#ifdef _MIXED_LIGHTING_SUBTRACTIVE
void main() { color = vec4(1.0, 0.0, 0.0, 1.0); }
#else
void main() { color = vec4(0.0, 1.0, 0.0, 1.0); }
#endif
@subshader 100
@pass Forward
)" + vertex + "void main() { color = vec4(0.0, 0.0, 1.0, 1.0); }\n");
    MaterialOf(MakeThing(PrimitiveType::Cube, {})).SetShader(shader.Get());
    MakeCameraFor("MainCamera", scene, {0, 0, -2}, {});
    Light& sun = MakeSun({0, 0, 1});
    sun.shadows = LightShadows::Hard;
    sun.bakingOutput = {.isMixed = true, .isSubtractive = true};
    for (const auto& [quality, drawn] : {std::pair{ShaderQuality::Default, Color::red}, {ShaderQuality::Low, Color::blue}}) {
        asset->quality.shaderQuality = quality;
        GraphicsSettings::SetRenderPipelineAsset(asset.Get());
        Frame::Run();
        EXPECT_EQ(ScreenPixel(160, 120), Color32(drawn));
        // Green needs both leftovers gone. A keyword still set would give red, and a quality limit
        // still in force would give blue.
        GraphicsSettings::SetRenderPipelineAsset(nullptr);
        Frame::Run();
        EXPECT_EQ(ScreenPixel(160, 120), Color32(Color::green));
    }
}

TEST_F(PipelinePictures, WithoutCamerasTheScreenIsBlack) {
    MakeField();
    Frame::Run();
    // Makes sure that the later black comes from the missing camera and was not there all along.
    EXPECT_NE(ScreenPixel(160, 120), (Color32{0, 0, 0, 255}));
    main->SetEnabled(false);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(160, 120), (Color32{0, 0, 0, 255}));
}

TEST_F(PipelinePictures, SteadyFramesAllocateNothing) {
    MakeField(), MakeFigure(), MakeScreen();
    // These settings bring in intermediate textures, coarse glass and the depth map, so that their
    // paths are counted too.
    asset->quality.mainCameraResolution = RtDimensionSize::Percent80;
    asset->quality.mainCameraTransparentResolution = RtDimensionSize::Percent40;
    asset->depthmap = VukRenderPipelineAsset::DepthMapOption::DelayBlit;
    asset->gpuDrivenFlag = GPUDrivenFlag::GenDepthMap;
    // The first frames may allocate, as textures and buffers are made then; only the five after
    // them are measured.
    for (int i = 0; i < 10; ++i) Frame::Run();
    const size_t before = CountAllocations();
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_EQ(CountAllocations(), before);
}

TEST_F(PipelinePictures, MetalLooksTheSameFromAfar) {
    MakeField();
    SceneObject& ball = MakeThing(PrimitiveType::Capsule, {0, 1.6f, 0}, {0.8f, 0.6f, 0.3f, 1});
    MaterialOf(ball).SetFloat("_Metallic", 1);
    MaterialOf(ball).SetFloat("_Smoothness", 0.8f);
    asset->optimizeSetting->useForwardMidLod = true;
    // Draws the ball with the given layer mask and reads a pixel on it. Mask 1 counts as near by
    // and 8 as far away, although the ball never moves.
    const auto look = [&](uint32_t layer) {
        ball.GetComponent<Renderer>()->renderingLayerMask = layer;
        Frame::Run();
        return ScreenPixel(160, 180);
    };
    const Color32 nearby = look(1), far = look(8);
    EXPECT_NEAR(far.r, nearby.r, 12);
    EXPECT_NEAR(far.b, nearby.b, 12);
}

// Depth first, then colours where they belong: hidden surfaces are never lit, and the picture stays the same.
TEST_F(PipelinePictures, OptimisationsKeepThePicture) {
    MakeField();
    // Some have several passes in different colours on the same surface, so a changed order of
    // passes would show as a changed colour.
    const std::vector<Ref<Material>> own = {MakeOwnMaterial({{"Forward", Color::black}, {"Forward", Color::red}}),
                                            MakeOwnMaterial({{"Forward", Color::green}}, 2450),
                                            MakeOwnMaterial({{"SRPDefaultUnlit", Color::black}, {"Forward", Color::blue}}),
                                            MakeOwnMaterial({{"SRPDefaultUnlit", Color::white}})};
    // x grows by 0.7 with each cube, across both loops: eight cubes stand from -2.3 to 2.6 without
    // covering one another's place.
    for (float x = -3; const Ref<Material>& material : own)
        for (const uint32_t layer : {1u, 8u}) { // near by and far away
            SceneObject& thing = MakeThing(PrimitiveType::Cube, {x += 0.7f, 0.5f, layer == 1 ? 1.5f : 3});
            thing.transform->SetLocalScale({0.4f, 0.4f, 0.4f});
            thing.GetComponent<Renderer>()->renderingLayerMask = layer;
            thing.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
        }
    // An ordinary material in the same queue as the second one above, so both kinds are met there.
    MakeThing(PrimitiveType::Cube, {2, 0.5f, 2}, {0.2f, 0.7f, 0.8f, 1}).GetComponent<Renderer>()->GetSharedMaterial()->SetRenderQueue(2450);
    Frame::Run();
    const auto picture = Picture();
    PipelineOptimizeSetting& optimize = *asset->optimizeSetting;
    optimize.preZSetting = {.usePreZ = true, .onlyAlphaTest = false};
    Frame::Run();
    EXPECT_EQ(Picture(), picture);
    // The settings are stacked: the passes below run with this one still on, and each has to match
    // the first picture exactly.
    optimize.preZSetting.onlyAlphaTest = true;
    optimize.useForwardMidLod = true;
    Frame::Run();
    EXPECT_EQ(Picture(), picture);
    optimize.sortSettting.useSortOptimize = true;
    Frame::Run();
    EXPECT_EQ(Picture(), picture);
}

} // namespace SrpEngine
