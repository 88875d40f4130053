/*
 * Starts the application on a temporary folder and checks what it takes from settings, environment
 * and files, and what it leaves behind. The fixture keeps package and data apart in that folder,
 * so a second Start in one test stands for the next run of the program: files are read anew while
 * the folder stays. Much of the state is static and shared by the whole process, so tests put back
 * the handlers, frame rates and environment variables they change.
 */
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/PackagedFiles.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Debug.h"
#include "engine/platform/FrameLimiter.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Settings.h"
#include "engine/platform/SystemInfo.h"
#include "engine/platform/Time.h"
#include "engine/profiling/MemoryFigures.h"
#include "support/TemporaryFolder.h"

#include <chrono>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

struct ApplicationTests : testing::Test {
    const TemporaryFolder folder;

    // The strings have the form name=value and lie over the settings files of both folders.
    void Start(std::vector<std::string> settings = {}) const {
        Application::Start({.package = folder / "package", .data = folder / "data", .settings = std::move(settings)});
    }
    // Gives an empty string while nothing has been saved, which differs from the "{}" of saved but
    // empty preferences.
    std::string Preferences() const {
        const fs::path file = folder / "data/preferences.json";
        return fs::exists(file) ? Files::Read(file) : "";
    }
};

} // namespace

TEST(StartOptions, Table) {
    // The program's own name is not among the arguments; the first one is the package. Only the
    // first equals sign parts name from value, so "a=b=c" has to stay whole.
    const char* const arguments[] = {"out/package", "--set", "audio=none", "--frames", "120", "--set", "a=b=c", "--data", "/tmp/x"};
    const StartOptions options = StartOptions::Parse(arguments);
    EXPECT_EQ(options.package, "out/package");
    EXPECT_EQ(options.data, "/tmp/x");
    EXPECT_EQ(options.settings, (std::vector<std::string>{"audio=none", "a=b=c"}));
    EXPECT_EQ(options.frames, 120);
    // In order: a second package, an option without its value, a setting without an equals sign, a
    // count that is no number, and an unknown option.
    const std::vector<const char*> mistakes[] = {{"a", "b"}, {"--data"}, {"--set", "audio"}, {"--frames", "x"}, {"--fast", "1"}};
    for (const auto& mistake : mistakes) EXPECT_ANY_THROW(StartOptions::Parse(mistake)) << mistake[0];
}

TEST_F(ApplicationTests, SettingsLieOverEachOther) {
    // Static, so that the handler can reach it without a capture.
    static std::string log;
    const auto note = [](const std::string& text, const std::string&, LogType) { log += text + "\n"; };
    Debug::messageReceived += note;
    FileWriter::Write(
        folder / "package/settings.json",
        R"({"product": "Game", "version": "1.10", "screen": [800, 600], "sdk": {"a": 1}, "audio": "device", "scriptKey": "ab"})");
    // Of these, only audio and display may get through. The other names try to change what belongs
    // to the package or to switch on what it does not mention.
    FileWriter::Write(folder / "data/settings.json",
                      R"({"sdk": {"a": 3}, "audio": "none", "display": "none", "scriptKey": "", "fixKey": "cd", "developer": true})");
    Start({"version=1.20", "screen=[640, 480]", "sdk2={\"c\": 1}", "muted=true", "count=many"});
    EXPECT_EQ(Application::GetVersion(), "1.20");
    EXPECT_EQ(Application::GetProductName(), "Game");
    EXPECT_EQ(Settings::Get("audio", "device") + Settings::Get("display", "window"), "nonenone");
    EXPECT_EQ(Settings::Get("sdk", Json::Value::object()).dump(), R"({"a":1})") << "players choose how they see and hear the game, no more";
    // Joined, the two give "ab" only if the package's scriptKey stands and the fixKey from the
    // data folder is ignored.
    EXPECT_EQ(Settings::Get("scriptKey", "") + Settings::Get("fixKey", ""), "ab");
    EXPECT_FALSE(Settings::Get("developer", false));
    EXPECT_EQ(Settings::Get("sdk2", Json::Value::object()).dump(), R"({"c":1})");
    EXPECT_TRUE(Settings::Get("muted", false));
    // Asked twice, yet the log below holds one line about count: a setting of the wrong type is
    // reported once and the default is returned each time.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Settings::Get("count", 3), 3);
    EXPECT_EQ(Settings::Get("screen", std::array{1, 2, 3}), (std::array{1, 2, 3})) << "two numbers, not three";
    EXPECT_EQ(log, R"([Settings] count has no effect. Write it like count=3
[Settings] screen has no effect. Write it like screen=[1,2,3]
)");
    EXPECT_EQ(Settings::Get("missing", "none"), "none");
    // The same two numbers that did not fit an array of three do serve as the screen's size, and
    // the 640 lies over the package's 800.
    EXPECT_EQ(Screen::GetWidth(), 640);
    Debug::messageReceived -= note;

    // An unreadable settings file must not stop the start. The values given to the first Start are
    // gone too, so version and height come from the package again.
    FileWriter::Write(folder / "data/settings.json", "damaged");
    Start();
    EXPECT_EQ(Application::GetVersion(), "1.10");
    EXPECT_EQ(Screen::GetHeight(), 600);
}

