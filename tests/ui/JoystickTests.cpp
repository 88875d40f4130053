/*
 * Checks the on-screen joystick from touches to callbacks. Faked touches pass through the gesture
 * input, which the fixture runs in the input phase, to the stick, whose callbacks append words to
 * one shared string. Tests compare this record, the place of the ring and the thumb, and who owns
 * the finger. Heard empties the record, so each check covers only what came since the last one.
 */
#include "support/pictures/UiTest.h"

#include "engine/gestures/GestureInput.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "ui/touch/UIJoystick.h"

using namespace Engine;
using Client::UIJoystick;
using Mode = UIJoystick::JoystickMode;

namespace {

// A ring of 100 x 100 pixels, its centre at (100, 100).
struct JoystickTest : UiTest {
    // Static because the callbacks are plain function pointers and have no fixture to write to. It
    // outlives a test, so MakeStick clears it.
    static inline std::string heard;
    Canvas& canvas = MakeCanvas();
    RectTransform& ring = MakeRect(canvas, {50, 50, 100, 100}, "Ring");
    UIJoystick* stick = nullptr;

    JoystickTest() {
        UseScreen(400, 300);
        // The leading colons matter: inside the fixture Touch alone is the method that sends a
        // touch, not the namespace.
        Frame::At(Phase::Input, "gestures", &::Touch::GestureInput::Step);
        Time::captureFramerate = 20;
        SceneObject::Make("Gestures")->AddComponent<::Touch::GestureInput>();
    }
    ~JoystickTest() override {
        Time::captureFramerate = 0;
        SceneManager::UnloadAll();
    }

