#include "binding/LuaBinder.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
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
    EXPECT_EQ(Get("Engine.Input.touchCount .. tostring(Engine.Input.mousePosition)"), "1(30.00, 40.00, 0.00)");
}

} // namespace
