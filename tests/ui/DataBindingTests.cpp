#include "binding/LuaBinder.h"
#include "builder/ProjectFolder.h"
#include "engine/content/AssetBundle.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "script/ScriptTest.h"
#include "ui/binding/BooleanBinds.h"

using namespace Kestrom;

namespace {

struct ScriptState : ScriptTest {
    ScriptState() { Client::LuaBinder::Bind(*state); }
    void TestBody() override {}
};

// A screen that an author has made, and the scripts that drive it.
struct ScreenTest : ProjectFolder {
    ScriptState scripts;
    Ref<SceneObject> screen;
    static inline std::vector<std::string> log; // warnings and errors

    ScreenTest() {
        Frame::AddSceneSteps();
        Time::captureFramerate = 20;
        log.clear();
        Debug::messageReceived += &Note;
    }
    ~ScreenTest() override {
        Debug::messageReceived -= &Note;
        screen = nullptr;
        SceneManager::UnloadAll();
        AssetBundle::UnloadAllAssetBundles(true);
        Frame::Clear();
        Time::captureFramerate = 0;
    }
    static void Note(const std::string& text, const std::string&, LogType type) {
        if (type != LogType::Log) log.push_back(text);
    }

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
    SceneObject& At(const std::string& path) { return *screen->transform->Find(path)->sceneObject; }
};

TEST(UIVariable, ConvertsIntoItsTypeAndTellsOfRealChangesOnly) {
    static int changes;
    changes = 0;
    const struct {
        UIVariableType type;
        std::variant<bool, int64_t, float, std::string> value;
        std::string text; // what it holds then; "error" if it is refused
    } cases[] = {
        {UIVariableType::Boolean, 0.0000001f, "True"},
        {UIVariableType::Boolean, std::string(" TRUE "), "True"},
        {UIVariableType::Boolean, std::string("yes"), "error"},
        {UIVariableType::Integer, -2.9f, "-2"},
        {UIVariableType::Integer, std::string(" 9007199254740993 "), "9007199254740993"},
        {UIVariableType::Integer, std::string("99999999999999999999"), "error"},
        {UIVariableType::Float, true, "1"},
        {UIVariableType::Float, std::string("1e2"), "100"},
        {UIVariableType::String, true, "True"},
        {UIVariableType::String, int64_t{-5}, "-5"},
    };
    for (const auto& [type, value, text] : cases) {
        const Ref<UIVariable> variable = New<UIVariable>(UIVariable::Authored{.type = type});
        variable->OnValueChanged += Sys::Action<>([] { ++changes; });
        const int before = changes;
        const auto set = [&] { std::visit([&](const auto& one) { variable->SetValue(one); }, value); };
        if (text == "error") {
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

TEST_F(ScreenTest, BindsFollowVariablesEvenWhereNobodySeesThemYet) {
    Open(R"({
        "components": [
            { "UIVariableTable": { "variables": [
                { "name": "gold", "type": "Integer", "integerValue": 3 }, { "name": "open", "booleanValue": true },
                { "name": "gold", "type": "Float" } ] } },
            { "UINameTable": { "binds": [{ "Name": "sign", "Widget": "@Shop/Sign" }, { "Name": "door", "Widget": "@Shop/Door" }] } },
            { "UIEventTable": { "events": ["buy", "buy", "leave"] } }],
        "children": [
            { "name": "Sign", "active": false, "components": [{ "Image": {} }, { "UIVariableBindColor": {
                "variables": [{ "variableName": "gold", "compareMode": "GreatEqual", "referenceInt": 5 }] } }] },
            { "name": "Door", "components": [{ "UIVariableBindActive": { "booleanLogic": "Or",
                "variables": [{ "variableName": "open", "reverse": true }, { "variableName": "missing", "reverse": true }] } }] },
            { "name": "Inner", "components": [{ "UIVariableTable": { "variables": [{ "name": "gold", "type": "Integer" }] } }], "children": [
                { "name": "Lamp", "components": [{ "UIVariableBindActive": { "variables": [{ "variableName": "gold", "referenceInt": 3 }] } }] }] }
        ] })");
    const auto& sign = *At("Sign").GetComponent<UI::Image>();
    EXPECT_EQ(sign.GetColor(), (Color{0.5f, 0.5f, 0.5f, 1}));
    EXPECT_FALSE(At("Door").IsActiveSelf());
    EXPECT_FALSE(At("Inner/Lamp").IsActiveSelf()) << "it has the inner table's gold";
    EXPECT_EQ(log.size(), 2u) << testing::PrintToString(log); // the second gold, and the missing variable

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
    EXPECT_TRUE(At("Door").IsActiveSelf());

    scripts.Run(R"(
        local names, events = screen:GetComponent(typeof(UINameTable)), screen:GetComponent(typeof(UIEventTable))
        local name, widget = names:GetBindPair2(1, "", nil)
        found = name .. widget.name .. names:Find("sign").name .. tostring(names:Add("door", screen)) .. tostring(names.Lookup["none"])
        events:ListenEvent("steal", function() end):Dispose()
        handle = events:ListenEvent("buy", function(what) bought = what end))");
    EXPECT_EQ(scripts.Get("found"), "doorDoorSignfalsenil");
    screen->GetComponent<UIEventTable>()->GetEventSignal("buy")->Invoke({std::string("bread")});
    EXPECT_EQ(scripts.Get("bought"), "bread");
}

TEST_F(ScreenTest, WhatIsHiddenMayFadeFirst) {
    Open(R"({ "components": [{ "UIVariableTable": { "variables": [{ "name": "open", "booleanValue": true }] } }],
        "children": [{ "name": "Door", "components": [{ "CanvasGroup": {} }, { "UIVariableBindActive": {
            "transitionMode": "Fade", "transitionTime": 0.2, "variables": [{ "variableName": "open" }] } }] }] })");
    SceneObject& door = At("Door");
    const auto& group = *door.GetComponent<CanvasGroup>();
    for (int i = 0; i < 6; ++i) Frame::Run();
    scripts.Run("variables:FindVariable('open'):SetValue(false)");
    for (int i = 0; i < 2; ++i) Frame::Run();
    EXPECT_NEAR(group.alpha, 0.5f, 0.01f);
    EXPECT_TRUE(door.IsActiveSelf());
    scripts.Run("variables:FindVariable('open'):SetValue(true)"); // from where it is now
    Frame::Run();
    EXPECT_NEAR(group.alpha, 0.625f, 0.01f);
    scripts.Run("variables:FindVariable('open'):SetValue(false)");
    for (int i = 0; i < 5; ++i) Frame::Run();
    EXPECT_FALSE(door.IsActiveSelf());
}

} // namespace
