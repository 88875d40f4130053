/*
 * Checks UI graphics by what they draw: charts, round pictures, clipped materials, the guide's
 * mask and sprites on meshes. Most tests build a small canvas or scene, run frames and compare the
 * screen with a stored picture, or probe single pixels where only presence or absence matters.
 * Extreme settings follow the usual ones and have to get through a frame as well.
 */
#include "engine/graphics/Texture2D.h"
#include "support/pictures/UiTest.h"

#include "engine/graphics/Shader.h"
#include "engine/graphics/renderers/MeshRenderer.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/platform/Debug.h"
#include "ui/effects/GuideMask.h"
#include "ui/effects/UIClipModifier.h"
#include "ui/graphics/CircleImage.h"
#include "ui/graphics/MeshSprite.h"
#include "ui/graphics/RadarChart.h"
#include "ui/layout/RadialLayoutGroup.h"

using namespace Kestrom;

namespace {

struct GraphicTest : UiTest {};

TEST_F(GraphicTest, ARadarChartShowsItsValues) {
    UseScreen(200, 100);
    Canvas& canvas = MakeCanvas();
    auto& polygon = Make<RadarChartPolygon>(canvas, {5, 5, 90, 90});
    polygon.SetColor({0.2f, 0.5f, 0.9f, 1});
    // The values run 0.3, 0.5, 0.7, 0.9 and 1.1, so the last one goes past the limit and has to
    // come back as 1.
    for (int i = 0; i < 5; ++i) polygon.SetVolume(i, 0.3f + 0.2f * static_cast<float>(i));
    EXPECT_EQ(polygon.GetVolume(4), 1) << "no more than the frame holds";
    Make<RadarChartLine>(canvas, {5, 5, 90, 90});
    auto& triangle = Make<RadarChartLine>(canvas, {105, 5, 90, 90});
    triangle.verticesCount = 3;
    // Taken literally, so small an interval asks for an enormous number of grid lines; the chart
    // still has to be drawn in a frame.
    triangle.majorGridInterval = 0.0000001f;
    Frame::Run();
    ExpectPicture("RadarChart");

    triangle.verticesCount = 2;
    polygon.verticesCount = 0;
    // The corner counts are plain fields, so the graphics have to be told to build their vertices
    // again. With fewer than three corners there is no area, and the centre of the right chart at
    // 150, 50 stays empty.
    triangle.MarkVertices(), polygon.MarkVertices();
    Frame::Run();
    EXPECT_EQ(ScreenPixel(150, 50), Color32());
}

TEST_F(GraphicTest, PicturesAndLayoutsMayBeRound) {
    UseScreen(320, 80);
    Canvas& canvas = MakeCanvas();
    auto& disc = Make<CircleImage>(canvas, {5, 5, 70, 70});
    disc.SetSprite(MakeSprite());
    Make<CircleImage>(canvas, {85, 5, 70, 70}).fillPercent = 25;
    auto& hexagon = Make<CircleRawImage>(canvas, {165, 5, 70, 70});
    hexagon.SetTexture(MakeSprite()->texture.Get());
    hexagon.SetSegmentCount(6);
    auto& circle = Make<RadialLayoutGroup>(MakeRect(canvas, {0, 0, 320, 80}), {245, 5, 70, 70});
    circle.distance = 25, circle.maxAngle = 360, circle.startAngle = 90;
    for (int i = 0; i < 3; ++i) MakeImage(circle, {0, 0, 10, 10}, i ? Color::green : Color::red);
    // The same stored picture serves both pivots, as moving a pivot must not move what is drawn.
    for (const Vector2& pivot : {Vector2{0.5f, 0.5f}, {0, 1}}) {
        MovePivots(canvas, pivot);
        Frame::Run();
        ExpectPicture("Circles");
    }

    // A huge number of segments must still end in a picture, whereas zero and negative numbers
    // below draw nothing. The probes at 40 and 200 are the centres of the disc and the hexagon.
    disc.SetSegmentCount(INT32_MAX);
    Frame::Run();
    EXPECT_NE(ScreenPixel(40, 40), Color32());

    disc.SetSegmentCount(0);
    hexagon.SetSegmentCount(-1);
    Make<CircleRawImage>(canvas, {85, 5, 70, 0});
    Frame::Run();
    for (const int x : {40, 200}) EXPECT_EQ(ScreenPixel(x, 40), Color32()) << "at " << x;
}

TEST_F(GraphicTest, ClippedGraphicsShareTheirMaterial) {
    Canvas& canvas = MakeCanvas();
    auto& one = MakeImage(canvas, {0, 0, 9, 9});
    auto& other = MakeImage(canvas, {9, 0, 9, 9});
    for (UI::Image* image : {&one, &other}) image->sceneObject->AddComponent<UIClipModifier>();
    Material* const material = one.MaterialForDrawing();
    EXPECT_TRUE(material->IsKeywordEnabled("ENABLE_UI_CLIP"));
    // Both images get the same material object, and the keyword goes on a copy, so graphics
    // without a clip keep the plain default.
    EXPECT_EQ(other.MaterialForDrawing(), material);
    EXPECT_FALSE(UI::Graphic::DefaultMaterial()->IsKeywordEnabled("ENABLE_UI_CLIP"));

    const Ref<Material> own = New<Material>(*UI::Graphic::DefaultMaterial());
    one.SetMaterial(own.Get());
    // This frame lets the clipped copy come into use before its source changes. The copy has to
    // take over the new colour and keep its keyword.
    Frame::Run();
    own->SetColor(Color::red);
    Frame::Run();
    EXPECT_EQ(one.MaterialForDrawing()->GetColor(), Color::red);
    EXPECT_TRUE(one.MaterialForDrawing()->IsKeywordEnabled("ENABLE_UI_CLIP"));
}

TEST_F(GraphicTest, TheGuidesHoleClosesOnItsTarget) {
    UseScreen(160, 90);
    Canvas& canvas = MakeCanvas(RenderMode::ScreenSpaceCamera);
    canvas.worldCamera = &MakeCamera({0, 0, -10}, {0, 0, 0});
    MakeImage(canvas, {0, 0, 160, 90}, {0.6f, 0.7f, 0.8f, 1});
    auto& target = MakeImage(canvas, {100, 10, 40, 20}, Color::green);
    auto& shade = MakeImage(canvas, {0, 0, 160, 90}, {0, 0, 0, 0.8f});
    shade.SetMaterial(New<Material>(*Shader::Find("ui/GuideMask")).Get());
    auto& mask = *shade.sceneObject->AddComponent<Client::GuideMask>();
    // The effect starts before the camera and both rectangles are assigned, so the call itself
    // must do without them.
    mask.DoChangeEffect();
    mask.cam = canvas.worldCamera;
    mask.rootRect = Cast<RectTransform>(shade.transform);
    mask.uiRect = Cast<RectTransform>(target.transform);
    EXPECT_EQ(Client::GuideMask::Instance.Get(), &mask);
    for (int i = 0; i < 60; ++i) Frame::Run();
    for (const bool isShown : {false, true}) shade.sceneObject->SetActive(isShown); // while the hole closes
    for (int i = 0; i < 400; ++i) Frame::Run();
    ExpectPicture("GuideMask");

    static int errors;
    errors = 0;
    // Counts messages of every type, not just errors. The handler is global, so it is removed
    // again before the check.
    Debug::messageReceived = [](const std::string&, const std::string&, LogType) { ++errors; };
    mask.DoChangeEffect();
    DestroyNow(target.sceneObject); // while it waits
    for (int i = 0; i < 400; ++i) Frame::Run();
    Debug::messageReceived = nullptr;
    EXPECT_EQ(errors, 0);
}

TEST_F(GraphicTest, MeshesShowSprites) {
    UseScreen(100, 60);
    Camera& camera = MakeCamera({0, 0, -1}, {0, 0, 0});
    camera.orthographic = true;
    // Half the height of the view is 0.2 units, so 60 pixels show 0.4 units, or 150 pixels for
    // each unit, and the sprites stand 22.5 pixels to either side of the centre.
    camera.orthographicSize = 0.2f;
    for (const float x : {-0.15f, 0.15f}) {
        auto& sprite = *SceneObject::Make("Sprite")->AddComponent<Client::MeshSprite>();
        sprite.transform->SetPosition({x, 0, 0});
        sprite.SetSprite(MakeSprite());
        // The right one swaps its sprite for a part of 8 x 8 texels, so a mesh has to follow a
        // later sprite. At 50 texels for each unit this part is 0.16 units or 24 pixels wide.
        if (x > 0) sprite.SetSprite(Sprite::Create(MakeSprite()->texture.Get(), {4, 4, 8, 8}, {0.5, 0.5}, 50).Get());
    }
    Frame::Run();
    ExpectPicture("MeshSprites");
}

} // namespace
