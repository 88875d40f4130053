/*
 * Checks how variables and events tie a screen to the scripts that drive it. Most tests write a
 * prefab as text, build it into a bundle, load it and make a screen of it; scripts or the test
 * then change variables in the screen's table, and binds pass the values on to images, texts and
 * controls. Events go the other way, from controls through the event table to listeners in
 * scripts. Warnings and errors are gathered in a log, which many tests compare as strictly as the
 * results. Frames are 0.05 s long, and the numbers expected of fades and sliders rest on that.
 */
#include "binding/LuaBinder.h"
#include "builder/ProjectFolder.h"
#include "engine/content/AssetBundle.h"
#include "engine/input/Input.h"
#include "engine/input/WindowEvents.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneManager.h"
#include "engine/ui/UiSystem.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "script/ScriptTest.h"
#include "ui/binding/BooleanBinds.h"
#include "ui/binding/EventBinds.h"
#include "ui/binding/ValueBinds.h"

using namespace Kestrom;

namespace {

// Lends the script state of a test fixture to other tests as a plain member. TestBody is empty
// because googletest requires one before an object of a fixture can be made.
struct ScriptState : ScriptTest {
    ScriptState() { Client::LuaBinder::Bind(*state); }
    void TestBody() override {}
};

// A screen that an author has made, and the scripts that drive it.
struct ScreenTest : ProjectFolder {
    ScriptState scripts;
    Ref<SceneObject> screen;
    // Static, as Note is a plain function without an object. It outlives each test, so the
    // constructor clears it.
    static inline std::vector<std::string> log; // warnings and errors

    ScreenTest() {
        WindowEvents::Start();
        // Within the input phase the events are read first, so the event system handles them in
        // the same frame.
        Frame::At(Phase::Input, "events", &WindowEvents::Read);
        Frame::At(Phase::Input, "keys", &EventSystems::EventSystem::Process);
        Frame::At(Phase::Late, "controls", &UiSystem::BeforeLate);
        Frame::AddSceneSteps();
        // 20 frames a second: a fade of 0.2 s takes 4 frames, and a speed of 2.5 a second moves
        // 0.125 in each.
        Time::captureFramerate = 20;
        log.clear();
        Debug::messageReceived += &Note;
    }
    ~ScreenTest() override {
        // The order matters: messages are no longer noted while things are taken down, the screen
        // is let go before the scenes are unloaded, and the bundles that its assets came from go
        // after that.
        Debug::messageReceived -= &Note;
        screen = nullptr;
        SceneManager::UnloadAll();
        AssetBundle::UnloadAllAssetBundles(true);
        Frame::Clear();
        WindowEvents::Stop();
        Time::captureFramerate = 0;
    }
    static void Note(const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) log.push_back(text);
    }

    // Writes the content as the prefab Shop, builds the project and makes a screen from the
    // bundle, which is then named Shop(Clone) in messages. Scripts find it as the global screen
    // and its table as variables. A failed ASSERT leaves only this method; the test that called it
    // goes on.
    void Open(const std::string& content) {
        Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1", "roots": ["assets"] })");
        Write("assets/screens/Shop.prefab", content);
        ASSERT_TRUE(Build()) << mistakes;
        const auto bundle = AssetBundle::LoadFromFile(options.out / "server/screens");
        ASSERT_TRUE(bundle);
        screen = Cast<SceneObject>(Instantiate(bundle->LoadAsset<SceneObject>("Shop").Get()));
        scripts.state->SetGlobal("screen", screen);
        scripts.Run("variables = screen:GetComponent(typeof(UIVariableTable))");
    }
    // The path starts below the screen, as in "Inner/Lamp", and must lead to an object, since the
    // result is used at once.
    SceneObject& At(const std::string& path) { return *screen->transform->Find(path)->sceneObject; }
};

