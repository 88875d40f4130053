/*
 * Checks chat texts at three levels: the markup parser, the widget that draws emoji, links and
 * flashing names, and the paragraphs that cut text into pieces and let them flow in rows. Markup
 * is compared as a string of marks, one for each glyph. The widget is judged by pictures, pixels,
 * taps and line breaks, using an atlas of plain cells. Paragraphs are judged by the texts and
 * rectangles of their children, which RichTextPool hands back for reuse when a group is cleared.
 * The emoji table and the pools are shared between tests, so the fixtures fill the one and clear
 * the other.
 */
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/layout/SizeFitters.h"
#include "support/pictures/UiTest.h"
#include "ui/chat/EmojiText.h"
#include "ui/chat/EmojiTextShadow.h"
#include "ui/chat/RichTextGroup.h"

using namespace EmojiTextSpace;
using namespace Kestrom;

namespace {

struct ChatTest : UiTest {
    ChatTest() {
        // Filled anew before each test, as one of them replaces it. The table mixes both kinds of
        // line end and has an empty line, and the first line is a heading.
        EmojiText::BuildEmojiLookUp("number\tname\tcells\tx\ty\twidth\theight\tkind\r\n"
                                    "1\tsmile\t1\t0\t0\t0.25\t0.25\t1\r\n"
                                    "2\tbig\t1\t0\t0.5\t0.5\t0.5\t2\n"
                                    "\n"
                                    "3\trow\t3\t0.5\t0.25\t0.25\t0.25\t4\n"
                                    "4\tnone\t0\t0\t0\t0.25\t0.25\t4\n");
    }
};

// Text, and one mark for each glyph: b5 = button 5, l0 = underlined, f = flashes, i = indented, e = emoji, - = nothing.
std::string Read(const std::string& content, float scale = 1, int indent = 0) {
    EmojiMarkup markup;
    // The scale applies to normal emoji; big and long ones keep 1.
    markup.Read(content, {.fontSize = 20, .normalScale = scale, .bigScale = 1, .longScale = 1, .indent = indent, .hasTags = true});
    std::string result = markup.text + " ";
    for (const MarkedGlyph& glyph : markup.glyphs) {
        // Remembered so that a glyph which added nothing to the result can be given its "-".
        const size_t length = result.size();
        if (glyph.emoji >= 0) result += 'e';
        if (glyph.layers & MarkedGlyph::Button) result += 'b' + std::to_string(glyph.button);
        if (glyph.layers & MarkedGlyph::Line) result += 'l' + std::to_string(glyph.line);
        if (glyph.layers & MarkedGlyph::Flash) result += 'f';
        if (glyph.layers & MarkedGlyph::Blank) result += 'i';
        if (result.size() == length) result += '-';
    }
    return result;
}

TEST_F(ChatTest, MarkupMarksItsGlyphs) {
    // 大 holds the cell of an emoji. Text without any markup has no glyph list, so nothing follows
    // the space. Tags and white space are no glyphs, but a tag without its partner counts as
    // letters: "<b>" gives "---". Of the crossing <b> and <i>, one pair counts as tags and the
    // other as letters, 3 + 1 + 4 = 8 with the x. A button without a number is -1, and "l0l0l1el1"
    // shows an emoji inside a line going without underline.
    const std::tuple<std::string, std::string> cases[] = {
        {"a b", "a\u00A0b "},
        {"[smile]", "大 e"},
        {"[!smile][nosuch][]a[b", "[smile][nosuch][]a[b "},
        {"a<b[smile]c>d]", "a<b大c>d] ---e----"},
        {"</line><line>x", "x "},
        {"<button><7>OK</button>!", "OK! b7b7-"},
        {"<button>OK</button><3>", "OK<3> b-1b-1---"},
        {"<button><-3><b>x</b>\t\n</button>", "<b>x</b>\t\n b-3"},
        {"<line>ab</line><line>c[smile]d</line>", "abc大d l0l0l1el1"},
        {"<flash><color=#ff0000>x</color></flash>", "<color=#ff0000>x</color> f"},
        {"<b><flash>x</flash>", "<b>x ---f"},
        {"<b><i>x</b></i><flash>y", "<b><i>x</b></i>y --------f"},
        {"[row]", "大大大 eee"},
        {"[none]", "大 e"},
    };
    for (const auto& [content, expected] : cases) EXPECT_EQ(Read(content), expected) << content;
    // 20 * 1.5 = 30, written as a size tag around the normal emoji. The big one needs no tag, and
    // the tags get no marks.
    EXPECT_EQ(Read("[smile][big]", 1.5f), "<size=30>大</size>大 ee");
    // An indent of 2 puts two 井 in front, marked as blank.
    EXPECT_EQ(Read("a[smile]", 1, 2), "井井a大 ii-e");

    // A column missing, a cell count that is no number, and a name that is there already. The
    // leading line break in the table takes the place of the heading.
    for (const char* line : {"1\tx\t1\t0\t0\t0.25\t0.25", "1\tx\tone\t0\t0\t0.25\t0.25\t1", "1\tb\t1\t0\t0\t1\t1\t1"}) {
        EXPECT_ANY_THROW(EmojiMarkup::BuildTable("\n1\tb\t1\t0\t0\t1\t1\t1\n" + std::string(line))) << line;
        // The rows before the bad one are kept, so [b] is an emoji. [smile] was in the table that
        // has been replaced, so it is seven plain letters now.
        EXPECT_EQ(Read("[b][smile]"), "大[smile] e-------") << "what came before the bad line counts";
    }
}

struct ChatLine : ChatTest {
    Canvas& canvas = MakeCanvas();
    const Ref<Material> material = New<Material>(*Shader::Find("ui/EmojiText"));

