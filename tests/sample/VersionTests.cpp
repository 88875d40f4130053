/*
 * Plays a live game against a content server whose files change between starts, and checks which
 * version is played, what is downloaded and what stays on the device. The server's folder is a
 * copy, which tests alter through Change, Need and ChangeScripts; these end in Publish, which
 * signs the new lists. Start and Restart run the game until it has settled on a version and stop
 * it at the door of the world. EnterWorld then has that version proven, so that the game can fall
 * back to it later, and IsNewest tells whether the server's version is played.
 */
#include "sample/Play.h"

#include "builder/Build.h"
#include "core/host/scripts/GameVersion.h"
#include "engine/content/AssetBundle.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/web/Transfer.h"
#include "support/FullDisk.h"
#include "support/pictures/PictureTest.h"

#include <gtest/gtest.h>

#include <chrono>
#include <regex>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Players of a live game, whose content server gets new versions.
struct Versions : testing::Test {
    // Declared before play, so the folder outlives the content server in play that reads it.
    const TemporaryFolder server;
    Play play;
    const fs::path data = Application::GetPersistentDataPath(), cache = data / "AssetCache";
    int asked = 0;

    Versions() {
        play.End();
        fs::copy(Play::out / "server", server.path, fs::copy_options::recursive);
        play.contentServer = std::make_unique<ContentServer>(server.path);
        Start();
    }

    void Start() {
        StartBy([this] { play.Start(); });
    }
    // Waits until the game has decided what it plays, but doesn't enter the world.
    void StartBy(const std::function<void()>& start) {
        const auto begun = [] { return Play::Log("the scripts have started").size(); };
        // The log goes on over all starts, so both counts are taken before this one and compared
        // later.
        const size_t ready = Play::Log("[test]ready").size();
        size_t known = begun();
        start();
        Screen::SetResolution(64, 36); // nobody looks
        // A game may start its scripts more than once before it settles, for instance to take up a
        // newer version. Each new start has lost the hook, so it is set again: Enter prints ready
        // instead of opening the world.
        while (Play::Log("[test]ready").size() == ready) {
            ASSERT_TRUE(play.Until([&] { return begun() > known || Play::Log("[test]ready").size() > ready; }));
            if (begun() == known) continue;
            known = begun();
            Play::Run(R"(
                bundles, version = require 'game.bundles', require 'game.version'
                require('game.field').Enter = function() print_log '[test]ready' end)");
        }
    }
    void Restart() {
        play.End();
        Start();
    }

    // Plays until the script's work is done, and gives what it returns.
    std::string Wait(const std::string& work) {
        // Gives [test]1 and a space, then [test]2 and so on; the space keeps 1 from matching 12.
        const std::string mark = Format("[test]{0} ", ++asked);
        // The work is the body of a function within a routine, so it may pause and return. The
        // inner parentheses keep one result, so work that returns nothing gives nil as text.
        Play::Run(Format("StartRoutine(function() print_log('{0}' .. tostring(((function() {1} end)()))) end)", mark, work));
        EXPECT_TRUE(play.Until([&] { return !Play::Log(mark).empty(); }));
        return Play::Log(mark).at(0).substr(mark.size());
    }
    bool Opens(const std::string& name) { return Wait(Format("return bundles.Open '{0}' and true", name)) == "true"; }
    void EnterWorld() { Play::Run("version.Prove()"); }
    // Whether the game plays what the server has.
    bool IsNewest() const { return Client::GameVersion::GetPlayed() == Files::Read(server / "LuaAssetBundle/LuaAssetBundle.lua"); }

    std::string List() const { return Files::Read(server / "AssetBundle.lua"); }
    std::string HashOf(const std::string& name) const {
        const std::string list = List(), start = "[\"" + name + "\"] = { hash = \"";
        // The name must be in the list; 32 is the length of an MD5 hash in hexadecimal.
        return list.substr(list.find(start) + start.size(), 32);
    }
    // The hash is part of the file's name, so forms of one bundle lie side by side. Call it before
    // Change to get the old form's path, after it for the new one.
    fs::path FileOf(const std::string& name) const { return cache / (name + "-" + HashOf(name)); } // as the server's list has it

