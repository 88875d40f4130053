/*
 * Feeds made-up keys and touches to the window events and checks what Lua scripts see of them,
 * through Engine.Input and through the events of GestureInput. The fixture binds the classes
 * before it starts the script state, then starts the window events that its destructor stops. Key
 * and Touch come before WindowEvents::Read, and gestures need a GestureInput::Step after that.
 */
#include "binding/LuaBinder.h"
#include "engine/gestures/GestureInput.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/scene/SceneObject.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

struct InputBindingTest : ScriptTest {
    InputBindingTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        WindowEvents::Start();
    }
    ~InputBindingTest() override { WindowEvents::Stop(); }
};

TEST_F(InputBindingTest, ScriptsAskForKeysAndFingers) {
    Input::Key(KeyCode::F5, true);
    Input::Touch(1, TouchPhase::Began, {30, 40});
    WindowEvents::Read();
    EXPECT_TRUE(Get<bool>("Engine.Input.GetKeyDown(Engine.KeyCode.F5) and Engine.Input.GetMouseButtonDown(0) and "
                          "not Engine.Input.GetKey(Engine.KeyCode.A) and Engine.Input.location ~= nil"));
    // One finger at {30, 40} also acts as the mouse: button 0 goes down, and the position gains a
    // z of 0.
    EXPECT_EQ(Get("Engine.Input.touchCount .. tostring(Engine.Input.mousePosition)"), "1(30.00, 40.00, 0.00)");
}

TEST_F(InputBindingTest, ScriptsListenToGestures) {
    const Ref<SceneObject> object = SceneObject::Make();
    object->AddComponent<::Touch::GestureInput>();
    const auto touch = [](TouchPhase phase, const Vector2& position) {
        Input::Touch(0, phase, position);
        WindowEvents::Read();
        ::Touch::GestureInput::Step();
    };
    Run(R"(
        log, camera = "", { angle = 0 }
        function camera:Swipe(gesture) self.angle = self.angle + gesture.swipeVector.x end
        tap = function(gesture) log = log .. tostring(gesture.position) .. gesture.type:ToInt() last = gesture:Clone() end
        GestureInput.On_SimpleTap = GestureInput.On_SimpleTap + tap
        swipe = GestureInput.SwipeHandler(camera.Swipe, camera)
        GestureInput.On_Swipe = GestureInput.On_Swipe + swipe)");
    touch(TouchPhase::Began, {30, 40});
    touch(TouchPhase::Ended, {30, 40});
    // Zero counts as false, so the leading 0 begins the touch, while 20, 50 and 90 move it.
    for (const float x : {0, 20, 50, 90}) touch(x ? TouchPhase::Moved : TouchPhase::Began, {x, 0});
    touch(TouchPhase::Ended, {90, 0});
    // After the tap's position come type 6, angle 70, finger 0 and no current gesture. The angle
    // is 30 + 40, from the moves to 50 and 90; the first move of 20 isn't in it.
    EXPECT_EQ(Get("log .. camera.angle .. last.fingerIndex .. tostring(GestureInput.current)"), "(30.00, 40.00)6700nil");
    // Removal takes the same values that were added, which is why the script keeps tap and swipe
    // in globals.
    Run("GestureInput.On_SimpleTap = GestureInput.On_SimpleTap - tap GestureInput.On_Swipe = GestureInput.On_Swipe - swipe "
        "GestureInput.instance.enable = false");
    EXPECT_FALSE(::Touch::GestureInput::On_SimpleTap || ::Touch::GestureInput::On_Swipe || ::Touch::GestureInput::Instance()->GetEnable());
    EXPECT_NE(ErrorOf("GestureInput.On_SimpleTap = tap").find("The event 'Touch.GestureInput.On_SimpleTap' can only"), std::string::npos);
    DestroyNow(object.Get());
}

} // namespace