    // 4 x 4 plain cells of 16 pixels.
    ChatLine() {
        const Ref<Texture2D> atlas = New<Texture2D>(64, 64, TextureFormat::RGBA32, false);
        std::vector<Color> pixels;
        // The column sets red and the row green, so a wrong cell shows as a wrong colour: column
        // 3, row 2 is red 0.25 + 3/4 = 1 and green 2/4 = 0.5.
        for (int y = 0; y < 64; ++y)
            for (int x = 0; x < 64; ++x)
                pixels.push_back({0.25f + static_cast<float>(x / 16) / 4, static_cast<float>(y / 16) / 4, 0.5f, 1});
        atlas->SetPixels(pixels);
        atlas->Apply();
        material->SetTexture("_EmojiTex", atlas.Get());
    }
    EmojiText& MakeLine(const std::string& words, float width = 180) {
        auto& holder = MakeRect(canvas, {10, 10, width, 20});
        // With the pivot in the lower left corner, (10, 10) is that corner, and it stays there
        // however the text changes its size. The taps below reckon from it.
        holder.SetPivot({0, 0});
        holder.SetAnchoredPosition({10, 10});
        // Inactive until font size, material and words are set, so that the text wakes with them
        // in place.
        holder.sceneObject->SetActive(false);
        auto& text = *holder.sceneObject->AddComponent<EmojiText>();
        text.SetFontSize(20);
        text.SetMaterial(material.Get());
        text.SetText(words);
        holder.sceneObject->SetActive(true);
        return text;
    }
};

TEST_F(ChatLine, EmojiLinksAndNamesAreDrawn) {
    UseScreen(220, 180);
    EmojiText& text = MakeLine(
        "<flash><color=#66ccff>Ann</color></flash>: [smile]<line><color=#ffcc00><button><1>[长长长长长长长长剑]</button></color></line> "
        "给[row]你[big]看一看");
    text.SetIconScale(1.5f);
    text.sceneObject->AddComponent<EmojiTextShadow>()->SetEffectColor({0.5f, 0, 0, 1});
    // The flash follows real time with a period of a second. Frames run until a second has just
    // begun, so that the picture is the same each time.
    do Frame::Run();
    while (std::fmod(Time::Real(), 1) > 0.03); // it is at its brightest
    ExpectPicture("Chat");

    // The greatest blue value in rows 60 to 79 between two columns. A maximum does not depend on
    // the exact shapes of the letters.
    const auto brightest = [](int left, int right) {
        int value = 0;
        for (int y = 60; y < 80; ++y)
            for (int x = left; x < right; ++x) value = std::max<int>(value, ScreenPixel(x, y).b);
        return value;
    };
    const int name = brightest(10, 45), letters = brightest(80, 200);
    for (int i = 0; i < 25; ++i) Frame::Run(); // half a second
    EXPECT_LT(brightest(10, 45), name / 2) << "it flashes";
    EXPECT_EQ(brightest(80, 200), letters);
}

TEST_F(ChatLine, BothHalvesOfAWrappedLinkOpenIt) {
    static std::string heard;
    heard.clear();
    UseScreen(220, 180);
    UI::Image& behind = MakeImage(canvas, {0, 0, 220, 180});
    // The rows hold ten letters of 20 pixels. The first has 见 and nine letters of the link; the
    // second has the link's last three, then 间, 二 and the emoji.
    EmojiText& text = MakeLine("见<button><1>一二三四五六七八九十十十</button>间<button><1>二</button><button><4>[smile]</button>", 200);
    // A second listener for the same number replaces the first, so this one must not run.
    text.AddClickListener(
        +[](float, float) { FAIL() << "there is another one now"; }, 1);
    text.AddClickListener(
        +[](float x, float y) { heard += Format("1 at {0} {1:0};", x, y); }, 1);
    // The emoji lies between x = 110 and 130 in the lower row, where none of the taps go. This
    // listener must stay silent.
    text.AddClickListener(
        +[](float, float) { throw std::runtime_error("no such thing"); }, 4);
    Frame::Run();
    EXPECT_EQ(text.GetRectSize().x, 200) << "10 of 13 letters";
    // With two rows, three quarters and one quarter of the height are their middles.
    const float upper = 10 + text.GetRectSize().y * 0.75f, lower = 10 + text.GetRectSize().y * 0.25f;
    // Letters start at x = 10. In the upper row, 20 is 见 and 100 is inside the link. In the lower
    // one, 20 is the link, 80 is 间 and 100 is 二. The last place is above the text. That makes
    // three hits.
    for (const Vector2& place : {Vector2{20, upper}, {100, upper}, {20, lower}, {80, lower}, {100, lower}, {100, 170}}) Tap(place);
    EXPECT_EQ(heard, Format("1 at 100 {0:0};1 at 20 {1:0};1 at 100 {1:0};", upper, lower));

    const auto hits = [&](const Vector2& place) { return text.Raycast(place, nullptr); };
    EXPECT_TRUE(hits({100, upper}) && !hits({20, upper}) && !hits({80, lower})) << "elsewhere touches go on to what lies behind";
    EXPECT_TRUE(behind.Raycast({20, upper}, nullptr));
    text.SetButtonScale({1, 3});
    EXPECT_TRUE(hits({120, lower + 20}));
    text.Clear();
    Frame::Run();
    EXPECT_FALSE(hits({100, upper}));
    EXPECT_EQ(ScreenPixel(100, static_cast<int>(upper)), Color32(255, 255, 255, 255)) << "nothing is left of it";
}

TEST_F(ChatLine, WordsOfTwoLanguagesShareTheirRows) {
    EmojiText& text = MakeLine("");
    text.SetText("小李: 大家好 hello my friends how are you today");
    EXPECT_EQ(text.GetRectSize().x, 200);
    Frame::Run();
    const TextGenerator& made = text.Generator();
    ASSERT_EQ(made.lines.size(), 3u);
    // Counted from 0, "my" ends at 15, the space is 16 and "friends" begins at 17. English words
    // thus go on in the row the Chinese ones began, and the break falls between words.
    EXPECT_EQ(made.lines[1].startCharIdx, 17) << "behind \"my\"";
}

TEST_F(ChatLine, EmojiTellTheirGlyphs) {
    EXPECT_EQ(MakeLine("plain").GetEmojiIndex(), std::vector<int>());
    // Tags are not counted: a is 0, the smile 1, b 2, and the long emoji takes 3 to 5, one index
    // for each cell.
    EXPECT_EQ(MakeLine("a[smile]<b>b</b>[row]").GetEmojiIndex(), (std::vector{1, 3, 4, 5}));
}

TEST_F(ChatLine, TextsAreAsLargeAsWhatTheyShow) {
    UseScreen(640, 360);
    EmojiText& text = MakeLine("i");
    const float line = text.GetRectSize().y;
    // The letter is narrower, but the width is no less than the font size of 20.
    EXPECT_EQ(text.GetRectSize().x, 20);
    text.SetPadding({6, 4});
    EXPECT_EQ(text.GetRectSize(), Vector2(26, line + 4));
    text.SetPadding({});
    // Ten letters and three cells need 260, more than the 200 available, so there are two lines.
    text.SetText("一二三四五六七八九十[row]"); // which takes three cells
    EXPECT_EQ(text.GetRectSize(), Vector2(200, 2 * line));
    text.SetText("一二三四五六七八九[row]");
    Frame::Run();
    EXPECT_EQ(text.Generator().lines.size(), 2u);
    // Nine letters leave room for one cell, too little for an emoji of three. The letters are 0 to
    // 8 and the next line starts at 10, so one character stands between them.
    EXPECT_EQ(text.Generator().lines[1].startCharIdx, 10) << "long ones stay whole";

    text.SetText("The sword [big] of the old king, with <line>all</line> of his letters");
    // 640 / 444 and 360 / 250 are both near 1.44, a scale at which rounding shows. The generator
    // measures in screen pixels, hence the division by the scale factor below.
    canvas.sceneObject->AddComponent<UI::CanvasScaler>()->referenceResolution = {444, 250};
    Frame::Run();
    const auto height = static_cast<float>(text.Generator().lines.size()) * text.Generator().lines[0].height / canvas.GetScaleFactor();
    EXPECT_NEAR(text.GetRectSize().y, height, 0.01f) << "also at another scale";

    text.GetComponent<RectTransform>()->SetSize({200, 1}); // one line remains
    text.sceneObject->AddComponent<UI::LayoutElement>();
    Frame::Run();
    EXPECT_EQ(text.Generator().lines.size(), 1u);
}

// Paragraphs.

struct ParagraphTest : UiTest {
    Canvas& canvas = MakeCanvas();
    const Ref<SceneObject> look = New<SceneObject>("Look");

