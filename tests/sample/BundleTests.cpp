/*
 * Plays the sample against a content server and checks which version of a bundle its scripts open,
 * keep, fetch again or delete when lists and files change, break or come late. The tests edit a
 * copy of the server's folder, and the game learns of it through bundles.Refresh or at the next
 * start, while the cache on disk outlives restarts. Scripts run as routines, and Wait plays frames
 * until one has logged its result. bundles.Prove marks what is there as good, and an unproven
 * version that ends the game too often gives way to the proven one.
 */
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

#include <chrono>
#include <regex>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Scripts open bundles from a content server whose files change.
struct Bundles : testing::Test {
    // Declared before play, so it is destroyed after it: the content server in play reads from
    // this folder until the end.
    const TemporaryFolder server;
    Play play;
    const fs::path cache = fs::path(Application::GetPersistentDataPath()) / "BundleCache";
    // Numbers the questions, as the log still holds the answers to earlier ones.
    int asked = 0;

    Bundles() {
        // The game is ended first, so that it starts with the new server and never sees the old
        // one change under it.
        play.End();
        fs::copy(Play::out / "server", server.path, fs::copy_options::recursive);
        play.contentServer = std::make_unique<ContentServer>(server.path);
        Start();
    }

    void Start() {
        play.Start();
        play.Frames(1);
        // Each frame counts as a quarter of a second, so long waits pass in few frames.
        Time::captureFramerate = 4; // little happens, but scripts are patient
        // bundles becomes a global, because scripts that are run later can't see the locals of
        // this one. Enter does nothing, which keeps the game out of the world until a test wants
        // it.
        Play::Run(R"(
            require("game.field").Enter = function() end
            bundles = require "game.bundles")");
        Wait("bundles.Refresh()");
    }

    // Plays until the script's work is done, and gives what it returns.
    std::string Wait(const std::string& work) {
        const std::string mark = Format("[test]{0} ", ++asked);
        // The second pair of parentheses around the call makes it exactly one value. Work that
        // returns nothing then logs "nil", where tostring without an argument would raise an
        // error.
        Play::Run(Format("StartRoutine(function() print_log('{0}' .. tostring(((function() {1} end)()))) end)", mark, work));
        EXPECT_TRUE(play.Until([&] { return !Play::Log(mark).empty(); }));
        // If nothing came in time, at(0) throws and ends the test instead of reading past the end.
        return Play::Log(mark).at(0).substr(mark.size());
    }
    // "and true" turns the opened bundle into a plain true. Whatever else comes back, false or
    // nil, counts as not opened.
    bool Opens(const std::string& name) { return Wait(Format("return bundles.Open '{0}' and true", name)) == "true"; }

