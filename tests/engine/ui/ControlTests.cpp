/*
 * Drives buttons, toggles, sliders, lists, dropdowns and text fields with made-up touches, keys
 * and frames, then compares their state, their colours, some pictures and what their listeners
 * reported. The fixtures build controls on one canvas of 320 x 240, and listeners append words to
 * a shared string that a test takes and empties between steps. Input goes in either through
 * helpers that act step by step or straight into the input queue, when several events have to fall
 * into one frame. Controls are usually given a frame after they are built and before they are
 * touched, and colours or positions that need time are read after a wait.
 */
#include "support/pictures/UiTest.h"

#include "engine/platform/Clipboard.h"
#include "engine/platform/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/CanvasScaler.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollRect.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/TypedTextView.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "engine/ui/layout/SizeFitters.h"

#include <SDL.h>

namespace Engine {

using EventSystems::EventSystem;
using UI::Button;
using UI::Dropdown;
using UI::Graphic;
using UI::Image;
using UI::InputField;
using UI::Scrollbar;
using UI::ScrollRect;
using UI::Selectable;
using UI::Slider;
using UI::Text;
using UI::Toggle;
using UI::ToggleGroup;

struct ControlTest : UiTest {
    // Static because the listeners are lambdas turned into plain function pointers by the leading
    // +, which cannot capture the fixture.
    static inline std::string told; // by listeners
    Canvas* canvas;

    ControlTest() {
        // A static outlives the test that filled it, so what the last one left must go before the
        // first comparison.
        told.clear();
        UseScreen(320, 240);
        canvas = &MakeCanvas();
    }