    // The look lies outside the canvas and is a pattern for the pieces. The groups refer to it, so
    // a change to it shows in pieces handed out later.
    ParagraphTest() {
        auto& text = *look->AddComponent<UI::Text>();
        text.SetFontSize(16);
        text.SetColor({1, 0.9f, 0.7f, 1});
    }
    // The pools are static and would carry pieces over into the next test.
    ~ParagraphTest() override { RichTextPool::ClearAll(); }

    // The group sits on the same object as its layout. The word template before AddComponent is
    // needed because the type of layout depends on a template parameter.
    template <class Group = RichTextGroup, class Layout = FlowLayoutGroup> Group& MakeParagraph(const Rect& rect) {
        auto& layout = Make<Layout>(canvas, rect);
        auto& group = *layout.sceneObject->template AddComponent<Group>();
        group.textPrefab = look->GetComponent<UI::Text>();
        return group;
    }
    static std::vector<std::string> TextsOf(const Component& group) {
        std::vector<std::string> texts;
        for (const Ref<SceneObject>& piece : group.transform->Children()) {
            const auto* text = piece->GetComponent<UI::Text>();
            // Pieces without a text, such as line ends, are told by their name.
            texts.push_back(text ? text->GetText() : piece->name);
        }
        return texts;
    }
};

TEST_F(ParagraphTest, RowsAreFullAtEveryScale) {
    UseScreen(504, 288);
    canvas.sceneObject->AddComponent<UI::CanvasScaler>()->referenceResolution = {350, 200}; // 1.44
    // Lets the scaler set its factor before any text is measured.
    Frame::Run();
    auto& group = MakeParagraph({5, 5, 340, 190});
    group.AddText("The old king left <color=#66ccff>a sword of moonlit steel, ");
    for (int i = 0; i < 2; ++i) {
        auto& icon = MakeImage(group, {0, 0, 18, 18}, Color::green);
        icon.sceneObject->AddComponent<UI::LayoutElement>()->SetPreferredWidth(18);
        icon.GetComponent<UI::LayoutElement>()->SetPreferredHeight(18);
        group.AddObject(*icon.sceneObject);
        group.AddText(" which nobody has ever found, although <b>many knights of the realm went out</b> to look for it in the hills.");
    }
    group.AddText("\n古老的国王留下了一把月光之剑，从来没有人找到它。\n\nEnd");
    Frame::Run();
    ExpectPicture("Paragraph");
}

TEST_F(ParagraphTest, ANewWindowGivesItsRowsTheirLengthFirst) {
    for (const int hidden : {0, 1, 2}) { // never, from the start, once it is made
        canvas.sceneObject->SetActive(hidden != 1);
        auto& column = Make<UI::VerticalLayoutGroup>(canvas, {0, 0, 160, 100});
        // The paragraph starts 32 wide, room for two letters, while the column makes it 160. That
        // "一二三四" stays in one piece shows that the layout has run before the text is cut. The next
        // five letters still fit: 64 + 80 = 144.
        auto& group = MakeParagraph({0, 0, 32, 100});
        group.transform->SetParent(column.transform, false);
        canvas.sceneObject->SetActive(!hidden);
        group.AddText("一二三四");
        canvas.sceneObject->SetActive(true);
        group.AddText("五六七八九\n十");
        EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"一二三四", "五六七八九", "RichTextNewLine", "十"})) << hidden;
    }
}

