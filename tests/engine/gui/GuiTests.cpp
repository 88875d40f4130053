/*
 * Runs developer GUI code in whole frames and checks its pictures, its reaction to fingers and its
 * use of memory. A test hands a lambda to a Drawer, whose OnGui calls it, while the fixture hooks
 * Gui::Step into the render phase. State such as scroll positions, texts and window places lives
 * in the test's variables: the lambda passes it in and stores what comes back. Tests therefore let
 * frames run before they tap or compare, since a change shows only after the lambda has run again.
 */
#include "support/pictures/UiTest.h"

#include "engine/gui/Gui.h"
#include "engine/ui/controls/Button.h"

#include <malloc.h>

namespace Engine {

namespace {

// Draws what the test says.
class Drawer : public Behaviour {
    ENGINE_TYPE(Drawer, Behaviour)

public:
    std::function<void()> draw;

private:
    // An empty std::function would throw when called, so a Drawer without a lambda draws nothing.
    void OnGui() override {
        if (draw) draw();
    }
};
ENGINE_DESCRIBE(Drawer) {}

} // namespace

struct GuiTest : UiTest {
    GuiTest() {
        UseScreen(400, 300);
        Frame::At(Phase::Render, "developer GUI", &Gui::Step);
    }
    ~GuiTest() override { Gui::Forget(); }

