#include "sample/Play.h"

#include "engine/content/AssetBundle.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Time.h"

#include <gtest/gtest.h>

#include <regex>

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
    fs::path FileOf(const std::string& name) const { return cache / (name + "-" + HashOf(name)); } // as the list has it
    // A newer version, which has the content of another file.
    void Change(const std::string& name, const std::string& other) {
        const std::regex entry("(\"" + name + "\"\\] = \\{ hash = \")\\w+(.* size = )\\d+");
        const std::string hash = Hex(Digest::Md5OfFile(server / other)), size = std::to_string(fs::file_size(server / other));
        SetList(std::regex_replace(List(), entry, "$01" + hash + "$02" + size));
        fs::copy(server / other, server / name, fs::copy_options::overwrite_existing);
    }
    // How often the file was asked for, whatever its version.
    auto Downloads(const std::string& name) const {
        return std::ranges::count_if(play.contentServer->Requests(),
                                     [&](const std::string& request) { return request.starts_with("/" + name + "?"); });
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
             {"[\"notices\"]", "[\"\"]"},
             {"[\"notices\"]", "[\"../notices\"]"},
             {"[\"notices\"]", "[\"notices/./x\"]"},
             {"[\"notices\"]", "[\"notices//x\"]"},
             {"[\"notices\"]", "[\"luaAssetBundle/luajit64/lib\"]"},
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
    play.contentServer->Hang("actors_clothes", 4);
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
    const fs::path last = FileOf("actors_mount");
    fs::copy(server / "actors_clothes", server / "actors_mount", fs::copy_options::overwrite_existing); // its list comes later
    Play::Run("StartRoutine(function() isOpen = bundles.Open 'actors_mount' and true end)");
    ASSERT_TRUE(play.Until([&] { return Downloads("actors_mount") == 2; }));
    EXPECT_FALSE(fs::exists(last));
    Change("actors_mount", "actors_clothes");
    EXPECT_EQ(Wait("Wait(function() return isOpen ~= nil end) return isOpen"), "true");
    EXPECT_TRUE(fs::exists(FileOf("actors_mount")));

    SetList(Replace(List(), Format("size = {0} ", fs::file_size(server / "materials")), "size = 1000 "));
    Wait("bundles.Refresh()");
    EXPECT_FALSE(Opens("materials")) << "it has more bytes than the list says";
}

TEST_F(Bundles, WhatTheServerHasChangedCountsOnceAllOfItIsThere) {
    const auto isOld = [&] { return Opens("actors_mount") && AssetBundle::FindOpen("actors_mount"); };
    ASSERT_TRUE(isOld());
    const fs::path last[] = {FileOf("actors_mount"), FileOf("effects")}, others = cache / "LuaAssetBundle" / last[0].filename();
    FileWriter::Write(others, "of somebody else");

    const auto expectOld = [&](const char* why) {
        SCOPED_TRACE(why);
        play.End();
        Start();
        EXPECT_TRUE(isOld());
    };
    FileWriter::Write(server / "newer", "in a format of newer clients");
    Change("actors_mount", "newer");
    expectOld("the new one doesn't open");
    Change("actors_mount", "warmup");
    Change("effects", "misc/projector_prefab");
    play.contentServer->Fail("effects", 404, 1000);
    expectOld("what the new one needs is missing");
    expectOld("it still is");
    play.contentServer = nullptr;
    expectOld("there is no line");

    play.End();
    play.contentServer = std::make_unique<ContentServer>(server.path);
    Start();
    EXPECT_FALSE(isOld());
    EXPECT_TRUE(AssetBundle::FindOpen("warmup"));
    Wait("bundles.Refresh()");
    for (const fs::path& file : last) EXPECT_FALSE(fs::exists(file));
    EXPECT_TRUE(fs::exists(others));
}

