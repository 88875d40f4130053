/*
 * Starts the sample client with nothing unpacked and checks that it still gets to a login window
 * that works: without a content server, with one that fails at first, with half an archive and
 * with a broken script in the bundle cache. The fixture ends the client and removes the marker, so
 * a test has to start it again, mostly by StartAndLogin. Progress is read from scene objects and
 * log lines, and MuchToUnpack holds the unpacking back where a test looks at what comes before the
 * login.
 */
#include "sample/Play.h"

#include "builder/Build.h"
#include "engine/audio/AudioSource.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/jobs/Jobs.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Transform.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/text/Text.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// As long as it lives: no job comes to its turn.
struct MuchToUnpack {
    // Stands before job because members are initialised in this order, and an item may read the
    // flag as soon as ParallelFor has handed it out.
    std::atomic<bool> isOver = false;
    JobHandle job = Jobs::ParallelFor(64, 1, [this](int) { isOver.wait(false); });
    // The flag is set and the waiters are woken before Complete, which would otherwise wait for
    // items that can't return. Complete has to come last, as the items read isOver through this.
    ~MuchToUnpack() {
        isOver = true;
        isOver.notify_all();
        job.Complete();
    }
};

// The sample on a device where it has never run.
struct FirstStart : testing::Test {
    Play play;
    const fs::path data = Application::GetPersistentDataPath(), marker = data / "AssetCache/unziped.txt";

    FirstStart() {
        play.End();
        fs::remove(marker);
    }

    void StartAndLogin() {
        play.Start();
        EXPECT_TRUE(play.Until(&IsLoginOpen));
    }
    // The window alone isn't enough: while an object named Loading is in the scene, the login
    // doesn't count as open.
    static bool IsLoginOpen() { return SceneObject::Find("GameRoot/UILayer/Login/Window") && !SceneObject::Find("Loading"); }
    // Fetches the button before it waits, so the login window must already be there. A tap on a
    // button that isn't interactable yet would be lost.
    void TapEnter() {
        const auto& button = *Play::At("Login/Window/Enter").GetComponent<UI::Button>();
        EXPECT_TRUE(play.Until([&] { return button.IsInteractable(); }));
        play.Tap("Login/Window/Enter");
    }
    void ExpectClick() {
        TapEnter();
        const auto& source = *SceneObject::Find("GameRoot/UILayer")->GetComponent<AudioSource>();
        EXPECT_TRUE(play.Until([&] { return source.GetClip() && source.GetClip()->name == "click"; }));
    }
    size_t TimesUnpacked() const { return Play::Log("[UnzipAssetBundle] start").size(); }
};

TEST_F(FirstStart, NeedsNoLine) {
    play.contentServer = nullptr;
    {
        const MuchToUnpack much;
        play.Start();
        play.Frames(10);
        PictureTest::ExpectPicture("first-start");
        // Ends while the jobs are still held, so the client has to be able to quit in the middle
        // of its start.
        play.End();
    }
    // A marker left by the start that was cut off would make the next one take the unpacking for
    // finished.
    EXPECT_FALSE(fs::exists(marker));
    StartAndLogin();
    EXPECT_EQ(TimesUnpacked(), 2u);
    ExpectClick();
    play.Tap("Login/Window/Name");
    play.Type("Li");
    play.Tap("Login/Window/Enter");
    EXPECT_EQ(Play::At("Login/Window/Trouble").GetComponent<UI::Text>()->GetText(), "现在联系不上村庄，请稍后再试");
    const std::string noWay = "[field]there is no way there without a line";
    EXPECT_EQ(Play::Errors(), std::vector{noWay});
    play.End();
    StartAndLogin();
    EXPECT_EQ(TimesUnpacked(), 2u);
}

TEST_F(FirstStart, BringsTheFieldOnceThereIsALine) {
    play.contentServer->Fail("init-query.php", 503, 3);
    play.contentServer->Fail("scenes_prefab", 503, 2); // the line breaks again when the scene is there, but not its camera
    StartAndLogin();
    Screen::SetResolution(320, 180); // which is quicker
    ASSERT_TRUE(play.Until([] { return !Play::Log("[field]there is no way").empty(); }));
    const auto& trouble = *Play::At("Login/Window/Trouble").GetComponent<UI::Text>();
    play.Tap("Login/Window/Name");
    play.Type("Li");
    TapEnter();
    EXPECT_NE(trouble.GetText(), "");
    EXPECT_TRUE(play.Until(&Play::IsFieldThere));
    EXPECT_EQ(trouble.GetText(), "");
    play.Enter("Li");
    EXPECT_EQ(Play::Log("[field]").size(), 2u) << "there was no way, and then he entered";
}

TEST_F(FirstStart, FetchesWhatADamagedArchiveLacks) {
    const fs::path archive = Play::out / "package/first.zip";
    const std::string bytes = Files::Read(archive);
    // With the second half goes the directory, which a zip file keeps at its end.
    FileWriter::Write(archive, bytes.substr(0, bytes.size() / 2));
    StartAndLogin();
    ExpectClick();
    // Other tests use the same archive. The checks before this are EXPECTs, which don't return, so
    // it is put back even when they fail.
    FileWriter::Write(archive, bytes);
    EXPECT_FALSE(fs::exists(marker));
    EXPECT_EQ(Play::Log("[UnZipAllFile] unzip fail").size(), 1u);
}

TEST_F(FirstStart, CanBeRepaired) {
    StartAndLogin(); // so that the version is known
    play.End();
    const TemporaryFolder project;
    FileWriter::Write(project / "project.json", R"({ "roots": ["content", "assets"] })");
    FileWriter::Write(project / "assets/Game/Lua/lib/startup.lua", "error 'broken'");
    fs::create_directory(project / "content");
    fs::copy("content/lua", project / "content/lua", fs::copy_options::recursive);
    ASSERT_TRUE(Builder::Build({.project = project.path, .out = project / "out", .signingKey = "build/sample.key"}).Run());
    fs::create_directory(data / "BundleCache");
    fs::copy(project / "out/package/AssetBundle/LuaAssetBundle", data / "BundleCache/LuaAssetBundle", fs::copy_options::recursive);
    fs::remove(data / "AssetCache/last-version.lua"); // else players don't get these scripts
    play.Start();
    play.Frames(10);
    EXPECT_EQ(Play::Log("[ScriptHost]start-up, lib/startup.lua:1: broken").size(), 1u);
    play.Tap("Loading/Safe/FixButton");
    Screen::SetResolution(720, 1600);
    play.Frames(5);
    PictureTest::ExpectPicture("repair");
    play.Tap("Repair(Clone)/Content/ButtonOK");
    EXPECT_TRUE(play.Until(&IsLoginOpen));

    play.End();
    // Now the repair is asked for while the unpacking is held up, and without the marker there is
    // something to unpack.
    fs::remove(marker);
    {
        const MuchToUnpack much;
        play.Start();
        play.Frames(10);
        play.Tap("Loading/Safe/FixButton");
        play.Tap("Repair(Clone)/Content/ButtonOK");
        play.Frames(10);
    }
    // Stands outside the block, as the unpacking can't go on before much is destroyed.
    EXPECT_TRUE(play.Until(&IsLoginOpen));
}

} // namespace