    // Empties the string as it returns it, so a comparison covers just what was told since the
    // last Take, and an expected "" means that no listener added a word.
    static std::string Take() { return std::exchange(told, {}); }
    // Runs whole frames and rounds up: at 10 frames a second Wait(0.35f) runs four, for 0, 0.1,
    // 0.2 and 0.3 are below the limit. A test that changes captureFramerate changes the length of
    // these steps too.
    static void Wait(float seconds) {
        for (float passed = 0; passed < seconds; passed += 1 / static_cast<float>(Time::captureFramerate)) Frame::Run();
    }
    // Image and control share one scene object: the image gives the control an area to be touched
    // and is also the graphic that it tints.
    template <class T> T& MakeControl(const Rect& rect, const Color& color = Color::white) {
        Image& image = MakeImage(*canvas, rect, color);
        T& control = *image.sceneObject->AddComponent<T>();
        control.SetTargetGraphic(&image);
        return control;
    }
    // As long as several views, in a view of 100 x 100.
    ScrollRect& MakeList(float length, const Vector2& pivot = {0, 1}) {
        ScrollRect& list = *MakeImage(*canvas, {10, 10, 100, 100}).sceneObject->AddComponent<ScrollRect>();
        RectTransform& content = MakeRect(list, {0, 0, 100, length});
        content.SetPivot(pivot);
        // Puts the pivot at the same fraction of the view as of the content. With the default
        // pivot a list at its start therefore has y = 100, not 0, and the scrolling tests count
        // from there; with a pivot of 0.5 it is 50.
        content.SetAnchoredPosition({100 * pivot.x, 100 * pivot.y});
        list.SetContent(&content);
        list.horizontal = false;
        return list;
    }
};

TEST_F(ControlTest, ControlsShowTheirState) {
    Button& button = MakeControl<Button>({10, 10, 50, 50});
    button.onClick.AddListener(+[] { told += "click "; });
    const auto tint = [&] { return button.GetTargetGraphic()->GetTint(); };
    Frame::Run();
    Touch(TouchPhase::Began, {20, 20});
    EXPECT_EQ(button.GetState(), Selectable::SelectionState::Pressed);
    // The state is compared right after the touch, the colour only after 0.12 seconds, so that a
    // gradual change of tint has come to its end.
    Wait(0.12f);
    EXPECT_EQ(tint(), button.GetColors().pressedColor);
    Touch(TouchPhase::Moved, {200, 20});
    EXPECT_EQ(button.GetState(), Selectable::SelectionState::Selected) << "held, but not inside";
    Touch(TouchPhase::Moved, {20, 20});
    Touch(TouchPhase::Ended, {20, 20});
    EXPECT_EQ(Take(), "click ");
    // No new touch is needed: the tap has left the button selected, and Return goes to what is
    // selected.
    Input::Key(KeyCode::Return, true);
    Frame::Run();
    EXPECT_EQ(Take(), "click ");
    // Besides ignoring taps, a button that can no longer be used must give up the selection, or
    // keys would still go to it.
    button.SetInteractable(false);
    Wait(0.12f);
    EXPECT_EQ(tint(), button.GetColors().disabledColor);
    Tap({20, 20});
    EXPECT_EQ(Take(), "");
    EXPECT_EQ(EventSystem::GetSelected(), nullptr);
    // There is no wait here: switching the component off has to give the image its own colour back
    // at once.
    button.SetEnabled(false);
    EXPECT_EQ(tint(), Color::white);
}

TEST_F(ControlTest, AButtonThatWasHiddenUnderAFingerIsNotHeldWhenItIsBack) {
    Button& button = MakeControl<Button>({10, 10, 50, 50});
    Frame::Run();
    Touch(TouchPhase::Began, {20, 20});
    button.sceneObject->SetActive(false);
    // The finger is lifted while the button is inactive and far from it, so the button cannot
    // count on a release to end its pressed state.
    Touch(TouchPhase::Ended, {200, 200});
    button.sceneObject->SetActive(true);
    Frame::Run();
    EXPECT_EQ(button.GetState(), Selectable::SelectionState::Normal);
}

TEST_F(ControlTest, AListenerMayRemoveItself) {
    static Button* button;
    // The listener has to name itself to be removed, so it is kept in a variable; both variables
    // are static so that a lambda without captures can reach them.
    static UI::Button::ButtonClickedEvent::Listener once;
    button = &MakeControl<Button>({10, 10, 50, 50});
    once = +[] {
        told += "once ";
        // Changes the list of listeners while the event is going through it. The one behind must
        // be neither skipped nor called twice, which is why the first tap gives "once always" and
        // the second just "always".
        button->onClick.RemoveListener(once);
    };
    button->onClick.AddListener(once);
    button->onClick.AddListener(+[] { told += "always "; });
    Frame::Run();
    Tap({20, 20});
    Tap({20, 20});
    EXPECT_EQ(Take(), "once always always ");
}

TEST_F(ControlTest, OfAGroupOneToggleIsOn) {
    ToggleGroup& group = *MakeRect(*canvas, {0, 0, 10, 10}).sceneObject->AddComponent<ToggleGroup>();
    Toggle* toggles[2];
    for (int i = 0; i < 2; ++i) {
        // The toggles begin at x = 10 and x = 70, so the taps at 20 and 80 hit the first and the
        // second.
        toggles[i] = &MakeControl<Toggle>({10 + 60.0f * static_cast<float>(i), 10, 50, 50});
        toggles[i]->SetGroup(&group);
    }
    toggles[0]->onValueChanged.AddListener(+[](bool on) { told += on ? "first on " : "first off "; });
    toggles[1]->onValueChanged.AddListener(+[](bool on) { told += on ? "second on " : "second off "; });
    Frame::Run();
    EXPECT_FALSE(group.AnyTogglesOn());
    Tap({20, 20});
    EXPECT_EQ(Take(), "first on ");
    Tap({80, 20});
    // The order matters to listeners: the old toggle reports that it is off before the new one
    // reports that it is on.
    EXPECT_EQ(Take(), "first off second on ");
    // Neither a tap on the toggle that is on nor setting it again changes anything, so no listener
    // may be called.
    Tap({80, 20});
    toggles[1]->SetIsOn(true);
    EXPECT_EQ(Take(), "") << "the last one stays on";
    group.allowSwitchOff = true;
    Tap({80, 20});
    EXPECT_EQ(Take(), "second off ");
}

TEST_F(ControlTest, TheTabThatWasChosenLastIsOnWhenItsWindowOpens) {
    SceneObject& window = *MakeRect(*canvas, {0, 0, 200, 50}).sceneObject;
    ToggleGroup& group = *window.AddComponent<ToggleGroup>();
    std::vector<Toggle*> tabs;
    for (int i = 0; i < 3; ++i) tabs.push_back(&Make<Toggle>(*window.transform, {}));
    for (Toggle* tab : tabs) tab->SetGroup(&group);
    // Goes through six pairs: one tab is on while the window is open, then one is chosen while it
    // is hidden. The inner loop leaves the window active, so the next pair starts with an open
    // one.
    for (const size_t former : {0u, 2u})
        for (const size_t wanted : {0u, 1u, 2u}) {
            tabs[former]->SetIsOn(true);
            window.SetActive(false);
            // Choosing the tab that is on already would change nothing. The detour over tab 1
            // makes it a real choice, and it is always a different tab, since former is 0 or 2.
            if (wanted == former) tabs[1]->SetIsOn(true); // and back
            tabs[wanted]->SetIsOn(true);
            // Copied while hidden, so the copy has to carry over which tab was chosen last and
            // open with the same one as the window itself.
            const Ref<SceneObject> copy = Instantiate(Ref<SceneObject>(&window), canvas->transform);
            for (SceneObject* opened : {&window, copy.Get()}) {
                opened->SetActive(true);
                const auto all = opened->GetComponentsInChildren<Toggle>();
                for (size_t i = 0; i < all.size(); ++i) EXPECT_EQ(all[i]->IsOn(), i == wanted) << former << wanted << i;
            }
            DestroyNow(copy.Get());
        }
}

// A chat makes a tab for each friend who writes.
TEST_F(ControlTest, ATabThatOpensLaterIsOn) {
    SceneObject& window = *MakeRect(*canvas, {0, 0, 200, 50}).sceneObject;
    ToggleGroup& group = *window.AddComponent<ToggleGroup>();
    Toggle& source = Make<Toggle>(*canvas, {});
    // Copies of a toggle that is on arrive switched on, so each new tab competes with the one that
    // is on in the group, and the newcomer has to win.
    source.SetIsOn(true);
    std::vector<Toggle*> tabs;
    const auto open = [&] {
        tabs.push_back(Instantiate(Ref<SceneObject>(source.sceneObject), window.transform)->GetComponent<Toggle>());
        // The copy joins the group only after it was made, and on its own is already on by then;
        // joining is what must switch the others off.
        tabs.back()->SetGroup(&group);
    };
    const auto expectOn = [&](size_t wanted, const char* when) {
        for (size_t i = 0; i < tabs.size(); ++i) EXPECT_EQ(tabs[i]->IsOn(), i == wanted) << when << ", " << i;
    };
    open();
    open();
    expectOn(1, "two were opened");
    // The tabs have empty rects and cannot be hit by a touch, so the click is handed over
    // directly. No frame runs in this whole test: the group has to be right after each call.
    tabs[0]->OnPointerClick(*New<EventSystems::PointerEventData>());
    expectOn(0, "the player has tapped the first");
    open();
    expectOn(2, "a third one opens");

    window.SetActive(false);
    tabs[1]->SetIsOn(true);
    window.SetActive(true);
    expectOn(1, "a script has chosen the second while the window was hidden");
    open();
    expectOn(3, "one opens in the same frame");
    // Tab 3 is hidden while it is on, which lets tab 0 be switched on without turning it off. When
    // it comes back both claim to be on, and the one that has just appeared wins.
    tabs[3]->sceneObject->SetActive(false);
    tabs[0]->SetIsOn(true);
    tabs[3]->sceneObject->SetActive(true);
    expectOn(3, "it was hidden and is shown again");
    window.SetActive(false);
    open();
    window.SetActive(true);
    expectOn(4, "one was made while the window was hidden");
}

TEST_F(ControlTest, HandlesSlide) {
    Slider& slider = MakeControl<Slider>({10, 10, 200, 20});
    RectTransform& handle = *MakeImage(slider, {0, 0, 20, 0}).GetRectTransform();
    slider.SetHandleRect(&handle);
    handle.SetAnchoredPosition({0, 0});
    slider.onValueChanged.AddListener(+[](float value) { told += std::to_string(std::lround(value * 100)) + " "; });
    Frame::Run();
    // The slider covers x from 10 to 210, so a touch at 110 means (110 - 10) / 200 = 0.5.
    Touch(TouchPhase::Began, {110, 20});
    EXPECT_EQ(Take(), "50 ") << "jumps to the finger";
    Touch(TouchPhase::Ended, {110, 20});
    // The handle is 20 wide and now reaches from 100 to 120. A touch at 117 is inside it and is
    // remembered as 7 to the right of its middle instead of moving it.
    Touch(TouchPhase::Began, {117, 20});
    EXPECT_EQ(Take(), "") << "the handle keeps its place under the finger";
    // Less those 7 the middle goes to 150, and (150 - 10) / 200 = 0.7. The move to 900 below is
    // cut off at the end of the range.
    Touch(TouchPhase::Moved, {157, 20});
    EXPECT_EQ(Take(), "70 ");
    Touch(TouchPhase::Moved, {900, 20});
    Touch(TouchPhase::Ended, {900, 20});
    EXPECT_EQ(Take(), "100 ");
    slider.SetDirection(Slider::Direction::RightToLeft);
    // Counted from the right end, 60 is 1 - 50 / 200 = 0.75. The handle stands at the left end by
    // then, so the touch misses it and the value jumps.
    Touch(TouchPhase::Began, {60, 20});
    Touch(TouchPhase::Ended, {60, 20});
    EXPECT_EQ(Take(), "75 ");
    // Rounds the 0.75 to 1 and tells it, which is the single "100". The 7 that follows is set
    // silently and must add nothing.
    slider.SetWholeNumbers(true);
    slider.SetValueWithoutNotify(7);
    EXPECT_EQ(Take(), "100 ");

    Scrollbar& bar = MakeControl<Scrollbar>({10, 50, 200, 20});
    RectTransform& thumb = *MakeImage(bar, {0, 0, 0, 0}).GetRectTransform();
    thumb.SetAnchoredPosition({0, 0});
    bar.SetHandleRect(&thumb);
    bar.SetSize(0.25f);
    Frame::Run();
    Tap({200, 60});
    EXPECT_EQ(bar.GetValue(), 0.25f) << "one length at a time";
    // The thumb is a quarter of 200, thus 50 wide, and has 150 to travel. At 0.25 it covers 47.5
    // to 97.5, so 60 grabs it, and 75 to the right adds 75 / 150 = 0.5.
    Touch(TouchPhase::Began, {60, 60});
    Touch(TouchPhase::Moved, {135, 60});
    Touch(TouchPhase::Ended, {135, 60});
    EXPECT_NEAR(bar.GetValue(), 0.75f, 1e-4f);
}

// Scrolling.

TEST_F(ControlTest, AFlingRestsWhereItWouldAtAnyFrameRate) {
    // The same gestures at three frame rates have to end within the same narrow limits, so the
    // list may not let its speed fall by a fixed share per frame.
    for (const int rate : {10, 30, 120}) {
        Time::captureFramerate = rate;
        ScrollRect& list = MakeList(20000);
        Frame::Run();
        Frame::Run();
        const float start = list.GetContent()->GetAnchoredPosition().y;
        // A second at 100 pixels a second.
        Touch(TouchPhase::Began, {50, 20});
        // One move per frame, so a step is 10 pixels at 10 frames a second but less than one at
        // 120. The drag begins with the step that passes the threshold, hence the wide tolerance
        // for the distance below.
        for (int i = 1; i <= rate; ++i) Touch(TouchPhase::Moved, {50, 20 + 100 * static_cast<float>(i) / static_cast<float>(rate)});
        const float released = list.GetContent()->GetAnchoredPosition().y;
        EXPECT_NEAR(released - start, 90, 10.1f) << "the way to the threshold does not count";
        Touch(TouchPhase::Ended, {50, 120});
        Wait(5);
        // A speed that fades exponentially at 2.0025 per second covers speed / 2.0025 in all:
        // about 49.9 pixels for 100, and 998.75 for the 2000 set below.
        EXPECT_NEAR(list.GetContent()->GetAnchoredPosition().y - released, 100 / 2.0025f, 1) << rate;
        // Such a fading never arrives at zero by itself, so an exact zero shows that the list ends
        // the glide.
        EXPECT_EQ(list.velocity, Vector2());

        list.velocity = {0, 2000};
        const float before = list.GetContent()->GetAnchoredPosition().y;
        Wait(3.9f);
        EXPECT_NEAR(list.GetContent()->GetAnchoredPosition().y - before, 998, 1) << rate;
        EXPECT_EQ(list.velocity.y, 0);

        // Pulls the content 150 pixels beyond its start at 100. It must still be on its way after
        // half a second, without swinging past, and rest there after 0.85 seconds.
        list.GetContent()->SetAnchoredPosition({0, 100 - 150});
        Wait(0.5f);
        EXPECT_LT(list.GetContent()->GetAnchoredPosition().y, 100);
        Wait(0.35f);
        EXPECT_NEAR(list.GetContent()->GetAnchoredPosition().y, 100, 0.01f) << rate;
        EXPECT_EQ(list.velocity.y, 0);
        // The list for the next rate is made at the same place, so this one must not stay there to
        // take its touches.
        DestroyNow(list.sceneObject);
    }
}

TEST_F(ControlTest, AFlickMovesAListAtAnyFrameRate) {
    std::vector<float> ways;
    for (const int rate : {15, 60}) {
        Time::captureFramerate = rate;
        ScrollRect& list = MakeList(20000);
        Wait(0.2f);
        const float start = list.GetContent()->GetAnchoredPosition().y;
        constexpr int events = 12, eventsASecond = 120; // 200 pixels in a tenth of a second
        for (int i = 0, frames = 0; i <= events; ++i) {
            // Runs the frames that are due before an event, by integer division. At 15 frames a
            // second one frame falls into the gesture, before event 8; at 60 there are six, one
            // before every second event.
            for (; i * rate / eventsASecond > frames; ++frames) Frame::Run();
            // Goes straight to the input queue, so that several moves arrive within one frame and
            // the speed has to come from more than one position per frame.
            Input::Touch(0,
                         i == 0        ? TouchPhase::Began
                         : i == events ? TouchPhase::Ended
                                       : TouchPhase::Moved,
                         {50, 20 + 200 * static_cast<float>(i) / events});
        }
        Wait(5);
        ways.push_back(list.GetContent()->GetAnchoredPosition().y - start);
        DestroyNow(list.sceneObject);
    }
    EXPECT_NEAR(ways[0], ways[1], 0.15f * ways[1]);
}

static int depth, calls;
static ScrollRect* endless;

TEST_F(ControlTest, AListenerMayMoveAListThatGlides) {
    endless = &MakeList(1000);
    endless->movementType = ScrollRect::MovementType::Unrestricted;
    depth = calls = 0;
    endless->onValueChanged.AddListener(+[](Vector2) {
        // The listener moves the content itself. If that called it again at once, depth would be 1
        // here instead of 0.
        EXPECT_EQ(depth++, 0) << "no calls inside calls";
        ++calls;
        RectTransform& content = *endless->GetContent();
        if (content.GetAnchoredPosition().y > 400) content.SetAnchoredPosition(content.GetAnchoredPosition() - Vector2{0, 300});
        --depth;
    });
    Frame::Run();
    endless->velocity = {0, 2000};
    const float start = endless->GetContent()->GetAnchoredPosition().y;
    Wait(5);
    EXPECT_EQ(endless->velocity.y, 0);
    // The content starts at 100 and would glide to about 1098. Going back 300 whenever it is above
    // 400 happens three times and leaves it near 198, so 900 is added to get the full way.
    EXPECT_NEAR(endless->GetContent()->GetAnchoredPosition().y + 900 - start, 998, 1) << "wrapped three times, at full speed";
    const int called = calls;
    Wait(1);
    // A list at rest has to be silent, or listeners would be called in each frame for nothing.
    EXPECT_EQ(calls, called);
}

TEST_F(ControlTest, AListKnowsWhereItIs) {
    ScrollRect& list = MakeList(300);
    Scrollbar& bar = MakeControl<Scrollbar>({120, 10, 10, 100});
    bar.SetDirection(Scrollbar::Direction::BottomToTop);
    list.SetVerticalScrollbar(&bar);
    list.onValueChanged.AddListener(+[](Vector2 value) { told += std::to_string(std::lround(value.y * 100)) + " "; });
    Frame::Run();
    EXPECT_EQ(Take(), "100 ");
    EXPECT_EQ(list.GetHorizontalNormalizedPosition(), 0);
    // Setting a position has to end a glide, otherwise the list would drift away from the place it
    // was just given.
    list.velocity = {0, 50};
    list.SetVerticalNormalizedPosition(0.25f);
    // Not a number must be ignored: the 0.25 set before it is what the next frame tells.
    list.SetVerticalNormalizedPosition(NAN);
    EXPECT_EQ(Take(), "") << "the frame's step tells it";
    EXPECT_EQ(list.velocity.y, 0);
    Frame::Run();
    EXPECT_EQ(Take(), "25 ");
    EXPECT_NEAR(bar.GetValue(), 0.25f, 1e-4f);
    // The bar shows the visible part, 100 of 300.
    EXPECT_NEAR(bar.GetSize(), 1 / 3.0f, 1e-4f);
    bar.SetValue(0.5f);
    // No frame runs in between: the bar moves the list at once.
    EXPECT_NEAR(list.GetVerticalNormalizedPosition(), 0.5f, 1e-4f);

    const auto wheel = New<EventSystems::PointerEventData>();
    wheel->scrollDelta = {0, -1};
    list.OnScroll(*wheel);
    // One notch of the wheel is 40 pixels, and 300 - 100 = 200 pixels are hidden, so the position
    // falls by 0.2 to 0.3.
    EXPECT_NEAR(list.GetVerticalNormalizedPosition(), 0.5f - 40 / 200.0f, 1e-4f);

    // A short one rests as its pivot says, and cannot be set elsewhere.
    ScrollRect& shortList = MakeList(40, {0, 0.5f});
    shortList.GetContent()->SetAnchoredPosition({0, 80});
    Wait(1);
    EXPECT_NEAR(shortList.GetContent()->GetAnchoredPosition().y, 50, 0.01f);
    shortList.SetVerticalNormalizedPosition(0);
    // With nothing to scroll, the position reads as the start, 0 across and 1 down, whatever was
    // asked for.
    EXPECT_EQ(shortList.GetNormalizedPosition(), (Vector2{0, 1}));
}

// Lines of a chat.
struct CountedLine : UI::LayoutElement {
    ENGINE_TYPE(CountedLine, UI::LayoutElement)

public:
    static inline int layouts;
    // Counts instead of calculating. A layout pass calls it once for each line, so the total
    // divided by the number of lines gives the number of passes.
    void CalculateLayoutInputHorizontal() override { ++layouts; }
};
ENGINE_DESCRIBE(CountedLine) {}

TEST_F(ControlTest, ScriptsAddLinesAndScrollToTheEndInOneGo) {
    ScrollRect& chat = MakeList(100);
    RectTransform& lines = *chat.GetContent();
    lines.sceneObject->AddComponent<UI::VerticalLayoutGroup>()->SetChildForceExpandHeight(false);
    // Lets the content grow with its lines at 20 pixels each. Its length is thus known only after
    // a layout, which is what makes scrolling to the end in the same frame difficult.
    lines.sceneObject->AddComponent<UI::ContentSizeFitter>()->SetVerticalFit(UI::ContentSizeFitter::FitMode::PreferredSize);
    const auto add = [&](int count) {
        for (int i = 0; i < count; ++i) {
            MakeRect(lines, {}).sceneObject->AddComponent<CountedLine>()->SetPreferredHeight(20);
            // Asked for after each line, before any layout has been done. The list has to keep the
            // wish and answer with it, since a layout here would mean one for every line.
            chat.SetVerticalNormalizedPosition(0);
        }
        EXPECT_EQ(chat.GetVerticalNormalizedPosition(), 0) << "as it was set";
    };
    const auto expectEnd = [&](float way) {
        Frame::Run();
        // At the end the content stands higher by its length less the view: 1000 lines are 20000
        // long, so y is 100 + 19900.
        EXPECT_NEAR(lines.GetAnchoredPosition().y, 100 + way, 0.01f);
        EXPECT_NEAR(chat.GetVerticalNormalizedPosition(), 0, 1e-4f);
    };
    CountedLine::layouts = 0;
    add(1000);
    expectEnd(1000 * 20 - 100);
    EXPECT_EQ(CountedLine::layouts, 1000) << "there was a single layout";
    // Both the lines and the wish to see the end come while the list is inactive, and have to
    // outlast a frame in which it does nothing.
    chat.sceneObject->SetActive(false);
    add(10);
    Frame::Run();
    chat.sceneObject->SetActive(true);
    expectEnd(1010 * 20 - 100);

    add(1);
    lines.SetAnchoredPosition({0, 500}); // asked for later
    Frame::Run();
    EXPECT_EQ(lines.GetAnchoredPosition().y, 500);
    for (int i = 3; i < 1011; ++i) DestroyNow(lines.GetChild(3)->sceneObject);
    chat.SetVerticalNormalizedPosition(0);
    Wait(1);
    EXPECT_NEAR(lines.GetAnchoredPosition().y, 100, 0.01f) << "they fit into the view";
    EXPECT_EQ(chat.GetVerticalNormalizedPosition(), 1);
}

// Fields and lists.

struct Emptier : Behaviour {
    ENGINE_TYPE(Emptier, Behaviour)

public:
    static inline WeakRef<Dropdown> emptied;
    static inline int woken = 0;

private:
    void OnEnable() override {
        // Acts in the middle of Show, when the list is partly built, so the dropdown may not rely
        // on its options staying as they were when it began.
        if (++woken == 2) emptied->ClearOptions(); // the first one is what the others are copied from
    }
};
ENGINE_DESCRIBE(Emptier) {}

TEST_F(ControlTest, AChoiceClosesTheList) {
    Dropdown& dropdown = MakeControl<Dropdown>({10, 200, 100, 20}, {0.8f, 0.8f, 0.8f, 1});
    Text& caption = Make<Text>(dropdown, {5, 0, 90, 20});
    RectTransform& sheet = *MakeImage(dropdown, {0, -60, 100, 60}, {0.9f, 0.9f, 0.6f, 1}).GetRectTransform();
    sheet.SetPivot({0.5f, 1});
    // Hangs the sheet by its upper edge from the lower edge of the dropdown, so it opens downwards
    // from y = 200.
    sheet.SetAnchoredPosition({50, 0});
    RectTransform& content = MakeRect(sheet, {0, 0, 100, 30});
    content.SetPivot({0.5f, 1});
    content.SetInsetAndSizeFromParentEdge(RectTransform::Edge::Top, 0, 30);
    Image& item = MakeImage(content, {0, 5, 100, 20});
    Toggle& toggle = *item.sceneObject->AddComponent<Toggle>();
    toggle.SetTargetGraphic(&item);
    Text& itemText = Make<Text>(item, {5, 0, 90, 20});
    for (Text* text : {&caption, &itemText}) text->SetColor(Color::black);
    // The sheet is a pattern for the list that is shown, so it stays hidden itself.
    sheet.sceneObject->SetActive(false);
    dropdown.SetTemplate(&sheet);
    dropdown.SetCaptionText(&caption);
    dropdown.SetItemText(&itemText);
    dropdown.SetOptions({New<Dropdown::OptionData>("one"), New<Dropdown::OptionData>("two")});
    dropdown.onValueChanged.AddListener(+[](int value) { told += std::to_string(value) + " "; });
    Frame::Run();
    Tap({50, 210});
    Wait(0.2f);
    EXPECT_TRUE(dropdown.IsShown());
    ExpectPicture("Dropdown");
    // The item is 20 high with 5 above it, so "one" lies between 175 and 195 and "two" between 155
    // and 175.
    Tap({50, 165});
    EXPECT_EQ(Take(), "1 ");
    EXPECT_EQ(caption.GetText(), "two");
    Wait(0.2f);
    EXPECT_EQ(SceneObject::Find("Dropdown List"), nullptr);
    EXPECT_EQ(SceneObject::Find("Blocker"), nullptr);

    // Near the lower end it opens upwards; a touch beside it closes it.
    dropdown.GetRectTransform()->SetAnchoredPosition({60, 20});
    Frame::Run();
    Tap({50, 20});
    Wait(0.2f);
    const auto corners = static_cast<RectTransform&>(*SceneObject::Find("Dropdown List")->transform).GetWorldCorners();
    EXPECT_NEAR(corners[0].y, 30, 0.1f);
    Tap({300, 200});
    Wait(0.2f);
    EXPECT_EQ(SceneObject::Find("Dropdown List"), nullptr);
    EXPECT_EQ(Take(), "");

    // What wakes with an item may empty the list.
    item.sceneObject->AddComponent<Emptier>();
    Emptier::emptied = &dropdown;
    dropdown.Show();
    EXPECT_TRUE(dropdown.GetOptions().empty());
    EXPECT_EQ(SceneObject::Find("Dropdown List")->GetComponentsInChildren<Emptier>().size(), 2u);
    Tap({50, 85});
    // The second option was chosen before; with the options gone the value must be back at 0, and
    // a tap where the list is open must not change that.
    EXPECT_EQ(dropdown.GetValue(), 0);
}

struct InputFieldTest : ControlTest {
    InputField* field;
    Text *shown, *hint;

