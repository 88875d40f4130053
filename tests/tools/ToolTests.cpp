/*
 * Runs the in-game tools against an application started on a project folder and checks what they
 * show, count and write. The fixture starts the application before a test body runs, and Read
 * looks into the data directory where the tools leave their files. Some tools are driven through
 * static calls and keep their state between calls, such as the bundle recordings and the script
 * profiler's switch, so the tests that use them reset it at the end. Order matters: the tab bar
 * accepts windows after Init, and profiler samples are read back once their frame has ended.
 */
#include "builder/ProjectFolder.h"
#include "engine/graphics/pipeline/QualitySettings.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/profiling/Profiler.h"
#include "render/pipeline/VukRenderPipelineAsset.h"
#include "tools/log/ConsoleRuntimeWindow.h"
#include "tools/log/LogRecording.h"
#include "tools/performance/HardwareTrackManager.h"
#include "tools/performance/QxCoreUtils.h"
#include "tools/performance/ResourceRecorderRuntimeGUI.h"
#include "tools/scripts/LuaMemProflier.h"

using namespace Engine;
using namespace Client;
using QxDax::OffLine::QxCoreUtils;

namespace {

struct ToolTest : ProjectFolder {
    ToolTest() {
        StartOptions start;
        start.package = folder / "package";
        start.data = folder / "data";
        Application::Start(start);
        // The path is asked of the application, so this has to follow Start. Read expects the same
        // place, folder / "data".
        std::filesystem::create_directories(Application::GetPersistentDataPath());
    }
    std::string Read(const std::string& path) const { return Files::Read(folder / "data" / path); }
};

struct Tab : IDebugWindow {
    // One string is shared by the tabs of a test, so it records the order of calls across them. It
    // must outlive the bar that holds the tabs.
    std::string& told;
    const std::string name;
    Tab(std::string& told, std::string name) : told(told), name(std::move(name)) {}
    void Destroy() override { told += name + " ends "; }
    void Update() override { told += name + " "; }
};

TEST_F(ToolTest, TabsNest) {
    std::string told;
    const auto tab = [&](const char* name) { return std::make_shared<Tab>(told, name); };
    DebugWindowTabbar bar;
    // This registration leaves no trace: the same name is accepted after Init without counting as
    // a duplicate, and "log ends" appears once in the final text.
    bar.RegisterWindow("log", tab("log")); // not yet valid
    EXPECT_EQ(bar.SelectWindow(), nullptr);
    bar.Init();
    bar.RegisterWindow("log", tab("log"));
    bar.RegisterWindow("more/console", tab("console"));
    bar.RegisterWindow("more/settings", tab("settings"));
    bar.RegisterWindow("more/", tab("slash"));
    // The part before the slash names a group, so "more/console" and "more/settings" share the
    // entry "more". With nothing after the slash, "more/" stays whole and becomes a window of its
    // own.
    EXPECT_EQ(bar.GetDebuggerWindowNames(), (std::vector<std::string>{"log", "more", "more/"}));
    EXPECT_THROW(bar.RegisterWindow("", tab("x")), std::invalid_argument);
    EXPECT_THROW(bar.RegisterWindow("log", tab("x")), std::invalid_argument);
    // "log" is already a window and cannot also serve as a group.
    EXPECT_THROW(bar.RegisterWindow("log/x", tab("x")), std::invalid_argument);
    bar.Update();
    bar.SelectIndex = 1;
    bar.Update();
    bar.Destroy();
    bar.Update();
    // Index 0 updates "log". Index 1 updates the group, which passes the call to its first window,
    // "console". Destroy reaches the nested windows too, shown or not, in order of registration,
    // and the Update after it adds nothing.
    EXPECT_EQ(told, "log console log ends console ends settings ends slash ends ");
}

TEST_F(ToolTest, TheConsoleKeepsTheLatestAndWritesErrors) {
    ConsoleRuntimeWindow console;
    console.Init();
    int errors = 0;
    console.errorListener = [&] { ++errors; };
    for (int i = 0; i < 100; ++i) Debug::LogWarning("warning");
    Debug::Log("plain");
    Debug::LogError("broken\nhere");
    Debug::LogException(std::runtime_error("raised"));
    EXPECT_EQ(console.GetCount(LogType::Warning), 99);
    // The exception counts as an error, next to the one from LogError, and the listener hears
    // both.
    EXPECT_EQ(console.GetCount(LogType::Error), 2);
    EXPECT_EQ(console.GetCount(LogType::Log), 1);
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(Read("debug_log.txt"), "") << "the first message has written it";
    console.OnApplicationQuit();
    EXPECT_NE(Read("debug_log.txt").find("] broken\nhere\n"), std::string::npos);
    // Quitting does not stop the listening: this message still raises the count from 2 to 3 and is
    // found in the copy under ErrorLog. After Destroy the window hears nothing, so "unheard"
    // leaves the count at 3.
    Debug::LogError("late");
    console.Destroy();
    const auto copies = Files::List(folder / "data/ErrorLog");
    ASSERT_EQ(copies.size(), 1u);
    EXPECT_NE(Files::Read(copies[0]).find("] late\n"), std::string::npos);
    Debug::LogError("unheard");
    EXPECT_EQ(console.GetCount(LogType::Error), 3);
}

TEST_F(ToolTest, ARecordingGoesOnInItsMinute) {
    const auto record = [](const char* text) {
        LogRecording::Start();
        Debug::Log(text);
        LogRecording::Stop();
    };
    record("one");
    record("two\nstack traceback:\n\tin a script");
    Debug::filterLogType = LogType::Log;
    std::string text;
    // Joining the files makes the test hold even if the minute turns between the two recordings
    // and they land in separate files. The byte order mark is expected once, at the very start.
    for (const auto& file : Files::List(folder / "data", "log_*")) text += Files::Read(file);
    EXPECT_TRUE(text.starts_with("\xEF\xBB\xBFone\n")) << text;
    EXPECT_TRUE(text.ends_with("two\nstack traceback:\n\tin a script\n")) << text;
}

TEST_F(ToolTest, TemperaturesAreAverages) {
    const Ref<SceneObject> object = New<SceneObject>("Device");
    auto& device = *object->AddComponent<QxAndroidHardwareTrackManager>();
    // {0} stands for the number of the sensor. The first pattern matches no file, so the readings
    // must come from the second.
    device.paths = {(folder / "none{0}").string(), (folder / "zone{0}").string()};
    device.UpdateTemperature();
    // Without a readable file the temperature is -1, which also marks a single unreadable sensor,
    // as "warm" does below.
    EXPECT_EQ(device.runtimeInfo.Temperature, -1);
    const char* readings[] = {"45\n", "450", "42000\n", "100", "warm"};
    for (int i = 0; i < 5; ++i) Write(Format("zone{0}", i), readings[i]);
    Write("zone6", "99"); // behind a gap
    device.UpdateTemperature();
    // Readings in tenths and thousandths are scaled to degrees first: 450 becomes 45 and 42000
    // becomes 42. 100 and "warm" are left out of the mean, so it is (45 + 45 + 42) / 3 = 44.
    // CpuTemp keeps the raw numbers, and its five entries show that the search ended at the
    // missing zone5.
    EXPECT_EQ(device.runtimeInfo.Temperature, 44);
    EXPECT_EQ(device.runtimeInfo.CpuTemp, (std::vector<float>{45, 450, 42000, 100, -1}));
}

TEST_F(ToolTest, BundlesAreCounted) {
    using Recorder = ResourceRecorderRuntimeGUI;
    for (const char* name : {"", "a", "b", "c"}) Recorder::LoadAction("ui", name, nullptr);
    for (int i = 0; i < 15; ++i) Recorder::LoadAction("props", "tree", nullptr);
    ASSERT_EQ(Recorder::recordings.size(), 2u);
    // Four loads count as 3 because the one with an empty asset name is not counted. The name kept
    // is that of the latest load.
    EXPECT_EQ(Recorder::recordings[0].useCount, 3);
    EXPECT_EQ(Recorder::recordings[0].assetName, "c");
    // The list holds 15 loads, so the 15 of "props" have pushed out those of "ui".
    EXPECT_EQ(Recorder::lastResources.size(), 15u);
    EXPECT_EQ(Recorder::lastResources.front().bundleName, "props");
    Recorder::Save();
    const std::string text = Read("Resource Recordings.csv");
    EXPECT_TRUE(text.starts_with("\xEF\xBB\xBF"
                                 "BundleName,Level,FirstUseTimeStamp,UseCount\nui,0,"))
        << text;
    EXPECT_TRUE(text.ends_with(",15,\n")) << text;
    // Both lists are static and would otherwise carry over into later tests of the same process.
    Recorder::recordings.clear(), Recorder::lastResources.clear();
}

TEST_F(ToolTest, TheProfilerNamesScriptsThatAllocate) {
    if (!Profiler::GetSupported()) GTEST_SKIP() << "this build has none";
    using SrpEngine::Analyze::LuaMemProflier;
    const auto former = GraphicsSettings::GetRenderPipelineAsset();
    const Ref<SrpEngine::VukRenderPipelineAsset> asset = New<SrpEngine::VukRenderPipelineAsset>();
    GraphicsSettings::SetRenderPipelineAsset(asset.Get());
    Profiler::SetEnabled(true);
    LuaMemProflier::Open = true;
    // LastFrame holds the samples only after EndFrame, so the report is made first, then the frame
    // is closed and read. StartNewFrame then drops the calls so the next report starts empty.
    // Depth is written as leading '>' signs.
    const auto report = [] {
        LuaMemProflier::ReportToProflier();
        Profiler::EndFrame();
        std::string text;
        for (const Sample& sample : Profiler::LastFrame())
            text += std::string(static_cast<size_t>(sample.depth), '>') + std::string(sample.name) + " ";
        LuaMemProflier::StartNewFrame();
        return text;
    };
    LuaMemProflier::StartNewFrame();
    LuaMemProflier::Begin("Bag", "Refresh", 100);
    LuaMemProflier::Begin("Bag", "Sort", 100);
    LuaMemProflier::End("Bag", "Sort", 104);
    LuaMemProflier::Begin("Bag", "Idle", 104);
    LuaMemProflier::Begin("Item", "Show", 104);
    LuaMemProflier::End("Item", "Show", 106);
    LuaMemProflier::End("Bag", "Idle", 104); // collected meanwhile
    LuaMemProflier::End("Bag", "Refresh", 112.34);
    // Refresh grew from 100 to 112.34, shown as 12.3KB with its inner calls included. Idle gained
    // nothing and is left out, so Item:Show moves up to its place directly under Refresh. Siblings
    // appear with the later one first, hence Show before Sort.
    EXPECT_EQ(report(), "Bag:Refresh (12.3KB) >Item:Show (2.0KB) >Bag:Sort (4.0KB) ");
    LuaMemProflier::Begin("Bag", "Refresh", 100);
    LuaMemProflier::End("Bag", "Refresh", 100);
    EXPECT_EQ(report(), "");
    LuaMemProflier::Begin("Bag", "Refresh", 100);
    // An End that does not match the innermost open Begin spoils the frame: nothing is reported,
    // although Refresh then ends with a gain of 100.
    LuaMemProflier::End("Bag", "Sort", 200); // not the one that has begun
    LuaMemProflier::End("Bag", "Refresh", 200);
    EXPECT_EQ(report(), "");
    LuaMemProflier::Open = false;
    Profiler::SetEnabled(false);
    GraphicsSettings::SetRenderPipelineAsset(former);
}

TEST_F(ToolTest, ThePanelFitsTheScreen) {
    struct Case {
        int width, height;
        Rect panel;
    };
    for (const auto& [width, height, panel] :
         {Case{1920, 1080, {1187, 0, 733, 206}}, Case{1280, 720, {547, 0, 733, 206}}, Case{720, 1280, {-13, 0, 733, 206}}}) {
        Screen::SetResolution(width, height);
        EXPECT_EQ(QxCoreUtils::GroupRect(), panel) << width;
    }
    const auto options = QxCoreUtils::GetSuitableOption(0.5f, -1);
    ASSERT_EQ(options.size(), 2u);
    // Half of 733 is 366.5, and the fraction is dropped. The -1 leaves the height free, so there
    // are two options instead of four.
    EXPECT_EQ(options[0].value, 366);
    EXPECT_EQ(QxCoreUtils::GetSuitableOption(1, 1).size(), 4u);
    // The carriage return and the line feed are replaced one by one, which gives two carets.
    EXPECT_EQ(QxCoreUtils::StringReplace("a,b\r\nc"), "a’b^^c");
    EXPECT_TRUE(QxCoreUtils::VerifyWritePermision());
    EXPECT_TRUE(QxCoreUtils::GetFrameIdWithExtFilePath(".png").ends_with("/Qx-DataCenter/ProfileData/NotSet4LegacyWrapper/-1.png"));
    EXPECT_THROW(QxCoreUtils::ReadAllLinesFromFile("none"), std::exception);
}

} // namespace
