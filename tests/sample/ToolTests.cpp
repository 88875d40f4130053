/*
 * Tries what developers do to a running sample: attach effects, edit scripts, measure memory and
 * load another scene. Script edits go through Edit, which changes the text of a module and has the
 * game take it in without a restart. Tests that need other people or chat start a GameServer
 * before Play and hand over its address; declared first, it also outlives the game.
 */
#include "sample/Play.h"

#include "core/host/GameRoot.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/text/Text.h"
#include "support/GameServer.h"
#include "tools/gui/RuntimeGUIMgr.h"

#include <gtest/gtest.h>

using Client::GameRoot;
using Engine::SceneObject;

TEST(Sample, ThingsGetTheEffectsThatTheyName) {
    Play play;
    ASSERT_TRUE(play.Until(&Play::IsFieldThere));
    // Static, as the callback is a plain function pointer and its lambda can capture nothing.
    static std::string told;
    Client::RuntimeGUIMgr::Instance().SetLoadObjectCallback(
        +[](const std::string& bundle, const std::string& asset, Engine::Object*) { told = bundle + " " + asset; });
    play.Run(R"(
        thing = Engine.SceneObject.New "Thing"
        thing:AddComponent(typeof(Game.SceneObjectAttach)).Asset = AssetID.New("effects", "straw.prefab"))");
    const auto hasEffect = [] { return SceneObject::Find("Thing/straw(Clone)") != nullptr; };
    EXPECT_TRUE(play.Until(hasEffect));
    EXPECT_EQ(told, "effects straw.prefab");
    Client::RuntimeGUIMgr::Instance().SetLoadObjectCallback({});
    const std::vector<int> resources = GameRoot::Instance()->GetAllResources();
    EXPECT_TRUE(std::ranges::any_of(resources, [](int id) {
        const std::string place = GameRoot::Instance()->GetResTraceBack(id);
        return place.starts_with("effects straw.prefab") && place.find("game/effects.lua") != place.npos;
    }));
    // Off, on and off again with no frame between: a load begun meanwhile must not leave an effect
    // behind. Switched on once more, the thing gets its effect after a wait, and exactly one.
    play.Run("thing:SetActive(false) thing:SetActive(true) thing:SetActive(false)");
    play.Frames(5);
    play.Run("thing:SetActive(true)");
    EXPECT_FALSE(hasEffect());
    EXPECT_TRUE(play.Until(hasEffect));
    EXPECT_EQ(SceneObject::Find("Thing")->transform->GetChildCount(), 1);
    EXPECT_EQ(GameRoot::Instance()->GetAssetBundleLeak(), std::vector<std::string>());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

// As when its file has been edited.
static void Edit(const std::string& module, const std::string& old, const std::string& now) {
    // Reads the file anew each time, so edits don't pile up, and changes the first place where the
    // old text stands.
    std::string script = Engine::Files::Read("sample/assets/Game/Lua/game/" + module + ".lua");
    ASSERT_NE(script.find(old), script.npos);
    script.replace(script.find(old), old.size(), now);
    // The preloaded chunk is what the next require finds, ahead of the file. The long brackets let
    // the script keep its quotes; it must not contain the closing bracket itself.
    Play::Run("package.preload['game." + module + "'] = assert(loadstring([==[" + script + "]==], '@game/" + module + ".lua'))");
    // Once taken in, the chunk is dropped, so a later update reads the file again and undoes the
    // edit.
    Play::Run("ExecuteHotUpdate 'game." + module + "' package.preload['game." + module + "'] = nil");
}

TEST(Sample, ScreensShowWhatHasChangedInTheirScripts) {
    const GameServer server;
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(play.Until([&] { return !play.Log("[login]Li").empty(); }));
    const auto textOf = [](const char* part) { return Play::At(part).GetComponent<Engine::UI::Text>()->GetText(); };
    // The second round gives two stars and not three, as both rounds start from the file.
    for (const char* star : {"*", "**"}) {
        Edit("hud", "player = hud.player or \"\"", Engine::Format("player = \"{0}\" .. hud.player", star));
        EXPECT_EQ(textOf("Hud/Window/Player/Name"), star + std::string("Li"));
    }
    play.Tap("Hud/Window/Buttons/settings");
    Edit("settings", "I18N.GetString(\"level.\" .. level)", "\"Night?\"");
    EXPECT_EQ(textOf("Settings/Window/LevelText"), "画质：Night?");

    // Everything listens once.
    Play::Run(R"(
        for name in pairs(package.loaded) do
            if name:find "^game%." then ExecuteHotUpdate(name) end
        end
        require("game.hud").left:Add(function() print_log "[test]left" end))");
    // Each loaded game module has been updated once more by now, so a doubled listener would send
    // the message or tell of leaving twice.
    play.Tap("Hud/Window/Chat/Faces");
    EXPECT_TRUE(play.At("Hud/Window/Chat/Faces/Panel").IsActiveInHierarchy());
    for (const char* face : {"smile", "goose"}) play.Tap(std::string("Hud/Window/Chat/Faces/Panel/") + face);
    play.Type("!"); // he goes on writing
    play.Tap("Hud/Window/Chat/Send");
    ASSERT_TRUE(play.Until([&] { return !play.Log("[chat]Li: [smile][goose]!").empty(); }));
    play.Frames(10);
    EXPECT_EQ(play.Log("[chat]Li").size(), 1u);
    // The update of the game modules has brought back the file's own text in place of the edited
    // one.
    EXPECT_EQ(textOf("Settings/Window/LevelText"), "画质：高");
    play.Tap("Hud/Window/Buttons/settings");
    play.Frames(20);
    EXPECT_FALSE(play.At("Settings/Window").IsActiveInHierarchy());
    play.Tap("Hud/Window/Leave");
    EXPECT_EQ(play.Log("[test]left").size(), 1u);
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, DevelopersSeeWhichScriptsTakeMemory) {
    Play play;
    play.Frames(5);
    play.Run("UpdateBeat:Add(function() require('game.hud').Renew() end)");
    for (const bool isOn : {true, false}) {
        // The command switches the profiler over: on in the first round, off in the second.
        GameRoot::Instance()->ExecuteGm("/cmd luaprofiler");
        play.Frames(2);
        Engine::Profiler::SetEnabled(true); // anew
        play.Frames(2);
        // Where profiling is not supported, the function must be missing in both rounds.
        EXPECT_EQ(Engine::Profiler::Report().find("game.hud:Renew") != std::string::npos, isOn && Engine::Profiler::GetSupported());
    }
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, AnotherSceneMayTakeThePlaceOfTheField) {
    const GameServer server;
    Play play("", server.Address());
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Li") && SceneObject::Find("Ada") && !Play::Log("[field]entered").empty(); }));
    play.Run("Engine.SceneManagement.SceneManager.LoadScene('Field_Main', Engine.SceneManagement.LoadSceneMode.Single)");
    play.Frames(20);
    EXPECT_TRUE(SceneObject::Find("Main"));
    EXPECT_FALSE(SceneObject::Find("Li"));
    EXPECT_FALSE(play.At("Hud/Window").IsActiveInHierarchy());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}

TEST(Sample, AnotherSceneMayComeWhileTheFieldLoads) {
    const GameServer server;
    Play play("", server.Address());
    play.Frames(1);
    // Wraps the loading function: once isHere holds, the field's load begins and Field_Main is
    // loaded right behind it, before the caller has the field's load in hand. Load keeps the old
    // function, as the wrapper would otherwise call itself without end.
    play.Run(R"(
        local scenes = Engine.SceneManagement.SceneManager
        local Load = scenes.LoadSceneAsync
        function scenes.LoadSceneAsync(...)
            Wait(function() return require("game.net").isHere end)
            local load = Load(...)
            scenes.LoadScene "Field_Main"
            return load
        end)");
    play.Enter("Li");
    ASSERT_TRUE(play.Until([] { return SceneObject::Find("Main"); }));
    play.Frames(60);
    // Sixty frames later the field's load, which began first, must have added no second Main.
    EXPECT_EQ(std::ranges::count(Engine::FindObjectsOfType<Engine::Transform>(), "Main", &Engine::Transform::GetName), 1);
    EXPECT_FALSE(SceneObject::Find("Li"));
    EXPECT_FALSE(play.At("Hud/Window").IsActiveInHierarchy() || play.At("Night").IsActiveInHierarchy());
    EXPECT_EQ(play.Errors(), std::vector<std::string>());
}