TEST_F(ApplicationTests, FindsItsFolders) {
    // No data folder is given here, so the path is put together from this variable, the company
    // and the product. It is unset right after Start, which shows that the path was settled by
    // then.
    setenv("XDG_DATA_HOME", (folder / "home").c_str(), 1);
    Application::Start({.package = folder / "package", .settings = {"company=Us", "product=Game"}});
    unsetenv("XDG_DATA_HOME");
    EXPECT_EQ(Application::GetPersistentDataPath(), folder / "home/Us/Game");
    EXPECT_TRUE(fs::is_directory(folder / "home/Us/Game"));
    EXPECT_EQ(Application::GetStreamingAssetsPath(), folder / "package");
}

TEST_F(ApplicationTests, Languages) {
    // Region or script decides between the two kinds of Chinese. "fi" and "fil-PH" share their
    // first two letters, so comparing only those would mix them up. Plain names such as "Japanese"
    // are understood as well.
    const std::pair<const char*, SystemLanguage> cases[] = {{"zh_CN.UTF-8", SystemLanguage::ChineseSimplified},
                                                            {"zh-TW", SystemLanguage::ChineseTraditional},
                                                            {"zh-Hant-TW", SystemLanguage::ChineseTraditional},
                                                            {"en_GB", SystemLanguage::English},
                                                            {"fi", SystemLanguage::Finnish},
                                                            {"fil-PH", SystemLanguage::Filipino},
                                                            {"pt_BR.UTF-8", SystemLanguage::Portuguese},
                                                            {"Japanese", SystemLanguage::Japanese},
                                                            {"ChineseTraditional", SystemLanguage::ChineseTraditional},
                                                            {"C", SystemLanguage::Unknown}};
    for (const auto& [language, expected] : cases) {
        Start({std::string("language=") + language});
        EXPECT_EQ(Application::GetSystemLanguage(), expected) << language;
    }
    // Without a language setting the environment decides.
    setenv("LC_ALL", "zh_HK.UTF-8", 1);
    Start();
    EXPECT_EQ(Application::GetSystemLanguage(), SystemLanguage::ChineseTraditional);
    unsetenv("LC_ALL");
}