    std::string List() const { return Files::Read(server / "AssetBundle.lua"); }
    void SetList(const std::string& list) { FileWriter::Write(server / "AssetBundle.lua", list); }
    // The name must be in the list. The text after it is cut at 32 characters, the length of an
    // MD5 in hex.
    std::string HashOf(const std::string& name) const {
        const std::string list = List(), start = "[\"" + name + "\"] = { hash = \"";
        return list.substr(list.find(start) + start.size(), 32);
    }
    // The hash is that of the server's list at this moment, so a test that needs the path of the
    // old version must take it before Change.
    fs::path FileOf(const std::string& name) const { return cache / (name + "-" + HashOf(name)); } // as the list has it
    // By what he has when he does so for the first time, he can play from then on.
    static void EnterWorld() { Play::Run("StartRoutine(bundles.Prove)"); }
    static void DrawNothing() { // for many frames
        Play::Run("for camera in Each(Engine.Object.FindObjectsOfType(typeof(Engine.Camera))) do camera.enabled = false end");
    }
    void Restart() {
        play.End();
        Start();
    }
    void Crash() { // the device looks as it did at that moment
        // Read before End, which may tidy this file up, and written back after it, so that the
        // next start finds the faults of a game that did not end properly.
        const std::string faults = Files::Read(cache / "AssetBundle.faults.txt");
        play.End();
        FileWriter::Write(cache / "AssetBundle.faults.txt", faults);
        Start();
    }
    // A newer version, which has the content of another file.
    void Change(const std::string& name, const std::string& other) {
        // The first group ends before the hash and the second reaches from behind it to the size,
        // so the needs in between stay. A dot matches no line break, which keeps the match within
        // one entry.
        const std::regex entry("(\"" + name + "\"\\] = \\{ hash = \")\\w+(.* size = )\\d+");
        const std::string hash = Hex(Digest::Md5OfFile(server / other)), size = std::to_string(fs::file_size(server / other));
        // $01 and not $1, because a digit follows: with a hash that begins with 5, $15 would be
        // read as group 15.
        SetList(std::regex_replace(List(), entry, "$01" + hash + "$02" + size));
        fs::copy(server / other, server / name, fs::copy_options::overwrite_existing);
    }
    // The needed name goes in front of those that are there: "deps = { }" becomes "deps = {
    // "props" }".
    void Need(const std::string& name, const std::string& needed) {
        const std::string start = Format("\"{0}\"] = {{ hash = \"{1}\", deps = {{", name, HashOf(name));
        SetList(Replace(List(), start, Format("{0} \"{1}\"", start, needed)));
    }
    void Add(const std::string& entries) { SetList(Replace(List(), "bundleInfos = {\n", "bundleInfos = {\n" + entries)); }
    // needs is put between the braces as it is, so the caller writes the quotes and the space
    // before them.
    static std::string Entry(const std::string& name, const std::string& hash, const std::string& needs = "") {
        return Format("    [\"{0}\"] = {{ hash = \"{1}\", deps = {{{2} }}, size = 1000 }},\n", name, hash, needs);
    }
    // How often the file was asked for, whatever its version.
    auto Downloads(const std::string& name) const {
        // The question mark ends the name, so that models does not count requests for models_wood.
        return std::ranges::count_if(play.contentServer->Requests(),
                                     [&](const std::string& request) { return request.starts_with("/" + name + "?"); });
    }
};

TEST_F(Bundles, ADamagedListDoesNotCountAndIsNotRun) {
    const std::string good = List(), hash = HashOf("notices"), size = Format("size = {0} ", fs::file_size(server / "notices"));
    // Lies outside the cache. A hash that climbs out of its folder must neither be taken nor touch
    // this file.
    const fs::path precious = cache.parent_path() / "precious.txt";
    FileWriter::Write(precious, "mine");
    // Each pair replaces one piece of the good list. The first three would hang the game or set
    // ran if the list were run as a script; the others have bad hashes, names that are no plain
    // path or collide with the cache's own files, or lack a part.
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
             {"[\"notices\"]", "[\"AssetBundle.lua/notices\"]"},
             {"[\"notices\"]", "[\"notices-" + hash + "/x\"]"},
             {"hash = \"" + hash + "\", ", ""},
             {size, ""},
             {"deps = { }", "deps = { \"nothing\" }"},
             {"} }\n", ""},
         }) {
        SCOPED_TRACE(now);
        SetList(Replace(good, old, now));
        // Makes sure that something was replaced, otherwise the round would pass without testing
        // anything.
        EXPECT_NE(List(), good);
        Wait("bundles.Refresh()");
        EXPECT_EQ(Files::Read(cache / "AssetBundle.lua"), good);
    }
    EXPECT_TRUE(Opens("notices"));
    EXPECT_EQ(Files::Read(precious), "mine");
    EXPECT_EQ(Wait("return ran"), "nil");
}

TEST_F(Bundles, AListThatIsDamagedOnTheWayComesAgain) {
    // The name is new in both list and folder, so news can open only with the new list.
    SetList(Replace(List(), "\"notices\"", "\"news\""));
    fs::rename(server / "notices", server / "news");
    // Two damaged answers and then a good one: the single Refresh below has to ask again by
    // itself.
    play.contentServer->Damage("AssetBundle.lua", 2);
    Wait("bundles.Refresh()");
    EXPECT_TRUE(Opens("news"));
}

