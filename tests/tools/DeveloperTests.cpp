/*
 * Plays a small packaged game with the developer windows over it, and checks them by taps, notes
 * from the scripts and pictures. The fixture's constructor writes content, settings, scene and
 * start-up script; a test changes these before `Start` and then mostly passes the login by
 * `EnterPlay`. Reading the notes or the errors empties them, so an expectation covers what came
 * since the last reading. Several switches of the tools are global, so the destructor or the test
 * itself has to set them back.
 */
#include "assets/downloads/DownloadBufferMgr.h"
#include "assets/loaders/AssetRecycleBin.h"
#include "core/SRPEngine.h"
#include "core/host/GameTest.h"
#include "core/host/scripts/ActiveMonitor.h"
#include "engine/graphics/Texture2D.h"
#include "engine/input/Input.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Callbacks.h"
#include "engine/ui/controls/Button.h"
#include "render/pipeline/RendererProfilerMgr.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "support/ContentServer.h"
#include "support/WebServer.h"
#include "support/pictures/Allocations.h"
#include "support/pictures/PictureTest.h"
#include "tools/commands/DeveloperGm.h"
#include "tools/commands/LuaConsoleGUI.h"
#include "tools/gui/DeveloperHost.h"
#include "tools/gui/ServerFiles.h"
#include "tools/log/LogRecording.h"
#include "tools/performance/ShowFPS.h"
#include "tools/scripts/EditedScripts.h"
#include "tools/scripts/WebGLEmbedLuaProfile.h"

using namespace Engine;
using namespace Client;

namespace {

// A game whose screen is one large button, with the developer windows over it.
struct DeveloperTest : GameTest {
    DeveloperTest() {
        // The former copy has to go first: `copy` fails on files that exist unless it is told to
        // overwrite, and what an earlier test has written would stay in the content.
        std::filesystem::remove_all(folder / "content");
        std::filesystem::copy("content", folder / "content", std::filesystem::copy_options::recursive);
        // Tests replace these by index, 0 for the developer switch and 1 for the screen, and
        // append further ones. Keep the order.
        settings = {"developer=true", "screen=[1280,720]", R"(sdk={"com.kestrom.channel.ChannelAgent":{"getChannelID":"test"}})"};
        // The button `Below` fills the whole canvas, so a tap that no window takes is a click on
        // it, wherever it lands.
        Write("assets/Start.scene", R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot",
            "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }, { "Camera": { "backgroundColor": "#405060" } }],
            "children": [{ "name": "UILayer", "components": [{ "Canvas": {} }, { "GraphicRaycaster": {} }], "children": [
                { "name": "Below", "components": [{ "RectTransform": { "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0] } },
                    { "Image": { "color": "#304030" } }, { "Button": {} }] }] }] }] })");
        // `play` tells a test that the scripts have started. The last two functions note what the
        // command window and the console send.
        WriteStartUp(R"(
            note("play")
            function GameUpdate() end
            function GameLateUpdate() end
            function ExecuteGm(text) note("gm " .. text) end
            function SendInfoToLuaConsole(text) note("console " .. text) end)");
    }
    ~DeveloperTest() override {
        // These are static and would reach into the next test.
        DownloadBufferMgr::IsDebug = false;
        LogRecording::Stop();
        Debug::filterLogType = LogType::Log;
        End();
    }

    static RuntimeLoginView& Login() { return static_cast<RuntimeLoginView&>(*RuntimeViewMgr::Instance().GetView(RuntimeViewName::LOGIN)); }
    // Tests count y from the top and `Input` from the bottom, so {640, 40} is passed on as {640,
    // 680}. The 720 is fixed: a test may change the width of the screen, but not its height. Press
    // and release have a frame each.
    void Tap(const Vector2& fromTopLeft) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::Touch(0, phase, {fromTopLeft.x, 720 - fromTopLeft.y});
            Frames(1);
        }
    }
    // Waits until the login is ready instead of counting frames, since it may have to ask a server
    // first. The tap goes to half the actual width, because at a width of 400 the button's usual x
    // of 640 would lie outside.
    void EnterPlay() {
        Frames(1);
        EXPECT_TRUE(Until([] { return Login().IsFinished(); }));
        Frames(5);
        Tap({static_cast<float>(Screen::GetWidth()) / 2, loginButton.y});
        Frames(5);
        EXPECT_FALSE(Login().IsOpening());
    }
    // A static inside a function, which the listener below can reach without a capture. The `+`
    // there turns the lambda into a plain function pointer, and that allows no captures.
    static int& Clicks() {
        static int clicks = 0;
        return clicks;
    }
    // Call it once per scene: a second call would add another listener, and each tap would count
    // twice.
    static void CountClicks() {
        Clicks() = 0;
        SceneObject::Find("GameRoot/UILayer/Below")->GetComponent<UI::Button>()->onClick.AddListener(+[] { ++Clicks(); });
    }

    std::chrono::minutes minutes{1}; // by which edited files are newer
    static constexpr Vector2 loginButton = {640, 390}, icon = {45, 50};
};

