/*
 * Checks effects that change the mesh or the material of texts and images. The fixture's helpers
 * put a graphic on the canvas and return the effect added to it, so that a test can set it up in
 * one line. Some tests then run a frame and look at the screen; others pass a mesh straight to
 * ModifyMesh and compare its vertices, which needs no drawing.
 */
#include "engine/ui/graphics/Mask.h"
#include "engine/ui/text/Text.h"
#include "support/pictures/UiTest.h"
#include "ui/effects/MaterialEffects.h"
#include "ui/effects/ShapeEffects.h"
#include "ui/effects/TextEffects.h"

using namespace Kestrom;

namespace {

struct EffectTest : UiTest {
    Canvas& canvas = MakeCanvas();

    template <class T> T& AddText(const Rect& rect, const char* words, TextAnchor anchor = TextAnchor::UpperCenter) {
        auto& text = Make<UI::Text>(canvas, rect);
        text.SetText(words);
        text.SetFontSize(24);
        text.SetAlignment(anchor);
        return *text.sceneObject->template AddComponent<T>();
    }
    template <class T> T& AddImage(const Rect& rect) {
        UI::Image& image = MakeImage(canvas, rect);
        image.SetSprite(MakeSprite());
        return *image.sceneObject->AddComponent<T>();
    }
};

TEST_F(EffectTest, LettersAndPicturesTakeOnOtherShapes) {
    // The rects don't overlap, so each effect can be told apart in the one picture.
    UseScreen(320, 240);
    auto& gradient = AddText<UIGradient>({10, 200, 100, 30}, "Gold 金");
    gradient.SetColor1(Color::yellow);
    gradient.SetColor2(Color::red);
    AddText<UIDepthEffect>({110, 200, 100, 30}, "Depth").effectColor = {0, 0.4f, 0.8f, 1};
    AddText<UIOuterBevel>({210, 200, 100, 30}, "Bevel").highlightColor = {0.3f, 0.6f, 1, 1};
    AddText<UICurvedText>({10, 140, 140, 40}, "Over the hills").strength = 20;
    AddText<UICylinderText>({160, 150, 150, 30}, "Round and round").radius = 60;
    AddText<UITextExpand>({10, 100, 300, 30}, "Wide", TextAnchor::UpperLeft).skips = {-1};
    AddText<UILetterSpacing>({10, 70, 300, 30}, "<b>So</b> far", TextAnchor::UpperRight).SetSpacing(0.5f);
    AddImage<UISkew>({20, 10, 40, 40}).upperRightOffset = {10, 10};
    AddImage<UIImageMirror>({90, 10, 80, 40});
    AddImage<UIImageMirror>({190, 10, 60, 50}).mirrorMode = UIImageMirror::MirrorModeType::Quad;
    AddImage<UIFlippable>({270, 10, 40, 40}).horizontal = true;
    Frame::Run();
    ExpectPicture("Effects");
}

TEST_F(EffectTest, GreyPicturesStillCutWhatIsInThem) {
    // The inner picture spans 10 to 30 and the mask ends at 20. So 5 shows the grey mask alone, 15
    // the inner green, left as it was by a scale of 0, and 25 must be cut off.
    UI::Image &picture = MakeImage(canvas, {0, 0, 20, 20}, Color::red), &inner = MakeImage(picture, {10, 0, 20, 20}, Color::green);
    picture.sceneObject->AddComponent<UI::Mask>();
    picture.sceneObject->AddComponent<UIGrayscale>()->SetGrayScale(255);
    inner.sceneObject->AddComponent<UIGrayscale>()->SetGrayScale(0);
    Frame::Run();
    const Color32 grey = ScreenPixel(5, 10);
    EXPECT_TRUE(grey.r == grey.g && grey.r > 0);
    EXPECT_EQ(ScreenPixel(15, 10), Color32(Color::green));
    EXPECT_NE(ScreenPixel(25, 10), Color32(Color::green));
}

TEST_F(EffectTest, ACylinderHasTheMiddleOfTheTextInFront) {
    auto& cylinder = AddText<UICylinderText>({0, 0, 100, 30}, "");
    cylinder.radius = 50;
    for (const float pivot : {0.5f, 0.0f}) {
        cylinder.GetRectTransform()->SetPivot({pivot, pivot});
        const Rect rect = cylinder.GetRectTransform()->GetRect();
        UI::MeshBuilder mesh;
        // The text is empty, so a quad from the rect's corner to its centre stands in for letters.
        // Its left edge is 50 from the middle, which on a radius of 50 is an angle of 1 radian,
        // hence sin(1). The middle comes to the front at z -50, wherever the pivot puts the rect.
        mesh.AddQuad(rect.GetMin(), rect.GetCenter(), {}, {}, Color::white);
        cylinder.ModifyMesh(mesh);
        const Vector3 left = mesh.Get(0).position, middle = mesh.Get(2).position;
        EXPECT_NEAR(middle.x - left.x, 50 * std::sin(1), 1e-4f);
        EXPECT_NEAR(middle.x, rect.GetCenter().x, 1e-4f);
        EXPECT_NEAR(middle.z, -50, 1e-4f);
    }
}

TEST_F(EffectTest, LettersKeepTheirMiddleWhenTheTextIsCut) {
    auto& spacing = AddText<UILetterSpacing>({0, 0, 100, 30}, "ab\ncdef"); // there is room for one line
    spacing.SetSpacing(0.5f);
    UI::MeshBuilder mesh;
    spacing.GetGraphic()->FillMesh(mesh);
    const float a = mesh.Get(0).position.x, b = mesh.Get(4).position.x;
    spacing.ModifyMesh(mesh);
    // Half of the font size 24 is a gap of 12, shared as 6 to each side of "ab". The longer second
    // line has no room and must not count. The second letter starts at vertex 4 before the effect,
    // with four to a letter, and at 6 after it, as two triangles.
    EXPECT_FLOAT_EQ(mesh.Get(0).position.x, a - 6);
    EXPECT_FLOAT_EQ(mesh.Get(6).position.x, b + 6);
}

TEST_F(EffectTest, EdgesAreCarvedIntoLettersAndNotIntoTheirDepth) {
    auto& carved = AddText<UIInnerBevel>({0, 0, 100, 30}, "a");
    for (StreamEffect* effect : {static_cast<StreamEffect*>(carved.sceneObject->AddComponent<UIDepthEffect>()),
                                 static_cast<StreamEffect*>(carved.sceneObject->AddComponent<UIOuterBevel>())}) {
        UI::MeshBuilder mesh;
        carved.GetGraphic()->FillMesh(mesh);
        carved.ModifyMesh(mesh);
        effect->ModifyMesh(mesh);
        // The effect puts its copies before the letter, so the first vertex belongs to the depth
        // and has an empty uv1, while the last is the letter's own and keeps what the inner bevel
        // wrote. The bevel therefore has to run first.
        EXPECT_EQ(mesh.Get(0).uv1, Vector4());
        EXPECT_EQ(mesh.Get(mesh.GetVertexCount() - 1).uv1, Vector4(1, 1, 0, 0));
    }
}

// Nothing is compared: the frame just has to get through. Widths, heights and a radius of 0 would
// be divisors, and the texts have no letters, an empty line or only a space.
TEST_F(EffectTest, FlatBoxesAndEmptyTextsDoNoHarm) {
    AddText<UITextExpand>({0, 0, 50, 20}, "");
    AddText<UILetterSpacing>({0, 0, 0, 0}, "a\n\nb").SetSpacing(1);
    AddText<UICurvedText>({0, 0, 0, 0}, " ");
    AddText<UICylinderText>({0, 0, 9, 9}, "a").radius = 0;
    AddImage<UISkew>({0, 0, 0, 0}).upperLeftOffset = {1, 1};
    AddImage<UIGradient>({0, 0, 0, 9}).gradientMode = UIGradient::GradientModeEnum::GlobalFullRect;
    AddImage<UIDepthEffect>({0, 0, 0, 0}).depthPerspectiveStrength = {1, 1};
    Frame::Run();
}

} // namespace
