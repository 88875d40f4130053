/*
 * Draws the scene from a second viewpoint in the middle of a camera's frame, and checks that the
 * camera's own picture and shader globals are as before afterwards. Each test hands At a piece of
 * code, which the listener runs at one event of the main camera during Frame::Run; pixels and
 * recorded values are compared after that. The last test does the same for values that a camera
 * sets for its own time only.
 */
#include "support/pictures/PipelineTest.h"

#include "engine/graphics/Shader.h"
#include "render/pipeline/SceneView.h"

namespace SrpEngine {

struct SceneViewTest : PipelineTest {
    std::vector<std::string> log;
    const Ref<Listener> listener = New<Listener>("a", log);
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 1, -5}, {0, 1, 0});

    SceneViewTest() {
        camera.clearFlags = CameraClearFlags::SolidColor;
        camera.backgroundColor = Color::black;
        LetRun(Listener::StaticType());
    }
    // There is one listener, so a second call would replace the action of the first as well. The
    // action is copied, but what it captures by reference must live until the frame has run.
    void At(PassEvent event, std::function<void(PipelineContext&)> act) {
        listener->act = [=](PassEvent, PipelineContext& context) { act(context); };
        Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, event);
    }
};

static bool Is(Color32 pixel, int red, int green, int blue) {
    const auto isNear = [](int a, int b) { return std::abs(a - b) < 12; };
    return isNear(pixel.r, red) && isNear(pixel.g, green) && isNear(pixel.b, blue);
}

// The camera looks away from the plate above the ground; only the mirror shows it.
TEST_F(SceneViewTest, AMirrorShowsWhatTheCameraItselfDoesNotSee) {
    // Looks straight down from y = 2, so the plates at y = 5 are behind it. Mirrored on the ground
    // the eye is at y = -2 and looks up at them.
    camera.transform->SetRotation(Quaternion::Euler(90, 0, 0));
    camera.transform->SetPosition({0, 2, 0});
    MakePlate(0, {0, 5, 0}, {1, 0.1f, 1}, Color::red);
    MakePlate(0, {1, 5, 1}, {1, 0.1f, 1}, Color::green);  // right and up as the camera sees the ground
    MakePlate(0, {-1, -1, 0}, {1, 0.1f, 1}, Color::blue); // below the ground
    Light& lamp = MakeSun(Vector3::down);
    // Its light reaches from y = 3 to 7: within the mirror's view, but wholly behind the camera at
    // y = 2, so the two counts must differ.
    lamp.type = LightType::Point, lamp.range = 2;
    lamp.transform->SetPosition({0, 5, 0});
    const RenderTextureDescriptor size{.width = 64, .height = 64, .depthBufferBits = 16};
    const Ref<RenderTexture> mirror = New<RenderTexture>(size);
    Vector4 eye;
    std::vector<float> lamps;
    const auto countLamps = [&] { lamps.push_back(Shader::Globals().GetVector("_AdditionalLightsCount").x); };
    At(PassEvent::BeforeEarlyDrawPass, [&](PipelineContext& context) {
        SceneView::Mirrored(camera, Vector3::up, {}).Show(context, Target::Of(*mirror), Color::white, [&] {
            eye = Shader::Globals().GetVector("_WorldSpaceCameraPos");
            countLamps();
            SceneDraw{.parts = SceneParts::Transparent}.Draw(context);
        });
        countLamps();
    });
    Frame::Run();
    EXPECT_NEAR(eye.y, -2, 1e-4f);
    EXPECT_EQ(lamps, (std::vector<float>{1, 0})) << "lamps of the mirror's view, then the camera's";
    EXPECT_NEAR(Shader::Globals().GetVector("_WorldSpaceCameraPos").y, 2, 1e-4f);
    EXPECT_TRUE(Is(Pixel(*mirror, 32, 32), 255, 0, 0));
    EXPECT_TRUE(Is(Pixel(*mirror, 40, 40), 0, 255, 0));
    EXPECT_TRUE(Is(Pixel(*mirror, 24, 32), 255, 255, 255));
    EXPECT_TRUE(Is(ScreenPixel(13, 32), 0, 0, 255)) << "the camera's own picture is as without the mirror";
}

TEST_F(SceneViewTest, AFailureLeavesTheCamerasViewAlone) {
    MakePlate(0, {0, 1, 0}, {1, 1, 0.1f}, Color::red);
    At(PassEvent::AfterRenderingOpaques, [&](PipelineContext& context) {
        // The mirror at y = 3 puts the eye at 2 * 3 - 1 = 5. Had the exception left it there, the
        // plate would no longer be in the middle of the screen.
        SceneView::Mirrored(camera, Vector3::up, {0, 3, 0}).Show(context, [] { throw std::runtime_error("broken"); });
    });
    Frame::Run();
    EXPECT_TRUE(Is(ScreenPixel(32, 32), 255, 0, 0));
    ASSERT_EQ(complaints.size(), 1u);
    complaints.clear();
}

TEST_F(SceneViewTest, AnotherFieldOfViewEnlargesThings) {
    MakePlate(1, {0, 1, 0}, {1, 1, 0.1f}, Color::red); // of a layer that the camera leaves out
    At(PassEvent::AfterRenderingOpaques, [&](PipelineContext& context) {
        // The plate's face is 4.95 away, where 15 degrees show 4.95 * tan(7.5) = 0.65 to each
        // side. Its half width of 0.5 then ends near pixel 32 + 32 * 0.5 / 0.65 = 56, just beyond
        // the one checked.
        SceneView view = SceneView::WithFieldOfView(camera, 15);
        view.cullingMask = LayerMask::Bit(1);
        view.Show(context, [&] { SceneDraw{.parts = SceneParts::Transparent}.Draw(context); });
    });
    Frame::Run();
    EXPECT_TRUE(Is(ScreenPixel(55, 32), 255, 0, 0));
}

TEST_F(SceneViewTest, ValuesOfACameraEndWithIt) {
    MakeCameraFor("UICamera", 5, {}, {0, 0, 1});
    Engine::ShaderProperties& globals = Shader::Globals();
    globals.SetFloat("_Before", 1);
    globals.EnableKeyword("BEFORE");
    std::vector<std::string> seen;
    const auto see = [&] {
        seen.push_back(Format("{0} {1} {2} {3}", globals.GetFloat("_Before"), globals.GetVector("_New").x,
                              globals.IsKeywordEnabled("BEFORE"), globals.IsKeywordEnabled("NEW")));
    };
    const Ref<Listener> other = New<Listener>("b", log);
    other->act = [&](PassEvent, PipelineContext&) { see(); };
    At(PassEvent::AfterRenderingOpaques, [&](PipelineContext& context) {
        CameraValues& values = context.cameraValues;
        // Setting a value twice must not make 2 the one to go back to: the 1 from before the
        // camera returns.
        values.SetFloat("_Before", 2), values.SetFloat("_Before", 3), values.SetVector("_New", {4, 4, 4, 4});
        values.SetKeyword("BEFORE", false), values.SetKeyword("NEW", true);
    });
    Features::Instance().AddFeature(*other, CameraTagFlag::MainCamera | CameraTagFlag::UICamera, PassEvent::AfterRenderingTransparents);
    Frame::Run();
    see();
    // In order: the main camera, the UI camera after it, and the globals once the frame is over.
    EXPECT_EQ(seen, (std::vector<std::string>{"3 4 False True", "1 0 True False", "1 0 True False"}));
    globals.SetTexture("_Before", nullptr);
    globals.DisableKeyword("BEFORE");
}

} // namespace SrpEngine