TEST(UIVariable, ConvertsIntoItsTypeAndTellsOfRealChangesOnly) {
    static int changes;
    changes = 0;
    // Each case sets one value on a variable of the given type. Any number but zero is true, even
    // 0.0000001. Fractions are cut off towards zero, so -2.9 becomes -2. Text may have spaces
    // around it, and 9007199254740993, which is 2^53 + 1, must not pass through a double, which
    // can't hold it. Words other than a truth value, numbers beyond 64 bits and doubled signs are
    // refused.
    const struct {
        UIVariableType type;
        // The cases spell out std::string and int64_t so that the variant holds exactly the type
        // that is meant.
        std::variant<bool, int64_t, float, std::string> value;
        std::string text; // what it holds then; "error" if it is refused
    } cases[] = {
        {UIVariableType::Boolean, 0.0000001f, "True"},
        {UIVariableType::Boolean, std::string(" TRUE "), "True"},
        {UIVariableType::Boolean, std::string("yes"), "error"},
        {UIVariableType::Integer, -2.9f, "-2"},
        {UIVariableType::Integer, std::string(" 9007199254740993 "), "9007199254740993"},
        {UIVariableType::Integer, std::string("99999999999999999999"), "error"},
        {UIVariableType::Integer, std::string("+-5"), "error"},
        {UIVariableType::Float, true, "1"},
        {UIVariableType::Float, std::string("1e2"), "100"},
        {UIVariableType::String, true, "True"},
        {UIVariableType::String, int64_t{-5}, "-5"},
    };
    for (const auto& [type, value, text] : cases) {
        // A new variable for each case, so that none starts with the value of the one before. No
        // accepted case may equal the starting value, or the first set would tell nothing.
        const Ref<UIVariable> variable = New<UIVariable>(UIVariable::Authored{.type = type});
        variable->OnValueChanged += Sys::Action<>([] { ++changes; });
        const int before = changes;
        // Calls the SetValue that fits the type held in the case.
        const auto set = [&] { std::visit([&](const auto& one) { variable->SetValue(one); }, value); };
        if (text == "error") {
            // A refused value throws and leaves the listeners alone.
            EXPECT_ANY_THROW(set());
            EXPECT_EQ(changes, before);
            continue;
        }
        set();
        set();
        EXPECT_EQ(variable->ToText(), text);
        EXPECT_EQ(changes, before + 1) << "the second time nothing changed";
    }
}

TEST_F(ScreenTest, VariablesOfSeveralScreensSpeakUntilTheLastOneCloses) {
    static int heard;
    heard = 0;
    const Ref<UIVariable> coins = New<UIVariable>(UIVariable::Authored{"coins", UIVariableType::Integer});
    coins->OnValueChanged += Sys::Action<>([] { ++heard; });
    const Ref<SceneObject> screens[] = {SceneObject::Make("First"), SceneObject::Make("Second")};
    // Both tables hold the same variable, not one each.
    for (const auto& one : screens) one->AddComponent<UIVariableTable>()->variables = {coins};
    // Only the first table is asked for the variable. The second must keep it speaking all the
    // same, although nobody has looked anything up there.
    screens[0]->GetComponent<UIVariableTable>()->FindVariable("coins");
    for (int i = 0; i < 2; ++i) {
        coins->SetInteger(i + 1);
        EXPECT_EQ(heard, i + 1);
        // After the first screen has gone the next round still hears a change, which makes 2.
        // After the second has gone, the change to 3 isn't heard.
        DestroyNow(screens[i].Get());
        Frame::Run();
    }
    coins->SetInteger(3);
    EXPECT_EQ(heard, 2);
}