TEST_F(DeveloperTest, LoginsWaitForAllScripts) {
    ASSERT_TRUE(Build()) << mistakes; // the package has the older scripts
    WriteScript("game/shop.lua", "return 'new'");
    // The newer scripts are built into a folder of their own, for the server. Afterwards `out`
    // names the first folder again, so the game that is played has the older ones.
    const auto package = std::exchange(options.out, folder / "newer");
    ASSERT_TRUE(Build()) << mistakes;
    options.out = package;
    // With its source gone, the script can reach the game from the server's build alone.
    std::filesystem::remove(folder / "assets/Game/Lua/game/shop.lua");

    ContentServer server(folder / "newer/server");
    const std::string list = Files::Read(folder / "newer/server/LuaAssetBundle/lua_md5_list.txt");
    // Spoils one bundle. The first login must neither let the player in nor leave the bundle among
    // the downloads; the second one gets it whole.
    server.Cut("LuaAssetBundle/luajit64/game", 100);
    settings.push_back("developerQueryUrl=" + server.Url() + "/init-query.php");
    FileWriter::Write(data / "AssetCache/last-version.lua", "of a player who was here before");
    Start();
    // The server answers in its own time, so the test waits for the line in the log and not for a
    // number of frames.
    EXPECT_TRUE(Until([&] { return !Log("[RuntimeLoginView]download").empty(); })) << list;
    Frames(20);
    Tap(loginButton);
    EXPECT_TRUE(Login().IsOpening()) << "a file was cut";
    EXPECT_EQ(Downloaded("luajit64/game"), "");
    Login().Close();
    Login().Open(); // asks anew
    EXPECT_FALSE(Login().IsFinished());
    EnterPlay();
    EXPECT_EQ(Notes(), "play");
    EXPECT_NE(Downloaded("luajit64/game"), "");

    WriteScript("game/shop.lua", "return 'newest'");
    options.out = folder / "newest";
    ASSERT_TRUE(Build()) << mistakes;
    const std::string newest = Files::Read(options.out / "server/LuaAssetBundle/LuaAssetBundle.lua");
    // Lua's long brackets take the list as it is, so that quotes and line breaks in it need no
    // escapes.
    const std::string ask =
        "note(require 'game/shop', tostring(GameVersion.IsChosen()), tostring(GameVersion.IsWanted [==[" + newest + "]==]))";
    Run(ask);
    EXPECT_EQ(Notes(), "new true false") << "what comes at their login is played as it is";
    // The choice made at the login has to outlast a restart. The start-up script runs again, hence
    // the additional `play`, but the answers stay the same.
    GameRoot::Instance()->Restart();
    Frames(5);
    Run(ask);
    EXPECT_EQ(Notes(), "play new true false");
}

// The settings turn developer mode off while a preference on the disk asks for it. With a signing
// key the scripts start at once; without one the login opens and no script has run yet.
TEST_F(DeveloperTest, APreferenceOpensNothingInASignedGame) {
    settings[0] = "developer=false";
    // The signed game has to come first, as the key is cleared for the second round and not put
    // back.
    for (const bool isSigned : {true, false}) {
        if (!isSigned) options.signingKey.clear();
        Write("data/preferences.json", R"({ "is_local_windows_debug_check": 1 })");
        Start();
        Frames(1);
        EXPECT_EQ(Login().IsOpening(), !isSigned);
        EXPECT_EQ(Notes(), isSigned ? "play" : "");
        Login().Close();
        End();
    }
}

// Two of the five lines are kept. The second has a path where 32 digits belong, and the names in
// the third and fourth begin with `../` and `/`, which would lead out of the cache. A slash within
// a name is fine, as in `scenes/town`.
TEST_F(DeveloperTest, ServersNameOnlyWhatBelongsToTheCache) {
    const std::string md5(32, 'a');
    Write("list", "ui " + md5 + "\nui x/../../settings.json\n../ui " + md5 + "\n/ui " + md5 + "\nscenes/town " + md5 + "\n");
    const std::vector<std::pair<std::string, std::string>> expected = {{"ui", md5}, {"scenes/town", md5}};
    EXPECT_EQ(ServerFiles::ReadList(folder / "list"), expected);
}

