/*
 * Feeds touches, keys, texts and SDL events into the engine and checks what each frame makes of
 * them. Events wait in a queue until WindowEvents::Read takes them, so everything sent between two
 * reads belongs together, though parts of it may be put off to a later frame. The fixture's Frame
 * does one such read and writes touches and pointer changes as text. Components hear of focus and
 * pause only through WindowEvents::TellComponents, which the focus test calls after each read.
 * Screen and Input keep static state that outlives a test.
 */
#include "engine/input/Input.h"

#include "engine/input/DeviceKeys.h"
#include "engine/input/WindowEvents.h"
#include "engine/platform/Application.h"
#include "engine/platform/DeviceState.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Callbacks.h"
#include "engine/scene/SceneObject.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <sstream>

using namespace Engine;

namespace {

struct InputTest : testing::Test {
    InputTest() { WindowEvents::Start(); }
    ~InputTest() override { WindowEvents::Stop(); }

    // What a frame shows: touches as "number phase x,y", changes as "kind pointer x,y".
    static std::string Frame() {
        WindowEvents::Read();
        std::ostringstream text;
        const auto point = [&](const Vector2& at) { text << std::lround(at.x) << "," << std::lround(at.y) << " "; };
        for (const TouchPoint& touch : Input::GetTouches()) {
            // Indexed by the phase's value, so the order here has to follow TouchPhase. The names
            // of the changes below depend on their kinds in the same way.
            constexpr const char* phases[] = {"began ", "moved ", "rests ", "ended ", "cancelled "};
            text << touch.fingerId << phases[static_cast<size_t>(touch.phase)];
            point(touch.position);
        }
        text << "|";
        for (const PointerChange& change : Input::PointerChanges()) {
            constexpr const char* kinds[] = {" press", " move", " release", " cancel", " wheel"};
            text << kinds[change.kind] << change.pointer << " ";
            point(change.position);
        }
        return text.str();
    }
    // Takes y as SDL counts it, from the top. SDL_Event is a union, so only the member that
    // belongs to the type may be filled. SDL copies the event into its queue, so a local one will
    // do.
    static void Mouse(uint32_t type, int x, int y, uint8_t button = SDL_BUTTON_LEFT) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION)
            event.motion.x = x, event.motion.y = y;
        else
            event.button.x = x, event.button.y = y, event.button.button = button;
        SDL_PushEvent(&event);
    }
};

TEST_F(InputTest, AFingerShowsOnePhaseAFrame) {
    // Five events come at once, but a touch has a single phase in a frame. Began and Moved merge
    // into a beginning at the last position, Ended waits for the next frame, and finger 8 waits
    // until finger 7 is done. The changes still list each step.
    Input::Touch(7, TouchPhase::Began, {10, 20});
    Input::Touch(7, TouchPhase::Moved, {12, 20});
    Input::Touch(7, TouchPhase::Ended, {12, 20});
    Input::Touch(8, TouchPhase::Began, {10, 20});
    Input::Touch(8, TouchPhase::Ended, {10, 20});
    EXPECT_EQ(Frame(), "0began 12,20 | press0 10,20  move0 12,20 ");
    EXPECT_TRUE(Input::GetMouseButtonDown(0) && Input::GetMouseButton(0));
    // From 10 to 12 within the frame in which it began.
    EXPECT_EQ(Input::GetTouches()[0].deltaPosition, (Vector2{2, 0}));
    EXPECT_EQ(Frame(), "0ended 12,20 | release0 12,20 ");
    EXPECT_TRUE(Input::GetMouseButtonUp(0) && !Input::GetMouseButton(0));
    EXPECT_EQ(Frame(), "0began 10,20 | press0 10,20 ") << "the second of two quick taps is the same finger";
    EXPECT_EQ(Frame(), "0ended 10,20 | release0 10,20 ");
    EXPECT_EQ(Frame(), "|");
}

TEST_F(InputTest, FingersKeepTheirNumbers) {
    // The device's own numbers become 0, 1 and 2 in the order of arrival.
    for (int finger : {100, 101, 102}) Input::Touch(finger, TouchPhase::Began, {1.0f * static_cast<float>(finger), 0});
    EXPECT_EQ(Frame(), "0began 100,0 1began 101,0 2began 102,0 | press0 100,0  press1 101,0  press2 102,0 ");
    Input::Touch(101, TouchPhase::Ended, {101, 0});
    Input::Touch(102, TouchPhase::Moved, {110, 5});
    // Two moves in a frame become one change, at the last place.
    Input::Touch(102, TouchPhase::Moved, {120, 5});
    EXPECT_EQ(Frame(), "0rests 100,0 1ended 101,0 2moved 120,5 | release1 101,0  move2 120,5 ");
    EXPECT_EQ(Input::GetMousePosition(), (Vector3{100, 0, 0}));
    // Finger 101 has ended and left number 1 free, so this one gets it. The list keeps the order
    // of arrival, which puts it behind number 2.
    Input::Touch(103, TouchPhase::Began, {103, 0});
    EXPECT_EQ(Frame(), "0rests 100,0 2rests 120,5 1began 103,0 | press1 103,0 ");
}