TEST_F(ScreenTest, BindsFollowVariablesEvenWhereNobodySeesThemYet) {
    Open(R"({
        "components": [
            { "UIVariableTable": { "variables": [
                { "name": "gold", "type": "Integer", "integerValue": 3 }, { "name": "open", "booleanValue": true },
                { "name": "gold", "type": "Float" } ] } },
            { "UINameTable": { "binds": [{ "Name": "sign", "Widget": "@Shop/Sign" }, { "Name": "door", "Widget": "@Shop/Door" },
                { "Name": "lamp", "Widget": "@Shop/Inner/Lamp" }] } },
            { "UIEventTable": { "events": ["buy", "buy", "leave"] } }],
        "children": [
            { "name": "Sign", "active": false, "components": [{ "Image": {} }, { "UIVariableBindColor": {
                "variables": [{ "variableName": "gold", "compareMode": "GreatEqual", "referenceInt": 5 }] } },
                { "UIVariableBindGray": { "variables": [{ "variableName": "open" }] } }, { "UIGrayscale": {} }] },
            { "name": "Door", "components": [{ "UIVariableBindActive": { "booleanLogic": "Or",
                "variables": [{ "variableName": "open", "reverse": true }, { "variableName": "missing", "reverse": true }] } }] },
            { "name": "Inner", "components": [{ "UIVariableTable": { "variables": [{ "name": "gold", "type": "Integer" }] } }], "children": [
                { "name": "Lamp", "components": [{ "UIVariableBindActive": { "variables": [{ "variableName": "gold", "referenceInt": 3 }] } }] }] }
        ] })");
    // Sign is inactive and has never been shown, yet its binds have run. Gold is 3 and thus below
    // 5, which gives the half-bright colour, and open is true, so it isn't grey.
    const auto& sign = *At("Sign").GetComponent<UI::Image>();
    EXPECT_EQ(sign.GetColor(), (Color{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_EQ(sign.GetComponent<UIGrayscale>()->GetGrayScale(), 0);
    // Open is true and reversed, so it counts as false. The missing variable doesn't count as true
    // either, though it is reversed as well, and with Or nothing is left to show the door.
    EXPECT_FALSE(At("Door").IsActiveSelf());
    // The nearest table wins: the inner gold has no value given and isn't 3. The outer gold is 3
    // and would have lit the lamp.
    EXPECT_FALSE(At("Inner/Lamp").IsActiveSelf()) << "it has the inner table's gold";
    EXPECT_EQ(log.size(), 2u) << testing::PrintToString(log); // the second gold, and the missing variable

    // The first listener fails, and the second must be called nevertheless. 16777217 is 2^24 + 1,
    // which a float can't hold, so the number must reach the integer without passing through one.
    // Setting it twice is heard once.
    scripts.Run(R"(
        heard = 0
        local gold = variables:FindVariable("gold")
        gold.OnValueChanged = gold.OnValueChanged + function() error("a listener that fails") end
        gold.OnValueChanged = gold.OnValueChanged + function() heard = heard + 1 end
        gold:SetValue(16777217)
        gold:SetValue(16777217)
        variables:FindVariable("open"):SetValue(false))");
    EXPECT_EQ(scripts.Get("variables:FindVariable('gold'):GetInteger()"), "16777217");
    EXPECT_EQ(scripts.Get("heard"), "1");
    EXPECT_EQ(sign.GetColor(), Color::white);
    EXPECT_EQ(sign.GetComponent<UIGrayscale>()->GetGrayScale(), 255);
    EXPECT_TRUE(At("Door").IsActiveSelf());
    // 1e16 + 2 is a whole number that a double holds exactly but 32 bits can't, hence
    // GetInteger64.
    scripts.Run("variables:FindVariable('gold'):SetValue(1e16 + 2)");
    EXPECT_EQ(screen->GetComponent<UIVariableTable>()->FindVariable("gold")->GetInteger64(), 10000000000000002);
    EXPECT_EQ(scripts.ErrorOf("variables:FindVariable(nil)"), "test:1: the name is nil");

    // Positions count from 0, so 1 is the door, and GetBindPair2 gives back the name and the
    // object. Adding a second "door" is refused with false, and an unknown name in Lookup is nil;
    // joined, that makes "doorDoorSignfalsenil". Listening to "steal", which the table doesn't
    // list, still returns something that can be disposed of.
    scripts.Run(R"(
        local names, events = screen:GetComponent(typeof(UINameTable)), screen:GetComponent(typeof(UIEventTable))
        local name, widget = names:GetBindPair2(1, "", nil)
        found = name .. widget.name .. names:Find("sign").name .. tostring(names:Add("door", screen)) .. tostring(names.Lookup["none"])
        events:ListenEvent("steal", function() end):Dispose()
        handle = events:ListenEvent("buy", function(what) bought = what end))");
    EXPECT_EQ(scripts.Get("found"), "doorDoorSignfalsenil");
    // The names above were local to their script, so they are fetched again as a global.
    scripts.Run("names = screen:GetComponent(typeof(UINameTable))");
    // Still 3 entries, and "door" still means Door: the refused Add has changed nothing.
    EXPECT_EQ(scripts.Get("names.Lookup['door'].name .. names.Lookup.Count"), "Door3");
    EXPECT_EQ(scripts.ErrorOf("names:GetBindPair2(9, '', nil)"),
              "test:1: [UINameTable]GetBindPair, Shop(Clone) names 3 objects, none at 9");
    EXPECT_EQ(scripts.Get("screen:GetComponent(typeof(UINameTable)):Find('lamp').transform.parent.name"), "Inner");
    // The text given here arrives as the argument of the script's function.
    screen->GetComponent<UIEventTable>()->GetEventSignal("buy")->Invoke({std::string("bread")});
    EXPECT_EQ(scripts.Get("bought"), "bread");
}

TEST_F(ScreenTest, CopiedPartsFollowTheScreenThatTheyAreIn) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "title", "type": "String", "stringValue": "Shop" }] } },
            { "UIEventTable": { "events": ["enter"] } }],
        "children": [{ "name": "Door", "components": [{ "Text": {} }, { "UIVariableBindText": { "paramBinds": ["title"] } },
            { "UIEventBindClick": { "eventName": "enter" } }] }] })");
    // Three things are made in turn: a copy of the screen, whose title becomes "Inn", then a copy
    // of the first screen's door, which is put into the second screen. From there on the door must
    // use the tables of its new screen, both for the text and for the event.
    scripts.Run(R"(
        other = Engine.Object.Instantiate(screen)
        other:GetComponent(typeof(UIVariableTable)):FindVariable("title"):SetValue("Inn")
        door = Engine.Object.Instantiate(screen.transform:Find("Door").sceneObject, other.transform)
        entered = ""
        screen:GetComponent(typeof(UIEventTable)):ListenEvent("enter", function() entered = entered .. "shop" end)
        other:GetComponent(typeof(UIEventTable)):ListenEvent("enter", nil)
        other:GetComponent(typeof(UIEventTable)):ListenEvent("enter", function() entered = entered .. "inn" end))");
    // This is the door that was moved in, not the one that the copied screen had already.
    const auto door = scripts.state->FindTable("_G").Get<SceneObject*>("door");
    EXPECT_EQ(door->GetComponent<UI::Text>()->GetText(), "Inn");
    EventSystems::EventSystem::Execute(door, EventSystems::EventTriggerType::PointerClick, *New<EventSystems::PointerEventData>());
    // Only the second screen hears the click. The nil listener before the real one costs a message
    // but doesn't stop the others.
    EXPECT_EQ(scripts.Get("entered"), "inn");
    EXPECT_EQ(log, std::vector<std::string>{"[UIEventTable]Shop(Clone)(Clone): the function that listens to event enter is nil"});
}