    // Signs a new version, as the builder does.
    void Publish(const std::string& list) {
        FileWriter::Write(server / "AssetBundle.lua", list);
        const fs::path path = server / "LuaAssetBundle/LuaAssetBundle.lua";
        std::string scripts = Files::Read(path);
        // The signature covers just the text before it, so the old one is cut off first, and hash,
        // size and time are set before the new one is made.
        scripts = scripts.substr(0, scripts.find("-- signature"));
        const std::regex entry(R"((\["AssetBundle.lua"\] = \{ hash = ")\w+(.* size = )\d+)"), time("time = \\d+");
        // $01 and not $1, because the hash behind it may begin with a digit: $1 followed by 5
        // would be read as group 15.
        scripts = std::regex_replace(scripts, entry, "$01" + Hex(Digest::Md5(list)) + "$02" + std::to_string(list.size()));
        const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
        scripts = std::regex_replace(scripts, time, "time = " + std::to_string(now));
        const std::string key = Files::Read("build/sample.key");
        FileWriter::Write(path, scripts + "-- signature " + Base64::Encode(Digest::Sign(key, scripts)) + "\n");
    }
    // A newer form of the bundle, which has the content of another file.
    void Change(const std::string& name, const std::string& other) {
        const std::regex entry("(\"" + name + "\"\\] = \\{ hash = \")\\w+(.* size = )\\d+");
        const std::string hash = Hex(Digest::Md5OfFile(server / other)), size = std::to_string(fs::file_size(server / other));
        // The bundle then opens under the other's name, which is how tests tell the forms apart:
        // after a Change of actors_mount to warmup, FindOpen finds warmup.
        fs::copy(server / other, server / name, fs::copy_options::overwrite_existing);
        Publish(std::regex_replace(List(), entry, "$01" + hash + "$02" + size));
    }
    void Need(const std::string& name, const std::string& needed) {
        const std::string start = Format("\"{0}\"] = {{ hash = \"{1}\", deps = {{", name, HashOf(name));
        // The name goes right behind the opening brace with no comma, which suits a bundle that
        // had no deps before.
        Publish(Replace(List(), start, Format("{0} \"{1}\"", start, needed)));
    }
    // Changes the start-up script, of which the mark becomes part.
    void ChangeScripts(const std::string& start) {
        const TemporaryFolder project;
        FileWriter::Write(project / "project.json", R"({ "roots": ["assets"] })");
        fs::create_directories(project / "assets/Game");
        fs::copy("sample/assets/Game/Lua", project / "assets/Game/Lua", fs::copy_options::recursive);
        const fs::path startUp = project / "assets/Game/Lua/lib/startup.lua";
        // Starts from the sample's own scripts each time, so an earlier change is not carried
        // along.
        FileWriter::Write(startUp, start + "\n" + Files::Read(startUp));
        ASSERT_TRUE(Builder::Build({.project = project.path, .out = project / "out", .signingKey = "build/sample.key"}).Run());
        const std::string mark = "    [\"luajit64/lib\"] = ", list = Files::Read(project / "out/server/LuaAssetBundle/LuaAssetBundle.lua");
        const size_t row = list.find(mark);
        std::string scripts = Files::Read(server / "LuaAssetBundle/LuaAssetBundle.lua");
        const size_t old = scripts.find(mark);
        // Only the row of luajit64/lib moves over, up to the end of its line, so the entry for the
        // bundle list stays as the server has it.
        scripts.replace(old, scripts.find('\n', old) - old, list.substr(row, list.find('\n', row) - row));
        FileWriter::Write(server / "LuaAssetBundle/LuaAssetBundle.lua", scripts);
        fs::copy(project / "out/server/LuaAssetBundle/luajit64/lib", server / "LuaAssetBundle/luajit64/lib",
                 fs::copy_options::overwrite_existing);
        Publish(List());
    }

    // How often the file was asked for, whatever its version.
    auto Downloads(const std::string& name) const {
        return std::ranges::count_if(play.contentServer->Requests(),
                                     [&](const std::string& request) { return request.starts_with("/" + name + "?"); });
    }
};

