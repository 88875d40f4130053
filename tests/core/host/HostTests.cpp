/*
 * Tests what the host offers to scripts and to the rest of the client: event reports, photos,
 * cached values, file sizes, printing, scrambled names, packaged files, warm-ups, memory reports
 * and the lifetime of assets. Files meant for the game are written before Start(), which builds
 * them; scripts then answer through note, and Notes() and Errors() return only what is new since
 * their last call. CipherTest also replaces a hook shared by the whole program and puts it back.
 * The profiling test at the end needs no game.
 */
#include "core/Profilings.h"
#include "core/SRPEngine.h"
#include "core/files/StreamingAssets.h"
#include "core/host/GameTest.h"
#include "core/host/HostHooks.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/EventDispatcher.h"
#include "core/host/scripts/PrintFunctions.h"
#include "core/host/services/MemoryReport.h"
#include "core/host/services/UtilClient.h"
#include "engine/content/TextAsset.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/renderers/SpriteRenderer.h"
#include "engine/profiling/Profiler.h"
#include "engine/scene/Transform.h"

#include <fstream>

using namespace Engine;
using Client::EncryptMgr;
using Client::EventDispatcher;
using Client::GameRoot;
using Client::MemoryReport;
using Client::PrintFunctions;
using Client::UtilClient;

namespace {

TEST_F(GameTest, ScriptsGetReportsOnceAFrame) {
    // tell() makes a receiver that notes each entry of a list and then fails if there were exactly
    // two. The failure comes after the notes, so a test sees both the entries and the error.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        local function tell(name)
            return function(list)
                for i = 0, list.Count - 1 do note(name, type(list[i]) == 'number' and 'id' or list[i].name) end
                if list.Count == 2 then error('two') end
            end
        end
        EnableSceneObjAttachEvent, DisableSceneObjAttachEvent = tell 'on', tell 'off'
        DestroyLoadRawImageEvent = tell 'gone'
        function ProjectileSingleEffectEvent(effect, position, rotation, turns, scale, layer)
            note('hit', effect.name, position.y, rotation.w, tostring(turns), scale.z, layer)
        end)");
    Start();
    EventDispatcher& dispatcher = *EventDispatcher::Instance();
    Component &a = *SceneObject::Make("a")->transform, &b = *SceneObject::Make("b")->transform;
    dispatcher.OnSceneObjAttachEnable(a); // before the scripts have started
    dispatcher.OnSceneObjAttachDisable(a);
    dispatcher.OnSceneObjAttachEnable(a);
    dispatcher.OnSceneObjAttachEnable(b);
    dispatcher.OnLoadRawImageDestroy(b);
    dispatcher.OnLoadRawImageEnable(b); // which no function wants
    Frames(1);
    // The reports wait for the frame and come as one list per event, "off" before "on" although a
    // was enabled first. a was enabled twice but is listed once, so the "on" list is a and b: two
    // entries, which triggers the error. The destroyed image arrives as a number instead of an
    // object.
    EXPECT_EQ(Notes(), "off a on a on b gone id");
    const std::vector<std::string> errors = Errors();
    // Only the error raised by tell() counts, since Errors() leaves out messages about missing
    // script functions.
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(errors[0].starts_with("[EventDispatcher]EnableSceneObjAttach, lib/startup.lua:")) << errors[0];

    Frames(1);
    EXPECT_EQ(Notes(), "") << "what failed does not come again";
    dispatcher.OnSceneObjAttachEnable(b);
    Frames(1);
    dispatcher.OnProjectileSingleEffect(&a, {1, 2, 3}, {0, 0, 0, 1}, true, {4, 5, 6}, 7);
    // The hit is noted without another frame, so this event goes straight to the script and does
    // not wait in a list. The numbers are position.y 2, rotation.w 1, scale.z 6 and layer 7. The
    // list with b alone has one entry and raises no error.
    EXPECT_EQ(Notes(), "on b hit a 2 1 true 6 7");
    // A direct call passes a script error on to its caller, whereas errors from the lists are
    // logged.
    EXPECT_THROW(dispatcher.OnUIMouseClickEffect(a.sceneObject, {b.sceneObject}, &a, a.transform), Script::ScriptError);
}

