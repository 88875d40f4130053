/*
 * Plays short texts of finger movements into the input system and compares the gestures that come
 * out, also as text. The handlers are static and append to one shared log, which Play hands over
 * and empties at its end. The fixture registers the recognizer's step for the input phase and
 * fixes the frame time, so counting frames is counting time. Later tests swap handlers, switch
 * inputs off or destroy them in the middle of a gesture.
 */
#include "engine/gestures/GestureInput.h"

#include "engine/input/WindowEvents.h"
#include "engine/platform/Time.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/UiTest.h"

#include <SDL.h>

#include <sstream>

using namespace Touch;

namespace {

// Plays recorded fingers on a screen with a panel at its left.
struct GestureTest : UiTest {
    static inline std::string log;
    GestureInput* input = SceneObject::Make("Gesture Input")->AddComponent<GestureInput>();

    // The panel covers x from 0 to 100, so a finger that comes down at 50 is on the interface and
    // one at 200 is in the world. At ten frames a second each frame lasts 0.1 seconds. The one
    // frame run here gets the scene going, and whatever it logs is dropped.
    GestureTest() {
        UseScreen(640, 480);
        MakeImage(MakeCanvas(), {0, 0, 100, 480});
        Frame::At(Phase::Input, "gestures", &GestureInput::Step);
        Time::captureFramerate = 10;
        GestureInput::On_SimpleTap = [](Gesture* g) { Note(*g, "tap"); };
        GestureInput::On_SwipeStart = [](Gesture* g) { Note(*g, "begin", g->swipeVector); };
        GestureInput::On_Swipe = [](Gesture* g) { Note(*g, "swipe", g->swipeVector); };
        GestureInput::On_SwipeEnd = [](Gesture* g) { Note(*g, "end", g->swipeVector); };
        GestureInput::On_Pinch = [](Gesture* g) { Note(*g, "pinch", {g->deltaPinch, 0}); };
        GestureInput::On_UIElementTouchUp = [](Gesture* g) { Note(*g, "ui-up"); };
        Frame::Run();
        log.clear();
    }
    // Handlers and frame rate are static and would otherwise reach into the next test.
    ~GestureTest() override {
        GestureInput::ForgetHandlers();
        Time::captureFramerate = 0;
    }

    // Writes for example "swipe0(10,10) ". A zero vector leaves out the brackets, which is why a
    // swipe that returns to its start ends as plain "end0".
    static void Note(const Gesture& gesture, const std::string& name, const Vector2& way = {}) {
        std::ostringstream text;
        text << name << gesture.fingerIndex;
        if (way != Vector2::zero) text << "(" << std::lround(way.x) << "," << std::lround(way.y) << ")";
        log += text.str() + " ";
    }