    InputFieldTest() {
        field = &MakeControl<InputField>({10, 100, 110, 30});
        shown = &Make<Text>(*field, {5, 5, 100, 20});
        // Lies exactly over the text, so the field has to show the hint only while there is
        // nothing to read.
        hint = &Make<Text>(*field, {5, 5, 100, 20});
        shown->SetColor(Color::black);
        hint->SetText("name");
        field->SetTextComponent(shown);
        field->SetPlaceholder(hint);
        field->onValueChanged.AddListener(+[](std::string text) { told += "'" + text + "' "; });
        field->onEndEdit.AddListener(+[](std::string text) { told += "end '" + text + "' "; });
        Frame::Run();
    }
    // Presses all keys before it releases the first, within one frame. A modifier at the front is
    // therefore held for those behind it, and a key named twice counts twice.
    static void Press(std::initializer_list<KeyCode> keys) {
        for (const KeyCode key : keys) Input::Key(key, true);
        for (const KeyCode key : keys) Input::Key(key, false);
        Frame::Run();
    }
};

TEST_F(InputFieldTest, KeysAndTextsArriveInOrder) {
    // Typed before the field has the focus, so it must be gone and not turn up in the field later.
    Input::Type("lost");
    Input::Touch(0, TouchPhase::Began, {60, 115}); // all within one slow frame
    Input::Touch(0, TouchPhase::Ended, {60, 115});
    Input::Type("Li");
    Input::Key(KeyCode::Return, true);
    Input::Key(KeyCode::Return, false);
    // The touch, the text and Return were queued together; a few frames give the field time to
    // work through them in their order.
    for (int i = 0; i < 3; ++i) Frame::Run();
    EXPECT_EQ(Take(), "'Li' end 'Li' ");
    field->SetText("");
    Take();
    // The first round lifts the finger elsewhere and must close the text input again; the second
    // lifts it on the field and keeps it open.
    for (const Vector2& end : {Vector2{300, 20}, {60, 115}}) {
        Touch(TouchPhase::Began, {60, 115});
        EXPECT_TRUE(Input::IsTextInputOpen()) << "it may be a tap, and quick fingers type on";
        Touch(TouchPhase::Ended, end);
        EXPECT_EQ(field->IsFocused(), end.x == 60);
        EXPECT_EQ(Input::IsTextInputOpen(), end.x == 60);
    }
    EXPECT_TRUE(Input::IsTextInputOpen());
    EXPECT_TRUE(hint->GetEnabled());
    Input::Type("ab");
    Input::Key(KeyCode::Backspace, true);
    Input::Type("中\U0001F600");
    Frame::Run();
    EXPECT_EQ(Take(), "'ab' 'a' 'a中\U0001F600' ");
    EXPECT_FALSE(hint->GetEnabled());
    // The caret goes left over the last character, Backspace takes the one before it, and Delete
    // takes the last one in a single step.
    Press({KeyCode::LeftArrow, KeyCode::Backspace, KeyCode::Delete});
    EXPECT_EQ(Take(), "'a\U0001F600' 'a' ") << "a character of two units goes as a whole";
    // With Control held: select all, cut, paste, paste. The text goes from "a" to "", "a" and
    // "aa".
    Press({KeyCode::LeftControl, KeyCode::A, KeyCode::X, KeyCode::V, KeyCode::V});
    EXPECT_EQ(Take(), "'' 'a' 'aa' ");
    EXPECT_EQ(Clipboard::Get(), "a");
    field->SetCharacterLimit(3);
    // Two of three units are taken and this character needs two, so it has to be refused as a
    // whole rather than cut.
    Input::Type("\U0001F600");
    Frame::Run();
    EXPECT_EQ(Take(), "") << "half a character does not fit";

    // Return ends it when it is released, and scripts of that frame still see the focus.
    Input::Key(KeyCode::Return, true);
    Frame::Run();
    EXPECT_TRUE(field->IsFocused());
    Input::Key(KeyCode::Return, false);
    Frame::Run();
    EXPECT_EQ(Take(), "end 'aa' ");
    EXPECT_FALSE(field->IsFocused() || Input::IsTextInputOpen());

    Press({KeyCode::Return});
    EXPECT_TRUE(field->IsFocused()) << "still selected: Return is a click";
    Input::Type("b");
    Frame::Run();
    // Escape takes back what was typed since the field was entered: "aab" becomes "aa" again,
    // which is told as a change before the end.
    Press({KeyCode::Escape});
    EXPECT_EQ(Take(), "'aab' 'aa' end 'aa' ");
    Tap({60, 115});
    Tap({300, 20});
    EXPECT_EQ(EventSystem::GetSelected(), nullptr);
    EXPECT_EQ(Take(), "end 'aa' ");
}

TEST_F(InputFieldTest, LettersMayStandOutAtTheStartOnly) {
    field->SetText("J");
    const Rect rect = shown->GetRectTransform()->GetRect();
    const auto isDrawn = [&](float x) {
        UI::MeshBuilder mesh;
        // A quad of 8 x 8 stands for a letter and is passed through the view directly. Placed 4
        // before an edge it lies half outside; if it is dropped, no indices remain.
        mesh.AddQuad({x, 0}, {x + 8, 8}, {0, 0}, {1, 1}, Color::black);
        shown->GetComponent<UI::TypedTextView>()->ModifyMesh(mesh);
        return !mesh.Indices().empty();
    };
    EXPECT_TRUE(isDrawn(rect.x - 4));
    EXPECT_FALSE(isDrawn(rect.GetXMax() - 4));
}

TEST_F(InputFieldTest, LongTextsFollowTheCaret) {
    field->SetText("The quick brown fox jumps over the lazy dog");
    Tap({60, 115});
    // The text is wider than its 100 pixels, so going to the end has to shift it. The drag to the
    // left then selects backwards within the shifted text.
    Press({KeyCode::End});
    Touch(TouchPhase::Began, {70, 115});
    Touch(TouchPhase::Moved, {30, 115});
    Touch(TouchPhase::Ended, {30, 115});
    InputField& lines = MakeControl<InputField>({140, 50, 110, 50});
    Text& text = Make<Text>(lines, {5, 5, 100, 40});
    text.SetColor(Color::black);
    lines.SetTextComponent(&text);
    lines.SetLineType(InputField::LineType::MultiLineNewline);
    lines.SetText("First line\nsecond\nthird\nfourth");
    Frame::Run();
    ExpectPicture("InputFields");

    // What an input method has not finished yet stands underlined in the text, but is no part of it.
    Press({KeyCode::End});
    SDL_Event event{.edit = {.type = SDL_TEXTEDITING, .text = "ni hao"}};
    SDL_PushEvent(&event);
    Frame::Run();
    EXPECT_EQ(field->GetText(), "The quick brown fox jumps over the lazy dog");
    ExpectPicture("Composition");
    // The finished text takes the place of the unfinished one, so "ni hao" must leave no trace in
    // what is shown.
    Input::Type("你好");
    Frame::Run();
    EXPECT_EQ(shown->GetText(), "The quick brown fox jumps over the lazy dog你好");
}

} // namespace Engine
