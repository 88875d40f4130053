#include "support/pictures/UiTest.h"

#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/MeshEffects.h"
#include "engine/ui/graphics/RectMask2D.h"

namespace Engine {

using UI::Image;
using UI::Mask;
using UI::RectMask2D;

struct CanvasTest : UiTest {};

TEST_F(CanvasTest, AScreenLooksAsItWasMade) {
    UseScreen(320, 240);
    Canvas& canvas = MakeCanvas();
    Image& panel = MakeImage(canvas, {10, 10, 300, 220}, {0.2f, 0.25f, 0.35f, 1});
    panel.sceneObject->AddComponent<UI::Shadow>()->SetEffectDistance({4, -4});
    MakeImage(panel, {20, 150, 60, 50}, Color::red).SetSprite(MakeSprite());
    Image& sliced = MakeImage(panel, {100, 150, 120, 50});
    sliced.SetSprite(MakeSprite());
    sliced.SetImageType(Image::Type::Sliced);
    Image& tiled = MakeImage(panel, {20, 80, 100, 50});
    tiled.SetSprite(MakeSprite());
    tiled.SetImageType(Image::Type::Tiled);
    for (int i = 0; i < 5; ++i) {
        Image& filled = MakeImage(panel, {20.0f + 50 * static_cast<float>(i), 20, 40, 40}, Color::yellow);
        filled.SetImageType(Image::Type::Filled);
        filled.SetFillMethod(static_cast<Image::FillMethod>(i));
        filled.SetFillAmount(0.7f);
    }
    // A turned child under a rectangular mask, and one under a round one.
    Image& window = MakeImage(panel, {140, 80, 50, 50}, {0, 0.4f, 0, 1});
    window.sceneObject->AddComponent<RectMask2D>();
    MakeImage(window, {-20, 10, 90, 20}, Color::white).transform->SetLocalEulerAngles({0, 0, 30});
    Image& round = MakeImage(panel, {210, 80, 50, 50});
    round.SetImageType(Image::Type::Filled);
    round.SetFillMethod(Image::FillMethod::Radial90);
    round.SetFillAmount(0.5f);
    round.sceneObject->AddComponent<Mask>()->SetShowMaskGraphic(false);
    MakeImage(round, {-10, 0, 100, 25}, Color::blue);
    Frame::Run();
    ExpectPicture("Canvas");
}

TEST_F(CanvasTest, ImagesAreDrawnAfterAllShadersWereLoadedAnew) {
    const Canvas& canvas = MakeCanvas();
    MakeImage(canvas, {0, 0, 64, 64}, Color::red);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{255, 0, 0, 255}));
    Objects::End(*UI::Graphic::DefaultMaterial()->GetShader());
    MakeImage(canvas, {0, 0, 64, 64}, Color::green);
    Frame::Run();
    EXPECT_EQ(ScreenPixel(9, 9), (Color32{0, 255, 0, 255}));
}

// Canvases and other things are sorted together: by order first, then by distance.
TEST_F(CanvasTest, ThingsLieBetweenCanvases) {
    Camera& camera = MakeCamera({0, 0, -10}, {});
    camera.orthographic = true;
    camera.orthographicSize = 32; // a unit is a pixel
    const auto makeCanvas = [&](int order, float z, const Rect& rect, const Color& color) -> Canvas& {
        Canvas& canvas = MakeCanvas(RenderMode::WorldSpace);
        canvas.sortingOrder = order;
        canvas.transform->SetPosition({0, 0, z});
        canvas.GetComponent<RectTransform>()->SetSizeDelta({64, 64});
        MakeImage(canvas, rect, color);
        return canvas;
    };
    Canvas& below = makeCanvas(101, 0, {0, 0, 64, 64}, Color::red);
    Canvas& above = makeCanvas(103, 6, {0, 32, 64, 32}, Color::blue);
    auto& sprite = *SceneObject::Make("Sprite")->AddComponent<SpriteRenderer>();
    sprite.sprite = MakeSprite();
    sprite.color = {0, 0, 0, 1};
    sprite.SetSharedMaterial(New<Material>(*Shader::Find("effects/Effect")).Get());
    sprite.sortingOrder = 102;
    sprite.transform->SetPosition({16, 0, 3});
    sprite.transform->SetLocalScale({200, 400, 1}); // the right half
    const auto expect = [](const Color32& left, const Color32& lowerRight, const Color32& upperRight) {
        Frame::Run();
        EXPECT_EQ(ScreenPixel(8, 8), left);
        EXPECT_EQ(ScreenPixel(56, 8), lowerRight);
        EXPECT_EQ(ScreenPixel(56, 56), upperRight);
    };
    const Color32 red = Color::red, blue = Color::blue, black = Color::black;
    expect(red, black, blue);
    below.sortingOrder = above.sortingOrder = sprite.sortingOrder = 0;
    expect(red, red, red); // the nearest lies on top
    below.transform->SetPosition({0, 0, 9});
    expect(red, black, black);
}

} // namespace Engine