TEST_F(ScreenTest, ListenersMayChangeAScreenThatOpens) {
    Open(R"({ "active": false,
        "components": [{ "UIVariableTable": { "variables": [{ "name": "music", "booleanValue": true }, { "name": "title", "type": "String", "stringValue": "Shop" }] } }],
        "children": [{ "name": "Old" },
            { "name": "Music", "components": [{ "Toggle": {} }, { "UIVariableBindToggle": { "variables": [{ "variableName": "music" }] } }] },
            { "name": "Gone", "components": [{ "UIVariableBindActive": { "variables": [{ "variableName": "music" }] } }] },
            { "name": "Title", "active": false, "components": [{ "Text": {} }, { "UIVariableBindText": { "paramBinds": ["title"] } }] }] })");
    // Opening the screen sets the toggle from music, which calls this listener while the screen is
    // still being activated. It removes one sibling before the toggle and one after it, then adds
    // a hundred, so the list of children shifts and grows under whoever walks it.
    scripts.Run(R"(
        screen.transform:Find("Music"):GetComponent(typeof(Engine.UI.Toggle)).onValueChanged:AddListener(function()
            for _, name in ipairs {"Old", "Gone"} do Engine.Object.DestroyNow(screen.transform:Find(name).sceneObject) end
            for i = 1, 100 do Engine.SceneObject.New("row").transform:SetParent(screen.transform) end
        end)
        screen:SetActive(true))");
    // Title comes after all of these and is inactive, but still gets its text.
    EXPECT_EQ(At("Title").GetComponent<UI::Text>()->GetText(), "Shop");
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(ScreenTest, WhatIsHiddenMayFadeFirst) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "open", "booleanValue": true }] } }],
        "children": [{ "name": "Door", "components": [{ "CanvasGroup": {} }, { "UIVariableBindActive": {
            "transitionMode": "Fade", "transitionTime": 0.2, "variables": [{ "variableName": "open" }] } }] }] })");
    SceneObject& door = At("Door");
    const auto& group = *door.GetComponent<CanvasGroup>();
    // Lets the first fade end, if there is one, so that the next starts from an alpha of 1.
    for (int i = 0; i < 6; ++i) Frame::Run();
    scripts.Run("variables:FindVariable('open'):SetValue(false)");
    for (int i = 0; i < 2; ++i) Frame::Run();
    // Two of the four frames have passed, so half is left. The door stays active until the fade is
    // over.
    EXPECT_NEAR(group.alpha, 0.5f, 0.01f);
    EXPECT_TRUE(door.IsActiveSelf());
    scripts.Run("variables:FindVariable('open'):SetValue(true)"); // from where it is now
    Frame::Run();
    // The way back starts at 0.5 and takes the whole 0.2 s again for the other half: 0.5 / 4 =
    // 0.125 a frame, which gives 0.625.
    EXPECT_NEAR(group.alpha, 0.625f, 0.01f);
    scripts.Run("variables:FindVariable('open'):SetValue(false)");
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_FALSE(door.IsActiveSelf());

    SceneObject& window = *door.transform->GetParent()->sceneObject;
    // While the window is closed nobody sees a fade, so the change to true must be complete as
    // soon as the window opens, without a frame.
    window.SetActive(false);
    scripts.Run("variables:FindVariable('open'):SetValue(true)");
    window.SetActive(true);
    EXPECT_TRUE(door.IsActiveSelf());
    EXPECT_EQ(group.alpha, 1) << "it is all there when the window opens";
    scripts.Run("variables:FindVariable('open'):SetValue(false)");
    // The fade has begun but no frame of it has run. Closing the window must not leave the door
    // active for the next opening.
    window.SetActive(false); // half-way
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_FALSE(door.IsActiveSelf());
}