TEST_F(DeveloperTest, TheLogTurnsRedAndCopiesErrors) {
    // The flag is cleared before the error is raised, so each `fails = true` gives one error and
    // not one in every frame.
    WriteScript("game/broken.lua", "function GameUpdate() if fails then fails = nil error('broken') end end");
    WriteStartUp("function GameLateUpdate() end require 'game.broken'");
    Start();
    EnterPlay();
    CountClicks();
    Run("fails = true");
    Frames(5);
    PictureTest::ExpectPicture("Icon");
    Tap({640, 360});
    Frames(5);
    // With an empty log the next error is the first entry, at the height where the tap after it
    // goes.
    Tap({35, 76}); // clear
    Run("fails = true");
    Frames(5);
    Tap({600, 107});
    Frames(5);
    PictureTest::ExpectPicture("Log");
    Tap({1230, 440}); // copy
    // Compares the beginning only, up to the blank line; what follows it is left open.
    EXPECT_TRUE(Clipboard::Get().starts_with("[ScriptLooper]OnFrame, game/broken.lua:1: broken\n\n")) << Clipboard::Get();
    EXPECT_EQ(Clicks(), 0) << "what lies below";
    Tap({1060, 40});
    Frames(3);
    // The tap before has closed the window, so this one reaches the button. It also shows that the
    // count of 0 above was not for want of a listener.
    Tap({20, 600});
    EXPECT_EQ(Clicks(), 1);
}

TEST_F(DeveloperTest, TheGameIsPressedOnlyBesideTheTools) {
    PlayerPrefs::SetInt("IS_SHOW_DEBUG_BTN", 1); // the testers' bar
    Start();
    EnterPlay();
    RuntimeGUIMgr::Instance().Init(); // puts the icon into the middle, as the login had no server
    GameRoot::Instance()->sceneObject->AddComponent<ShowFPS>();
    RuntimeGUIMgr::Instance().ShowResourceRecorderWindow();
    Frames(5);
    CountClicks();
    // The two lists check both sides: a tool that lets taps through would raise the count above 0,
    // and one that takes more than its own area would keep it below 3.
    for (const Vector2& tool : {Vector2{90, 18}, {300, 12}, {1000, 12}, {640, 345}}) Tap(tool);
    EXPECT_EQ(Clicks(), 0);
    for (const Vector2& beside : {Vector2{300, 300}, {640, 200}, {900, 360}}) Tap(beside);
    EXPECT_EQ(Clicks(), 3);
}

TEST_F(DeveloperTest, ANarrowWindowShowsTheWholeLog) {
    settings[1] = "screen=[400,720]";
    Start();
    EnterPlay();
    CountClicks();
    Frames(5);
    // The middle of the narrow screen, where the icon is; on the wide one that is {640, 360}.
    Tap({200, 360});
    Frames(5);
    Tap({35, 76}); // clear
    Debug::Log("A message that is longer than the window is wide, and goes on");
    Frames(5);
    PictureTest::ExpectPicture("NarrowLog");
    Tap({340, 40});
    Frames(5);
    Tap({20, 600});
    EXPECT_EQ(Clicks(), 1) << "it is closed";

    PlayerPrefs::SetInt("IS_SHOW_DEBUG_BTN", 1);
    GameRoot::Instance()->sceneObject->AddComponent<ShowFPS>();
    Frames(3);
    Tap({65, 13}); // unfolds the testers' bar
    Frames(2);
    PictureTest::ExpectPicture("NarrowBar");
}