TEST_F(ParagraphTest, TextIsCutIntoRuns) {
    auto& group = MakeParagraph({0, 0, 160, 100}); // ten letters
    group.AddText("");
    EXPECT_EQ(TextsOf(group).size(), 0u);
    group.AddText("一二三四五六七八九十一二三四五六七八九十一二三四五");
    // A run stays below the row's width and does not reach it. Ten letters would be exactly 160,
    // so nine go into a row: 25 letters become 9, 9 and 7.
    EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"一二三四五六七八九", "十一二三四五六七八", "九十一二三四五"}));
    group.Clear();
    group.AddText("一<color=red>二三四五六七八九十一</color>二\n三<四");
    // Where a cut falls inside tags, they are closed at the end of the piece and opened again in
    // the next. A lone "<" is an ordinary letter.
    EXPECT_EQ(TextsOf(group),
              (std::vector<std::string>{"一<color=red>二三四五六七八九</color>", "<color=red>十一</color>二", "RichTextNewLine", "三<四"}));
    group.Clear();
    group.AddText("<color=red>一<size=32>二三四五</size>六</color>七"); // 16 wide, four 32, two 16
    EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"<color=red>一<size=32>二三四五</size></color>", "<color=red>六</color>七"}));
    group.Clear();
    group.AddText("<b><i>一二三四五六七八九十</i></b>");
    EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"<b><i>一二三四五六七八九</i></b>", "<b><i>十</i></b>"}));
    group.Clear();
    group.AddText("一<三>二 < <b>三四五六七八九十</b>一</i>"); // one pair of tags
    EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"一<三>二 < <b>三四五六</b>", "<b>七八九十</b>一</i>"}));
    group.Clear();
    const Ref<SceneObject> emoji = New<SceneObject>("Emoji");
    // With an EmojiText as pattern, <line> is a tag and is carried across the cut like the others.
    group.textPrefab = emoji->AddComponent<EmojiText>(); // has tags of its own
    group.textPrefab->SetFontSize(16);
    group.AddText("<line>一二三四五六七八九十</line>");
    EXPECT_EQ(TextsOf(group), (std::vector<std::string>{"<line>一二三四五六七八九</line>", "<line>十</line>"}));
    group.textPrefab = look->GetComponent<UI::Text>();
    group.Clear();
    group.AddText("一<color=red>二三四五六七八九十一</color>二\n三<四");
    group.GetComponent<FlowLayoutGroup>()->spacing = {4, 10};
    Frame::Run();
    const auto topOf = [&](int piece) { return group.transform->GetChild(piece)->GetPosition().y; };
    // Child 2 is the line end. The step from row two to row three equals the one from row one to
    // row two, so it shares the row it closes.
    EXPECT_EQ(topOf(1) - topOf(3), topOf(0) - topOf(1)) << "a line end takes no row of its own";
}