TEST_F(Bundles, WhoWaitsNeedsNoPatienceWithOthers) {
    play.contentServer->Hang("actors_clothes", 4);
    // In a routine of its own, so that the test goes on while this one hangs.
    Play::Run("StartRoutine(function() bundles.Open 'actors_clothes' hasCome = true end)");
    // Three kinds of trouble at once: refusals, a line cut after 1000 bytes and damaged content.
    play.contentServer->Fail("materials", 503, 3);
    play.contentServer->Cut("effects", 1000);
    play.contentServer->Damage("models");
    EXPECT_TRUE(Opens("models_wood"));
    EXPECT_EQ(Wait("return hasCome"), "nil");

    // So many refusals that no try can succeed. The time that passes shows that the tries are
    // spread out.
    play.contentServer->Fail("actors_mount", 404, 100);
    const float start = Time::GetTime();
    EXPECT_FALSE(Opens("actors_mount"));
    EXPECT_GT(Time::GetTime() - start, 5) << "it gives the server time";
    EXPECT_FALSE(Opens("nothing"));
}

TEST_F(Bundles, BundlesThatNeedEachOtherOpenAndCloseTogether) {
    // A ring: if each waited until the other is open, neither would ever come.
    Need("actors_mount", "actors_clothes");
    Need("actors_clothes", "actors_mount");
    Wait("bundles.Refresh()");
    EXPECT_TRUE(Opens("actors_mount"));
    EXPECT_TRUE(AssetBundle::FindOpen("actors_clothes"));
    Play::Run("bundles.Close('actors_mount', bundles)"); // who does not say who he is
    // Both must go, though each is still needed by the other. Counting needs alone would keep the
    // ring open.
    EXPECT_FALSE(AssetBundle::FindOpen("actors_mount") || AssetBundle::FindOpen("actors_clothes"));
}

TEST_F(Bundles, AFileCountsOnlyAsWhatTheListSays) {
    const fs::path last = FileOf("actors_mount");
    // The file now differs from the hash in the list, as when a server is halfway through an
    // update.
    fs::copy(server / "actors_clothes", server / "actors_mount", fs::copy_options::overwrite_existing); // its list comes later
    Play::Run("StartRoutine(function() isOpen = bundles.Open 'actors_mount' and true end)");
    // The second request shows that the first content was refused, and the missing file that it
    // was not kept.
    ASSERT_TRUE(play.Until([&] { return Downloads("actors_mount") == 2; }));
    EXPECT_FALSE(fs::exists(last));
    Change("actors_mount", "actors_clothes");
    // The same call is still waiting. It has to end well with the new list, and nobody calls it
    // again.
    EXPECT_EQ(Wait("Wait(function() return isOpen ~= nil end) return isOpen"), "true");
    EXPECT_TRUE(fs::exists(FileOf("actors_mount")));

    SetList(Replace(List(), Format("size = {0} ", fs::file_size(server / "materials")), "size = 1000 "));
    Wait("bundles.Refresh()");
    EXPECT_FALSE(Opens("materials")) << "it has more bytes than the list says";
}

TEST_F(Bundles, WhatTheServerHasChangedCountsOnceAllOfItIsThere) {
    // Opens alone doesn't tell the versions apart. A changed file holds another bundle, which
    // FindOpen knows by that bundle's own name, so actors_mount is found only if the old content
    // is open.
    const auto isOld = [&] { return Opens("actors_mount") && AssetBundle::FindOpen("actors_mount"); };
    ASSERT_TRUE(isOld());
    EnterWorld();
    // Both paths are taken before the changes. others has the same file name in a folder that is
    // not the cache's to clear.
    const fs::path last[] = {FileOf("actors_mount"), FileOf("effects")}, others = cache / "LuaAssetBundle" / last[0].filename();
    FileWriter::Write(others, "of somebody else");

    const auto expectOld = [&](const char* why) {
        SCOPED_TRACE(why);
        Restart();
        EXPECT_TRUE(isOld());
    };
    FileWriter::Write(server / "newer", "in a format of newer clients");
    // Hash and size are right, so the download succeeds and only opening it fails.
    Change("actors_mount", "newer");
    expectOld("the new one doesn't open");
    Change("actors_mount", "warmup");
    // actors_mount itself can be fetched now, but effects, which it needs, can't. One new file
    // must not be mixed with an old one.
    Change("effects", "misc/projector_prefab");
    play.contentServer->Fail("effects", 404, 1000);
    expectOld("what the new one needs is missing");
    expectOld("it still is");
    play.contentServer = nullptr;
    expectOld("there is no line");

    play.End();
    // The new server has the same changed files but none of the faults set before.
    play.contentServer = std::make_unique<ContentServer>(server.path);
    Start();
    EXPECT_FALSE(isOld());
    EXPECT_TRUE(AssetBundle::FindOpen("warmup"));
    // Until the new version is proven the old files are needed to fall back on. After that they
    // go.
    Wait("bundles.Prove()");
    for (const fs::path& file : last) EXPECT_FALSE(fs::exists(file));
    EXPECT_TRUE(fs::exists(others));
}