TEST_F(DeveloperTest, OverlaysShowBuffersAndTheRecycleBin) {
    settings[0] = "developer=false";
    Start();
    Frames(12);
    EXPECT_FALSE(Callbacks::IsWanted(Component::Calls::Gui)) << "nobody wants a pass";
    DownloadBufferMgr::IsDebug = true;
    // Makes buffers of 9 MiB down to 1 MiB. The shift by 20 multiplies by 1048576, so the first
    // has 9437184 bytes.
    for (int i = 0; i < 9; ++i) DownloadBufferMgr::CreateBuffer((9 - i) << 20);
    for (const int size : {9, 5, 2}) {
        const Ref<DownloadBuffer> buffer = DownloadBufferMgr::GetBuffer(size << 20);
        buffer->StartReceiveData(data / std::to_string(size), 12 << 20, {}, 0);
        // The shift by 19 counts in halves of a MiB: sizes 9, 5 and 2 receive 4.5, 6.5 and 8 MiB.
        // The first stays within the size it asked for, and the other two go beyond it.
        buffer->ReceiveData(std::string(static_cast<size_t>(18 - size) << 19, 'x'));
    }
    Frames(5);
    Tap({560, 20});
    Frames(5);
    PictureTest::ExpectPicture("Downloads");
    DownloadBufferMgr::IsDebug = false;

    auto& bin = SrpEngine::Modules::AssetRecycleBin::Instance();
    bin.isDebugMode = true;
    const Ref<Texture2D> picture = New<Texture2D>(1, 1);
    bin.RegisterAssetBundle("icons");
    // Names that begin with `b` are taken back at once. So `bread` goes in and out twice and in
    // once more after the loop, while `wine` and `lamp` go in once and stay, which gives the
    // window entries with different histories.
    for (const char* name : {"bread", "wine", "bread", "lamp"}) {
        bin.Recycle("icons", name, picture.Get());
        if (*name == 'b') bin.TryRevert("icons", name);
    }
    bin.Recycle("icons", "bread", picture.Get());
    Frames(5);
    Tap({1225, 25});
    Frames(5);
    PictureTest::ExpectPicture("RecycleBin");
    // The bin outlives the test and the fixture's destructor leaves this flag alone, so it is
    // reset here.
    bin.isDebugMode = false;
}

TEST_F(DeveloperTest, NobodyIsLeftWithoutLogin) {
    // Lists a second scene, so that it is packed and can be loaded by name. It has no `GameRoot`.
    Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["content", "assets"],
        "scenes": ["Start.scene", "Other.scene"] })");
    Write("assets/Other.scene", R"({ "objects": [{ "name": "Place" }] })");
    Start();
    Frames(5);
    RuntimeViewMgr::Instance().OpenView(RuntimeViewName::TOOL);
    Frames(1);
    EXPECT_FALSE(Login().IsOpening());
    // With the last window closed nothing would lead into the game, so the login has to come back
    // by itself within a frame.
    RuntimeViewMgr::Instance().CloseAll();
    Frames(1);
    EXPECT_TRUE(Login().IsOpening());
    RuntimeViewMgr::Instance().CloseAll();
    SceneManager::LoadScene("Other");
    Frames(5);
    EXPECT_FALSE(Login().IsOpening()) << "over a scene to walk through";
    RuntimeViewMgr::Instance().OpenView(RuntimeViewName::LUA_PROFILER);
    Frames(5);
    Tap({800, 200}); // begins anew
    EnterPlay();
    EXPECT_EQ(Notes(), "play");
    // Only the first scene has this object, so finding it shows that the tap has led back there
    // from the other one.
    EXPECT_TRUE(SceneObject::Find("Loading"));
}

TEST_F(DeveloperTest, ARestartLeavesAllThereOnce) {
    Start();
    EnterPlay();
    Run("RuntimeGUIMgr.New():Init() note(RuntimeGUIMgr.New():GetGameSpeed())"); // scripts may, too
    EXPECT_EQ(Notes(), "play 0");
    // Read only to empty the list, so that the check at the end speaks of the restarts alone.
    Errors();
    DownloadBufferMgr::IsDebug = true;
    auto& bin = SrpEngine::Modules::AssetRecycleBin::Instance();
    bin.isDebugMode = true;
    Tap(icon); // the log
    RuntimeViewMgr::Instance().OpenView(RuntimeViewName::GM);
    size_t objects = 0;
    for (int i = 0; i < 4; ++i) {
        GameRoot::Instance()->sceneObject->AddComponent<ShowFPS>();
        Frames(12);
        EXPECT_EQ(FindObjectsOfType<DeveloperHost>().size(), 1u);
        // Rounds 0 and 1 are not compared, which leaves room for things that are made once and
        // kept. Round 2 has to match round 1, and round 3 round 2, so anything that each restart
        // leaves behind is noticed.
        EXPECT_TRUE(i < 2 || Objects::Count() == objects) << Objects::Count() << " objects, " << objects << " before";
        objects = Objects::Count();
        GameRoot::Instance()->Restart();
        Frames(3);
    }
    EXPECT_TRUE(RuntimeViewMgr::Instance().GetView(RuntimeViewName::GM)->IsOpening());
    EXPECT_EQ(Errors(), std::vector<std::string>());
    bin.isDebugMode = false;
    RuntimeViewMgr::Instance().CloseAll();
}