TEST_F(ParagraphTest, BubblesHaveRoomForTheirWordsAndForEmptyLines) {
    auto& group = MakeParagraph({0, 0, 100, 100});
    auto& layout = *group.GetComponent<FlowLayoutGroup>();
    // Rows break at 170 and not at the 100 of the rectangle, which the fitter is going to change.
    layout.workingRowWidth = 170;
    layout.SetPadding({6, 8, 4, 5});
    auto& fitter = *group.sceneObject->AddComponent<UI::ContentSizeFitter>();
    fitter.SetHorizontalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
    fitter.SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
    group.AddText("一二三\n\n四");
    for (const TextAnchor alignment : {TextAnchor::UpperLeft, TextAnchor::UpperCenter, TextAnchor::UpperRight}) {
        layout.SetChildAlignment(alignment);
        Frame::Run();
        const Vector2 size = layout.GetRectTransform()->GetRect().GetSize();
        const auto& first = static_cast<const RectTransform&>(*group.transform->GetChild(0));
        // The width is 6 + 48 + 8 = 62, for the longest row of three letters. The height counts
        // three rows, as the empty line between the two line ends is as high as a text.
        EXPECT_EQ(size, Vector2(6 + 3 * 16 + 8, 4 + 3 * first.GetRect().height + 5)) << ToText(alignment);
        for (const Ref<SceneObject>& piece : group.transform->Children()) {
            const auto& rectangle = static_cast<const RectTransform&>(*piece->transform);
            EXPECT_GE(rectangle.GetOffsetMin().x, 6) << ToText(alignment);
            EXPECT_LE(rectangle.GetOffsetMax().x, size.x - 8) << ToText(alignment);
        }
    }
}

