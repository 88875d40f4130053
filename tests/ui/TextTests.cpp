/*
 * Checks how texts are placed, how they share generators, how typed input is cut and when texts
 * are rebuilt after their font changes. Most tests put a component beside a text or field on one
 * canvas and look at the outcome: a picture, the pixels, the kept string or a count of mesh
 * builds.
 */
#include "engine/graphics/pipeline/ScreenCapture.h"
#include "support/pictures/UiTest.h"
#include "ui/controls/TextInputLimitChar.h"
#include "ui/effects/TextEffects.h"
#include "ui/effects/TextPlacement.h"
#include "ui/text/FontTextureReBuild.h"
#include "ui/text/UIPooledText.h"

namespace Client {

using namespace Kestrom;

struct TextTest : UiTest {
    Canvas& canvas = MakeCanvas();

    template <class T = UI::Text> T& MakeText(const Rect& rect, const char* words) {
        T& text = Make<T>(canvas, rect);
        text.SetText(words);
        text.SetFontSize(20);
        return text;
    }
};

TEST_F(TextTest, LettersTakeTheirPlaces) {
    UseScreen(320, 100);
    MakeImage(canvas, {250, 5, 60, 90}, {0.2f, 0.2f, 0.3f, 1});
    UI::Text& poem = MakeText({250, 5, 60, 90}, "床前明月光\n疑是");
    poem.SetLineSpacing(1.2f);
    poem.sceneObject->AddComponent<VirticalText>()->orientation = 1;
    MakeText({10, 60, 230, 30}, "a b中").sceneObject->AddComponent<TextSpacing>()->_textSpacing = 15;
    MakeText<UIPooledText>({10, 10, 110, 30}, "pooled 池");
    // Both pivots are held against the same picture, so the placing of letters may not depend on
    // the pivot.
    for (const Vector2& pivot : {Vector2{0.5f, 0.5f}, {0, 1}}) {
        MovePivots(canvas, pivot);
        Frame::Run();
        ExpectPicture("Texts");
    }
}

// No height, no spacing and no radius: sizes that leave no room or can't be divided by.
TEST_F(TextTest, NothingIsDrawnWhereThereIsNoRoom) {
    MakeText({0, 0, 60, 0}, "ab").sceneObject->AddComponent<VirticalText>();
    MakeText({0, 0, 60, 60}, "ab").sceneObject->AddComponent<VirticalText>()->spacing = 0;
    MakeText({0, 0, 60, 60}, "ab").sceneObject->AddComponent<UICylinderText>()->radius = 0;
    Frame::Run();
    const Ref<Texture2D> picture = ScreenCapture::CaptureAsTexture();
    EXPECT_TRUE(std::ranges::all_of(picture->GetPixels(), [](const Color& pixel) { return pixel.r + pixel.g + pixel.b == 0; }));
}

TEST_F(TextTest, GeneratorsGoFromOneTextToTheNext) {
    auto& first = MakeText<UIPooledText>({0, 0, 60, 60}, "a b");
    Frame::Run();
    const TextGenerator* generator = &first.Generator();
    // The space counts, too.
    EXPECT_EQ(generator->characterCountVisible, 3);
    first.SetEnabled(false);
    // The disabled text has given its generator back, and the next one gets the same object,
    // emptied of the old letters.
    EXPECT_EQ(&MakeText<UIPooledText>({0, 0, 60, 60}, "c").Generator(), generator);
    EXPECT_EQ(generator->characterCountVisible, 0);
    first.SetEnabled(true);
    // The old one is still in use by the second text.
    EXPECT_NE(&first.Generator(), generator);
}

TEST_F(TextTest, TypedTextsHaveAWeight) {
    auto& field = Make<UI::InputField>(canvas, {0, 0, 60, 20});
    field.sceneObject->AddComponent<TextInputLimitChar>();
    // The plain limit lets through more than is kept: the cut by weight comes when editing ends.
    // Nine letters fit where six Chinese characters do.
    EXPECT_EQ(field.GetCharacterLimit(), 12);
    const std::pair<const char*, const char*> cases[] = {
        {"abcdefghij", "abcdefghi"},
        {"一二三四五六七", "一二三四五六"},
        {"一二三四五𠀀", "一二三四五"}, // which would be half of a character
        {"abc一二", "abc一二"},
    };
    for (const auto& [typed, kept] : cases) {
        field.SetText(typed);
        field.onEndEdit.Invoke(typed);
        EXPECT_EQ(field.GetText(), kept);
    }
}

TEST_F(TextTest, ListenersHearWhatAFieldKeeps) {
    static std::string heard;
    heard.clear();
    auto& field = *MakeImage(canvas, {0, 0, 60, 20}).sceneObject->AddComponent<UI::InputField>();
    const UI::InputField::SubmitEvent::Listener listener = [](std::string text) { heard += text + " "; };
    // One listener is added before the limiting component and one after it. Both must hear the cut
    // text, so the cut has to come before either of them.
    field.onEndEdit.AddListener(listener);
    field.sceneObject->AddComponent<TextInputLimitChar>();
    field.onEndEdit.AddListener(listener);
    Frame::Run();
    Tap({30, 10});
    Input::Type("abcdefghijkl");
    Frame::Run();
    for (const bool isDown : {true, false}) Input::Key(KeyCode::Return, isDown), Frame::Run();
    EXPECT_EQ(heard, "abcdefghi abcdefghi ");
}

// Counts its mesh builds instead of drawing.
struct CountedText : UI::Text {
    ENGINE_TYPE(CountedText, UI::Text)

public:
    int builds = 0;
    void FillMesh(UI::MeshBuilder&) override { ++builds; }
};
ENGINE_DESCRIBE(CountedText) {}

TEST_F(TextTest, TextsFollowTheirFontOnceItIsQuiet) {
    auto& refresh = FontTextureReBuild::Instance();
    const auto& text = MakeText<CountedText>({0, 0, 60, 60}, "a");
    // Returns all builds so far, not just those of this run.
    const auto run = [&](int frames) { // 50 a second
        for (int i = 0; i < frames; ++i) {
            refresh.Update();
            Frame::Run();
        }
        return text.builds;
    };
    EXPECT_EQ(run(1), 1);
    Font::textureRebuilt(text.GetFont());
    refresh.SetIsOpen(true), refresh.SetCanRefresh(true);
    EXPECT_EQ(run(60), 1) << "nobody had asked to note it";
    Font::textureRebuilt(text.GetFont());
    run(30);
    Font::textureRebuilt(text.GetFont());
    // 75 frames after the first change, but only 45 after the second: each change starts the wait
    // anew. Another 30 frames without a change are enough.
    EXPECT_EQ(run(45), 1);
    EXPECT_EQ(run(30), 2);
    // The instance is shared, so it is switched off again for later tests.
    refresh.SetIsOpen(false), refresh.SetCanRefresh(false);
}

} // namespace Client