TEST_F(ScreenTest, AWarningFadesWhileItsNumberChangesInEachFrame) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "health", "type": "Float", "floatValue": 1 }] } }],
        "children": [{ "name": "Warning", "components": [{ "CanvasGroup": { "alpha": 0 } }, { "UIVariableBindActive": { "transitionMode": "Fade",
            "transitionTime": 0.2, "variables": [{ "variableName": "health", "compareMode": "Less", "referenceFloat": 0.3 }] } }] }] })");
    SceneObject& warning = At("Warning");
    const auto& group = *warning.GetComponent<CanvasGroup>();
    // Adds the step before each set: from 0.29 the values are 0.28 to 0.24, all below 0.3, and
    // from 0.31 they are 0.32 to 0.36, all above it.
    const auto change = [&](float health, float step) {
        for (int i = 0; i < 5; ++i) {
            screen->GetComponent<UIVariableTable>()->FindVariable("health")->SetFloat(health += step);
            Frame::Run();
        }
    };
    change(0.29f, -0.01f);
    // The variable changes in each frame, but the answer to the comparison stays the same, so the
    // fade must run on. If each change began it anew from the current alpha, five frames would
    // reach only about 0.76.
    EXPECT_EQ(group.alpha, 1);
    change(0.31f, 0.01f);
    EXPECT_FALSE(warning.IsActiveSelf());
}

