/*
 * Checks round images, a radial layout, clipping, text placement, pooled generators, input limits
 * and font refreshes. Looks are compared as one picture, and sizes that leave no room must give a
 * black screen. The rest is read from the objects: pointers show what is shared, strings show what
 * a field keeps, and a counting text shows when it was rebuilt.
 */
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "support/pictures/UiTest.h"
#include "ui/effects/TextEffects.h"
#include "ui/effects/TextPlacement.h"
#include "ui/effects/UIClipModifier.h"
#include "ui/widgets/CircleImage.h"
#include "ui/widgets/FontTextureReBuild.h"
#include "ui/widgets/RadialLayoutGroup.h"
#include "ui/widgets/TextInputLimitChar.h"
#include "ui/widgets/UIPooledText.h"

namespace Client {

using namespace Kestrom;

struct TextWidgetTest : UiTest {
    Canvas& canvas = MakeCanvas();

    template <class T = UI::Text> T& MakeText(const Rect& rect, const char* words) {
        T& text = Make<T>(canvas, rect);
        text.SetText(words);
        text.SetFontSize(20);
        return text;
    }
};

TEST_F(TextWidgetTest, TheyLookAsTheyShould) {
    UseScreen(320, 200);
    auto& disc = Make<CircleImage>(canvas, {10, 120, 70, 70});
    disc.SetSprite(MakeSprite());
    // A quarter of the disc, and without a sprite.
    Make<CircleImage>(canvas, {90, 120, 70, 70}).fillPercent = 25;
    auto& hexagon = Make<CircleRawImage>(canvas, {170, 120, 70, 70});
    hexagon.SetTexture(MakeSprite()->texture.Get());
    // Few enough segments to make the corners visible.
    hexagon.SetSegmentCount(6);

    MakeImage(canvas, {250, 10, 60, 90}, {0.2f, 0.2f, 0.3f, 1});
    UI::Text& poem = MakeText({250, 10, 60, 90}, "床前明月光\n疑是");
    poem.SetLineSpacing(1.2f);
    poem.sceneObject->AddComponent<VirtualText>()->orientation = 1;
    MakeText({10, 80, 230, 30}, "a b中").sceneObject->AddComponent<TextSpacing>()->_textSpacing = 15;
    MakeText<UIPooledText>({130, 80, 110, 30}, "pooled 池");

    auto& circle = Make<RadialLayoutGroup>(canvas, {10, 10, 60, 60});
    // With a distance of 25 and dots of 10, the outer edge is at 30, half of the group's width, so
    // the ring just fits in.
    circle.distance = 25, circle.maxAngle = 360, circle.startAngle = 90;
    // Only the first dot is red, so the picture shows where the circle starts and which way it
    // goes round.
    for (int i = 0; i < 3; ++i) MakeImage(circle, {0, 0, 10, 10}, i ? Color::green : Color::red);
    Frame::Run();
    ExpectPicture("TextWidgets");
}

TEST_F(TextWidgetTest, NothingIsDrawnWhereThereIsNoRoom) {
    MakeText({0, 0, 60, 0}, "ab").sceneObject->AddComponent<VirtualText>();
    MakeText({0, 0, 60, 60}, "ab").sceneObject->AddComponent<VirtualText>()->spacing = 0;
    MakeText({0, 0, 60, 60}, "ab").sceneObject->AddComponent<UICylinderText>()->radius = 0;
    // A circle can't be built from zero or fewer segments, nor in a rect without height. Each must
    // come out empty rather than fail.
    Make<CircleImage>(canvas, {0, 0, 60, 60}).SetSegmentCount(0);
    Make<CircleRawImage>(canvas, {0, 0, 60, 60}).SetSegmentCount(-1);
    Make<CircleRawImage>(canvas, {0, 0, 60, 0});
    Frame::Run();
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
    // Alpha is left out: black in all three colours is enough for nothing drawn.
    EXPECT_TRUE(std::ranges::all_of(picture->GetPixels(), [](const Color& pixel) { return pixel.r + pixel.g + pixel.b == 0; }));
}

TEST_F(TextWidgetTest, GeneratorsGoFromOneTextToTheNext) {
    auto& first = MakeText<UIPooledText>({0, 0, 60, 60}, "a b");
    Frame::Run();
    const TextGenerator* generator = &first.Generator();
    EXPECT_EQ(generator->characterCountVisible, 3);
    // Disabling frees the generator for the next text, which must find it without the old three
    // characters. When the first text returns, it has to take another one, as its former one is in
    // use.
    first.SetEnabled(false);
    EXPECT_EQ(&MakeText<UIPooledText>({0, 0, 60, 60}, "c").Generator(), generator);
    EXPECT_EQ(generator->characterCountVisible, 0);
    first.SetEnabled(true);
    EXPECT_NE(&first.Generator(), generator);
}

TEST_F(TextWidgetTest, ClippedGraphicsShareTheirMaterial) {
    auto& one = MakeImage(canvas, {0, 0, 9, 9});
    auto& other = MakeImage(canvas, {9, 0, 9, 9});
    // Each image has a modifier of its own, yet both must come to one material.
    for (UI::Image* image : {&one, &other}) image->sceneObject->AddComponent<UIClipModifier>();
    Material* const material = one.MaterialForDrawing();
    EXPECT_TRUE(material->IsKeywordEnabled("ENABLE_UI_CLIP"));
    EXPECT_EQ(other.MaterialForDrawing(), material);
    // The keyword belongs on a separate material. Set on the default one, it would clip every
    // graphic that uses it.
    EXPECT_FALSE(UI::Graphic::DefaultMaterial()->IsKeywordEnabled("ENABLE_UI_CLIP"));
}

TEST_F(TextWidgetTest, TypedTextsHaveAWeight) {
    auto& field = Make<UI::InputField>(canvas, {0, 0, 60, 20});
    field.sceneObject->AddComponent<TextInputLimitChar>();
    EXPECT_EQ(field.GetCharacterLimit(), 12);
    const std::pair<const char*, const char*> cases[] = {
        {"abcdefghij", "abcdefghi"},
        {"一二三四五六七", "一二三四五六"},
        {"一二三四五𠀀", "一二三四五"}, // which would be half of a character
        {"abc一二", "abc一二"},
    };
    for (const auto& [typed, kept] : cases) {
        field.SetText(typed);
        // Nobody is editing the field, so the end of editing is called by hand to bring about the
        // cut.
        field.onEndEdit.Invoke(typed);
        EXPECT_EQ(field.GetText(), kept);
    }
}

// Stands in for a drawn text, so that rebuilds can be counted.
struct CountedText : UI::Text {
    ENGINE_TYPE(CountedText, UI::Text)

public:
    int builds = 0;
    void FillMesh(UI::MeshBuilder&) override { ++builds; }
};
ENGINE_DESCRIBE(CountedText) {}

TEST_F(TextWidgetTest, TextsFollowTheirFontOnceItIsQuiet) {
    auto& refresh = FontTextureReBuild::Instance();
    const auto& text = MakeText<CountedText>({0, 0, 60, 60}, "a");
    // The refresher is updated by hand before each frame. The result is the total since the text
    // was made.
    const auto run = [&](int frames) { // 50 a second
        for (int i = 0; i < frames; ++i) {
            refresh.Update();
            Frame::Run();
        }
        return text.builds;
    };
    EXPECT_EQ(run(1), 1);
    // Comes before the refresher is opened, so 60 quiet frames later there is still only the first
    // build.
    Font::textureRebuilt(text.GetFont());
    refresh.SetIsOpen(true), refresh.SetCanRefresh(true);
    EXPECT_EQ(run(60), 1) << "nobody had asked to note it";
    Font::textureRebuilt(text.GetFont());
    run(30);
    // Comes while the first change is still waiting, and starts the wait anew: 45 frames (0.9
    // seconds) on there is no new build, but after 75 (1.5 seconds) there is.
    Font::textureRebuilt(text.GetFont());
    EXPECT_EQ(run(45), 1);
    EXPECT_EQ(run(30), 2);
    refresh.SetIsOpen(false), refresh.SetCanRefresh(false);
}

} // namespace Client