TEST_F(InputTest, TheLeftButtonIsAFingerWhileNoRealOneIsDown) {
    // SDL counts rows from the top and the engine from the bottom, so top - 5 arrives as 5.
    const int top = Screen::GetHeight() - 1;
    Mouse(SDL_MOUSEMOTION, 5, top - 5);
    EXPECT_EQ(Frame(), "| move0 5,5 ");
    Mouse(SDL_MOUSEBUTTONDOWN, 6, top - 6);
    // The right button is pointer -2 among the changes and button 1 for GetMouseButtonDown, and it
    // makes no touch.
    Mouse(SDL_MOUSEBUTTONDOWN, 6, top - 6, SDL_BUTTON_RIGHT);
    EXPECT_EQ(Frame(), "0began 6,6 | press0 6,6  press-2 6,6 ");
    EXPECT_TRUE(Input::GetMouseButtonDown(1));
    // The right button is still down, so a move is reported for both pointers. The real finger
    // that follows has to wait until the left button has ended as a touch.
    Mouse(SDL_MOUSEMOTION, 7, top - 7);
    Mouse(SDL_MOUSEBUTTONUP, 7, top - 7);
    Input::Touch(1, TouchPhase::Began, {50, 50});
    EXPECT_EQ(Frame(), "0ended 7,7 | move0 7,7  move-2 7,7  release0 7,7 ");
    Mouse(SDL_MOUSEMOTION, 9, top - 9);
    // Neither the move nor the press shows while a real finger is down, and the number of touches
    // stays at 1.
    Mouse(SDL_MOUSEBUTTONDOWN, 9, top - 9);
    EXPECT_EQ(Frame(), "0began 50,50 | press0 50,50 ") << "the mouse rests now";
    EXPECT_EQ(Input::GetTouchCount(), 1);
}

TEST_F(InputTest, TheScreenFollowsTheWindowThatThePlayerResizes) {
    const int width = Screen::GetWidth(), height = Screen::GetHeight();
    SDL_Event event{};
    event.type = SDL_WINDOWEVENT;
    event.window.event = SDL_WINDOWEVENT_SIZE_CHANGED;
    event.window.data1 = 900, event.window.data2 = 800;
    SDL_PushEvent(&event);
    Frame();
    EXPECT_EQ(Screen::GetWidth(), 900);
    EXPECT_EQ(Screen::GetHeight(), 800);
    // From here on the size set by the game wins over what the window reports, until Reset returns
    // to the window's 900.
    Screen::SetGameResolution(1000, 600);
    SDL_PushEvent(&event); // as after full screen
    Frame();
    EXPECT_EQ(Screen::GetWidth(), 1000) << "what scripts have set since holds";
    Screen::Reset();
    EXPECT_EQ(Screen::GetWidth(), 900) << "until a restart";
    // Restores the size, which is shared with the other tests.
    Screen::SetResolution(width, height);

    // Compared with its earlier value, as the counter is static and need not start at 0.
    const int turns = Screen::turns;
    event.type = SDL_DISPLAYEVENT;
    event.display.event = SDL_DISPLAYEVENT_ORIENTATION;
    SDL_PushEvent(&event);
    Frame();
    EXPECT_EQ(Screen::turns, turns + 1);
}

struct FocusNoter : Behaviour {
    ENGINE_TYPE(FocusNoter, Behaviour)

public:
    std::string log;
    // Asks for the W key at the moment the focus goes. If it still counts as held, the log says
    // so, and the comparison at the end of the test fails.
    void OnApplicationFocus(bool has) override { log += has ? "focus " : Input::GetKey(KeyCode::W) ? "too early " : "away "; }
    void OnApplicationPause(bool is) override { log += is ? "pause " : "on "; }
};
ENGINE_DESCRIBE(FocusNoter) {}

