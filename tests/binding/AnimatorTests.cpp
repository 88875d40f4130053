/*
 * Plays an animator from Lua and checks its states, parameters, listeners and events. The fixture
 * writes a bundle with a controller of two states, loads it through the script and defines
 * state(), which tells the current state, its normalized time and its length. Play and CrossFade
 * take effect with the next Update, so the tests call Update themselves with chosen seconds and
 * run no frames.
 */
#include "binding/LuaBinder.h"
#include "builder/TextBundles.h"
#include "engine/animation/Animator.h"
#include "engine/content/AssetBundle.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

namespace {

// A script with a figure that stands, and runs for two seconds.
struct AnimatorScriptTest : ScriptTest {
    // Outlives the destructor's body, which unloads the bundle read from this folder, and is
    // removed after it.
    const TemporaryFolder folder;

    AnimatorScriptTest() {
        Builder::TextBundles texts;
        texts.Add("figures", "run.asset", R"({ "AnimationClip": { "length": 2 } })");
        // The state stand has no clip and counts as 1 second long, while run takes the 2 seconds
        // of its clip. Both behaviours sit on run alone, so stand tells listeners nothing.
        texts.Add("figures", "figure.controller", R"({ "AnimatorController": {
            "parameters": [ { "name": "speed", "value": 1 }, { "name": "hit", "type": "Trigger" } ],
            "layers": [ { "name": "Base", "states": [ { "name": "stand" }, { "name": "run", "clip": "run.asset",
                "behaviours": [ { "AnimatorStateListener": {} }, { "AnimatorStateBehaviour": {
                    "enterActions": [ { "eventName": "go", "eventParam": "fast" } ] } } ] } ] } ] } })");
        texts.Write("figures", folder / "figures");
        Client::LuaBinder::Bind(*state);
        state->Start();
        Run("bundle = Engine.AssetBundle.LoadFromFile('" + (folder / "figures").string() + R"(')
            animator = Engine.SceneObject.New("figure"):AddComponent(typeof(Engine.Animator))
            animator.runtimeAnimatorController = bundle:LoadAsset("figure.controller", typeof(Engine.RuntimeAnimatorController))
            function state() local info = animator:GetCurrentAnimatorStateInfo(0)
                return (info:IsName("run") and "run " or "stand ") .. info.normalizedTime .. " of " .. info.length end)");
    }
    ~AnimatorScriptTest() override {
        SceneManager::UnloadAll();
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }
};

TEST_F(AnimatorScriptTest, PlaysStatesByNameAndHash) {
    // Update(0) applies a change without moving time. The fade starts with run at 0.5; after 0.25
    // seconds run is still current, at 0.5 + 0.25 / 2 = 0.625. Another 0.25 seconds complete the
    // fade, and stand has then played 0.5 of its 1 second. The last call gives its offset in
    // seconds, so 1 of 2 is again 0.5.
    Run(R"(
        local run, seen = Engine.Animator.StringToHash("run"), {}
        local function look(seconds) animator:Update(seconds) seen[#seen + 1] = state() end
        look(0)
        animator:Play(run) look(0)
        animator:Play("stand", 0) look(0)
        animator:Play("run", -1, 0.5) look(0)
        animator:CrossFade("stand", 0.5) animator:Update(0) look(0.25)
        look(0.25)
        animator:CrossFadeInFixedTime(run, 0, 0, 1) look(0)
        all = table.concat(seen, ", "))");
    EXPECT_EQ(Get("all"), "stand 0 of 1, run 0 of 2, stand 0 of 1, run 0.5 of 2, run 0.625 of 2, stand 0.5 of 1, run 0.5 of 2");
    EXPECT_TRUE(Get<bool>("animator:HasState(0, 'run') and not animator:HasState(0, Engine.Animator.StringToHash('jump'))"));
}

TEST_F(AnimatorScriptTest, ReadsBackWhatItSets) {
    Run(R"(
        animator:SetFloat("speed", 2.5)
        animator:SetTrigger("hit")
        animator.speed = 0.5
        animator.cullingMode = AnimatorCullingMode.CullCompletely
        animator.updateMode = Engine.AnimatorUpdateMode.AnimatePhysics
        require "Engine.AnimationClip"
        clip = Engine.AnimationClip.New()
        wasEmpty = clip.empty
        clip:AddEvent({ time = 0.5, functionName = "OnStep" }))");
    // The value was set by name and is read by hash, and both must reach the same parameter: 2.5 +
    // 0.5 = 3.
    EXPECT_EQ(Get<double>("animator:GetFloat(Engine.Animator.StringToHash('speed')) + animator.speed"), 3);
    EXPECT_TRUE(Get<bool>("animator.cullingMode == AnimatorCullingMode.CullCompletely and animator.parameters.Length == 2"));
    EXPECT_TRUE(Get<bool>("wasEmpty and not clip.empty"));
    EXPECT_EQ(Get("tostring(animator.deltaPosition)"), "(0.00, 0.00, 0.00)");
}

TEST_F(AnimatorScriptTest, HearsOfTheStatesThatTellIt) {
    // The listener adds up the hashes of the states entered. The sum equals the hash of run only
    // if run told it once and stand, though played twice, did not.
    Run(R"(
        animator:GetStateListener().onStateEnter = function(state) heard = (heard or 0) + state end
        for _, name in ipairs { "stand", "run", "stand" } do animator:Play(name) animator:Update(0.1) end)");
    EXPECT_TRUE(Get<bool>("heard == Engine.Animator.StringToHash('run')"));
}

TEST_F(AnimatorScriptTest, HearsTheEventsOfStates) {
    // misspelt is an undefined global, so the first listener is nil and must not keep the others
    // from hearing. On the first run both the listener and the one-time wait hear the event, on
    // the second just the listener, which makes three entries. After Dispose the last run adds
    // none, and the wait without a function reports through isDone.
    Run(R"(
        heard = {}
        local function hear(param, info) heard[#heard + 1] = param .. tostring(info:IsName("run")) end
        animator:ListenEvent("go", misspelt) -- the others hear all the same
        local handle = animator:ListenEvent("go", hear)
        animator:WaitEvent("go", hear)
        local wait = animator:WaitEvent("go")
        heard[1] = tostring(wait.isDone)
        for _, name in ipairs { "run", "stand", "run", "stand" } do animator:Play(name) animator:Update(0.1) end
        handle:Dispose()
        animator:Play("run") animator:Update(0.1)
        heard[#heard + 1] = tostring(wait.isDone))");
    EXPECT_EQ(Get("table.concat(heard, ' ')"), "false fasttrue fasttrue fasttrue true");
    EXPECT_TRUE(Get<bool>("animator:GetAnimationClip('run').length == 2 and animator:GetAnimationClip('jump') == nil"));
}

} // namespace