TEST_F(GameTest, APhotoHasItsFrameAndTheField) {
    const Ref<Texture2D> frame = New<Texture2D>(200, 200);
    std::vector<Color> pixels(200 * 200, Color::clear);
    // Pixels lie row by row: i % 200 is the column, and i < 8 * 200 means the first eight rows.
    // The result is a red border 8 wide around a clear middle.
    for (size_t i = 0; i < pixels.size(); ++i)
        if (i % 200 < 8 || i % 200 >= 192 || i < 8 * 200 || i >= 192 * 200) pixels[i] = Color::red;
    frame->SetPixels(pixels);
    Write("assets/Resources/frame.png", frame->EncodeToPNG());
    Write("project.json",
          R"({ "version": "1.0", "roots": ["content", "assets"], "scenes": ["Start.scene"], "settings": { "screen": [320, 240] } })");
    Write("assets/Start.scene",
          R"({ "objects": [{ "name": "Loading" }, { "name": "GameRoot", "components": [{ "GameRoot": {} }, { "EventDispatcher": {} }] },
        { "name": "Eye", "tag": "MainCamera", "components": [{ "Camera": { "clearFlags": "SolidColor", "backgroundColor": "#00FF00" } }] }] })");
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function shoot()
            UtilClient.ScreenshotByJpg(function(picture)
                local path = Engine.Application.persistentDataPath .. "/photos/one.jpg"
                note(tostring(UtilClient.SaveScreenshot(picture, path, Engine.Resources.Load("frame", typeof(Engine.Texture2D)))))
            end)
        end)");
    Start();
    Frames(3);
    Run("shoot()");
    // The picture is handed to the callback only once a frame has been drawn, so the note needs
    // frames to appear.
    Frames(2);
    EXPECT_EQ(Notes(), "true");
    EXPECT_EQ(Errors(), std::vector<std::string>());
    std::ifstream file(data / "photos/one.jpg", std::ios::binary);
    const Ref<Texture2D> photo = New<Texture2D>();
    ASSERT_TRUE(photo->LoadImage(std::string(std::istreambuf_iterator(file), {})));
    // The photo is 20 larger than the 320 by 240 screen in both directions, which makes room for
    // the frame around the picture.
    EXPECT_EQ(photo->width, 340);
    EXPECT_EQ(photo->height, 260);
    // Column 3 lies in the red border and (170, 130) is the middle, where the camera's green
    // background shows through the clear part. JPEG loses some precision, so the colours are
    // compared with a limit.
    EXPECT_GT(photo->GetPixels(3, 130, 1, 1)[0].r, 0.9f);
    EXPECT_GT(photo->GetPixels(170, 130, 1, 1)[0].g, 0.9f);

    // No frame is played before the note is read, so a failing screenshot must call back at once.
    Run("UtilClient.Screenshot('/elsewhere.png', function(isThere) note(tostring(isThere)) end)");
    EXPECT_EQ(Notes(), "false");
}

TEST_F(GameTest, ALoadingScreenBringsNoSecondGame) {
    // The loading screen holds a GameRoot which names the same screen again. If that second root
    // went to work, it would bring a third, and so on.
    Write("assets/Resources/Screen.prefab",
          R"({ "name": "Screen", "components": [{ "GameRoot": { "loadingPrefab": "Resources/Screen.prefab" } }] })");
    Write("assets/Start.scene",
          R"({ "objects": [{ "name": "GameRoot", "components": [{ "GameRoot": { "loadingPrefab": "Resources/Screen.prefab" } }] }] })");
    Start();
    Frames(2);
    EXPECT_EQ(FindObjectsOfType<GameRoot>().size(), 1u);
    EXPECT_TRUE(GameRoot::Instance()->GetLuaState());
}

TEST_F(GameTest, ScriptsFindWhatTheyCachedAfterARestart) {
    WriteStartUp("function GameUpdate() end  function GameLateUpdate() end");
    Start();
    Frames(1);
    // Stores one value of each kind under its own name, so the order in which pairs() walks the
    // table does not matter. The restart is called from within the script itself.
    Run(R"(
        local values = { number = 5, text = "a", place = Vector3.New(1, 2, 3), space = Engine.Space.Self, table = {} }
        for key, value in pairs(values) do UtilClient.CacheData(key, value) end
        GameRoot.Instance:Restart())");
    Frames(3);
    Run(R"(
        local get = UtilClient.GetCacheData
        note(get "number", get "text", tostring(get "place" == Vector3.New(1, 2, 3)), tostring(get "space" == Engine.Space.Self), tostring(get "table")))");
    // Numbers, texts, vectors and enum values survive the restart; a table does not and comes back
    // as nil.
    EXPECT_EQ(Notes(), "5 a true true nil");
}

