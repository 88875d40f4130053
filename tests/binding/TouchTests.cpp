/*
 * Checks the touch controls and followers of the interface from Lua. The tests call the handlers
 * directly instead of sending real touches. What the listeners receive goes through the Lua
 * function hear into one global text, so the text shows both the values and the order of the
 * calls.
 */
#include "binding/LuaBinder.h"
#include "engine/scene/Callbacks.h"
#include "script/ScriptTest.h"
#include "ui/motion/UIFollowTarget.h"
#include "ui/touch/UIJoystick.h"

using namespace Engine;

namespace {

struct TouchScriptTest : ScriptTest {
    TouchScriptTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        // A space follows each value, which is why the expected texts end in one. A nil would end
        // the loop over the values early.
        Run(R"(
            heard = ""
            function hear(...) for _, value in ipairs({...}) do heard = heard .. tostring(value) .. " " end end
            object = Engine.SceneObject.New("Thing"))");
    }
};

TEST_F(TouchScriptTest, ScriptsHearTheStick) {
    // The action made with hero passes it as self, so its name comes before the two numbers. The
    // listener added by method is heard before the one added to the event.
    Run(R"(
        stick = object:AddComponent(typeof(UIJoystick))
        hero = { move = function(self, x, y) hear(self.name, x, y) end, name = "hero" }
        stick:AddDragEndListener(Sys.Action_float_float(hero.move, hero))
        stick:AddIsTouchedListener(hear)
        stick:SetDynamicRange(0.5)
        stick.OnDragEnd = stick.OnDragEnd + function(x, y) hear("end", x, y) end)");
    FindObjectOfType<Client::UIJoystick>()->Release();
    EXPECT_EQ(Get("heard"), "hero 0 0 end 0 0 ");
}

TEST_F(TouchScriptTest, ScriptsSayWhomNamesFollow) {
    // The scale of a new object is 1 on each axis and serves as a ready offset, hence the 1 for y.
    // Binding the same object twice must give the same adapter.
    Run(R"(
        object:AddComponent(typeof(Engine.Canvas))
        name = object:AddComponent(typeof(UIFollowTarget))
        name.Target, name.Canvas, name.Offset = object.transform, object:GetComponent(typeof(Engine.Canvas)), object.transform.localScale
        distance = object:AddComponent(typeof(UIFollowDistance))
        distance.MinDistance, distance.MaxDistance, distance.TargetTransform = 5, 10, object.transform
        hear(distance.MaxDistance, name.Offset.y, SafeAreaAdpater.Bind(object) == SafeAreaAdpater.Bind(object)))");
    EXPECT_EQ(Get("heard"), "10 1 true ");
    EXPECT_TRUE(FindObjectOfType<Client::UIFollowTarget>()->canvas);
}

TEST_F(TouchScriptTest, ScriptsUseSurfacesThingsAndTabs) {
    // Pointer down and drag together give a single "begin". No end of the drag is sent: releasing
    // control must report it by itself.
    Run(R"(
        surface = PenetratableDragEventListener.Get(object.transform)
        surface.onBeginDrag = function(data) hear("begin", data.pointerId) end
        surface.onEndDrag = function(data) hear("end") end
        data = Engine.EventSystems.PointerEventData.New()
        surface:OnPointerDown(data)
        surface:OnDrag(data)
        surface:ReleaseControl()
        thing = object:AddComponent(typeof(UIDrag))
        thing:OnBeginDrag(data)
        thing:Resume()
        hear(object:AddComponent(typeof(ShrinkButton)):GetRedPoint()))");
    EXPECT_EQ(Get("heard"), "begin 0 end 0 ");
}

} // namespace
