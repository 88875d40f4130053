/*
 * Opens script windows whose delegates refer back to them, closes them and checks that nothing
 * keeps them alive, neither Lua nor a native object. IsGone does this for a pair of scripts, with
 * Collect clearing up after each. One test checks the reverse: a delegate held only by a native
 * object must still call all its parts.
 */
#include "binding/LuaBinder.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"
#include "ui/binding/UITables.h"

using namespace Engine;

namespace {

// Windows whose listeners refer to them, as authors write them. Each must be gone once it is closed.
struct EndTest : ScriptTest {
    EndTest() {
        Client::LuaBinder::Bind(*state);
        state->Start();
        // Weak keys: the table lists the windows without keeping them, so it is empty only once
        // they are collected.
        Run("windows = setmetatable({}, {__mode = 'k'})");
    }
    ~EndTest() override { SceneManager::UnloadAll(); }

    void Collect() {
        // What one side frees may be what lets the other side free more, so a chain that crosses
        // between Lua and native objects can need several rounds.
        for (int i = 0; i < 4; ++i) {
            DestroyRequested();
            Objects::Sweep();
            state->CollectGarbage();
            state->Collect();
        }
    }
    bool IsGone(const std::string& open, const std::string& close = "") {
        // The closures capture the local copy. The global is set to nil later, and a closure
        // reading that would not hold the window at all.
        Run("window = {} windows[window] = true local window = window " + open);
        Collect();
        // While open the window must survive, or its absence afterwards would prove nothing.
        EXPECT_FALSE(Get<bool>("next(windows) == nil"));
        Run(close + " window = nil");
        Collect();
        return Get<bool>("next(windows) == nil");
    }
};

TEST_F(EndTest, DelegatesThatScriptsKeep) {
    EXPECT_TRUE(IsGone("window.call = Sys.Action(function() return window end)"));
    EXPECT_TRUE(IsGone("window.call = Sys.Action(function(self) return self end, window) + function() return window end"));
    EXPECT_TRUE(IsGone(R"(
        window.clicks = Engine.SceneObject.New():AddComponent(typeof(ClickManager))
        window.call = window.clicks:ListenClickGround(function() return window end))",
                       "window.clicks:UnlistenClickGround(window.call)"));
}

// However scripts and native code pass it on, it calls the same function, as often as it is added.
TEST_F(EndTest, DelegatesStayWhole) {
    Run(R"(
        heard, event = "", Engine.UI.Button.ButtonClickedEvent.New()
        call = Sys.Action(function() heard = heard .. "a" end) + Sys.Action(function(self) heard = heard .. self.text end, {text = "b"})
        tween = Tweening.TweenSystem.Sequence():SetId(call)
        same = call + nil)");
    Collect();
    EXPECT_TRUE(Get<bool>("call == same and tween.id == call"));
    // From here only the tween's id keeps the delegate, and both parts must still be called in
    // order: "ab".
    Run("call, same = nil, nil");
    Collect();
    Run("event:AddListener(tween.id) event:Invoke()");
    EXPECT_EQ(Get("heard"), "ab");
    // call + nil counts as call, so the new listener goes and the old one adds another "ab".
    Run("call = Sys.Action(function() heard = heard .. 'c' end) event:AddListener(call) event:RemoveListener(call + nil) event:Invoke()");
    EXPECT_EQ(Get("heard"), "abab");
}

TEST_F(EndTest, VariablesOfAScreen) {
    const Ref<SceneObject> screen = SceneObject::Make("Screen");
    screen->AddComponent<Kestrom::UIVariableTable>()->variables.push_back(New<Kestrom::UIVariable>());
    // The native Ref to the screen lasts through the check, so destroying the object must itself
    // let go of the listener.
    EXPECT_TRUE(IsGone(R"(
        window.screen = Engine.SceneObject.Find "Screen"
        window.coins = window.screen:GetComponent(typeof(UIVariableTable)).variables[0]
        window.coins.OnValueChanged = window.coins.OnValueChanged + function() return window.coins:GetInteger() end)",
                       "Engine.Object.Destroy(window.screen)"));
}

TEST_F(EndTest, WhatIsTakenOutOfAList) {
    EXPECT_TRUE(IsGone(R"(
        window.budget = QualityBudget.New(10)
        window.fog = window.budget:AddPayload(1, 1, function() return window end, function() return window end))",
                       "window.budget:RemovePayload(window.fog)"));
    EXPECT_TRUE(IsGone("window.listener = QualityConfig.ListenQualityChanged(function() return window end)",
                       "QualityConfig.UnlistenQualtiy(window.listener)"));
    EXPECT_TRUE(IsGone(R"(
        window.client = NetClient.New()
        window.listener = window.client:ListenMessage(function() return window end))",
                       "window.client:Clear()"));
}

} // namespace