TEST_F(DeveloperTest, CommandsReachTheScripts) {
    // The two entries differ in `auto_execute`, which is the number 1 in one and the string "0" in
    // the other; scripts may give either kind.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function ExecuteGm(text) note("gm " .. text) end
        ConfigManager = { Instance = { GetAutoConfig = function()
            return { gm_list = { { btn_name = "Jump", gm = "/gm jump", auto_execute = 1 }, { btn_name = "Run", gm = "/gm run", auto_execute = "0" } } }
        end } })");
    Start();
    EnterPlay();
    CountClicks();
    RuntimeViewMgr::Instance().OpenView(RuntimeViewName::GM);
    Frames(5);
    PictureTest::ExpectPicture("Commands");
    Tap({370, 260}); // Jump
    EXPECT_EQ(Notes(), "gm /gm jump");
    // Unlike Jump, which was sent by its tap, this one only fills the field. Nothing is noted
    // until the send button is tapped.
    Tap({540, 260}); // Run
    EXPECT_EQ(Notes(), "");
    Tap({930, 208}); // send
    EXPECT_EQ(Notes(), "gm /gm run");
    // Press and release get a frame each, so that the windows see the key go down and up.
    const auto pressReturn = [&] {
        for (const bool isDown : {true, false}) {
            Input::Key(KeyCode::Return, isDown);
            Frames(1);
        }
    };
    pressReturn();
    EXPECT_EQ(Notes(), "gm /gm run");
    // Once the game has started a text input of its own, Return is no longer the window's, even
    // after that input has stopped. The next press must note nothing.
    Input::StartTextInput({}); // a field of the game
    Frames(1);
    Input::StopTextInput();
    pressReturn();
    EXPECT_EQ(Notes(), "");
    EXPECT_EQ(Clicks(), 0);
    RuntimeViewMgr::Instance().CloseAll();
}

TEST_F(DeveloperTest, TheConsoleSendsLinesAndRecallsThem) {
    WriteStartUp(R"(
        note("play")
        function GameUpdate() end
        function GameLateUpdate() end
        function SendInfoToLuaConsole(text)
            note("console " .. text)
            if text == "restart" then GameRoot.Instance:Restart() end
        end)");
    Start();
    EnterPlay();
    EXPECT_EQ(Notes(), "play");
    Errors();
    RuntimeGUIMgr::Instance().Init(); // with the icon in the middle, as the login had no server
    Frames(5);
    const Vector2 input = {640, 560}, send = {640, 621}, former = {640, 648};
    Tap({640, 360});
    Frames(5);
    Tap({640, 40});
    Frames(5);
    // The tap puts the cursor into the field, and the frame after typing lets the field take the
    // text before it is sent.
    const auto type = [&](const char* line) {
        Tap(input);
        Input::Type(line);
        Frames(1);
        Tap(send);
    };
    type("one");
    type("two");
    // Two lines were sent, so the taps bring `two`, then `one`, and the third finds nothing older
    // and stays at `one`. That is the line sent next.
    for (int i = 0; i < 3; ++i) Tap(former);
    Tap(send);
    EXPECT_EQ(Notes(), "console one console two console one");
    EXPECT_TRUE(LuaConsole::szContent.ends_with("\none\n> console one")) << "what the scripts log meanwhile";
    // The script asks for the restart while the call from the console is still running. The new
    // start has to note `play` again, and no error may come of it.
    type("restart"); // which ends the console
    Frames(5);
    EXPECT_EQ(Notes(), "console restart play");
    EXPECT_EQ(Errors(), std::vector<std::string>());
    Tap({1060, 40}); // closes it
}

