/*
 * Texts are checked from their parts up to the finished picture: how tags split them into runs,
 * where lines break, how many quads they give, and how glyphs share a texture that can grow, fill
 * up and be rebuilt. Some tests drive TextGenerator, TextTags or GlyphAtlas directly, while others
 * put a Text on a canvas or a TextMesh in the world and run a frame. Positions and lengths in a
 * text count UTF-16 units, so expected numbers must be worked out in these and not in bytes or
 * visible characters. Screenshots taken before and after a change, or stored pictures, tell
 * whether a text still looks the same.
 */
#include "support/pictures/UiTest.h"

#include "engine/graphics/pipeline/ScreenCapture.h"
#include "engine/object/text/Text16.h"
#include "engine/ui/text/GlyphAtlas.h"
#include "engine/ui/text/Text.h"
#include "engine/ui/text/TextMesh.h"

namespace Engine {

using UI::Text;

struct TextTest : UiTest {
    static Text& MakeText(const Component& parent, const Rect& rect, const std::string& text, int size = 14) {
        Text& made = Make<Text>(parent, rect);
        made.SetText(text);
        made.SetFontSize(size);
        return made;
    }
    // The height of 1000 is far more than these texts need, so only the width shapes the lines.
    static TextSettings SettingsFor(float width, GlyphQuads quads = GlyphQuads::EveryUnit) {
        return {.font = Font::BuiltIn(), .fontSize = 20, .extents = {width, 1000}, .quads = quads};
    }
    // What stands in each line.
    static std::vector<std::string> LinesOf(const std::string& text, float width) {
        TextGenerator generator;
        generator.Populate(text, SettingsFor(width));
        std::vector<std::string> lines;
        for (size_t i = 0; i < generator.lines.size(); ++i) {
            const int start = generator.lines[i].startCharIdx;
            // A line ends where the next one starts, and the last with the text. For "one two
            // three" the starts are 0, 4 and 9 and the length is 14, so the spaces stay with the
            // line before them.
            const int end = i + 1 < generator.lines.size() ? generator.lines[i + 1].startCharIdx : Text16::Length(text);
            lines.emplace_back(Text16::Substring(text, start, end - start));
        }
        return lines;
    }
};

TEST_F(TextTest, TextsLookAsTheyWereMade) {
    UseScreen(400, 300);
    Canvas& canvas = MakeCanvas();
    MakeImage(canvas, {0, 0, 400, 300}, {0.1f, 0.12f, 0.2f, 1});
    MakeText(canvas, {10, 260, 380, 30}, "登录游戏 Log in — 欢迎回来！", 24);
    MakeText(canvas, {10, 170, 180, 80},
             "<b>粗体 bold</b> <i>italic 斜体</i>\n<color=#ff8000>orange</color> <color=lime>绿色</color> <size=22>big</size> "
             "<size=9>small</size>\n"
             "a < b, </i>open <b>tag");
    Text& paragraph =
        MakeText(canvas, {200, 130, 190, 120}, "「天地玄黄，宇宙洪荒。」日月盈昃（chén sù），辰宿列张。The quick brown fox jumps over it.");
    paragraph.SetAlignment(TextAnchor::MiddleCenter);
    for (int i = 0; i < 9; ++i) {
        // Cell 0 stands at {10, 106} and cell 8 at {134, 10}. As y goes up, the anchors fill the
        // grid from the upper left to the lower right.
        const Rect rect{10 + 62.0f * static_cast<float>(i % 3), 10 + 48.0f * static_cast<float>(2 - i / 3), 58, 44};
        MakeImage(canvas, rect, {0.25f, 0.3f, 0.4f, 1});
        MakeText(canvas, rect, "左\n" + std::to_string(i) + " gy", 12).SetAlignment(static_cast<TextAnchor>(i));
    }
    // Has a letter built from a base and two marks, one with an accent for which there is no
    // single character, and a tab.
    MakeText(canvas, {200, 10, 190, 110}, "e\u0323\u0302 Việt x\u0301y ệ\tTab\n20号字体", 20).SetFontStyle(FontStyle::Bold);
    Frame::Run();
    ExpectPicture("Texts");
}

TEST_F(TextTest, TagsApplyBetweenPartners) {
    // Writes each run as its text in brackets, followed by only what differs from the default:
    // style, size, then red, green and alpha. Bold is 1, italic 2 and both 3.
    const auto describe = [](std::string_view text, TextTags::Names names) {
        std::string all;
        const std::u16string units = Text16::Units(text);
        for (const TextRun& run : TextTags::Parse(units, names)) {
            all += "[" + Text16::FromUnits(units.substr(static_cast<size_t>(run.start), static_cast<size_t>(run.length)));
            if (run.style != FontStyle::Normal) all += "|" + std::to_string(static_cast<int>(run.style));
            if (run.size) all += "|" + std::to_string(run.size);
            if (run.color)
                all += "|" + std::to_string(run.color->r) + "," + std::to_string(run.color->g) + "," + std::to_string(run.color->a);
            all += "]";
        }
        return all;
    };
    const struct {
        // When any is null, both ways of reading names must give the same runs.
        const char *text, *known, *any;
    } cases[] = {
        {"a<b>b<i>c</i></b>d", "[a][b|1][c|3][d]", nullptr},
        {"<size=30>大<size=x>b</size></size>", "[大|30][b|30]", nullptr},
        {"<color=red>r<color=#0f0>g</color></color><color=#01020380>x</color>", "[r|255,0,255][g|0,255,255][x|1,2,128]", nullptr},
        {"<color=red>a</c>", "[a|255,0,255]", nullptr}, // the shorter begins the longer
        {"<b>a</bold>", "[a|1]", nullptr},
        {"<b>a<i>b</b>c</i>", "[a<i>b|1][c</i>]", nullptr}, // passed over
        {"<b>a", "[<b>a]", nullptr},
        {"a</b>", "[a</b>]", nullptr},
        {"1 < 2 > 0 <<b>x</b>", "[1 < 2 > 0 <][x|1]", nullptr},
        {"<u>a</u><b>b</b>", "[<u>a</u>][b|1]", "[a][b|1]"},
    };
    for (const auto& [text, known, any] : cases) {
        EXPECT_EQ(describe(text, TextTags::Names::Known), known) << text;
        EXPECT_EQ(describe(text, TextTags::Names::Any), any ? any : known) << text;
    }
}

TEST_F(TextTest, LinesBreakWhereReadersExpectIt) {
    EXPECT_EQ(LinesOf("one two  three", 70), (std::vector<std::string>{"one ", "two  ", "three"}));
    // A feed belongs to the line it ends, and one at the very end opens another, empty line.
    EXPECT_EQ(LinesOf("a\n\nb\n", 70), (std::vector<std::string>{"a\n", "\n", "b\n", ""}));
    EXPECT_EQ(LinesOf("well-known", 65), (std::vector<std::string>{"well-", "known"}));
    EXPECT_EQ(LinesOf("10\u00A0km", 45), (std::vector<std::string>{"10\u00A0k", "m"})); // nowhere else, so anywhere
    const std::string text = "他说：“你好，世界（真的）！”然后（笑着）走了，价格是￥100元。《三国演义》、《水浒传》……";
    const std::u32string_view neverFirst = U"：，！”。、》）…", neverLast = U"（“《￥";
    TextGenerator generator;
    // The preferred width is that of the text on a single line, whatever width the settings allow,
    // so even 1 will do. It ends the loop below, since from there on nothing needs to break.
    const float whole = generator.GetPreferredSize(text, SettingsFor(1)).x;
    for (float width = 104; width < whole; width += 7)
        for (const std::string& line : LinesOf(text, width)) {
            const std::u16string units = Text16::Units(line);
            // The marks all take one UTF-16 unit, so comparing single units is enough. Reading
            // front and back needs a line that is not empty, and the text has no feed that could
            // give one.
            EXPECT_EQ(neverFirst.find(units.front()), neverFirst.npos) << width << ": " << line;
            EXPECT_EQ(neverLast.find(units.back()), neverLast.npos) << width << ": " << line;
        }
}

TEST_F(TextTest, TextsFitIntoTheirPreferredSize) {
    Canvas& canvas = MakeCanvas();
    for (const float scale : {1.0f, 0.7f, 1.37f, 2.0f}) {
        canvas.SetScaleFactor(scale);
        for (const char* string : {"一二三四五", "Hello, World!", "a <b>bold</b> 字\nshort", "x  "}) {
            Text& text = MakeText(canvas, {0, 0, 10, 10}, string, 17);
            text.GetRectTransform()->SetSizeDelta({text.GetPreferredWidth(), 0});
            // The height is asked for only once the width is set, because it depends on how the
            // lines break at that width.
            text.GetRectTransform()->SetSizeDelta({text.GetPreferredWidth(), text.GetPreferredHeight()});
            const size_t feeds = static_cast<size_t>(std::ranges::count(std::string_view(string), '\n'));
            text.Rebuild();
            // One line more than there are feeds means that nothing was wrapped; the next check
            // adds that nothing was cut off.
            EXPECT_EQ(text.Generator().lines.size(), feeds + 1) << string << " " << scale;
            EXPECT_EQ(text.Generator().characterCountVisible, Text16::Length(string));
            Objects::End(*text.sceneObject);
        }
    }
}

TEST_F(TextTest, GlyphsFollowTheScaleOfTheirCanvas) {
    Canvas& canvas = MakeCanvas();
    Text& text = MakeText(canvas, {0, 0, 60, 60}, "字", 16);
    Frame::Run();
    const float height = text.Generator().lines[0].height;
    const auto& vertices = text.Generator().vertices;
    // Vertex 4 is the first of the second quad, the one that stands for the end of the text.
    EXPECT_GE(vertices[4].position.x, vertices[1].position.x) << "the last quad, which is empty, stands behind the text";
    canvas.SetScaleFactor(2);
    Frame::Run();
    EXPECT_EQ(text.Generator().lines[0].height, 2 * height);
}

// Filtered pixels mix in what lies beside them.
TEST_F(TextTest, NothingShowsAboveAGlyph) {
    const Ref<GlyphAtlas> atlas = New<GlyphAtlas>();
    const std::vector<uint8_t> ink(40 * 40, 255);
    atlas->Add(40, 40, ink.data());
    // Sends the large glyph to the texture before the atlas is cleared, so that its ink is there
    // to shine through around the smaller one.
    atlas->OnCard();
    atlas->Clear();
    const GlyphAtlas::Cell cell = *atlas->Add(20, 20, ink.data());
    // One pixel wide and 22 high: the 20 rows of the glyph and one on each side, which must both
    // be empty.
    const auto column = atlas->OnCard().Read(0, {.x = cell.x, .y = cell.y - 1, .width = 1, .height = 22});
    EXPECT_EQ(column.front().a, 0);
    EXPECT_EQ(column[1].a, 1);
    EXPECT_EQ(column.back().a, 0);
}

TEST_F(TextTest, QuadsAreCountedInTwoWays) {
    const auto count = [](const std::string& text, GlyphQuads quads, float height = 1000) {
        TextGenerator generator;
        TextSettings settings = SettingsFor(300, quads);
        settings.extents.y = height;
        generator.Populate(text, settings);
        int drawn = 0;
        for (size_t i = 0; i < generator.vertices.size(); i += 4)
            drawn += generator.vertices[i].position != generator.vertices[i + 2].position;
        return std::array{static_cast<int>(generator.vertices.size() / 4), generator.characterCountVisible, drawn};
    };
    using Counts = std::array<int, 3>; // all quads, those to draw, those with something to see
    // Two tags of 3 and 4 units, a feed, a space, a character of two units, a mark on its base.
    const std::string text = "<b>a</b>\nb \U00020000e\u0301";
    const int units = Text16::Length(text);
    // The text has 15 units and so 16 quads, one more for the end. Only 4 of them show something;
    // the units of tags, the feed and the space have quads without area.
    EXPECT_EQ(count(text, GlyphQuads::EveryUnit), (Counts{units + 1, units, 4}));
    EXPECT_EQ(count(text, GlyphQuads::VisibleOnly), (Counts{7, 7, 4}));
    EXPECT_EQ(count("", GlyphQuads::EveryUnit), (Counts{1, 0, 0}));
    // Two lines and their feeds are 4 units, and with the quad for the end that makes 5.
    EXPECT_EQ(count("a\nb\nc", GlyphQuads::EveryUnit, 50), (Counts{5, 4, 2})); // the third line is cut off
}

// So many characters that none of them is among those of the next call.
static std::string Characters(int first, int count) {
    std::u16string units;
    for (int i = 0; i < count; ++i) units += static_cast<char16_t>(0x4E00 + first + i);
    return Text16::FromUnits(units);
}

static std::vector<std::byte> Screenshot() {
    Frame::Run();
    const auto pixels = ScreenCapture::CaptureAsTexture();
    const auto bytes = pixels->GetRawTextureData();
    return {bytes.begin(), bytes.end()};
}

TEST_F(TextTest, AFullTextureGarblesNoText) {
    UseScreen(400, 320);
    Canvas& canvas = MakeCanvas();
    // The delegate below has no captures, so the font and the count it uses must be static. A font
    // of its own also keeps the filling away from the built-in one.
    static Ref<Font> font;
    font = New<Font>();
    font->SetBytes(Font::BuiltIn()->GetBytes());
    // 200 texts of 8 characters use the first 1600, so the requests from 2000 on bring only new
    // glyphs.
    for (int i = 0; i < 200; ++i)
        MakeText(canvas, {static_cast<float>(i % 4) * 100, static_cast<float>(i / 4) * 6, 100, 20}, Characters(8 * i, 8), 12)
            .SetFont(font.Get());
    const auto before = Screenshot();
    static int told;
    told = 0;
    const Delegate<void(Font*)> tell = [](Font* rebuilt) { told += font == rebuilt; };
    Font::textureRebuilt += tell;
    font->RequestCharactersInTexture(Characters(2000, 1000), 40);
    EXPECT_TRUE(Screenshot() == before) << "the texture has grown";
    // A texture that only grows keeps its version; the number changes when it is rebuilt.
    EXPECT_EQ(font->GetVersion(), 0);
    // Goes on asking for new characters until the texture can grow no more and is rebuilt.
    for (int first = 3000; font->GetVersion() == 0; first += 100) font->RequestCharactersInTexture(Characters(first, 100), 40);
    EXPECT_TRUE(Screenshot() == before);
    // Drawing the old texts again after the rebuild must not set off another one.
    EXPECT_EQ(told, 1);
    EXPECT_TRUE(Screenshot() == before);
    // The event outlives this test, so the delegate has to come off again, and the static font is
    // let go so that it does not stay until the program ends.
    Font::textureRebuilt -= tell;
    font = nullptr;
}

TEST_F(TextTest, AFullTextureGarblesNoTextThatReturns) {
    UseScreen(2000, 1500);
    Canvas& canvas = MakeCanvas();
    const Ref<Font> font = New<Font>(), other = New<Font>();
    for (const Ref<Font>& one : {font, other}) one->SetBytes(Font::BuiltIn()->GetBytes());
    int count = 0;
    while (font->GetVersion() == 0) font->RequestCharactersInTexture(Characters(count++, 1), 100);
    // Leaves room for about 60 more, too little for the 200 of the text below, whose characters
    // went with the first rebuild.
    font->RequestCharactersInTexture(Characters(count, count - 60), 100); // nearly as many again
    ASSERT_EQ(font->GetVersion(), 1);
    Text& text = MakeText(canvas, {0, 0, 2000, 1500}, Characters(0, 200), 100);
    text.SetFont(font.Get());
    const auto drawn = Screenshot();
    // The second rebuild happens while the text itself is being drawn, the case where its earlier
    // glyphs could lose their places.
    EXPECT_EQ(font->GetVersion(), 2);
    text.SetFont(other.Get());
    // The other font has never been full, so its picture shows how the text has to look.
    EXPECT_TRUE(Screenshot() == drawn);
}

TEST_F(TextTest, WhatFitsIntoNoTextureIsLeftOut) {
    Canvas& canvas = MakeCanvas();
    // Overflow keeps the lines below the small rectangle, so all 400 glyphs are wanted; one
    // complaint stands for all those left out.
    MakeText(canvas, {0, 0, 64, 64}, Characters(0, 400), 200).SetVerticalOverflow(VerticalWrapMode::Overflow);
    Frame::Run();
    EXPECT_EQ(std::exchange(complaints, {}), std::vector<std::string>{"[Font]the texture of Arial.ttf is full"});
}

TEST_F(TextTest, TextsStandInTheWorld) {
    UseScreen(200, 150);
    Camera& camera = MakeCamera({0, 0, -10}, {0, 0, 0});
    camera.clearFlags = CameraClearFlags::SolidColor;
    const auto make = [](const Vector3& position, const std::string& text, const Color& color) -> TextMesh& {
        TextMesh& mesh = *SceneObject::Make(text)->AddComponent<TextMesh>();
        mesh.transform->SetPosition(position);
        mesh.text = text, mesh.color = color;
        return mesh;
    };
    TextMesh& name = make({0, 3, 0}, "剑客\nSwordsman", Color::white);
    name.anchor = TextAnchor::UpperCenter, name.alignment = TextAlignment::Center;
    name.fontSize = 24;
    make({-5, -3, 0}, "left <b>bold</b>", Color::yellow).transform->SetLocalEulerAngles({0, 0, 15});
    // At a depth of 6 it is 16 away from the plane of the camera, where the others are 10 away.
    make({4, -4, 6}, "far", Color::green).anchor = TextAnchor::LowerRight;
    Frame::Run();
    ExpectPicture("TextMeshes");
}

} // namespace Engine