TEST_F(ApplicationTests, QuitsInOrderWhenAskedTo) {
    Start();
    EXPECT_FALSE(Application::IsQuitting());
    // In a single thread raise returns after the handler has run, so the flag can be checked at
    // once. Without a handler SIGTERM would end the test program.
    raise(SIGTERM);
    EXPECT_TRUE(Application::IsQuitting());
    // A new start has to take back the wish to quit, or later tests would begin in a program that
    // is ending.
    Start();
    EXPECT_FALSE(Application::IsQuitting());
    Application::Quit();
    EXPECT_TRUE(Application::IsQuitting());
    rlimit limit;
    // Start is expected to raise the soft limit of open files to the hard one.
    getrlimit(RLIMIT_NOFILE, &limit);
    EXPECT_EQ(limit.rlim_cur, limit.rlim_max);
}

TEST_F(ApplicationTests, PreferencesComeBack) {
    Start();
    PlayerPrefs::SetInt("gold", -7);
    PlayerPrefs::SetFloat("volume", 0.1f);
    PlayerPrefs::SetFloat("whole", 2);
    // The last byte is not valid UTF-8. It comes back as the replacement character U+FFFD, and the
    // text before it is unharmed.
    PlayerPrefs::SetString("name", "剑 \xff");
    PlayerPrefs::SetInt("old", 1);
    PlayerPrefs::DeleteKey("old");
    // Setting a value changes memory only; the file appears with Save.
    EXPECT_EQ(Preferences(), "");
    PlayerPrefs::Save();

    Start();
    EXPECT_EQ(PlayerPrefs::GetInt("gold"), -7);
    EXPECT_EQ(PlayerPrefs::GetFloat("volume"), 0.1f);
    EXPECT_EQ(PlayerPrefs::GetFloat("whole"), 2);
    EXPECT_EQ(PlayerPrefs::GetString("name"), "剑 \uFFFD");
    EXPECT_FALSE(PlayerPrefs::HasKey("old"));
    // Of another type:
    EXPECT_EQ(PlayerPrefs::GetInt("whole", 3), 3);
    // A whole float and an int stay different types even after a trip through the file, so either
    // one read as the other gives the default.
    EXPECT_EQ(PlayerPrefs::GetFloat("gold", 3), 3);
    EXPECT_EQ(PlayerPrefs::GetString("gold", "none"), "none");
    PlayerPrefs::DeleteAll();
    PlayerPrefs::Save();
    EXPECT_EQ(Preferences(), "{}");
}

TEST_F(ApplicationTests, PreferencesAreSavedFiveSecondsAfterAChange) {
    Start();
    // Each frame now counts as a tenth of a second whatever the real time, so five seconds are 50
    // frames and the test need not wait.
    Time::captureFramerate = 10;
    PlayerPrefs::SetInt("gold", 1);
    int frames = 0;
    // The limit of 100 frames ends the loop if the file never comes.
    for (; Preferences().empty() && frames < 100; ++frames) {
        Time::NextFrame();
        PlayerPrefs::SetInt("gold", frames); // further changes do not put it off
        PlayerPrefs::Step();
    }
    Time::captureFramerate = 0;
    // One frame of tolerance, as tenths of a second do not add up exactly in floating point.
    EXPECT_NEAR(frames, 50, 1);
}

TEST_F(ApplicationTests, DamagedPreferencesAreSetAside) {
    // The closing brace is missing, so this is no JSON. The file is kept under another name, and
    // the next Save can write a fresh one.
    FileWriter::Write(folder / "data/preferences.json", "{\"gold\": 1");
    Start();
    EXPECT_FALSE(PlayerPrefs::HasKey("gold"));
    EXPECT_EQ(Files::Read(folder / "data/preferences.json.damaged"), "{\"gold\": 1");
    PlayerPrefs::SetInt("gold", 2);
    PlayerPrefs::Save();
    Start();
    EXPECT_EQ(PlayerPrefs::GetInt("gold"), 2);

    fs::remove(folder / "data/preferences.json");
    // Now folders stand where both files should be. The start has to survive that and move the
    // preferences folder aside, over the damaged file from before; the x inside shows that it was
    // the folder that moved.
    for (const char* name : {"preferences.json", "settings.json"}) fs::create_directories(folder / "data" / name / "x");
    Start();
    EXPECT_FALSE(PlayerPrefs::HasKey("gold"));
    EXPECT_TRUE(fs::exists(folder / "data/preferences.json.damaged/x"));
}

