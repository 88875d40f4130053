/*
 * Checks that a wall or figure opens where it would hide a point kept in view, and nowhere else.
 * The fixture puts the point between a green and a red wall and hands it to the shaders as a
 * global vector, so the tests tell a hole by red showing through. They vary the way of drawing,
 * the camera and the shadows, and run a frame before each look.
 */
#include "support/pictures/Figures.h"
#include "support/pictures/PipelineTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/graphics/renderers/SkinnedMeshRenderer.h"
#include "render/pipeline/SceneView.h"

namespace SrpEngine {

// A green wall before a red one. Of what lies two units behind the green one, half a unit around the middle is kept in view.
struct ViewHoleTest : PipelineTest {
    SceneObject& wall = MakeWall(0, {0, 1, 0, 1});
    Camera& camera = MakeCameraFor("MainCamera", 0, {0, 0, -4}, {});

    ViewHoleTest() {
        MakeWall(4, {1, 0, 0, 1});
        // Each wall has a material of its own, so the keyword opens the green one and leaves the
        // red one whole.
        MaterialOf(wall).EnableKeyword("ENABLE_VIEW_HOLE");
        Shader::Globals().SetVector("_KeptInView", {0, 0, 2, 0.5f});
    }
    // Global values outlive the fixture and would open things in later tests.
    ~ViewHoleTest() override { Shader::Globals().SetVector("_KeptInView", {}); }

    static SceneObject& MakeWall(float z, const Color& color) {
        SceneObject& wall = MakeThing(PrimitiveType::Cube, {0, 0, z});
        wall.transform->SetLocalScale({20, 20, 0.1f});
        wall.GetComponent<Renderer>()->renderingLayerMask = 5;
        const Ref<Material> material = New<Material>(*Shader::Find("VukStandard"));
        material->SetColor(color);
        wall.GetComponent<Renderer>()->SetSharedMaterial(material.Get());
        return wall;
    }
    static bool IsOpen(Color32 pixel) { return pixel.r > pixel.g; }
    // Draws a frame and also checks a pixel near the edge, so a wall that vanished altogether does
    // not pass as open.
    bool IsScreenOpen() {
        Frame::Run();
        EXPECT_FALSE(IsOpen(ScreenPixel(6, 32))) << "far from the middle";
        return IsOpen(ScreenPixel(32, 32));
    }
};

TEST_F(ViewHoleTest, OpensInEachWayToDraw) {
    EXPECT_TRUE(IsScreenOpen());
    const auto picture = Draw();
    for (const bool onlyAlphaTest : {false, true}) {
        // The pass of depth must leave out the same hole, or the depth of the green wall would
        // hide the red one behind it.
        asset->optimizeSetting->preZSetting = {.usePreZ = true, .onlyAlphaTest = onlyAlphaTest};
        for (const int queue : {2000, 2450}) {
            MaterialOf(wall).SetRenderQueue(queue);
            EXPECT_EQ(Draw(), picture) << "after a pass of depth";
        }
    }
    GraphicsSettings::SetRenderPipelineAsset(nullptr);
    EXPECT_TRUE(IsScreenOpen()) << "without the pipeline";
    Shader::Globals().SetVector("_KeptInView", {0, 0, 2, 0});
    EXPECT_FALSE(IsScreenOpen()) << "nothing is kept in view";
    // The point is now at z = -1, between the camera and the wall at 0.
    Shader::Globals().SetVector("_KeptInView", {0, 0, -1, 0.5f});
    EXPECT_FALSE(IsScreenOpen()) << "nothing stands before it";
}

TEST_F(ViewHoleTest, FiguresThatHideHimThinOutFromHeadToToe) {
    wall.SetActive(false);
    const Ref<SceneObject> figure = SceneObject::Make("figure");
    auto* body = figure->AddComponent<SkinnedMeshRenderer>();
    body->SetSharedMesh(Figures::MakeTube().Get());
    body->SetSharedMaterial(&MaterialOf(wall));
    // Counts how many of 4 x 4 pixels stay green. The feet are 0.9 below the middle, beyond the
    // radius of 0.5, so a mere hole would not reach them. In the way, 4 of 16 remain; 1.5 units
    // aside, all do.
    const auto countSolid = [&](float x) { // at the feet, while the way to him leads through the chest
        figure->transform->SetPosition({x, -1, 0});
        Frame::Run();
        const Vector3 feet = camera.WorldToScreenPoint({x, -0.9f, 0});
        int solid = 0;
        for (int i = 0; i < 16; ++i) solid += !IsOpen(ScreenPixel(static_cast<int>(feet.x) + i % 4, static_cast<int>(feet.y) + i / 4));
        return solid;
    };
    EXPECT_EQ(countSolid(0), 4);
    EXPECT_EQ(countSolid(1.5f), 16);
}

TEST_F(ViewHoleTest, OpensForTheMainCameraAlone) {
    const RenderTextureDescriptor size{.width = 64, .height = 64, .depthBufferBits = 24};
    const Ref<RenderTexture> other = New<RenderTexture>(size), mirror = New<RenderTexture>(size);
    MakeCameraFor("Untagged", 0, {0, 0, -4}, {}).SetTargetTexture(other.Get());
    std::vector<std::string> log;
    const Ref<Listener> listener = New<Listener>("mirror", log);
    LetRun(Listener::StaticType());
    listener->act = [&](PassEvent, PipelineContext& context) {
        SceneView::Mirrored(camera, Vector3::up, {}).Show(context, Target::Of(*mirror), Color::black, [&] { SceneDraw{}.Draw(context); });
    };
    Features::Instance().AddFeature(*listener, CameraTagFlag::MainCamera, PassEvent::BeforeEarlyDrawPass);
    EXPECT_TRUE(IsScreenOpen());
    EXPECT_FALSE(IsOpen(Pixel(*other, 32, 32)));
    EXPECT_FALSE(IsOpen(Pixel(*mirror, 32, 32)));
    // A mirror left black would count as closed too, so the listener must have run, and just once
    // though two cameras draw.
    EXPECT_EQ(log.size(), 1u);
}

TEST_F(ViewHoleTest, ShadowsStayWhole) {
    asset->shadow.isSupportShadow = true;
    MakeSun({0, 0, 1}).shadows = LightShadows::Hard;
    EXPECT_TRUE(IsScreenOpen());
    // The red wall seen through the hole is still in the shade of the green one, which casts as if
    // it had no hole.
    const int shaded = ScreenPixel(32, 32).r;
    wall.GetComponent<Renderer>()->shadowCastingMode = Rendering::ShadowCastingMode::Off;
    EXPECT_TRUE(IsScreenOpen());
    EXPECT_GT(ScreenPixel(32, 32).r, shaded + 40);
}

} // namespace SrpEngine