TEST_F(DeveloperTest, QuickTapsShowTheCommandBarFromTheNextStartOn) {
    settings[0] = "developer=false";
    // Here a command ends up in the clipboard, where the test reads it at the end.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function ExecuteGm(text) ShowFPS.Clipboard = text end)");
    Start();
    ShowFPS* shown = nullptr;
    // Adds the display to the game root of the moment, so it has to be called again after the
    // restart.
    const auto begin = [&] {
        shown = GameRoot::Instance()->sceneObject->AddComponent<ShowFPS>();
        Frames(3);
    };
    begin();
    Run("ShowFPS.SetSwitch('1')");
    Frames(2);
    EXPECT_TRUE(Callbacks::IsWanted(Component::Calls::Gui));
    shown->SetEnabled(false);
    // No frame runs in between: turning the component off has to end the wish for GUI passes at
    // once.
    EXPECT_FALSE(Callbacks::IsWanted(Component::Calls::Gui));
    shown->SetEnabled(true);
    Run("ShowFPS.SetSwitch('0') RuntimeGUIMgr.New():Init()");
    Frames(20);
    EXPECT_FALSE(Callbacks::IsWanted(Component::Calls::Gui)) << "they are not for players";
    // The frames before have given time for whatever is allocated once. The next twenty must not
    // allocate at all, so the running total has to stay the same.
    const size_t allocations = CountAllocations();
    Frames(20);
    EXPECT_EQ(CountAllocations(), allocations);
    // With the later one these make twenty taps, but the pause of 20 frames breaks the row, and
    // the preference stays 0. A tap takes two frames, so an unbroken row of twenty lasts 40.
    for (int i = 0; i < 19; ++i) Tap({20, 700});
    Frames(20); // too slow
    Tap({20, 700});
    EXPECT_EQ(PlayerPrefs::GetInt("IS_SHOW_DEBUG_BTN"), 0);
    // Lets the single tap be forgotten, so that the row below is counted from its own beginning.
    Frames(50);
    for (int i = 0; i < 20; ++i) Tap({20, 700});
    EXPECT_EQ(PlayerPrefs::GetInt("IS_SHOW_DEBUG_BTN"), 1);
    // The preference is stored by now, but it takes effect only when the display is started again.
    EXPECT_FALSE(Callbacks::IsWanted(Component::Calls::Gui));
    GameRoot::Instance()->Restart();
    Frames(3);
    Debug::filterLogType = LogType::Error; // as for players
    begin();
    EXPECT_EQ(Debug::filterLogType, LogType::Log) << "all is recorded";
    Tap({90, 18}); // unfolds it
    Frames(2);
    Tap({300, 18});
    // Begins with a blank because it is added to the `/gm` that the field already holds.
    Input::Type(" jump");
    Frames(1);
    Tap({684, 18});
    EXPECT_EQ(Clipboard::Get(), "/gm jump");
}

TEST_F(DeveloperTest, EditedScriptsAreLoadedAnew) {
    WriteScript("game/hud.lua", "hud = 'packaged'");
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        require 'game.hud'
        note(hud))");
    Start();
    const auto edit = [&](const char* text) {
        Write("data/Game/Lua/game/hud.lua", text);
        // Puts the file's time 1, 2, 3 minutes ahead of the clock, one more with each edit. Two
        // edits within the same tick would otherwise look equally old, and the second would not
        // count as a change.
        std::filesystem::last_write_time(data / "Game/Lua/game/hud.lua", std::filesystem::file_time_type::clock::now() + minutes++);
    };
    edit("hud = 'loose'");
    // No script requires this file, so it must not turn up among the modules to reload.
    Write("data/Game/Lua/game/unused.lua", "");
    Frames(4);
    Tap({400, 430}); // developers' switches
    Frames(4);
    Tap({400, 402}); // the project's own scripts
    Tap({640, 329});
    Frames(5);
    EXPECT_EQ(Notes(), "loose");
    edit("hud = 'edited'");
    DeveloperHotupdate::StartHotupdate(); // the scripts have no such function yet
    EXPECT_EQ(Notes(), "");
    Run("function ExecuteHotUpdate(module) error('too early') end");
    // The error from the script comes through to the caller, and the edit stays pending: the next
    // successful call still has to load it.
    EXPECT_THROW(DeveloperHotupdate::StartHotupdate(), std::exception);
    // `require` answers from `package.loaded` while the module is listed there, so the entry has
    // to go before the file is read again.
    Run("function ExecuteHotUpdate(module) package.loaded[module] = nil require(module) note(module, hud) end");
    DeveloperHotupdate::StartHotupdate();
    // Finds nothing newer than what the call before has loaded, so the module is noted once.
    DeveloperHotupdate::StartHotupdate();
    EXPECT_EQ(Notes(), "game.hud edited");
    edit("hud = 'again'");
    EXPECT_EQ(RuntimeReconnect::Instance().GetHotupdateList(), "game.hud|");
    // Asking for the list also empties it, so the same edit is not named twice.
    EXPECT_EQ(RuntimeReconnect::Instance().GetHotupdateList(), "");
    Login().Open();
    Frames(4);
    Tap({400, 375}); // off again
    Login().Close();
}