TEST_F(Bundles, WhatIsOnItsWayWhenTheListChangesStillComes) {
    play.contentServer->Throttle(20'000);
    Play::Run("StartRoutine(function() isOpen = bundles.Open 'actors_mount' and true end)");
    // The partial file shows that the download has begun and is not yet done, which is when the
    // list has to change.
    ASSERT_TRUE(play.Until([&] { return fs::exists(FileOf("actors_mount") += ".new.1.part"); }));
    Change("actors_mount", "actors_clothes");
    Play::Run("StartRoutine(bundles.Refresh)");
    // Still throttled, so the list arrives before the bundle does.
    ASSERT_TRUE(play.Until([&] { return Files::Read(cache / "AssetBundle.lua") == List(); }));
    play.contentServer->Throttle(0);
    EXPECT_EQ(Wait("Wait(function() return isOpen ~= nil end) return isOpen"), "true");
    EXPECT_TRUE(AssetBundle::FindOpen("actors_mount"));
    EXPECT_EQ(Play::Errors(), std::vector<std::string>());
}

TEST_F(Bundles, AServerThatHangsHoldsNobodyUpWhoHasAll) {
    const std::vector<std::string> names = {"actors_mount", "actors_clothes", "notices"};
    for (const std::string& name : names) ASSERT_TRUE(Opens(name));
    EnterWorld();
    const auto expectSoon = [&](float seconds = 12) { // 5 for the list, 5 for newer files
        const float start = Time::GetUnscaledTime();
        Start();
        // Game time stands still, so limits on waiting must go by unscaled time.
        Time::timeScale = 0; // a paused game waits no longer
        for (const std::string& name : names) EXPECT_TRUE(Opens(name));
        // One limit for the start and all three names together, so waiting for each in turn would
        // exceed it.
        EXPECT_LT(Time::GetUnscaledTime() - start, seconds);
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
    FileWriter::Write(cache / "AssetBundle.faults.txt", "-3"); // it may be worth while to wait for another version, but only once
    expectSoon(320);
}

TEST_F(Bundles, AForgedListDoesNotOpenThousandsOfLines) {
    ASSERT_TRUE(Opens("effects"));
    EnterWorld();
    for (int i = 0; i < 100; ++i) {
        Add(Entry(Format("junk{0}", i), HashOf("props")));
        Need("effects", Format("junk{0}", i));
    }
    Restart();
    // Counted after the restart, so that what the start itself asks for is left out.
    const size_t before = play.contentServer->Requests().size();
    play.contentServer->Hang("", 1000);
    EXPECT_TRUE(Opens("effects"));
    // Waits until the new files are asked for, else the limit below would hold simply because
    // nothing had begun.
    EXPECT_TRUE(play.Until([&] { return play.contentServer->Requests().size() > before; }));
    EXPECT_LE(play.contentServer->Requests().size(), before + 8) << "a device has few handles";
}

TEST_F(Bundles, AVersionThatEndsTheGameGivesWayToTheLastOne) {
    const auto opens = [&](const std::string& content) { return Opens("actors_mount") && AssetBundle::FindOpen(content); };
    ASSERT_TRUE(opens("actors_mount"));
    EnterWorld();
    Change("actors_mount", "warmup");
    Restart();
    // Three starts with the new version, none of them proven. After the third crash the last
    // proven one must open again.
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(opens("warmup")) << i;
        Crash(); // before anybody plays
    }
    EXPECT_TRUE(opens("actors_mount"));
    Wait("bundles.Prove()");
    // The server still offers the faulty version, and a proper restart must not bring it back.
    Restart();
    EXPECT_TRUE(opens("actors_mount")) << "that one works";

    // The fault counts against one version, so another one gets its own chance.
    Change("actors_mount", "notices");
    Restart();
    EXPECT_TRUE(opens("notices")) << "it may mend the fault";
}

// The old version has a fault, and the new one comes slowly.
TEST_F(Bundles, WhatHasComeOfANewVersionStaysUntilAllIsThere) {
    ASSERT_TRUE(Opens("actors_mount"));
    EnterWorld();
    Change("effects", "misc/projector_prefab");
    Change("actors_mount", "notices");
    const auto before = Downloads("effects");
    // effects can come but actors_mount can't, so the new version stays incomplete through all
    // three starts.
    play.contentServer->Hang("actors_mount", 100);
    for (int i = 0; i < 3; ++i) {
        Crash();
        EXPECT_TRUE(Opens("actors_mount") && AssetBundle::FindOpen("actors_mount")) << i;
        EnterWorld();
    }
    // Fetched at the first start and kept for the others, although no game has used it yet.
    EXPECT_EQ(Downloads("effects"), before + 1);
    play.contentServer = std::make_unique<ContentServer>(server.path);
    play.contentServer->Throttle(50'000);
    Crash();
    EXPECT_TRUE(Opens("actors_mount") && AssetBundle::FindOpen("notices")) << "now he waits longer";
    // The new server counts from zero: effects is taken from the cache even now.
    EXPECT_EQ(Downloads("effects"), 0);
}

TEST_F(Bundles, ALineThatBringsNothingIsGivenUpForAnotherOne) {
    DrawNothing();
    play.contentServer->Hang("materials");
    // A real clock, because game time runs by frames here and says nothing of how long the line
    // was silent.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_TRUE(Opens("materials"));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(40)) << "without that it takes a minute";
}

TEST_F(Bundles, WhatNoListNamesIsDeleted) {
    EnterWorld();
    const auto season = [&](const std::string& name) {
        fs::create_directories(server / name);
        fs::copy(server / "props", server / name / "music");
        Add(Entry(name + "/music", HashOf("props")));
        Restart();
        EXPECT_TRUE(Opens(name + "/music"));
        return FileOf(name + "/music");
    };
    const std::string first = List();
    // The stray file has the same file name in a folder that no list knows.
    const fs::path spring = season("spring"), stray = cache / "winter" / spring.filename();
    FileWriter::Write(stray, "");
    Restart();
    EXPECT_TRUE(fs::exists(stray)) << "an unchanged list costs no work";
    // Takes spring out of the list again. season then adds summer and restarts, so the list has
    // changed and clearing is due.
    SetList(first);
    const fs::path summer = season("summer");
    // Clearing may take some frames after the start.
    play.Frames(20);
    EXPECT_FALSE(fs::exists(spring) || fs::exists(stray));
    EXPECT_TRUE(fs::exists(summer));
}

TEST_F(Bundles, AnEarlierClientsListStillCounts) {
    ASSERT_TRUE(Opens("actors_mount") && Opens("notices"));
    // A comment line that tells which files belonged to the bundle. The hashes are taken before
    // Change, so they name the old files, which are still in the cache.
    const std::string older =
        Format("-- {{\"actors_mount\":[\"actors_mount-{0}\",\"effects-{1}\"]}}\n", HashOf("actors_mount"), HashOf("effects"));
    Change("actors_mount", "warmup");
    play.End();
    for (const std::string last : {"", older.c_str()}) {
        SCOPED_TRACE(last);
        // Such a client had neither of these files, so the line at the end of its list is all
        // there is to go by.
        for (const char* file : {"AssetBundle.faults.txt", "AssetBundle.proven.lua"}) fs::remove(cache / file);
        FileWriter::Write(cache / "AssetBundle.lua", List() + last);
        // Without a server only the cache can answer.
        play.contentServer = nullptr;
        Start();
        EXPECT_TRUE(Opens("notices"));
        EXPECT_EQ(Opens("actors_mount"), !last.empty()) << "its new file has never come";
        play.End();
    }
    play.contentServer = std::make_unique<ContentServer>(server.path);
    Start();
    EXPECT_TRUE(Opens("actors_mount") && AssetBundle::FindOpen("warmup"));
}

// What keeps a device busy, or takes all its memory or its handles.
TEST_F(Bundles, AForgedListKeepsNobodyOut) {
    ASSERT_TRUE(Opens("effects"));
    EnterWorld();
    const std::string good = List();
    // x0 needs x1, x1 needs x2 and so on, and the final entry needs last. With "x0" as last the
    // chain closes to a ring.
    const auto chain = [](int count, const std::string& last) {
        std::string entries;
        for (int i = 0; i < count; ++i)
            entries += Entry(Format("x{0}", i), std::string(32, '0'), Format(" \"{0}\"", i + 1 < count ? Format("x{0}", i + 1) : last));
        return entries;
    };
    // 12,000 entries are taken, though a walk that calls itself for each need would go that deep.
    // 110,000 are too many, and the list is refused.
    for (const auto& [count, last, isTaken] : {std::tuple{12'000, "props", true}, {12'000, "x0", true}, {110'000, "props", false}}) {
        SCOPED_TRACE(Format("{0} to {1}", count, last));
        SetList(good);
        Add(chain(count, last));
        Need("effects", "x0");
        Restart();
        // The files of the chain can't come, so this opens what was proven before.
        EXPECT_TRUE(Opens("effects"));
        // A list that is taken may reach the cache later, so it is waited for. One that is refused
        // has to be absent.
        EXPECT_TRUE(!isTaken || play.Until([&] { return Files::Read(cache / "AssetBundle.lua") == List(); }));
        EXPECT_EQ(Files::Read(cache / "AssetBundle.lua") == List(), isTaken);
    }
}

TEST_F(Bundles, ADamagedFileIsNotFetchedOverAndOver) {
    play.contentServer->Damage("actors_mount", 7);
    Wait("bundles.Open 'actors_mount'  bundles.Open 'actors_mount'");
    Change("actors_mount", "actors_clothes");
    EXPECT_TRUE(Opens("actors_mount")) << "of a newer version one knows nothing bad";

    DrawNothing();
    // A second for each frame, as the pauses below add up to more than twenty minutes.
    Time::captureFramerate = 1;
    play.contentServer->Damage("materials", 13);
    const float start = Time::GetUnscaledTime();
    Wait("while not bundles.Open 'materials' do Wait(5) end");
    // 13 damaged answers and the good one. The script asks every 5 seconds, but most of its calls
    // must not reach the server.
    EXPECT_EQ(Downloads("materials"), 14);
    // With nothing but those 5 seconds between them, 13 fetches would take little more than a
    // minute, so the pauses must grow.
    EXPECT_GT(Time::GetUnscaledTime() - start, 1400);
    EXPECT_LT(Time::GetUnscaledTime() - start, 3000) << "no pause is longer than 5 minutes";
}

TEST_F(Bundles, FoldersThatAForgedListHasBroughtDoNotStayInTheWay) {
    for (const fs::path& file : {cache / "AssetBundle.lua", FileOf("actors_mount")}) {
        fs::remove(file);
        // Puts a folder with a file in it where the cache wants a file. A file can't be renamed
        // onto it, so it has to be cleared away first.
        FileWriter::Write(file / "x", "");
        // The same for the name under which a new file arrives.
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
    // No frame is run in between, so both must be gone when the call returns.
    EXPECT_FALSE(fs::exists(unpacked) || fs::exists(cache / "fetched"));
}

TEST_F(Bundles, ABundleStaysWhileSomebodyNeedsIt) {
    const std::string figure = "actors/role/231000_prefab";
    Need(figure, "props");
    Wait("bundles.Refresh()");
    const auto open = [&] {
        std::string names;
        for (const std::string name : {"props", "effects", figure.c_str()})
            if (AssetBundle::FindOpen(name)) names += name + " ";
        return names;
    };
    // far opens the figure twice, but users are not counted twice: its one Close below is enough.
    Wait(Format("for _, user in ipairs {{'far', 'near', 'far'}} do bundles.Open('{0}', user) end", figure));
    Wait("bundles.Open('props', 'far') bundles.Open 'effects'");
    EXPECT_EQ(open(), "props effects " + figure + " ");
    Play::Run(Format("bundles.Close('{0}', 'far') bundles.Close('props', 'far')", figure));
    // near still has the figure, and the figure needs props, so props stays although far has given
    // it up.
    EXPECT_EQ(open(), "props effects " + figure + " ");
    Play::Run(Format("bundles.Close('{0}', 'near')", figure));
    // With its last user the figure goes, and props with it, as nobody else needs it.
    EXPECT_EQ(open(), "effects ") << "who has opened it never closes it";
}

} // namespace