    UIJoystick& MakeStick(Mode mode, bool isAutoFade = false) {
        SceneObject& object = *SceneObject::Make("Stick", canvas.transform);
        // The stick sleeps while its fields are set, so that it finds all of them when it wakes.
        // The frame at the end lets it settle, and whatever it reported by then is dropped.
        object.SetActive(false);
        stick = object.AddComponent<UIJoystick>();
        stick->visibleRoot = ring.sceneObject;
        stick->thumb = &MakeRect(ring, {40, 40, 20, 20}, "thumb");
        stick->bg = &MakeRect(ring, {0, 0, 100, 100}, "bg");
        stick->radius = 50;
        stick->mode = mode;
        stick->rotateBG = true;
        stick->isAutoFade = isAutoFade;
        stick->SetDynamicRange(0.5f);
        stick->OnDragBegin = +[](float, float) { heard += "begin "; };
        stick->OnDragUpdate = +[](float x, float y) { heard += Text(x) + "," + Text(y) + " "; };
        stick->OnDragEnd = +[](float, float) { heard += "end "; };
        stick->OnIsTouched = +[](bool isTouched, int finger) { heard += (isTouched ? "taken" : "free") + std::to_string(finger) + " "; };
        object.SetActive(true);
        Frame::Run();
        heard.clear();
        return *stick;
    }
    static std::string Text(float number) { return std::to_string(std::lround(number)); }
    static std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(JoystickTest, OneFingerSteersAndTheOthersDoNot) {
    MakeStick(Mode::Fixed);
    Touch(TouchPhase::Began, {300, 100}, 0);
    Touch(TouchPhase::Began, {100, 110}, 1);
    // The finger at 300, 100 is off the ring and is passed over, so the second one takes the
    // stick. The numbers are its distance from the centre: 100 - 100 = 0 and 110 - 100 = 10.
    EXPECT_EQ(Heard(), "taken1 begin 0,10 ");
    Touch(TouchPhase::Moved, {200, 100}, 1);
    Touch(TouchPhase::Began, {100, 100}, 2);
    Touch(TouchPhase::Moved, {310, 140}, 0);
    // The finger is 100 pixels to the right, but the radius holds the value at 50. Finger 2 lands
    // on the ring while it is taken and changes nothing.
    EXPECT_EQ(Heard(), "50,0 ") << "every 0.1 seconds, at most as far as the ring";
    EXPECT_NEAR(stick->thumb->GetLocalPosition().x, 50, 0.001f);
    EXPECT_NEAR(stick->bg->GetLocalEulerAngles().z, 90, 0.001f);
    Touch(TouchPhase::Ended, {100, 100}, 2);
    Touch(TouchPhase::Ended, {310, 140}, 0);
    // Drops the updates that kept coming while the other fingers were lifted.
    Heard();
    Touch(TouchPhase::Ended, {200, 100}, 1);
    // The number -1 stands for no finger, and the stick is free before the end of the drag is
    // told.
    EXPECT_EQ(Heard(), "free-1 end ");
    EXPECT_EQ(stick->thumb->GetLocalPosition(), Vector3());
}

TEST_F(JoystickTest, ASecondFingerTurnsTheCamera) {
    MakeStick(Mode::Fixed);
    ring.sceneObject->AddComponent<UI::Image>(); // fingers on it belong to the screen
    ::Touch::GestureInput::On_Swipe += ::Touch::HandlerOf<::Touch::EvtType::Swipe>(
        +[](::Touch::Gesture* gesture) { heard += "turn" + std::to_string(gesture->fingerIndex) + " "; });
    // Drag updates would clutter the record, and the stick has to work without this callback.
    stick->OnDragUpdate = nullptr;
    Frame::Run();
    Touch(TouchPhase::Began, {100, 100}, 0);
    Touch(TouchPhase::Began, {300, 100}, 1);
    for (const float way : {20, 40}) {
        // Input::Touch adds the first finger's move to the frame of the next call, so both fingers
        // move together.
        Input::Touch(0, TouchPhase::Moved, {100 + way, 100});
        Touch(TouchPhase::Moved, {300, 100 + way}, 1);
    }
    EXPECT_EQ(Heard(), "taken0 begin turn1 ");
    EXPECT_EQ(stick->thumb->GetLocalPosition(), (Vector3{40, 0, 0}));
    Touch(TouchPhase::Ended, {300, 140}, 1);
    Touch(TouchPhase::Ended, {140, 100}, 0);
    ::Touch::GestureInput::ForgetHandlers();
}

TEST_F(JoystickTest, ItComesToTheFingerWhereItMay) {
    MakeStick(Mode::LocalDynamic);
    Touch(TouchPhase::Began, {250, 100});
    Touch(TouchPhase::Ended, {250, 100});
    EXPECT_EQ(Heard(), "") << "beside the corner the finger has to come to it";
    Touch(TouchPhase::Began, {30, 180});
    EXPECT_EQ(ring.GetPosition(), (Vector3{30, 180, 0}));
    Touch(TouchPhase::Ended, {30, 180});
    // On release the ring goes back to the place it had before the touch.
    EXPECT_EQ(ring.GetPosition(), (Vector3{100, 100, 0}));
}

TEST_F(JoystickTest, AFadingOneHearsSwipesWhileHidden) {
    UIJoystick& joystick = MakeStick(Mode::Dynamic, true);
    EXPECT_FALSE(ring.sceneObject->IsActiveSelf());
    // Added beside the recording callback, which still runs. It cannot capture the stick and so
    // looks it up in the scene.
    joystick.OnIsTouched += +[](bool isTouched, int) { FindObjectOfType<UIJoystick>()->visibleRoot->SetActive(isTouched); };
    Touch(TouchPhase::Began, {300, 200});
    EXPECT_EQ(Heard(), "");
    Touch(TouchPhase::Moved, {330, 200});
    Touch(TouchPhase::Moved, {330, 230});
    // Only the first 13 characters are compared, which is the length of the expected words; drag
    // values may follow them.
    EXPECT_EQ(Heard().substr(0, 13), "taken0 begin ");
    // The ring appears where the finger first came down, not where the swipe had got to when it
    // was recognised.
    EXPECT_EQ(ring.GetPosition(), (Vector3{300, 200, 0}));
    Touch(TouchPhase::Canceled, {330, 230});
    EXPECT_EQ(Heard(), "free-1 end ");
    EXPECT_FALSE(ring.sceneObject->IsActiveSelf());
}

TEST_F(JoystickTest, ItLetsGoWithItsSceneAndWithItself) {
    MakeStick(Mode::LocalDynamic);
    Touch(TouchPhase::Began, {30, 180});
    Heard();
    // A change of scene ends the drag though the finger is still down, so lifting it later must
    // not report a second end.
    Raise(SceneManager::activeSceneChanged, Scene(), Scene());
    EXPECT_EQ(Heard(), "free-1 end ");
    EXPECT_EQ(ring.GetPosition(), (Vector3{100, 100, 0}));
    Touch(TouchPhase::Ended, {30, 180});
    EXPECT_EQ(Heard(), "");

    Touch(TouchPhase::Began, {30, 180});
    Heard();
    // The stick is a child of the canvas and dies with it in the middle of a drag. It still has to
    // report the release, and it must leave no handler in the static events, which would otherwise
    // call a destroyed object.
    DestroyNow(canvas.sceneObject);
    EXPECT_EQ(Heard(), "free-1 end ");
    Touch(TouchPhase::Ended, {30, 180});
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(::Touch::GestureInput::On_TouchStart || ::Touch::GestureInput::On_Cancel || SceneManager::activeSceneChanged);
}

} // namespace
