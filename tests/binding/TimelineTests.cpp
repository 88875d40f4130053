/*
 * Checks the Animation component and the timeline player from Lua. The fixture writes clips, a
 * timeline and a prefab into a bundle, then makes a mill of it whose parts are Lua globals. Tests
 * move on by tenths of a second and look at names, times and weights, or at what a listener to the
 * player's end has logged.
 */
#include "binding/LuaBinder.h"
#include "builder/TextBundles.h"
#include "engine/animation/AnimationSystem.h"
#include "engine/content/AssetBundle.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "script/ScriptTest.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

namespace {

// A script with a mill that has two clips, and a player with a timeline of half a second.
struct TimelineScriptTest : ScriptTest {
    const TemporaryFolder folder;

    TimelineScriptTest() {
        Time::captureFramerate = 10;
        Builder::TextBundles texts;
        // This clip loops and is the main one, so it can be playing when the tests begin; the
        // other one must be started by name.
        texts.Add("mill", "turn.asset", R"({ "AnimationClip": { "length": 2, "wrapMode": "Loop", "paths": [""] } })");
        texts.Add("mill", "stop.asset", R"({ "AnimationClip": { "length": 1, "paths": [""] } })");
        // The marker at 0.5 is the sole content of the timeline, and so gives it its length of
        // half a second.
        texts.Add("mill", "show.timeline",
                  R"({ "TimelineAsset": { "rootTracks": [ { "SignalTrack": { "markers": [ { "time": 0.5, "signal": "end" } ] } } ] } })");
        // The player does not start by itself, so a test can add its listener first.
        texts.Add("mill", "mill.prefab", R"({ "components": [ { "Animation": { "clip": "turn.asset", "clips": [ "stop.asset" ] } },
            { "PlayableDirector": { "playableAsset": "show.timeline", "playOnAwake": false } } ] })");
        texts.Write("mill", folder / "mill");
        Client::LuaBinder::Bind(*state);
        state->Start();
        Run("local bundle = Engine.AssetBundle.LoadFromFile('" + (folder / "mill").string() + R"(')
            local State = require "Engine.AnimationState"
            require "Engine.Animation"
            mill = Engine.Object.Instantiate(bundle:LoadAsset("mill.prefab", typeof(Engine.SceneObject)))
            animation = mill:GetComponent(typeof(Engine.Animation))
            player = mill:GetComponent(typeof(Engine.Playables.PlayableDirector)))");
    }
    ~TimelineScriptTest() override {
        SceneManager::UnloadAll();
        AssetBundle::UnloadAllAssetBundles(true);
        Objects::Sweep();
        Time::captureFramerate = 0;
    }
    // Steps the clock and the animations alone; other work of a frame does not run here.
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) {
            Time::NextFrame();
            AnimationSystem::Step();
        }
    }
};

TEST_F(TimelineScriptTest, PlaysClipsByName) {
    // The first frame begins the clip at 0, so six frames of 0.1 seconds bring it to 0.5, a
    // quarter of its 2 seconds.
    Frames(6);
    EXPECT_TRUE(Get<bool>("animation.isPlaying and animation:IsPlaying('turn') and not animation:Play('jump')"));
    // Once renamed, the state is found as "go" and no longer as "turn". The names are gathered
    // before the cross-fade, so "stop" has no plus sign for being enabled yet. The blend takes 0
    // seconds, which lets the weight of 0.5 be there after one frame.
    Run(R"(
        local turn, names = animation:get_Item("turn"), {}
        seen = string.format("%.1f of %d, %.2f, %s", turn.time, turn.length, turn.normalizedTime, tostring(turn == animation.this["turn"]))
        turn.speed, turn.layer, turn.name = 0, 1, "go"
        local all = animation:GetEnumerator()
        while all:MoveNext() do names[#names + 1] = all.Current.name .. (all.Current.enabled and "+" or "") end
        animation:CrossFade("stop")
        animation:Blend("go", 0.5, 0)
        list = table.concat(names, " "))");
    EXPECT_EQ(Get("seen"), "0.5 of 2, 0.25, true");
    EXPECT_EQ(Get("list"), "stop go+");
    Frames(1);
    EXPECT_EQ(Get<double>("animation:get_Item('go').weight"), 0.5);
    // Play without a name takes the clip set just before it.
    Run("animation:Stop('go') animation:Rewind() animation.clip = animation:get_Item('stop').clip animation:Play()");
    EXPECT_TRUE(Get<bool>("animation:IsPlaying('stop') and not animation:IsPlaying('go')"));
}

TEST_F(TimelineScriptTest, PlaysTimelines) {
    // The listener also logs whether the player still counts as playing when it is called; the
    // "false" expected below says it must have stopped by then.
    Run(R"(
        log = ""
        local function ended(who) log = log .. "ended " .. who.name .. " " .. tostring(who.state == Engine.Playables.PlayState.Playing) end
        player.stopped = player.stopped + ended
        player:Play())");
    Frames(3);
    EXPECT_TRUE(Get<bool>("player.state == Engine.Playables.PlayState.Playing and player.duration == 0.5"));
    EXPECT_NEAR(Get<double>("player.time"), 0.2, 1e-6);
    // Pausing must change the state and resuming must let the time run on. From 0.4, two frames
    // are enough to pass the end at 0.5.
    Run("player:Pause() paused = player.state == Engine.Playables.PlayState.Playing player:Resume() player.time = 0.4");
    EXPECT_FALSE(Get<bool>("paused"));
    Frames(2);
    EXPECT_EQ(Get("log"), "ended mill(Clone) false");
    EXPECT_THROW(Run("player.stopped = function() end"), Script::ScriptError);
}

} // namespace