TEST_F(GameTest, TheClientMeasuresFilesAndMarksWhatIsSeen) {
    Write("small.txt", std::string(2047, 'x'));
    const auto small = folder / "small.txt", none = folder / "none.txt";
    // Lengths are in whole kilobytes, rounded down: 2047 / 1024 gives 1. A missing file gives -1,
    // which keeps it apart from a small one with 0.
    EXPECT_EQ(UtilClient::GetFileInfoLength(small), 1);
    EXPECT_EQ(UtilClient::GetFileInfoLength(none), -1);
    // The limit is in bytes and may be reached: 2047 against 2047 gives 0, against 2046 gives 2. A
    // missing file gives 1, so any result but 0 means the file can't be used.
    EXPECT_EQ(UtilClient::IsFileInfoLimit(small, 2047), 0);
    EXPECT_EQ(UtilClient::IsFileInfoLimit(small, 2046), 2);
    EXPECT_EQ(UtilClient::IsFileInfoLimit(none, 2047), 1);

    const Ref<SceneObject> top = SceneObject::Make("top"), hidden = SceneObject::Make("hidden", top->transform),
                           sign = SceneObject::Make("sign", top->transform);
    hidden->SetActive(false);
    sign->AddComponent<SpriteRenderer>();
    UtilClient::SetLayer(top.Get(), 3);
    UtilClient::SetRendererLayer(top.Get(), 4);
    EXPECT_EQ(top->layer, 3);
    // The inactive child keeps its 0 because it is passed over. top has no renderer, so the second
    // call leaves it at 3, while sign has one and ends at 4.
    EXPECT_EQ(hidden->layer, 0);
    EXPECT_EQ(sign->layer, 4);
    Destroy(top.Get());
}

TEST_F(GameTest, ScriptsPrintWhateverTheyHave) {
    WriteScript("plain.lua", "print_log('> traced')  c_print('> short')");
    Start();
    Frames(1);
    Run("print_log('> a', 1, nil, true, {x = 1})  c_print('>', {{a = {b = {c = {d = {}}}}}})  print_warning('careful')  print_error()");
    // Values are joined by four blanks, and tables are written out four levels deep, with {...}
    // for the fifth. The second print starts with ">" and four blanks; Notes() cuts off two
    // characters and joins with one blank, so four blanks stand there as well.
    EXPECT_EQ(Notes(), "a    1    nil    true    {x = 1}    {1 = {a = {b = {c = {...}}}}}");
    // A warning and an error without arguments both count, the latter as an empty text.
    EXPECT_EQ(Errors(), (std::vector<std::string>{"careful", ""}));

    PrintFunctions::printTraceback = true;
    Run("GameRoot.Instance:SetLogicSceneName('harbour', 12)  require 'plain'");
    PrintFunctions::printTraceback = false;
    EXPECT_EQ(Log("[plain.lua:1]:> traced").size(), 1u);
}

struct CipherTest : GameTest {
    std::string (*asker)();

    CipherTest() {
        Start();
        // Read after Start(), so that a hook set while starting is the one that comes back at the
        // end.
        asker = Client::HostHooks::getEncryptKey;
        UseKey("7,255,1");
    }
    ~CipherTest() override {
        // The game ends before the key changes under it. UseKey() installs a hook of its own, so
        // the old one can be put back only after that call.
        End();
        UseKey("");
        Client::HostHooks::getEncryptKey = asker;
    }
    static void UseKey(const std::string& text) {
        // The hook is a plain function pointer, which a lambda with captures can't become. The
        // text therefore lives in a static that the lambda can read.
        static std::string key;
        key = text;
        Client::HostHooks::getEncryptKey = [] { return key; };
        // The manager must be told to ask for the key again; changing the hook alone is not
        // enough.
        EncryptMgr::InitEncryptKey();
    }
};

