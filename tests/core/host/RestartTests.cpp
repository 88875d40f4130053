/*
 * Starts small games, restarts or ends them at awkward moments and checks that the next game
 * begins like the first, with nothing left of the old one. A test writes its start-up script and
 * assets before `Start()`, passes time with `Frames`, and acts from inside the scripts with `Run`
 * or from outside through `GameRoot`. `Notes()` and `Errors()` are emptied by reading, so each
 * check sees only what came since the last one, while `Log` still finds older lines. A restart
 * stops the old scripts at once but needs a frame to clear them away, so the new ones begin in a
 * later frame.
 */
#include "core/host/GameTest.h"

#include "core/Scheduler.h"
#include "core/host/DeveloperLayer.h"
#include "core/host/scripts/EventDispatcher.h"
#include "engine/graphics/scene/Light.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/scene/Callbacks.h"
#include "script/State.h"
#include "support/LinePeer.h"
#include "support/WebServer.h"
#include "ui/graphics/ImageExtensions.h"
#include "ui/loading/RawImageLoaders.h"

#include <fstream>
#include <regex>
#include <set>
#include <thread>

using namespace Engine;
using Client::EventDispatcher;
using Client::GameRoot;

namespace {

// A game that restarts itself in its second frame until the count in the preferences reaches 3.
// The preferences outlast a restart, the global `was_here` must not: each start has to note it as
// nil again.
struct LifeTest : GameTest {
    LifeTest() {
        WriteStartUp(R"(
            local PlayerPrefs = Engine.PlayerPrefs
            note("start", tostring(GAME_ASSETBUNDLE), tostring(ENGINE_ANDROID), type(AddLuaBundle), type(was_here))
            was_here = true
            local frame = 0
            UpdateBeat:Add(function() note("beat") end)
            LateUpdateBeat:Add(function() note("late beat") end)
            function GameUpdate()
                frame = frame + 1
                note("update " .. frame)
                if frame == 2 and PlayerPrefs.GetInt("restarts") < 3 then
                    PlayerPrefs.SetInt("restarts", PlayerPrefs.GetInt("restarts") + 1)
                    GameRoot.Instance:Restart()
                    note("restarting")
                end
            end
            function GameLateUpdate() note("late") end
            function GameStop() note("stop") end
            function GameFocus(has) note("focus", tostring(has)) end
            function GamePause(is) note("pause", tostring(is)) end)");
    }
};

TEST_F(LifeTest, ScriptsRestartTheClientThreeTimes) {
    Start();
    const std::string start = "start true true nil nil", frame = " beat update 1 late beat late";
    Frames(1);
    EXPECT_EQ(Notes(), start + frame);
    // Kept from the first game, to see at the end what becomes of a function whose script state is
    // gone.
    const Script::Function old = GameRoot::Instance()->GetLuaState()->Find("GameUpdate");
    size_t objects = 0;
    for (int restart = 1; restart <= 3; ++restart) {
        Frames(1);
        // `GameStop` runs within the call of `Restart`, so "stop" comes before "restarting", and
        // the calling function still runs to its end. The late functions are no longer called in
        // this frame.
        EXPECT_EQ(Notes(), "beat update 2 stop restarting");
        Frames(1); // the old scripts go
        EXPECT_EQ(Notes(), "");
        Frames(1);
        EXPECT_EQ(Notes(), start + frame);
        // The first restart only gives the number to compare with. From the second on there may
        // not be more objects than after the one before, or each game would leave some behind.
        EXPECT_TRUE(restart == 1 || Objects::Count() <= objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
    }
    // The count is 3 now, so the fourth game passes its second frame without a restart.
    Frames(2);
    EXPECT_EQ(Notes(), "beat update 2 late beat late beat update 3 late beat late");
    EXPECT_EQ(Log("game root awake").size(), 4u);
    // A function of an ended state counts as empty, and calling it throws instead of reaching into
    // the old state.
    EXPECT_FALSE(old);
    EXPECT_THROW(old.Call(), ListenerGone);
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(LifeTest, ScriptsHearOfFocusPauseAndQuit) {
    Start();
    Callbacks::ApplicationPause(true); // before play they hear nothing
    Frames(1);
    // Throws away what the start has noted, so that the next check sees only focus and pause.
    Notes();
    Callbacks::ApplicationFocus(false);
    Callbacks::ApplicationPause(true);
    EXPECT_EQ(Notes(), "focus false pause true");
    EXPECT_FALSE(GameRoot::IsAppQuit());
    End();
    EXPECT_TRUE(GameRoot::IsAppQuit());
    EXPECT_FALSE(Script::State::Main());
}

TEST_F(GameTest, AStartUpScriptThatFailsLeavesAClientThatCanBeRestarted) {
    // Only the first start fails, as `starts` is set in the preferences before the error. The
    // functions stand ahead of it and so are defined all the same.
    WriteStartUp(R"(
        function GameUpdate() note("update") end
        function GameLateUpdate() end
        function GameStop() note("stop") end
        if Engine.PlayerPrefs.GetInt("starts") == 0 then
            Engine.PlayerPrefs.SetInt("starts", 1)
            local nothing = nil
            nothing.field = 1
        end)");
    Start();
    Frames(2);
    EXPECT_EQ(Errors(),
              std::vector<std::string>{"[ScriptHost]start-up, lib/startup.lua:9: attempt to index local 'nothing' (a nil value)"});
    EXPECT_EQ(Notes(), "update update") << "what it had defined before is there";
    EXPECT_TRUE(GameRoot::HaveScriptsFailed());

    GameRoot::Instance()->Restart();
    // One frame clears the old scripts away, which leaves two updates of the new ones.
    Frames(3);
    EXPECT_EQ(Notes(), "update update") << "nobody looked `GameStop` up";
    GameRoot::Instance()->Restart();
    Frames(2);
    EXPECT_EQ(Notes(), "stop update");
    EXPECT_FALSE(GameRoot::HaveScriptsFailed());
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, WhatScriptsKeepInAllScenesEndsWithTheGame) {
    // `horse` is a child of `rider` when that is told to survive, and is taken out afterwards.
    // Both it and the lamp have a light and must end with the game, as must a root that was itself
    // told to survive.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        Engine.Object.SurviveSceneLoads(Engine.SceneObject.New("Lamp"):AddComponent(typeof(Engine.Light)))
        local rider, horse = Engine.SceneObject.New("Rider"), Engine.SceneObject.New("Horse")
        horse:AddComponent(typeof(Engine.Light))
        horse.transform:SetParent(rider.transform)
        Engine.Object.SurviveSceneLoads(rider)
        horse.transform:SetParent(nil)
        Engine.Object.SurviveSceneLoads(GameRoot.Instance))");
    Start();
    for (int i = 0; i < 3; ++i) {
        Frames(4);
        // Each game makes two lights. More would be left from the game before, fewer would mean
        // that they didn't last through the frames.
        EXPECT_EQ(FindObjectsOfType<Light>().size(), 2u);
        GameRoot::Instance()->Restart();
    }
}

TEST_F(GameTest, AMisspeltSettingAndAGameWithoutScriptsAreTold) {
    Write("assets/Start.scene", R"({ "objects": [{ "name": "Loading" }] })");
    settings = {"scren=[800,600]"};
    Start();
    EXPECT_EQ(Errors(),
              (std::vector<std::string>{R"([Game] --set: there is no setting "scren". Did you mean "screen"?)",
                                        R"([Game] No scripts run, as assets/Start.scene has no active object with { "GameRoot": {} })"}));
    EXPECT_FALSE(GameRoot::HaveScriptsFailed());
}

TEST_F(GameTest, TheFirstScriptFindsItsWords) {
    // The catalog knows one language only. The words have to be loaded before the start-up script
    // runs, as it asks for one in its first lines.
    Write("assets/Resources/I18NCatalog.asset",
          R"({ "I18NCatalog": { "entries": [{ "Language": "ChineseSimplified", "Asset": "text/zh.po" }] } })");
    Write("assets/text/zh.po", "msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n\nmsgid \"hello\"\nmsgstr \"你好\"\n");
    WriteStartUp("function GameUpdate() end function GameLateUpdate() end note(I18N.GetString 'hello')");
    Start();
    Frames(3);
    EXPECT_EQ(Notes(), "你好");
    EXPECT_EQ(Errors(), std::vector<std::string>());

    // There is no German in the catalog, so the new game has to fall back on the one language
    // there is.
    Run("I18N.Language = Engine.SystemLanguage.German  GameRoot.Instance:Restart()");
    Frames(5);
    EXPECT_EQ(Notes(), "你好") << "also those of another version, which lacks the language that was chosen";
}

TEST_F(GameTest, WhatFailsInEveryFrameIsToldOnceASecond) {
    WriteStartUp("local frame = 0  function GameUpdate() frame = frame + 1 error(frame < 20 and 'bad' or 'worse') end");
    Start();
    // Each frame counts as an eighth of a second, however fast the test runs, so the numbers below
    // are exact.
    Time::captureFramerate = 8;
    Callbacks::ApplicationFocus(false);
    Frames(20);
    const std::string line = "lib/startup.lua:2: ", start = "[ScriptLooper]OnFrame, ";
    // The first "bad" is told at once, then two sums of 8 follow, which makes 17. Frames 18 and 19
    // don't fill another second. Frame 20 brings a new text, which is told at once without waiting
    // for the second to end.
    EXPECT_EQ(Errors(), (std::vector<std::string>{start + line + "bad", start + "8 times: " + line + "bad",
                                                  start + "8 times: " + line + "bad", start + line + "worse"}));
    // Twenty frames go by, yet a missing function is told once.
    for (const char* name : {"GameLateUpdate", "GameFocus"}) EXPECT_EQ(Log("[Script]there is no function " + std::string(name)).size(), 1u);
}

TEST_F(GameTest, ARestartEndsListsInFlight) {
    WriteStartUp("function GameUpdate() end  function GameLateUpdate() end");
    Start();
    for (int game = 0; game < 3; ++game) {
        Frames(2);
        // Makes three lists of 1000 rows and sets each going in its own way: by velocity, by
        // snapping and by a long jump to row 500. The restart comes while the jump is under way,
        // so its callback must never note "late". `moved` becomes true once a list has ended a
        // scroll away from its first row.
        Run(R"(
            local function Make(name, parent, ...)
                local object = Engine.SceneObject.New(name)
                if parent then object.transform:SetParent(parent.transform, false) end
                for _, class in ipairs({...}) do object:AddComponent(typeof(class)) end
                return object
            end
            local Scroller = TarvelUI.TarvelScroller.TarvelScroller
            local canvas = Make("Canvas", nil, Engine.Canvas)
            local row = Make("Row", canvas, Engine.UI.Image, ListViewCell):GetComponent(typeof(ListViewCell))
            for _, move in ipairs({
                function(scroller) scroller.Velocity = Vector2.New(0, 3000) end,
                function(scroller) scroller:Snap() end,
                function(scroller)
                    scroller:JumpToDataIndex(500, 0, 0, false, Scroller.TweenType.linear, 100, function() note("late") end)
                end
            }) do
                local object = Make("List", canvas, Engine.UI.ScrollRect, Scroller, ListViewSimpleDelegate)
                local list, scroller = object:GetComponent(typeof(ListViewSimpleDelegate)), object:GetComponent(typeof(Scroller))
                list.CellPrefab = row
                list.NumberOfCellsDel = function() return 1000 end
                list.CellRefreshDel = function(cell, index) cell.name = "row " .. index end
                scroller.scrollerEndScrolled = function(_, first) if first > 0 then moved = true end end
                scroller:ReloadData(0)
                move(scroller)
            end)");
        Frames(3);
        Run("note(tostring(moved))");
        // Makes sure that something did move, or the restart would find no list in motion and
        // prove nothing.
        EXPECT_EQ(Notes(), "true");
        // A weak reference, so that the test itself doesn't keep the scroller alive.
        const WeakRef<Object> scroller = FindObjectOfType(*Type::Find("TarvelUI.TarvelScroller.TarvelScroller"));
        EXPECT_TRUE(scroller);
        GameRoot::Instance()->Restart();
        Frames(2);
        EXPECT_FALSE(scroller);
        EXPECT_EQ(Notes(), "");
        EXPECT_EQ(Errors(), std::vector<std::string>());
    }
}

TEST_F(GameTest, ARestartGoesOnWhateverFails) {
    WriteStartUp(R"(
        note("start")
        function GameUpdate() end
        function GameLateUpdate() end
        function GameStop() error("no time") end)");
    Start();
    Frames(1);
    // The plus turns the lambda into a plain function pointer. This listener fails in addition to
    // the script's `GameStop`, and neither failure may keep the other from being called or the
    // restart from going on.
    GameRoot::Instance()->StopEvent += +[] { throw std::runtime_error("neither"); };
    GameRoot::Instance()->Restart();
    GameRoot::Instance()->Restart(); // without a script state it only cleans up
    Frames(3);
    // Two calls of `Restart` bring one new game, not two.
    EXPECT_EQ(Notes(), "start start");
    const std::vector<std::string> errors = Errors();
    ASSERT_EQ(errors.size(), 2u);
    EXPECT_EQ(errors[0], "[GameRoot]GameStop, lib/startup.lua:6: no time");
    EXPECT_NE(errors[1].find("neither"), std::string::npos);
}

TEST_F(GameTest, ScriptsMayRestartWhileTheyStopAndClearTheSchedulerAfterwards) {
    // `GameStop` asks for a restart while one is under way. That must neither call `GameStop`
    // again nor bring a second new game, so "stop" is noted once.
    WriteStartUp(R"(
        note("start")
        function GameUpdate() end
        function GameLateUpdate() end
        function GameStop()
            note("stop")
            GameRoot.Instance:Restart()
        end)");
    Start();
    Frames(1);
    // The old script goes on after `Restart`, so "after" is still noted. `Scheduler.Clear` takes
    // away the delayed note, but must not take away the restart.
    Run("Scheduler.Delay(function() note('never') end)  GameRoot.Instance:Restart()  Scheduler.Clear()  note('after')");
    Frames(3);
    EXPECT_EQ(Notes(), "start stop after start");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, ScriptsMayDestroyTheRootWhileTheyRestart) {
    WriteStartUp(R"(
        note("start")
        function GameUpdate() end
        function GameLateUpdate() end
        function GameStop() if stopping then stopping() end end
        function tidy(destroy) destroy(GameRoot.Instance.sceneObject) end)");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "start");
    // The root is destroyed at four moments: at once from within `GameStop`, at once after the
    // restart was asked for, at the end of the frame after it, and at the end of the frame
    // although asked for before it. Each has to lead to exactly one new start. `stopping` is a
    // global of the old state, so the next game doesn't have it.
    for (const char* moment :
         {"function stopping() tidy(Engine.Object.DestroyNow) end GameRoot.Instance:Restart()",
          "GameRoot.Instance:Restart() tidy(Engine.Object.DestroyNow)", "GameRoot.Instance:Restart() tidy(Engine.Object.Destroy)",
          "tidy(Engine.Object.Destroy) GameRoot.Instance:Restart()"}) {
        Run(moment);
        Frames(4);
        EXPECT_EQ(Notes(), "start") << moment;
        // Stops the test here if there is no root, as the next moment calls it.
        ASSERT_TRUE(GameRoot::Instance()) << moment;
    }
    // Without a restart nothing brings the root back, so its script state ends with it.
    Run("Engine.Object.Destroy(GameRoot.Instance)");
    Frames(2);
    EXPECT_FALSE(Script::State::Main()) << "the scripts end with their root";
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, TheClientMakesItsOwnObjectsAnewWhenScriptsDestroyThem) {
    // `tidy` looks for "Scheduler" a second time after destroying the first one it found, so a
    // replacement made in between would go as well.
    WriteStartUp(R"(
        note("start")
        function GameUpdate() end
        function GameLateUpdate() end
        function GameStop() if stopping then stopping() end end
        function tidy()
            for _, name in ipairs { "Scheduler", "Scheduler", "SRPEngine" } do Engine.Object.DestroyNow(Engine.SceneObject.Find(name)) end
        end)");
    Start();
    Frames(1);
    // In the first case the restart itself waits in a scheduler that has just been destroyed, so
    // it comes only if `Delay` makes another. In the other two the objects go during and right
    // after the restart, and the new game must have its own.
    for (const char* moment : {"tidy() Scheduler.Delay(function() GameRoot.Instance:Restart() end)",
                               "stopping = tidy GameRoot.Instance:Restart()", "GameRoot.Instance:Restart() tidy()"}) {
        EXPECT_EQ(Notes(), "start");
        Run(moment);
        Frames(4);
    }
    EXPECT_EQ(Notes(), "start");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, TheFirstSceneLoadedLikeAnyOtherBringsNoSecondGame) {
    // `Part` hangs below the root and logs its creation, which shows whether loading the scene
    // once more makes the root's children a second time.
    Write("assets/Start.scene", R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot",
        "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }], "children": [{ "name": "Part", "components": [{ "LifeLog": {} }] }] }] })");
    WriteStartUp(R"(
        note("start")
        function GameUpdate() end
        function GameLateUpdate() end
        function EnableSceneObjAttachEvent(list) note(list[0].name) end)");
    Start();
    Frames(1);
    Run("Engine.SceneManagement.SceneManager.LoadScene('Start')");
    Frames(3);
    // The dispatcher of the first game must still pass events to the scripts after its scene was
    // loaded again.
    EventDispatcher::Instance()->OnSceneObjAttachEnable(*SceneObject::Make("a")->transform);
    Frames(1);
    EXPECT_EQ(Notes(), "start a");
    EXPECT_EQ(Log("[LifeLog]OnCreate").size(), 1u) << "what belongs to the root is there already";
    Run("GameRoot.Instance:Restart()");
    Frames(2);
    EXPECT_EQ(Notes(), "start");
    // `Log` isn't emptied by reading, so this is the one from the first game and one more from the
    // restart, which does make the root and its children anew.
    EXPECT_EQ(Log("[LifeLog]OnCreate").size(), 2u);
    EXPECT_EQ(Errors().size(), 1u) << "the author is told";
}

TEST_F(GameTest, OnlyWhatScriptsDelayBeforeARestartStillRuns) {
    // What was delayed before the restart belongs to a game that still ran, so it is carried out
    // before the old scripts go. What is delayed afterwards is dropped, both without a time and
    // with one.
    WriteStartUp(R"(
        note("start")
        function Restart()
            Scheduler.Delay(function() note("before") end)
            GameRoot.Instance:Restart()
            Scheduler.Delay(function() note("never") end)
            Scheduler.Delay(function() note("never") end, 0.1)
        end
        function GameUpdate()
            if upcoming then upcoming() end
        end
        function GameLateUpdate() end)");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "start");
    // `Restart` is called from outside the scripts' frame functions, from the scheduler while it
    // works off its list, and from `GameUpdate`. `upcoming` goes with the old state, or the third
    // case would restart in each frame.
    for (const char* moment : {"Restart()", "Scheduler.Delay(Restart)", "upcoming = Restart"}) {
        Run(moment);
        Frames(4);
        EXPECT_EQ(Notes(), "before start") << moment;
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, AMessageReachesTheScriptsInTheFrameInWhichItArrives) {
    LinePeer peer;
    WriteStartUp("function GameLateUpdate() end function GameUpdate() note('update') end local port = " + std::to_string(peer.Port()) + R"(
        client = NetClient.New()
        client:ListenMessage(function(message) note(message) end)
        client:Connect("127.0.0.1", port, function()
            client:StartReceive()
            note("connected")
        end))");
    Start();
    // Reading the notes empties them, so the check at the end sees only the frame after the
    // connection.
    ASSERT_TRUE(Until([] { return Notes().find("connected") != std::string::npos; }));
    peer.Accept();
    peer.Send(std::string("\5\0\0\0hello", 9));
    std::this_thread::sleep_for(std::chrono::milliseconds(20)); // on its way through the system
    Frames(1);
    // The message is handed out before `GameUpdate` in the same frame; the other order would mean
    // a frame's delay.
    EXPECT_EQ(Notes(), "hello update");
}

// Leaves a task with the scheduler while it is being destroyed, at a time when the game may
// already be ending.
class Leaver : public ScriptBehaviour {
    ENGINE_TYPE(Leaver, ScriptBehaviour)

public:
    // Static, as the object is gone by the time the task could run. It therefore has to be reset
    // before each use.
    static inline bool hasRun = false;

private:
    void OnDestroy() override {
        Kestrom::Scheduler::Delay([] { hasRun = true; });
    }
};
ENGINE_DESCRIBE(Leaver) {}

TEST_F(GameTest, WhatAnEndingGameLeavesForLaterIsForgotten) {
    Start();
    Leaver::hasRun = false;
    SceneObject::Make("Leaver")->AddComponent<Leaver>();
    End();
    // The second game runs in the same process, where a task left by the first could still be
    // waiting.
    Start();
    Frames(2);
    EXPECT_FALSE(Leaver::hasRun);
}

TEST_F(GameTest, QueriesHaveDefaultsUntilTheScriptsAnswer) {
    // No start-up script has been written, so no function answers. Commands then do nothing, and
    // questions get zero, false or something empty.
    Start();
    Frames(1);
    const GameRoot& root = *GameRoot::Instance();
    root.ExecuteGm("/gm jump");
    root.LuaPlayAudio("audio", "click");
    EXPECT_EQ(root.Collectgarbage("count"), 0);
    EXPECT_EQ(root.GetDebugTrackback(), "");
    EXPECT_EQ(root.GetAllResources(), std::vector<int>());
    EXPECT_FALSE(root.LuaClearCache());

    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        ExecuteGm, Collectgarbage, GetDebugTrackback = note, collectgarbage, function() return "here" end
        function GetAllResources() return {7, 8} end
        function GameClearCacheRestart() note("clear") end
        PlayAudio = note)");
    End();
    Start();
    Frames(1);
    // The root of the first game ended with it, so `root` may no longer be used from here on.
    const GameRoot& again = *GameRoot::Instance();
    again.ExecuteGm("/gm jump");
    again.LuaPlayAudio("audio", "click");
    // Lua counts its memory in units of 1024 bytes. The value only has to show that the scripts
    // answered instead of the default 0.
    EXPECT_GT(again.Collectgarbage("count"), 100);
    EXPECT_TRUE(again.GetDebugTrackback().ends_with("   here"));
    EXPECT_EQ(again.GetAllResources(), (std::vector<int>{7, 8}));
    EXPECT_TRUE(again.LuaClearCache());
    EXPECT_EQ(Notes(), "/gm jump audio click clear");
}

TEST_F(GameTest, AnotherVersionForgetsTheDownloadedList) {
    ASSERT_TRUE(Build()) << mistakes; // so that the download is the newer one
    Download();
    const std::filesystem::path list = data / "BundleCache/LuaAssetBundle/LuaAssetBundle.lua";
    const std::filesystem::path others[] = {data / "AssetCache/AssetBundle", data / "AssetCache/version.txt"};
    // Lists of an earlier version, which have to go together with the downloaded one.
    for (const auto& other : others) FileWriter::Write(other, "old");
    const std::filesystem::path theirs = data / "BundleCache/AssetBundle.lua"; // of the scripts
    FileWriter::Write(theirs, "old");
    Start();
    Frames(1);
    EXPECT_FALSE(std::filesystem::exists(list));
    EXPECT_TRUE(std::filesystem::exists(theirs)) << "without it nobody could play until there is a line";
    for (const auto& other : others) EXPECT_FALSE(std::filesystem::exists(other)) << other;
    // No version had been stored yet, so the old one is blank. That counts as another version as
    // well.
    EXPECT_EQ(Errors(), std::vector<std::string>{"[CheckPackageVersion]换包了删除缓存重启 OldVersion: NewVersion:1.0 ProductName:Test"});
    // Looked up in the file while the game still runs, as the version must be written at once and
    // not only at the end.
    EXPECT_NE(Files::Read(data / "preferences.json").find("\"GameRootPackageVersion\": \"1.0\""), std::string::npos)
        << "the system may end the program without a word";
    End();
    // Puts the list back. The stored version now equals that of the game, so this start has to
    // leave it alone.
    Download();
    Start();
    Frames(1);
    EXPECT_TRUE(std::filesystem::exists(list)) << "the version is the same";
}

TEST_F(GameTest, WhateverLiesInThePlacesOfListsGoes) {
    // A file stands here where a folder belongs, and below two folders with something in them
    // stand where files belong. Clearing must cope with both.
    FileWriter::Write(data / "BundleCache/LuaAssetBundle", "");
    const std::filesystem::path others[] = {data / "AssetCache/AssetBundle", data / "AssetCache/version.txt"};
    for (const auto& other : others) FileWriter::Write(other / "x", ""); // servers can do that
    Start();
    Frames(1);
    End();
    EXPECT_EQ(PlayerPrefs::GetString("GameRootPackageVersion"), "1.0") << "else each start deletes them again";
    for (const auto& other : others) EXPECT_FALSE(std::filesystem::exists(other)) << other;
}

// Writes down the calls it gets in the order in which they come. `ShowLogin` only keeps what it is
// given, so the test decides when the login is over.
struct Tools : Client::DeveloperLayer {
    std::function<void()> play;
    std::string done, folder;
    bool IsForced() override { return true; }
    void Init() override { done += " init"; }
    void ShowLogin(std::function<void()> then) override { play = std::move(then); }
    void DelAllCache() override { done += " forget"; }
    void Update() override { done += " update"; }
    void OnGameStop() override { done += " stop"; }
    std::string ScriptFolder(std::string_view) override { return folder; }
};

TEST_F(GameTest, DevelopersLogInFirstAndMayPlayTheirOwnScripts) {
    WriteStartUp("note('bundle', require 'game.shop')");
    WriteScript("game/shop.lua", "return 'bundle'");
    // This folder has its own start-up script but no `game/shop.lua`, so `require` has to find
    // that one in the bundle.
    Write("mine/lib/startup.lua", "print_log('> mine', require 'game.shop')");
    Tools tools;
    tools.folder = folder / "mine";
    Client::DeveloperLayer::installed = &tools;
    Start();
    Frames(2);
    // Two frames have passed, but no script runs before the login is done.
    EXPECT_EQ(Notes(), "");
    tools.play();
    // The scripts begin within the call of `play`, without waiting for a frame.
    EXPECT_EQ(Notes(), "mine    bundle");
    GameRoot::Instance()->Restart();
    // Cleared after the restart was asked for. The folder is looked up only when the new scripts
    // begin, so they come from the bundle.
    tools.folder.clear();
    Frames(2);
    EXPECT_EQ(Notes(), "bundle bundle") << "no second login";
    // Two frames before the login, the stop, one frame in which the old scripts go, then the new
    // game with its first frame. " forget" is missing, as a restart doesn't clear the caches.
    EXPECT_EQ(tools.done, " init update update stop update init update");
    // `tools` is a local, so the pointer must not outlive this test.
    Client::DeveloperLayer::installed = nullptr;
}

// The call by which a timeline tells of its end, and that of a clip's event, end what they come from.
TEST_F(GameTest, AnimationsMayEndTheirSceneAndTheirGame) {
    Write("project.json", R"({ "version": "1.0", "roots": ["content", "assets"], "scenes": ["Start.scene", "Next.scene"] })");
    Write("assets/Next.scene", R"({ "objects": [{ "name": "Next" }] })");
    Write("assets/Resources/turn.asset", R"({ "AnimationClip": { "length": 1, "wrapMode": "Loop", "rowCount": 2, "paths": ["Sail"],
        "positions": { "bones": [0], "values": [0, 0, 0, 1, 1, 1] } } })");
    Write("assets/Resources/show.timeline", R"({ "TimelineAsset": { "rootTracks": [{ "AnimationTrack": { "name": "Mill", "clips": [
        { "clip": "./turn.asset", "duration": 0.4 }] } }] } })");
    Write("assets/Resources/mill.prefab", R"({
        "components": [{ "Animator": {} }, { "Animation": { "clip": "./turn.asset" } },
            { "PlayableDirector": { "playableAsset": "./show.timeline", "bindings": [{ "track": "Mill", "animator": "@mill" }] } }],
        "children": [{ "name": "Sail" }] })");
    // `finish` runs inside the call by which the director tells that it has stopped. It destroys
    // the director, its scene or the whole game while that call is still on its way.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function play(finish)
            mill = Engine.Object.Instantiate(Engine.Resources.Load("mill"))
            local player = mill:GetComponent(typeof(Engine.Playables.PlayableDirector))
            player.stopped = player.stopped + function() note("end") finish() end
        end)");
    Start();
    Frames(1);
    size_t objects = 0;
    // A restart stands first and last, so that the number of objects can be compared after both,
    // with the other two endings in between.
    for (const char* finish : {"GameRoot.Instance:Restart()", "Engine.Object.Destroy(mill)",
                               "Engine.SceneManagement.SceneManager.LoadScene('Next')", "GameRoot.Instance:Restart()"}) {
        Run("play(function() " + std::string(finish) + " end)");
        const WeakRef<SceneObject> mill = SceneObject::Find("mill(Clone)");
        Frames(4);
        // The timeline of 0.4 still plays after four frames. If the mill were gone already,
        // something else than its end would have removed it.
        EXPECT_TRUE(mill);
        Frames(4);
        EXPECT_FALSE(mill) << finish;
        EXPECT_EQ(Notes(), "end") << finish;
        // Compared as text; two `const char*` would be compared by address. Only after a restart
        // is the game in a state in which its objects can be counted against the earlier number.
        if (std::string_view(finish) != "GameRoot.Instance:Restart()") continue;
        EXPECT_TRUE(objects == 0 || Objects::Count() == objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, WhatIsAlwaysThereIsFoundByNameInEachGame) {
    Write("assets/Resources/parts/Part.prefab", R"({ "components": [{ "Image": {} }] })");
    Write("assets/Resources/Screen.prefab",
          R"({ "components": [{ "UIPrefabLoaderAsync": { "prefab": "Resources/parts/Part.prefab" } }] })");
    // The part comes later than the screen, so each frame looks for it until it is there.
    // `isFound` keeps the note to one in each game, and is unset again in the next.
    WriteStartUp(R"(
        Engine.Object.Instantiate(Engine.Resources.Load 'Screen')
        function GameUpdate()
            local part = Engine.SceneObject.Find 'Screen(Clone)/Part(Clone)'
            if part and not isFound then note(part.name) end
            isFound = isFound or part
        end
        function GameLateUpdate() end)");
    Start();
    for (int game = 0; game < 3; ++game) {
        Frames(10);
        EXPECT_EQ(Notes(), "Part(Clone)");
        Run("GameRoot.Instance:Restart()");
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// Scripts and the first scene hold them until they go themselves.
TEST_F(GameTest, ARestartForgetsWhatScriptsHaveChangedInAssets) {
    Write("assets/Resources/Sign.prefab", R"({ "components": [{ "Transform": { "localScale": [1, 1, 1] } }] })");
    Write("assets/Resources/Paint.shader",
          "@shader Paint\n@property _Wet float\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
    Write("assets/Resources/paint.material", R"({ "Material": { "shader": "./Paint.shader", "values": { "_Wet": 1 } } })");
    Write("assets/Start.scene",
          R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }] },
        { "name": "Box", "components": [{ "MeshRenderer": { "sharedMaterials": ["Resources/paint.material"] } },
            { "Camera": { "enabled": false } }] }] })");
    // With `change` set, the assets are altered and the restart is asked for from within
    // `GameUpdate`. The start-up script notes both values, so each new game tells whether it got
    // them unaltered.
    WriteStartUp(R"(
        function GameUpdate() if change then change() GameRoot.Instance:Restart() end end
        function GameLateUpdate() end
        sign = Engine.Resources.Load "Sign"
        local paint = Engine.SceneObject.Find("Box"):GetComponent(typeof(Engine.Renderer)).sharedMaterial
        note(sign.transform.localScale.x, paint:GetFloat "_Wet")
        function Spoil() sign.transform.localScale = Vector3.New(5, 5, 5) paint:SetFloat("_Wet", 5) end)");
    Start();
    // Spoils the assets once from within a frame and once from outside. The last pass changes
    // nothing more and only looks at what the second has left.
    for (const char* moment : {"change = Spoil", "Spoil() GameRoot.Instance:Restart()", ""}) {
        Frames(4);
        EXPECT_EQ(Notes(), "1 1");
        Run(moment);
    }
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// Also for variables that are still to come, as it takes them from the list for authors.
TEST_F(GameTest, ARestartForgetsWhatScriptsHaveSetInTheClient) {
    const std::set<std::string> lasting = {"Engine.Profiling.Profiler.enabled", "LuaMemProflier.Open"}; // of developers
    // A value for each type that can be set here. It has to differ from what the variables hold at
    // the start, which is checked for each name further down.
    const std::map<std::string, std::string> others = {{"number", "7"},
                                                       {"boolean", "true"},
                                                       {"Vector3", "Vector3.one"},
                                                       {"Color", "Color.red"},
                                                       {"Engine.ThreadPriority", "Engine.ThreadPriority.High"}};
    std::string change = R"(
        Engine.Screen.SetResolution(200, 100)
        Engine.QualitySettings.SetQualityLevel(0)
        Engine.Shader.EnableKeyword "RAIN"
        image.material:SetColor("_Color", Color.red)
        image.material.renderQueue = 7)";
    // These can't be read from the list, as they are calls or belong to an object. `change` begins
    // with the statements that alter them.
    std::vector<std::string> names = {"Engine.Screen.width", "Engine.QualitySettings.GetQualityLevel()",
                                      "Engine.Shader.IsKeywordEnabled 'RAIN'", "image.material:GetColor '_Color'",
                                      "image.material.renderQueue"};
    std::ifstream list("docs/authors/api.txt");
    // Four blanks, a name with dots that begins with a capital, a colon and a type, as in "
    // Some.Thing.value: number", which gives `Some.Thing.value` and `number`. Lines of another
    // form are passed over.
    const std::regex variable(R"(    ([A-Z][\w.]*\.\w+): ([\w.]+))");
    for (std::string line; std::getline(list, line);) {
        std::smatch found;
        if (!std::regex_match(line, found, variable) || lasting.contains(found.str(1)) || !others.contains(found.str(2))) continue;
        names.push_back(found.str(1));
        change += "\n" + found.str(1) + " = " + others.at(found.str(2));
    }
    // If the list can't be opened or its form has changed, only the five names from above are
    // left. The test would then pass without having tried much.
    EXPECT_GT(names.size(), 20u);

    // The game starts with level 1, so that setting level 0 is a change.
    Write("assets/Resources/Quality.asset", R"({ "QualityLevels": { "level": 1, "levels": [{ "name": "Good" }, { "name": "Low" }] } })");
    Write("assets/Resources/Widget.shader",
          "@shader Vuk/UIDefault\n@property _Color color 1 1 1 1\n@pass Forward\n@vertex\nvoid main() {}\n@fragment\nvoid main() {}\n");
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        image = Engine.SceneObject.New("Sign"):AddComponent(typeof(Engine.UI.Image)))");
    Start();
    Frames(1);
    const auto read = [&] {
        std::vector<std::string> values;
        for (const std::string& name : names) {
            Run("note(tostring(" + name + "))");
            values.push_back(Notes());
        }
        return values;
    };
    const std::vector<std::string> first = read();
    Run(change);
    const std::vector<std::string> changed = read();
    // The changes are made a second time after the restart was asked for, while the old script
    // still runs. Resetting the values within `Restart` alone would therefore not be enough.
    Run("GameRoot.Instance:Restart()" + change); // the script runs on
    EXPECT_TRUE(Screen::isHeld) << "nobody sees the old scene change";
    Frames(4);
    EXPECT_FALSE(Screen::isHeld);
    const std::vector<std::string> next = read();
    for (size_t i = 0; i < names.size(); ++i) {
        // A change that has no effect, such as setting 7 where 7 was before, would let the next
        // check pass without proving anything.
        EXPECT_NE(changed[i], first[i]) << names[i];
        EXPECT_EQ(next[i], first[i]) << names[i] << ": `ScriptVariables` in Subsystems.cpp has those that a restart resets";
    }
}

