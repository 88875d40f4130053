/*
 * Checks skeleton animation from Lua, with a figure that has a single animation and one event. The
 * fixture writes a bundle to a temporary folder, loads it through the script and keeps the
 * figure's graphic and animation state as Lua globals. Tests call Update themselves, so time moves
 * by exact amounts and no frame loop is needed. Listeners add to the global log, whose order shows
 * when each was called.
 */
#include "binding/LuaBinder.h"
#include "builder/TextBundles.h"
#include "engine/content/AssetBundle.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

namespace {

// A script with a figure that can wave.
struct SkeletonScriptTest : ScriptTest {
    const TemporaryFolder folder;

    SkeletonScriptTest() {
        Builder::TextBundles texts;
        // The event lies at half of the animation's single second, so one update can pass it
        // without reaching the end.
        texts.Add("figures", "hero.asset", R"({ "SkeletonDataAsset": { "animations": [
            { "name": "wave", "duration": 1, "events": [{ "time": 0.5, "name": "half" }] }] } })");
        texts.Add("figures", "hero.prefab", R"({ "components": [
            { "RectTransform": {} }, { "SkeletonGraphic": { "skeletonDataAsset": "hero.asset" } }] })");
        // The files must be written before the script below can load them as a bundle.
        texts.Write("figures", folder / "figures");
        Client::LuaBinder::Bind(*state);
        state->Start();
        // The Lua global state is the figure's animation state, not the C++ member of that name.
        Run("bundle = Engine.AssetBundle.LoadFromFile('" + (folder / "figures").string() + R"(')
            hero = Engine.Object.Instantiate(bundle:LoadAsset("hero.prefab", typeof(Engine.SceneObject)))
            graphic = hero:GetComponent(typeof(Skeleton.Engine.SkeletonGraphic))
            state = graphic.AnimationState
            log = "")");
    }
    ~SkeletonScriptTest() override {
        SceneManager::UnloadAll();
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
    }
};

TEST_F(SkeletonScriptTest, PlaysAndListens) {
    // At double speed an update of 0.3 moves the track by 0.6, past the event at 0.5; the next
    // reaches 1.2, past the end, and completes it. The table given to make arrives as self.
    Run(R"(
        local make, makeEvent = Skeleton.AnimationState.TrackEntryDelegate, Skeleton.AnimationState.TrackEntryEventDelegate
        state.Start = state.Start + function(entry) log = log .. "start of " .. tostring(entry.Animation) .. ", " end
        entry = state:SetAnimation(0, "wave", false)
        entry.Event = entry.Event + makeEvent(function(e, event) log = log .. tostring(event) .. (e == entry and ", " or "? ") end)
        entry.Complete = entry.Complete + make(function(self, e) log = log .. self.text end, { text = "done" })
        graphic.timeScale = 2
        graphic:Update(0.3)
        time = entry.TrackTime
        graphic:Update(0.3))");
    EXPECT_EQ(Get("log"), "start of wave, half, done");
    EXPECT_NEAR(Get<double>("time"), 0.6, 1e-5);
    EXPECT_TRUE(Get<bool>("entry.IsComplete and entry.Next == nil and graphic.IsValid and not entry.Loop"));
    EXPECT_TRUE(
        Get<bool>("entry.Animation == state:SetAnimation(1, 'wave', true).Animation and state:SetEmptyAnimation(0, 1).Animation == nil"));
    // An event takes the result of adding a listener to it, not a bare function, which would drop
    // the other listeners.
    EXPECT_NE(ErrorOf("entry.Complete = function() end").find("event"), std::string::npos);
    // The message starts with the script's name and line, so the whole text is compared.
    EXPECT_EQ(ErrorOf("state:SetAnimation(0, 'fly', true)"), "test:1: hero has no animation \"fly\"");
}

TEST_F(SkeletonScriptTest, MakesStatesOfItsOwn) {
    // The new state shares the figure's data but keeps its own time: one second at scale 0.5 gives
    // 0.5.
    Run(R"(
        local own = Skeleton.AnimationState.New(state.Data)
        own.TimeScale = 0.5
        entry = own:SetAnimation(0, "wave", true)
        own:Update(1)
        time = entry.TrackTime
        entry:Reset()
        graphic:Clear())");
    EXPECT_EQ(Get<double>("time"), 0.5);
    EXPECT_TRUE(Get<bool>("entry.TrackTime == 0 and Skeleton.TrackEntry.New().TimeScale == 1 and not graphic.IsValid"));
    // After Clear the graphic has to be set up again and gets a new animation state, while the
    // global still holds the old one.
    Run("graphic:Initialize(false) graphic:LateUpdate()");
    EXPECT_TRUE(Get<bool>("graphic.IsValid and graphic.AnimationState ~= state"));
}

} // namespace