TEST_F(CipherTest, NamesAreScrambledByTheKey) {
    const auto scrambled = &EncryptMgr::GetEncryptPath;
    const std::string cache = scrambled("BundleCache"), list = scrambled("LuaAssetBundle/x.lua");
    EXPECT_TRUE(cache.ends_with("_BundleCache")) << cache;
    EXPECT_GT(cache.size(), std::string("_BundleCache").size());
    // Each part of a path is scrambled by itself, and the slashes stay. That is why a folder and a
    // relative path may be scrambled apart and joined later.
    EXPECT_EQ(scrambled("BundleCache/LuaAssetBundle/x.lua"), cache + "/" + list) << "parts may be joined";
    // A slash at the start is kept and one at the end is dropped.
    EXPECT_EQ(scrambled("/BundleCache/"), "/" + cache);
    EXPECT_EQ(scrambled("a/bcd"), "a_a/bcd_bcd");
    EXPECT_EQ(scrambled("/BundleCache"), "/" + cache);
    EXPECT_EQ(Errors().size(), 1u) << "two names became one";
    UseKey("8");
    EXPECT_EQ(scrambled("BundleCache"), cache) << "known names stay for the whole run";
    // BundleCache2 was not asked for before, so it is scrambled with the new key and gets another
    // prefix than BundleCache has.
    EXPECT_NE(scrambled("BundleCache2"), cache + "2");
    EncryptMgr::SetIsEncryptPath(false);
    // Switching scrambling off also counts for names that were scrambled and remembered earlier.
    EXPECT_EQ(scrambled("BundleCache"), "BundleCache");
    UseKey("");
    EXPECT_FALSE(EncryptMgr::IsEncryptAsset());
    // A key is a list of decimal byte values, with blanks and line breaks allowed between them: 0,
    // 65 and 66 become a zero byte, A and B. The length 3 is needed because the text would
    // otherwise end at its leading zero byte.
    EXPECT_EQ(EncryptMgr::CalcEncryptKey("0, 65,\n66"), std::string("\0AB", 3));
    // Values outside 0 to 255, an empty entry and a word all throw.
    for (const char* wrong : {"256", "-1", "1,,2", "key"}) EXPECT_ANY_THROW(EncryptMgr::CalcEncryptKey(wrong)) << wrong;
}

TEST_F(CipherTest, PlainCopiesStayInTheDataFolder) {
    const std::string package = options.out / "package";
    // Written after the build and with the same key text that the fixture has set, so reading it
    // must give back the plain word.
    FileWriter::Write(package + "/AgentAssets/wait.txt", EncryptMgr::Cipher("wait", EncryptMgr::CalcEncryptKey("7,255,1")));
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(package + "/AgentAssets/wait.txt"), "wait");
    EXPECT_EQ(EncryptMgr::ReadEncryptFile(package + "/missing"), "");
    const std::string copy = EncryptMgr::DecryptAgentAssets(package + "/AgentAssets/wait.txt");
    // The copy keeps its path relative to the package, and this goes below the AgentAssets folder
    // of the data folder. Hence the name appears twice.
    EXPECT_EQ(copy, data / "AgentAssets/AgentAssets/wait.txt");
    EXPECT_EQ(Files::Read(copy), "wait");
    // A file outside the package and a missing one both give an empty path, with no exception.
    EXPECT_EQ(EncryptMgr::DecryptAgentAssets(folder / "project.json"), "");
    EXPECT_EQ(EncryptMgr::DecryptAgentAssets(package + "/missing"), "");
    // This path starts with the package's folder but climbs out of it by "..", which throws. The
    // bundle function likewise refuses a target outside the data folder and must not have written
    // anything there.
    EXPECT_ANY_THROW(EncryptMgr::DecryptAgentAssets(package + "/../../project.json"));
    EXPECT_ANY_THROW(EncryptMgr::DecryptAssetBundle(package + "/AgentAssets/wait.txt", folder / "elsewhere"));
    EXPECT_FALSE(std::filesystem::exists(folder / "elsewhere"));
}

TEST_F(GameTest, PackagedFilesAreReadAndListed) {
    using Kestrom::StreamingAssets;
    Write("package/notes/hello.txt", "na\xC3\xAFve");
    Write("package/notes/empty.txt", "");
    Start();
    // The text is read as ASCII. The accented letter takes two bytes in UTF-8, and each of them
    // becomes a question mark.
    EXPECT_EQ(StreamingAssets::ReadAllText("notes/hello.txt"), "na??ve");
    EXPECT_EQ(StreamingAssets::ReadAllText("notes/empty.txt"), "");
    EXPECT_ANY_THROW(StreamingAssets::ReadAllText("notes/missing.txt"));
    // The names come without their folder. An empty file is listed and read like any other, while
    // reading a missing one throws.
    EXPECT_EQ(StreamingAssets::GetFilesInDir("notes"), (std::set<std::string>{"empty.txt", "hello.txt"}));
    for (const char* path : {"AssetBundle/version.txt", "AssetBundle/LuaAssetBundle", "settings.json"})
        EXPECT_TRUE(StreamingAssets::Existed(path)) << path;
    // Paths count from the root of the package, so a file that lies in AssetBundle is not found by
    // its bare name.
    EXPECT_FALSE(StreamingAssets::Existed("version.txt"));
}

TEST_F(GameTest, AWarmUpMayBeginAsTheLastOneEnds) {
    // The second warm-up starts inside the callback that reports the end of the first, on the same
    // instance. If the manager cleared its state after that callback, it would wipe out the new
    // run and "second" would never be noted.
    WriteStartUp(R"(
        function GameUpdate() end
        function GameLateUpdate() end
        function warm(name, next)
            local warmup = WarmupMgr.Instance
            warmup:Initilize(nil, function()
                note(name)
                if next then warm(next) end
            end)
            warmup:StartWarmUp()
        end)");
    Start();
    Frames(1);
    Run("warm('first', 'second')");
    Frames(3);
    EXPECT_EQ(Notes(), "first second");
}

