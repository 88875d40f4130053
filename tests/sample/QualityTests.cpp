/*
 * Checks the sample's drawing quality, played through `Play`, in two tests. The first walks
 * through quality levels, shadows, hours and actions, and expects no "[Shader]" message beyond
 * those counted when the loading screen was gone. The second sets the level and the shadows by
 * taps, reads the result from `QualityConfig` and the pipeline asset, and wants the choice to
 * outlive a restart. Frames must pass between a script and a look at its effect.
 */
#include "core/SRPEngine.h"
#include "core/host/GameRoot.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/text/Text.h"
#include "render/quality/QualityConfig.h"
#include "sample/Play.h"

#include <gtest/gtest.h>

using namespace Engine;
using Kestrom::QualityConfig;

// As " return true" is put behind the script, a script must not end with a `return` of its own:
// Lua allows nothing after one.
static void RunScript(const std::string& script) { Client::GameRoot::Instance()->LuaConsoleGm(script + " return true"); }

// A variant that this test names is missing in one of the lists in `sample/assets/warmup`.
TEST(Sample, NoShaderIsCompiledOnceTheLoadingScreenIsGone) {
    Play play;
    ASSERT_TRUE(play.Until(&Play::IsFieldThere)); // so the lists are here
    play.End();
    play.Start();
    ASSERT_TRUE(play.Until([] { return !SceneObject::Find("Loading"); }));
    // What is compiled up to here is allowed. The check for more than ten keeps the test from
    // passing only because the log has no such messages at all.
    const size_t compiled = play.Log("[Shader]").size();
    EXPECT_GT(compiled, 10u);
    Screen::SetResolution(320, 180); // which does not change what is drawn
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    play.Frames(10);
    RunScript("local geese = require 'game.geese' geese.Frighten(geese.flock[1].transform, Vector3.zero)");
    play.Frames(290);
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Li"); }));
    RunScript("require('game.net').on.say:Fire {name = 'Ada', text = 'Hello [smile]'}");
    Time::captureFramerate = 10; // he needs fewer frames
    // Lua locals end with their chunk, so `hero`, `fight` and `me` are declared anew before each
    // script.
    const auto act = [&](const std::string& script, int frames) {
        RunScript("local hero, fight = require 'game.hero', require 'game.fight' local me = hero.GetFigure() " + script);
        play.Frames(frames);
    };
    for (int level = 0; level < 4; ++level) {
        for (const char* shadows : {"false", "true"}) {
            RunScript("local quality = require 'game.quality' quality.SetLevel(" + std::to_string(level) + ") quality.SetShadows(" +
                      shadows + ")");
            for (const char* seconds : {"30", "240", "480"}) { // rain, night, and noon of a dry day
                RunScript("require('game.sky').SetTime(" + std::string(seconds) + ")");
                play.Frames(2);
            }
            act("me:Place(0.6, -3) hero.Dash()", 3);
        }
        act("hero.ToggleHorse() hero.Dash()", 6);
        act("hero.ToggleHorse() me:Place(-2.2, 11.3) fight.Attack()", 12); // a blow
        act("me:Place(-1, 7.5) fight.Attack()", 20);                       // a throw
        act("require('game.wish').Make()", 1);
        // The names go while the wish plays. Their absence must be awaited first, or the wait for
        // their return would hold at once.
        EXPECT_TRUE(play.Until([] { return !SceneObject::Find("GameRoot/UILayer/Names"); })); // it plays
        EXPECT_TRUE(play.Until([] { return SceneObject::Find("GameRoot/UILayer/Names") != nullptr; }));
        act("me:Place(100, 210)", 5); // the wood
        act("me:Place(108, 256)", 5); // the town
    }
    // The later messages are compared with an empty list, not counted, so that a failure prints
    // them.
    const std::vector<std::string> all = play.Log("[Shader]");
    EXPECT_EQ(std::vector(all.begin() + static_cast<ptrdiff_t>(compiled), all.end()), std::vector<std::string>());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, ThePlayerSaysHowMuchIsDrawn) {
    Play play;
    const auto open = [&] {
        play.Enter("Li");
        play.Tap("Hud/Window/Buttons/settings");
        EXPECT_TRUE(play.Until([] { return Play::At("Settings/Window").IsActiveInHierarchy(); }));
        play.Frames(10); // it slides in
    };
    const auto slideTo = [&](int level) { // of three steps, the best on the right
        const Vector2 middle = Play::OnScreen("Settings/Window/Level");
        // The steps are 80 pixels apart and the middle lies between levels 1 and 2: level 0 is 120
        // to the right of it, level 3 is 120 to the left.
        play.Tap(Vector2{middle.x + 80 * (1.5f - static_cast<float>(level)), middle.y});
        EXPECT_EQ(QualityConfig::GetQualityLevel(), level);
    };
    const auto hasShadows = [] { return SrpEngine::SRPEngine::GetPipelineAsset()->HasShadows(); };

    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    open();
    EXPECT_TRUE(hasShadows());
    slideTo(3);
    // Nobody has touched the switch: level 3 has no shadows of itself, and level 0 brings them
    // back below.
    EXPECT_FALSE(hasShadows());
    play.Picture("settings");
    slideTo(0);
    EXPECT_TRUE(hasShadows());
    play.Tap("Settings/Window/Shadows");
    EXPECT_FALSE(hasShadows());

    RunScript("GameRoot.Instance:Restart()");
    play.Frames(12);
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    EXPECT_EQ(QualityConfig::GetQualityLevel(), 0);
    EXPECT_FALSE(hasShadows());
    open();
    play.Tap("Settings/Window/Shadows");
    EXPECT_TRUE(hasShadows());
    // The levels end at 3, so a stored 7 has to be read as 3.
    RunScript("Engine.PlayerPrefs.SetInt('quality', 7) require('game.quality').Start()");
    EXPECT_EQ(QualityConfig::GetQualityLevel(), 3) << "another version had more levels";
    slideTo(1);
    play.Tap("Hud/Window/Leave");
    SceneObject::Find("GameRoot/UILayer")->SetActive(false);
    play.Picture("field");
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