TEST_F(ScreenTest, WhatFadesMayLieBelowWhatIsHidden) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "open" }] } }],
        "children": [{ "name": "Door", "active": false, "components": [{ "UIVariableBindActive": {
            "transitionMode": "Fade", "canvasGroup": "@Shop/Door/Wing", "variables": [{ "variableName": "open" }] } }],
            "children": [{ "name": "Wing", "components": [{ "CanvasGroup": { "alpha": 0 } }] }] }] })");
    // The group that fades is on Wing, while the bind switches Door, its parent. Wing itself stays
    // active, so what counts is whether it is active in the hierarchy.
    for (int i = 0; i < 4; ++i) Frame::Run();
    EXPECT_FALSE(At("Door/Wing").IsActiveInHierarchy());
    scripts.Run("variables:FindVariable('open'):SetValue(true)");
    // No time is given in the prefab, so the usual one has to fit into these 4 frames, or 0.2 s.
    for (int i = 0; i < 4; ++i) Frame::Run();
    EXPECT_TRUE(At("Door/Wing").IsActiveInHierarchy());
    EXPECT_EQ(At("Door/Wing").GetComponent<CanvasGroup>()->alpha, 1);
}

TEST_F(ScreenTest, TextsShowValues) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [
            { "name": "gold", "type": "Integer", "integerValue": 3 }, { "name": "price", "type": "Integer", "integerValue": 10 },
            { "name": "title", "type": "String", "stringValue": "Shop" } ] } }],
        "children": [
            { "name": "Purse", "components": [{ "Text": {} }, { "UIVariableBindText": { "format": "{0}/{1}", "paramBinds": ["gold", "price"] } }] },
            { "name": "Title", "components": [{ "Text": {} }, { "UIVariableBindText": { "paramBinds": ["title"] } }] }
        ] })");
    const auto textOf = [&](const std::string& part) { return At(part).GetComponent<UI::Text>()->GetText(); };
    // Without a format, as in Title, the value is shown as it is; with one, {0} and {1} are the
    // places in paramBinds.
    EXPECT_EQ(textOf("Purse"), "3/10");
    EXPECT_EQ(textOf("Title"), "Shop");
    scripts.Run("variables:FindVariable('gold'):SetValue(4) variables:FindVariable('title'):SetValue('Inn')");
    EXPECT_EQ(textOf("Purse"), "4/10");
    EXPECT_EQ(textOf("Title"), "Inn");
    scripts.Run("variables:FindVariable('title'):SetString(nil)"); // no value: the text stays
    EXPECT_EQ(textOf("Title"), "Inn");
    // There are only two parameters, so {2} has no value. The text stays as it was, and one
    // message is logged.
    At("Purse").GetComponent<UIVariableBindText>()->SetFormat("{0} of {2}");
    EXPECT_EQ(textOf("Purse"), "4/10");
    EXPECT_EQ(log.size(), 1u) << testing::PrintToString(log);
}