TEST_F(Bundles, WhatIsOnItsWayWhenTheListChangesStillComes) {
    play.contentServer->Throttle(20'000);
    Play::Run("StartRoutine(function() isOpen = bundles.Open 'actors_mount' and true end)");
    ASSERT_TRUE(play.Until([&] { return fs::exists(FileOf("actors_mount") += ".new.1.part"); }));
    Change("actors_mount", "actors_clothes");
    Play::Run("StartRoutine(bundles.Refresh)");
    ASSERT_TRUE(play.Until([&] { return Files::Read(cache / "AssetBundle.lua") == List(); }));
    play.contentServer->Throttle(0);
    EXPECT_EQ(Wait("Wait(function() return isOpen ~= nil end) return isOpen"), "true");
    EXPECT_TRUE(AssetBundle::FindOpen("actors_mount"));
    EXPECT_EQ(Play::Errors(), std::vector<std::string>());
}

TEST_F(Bundles, AServerThatHangsHoldsNobodyUpWhoHasAll) {
    const std::vector<std::string> names = {"actors_mount", "actors_clothes", "notices"};
    for (const std::string& name : names) ASSERT_TRUE(Opens(name));
    const auto expectSoon = [&] {
        const float start = Time::GetUnscaledTime();
        Start();
        Time::timeScale = 0; // a paused game waits no longer
        for (const std::string& name : names) EXPECT_TRUE(Opens(name));
        EXPECT_LT(Time::GetUnscaledTime() - start, 12) << "5 s for the list, 5 for newer files";
        play.End();
    };
    for (const std::string silent : {"init-query.php", "AssetBundle.lua"}) {
        SCOPED_TRACE(silent);
        play.End();
        play.contentServer->Hang(silent);
        expectSoon();
    }
    for (const std::string& name : names) {
        Change(name, "materials");
        play.contentServer->Hang(name);
    }
    expectSoon();
}

TEST_F(Bundles, AForgedListDoesNotOpenThousandsOfLines) {
    ASSERT_TRUE(Opens("effects"));
    const std::string effects = "[\"effects\"] = { hash = \"" + HashOf("effects") + "\", deps = {";
    std::string needs, entries;
    for (int i = 0; i < 100; ++i) {
        needs += Format("{0} \"junk{1}\"", i ? "," : "", i);
        entries += Format("    [\"junk{0}\"] = {{ hash = \"{1}\", deps = {{ }}, size = 1000 }},\n", i, HashOf("props"));
    }
    SetList(Replace(Replace(List(), effects, effects + needs), "bundleInfos = {\n", "bundleInfos = {\n" + entries));
    play.End();
    Start();
    const size_t before = play.contentServer->Requests().size();
    play.contentServer->Hang("", 1000);
    EXPECT_TRUE(Opens("effects"));
    EXPECT_TRUE(play.Until([&] { return play.contentServer->Requests().size() > before; }));
    EXPECT_LE(play.contentServer->Requests().size(), before + 8) << "a device has few handles";
}

TEST_F(Bundles, ADamagedFileIsNotFetchedOverAndOver) {
    play.contentServer->Damage("actors_mount", 7);
    Wait("bundles.Open 'actors_mount'  bundles.Open 'actors_mount'");
    Change("actors_mount", "actors_clothes");
    EXPECT_TRUE(Opens("actors_mount")) << "of a newer version one knows nothing bad";

    Play::Run("for camera in Each(Engine.Object.FindObjectsOfType(typeof(Engine.Camera))) do camera.enabled = false end");
    Time::captureFramerate = 1;
    play.contentServer->Damage("materials", 13);
    const float start = Time::GetUnscaledTime();
    Wait("while not bundles.Open 'materials' do Wait(5) end");
    EXPECT_EQ(Downloads("materials"), 14);
    EXPECT_GT(Time::GetUnscaledTime() - start, 1400);
    EXPECT_LT(Time::GetUnscaledTime() - start, 3000) << "no pause is longer than 5 minutes";
}

TEST_F(Bundles, FoldersThatAForgedListHasBroughtDoNotStayInTheWay) {
    for (const fs::path& file : {cache / "AssetBundle.lua", FileOf("actors_mount")}) {
        fs::remove(file);
        FileWriter::Write(file / "x", "");
        FileWriter::Write(fs::path(file) += ".new/x", "");
    }
    Wait("bundles.Refresh()");
    EXPECT_EQ(Files::Read(cache / "AssetBundle.lua"), List());
    EXPECT_TRUE(Opens("actors_mount"));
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