    // The lambdas mostly capture locals of the test by reference, so no frame may run once those
    // are gone. The returned component can be disabled to end its drawing.
    static Drawer& Draw(std::function<void()> draw) {
        Drawer& drawer = *SceneObject::Make("Drawer")->AddComponent<Drawer>();
        drawer.draw = std::move(draw);
        return drawer;
    }
    static void Settle() {
        for (int i = 0; i < 5; ++i) Frame::Run();
    }
    // GUI places count y from the top, touches from the bottom of the 300 high screen: 130 from
    // the top is 170 for Tap. The size has to match the one in the constructor.
    static void TapFromTop(const Vector2& position) { Tap({position.x, 300 - position.y}); }
};

TEST_F(GuiTest, WindowsShowMarkupRowsAndAChart) {
    // Far beyond the last row, so the list is shown at its end.
    Vector2 position = {0, 9e9};
    std::vector<std::string> rows;
    for (int i = 0; i < 297; ++i)
        rows.push_back("<color=#" + std::string(i % 3 ? "FFFFFF" : "FFEB04") + "><size=16>[12:00:00] 第" + std::to_string(i) +
                       "行</size></color>");
    MakeCamera({}, {0, 0, 1}).backgroundColor = {0.2f, 0.4f, 0.3f, 1};
    Draw([&] {
        Gui::LayoutWindow(1, {10, 10, 250, 200}, "调试窗口", [&] {
            {
                // Layout groups last as long as their scope. The inner block ends this row before
                // the scroll view starts, which would otherwise stand beside the buttons.
                const Gui::Row row;
                Gui::Button("Clear", {Gui::MaxWidth(60)});
                Gui::Stretch();
                Gui::Toggle(true, "Info (3)", {Gui::Width(80)});
            }
            const Gui::Scroll scroll(position, Gui::GetSkin().box);
            // Marks one of the last rows, number 295 of 0 to 296, because the list is scrolled to
            // its end.
            for (const std::string& row : rows) Gui::Toggle(row == rows[295], row);
        });
        {
            const Gui::Scale scale(1.5f, 0.75f);
            Gui::LabelAt({180, 20, 80, 30}, "<b>Wide</b> 宽");
            Gui::BoxAt({180, 60, 80, 30});
        }
        const Gui::Area area({270, 100, 120, 100}, &Gui::GetSkin().box);
        const Gui::Row chart;
        // A copy, so that the changes do not reach the skin that all labels share.
        Gui::Style pillar = Gui::GetSkin().label;
        pillar.normal.fill = Color::white, pillar.margin = {2, 2, 0, 0};
        for (int i = 1; i <= 8; ++i) {
            const Gui::Column column;
            // Space and pillar add up to 80 in each column, so all pillars stand on one line: the
            // third has 50 above it and is 30 high.
            Gui::Space(80 - 10.0f * static_cast<float>(i));
            const Gui::Tint tint(i > 5 ? Color::red : Color::green);
            Gui::Label("", {pillar, {Gui::Height(10.0f * static_cast<float>(i))}});
        }
    });
    Settle();
    ExpectPicture("Windows");
}

TEST_F(GuiTest, FingersReachControls) {
    int clicks = 0;
    bool isOn = false;
    float value = 2;
    // Covers the button from y 100 on and leaves only its upper strip from 90 to 100 free.
    Rect window = {100, 100, 150, 100};
    Draw([&] {
        clicks += Gui::ButtonAt({120, 90, 60, 60}, "Below");
        window = Gui::Window(1, window, "Window", [&] {
            Gui::DragHandle({0, 0, 1000, 20});
            // Counts a hundredfold, so that one sum tells both buttons apart: 100 is one press
            // here, 101 adds one on the button below.
            clicks += 100 * Gui::Button("Press", {Gui::Height(20)});
            isOn = Gui::Toggle(isOn, "Toggle", {Gui::Height(20)});
            value = Gui::Slider(value, 0, 1);
        });
    });
    Settle();
    TapFromTop({140, 130});
    EXPECT_EQ(clicks, 100) << "not what lies below the window";
    TapFromTop({140, 95});
    EXPECT_EQ(clicks, 101);
    // Touch counts y from the bottom, so this is 130 from the top, on the Press button. The finger
    // leaves the window before it lifts, which must not count as a press.
    Touch(TouchPhase::Began, {140, 170});
    Touch(TouchPhase::Moved, {300, 170});
    Touch(TouchPhase::Ended, {300, 170});
    EXPECT_EQ(clicks, 101) << "let go elsewhere";
    TapFromTop({110, 155});
    EXPECT_TRUE(isOn);
    EXPECT_EQ(value, 2) << "beyond the end until it is moved";
    // Half way between the window's edges at 100 and 250, so the slider jumps to the middle of its
    // range from 0 to 1.
    TapFromTop({175, 174});
    EXPECT_NEAR(value, 0.5f, 0.02f);
    // Starts 110 from the top, inside the drag handle, and goes 50 right and 20 down. The window
    // moves from (100, 100) to (150, 120).
    Touch(TouchPhase::Began, {110, 190});
    Touch(TouchPhase::Moved, {160, 170});
    Touch(TouchPhase::Ended, {160, 170});
    EXPECT_EQ(window.GetPosition(), Vector2(150, 120));
}

TEST_F(GuiTest, TheGameIsPressedOnlyBesideThem) {
    // Static because the listener is a plain function pointer, which cannot capture anything.
    static int clicks;
    UI::Image& below = MakeImage(MakeCanvas(), {0, 0, 400, 300});
    below.sceneObject->AddComponent<UI::Button>()->onClick.AddListener(+[] { ++clicks; });
    const auto tapAll = [&](std::initializer_list<Vector2> places) {
        clicks = 0;
        for (const Vector2& place : places) TapFromTop(place);
        return clicks;
    };
    Drawer& drawer = Draw([] {
        Gui::LabelAt({0, 250, 100, 20}, "Plain");
        Gui::ButtonAt({0, 0, 50, 50}, "Button");
        Gui::Window(1, {100, 0, 50, 50}, "Window", [] {});
        { const Gui::Area panel({200, 0, 50, 50}, &Gui::GetSkin().box); }
        const Gui::Area area({300, 0, 50, 50});
        Gui::Space(30);
        Gui::Slider(1, 0, 1);
    });
    Settle();
    // The button, the window, the area with a box and the slider each keep the tap from the game's
    // button below.
    EXPECT_EQ(tapAll({{25, 25}, {125, 40}, {225, 40}, {325, 44}}), 0);
    // Three taps fall between the controls, one on the empty space above the slider and one on a
    // plain label. Neither labels nor areas without a style hold back a tap.
    EXPECT_EQ(tapAll({{75, 25}, {175, 40}, {275, 40}, {325, 20}, {10, 260}}), 5) << "between them";
    drawer.SetEnabled(false);
    Frame::Run();
    EXPECT_EQ(tapAll({{25, 25}, {125, 40}}), 2);
}

TEST_F(GuiTest, LongTextsLookTheSameAndTakeLittleMemory) {
    std::string lines;
    for (int i = 0; lines.size() < 9'000; ++i)
        lines += std::to_string(i) + (i % 5 ? " <b>bold</b> and <color=red>red" : " a much longer line that has no place here at all") +
                 "</color>\n";
    std::string shown = lines;
    Vector2 position;
    Draw([&] {
        const Gui::Area area({0, 0, 200, 300});
        const Gui::Scroll scroll(position);
        Gui::Label(shown);
        shown = Gui::TextArea(shown);
    });
    // Returns the picture at a scroll position. Columns from 185 on are blanked, because the
    // scroll bar changes with the length of the text while the text beside it must not.
    const auto see = [&](float y) {
        position.y = y;
        Settle();
        std::vector<std::byte> pixels = PictureTest::Draw();
        for (size_t i = 0; i < pixels.size(); ++i)
            if (i / 4 % 400 >= 185) pixels[i] = {}; // the bar
        return pixels;
    };
    const std::vector<std::byte> head = see(0), middle = see(1000);
    // If both places looked alike, the comparisons with the longer text would prove little.
    EXPECT_GT(CountDifferences(head, middle), 100u);
    // Adds the large blocks that malloc maps separately to those in its heap, as a long string may
    // lie in either.
    const auto memory = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    const size_t before = memory();
    while (shown.size() < 1'000'000) shown += lines;
    EXPECT_EQ(CountDifferences(see(0), head), 0u);
    EXPECT_EQ(CountDifferences(see(1000), middle), 0u);
    EXPECT_LT(memory(), before + 20'000'000);
}

TEST_F(GuiTest, ListsScroll) {
    Vector2 position;
    int pressed = -1;
    Draw([&] {
        const Gui::Area area({0, 0, 200, 100});
        const Gui::Scroll scroll(position);
        for (int i = 0; i < 50; ++i)
            if (Gui::Button(std::to_string(i), {Gui::Height(16)})) pressed = i; // 20 apart
    });
    Settle();
    TapFromTop({50, 30});
    EXPECT_EQ(pressed, 1);
    position.y = 9e9f;
    Settle();
    // Fifty rows, 20 apart, without the gap of 4 after the last one make 996. Less the 100 that
    // are visible, the furthest position is 896.
    EXPECT_EQ(position.y, 50 * 20 - 4 - 100) << "the end";
    // 85 on the screen is 981 in the list, inside the last button, which reaches from 980 to 996.
    TapFromTop({50, 85});
    EXPECT_EQ(pressed, 49);
    TapFromTop({194, 2});
    EXPECT_EQ(position.y, 0) << "by the bar";
}

TEST_F(GuiTest, AFieldKeepsItsTextAndTheFocus) {
    std::string text = "abc";
    bool hasLabel = false;
    Draw([&] {
        if (hasLabel) Gui::Label("Above");
        text = Gui::TextField(text);
    });
    Settle();
    // Far to the right of the short text, so the caret goes to its end and the typed letters are
    // appended.
    TapFromTop({390, 15});
    EXPECT_NE(Gui::FocusedControl(), 0);
    Input::Type("de");
    Frame::Run();
    EXPECT_EQ(text, "abcde");
    // While it has the focus the field edits its own text: Backspace turns abcde into abcd and the
    // passed text is ignored. The label appears in the same frame and moves the field, which must
    // not cost it the focus.
    text = "other", hasLabel = true;
    Input::Key(KeyCode::Backspace, true);
    Frame::Run();
    EXPECT_EQ(text, "abcd") << "whatever the code passes";
    Input::Type("!");
    Frame::Run();
    EXPECT_EQ(text, "abcd!") << "a label above it is new";
    Gui::SetFocusedControl(0);
    text = "other";
    Frame::Run();
    EXPECT_EQ(text, "other");
}

TEST_F(GuiTest, AnErrorEndsOnlyItsOwnDrawing) {
    int clicks = 0;
    Draw([] {
        // Throws with a window, a row, a column and a scroll view still open. The other drawer
        // works only if all of them are closed again.
        Gui::Window(1, {0, 0, 100, 100}, "Broken", [] {
            const Gui::Row row;
            const Gui::Column column;
            Vector2 position;
            const Gui::Scroll scroll(position);
            throw std::runtime_error("broken");
        });
    });
    Draw([&] { clicks += Gui::ButtonAt({200, 100, 50, 50}, "Whole"); });
    Settle();
    TapFromTop({220, 120});
    EXPECT_EQ(clicks, 1);
    // One complaint for each frame, five of them from Settle and the others from the tap.
    EXPECT_EQ(complaints.size(), 7u);
    EXPECT_NE(complaints.at(0).find("broken"), std::string::npos);
    complaints.clear();
}

TEST_F(GuiTest, WithoutDrawersThereIsNoPass) {
    Drawer& drawer = Draw([] { Gui::LabelAt({0, 0, 400, 300}, "", Gui::GetSkin().button); });
    Settle();
    EXPECT_GT(ScreenPixel(200, 150).r, 40);
    drawer.SetEnabled(false);
    Frame::Run();
    Frame::Run();
    const uint32_t draws = Device::lastFrame.draws;
    EXPECT_EQ(draws, 0u);
    EXPECT_EQ(ScreenPixel(200, 150).r, 0);
}

} // namespace Engine