TEST_F(DeveloperTest, ScriptsThatDoTooMuchAreNamed) {
    // `GameUpdate` runs `work` once and then drops it, so the whole load falls into a single
    // frame.
    WriteStartUp(R"(
        function GameUpdate() if work then work() work = nil end end
        function GameLateUpdate() end
        local function idle() end
        function busy(calls) for i = 1, calls do idle() end end)");
    Start();
    EnterPlay();
    PlayerPrefs::SetInt("is_local_windows_debug_exe_lua_profiler", 1);
    // The profiler's preference takes effect with a start of the game.
    GameRoot::Instance()->Restart();
    Frames(6);
    Errors();
    Run("function work() busy(7000) end");
    Frames(3);
    EXPECT_EQ(Errors(), std::vector<std::string>());
    // 7000 calls passed in silence; 7999 are told, with 8000 as the count in the message.
    Run("function work() busy(7999) end");
    Frames(3);
    std::string errors;
    for (const std::string& error : Errors()) errors += error;
    EXPECT_NE(errors.find("lua代码写得太复杂：8000, 费性能! 请及时处理! lib/startup.lua, 6, busy, "), std::string::npos) << errors;

    const Ref<SceneObject> object = SceneObject::Make("Lamp");
    struct Case {
        const char *reason, *switches;
        bool isTold;
    };
    // Each digit is one switch, 1 for on and 0 for off. By these cases three switches are told for
    // `UIEffect` and `Lamp`, while `SceneObjectAttach` may have three and is told at four.
    for (const auto& [reason, switches, isTold] :
         {Case{"UIEffect", "101", true}, Case{"UIEffect", "10", false}, Case{"SceneObjectAttach", "101", false},
          Case{"SceneObjectAttach", "1010", true}, Case{"Lamp", "01", false}, Case{"Lamp", "010", true}, Case{"Lamp", "1", false}}) {
        for (const char* one = switches; *one; ++one) ActiveMonitor::Record(*object, *one == '1', reason);
        // Closes the count after each case. Otherwise the two switches of `10` would be added to
        // the three of `101` before it, and be told.
        ActiveMonitor::Statistics();
        // `isTold` is compared as 1 or 0, so a case that is told twice fails as well.
        EXPECT_EQ(Errors().size(), isTold) << reason << switches;
    }
    GameRoot::Instance()->Restart();
    PlayerPrefs::SetInt("is_local_windows_debug_exe_lua_profiler", 0);
    Frames(5);
    // More calls than were told before, so the silence shows that the profiler is off.
    Run("function work() busy(9000) end");
    Frames(3);
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(DeveloperTest, ATraceReachesTheServer) {
    std::string trace;
    // Declared after `trace` and therefore destroyed before it, since the handler writes there.
    WebServer server([&](const httplib::Request& request, httplib::Response&) { trace = request.get_file_value("file").content; });
    settings[0] = "developer=false";
    Start();
    Frames(3);
    Run("url = '" + server.Url() + "'");
    // The second argument picks one of two lists: the first three pieces go into the one that is
    // reported, `memory` into the other.
    Run(R"(local Profile = WebGLEmbedLuaProfile
        Profile.Profile('', true)
        Profile.Profile('{"name":"灯"},', true)
        Profile.Profile('{"name":"b"}', true)
        Profile.Profile('{"name":"memory"},', false)
        note(Profile.GetCacheSize())
        Profile.Report(url, 'trace.json', true)
        note(Profile.GetCacheSize()))");
    // 86 is two for each character in both lists: the pieces have 13, 12 and 18, with 灯 counted as
    // one, which makes 43. The report brings the size to 0.
    EXPECT_EQ(Notes(), "play 86 0");
    EXPECT_TRUE(Until([] { return !Log("[WebGLChannelAgent] UploadFile Succ trace.json").empty(); }));
    EXPECT_EQ(trace, "{\n\"traceEvents\": [\n{\"name\":\"灯\"},\n{\"name\":\"b\"}]}");
    // The piece was added with a comma behind it. That has to go at the end of the array, or the
    // text would not be valid JSON.
    EXPECT_EQ(WebGLEmbedLuaProfile::Concat(false), "{\n\"traceEvents\": [\n{\"name\":\"memory\"}]}");
}

// Answers with the next picture.
struct Counting : SrpEngine::Analyze::IRenderer {
    std::vector<int> triangles;
    int askedTiles = 0, questions = 0;

    // Registered for exactly as long as it lives, so a test has only to declare one, and the
    // profiler is left with no pointer to an object that is gone.
    Counting() { SrpEngine::Analyze::RendererProfilerMgr::Instance().Register(*this); }
    ~Counting() { SrpEngine::Analyze::RendererProfilerMgr::Instance().UnRegister(*this); }
    void BeginGatherTriangles(int tileCount) override { askedTiles = tileCount, questions = 0; }
    // Says no to the first question of a gathering and yes from the second on, so the profiler has
    // to ask again. The method is const by its interface, hence the cast to count; it is valid as
    // long as no object of this type is itself const.
    bool IsGatherCompleted() const override { return ++const_cast<Counting*>(this)->questions > 1; }
    const std::vector<int>& GetTriangles() const override { return triangles; }
};

TEST_F(DeveloperTest, TrianglesAreCountedByPartsOfTheScreen) {
    Start();
    EnterPlay();
    Errors();
    GameRoot::Instance()->sceneObject->tag = "MainCamera"; // land counts in its picture
    auto& setting = SrpEngine::SRPEngine::GetPipelineAsset()->analyzeSetting.rendererProfilerSetting;
    // One source with nine numbers, one with four and one with none, all asked by the same
    // profiler.
    Counting land, older, silent;
    for (int i = 0; i < 9; ++i) land.triangles.push_back(i * 1000);
    older.triangles = {1, 2, 3, 4};
    setting = {true, 0, 0};
    Frames(12);
    EXPECT_EQ(land.askedTiles, 1);
    // 3 x 3 tiles need nine numbers. `land` has them, while `older` with its four is reported as
    // `4 9` and left out, so the result equals the numbers of `land`.
    setting.screenTile = 3;
    auto& bin = SrpEngine::Modules::AssetRecycleBin::Instance(); // which has its button below the sum
    bin.isDebugMode = true;
    Frames(12);
    const auto& profiler = SrpEngine::Analyze::RendererProfilerMgr::Instance();
    EXPECT_EQ(profiler.GetTriangles(), land.triangles);
    EXPECT_NE(testing::PrintToString(Errors()).find("Tile数量对不上! 4 9"), std::string::npos);
    PictureTest::ExpectPicture("Triangles");
    bin.isDebugMode = false;
    setting = {};
    // The profiler follows the setting in its own frames, so the result is checked after some have
    // run.
    Frames(3);
    EXPECT_FALSE(profiler.openScreenTile);
}

TEST_F(DeveloperTest, CommandsAreRemembered) {
    Start();
    EnterPlay();
    DeveloperGm::ReloadHistory();
    Notes();
    for (int i = 0; i < 23; ++i) {
        DeveloperGm::GmContent = std::to_string(i);
        DeveloperGm::ExecuteGm();
    }
    // Each line is a command of its own, sent without the blanks around it, and the empty line is
    // skipped: two commands arrive. The history keeps the text as one entry, just as it was typed.
    DeveloperGm::GmContent = " one \n\n two";
    DeveloperGm::ExecuteGm();
    EXPECT_TRUE(Notes().ends_with("gm 22 gm one gm two"));
    DeveloperGm::ReloadHistory(); // as after a start
    EXPECT_EQ(DeveloperGm::GetLastGm(), " one \n\n two");
    // Thirty steps back are more than the history holds. Of the 24 entries 0, 1 and 2 have been
    // dropped, so the steps end at 3 and stay there.
    for (int i = 0; i < 30; ++i) {
        Input::Key(KeyCode::UpArrow, true);
        Frames(1);
        Input::Key(KeyCode::UpArrow, false);
        Frames(1);
        DeveloperGm::OnKeyUp();
    }
    EXPECT_EQ(DeveloperGm::GmContent, "3");
}

TEST_F(DeveloperTest, ScriptBundlesBecomeLooseFiles) {
    Write("assets/Game/Lua/game/shop.lua", "return 'shop'");
    options.isForDevelopers = true;
    ASSERT_TRUE(Build()) << mistakes;
    ContentServer server(options.out / "server");
    // Tells the game where the content server is and which version to ask it for. The 12 has to
    // turn up again in the request for the list of bundles.
    WebServer query([&](const httplib::Request&, httplib::Response& response) {
        response.set_content(R"({ "update_url": ")" + server.Url() + R"(", "lua_version": 12 })", "application/json");
    });
    settings.push_back("developerQueryUrl=" + query.Url());
    Start();
    EnterPlay();
    EXPECT_NE(testing::PrintToString(server.Requests()).find("AssetBundle.lua?version=12"), std::string::npos);
    // Writes the scripts from the downloaded bundles into `Lua` in the data folder, where the text
    // must equal its source.
    RuntimeGmView::ReadLuaAssetBundle();
    EXPECT_EQ(Files::Read(data / "Lua/game/shop.lua"), "return 'shop'");
    for (const std::string& error : Errors()) ADD_FAILURE() << error;
}

} // namespace
