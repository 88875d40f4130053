#include "sample/Play.h"

#include "engine/content/AssetBundle.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Time.h"

#include <gtest/gtest.h>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Scripts open bundles from a content server whose files change.
struct Bundles : testing::Test {
    const TemporaryFolder server;
    Play play;
    const fs::path cache = fs::path(Application::GetPersistentDataPath()) / "BundleCache";
    int asked = 0;

    Bundles() {
        play.End();
        fs::copy(Play::out / "server", server.path, fs::copy_options::recursive);
        play.contentServer = std::make_unique<ContentServer>(server.path);
        Start();
    }

    void Start() {
        play.Start();
        play.Frames(1);
        Time::captureFramerate = 4; // little happens, but scripts are patient
        Play::Run(R"(
            require("game.field").Enter = function() end
            bundles = require "game.bundles")");
        Wait("bundles.Refresh()");
    }

    // Plays until the script's work is done, and gives what it returns.
    std::string Wait(const std::string& work) {
        const std::string mark = Format("[test]{0} ", ++asked);
        Play::Run(Format("StartRoutine(function() print_log('{0}' .. tostring(((function() {1} end)()))) end)", mark, work));
        EXPECT_TRUE(play.Until([&] { return !Play::Log(mark).empty(); }));
        return Play::Log(mark).at(0).substr(mark.size());
    }
    bool Opens(const std::string& name) { return Wait(Format("return bundles.Open '{0}' and true", name)) == "true"; }

    std::string List() const { return Files::Read(server / "AssetBundle.lua"); }
    void SetList(const std::string& list) { FileWriter::Write(server / "AssetBundle.lua", list); }
    std::string HashOf(const std::string& name) const {
        const std::string list = List(), start = "[\"" + name + "\"] = { hash = \"";
        return list.substr(list.find(start) + start.size(), 32);
    }
};

TEST_F(Bundles, ADamagedListDoesNotCountAndIsNotRun) {
    const std::string good = List(), hash = HashOf("notices"), size = Format("size = {0} ", fs::file_size(server / "notices"));
    const fs::path precious = cache.parent_path() / "precious.txt";
    FileWriter::Write(precious, "mine");
    for (const auto& [old, now] : {
             std::pair<std::string, std::string>{good, "while true do end"},
             {"return {", "ran = true return {"},
             {"deps = { }", "deps = { (function() while true do end end)() }"},
             {hash, "x/../../../precious.txt"},
             {hash, hash.substr(1)},
             {"[\"notices\"]", "[\"../notices\"]"},
             {"[\"notices\"]", "[\"\"]"},
             {"hash = \"" + hash + "\", ", ""},
             {size, ""},
             {"deps = { }", "deps = { \"nothing\" }"},
             {"} }\n", ""},
         }) {
        SCOPED_TRACE(now);
        SetList(Replace(good, old, now));
        EXPECT_NE(List(), good);
        Wait("bundles.Refresh()");
        EXPECT_EQ(Files::Read(cache / "AssetBundle.lua"), good);
    }
    EXPECT_TRUE(Opens("notices"));
    EXPECT_EQ(Files::Read(precious), "mine");
    EXPECT_EQ(Wait("return ran"), "nil");
}

TEST_F(Bundles, AListThatIsDamagedOnTheWayComesAgain) {
    SetList(Replace(List(), "\"notices\"", "\"news\""));
    fs::rename(server / "notices", server / "news");
    play.contentServer->Damage("AssetBundle.lua", 2);
    Wait("bundles.Refresh()");
    EXPECT_TRUE(Opens("news"));
}

TEST_F(Bundles, WhoWaitsNeedsNoPatienceWithOthers) {
    play.contentServer->Hang("actors_clothes");
    Play::Run("StartRoutine(function() bundles.Open 'actors_clothes' hasCome = true end)");
    play.contentServer->Fail("materials", 503, 3);
    play.contentServer->Cut("effects", 1000);
    play.contentServer->Damage("models");
    EXPECT_TRUE(Opens("models_wood"));
    EXPECT_EQ(Wait("return hasCome"), "nil");

    play.contentServer->Fail("actors_mount", 404, 100);
    const float start = Time::GetTime();
    EXPECT_FALSE(Opens("actors_mount"));
    EXPECT_GT(Time::GetTime() - start, 5) << "it gives the server time";
    EXPECT_FALSE(Opens("nothing"));
}