TEST_F(GameTest, PicturesOnTheirWayEndWithARestart) {
    // Declared before the server, whose handler uses it, so that it is destroyed later.
    HeldAnswers answers;
    WebServer server([&](const httplib::Request&, httplib::Response& response) { answers.Give(response, "none", "text/plain"); });
    WriteStartUp("function GameUpdate() end function GameLateUpdate() end function EnableLoadRawImageEvent(list) note(list[0].name) end");
    Start();
    Frames(1);
    const Ref<SceneObject> picture = SceneObject::Make("Picture");
    auto& image = *picture->AddComponent<UI::RawImage>();
    picture->AddComponent<Kestrom::LoadRawImageURL>()->SetURL(server.Url());
    picture->AddComponent<Game::LoadRawImage>();
    Client::RawImageExtensions::LoadSprite(
        image, server.Url(), +[] { ADD_FAILURE() << "the game that asked has ended"; });
    // Two requests reach the server, from `SetURL` and from `LoadSprite`. `LoadRawImage` was given
    // no address and only tells the scripts of itself, which gives the note.
    ASSERT_TRUE(Until([&] { return answers.asked == 2; }));
    EXPECT_EQ(Notes(), "Picture");
    GameRoot::Instance()->Restart();
    Frames(2);
    EXPECT_FALSE(picture);
    // Both answers come only now, when the picture and the callback that waited for them belong to
    // a game that has ended.
    answers.LetGo();
    ASSERT_TRUE(Until([&] { return answers.sent == 2; }));
    Frames(3);
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(GameTest, AnswersToAGameThatHasEndedGoWithoutAWord) {
    // Each of the four functions starts something that ends later and would then call `late`. The
    // restart follows in the same call, so none of them may still note anything, even though the
    // new game has a function of that name as well.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function late() note("late") end
        local data = Engine.Application.persistentDataPath
        local request = Engine.Networking.WebRequest.Get("file://" .. data .. "/notes.txt")
        request:SendWebRequest()
        asked = {
            function() UtilClient.Screenshot(data .. "/screen.png", late) end,
            function() UtilClient.ScreenshotByJpg(late) end,
            function() RuntimeAssetHelper.TryWriteWebRequestDataByStream(data .. "/copy.txt", request, late, 1) end,
            function() NetClient.New():Connect("..", 1, late) end,
        })");
    std::filesystem::create_directories(data);
    // The stream is a temporary and closes at the end of this line, so the text is in the file
    // before the game asks for it.
    std::ofstream(data / "notes.txt") << "four";
    Start();
    for (int i = 1; i <= 4; ++i) {
        // Gives the request for the file time to finish, as the third function writes what it has
        // brought.
        Frames(3);
        Run("asked[" + std::to_string(i) + "]() GameRoot.Instance:Restart()");
        // The failed lookup may come at any time, so the fourth pass waits for its line in the
        // log. The frames after it would show a callback that came too late.
        ASSERT_TRUE(i != 4 || Until([] { return !Log("[NetClient]").empty(); })); // names are looked up on another thread
        Frames(5);
        EXPECT_EQ(Notes(), "") << i;
    }
    EXPECT_EQ(Errors(), std::vector<std::string>{"[NetClient]Connect failed: can not resolve DNS."});
}

} // namespace