TEST_F(Versions, OneComesAsAWholeBeforeItIsPlayed) {
    ASSERT_TRUE(Opens("actors_mount") && Opens("notices"));
    EnterWorld();
    const fs::path last = FileOf("actors_mount");
    const auto isOld = [&] { return !IsNewest() && Opens("actors_mount") && AssetBundle::FindOpen("actors_mount"); };
    Change("actors_mount", "warmup");
    play.contentServer->Fail("actors_mount", 404, 4);
    Restart();
    EXPECT_TRUE(isOld()) << "a file is missing";
    play.contentServer->Hang("actors_mount", 100);
    Restart();
    EXPECT_TRUE(isOld()) << "nobody waits for ever";
    play.End();
    play.contentServer = nullptr;
    Start();
    EXPECT_TRUE(isOld()) << "there is no line";

    play.End();
    play.contentServer = std::make_unique<ContentServer>(server.path);
    // The count runs over both rounds, as one server stays: the second start must find the file on
    // the device.
    for (int i = 0; i < 2; ++i) {
        Start();
        EXPECT_TRUE(IsNewest() && Opens("actors_mount") && AssetBundle::FindOpen("warmup"));
        EXPECT_EQ(Downloads("actors_mount"), 1);
        EXPECT_EQ(Downloads("notices"), 0) << "that one has not changed";
        EXPECT_TRUE(fs::exists(last)) << "the last version may come back";
        EnterWorld();
        play.End();
    }
    Change("notices", "props");
    Start();
    // Two versions have come since that file's own, so it is no longer kept for a return.
    EXPECT_FALSE(fs::exists(last));
}

TEST_F(Versions, NobodySeesThatTheGameStartsAnew) {
    Change("notices", "props");
    play.End();
    play.Start();
    Screen::SetResolution(640, 360);
    play.Frames(1);
    const std::vector<std::byte> first = PictureTest::Draw();
    const auto isLoading = [] { return SceneObject::Find("Loading") != nullptr; };
    while (isLoading()) {
        const std::vector<std::byte> now = PictureTest::Draw();
        const size_t changes = Screen::isHeld ? 0 : PictureTest::CountDifferences(first, now);
        ASSERT_LT(changes, first.size() / 100) << "only the bar moves";
        Networking::Transfer::WaitForData(0.01f);
    }
    EXPECT_TRUE(IsNewest());
}

TEST_F(Versions, ChangedScriptsReachPlayersAndFailingOnesGiveWay) {
    const auto starts = [](const char* scripts) { return Play::Log(Format("[test]{0} scripts", scripts)).size(); };
    ChangeScripts("print_log '[test]good scripts'");
    Restart();
    EXPECT_EQ(starts("good"), 1u);
    play.End();
    play.contentServer = nullptr;
    Start();
    EXPECT_EQ(starts("good"), 2u);
    EnterWorld();

    play.End();
    play.contentServer = std::make_unique<ContentServer>(server.path);
    ChangeScripts("print_log '[test]broken scripts'  error 'broken'");
    // Good scripts have started twice so far; each round adds one, whether or not the broken ones
    // were tried first.
    for (size_t i = 3; i <= 5; ++i) {
        Start();
        EXPECT_EQ(starts("good"), i);
        EnterWorld();
        play.End();
    }
    EXPECT_EQ(starts("broken"), 2u) << "which are left alone from then on";
    ChangeScripts("print_log '[test]newest scripts'");
    Restart();
    EXPECT_EQ(starts("newest"), 1u);
}

TEST_F(Versions, OneWhoseWorldLacksSomethingGivesWay) {
    EnterWorld();
    Change("notices", "props");
    Restart();
    EXPECT_TRUE(IsNewest());
    // TryAnother starts the scripts anew within the running game, so StartBy waits for it as for a
    // start of its own.
    StartBy([] { Play::Run("StartRoutine(version.TryAnother)"); });
    EXPECT_FALSE(IsNewest()) << "the last one may have it";
    Restart();
    EXPECT_TRUE(IsNewest()) << "the server may have it by now";
    Change("notices", "warmup");
    StartBy([] { Play::Run("StartRoutine(version.TryAnother)"); });
    EXPECT_TRUE(IsNewest()) << "the next one may have it";
}