TEST_F(Bundles, BundlesThatNeedEachOtherOpenAndCloseTogether) {
    std::string list = List();
    for (const auto& [one, other] : {std::pair{"actors_mount", "actors_clothes"}, {"actors_clothes", "actors_mount"}}) {
        const std::string entry = Format("\"{0}\"] = {{ hash = \"{1}\", deps = {{", one, HashOf(one));
        list = Replace(list, entry, Format("{0} \"{1}\"", entry, other));
    }
    SetList(list);
    Wait("bundles.Refresh()");
    EXPECT_TRUE(Opens("actors_mount"));
    EXPECT_TRUE(AssetBundle::FindOpen("actors_clothes"));
    Play::Run("bundles.Close('actors_mount', bundles)"); // who does not say who he is
    EXPECT_FALSE(AssetBundle::FindOpen("actors_mount") || AssetBundle::FindOpen("actors_clothes"));
}

TEST_F(Bundles, AFileCountsOnlyAsWhatTheListSays) {
    const std::string old = HashOf("actors_mount");
    ASSERT_TRUE(Opens("actors_mount"));
    const fs::path ours = cache / "actors_mount.txt";
    FileWriter::Write(ours, "");
    play.End();
    Start();

    // The server changes while somebody plays: first its files, then its list.
    fs::copy(server / "actors_monster", server / "actors_mount", fs::copy_options::overwrite_existing);
    fs::remove(cache / ("actors_mount-" + old));
    const std::string now = HashOf("actors_monster");
    Play::Run("StartRoutine(function() isOpen = bundles.Open 'actors_mount' and true end)");
    ASSERT_TRUE(play.Until([&] { return std::ranges::count(play.contentServer->Requests(), "/actors_mount?v=" + old) == 2; }));
    play.Frames(2);
    EXPECT_FALSE(fs::exists(cache / ("actors_mount-" + old)));
    FileWriter::Write(cache / ("actors_mount-" + old), "an older version");
    FileWriter::Write(cache / ("others-" + old), "of somebody else");
    SetList(Replace(List(), old, now));
    EXPECT_EQ(Wait("Wait(function() return isOpen ~= nil end) return isOpen"), "true");
    EXPECT_TRUE(fs::exists(cache / ("actors_mount-" + now)));
    EXPECT_FALSE(fs::exists(cache / ("actors_mount-" + old)));
    EXPECT_TRUE(fs::exists(ours) && fs::exists(cache / ("others-" + old)));
}

TEST_F(Bundles, ARepairLeavesNothing) {
    const fs::path unpacked = cache.parent_path() / "AssetCache/unpacked";
    FileWriter::Write(unpacked, "");
    FileWriter::Write(cache / "fetched", "");
    Play::Run("GameClearCacheRestart()");
    EXPECT_FALSE(fs::exists(unpacked) || fs::exists(cache / "fetched"));
}

TEST_F(Bundles, ABundleStaysWhileSomebodyNeedsIt) {
    const std::string figure = "actors/role/231000_prefab", deps = "hash = \"" + HashOf(figure) + "\", deps = {";
    SetList(Replace(List(), deps, deps + " \"props\","));
    Wait("bundles.Refresh()");
    const auto open = [&] {
        std::string names;
        for (const std::string name : {"props", "effects", figure.c_str()})
            if (AssetBundle::FindOpen(name)) names += name + " ";
        return names;
    };
    Wait(Format("for _, user in ipairs {{'far', 'near', 'far'}} do bundles.Open('{0}', user) end", figure));
    Wait("bundles.Open('props', 'far') bundles.Open 'effects'");
    EXPECT_EQ(open(), "props effects " + figure + " ");
    Play::Run(Format("bundles.Close('{0}', 'far') bundles.Close('props', 'far')", figure));
    EXPECT_EQ(open(), "props effects " + figure + " ");
    Play::Run(Format("bundles.Close('{0}', 'near')", figure));
    EXPECT_EQ(open(), "effects ") << "who has opened it never closes it";
}

} // namespace