TEST_F(InputTest, LosingTheFocusEndsAllInputFirst) {
    const Ref<SceneObject> object = SceneObject::Make();
    auto* noter = object->AddComponent<FocusNoter>();
    const auto frame = [&] {
        const std::string seen = Frame();
        WindowEvents::TellComponents();
        return seen;
    };
    Input::Key(KeyCode::W, true);
    frame();
    Input::Touch(1, TouchPhase::Began, {5, 5});
    // Sent in the same frame as the finger's beginning. The loss is put off by a frame, so that
    // the touch is seen to begin before it is cancelled.
    Input::Focus(false);
    EXPECT_EQ(frame(), "0began 5,5 | press0 5,5 ");
    EXPECT_EQ(noter->log, "") << "the finger has to be seen first";
    EXPECT_EQ(frame(), "0cancelled 5,5 | cancel0 5,5 ");
    EXPECT_TRUE(Input::GetKeyUp(KeyCode::W) && !Application::isFocused);
    // The finger was already cancelled, so its late end must leave no trace.
    Input::Touch(1, TouchPhase::Ended, {5, 5});
    Input::Focus(true);
    EXPECT_EQ(frame(), "|");
    SDL_Event event{};
    for (uint32_t type : {SDL_APP_DIDENTERBACKGROUND, SDL_APP_DIDENTERFOREGROUND}) {
        event.type = type;
        SDL_PushEvent(&event);
        frame();
    }
    // Going to the background takes the focus before it pauses, and coming back undoes both in the
    // opposite order.
    EXPECT_EQ(noter->log, "away focus away pause on focus ");
    // Removes the component at once, so that it is not told of later changes.
    DestroyNow(object.Get());
    Objects::Sweep();
}

TEST_F(InputTest, KeysAndTextsKeepTheirOrder) {
    Input::Key(KeyCode::LeftControl, true);
    Input::Key(KeyCode::A, true);
    Input::Key(KeyCode::A, false);
    Input::Key(KeyCode::LeftControl, false);
    // A Chinese character takes three bytes in UTF-8, so this is 6 + 40 + 3 = 49 bytes long.
    const std::string longText = "名字" + std::string(40, 'x') + "名"; // more than one event takes
    Input::Type(longText);
    Input::Key(KeyCode::Backspace, true);
    Input::Type("b");
    WindowEvents::Read();
    // Pressed and released within one frame: both changes are seen, though the key is no longer
    // down.
    EXPECT_TRUE(Input::GetKeyDown(KeyCode::A) && Input::GetKeyUp(KeyCode::A) && !Input::GetKey(KeyCode::A));
    EXPECT_FALSE(Input::GetKey(static_cast<KeyCode>(100000)));
    const auto presses = Input::KeyPresses();
    ASSERT_EQ(presses.size(), 3u);
    // Control was up again before the frame was read, so each press has to remember the modifiers
    // of its own moment.
    EXPECT_TRUE(presses[1].key == KeyCode::A && presses[1].control && !presses[1].shift);
    // typedBefore counts the bytes typed before the press, here 49. It tells a reader of the text
    // that Backspace comes before the b.
    EXPECT_TRUE(presses[2].key == KeyCode::Backspace && !presses[2].control && presses[2].typedBefore == longText.size());
    EXPECT_EQ(Input::GetTypedText(), longText + "b");
    WindowEvents::Read();
    EXPECT_TRUE(Input::GetTypedText().empty() && Input::KeyPresses().empty() && Input::GetKey(KeyCode::Backspace));
}

TEST_F(InputTest, EveryKeyOfScriptsComesFromTheDevice) {
    for (int code = 1; code <= static_cast<int>(KeyCode::Menu); ++code) {
        const auto key = static_cast<KeyCode>(code);
        const int32_t onDevice = DeviceKeys::ToCode(key);
        // A key that the device lacks has code 0 and is passed over. For the others the way there
        // and back must end at the same key, so no two may share a code.
        EXPECT_TRUE(!onDevice || DeviceKeys::ToKey(onDevice) == key) << code;
    }
    // The loop above would accept 0 for these as well, so they are checked by name.
    for (KeyCode key : {KeyCode::F12, KeyCode::PageDown, KeyCode::Break, KeyCode::LeftAlt}) EXPECT_NE(DeviceKeys::ToCode(key), 0);
    EXPECT_EQ(DeviceKeys::ToKey(SDLK_AC_BACK), KeyCode::Escape);
}

TEST_F(InputTest, TheDeviceTellsWhereGravityPulls) {
    SDL_Event event{};
    event.type = SDL_SENSORUPDATE;
    // At rest the sensor reports an upward push of one standard gravity. The engine gives the
    // direction of the pull in units of that gravity, hence -1.
    event.sensor.data[1] = SDL_STANDARD_GRAVITY;
    SDL_PushEvent(&event);
    WindowEvents::Read();
    EXPECT_EQ(DeviceState::acceleration, (Vector3{0, -1, 0}));
}

TEST_F(InputTest, TextInputOpensAndCloses) {
    EXPECT_FALSE(Input::IsTextInputOpen());
    Input::StartTextInput({10, 10, 100, 20});
    EXPECT_TRUE(Input::IsTextInputOpen());
    Input::StopTextInput();
    EXPECT_FALSE(Input::IsTextInputOpen());
}

} // namespace