TEST_F(GameTest, MemoryReportsComeAfterASecond) {
    WriteStartUp("function GameUpdate() end  function GameLateUpdate() end  Collectgarbage = function() return 2560 end");
    Start();
    Frames(1);
    const std::string report = MemoryReport::CollectMemoryInfo();
    EXPECT_NE(report.find("\t已进入场景时间:"), std::string::npos) << report;
    EXPECT_NE(report.find("\n\nLua内存：2.5MB\nAllReserved:"), std::string::npos) << report;
    EXPECT_TRUE(report.ends_with(".0MB\n"));

    MemoryReport::CollectMemoryInfo("late", false);
    // Start() sets ten frames to a second, so 8 frames are 0.8 seconds and the delayed report is
    // not yet due.
    Frames(8);
    EXPECT_FALSE(std::filesystem::exists(data / "MemoryInfo"));
    // This call writes its file at once and must not replace the report that still waits. After
    // four more frames, 1.2 seconds since the request, "late" is written too.
    MemoryReport::CollectMemoryInfo("second", true);
    EXPECT_EQ(Files::List(data / "MemoryInfo", "second_*.txt").size(), 1u);
    EXPECT_EQ(Errors().size(), 1u);
    Frames(4);
    EXPECT_EQ(Files::List(data / "MemoryInfo", "late_*.txt").size(), 1u);
}

TEST_F(GameTest, AssetsGoWithTheSceneOrWithARestart) {
    using SrpEngine::SRPEngine;
    Start();
    Frames(1);
    const Ref<TextAsset> ofScene = New<TextAsset>(), ofRun = New<TextAsset>(), kept = New<TextAsset>();
    // The flag ties an asset to the scene when true and to the whole run when false. RemoveAsset()
    // takes kept off the list again, so neither event may destroy it.
    SRPEngine::AddAsset(*ofScene, true);
    SRPEngine::AddAsset(*ofRun, false);
    SRPEngine::AddAsset(*kept, false);
    SRPEngine::RemoveAsset(*kept);
    Run("GameRoot.Instance:OnPrepareChangeScene()");
    // A Ref turns false when its object is destroyed, even though the Ref is still held here. So
    // these checks tell which assets are gone.
    EXPECT_TRUE(!ofScene && ofRun && kept);
    GameRoot::Instance()->Restart();
    EXPECT_TRUE(!ofRun && kept);
}

TEST(Profilings, SectionsAreRecordedUpToALevel) {
    using namespace SrpEngine::Analyze;
    Profiler::SetEnabled(true);
    // A build may leave the profiler out, and then enabling it has no effect and there is nothing
    // to compare.
    if (!Profiler::GetEnabled()) GTEST_SKIP() << "this build does not record";
    Profilings::End("never", ProfilingLevel::Level1); // nobody listens to it
    Profilings::maxProfillingLevel = ProfilingLevel::Level2;
    Profilings::Begin("stage", ProfilingLevel::Level1);
    Profilings::Begin("step", ProfilingLevel::Level2);
    // Above the allowed level, so neither this Begin nor its End is recorded. The step that
    // follows therefore lies directly inside the first step, at depth 2.
    Profilings::Begin("detail", ProfilingLevel::Level3);
    Profilings::Begin("step", ProfilingLevel::Level2);
    Profilings::End("step", ProfilingLevel::Level2);
    Profilings::End("never", ProfilingLevel::Level2); // an error, which closes nothing
    Profilings::End("detail", ProfilingLevel::Level3);
    Profilings::End("step", ProfilingLevel::Level2);
    Profilings::End("stage", ProfilingLevel::Level1);
    // One End too many: stage is already closed, so this must not disturb the result.
    Profilings::End("stage", ProfilingLevel::Level1);
    // The level is shared by the whole program and goes back to its default for other tests.
    Profilings::maxProfillingLevel = {};
    // Samples can be read only after their frame has been closed, because LastFrame() returns the
    // finished one.
    Profiler::EndFrame();
    std::string sections;
    for (const Sample& sample : Profiler::LastFrame()) sections += std::string(sample.name) + std::to_string(sample.depth) + " ";
    EXPECT_EQ(sections, "stage0 step1 step2 ");
    Profiler::SetEnabled(false);
}

} // namespace