TEST_F(Versions, WhatNobodyHasSignedDoesNotCount) {
    const std::string good = List(), scripts = Files::Read(server / "LuaAssetBundle/LuaAssetBundle.lua");
    for (const char* name : {"AssetBundle.lua", "LuaAssetBundle/LuaAssetBundle.lua"}) {
        Change("notices", "props");
        FileWriter::Write(server / name, Replace(Files::Read(server / name), "size = 1", "size = 2"));
        Restart();
        EXPECT_FALSE(IsNewest()) << name;
        // Both lists go back to their signed form, so the next round begins from a good state.
        FileWriter::Write(server / "AssetBundle.lua", good);
        FileWriter::Write(server / "LuaAssetBundle/LuaAssetBundle.lua", scripts);
    }
    Change("notices", "props");
    play.contentServer->Damage("LuaAssetBundle/LuaAssetBundle.lua"); // on the way
    Restart();
    EXPECT_FALSE(IsNewest());
    Restart();
    EXPECT_TRUE(IsNewest());
}

TEST_F(Versions, AFirstStartTakesTheServersVersionAndGoesOnIfThereIsNoLine) {
    Change("notices", "props");
    play.contentServer->Throttle(2000);
    // EnterWorld has not been called yet, so for the game this is still a first start, and it
    // waits for the slow server.
    Restart();
    EXPECT_TRUE(IsNewest()) << "however long that takes";
    play.contentServer->Throttle(0);
    EXPECT_TRUE(Opens("notices") && AssetBundle::FindOpen("props"));

    Change("notices", "warmup");
    play.contentServer->Hang("", 100);
    Networking::Transfer::patience = 3600; // scripts have less
    Restart();
    EXPECT_FALSE(IsNewest());
    const auto countAsked = [&] { return std::ranges::count(play.contentServer->Requests(), "/init-query.php"); };
    const auto before = countAsked();
    // Three routines ask for one bundle at once, and left reaches 0 when each has its answer; they
    // must share a single query to the server.
    Wait("local left = 3 "
         "for _ = 1, 3 do StartRoutine(function() bundles.Open 'actors_mount' left = left - 1 end) end "
         "Wait(function() return left == 0 end)");
    EXPECT_EQ(countAsked(), before + 1) << "all hear it together";
    // The value is static and would stay for the tests that follow.
    Networking::Transfer::patience = 60;
}