TEST_F(ParagraphTest, PiecesWaitForTheNextParagraph) {
    static int others;
    others = 0;
    const Ref<SceneObject> store = SceneObject::Make("Store");
    // Both pools keep their pieces under one store. The callback receives what a pool does not
    // keep itself, and counts it.
    for (RichTextPool* pool : {&RichTextGroup::pool, &RichTextGroup2::pool})
        pool->Set(
            store->transform, +[](SceneObject* piece) {
                ++others;
                DestroyNow(piece);
            });
    auto& group = MakeParagraph({0, 0, 16, 100}); // a letter a row
    auto& twin = MakeParagraph<RichTextGroup2, FlowLayoutGroup2>({0, 0, 160, 100});
    // 35 letters, each in a piece of its own, as the row is one letter wide. The pool keeps 30
    // texts, and the five beyond that are not passed to the callback, as the final count of 2
    // shows.
    group.AddText("一二三四五六七八九十一二三四五六七八九十一二三四五六七八九十一二三四五\n");
    group.Clear();
    EXPECT_EQ(store->transform->GetChildCount(), 31) << "30 texts and a line end";
    EXPECT_EQ(group.transform->GetChildCount(), 0);

    // Changed after the pieces went into the store. A piece that is taken out again must look like
    // the pattern does now, not as it did when it was made.
    look->GetComponent<UI::Text>()->SetColor(Color::red);
    look->GetComponent<UI::Text>()->SetFontStyle(FontStyle::Bold);
    for (int i = 0; i < 2; ++i) {
        group.Clear();
        group.AddText("一\n");
    }
    // 31 less the text and the line end in use. The second round gives both back and takes two
    // again, so the number does not drift.
    EXPECT_EQ(store->transform->GetChildCount(), 29);
    const auto* text = group.GetComponentInChildren<UI::Text>();
    EXPECT_EQ(text->GetColor(), Color::red);
    EXPECT_EQ(text->GetFontStyle(), FontStyle::Bold);
    // A line end that is used again must not be given a second LayoutElement.
    EXPECT_EQ(group.GetComponentsInChildren<UI::LayoutElement>().size(), 1u);

    twin.AddText("一\n");
    twin.AddObject(*MakeRect(canvas, {}).sceneObject);
    twin.Clear();
    // This group's line end goes to the callback and so does the foreign object, while its text is
    // kept by the pool.
    EXPECT_EQ(others, 2) << "its line ends, and what has no width";
    EXPECT_EQ(twin.transform->GetChildCount(), 0);

    // With the store gone and the pools cleared, the group has to make new pieces.
    DestroyNow(store.Get());
    RichTextPool::ClearAll();
    twin.AddText("一");
    EXPECT_EQ(TextsOf(twin), std::vector<std::string>{"一"});
}