    // "0+200,100" finger 0 comes down there, ">" it moves, "-" it is lifted; "|" ends a frame, "x10" waits for ten, "!" takes the focus.
    static std::string Play(const std::string& recording) {
        std::istringstream words(recording);
        for (std::string word; words >> word;) {
            int finger, x, y, frames;
            char action;
            if (word == "|")
                Frame::Run();
            else if (word == "!")
                Input::Focus(false);
            else if (std::sscanf(word.c_str(), "x%d", &frames) == 1)
                while (frames--) Frame::Run();
            else if (std::sscanf(word.c_str(), "%d%c%d,%d", &finger, &action, &x, &y) == 4)
                Input::Touch(finger,
                             action == '+'   ? TouchPhase::Began
                             : action == '>' ? TouchPhase::Moved
                                             : TouchPhase::Ended,
                             {static_cast<float>(x), static_cast<float>(y)});
        }
        // Events that need another frame still belong to this recording. The focus comes back
        // afterwards, so that a recording with "!" does not spoil the next one.
        Frame::Run();
        Frame::Run();
        Input::Focus(true);
        Frame::Run();
        return std::exchange(log, {});
    }
};

// A swipe's vector is the way from the start when it begins and ends, and the step since the last
// frame in between. In "swipe" the finger's first 5 pixels are too few; at 215 it begins with
// (15,0), the move to 225,110 adds (10,10), and the end reports (25,10).
TEST_F(GestureTest, RecordedFingersGiveTheirGestures) {
    // In "pinch" the distance grows from 100 to 120, which gives 20; then both fingers move left
    // by 10 and nothing is reported, nor does the remaining finger start a swipe. In "stick and
    // camera" the first finger is already swiping when the second lands, so both swipe on their
    // own. A finger that came down on the panel stays with it, even when it leaves. "slow tap"
    // holds for 1.2 seconds, too long for a tap.
    const struct {
        const char *name, *recording, *gestures;
    } cases[] = {
        {"tap", "0+200,100 | | 0-203,100", "tap0 "},
        {"tap within a frame", "0+200,100 0-200,100", "tap0 "},
        {"two taps within a frame", "0+200,100 0-200,100 0+200,100 0-200,100 | |", "tap0 tap0 "},
        {"slow tap", "0+200,100 x12 0-200,100", ""},
        {"swipe", "0+200,100 | 0>205,100 | 0>215,100 | 0>225,110 | | 0-225,110", "begin0(15,0) swipe0(10,10) end0(25,10) "},
        {"flick", "0+200,100 | 0-260,100", "begin0(60,0) end0(60,0) "},
        {"there and back is no tap", "0+200,100 | 0>230,100 | 0-200,100", "begin0(30,0) swipe0(-30,0) end0 "},
        {"pinch", "0+200,100 | 1+300,100 | 1>320,100 | 0>190,100 1>310,100 | 0-190,100 | 1>400,100 | 1-400,100", "pinch0(20,0) "},
        {"stick and camera", "0+200,100 | 0>230,100 | 1+400,200 | 0>240,100 1>430,200 | 1>440,210 | 1-440,210 0-240,100",
         "begin0(30,0) swipe0(10,0) begin1(30,0) swipe1(10,10) end0(40,0) end1(40,10) "},
        {"on the panel", "0+50,100 | 0>250,100 | 0-250,100", "ui-up0 "},
        {"panel and world", "0+50,100 | 1+300,100 | 1>350,100 | 1-350,100 0-50,100", "begin1(50,0) ui-up0 end1(50,0) "},
        {"focus lost", "0+200,100 | 0>240,100 | ! | 0>300,100 | 0-300,100", "begin0(40,0) end0(40,0) "},
    };
    for (const auto& one : cases) EXPECT_EQ(Play(one.recording), one.gestures) << one.name;
}

TEST_F(GestureTest, EachPhaseHasItsEvent) {
    GestureInput::On_TouchStart = [](Gesture* g) { Note(*g, "start"); };
    GestureInput::On_TouchDown = [](Gesture* g) { Note(*g, "down"); };
    GestureInput::On_TouchUp = [](Gesture* g) { Note(*g, "up"); };
    GestureInput::On_Cancel = [](Gesture* g) { Note(*g, "cancel"); };
    GestureInput::On_OverUIElement = [](Gesture* g) { Note(*g, "over"); };
    // The frame of the touch reports both start and down, the frame of the lifting only up and
    // then the gesture.
    EXPECT_EQ(Play("0+200,100 | | 0-200,100"), "start0 down0 down0 up0 tap0 ");
    EXPECT_EQ(Play("0+50,100 | | 0-50,100"), "start0 down0 over0 down0 over0 up0 ui-up0 ");
    // Losing the focus cancels the touch: neither up nor tap follows.
    EXPECT_EQ(Play("0+200,100 | !"), "start0 down0 cancel0 ");
}

TEST_F(GestureTest, TheWheelPinches) {
    const auto turn = [] {
        SDL_Event event{};
        event.type = SDL_MOUSEWHEEL;
        // Two units back give -80, so one unit counts as 40 pixels of pinching. No finger needs to
        // be down.
        event.wheel.preciseY = -2;
        SDL_PushEvent(&event);
    };
    // The tap's own log is thrown away here, so that only the wheel's remains below.
    Play("0+200,100 | 0-200,100");
    turn();
    EXPECT_EQ(Play(""), "pinch0(-80,0) ");
}

TEST_F(GestureTest, SwitchingOffCancelsWhatIsUnderWay) {
    static GestureInput* running;
    running = input;
    // The input is switched off from within its own event. The swipe must still end, at the 40
    // pixels reached by then, and the later tap goes unheard.
    GestureInput::On_SwipeStart = [](Gesture*) { running->SetEnable(false); };
    EXPECT_EQ(Play("0+200,100 | 0>240,100 | 0>300,100 | 0-300,100 | 0+200,100 | 0-200,100"), "end0(40,0) ");
    input->SetEnable(true);
    GestureInput* other = SceneObject::Make()->AddComponent<GestureInput>();
    EXPECT_EQ(GestureInput::Instance(), other);
    // The newest input is the current one and destroys itself during its event. The older one
    // takes over, but not the finger already down: its move to 300 gives nothing, and only the
    // next touch is a tap again.
    GestureInput::On_SwipeStart = [](Gesture*) { DestroyNow(GestureInput::Instance()->sceneObject); };
    EXPECT_EQ(Play("0+200,100 | 0>240,100 | 0>300,100 | 0-300,100 | 0+200,100 | 0-200,100"), "end0(40,0) tap0 ");
    EXPECT_EQ(GestureInput::Instance(), input);
}

// A window that opens during a swipe, and goes as soon as that ends.
TEST_F(GestureTest, AnInputMayEndBeforeItHasBegun) {
    static Ref<SceneObject> window;
    GestureInput::On_SwipeStart = [](Gesture*) {
        window = SceneObject::Make("window");
        window->AddComponent<GestureInput>();
    };
    GestureInput::On_SwipeEnd = [](Gesture* g) {
        Note(*g, "end", g->swipeVector);
        // The new window's input takes over and thereby ends the running swipe at 40 pixels, so
        // this runs while that input is only just starting. The reference is emptied before the
        // window is destroyed.
        DestroyNow(std::exchange(window, nullptr).Get());
    };
    EXPECT_EQ(Play("0+200,100 | 0>240,100 | 0>300,100 | 0-300,100 | 0+200,100 | 0-200,100"), "end0(40,0) tap0 ");
    EXPECT_EQ(GestureInput::Instance(), input);
}

TEST_F(GestureTest, ListenersWithoutAnInputAreWarnedOnce) {
    DestroyNow(input->sceneObject);
    const std::vector<std::string> warning{R"([GestureInput] Touches have no effect: add { "GestureInput": {} } to an active object)"};
    EXPECT_EQ(Play("0+200,100 | 0-200,100 | 0+200,100 | 0-200,100"), "");
    EXPECT_EQ(std::exchange(complaints, {}), warning);
    const auto handlers = GestureInput::On_SimpleTap;
    // Forgetting the handlers also lets the warning come again, so the same handler is put back to
    // provoke it a second time.
    GestureInput::ForgetHandlers();
    GestureInput::On_SimpleTap = handlers;
    // A hundred steps without any touch must yield one warning, not a hundred.
    for (int i = 0; i < 100; ++i) GestureInput::Step();
    EXPECT_EQ(std::exchange(complaints, {}), warning) << "also before the first touch";
}

TEST_F(GestureTest, ARecordCanBeKept) {
    static Ref<Gesture> kept;
    // The clone has to survive the second recording, whose swipe must not change it. If the
    // current gesture were not the one passed in, nothing would be kept and the checks below could
    // not hold.
    GestureInput::On_SimpleTap = [](Gesture* g) { kept = GestureInput::current == g ? g->Clone() : nullptr; };
    Play("0+200,100 | | 0-200,100");
    Play("0+400,100 | 0>500,100 | 0-500,100");
    EXPECT_EQ(kept->position, (Vector2{200, 100}));
    // The finger comes down in the first frame and is lifted in the third, two frames of 0.1
    // seconds later.
    EXPECT_NEAR(kept->actionTime, 0.2f, 1e-5);
    EXPECT_EQ(kept->type, EvtType::SimpleTap);
    EXPECT_FALSE(GestureInput::current);
    // A static reference would otherwise outlive the test.
    kept = nullptr;
}

TEST_F(GestureTest, AMovingFingerCostsNoMemory) {
    // The fixture's handler builds strings, which would count as allocations.
    GestureInput::On_Swipe = [](Gesture*) {};
    const auto step = [](int x) {
        Input::Touch(0, x ? TouchPhase::Moved : TouchPhase::Began, {200.0f + 20 * static_cast<float>(x), 100});
        WindowEvents::Read();
        GestureInput::Step();
    };
    // The first steps may allocate: here the swipe begins and is logged. From then on every step
    // moves 20 pixels and must do without.
    for (int x = 0; x < 5; ++x) step(x);
    const size_t before = CountAllocations();
    for (int x = 5; x < 15; ++x) step(x);
    EXPECT_EQ(CountAllocations(), before);
}

} // namespace