TEST_F(Versions, AWeakLineIsNotTakenForNone) {
    play.contentServer->Throttle(100'000);
    play.contentServer->Cut("actors_mount", 0);
    play.contentServer->Cut("actors_mount", 10'000, 6);
    // falls counts how often the progress goes back; true0 means that the files came and it never
    // did.
    EXPECT_EQ(Wait("local last, falls = 0, 0 "
                   "local isHere = require('game.files').Fetch(version.played:Gather {'actors_mount'}, function(progress) "
                   "    if progress < last then falls = falls + 1 end "
                   "    last = progress "
                   "end) "
                   "return tostring(isHere) .. falls"),
              "true0");
}

TEST_F(Versions, TheNextOneComesWhileHePlaysThoughTheLineBreaks) {
    ASSERT_TRUE(Opens("notices"));
    Change("notices", "props");
    play.contentServer->Fail("notices", 503, 4);
    Time::captureFramerate = 1;
    EnterWorld();
    EXPECT_TRUE(play.Until([this] { return fs::exists(FileOf("notices")); }));
}

TEST_F(Versions, WhatTheServerLacksIsNotAskedForAgainAndAgain) {
    Time::captureFramerate = 1;
    play.contentServer->Fail("actors_mount", 404, 1000);
    FileWriter::Write(server / "warmup", std::string(1 << 20, 'x')); // another form, which is longer
    const float start = Time::GetUnscaledTime();
    // A hundred rounds of five seconds make 500 seconds of game time. Of a hundred wishes for each
    // file, 7 to 19 may reach the server, so asking grows rare but does not stop.
    Wait("for i = 1, 100 do bundles.Open 'actors_mount' bundles.Open 'warmup' Wait(5) end");
    EXPECT_GT(Time::GetUnscaledTime() - start, 450);
    for (const char* name : {"actors_mount", "warmup"}) {
        EXPECT_LT(Downloads(name), 20) << name;
        EXPECT_GT(Downloads(name), 6) << name;
    }
}

TEST_F(Versions, WhatTheDeviceHasNoRoomForIsAskedForOnce) {
    {
        // The disk is full until the end of this block; the count below it shows that there was no
        // second download.
        const FullDisk full;
        EXPECT_FALSE(Opens("actors_mount"));
    }
    EXPECT_EQ(Downloads("actors_mount"), 1);
}

TEST_F(Versions, WhatIsDamagedComesAgain) {
    play.contentServer->Fail("materials", 503, 3);
    play.contentServer->Cut("effects", 1000);
    play.contentServer->Damage("models");
    EXPECT_TRUE(Opens("models_wood"));
    EXPECT_FALSE(Opens("nothing"));
    // The name carries the right hash, but the content doesn't match it, so a name alone must not
    // be enough.
    FileWriter::Write(FileOf("notices"), "damaged");
    EXPECT_TRUE(Opens("notices"));
    FileWriter::Write(FileOf("actors_mount") / "x", ""); // a folder in its place
    EXPECT_TRUE(Opens("actors_mount"));
}

TEST_F(Versions, WhatAnotherOneHasPutInTheWrongFolderDoesNotCount) {
    EnterWorld();
    Change("notices", "props");
    for (const char* list : {"AssetBundle", "AssetBundle.lua"}) {
        const std::string bytes = Files::Read(server / list);
        // Good bytes under good names, but in BundleCache: the game must clear that folder and
        // still get its version the usual way.
        FileWriter::Write(data / "BundleCache" / (list + ("-" + Hex(Digest::Md5(bytes)))), bytes);
    }
    Restart();
    EXPECT_TRUE(IsNewest() && Opens("notices") && AssetBundle::FindOpen("props"));
    EXPECT_EQ(Files::List(data / "BundleCache").size(), 0u);
}

TEST_F(Versions, ARepairLeavesNothingAndBringsTheServersVersionEachTime) {
    FileWriter::Write(cache / "unpacked", "");
    FileWriter::Write(data / "BundleCache/fetched", "");
    Change("notices", "props");
    for (int i = 0; i < 3; ++i) {
        StartBy([] { Play::Run("GameClearCacheRestart()"); });
        EXPECT_FALSE(fs::exists(cache / "unpacked") || fs::exists(data / "BundleCache/fetched"));
        // The list played must name the server's form after each of three repairs in a row.
        EXPECT_EQ(Wait("return (version.played:Find 'notices')"), "notices-" + HashOf("notices")) << i;
    }
}

TEST_F(Versions, BundlesThatNeedEachOtherOpenAndCloseTogether) {
    Need("actors_mount", "actors_clothes");
    // Each now needs the other, so opening and closing have to stop at a bundle already dealt
    // with.
    Need("actors_clothes", "actors_mount");
    Restart();
    EXPECT_TRUE(Opens("actors_mount"));
    EXPECT_TRUE(AssetBundle::FindOpen("actors_clothes"));
    Play::Run("bundles.Close('actors_mount', bundles)"); // who does not say who he is
    EXPECT_FALSE(AssetBundle::FindOpen("actors_mount") || AssetBundle::FindOpen("actors_clothes"));
}

TEST_F(Versions, ABundleStaysWhileSomebodyNeedsIt) {
    const std::string figure = "actors/role/231000_prefab";
    Need(figure, "props");
    Restart();
    const auto open = [&] {
        std::string names;
        for (const std::string name : {"props", "effects", figure.c_str()})
            if (AssetBundle::FindOpen(name)) names += name + " ";
        return names;
    };
    // The figure has the users far and near, though far opens it twice. Doubled braces are
    // Format's way to write one.
    Wait(Format("for _, user in ipairs {{'far', 'near', 'far'}} do bundles.Open('{0}', user) end", figure));
    Wait("bundles.Open('props', 'far') bundles.Open 'effects'");
    EXPECT_EQ(open(), "props effects " + figure + " ");
    // One Close ends both opens of far. props loses its own user but stays, as the figure still
    // needs it.
    Play::Run(Format("bundles.Close('{0}', 'far') bundles.Close('props', 'far')", figure));
    EXPECT_EQ(open(), "props effects " + figure + " ");
    // With near the last user goes, and props closes along with the figure; effects was opened
    // without a named user and stays.
    Play::Run(Format("bundles.Close('{0}', 'near')", figure));
    EXPECT_EQ(open(), "effects ") << "who has opened it never closes it";
}

} // namespace