TEST_F(ApplicationTests, PackagedFiles) {
    FileWriter::Write(folder / "package/AssetBundle/version.txt", "0123abcd");
    Start();
    EXPECT_EQ(PackagedFiles::Read("AssetBundle/version.txt"), "0123abcd");
    EXPECT_EQ(PackagedFiles::Read(Application::GetStreamingAssetsPath() + "/AssetBundle/version.txt"), "0123abcd");
    // Lists one level by name, so the folder appears and the file inside it does not.
    EXPECT_EQ(PackagedFiles::List(""), std::vector<std::string>{"AssetBundle"});
    EXPECT_TRUE(PackagedFiles::List("missing").empty());
    EXPECT_THROW(PackagedFiles::Read("missing"), fs::filesystem_error);
    EXPECT_THROW(PackagedFiles::Open("missing"), fs::filesystem_error);
    const PackagedFiles::OpenFile file = PackagedFiles::Open("AssetBundle/version.txt");
    EXPECT_EQ(file.length, 8u);
    // The handle belongs to whoever opened the file.
    close(file.handle);
}

TEST_F(ApplicationTests, TheDeviceTellsAboutItself) {
    Start();
    for (const std::string& text : {SystemInfo::GetOperatingSystem(), SystemInfo::GetDeviceName(), SystemInfo::GetDeviceModel()})
        EXPECT_FALSE(text.empty());
    EXPECT_GT(SystemInfo::GetProcessorCount(), 0);
    EXPECT_GT(SystemInfo::GetSystemMemorySize(), 100);
    const std::string id = SystemInfo::GetDeviceUniqueIdentifier();
    EXPECT_EQ(id.size(), 32u);
    PlayerPrefs::Save();
    Start();
    EXPECT_EQ(SystemInfo::GetDeviceUniqueIdentifier(), id);

    const int64_t before = MemoryFigures::TotalAllocated();
    // Large enough to stand out from other allocations: 64 MiB are added and more than 50
    // expected, which leaves room for memory freed meanwhile.
    const std::string large(64 << 20, 'x');
    EXPECT_GT(MemoryFigures::TotalAllocated(), before + (50 << 20));
    EXPECT_GT(MemoryFigures::TotalReserved(), 64 << 20);
}

TEST(Clipboard, KeepsTextWithoutAWindow) {
    Clipboard::Set("剑");
    EXPECT_EQ(Clipboard::Get(), "剑");
    Clipboard::Set("");
    EXPECT_EQ(Clipboard::Get(), "");
}

TEST(FrameLimiter, KeepsFramesApart) {
    using Clock = std::chrono::steady_clock;
    const auto secondsOfTenFrames = [] {
        const auto start = Clock::now();
        FrameLimiter::Wait(); // the end of a first frame, from which the ten are counted
        for (int i = 0; i < 10; ++i) FrameLimiter::Wait();
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    Application::targetFrameRate = 100;
    // Ten frames at 100 a second take at least 10 / 100 = 0.1 seconds.
    EXPECT_GE(secondsOfTenFrames(), 0.1);
    Application::targetFrameRate = -1;
    // A rate of -1 stands for 60 frames a second: 10 / 60 is 0.1667, rounded down here.
    EXPECT_GE(secondsOfTenFrames(), 0.1666);
    // At one frame a second the ten would take ten seconds. Staying under nine shows that the
    // limiter does not wait while a capture rate is set.
    Application::targetFrameRate = 1;
    Time::captureFramerate = 1;
    EXPECT_LT(secondsOfTenFrames(), 9);
    Application::targetFrameRate = -1;
    Time::captureFramerate = 0;
}