TEST_F(ParagraphTest, PiecesFlowInRows) {
    struct Case {
        TextAnchor alignment;
        std::vector<Vector2> sizes;
        std::vector<Rect> places; // from the upper left corner
    };
    // In the first case 40 + 10 + 40 = 90 fits into 100 but a third piece does not. It opens the
    // second row, indented by 20, at 20 + 5 = 25. From below, the rows fill upwards, so the first
    // piece is alone in the upper row. In the middle, the rows are 10 + 5 + 10 = 25 high and begin
    // at (100 - 25) / 2 = 37.5. A piece of 150 is cut down to the row's 100.
    const Case cases[] = {
        {TextAnchor::UpperLeft, {{40, 10}, {40, 20}, {40, 10}}, {{0, 0, 40, 10}, {50, 0, 40, 20}, {20, 25, 40, 10}}},
        {TextAnchor::LowerLeft, {{40, 10}, {40, 20}, {40, 10}}, {{20, 65, 40, 10}, {0, 80, 40, 20}, {50, 90, 40, 10}}},
        {TextAnchor::MiddleCenter, {{60, 10}, {60, 10}}, {{20, 37.5f, 60, 10}, {45, 52.5f, 60, 10}}},
        {TextAnchor::UpperLeft, {{150, 10}, {0, 10}}, {{0, 0, 100, 10}, {20, 15, 0, 10}}},
    };
    for (const auto& [alignment, sizes, places] : cases) {
        auto& group = Make<FlowLayoutGroup>(canvas, {0, 0, 100, 100});
        group.spacing = {10, 5};
        group.rowPadding = {0, 20};
        group.SetChildAlignment(alignment);
        for (const Vector2& size : sizes) {
            auto& element = Make<UI::LayoutElement>(group, {});
            element.SetPreferredWidth(size.x);
            element.SetPreferredHeight(size.y);
        }
        // Lays out at once, so no frame is needed.
        UI::LayoutRebuilder::ForceRebuildLayoutImmediate(*group.GetRectTransform());
        for (size_t i = 0; i < places.size(); ++i) {
            const auto& piece = static_cast<const RectTransform&>(*group.transform->GetChild(static_cast<int>(i)));
            const Vector2 size = piece.GetRect().GetSize();
            // The offsets grow upwards from the upper edge, so the sign is turned to get the
            // distance from the top.
            const Rect place = {piece.GetOffsetMin().x, -piece.GetOffsetMax().y, size.x, size.y};
            EXPECT_EQ(place, places[i]) << ToText(alignment) << " " << i << ": " << ToText(place);
        }
        // One spacing less than the piece in the row that was filled last: 40 - 10 = 30, 60 - 10 =
        // 50, and 0 for a piece without width.
        EXPECT_EQ(group.GetLastRowWidth(),
                  places.size() == 3 ? sizes[0].x - group.spacing.x : std::max(sizes.back().x - group.spacing.x, 0.0f));
        auto& fitter = *group.sceneObject->AddComponent<UI::ContentSizeFitter>();
        fitter.SetHorizontalFit(UI::ContentSizeFitter::FitMode::MinSize);
        fitter.SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
        // With 1000 to fill, the pieces of each case share one row, so the height is that of the
        // tallest: 20 in the first two cases, 10 in the others.
        group.workingRowWidth = 1000;
        UI::LayoutRebuilder::ForceRebuildLayoutImmediate(*group.GetRectTransform());
        EXPECT_EQ(group.GetRectTransform()->GetRect().height, std::ranges::max(sizes, {}, &Vector2::y).y) << "all in a row";
    }
}

} // namespace