TEST_F(ScreenTest, ControlsFollowVariables) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [
            { "name": "open", "booleanValue": true }, { "name": "choice", "type": "Integer", "integerValue": 1 } ] } }],
        "children": [
            { "name": "Enter", "components": [{ "Button": {} }, { "UIVariableBindInteractable": { "variables": [{ "variableName": "open" }] } }] },
            { "name": "Music", "components": [{ "Toggle": {} }, { "UIVariableBindToggle": { "variables": [{ "variableName": "open" }] } }] },
            { "name": "Language", "components": [
                { "Dropdown": { "options": [{ "text": "a" }, { "text": "b" }, { "text": "c" }] } }, { "UIVariableBindDrapdown": { "valueBind": "choice" } }] }
        ] })");
    const auto& button = *At("Enter").GetComponent<UI::Button>();
    const auto& toggle = *At("Music").GetComponent<UI::Toggle>();
    const auto& dropdown = *At("Language").GetComponent<UI::Dropdown>();
    // The controls have the values of the variables right after loading; no frame has run.
    EXPECT_TRUE(button.IsInteractable() && toggle.IsOn());
    EXPECT_EQ(dropdown.GetValue(), 1);
    // Each control follows within SetValue, again without a frame.
    scripts.Run("variables:FindVariable('open'):SetValue(false) variables:FindVariable('choice'):SetValue(2)");
    EXPECT_FALSE(button.IsInteractable() || toggle.IsOn());
    EXPECT_EQ(dropdown.GetValue(), 2);
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(ScreenTest, SlidersTakeTheirTimeAndTheirWay) {
    Open(
        R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "life", "type": "Float", "floatValue": 0.75 }] } }, { "Slider": {} },
        { "UIVariableBindSlider": { "valueBind": "life", "tweenSpeed": 2.5 } }] })"); // an eighth a frame
    auto& slider = *screen->GetComponent<UI::Slider>();
    auto& bind = *screen->GetComponent<UIVariableBindSlider>();
    UIVariable& life = *bind.FindVariable("life");
    EXPECT_EQ(slider.GetValue(), 0.75f);
    using enum UIVariableBindSlider::TweenType;
    // Each case starts where the one before ended, the first at 0.75, and lists the slider's value
    // after each frame. IncreaseOnly goes up even to a lower target: from 0.75 to 0.2 it shows
    // 0.875, then starts over at 0, then 0.125 and 0.2. DecreaseOnly does the reverse, from 0.2
    // over 0.075 to 1 and on to 0.9. DoubleWay takes the direct way.
    const struct {
        UIVariableBindSlider::TweenType type;
        float target;
        std::vector<float> way;
    } cases[] = {
        {IncreaseOnly, 1, {0.875f, 1, 1}},
        {DecreaseOnly, 0.75f, {0.875f, 0.75f, 0.75f}},
        {IncreaseOnly, 0.2f, {0.875f, 0, 0.125f, 0.2f, 0.2f}}, // round by the end
        {DecreaseOnly, 0.9f, {0.075f, 1, 0.9f}},
        {DoubleWay, 0.8f, {0.8f}},
        {IncreaseOnly, -3, {0.925f, 0, 0}}, // no further than the slider goes
        {IncreaseOnly, 7, {0.125f, 0.25f}},
    };
    for (const auto& [type, target, way] : cases) {
        // The type is set before the target, so that the move to the new target already goes by
        // it.
        bind.tweenType = type;
        life.SetFloat(target);
        for (const float value : way) {
            Frame::Run();
            EXPECT_NEAR(slider.GetValue(), value, 0.0001f) << "towards " << target;
        }
    }
    // InitFloat sets the slider at once, although it was still on its way to 7. The frame that
    // follows shows that the old way isn't taken up again.
    life.InitFloat(0.5f);
    EXPECT_EQ(slider.GetValue(), 0.5f);
    Frame::Run();
    EXPECT_EQ(slider.GetValue(), 0.5f);

    slider.SetWholeNumbers(true);
    slider.SetMaxValue(3);
    life.InitFloat(1);
    // The slider shows whole numbers only, while the bind moves on in eighths: after three frames
    // it is at 1.375, shown as 1, and after six at 1.75, shown as 2. Had it gone on from the
    // rounded 1 each time, it would never leave it.
    life.SetFloat(2);
    for (const auto& [frames, value] : {std::pair{3, 1}, {3, 2}}) {
        for (int i = 0; i < frames; ++i) Frame::Run();
        EXPECT_EQ(slider.GetValue(), value) << "steps of an eighth add up";
    }
}

