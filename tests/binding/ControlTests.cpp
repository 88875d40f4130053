/*
 * Drives the bound UI controls from scripts and checks which calls and values come out. A test
 * builds controls with Make, registers hear as the listener, sets a value or raises an event, and
 * compares the text that Heard hands back. Two tests read values as well: structs and rectangles,
 * and a tween stepped frame by frame.
 */
#include "binding/LuaBinder.h"
#include "engine/platform/Time.h"
#include "engine/tween/TweenSystem.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "script/ScriptTest.h"

using namespace Engine;

namespace {

// hear writes its arguments, up to the first nil, as "type value; " and closes the call with "| ",
// so a call without arguments leaves a bare "| ".
struct ControlScriptTest : ScriptTest {
    ControlScriptTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        Run(R"(
            UI = Engine.UI
            thing = Engine.SceneObject.New("thing")
            function Make(class) return Engine.SceneObject.New(""):AddComponent(typeof(class)) end
            heard = ""
            function hear(...)
                for _, value in ipairs({...}) do heard = heard .. type(value) .. " " .. tostring(value) .. "; " end
                heard = heard .. "| "
            end)");
    }
    // Empties heard as it reads it, so an expectation sees only the calls since the one before.
    std::string Heard() {
        const std::string text = Get("heard");
        Run("heard = ''");
        return text;
    }
};

TEST_F(ControlScriptTest, ListenersGetTheirArguments) {
    Run(R"(
        local button, toggle, slider = Make(UI.Button), Make(UI.Toggle), Make(UI.Slider)
        button.onClick:AddListener(hear)
        button:OnPointerClick(Engine.EventSystems.PointerEventData.New())
        toggle.onValueChanged:AddListener(hear)
        toggle.isOn = true
        slider.onValueChanged:AddListener(Engine.Events.EngineAction_float(hear))
        slider.value = 0.5)");
    EXPECT_EQ(Heard(), "| boolean true; | number 0.5; | ");
    // Three options come in by two routes, a table and a typed list, so setting value to 7 ends on
    // the last index, 2. options counts from 0, hence "two" at index 1.
    Run(R"(
        local dropdown, field, list = Make(UI.Dropdown), Make(UI.InputField), Make(UI.ScrollRect)
        dropdown.onValueChanged:AddListener(hear)
        dropdown:AddOptions({"one", UI.Dropdown.OptionData.New("two")})
        local more = Sys.Collections.Generic.List_string.New()
        more:Add("three")
        dropdown:AddOptions(more)
        dropdown.value = 7
        hear(dropdown.options[1].text, dropdown.options.Length)
        dropdown.options[1].text = "changed"
        assert(dropdown.options[1].text == "changed" and dropdown.options[1] == dropdown.options[1])
        field.onValueChanged:AddListener(hear)
        field.text = "name"
        list.onValueChanged:AddListener(function(place) hear(place.x) end)
        list.onValueChanged:Invoke(Vector2.New(1, 0)))");
    EXPECT_EQ(Heard(), "number 2; | string two; number 3; | string name; | number 1; | ");
}

TEST_F(ControlScriptTest, TheSameFunctionIsTheSameListener) {
    // The first Invoke is silent because hear was taken out again. The second AddClickListener
    // replaces the first, and the new event object starts without listeners. The toggle's listener
    // sets isOn itself and must not be called again by that.
    Run(R"(
        button = Make(UI.Button)
        button.onClick:AddListener(hear)
        button.onClick:RemoveListener(hear)
        button.onClick:Invoke()
        button:AddClickListener(function() hear("first") end)
        button:AddClickListener(function() hear("second") end)
        button.onClick:Invoke()
        button.onClick = UI.Button.ButtonClickedEvent.New()
        button.onClick:Invoke()
        toggle = Make(UI.Toggle)
        toggle:AddClickListener(function(on) hear(on) toggle.isOn = false toggle.isOn = true end)
        toggle.isOn = true)");
    EXPECT_EQ(Heard(), "string second; | boolean true; | ");
    EXPECT_EQ(ErrorOf("button.onClick:AddListener(1)").find("test:1: bad argument #1 to 'AddListener'"), 0u);
}

TEST_F(ControlScriptTest, ValuesOfControlsTravel) {
    // The point (105, 52) lies (5, 2) from the anchored position (100, 50), which gives the final
    // "52". The last argument only holds the place of the point, which comes back as a second
    // result.
    Run(R"(
        selectable = Make(UI.Button)
        local colors = selectable.colors
        colors.disabledColor = Color.red
        selectable.colors = colors
        selectable.transition = UI.Selectable.Transition.None
        rectangle = Make(UI.Image).rectTransform
        rectangle.sizeDelta = Vector2.New(30, 20)
        rectangle.anchoredPosition = Vector2.New(100, 50)
        width, height = rectangle:GetRectSize(0, 0)
        inside, place = Engine.RectTransformUtility.ScreenPointToLocalPointInRectangle(rectangle, Vector2.New(105, 52), nil, 0))");
    EXPECT_EQ(
        Get("tostring(selectable.colors.disabledColor == Color.red) .. width .. ' ' .. height .. tostring(inside) .. place.x .. place.y"),
        "true30 20true52");
    EXPECT_EQ(ErrorOf("Engine.RectTransformUtility.ScreenPointToLocalPointInRectangle(rectangle, Vector2.zero, nil)"),
              "test:1: no overload for method takes '3' arguments: expected (Engine.RectTransform, Vector2, Engine.Camera, nil)");
}

TEST_F(ControlScriptTest, ValuesRunOnWithoutTheirControl) {
    // Four frames to the second make each frame last 0.25 s, whatever the real clock says.
    Time::captureFramerate = 4;
    const auto frame = [] {
        Time::NextFrame();
        Tweening::TweenSystem::Step();
        Tweening::TweenSystem::StepLate();
        Tweening::TweenSystem::Sweep();
    };
    Run("slider = Make(UI.Slider) slider.value = 0.5 slider:DoValueLiner(0, 1, 1, function() hear('done') end, true)");
    frame(); // which shows the start
    frame();
    // A quarter of the way from 0.5 to 1: 0.5 + 0.25 * 0.5.
    EXPECT_EQ(Get("slider.value"), "0.625");
    Run("Engine.Object.DestroyNow(slider.sceneObject)");
    // Three more quarters complete the second, and the callback must come though the slider is
    // gone.
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_EQ(Heard(), "string done; | ");
    // The setting is static and would carry over into later tests.
    Time::captureFramerate = 0;
}

} // namespace