TEST_F(ScreenTest, ScriptsHearWhatPlayersDo) {
    Open(
        R"({ "components": [{ "UIEventTable": { "events": ["enter", "down", "up", "music", "volume", "language", "name", "named", "return"] } }],
        "children": [
            { "name": "Enter", "components": [{ "Button": {} }, { "UIEventBindClick": { "eventName": "enter" } },
                { "UIEventBindTouch": { "downEventName": "down", "upEventName": "up" } }] },
            { "name": "Lost", "components": [{ "UIEventBindClick": { "eventName": "lost" } }] },
            { "name": "Music", "components": [{ "Toggle": {} }, { "UIEventBindToggle": { "eventName": "music" } }] },
            { "name": "Volume", "components": [{ "Slider": {} }, { "UIEventBindSlider": { "eventName": "volume" } }] },
            { "name": "Language", "components": [{ "Dropdown": { "options": [{ "text": "a" }, { "text": "b" }] } },
                { "UIEventBindDropdown": { "valueChangedEventName": "language" } }] },
            { "name": "Name", "components": [{ "InputField": {} },
                { "UIEventBindInputField": { "valueChangedEventName": "name", "endEditEventName": "named" } },
                { "UIEventBindInputFieldKey": { "keyEvents": [{ "eventName": "return", "keyCode": "Return" }, { "eventName": "gone" }] } }] }
        ] })");
    // Events that the table doesn't list are told when the screen opens, once for each bind, with
    // the path of the object that raises them.
    const std::vector<std::string> missing{"Can not find event: lost, which Shop(Clone)/Lost raises: add it to the events of Shop(Clone)",
                                           "Can not find event: gone, which Shop(Clone)/Name raises: add it to the events of Shop(Clone)"};
    EXPECT_EQ(log, missing);
    // Each listener adds the event's name, then the type and the text of each argument, then a
    // comma. An event without arguments gives just "enter, ".
    scripts.Run(R"(
        heard = ""
        local events = screen:GetComponent(typeof(UIEventTable))
        for _, name in ipairs {"enter", "down", "up", "music", "volume", "language", "name", "named", "return"} do
            events:ListenEvent(name, function(...)
                heard = heard .. name
                for _, value in ipairs {...} do heard = heard .. " " .. type(value) .. " " .. tostring(value) end
                heard = heard .. ", "
            end)
        end)");
    // Returns what was heard since the last call and empties it, so each check sees only its own
    // events.
    const auto heard = [&] {
        const std::string text = scripts.Get("heard");
        scripts.Run("heard = ''");
        return text;
    };
    using namespace EventSystems;
    const Ref<PointerEventData> data = New<PointerEventData>();
    // A click is three events in the order of a real one, which is why down and up come before
    // enter.
    const auto click = [&](const std::string& name) {
        for (const auto event : {EventTriggerType::PointerDown, EventTriggerType::PointerUp, EventTriggerType::PointerClick})
            EventSystem::Execute(&At(name), event, *data);
    };
    click("Enter");
    EXPECT_EQ(heard(), "down, up, enter, ");
    At("Enter").GetComponent<UI::Button>()->SetInteractable(false);
    click("Enter");
    EXPECT_EQ(heard(), "down, up, ") << "the button is off, touches are told all the same";
    // Nobody can listen to this event; the comparison of the log at the end shows that the click
    // adds no message.
    click("Lost");

    auto& toggle = *At("Music").GetComponent<UI::Toggle>();
    toggle.SetIsOn(true);
    // With its bind disabled the toggle still changes, but turning it off isn't heard: the text
    // below holds music only once.
    At("Music").GetComponent<UIEventBind>()->SetEnabled(false);
    toggle.SetIsOn(false);
    At("Volume").GetComponent<UI::Slider>()->SetValue(0.5f);
    At("Language").GetComponent<UI::Dropdown>()->SetValue(1);
    EXPECT_EQ(heard(), "music boolean true, volume number 0.5, language number 1, ");

    At("Name").GetComponent<UI::InputField>()->Select();
    Input::Type("Li");
    // Both letters arrive in one frame and are told as one change.
    Frame::Run();
    EXPECT_EQ(heard(), "name string Li, ");
    // Press and release get a frame each. Return is told once for the two of them, and before the
    // end of the edit, which the same key brings about.
    for (const bool isDown : {true, false}) {
        Input::Key(KeyCode::Return, isDown);
        Frame::Run();
    }
    EXPECT_EQ(heard(), "return, named string Li, ");
    EXPECT_EQ(log, missing) << "clicks add nothing";
}

} // namespace
