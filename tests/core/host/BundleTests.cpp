/*
 * Builds packages and downloads of scripts in a test folder, starts the client with them and
 * checks which version runs. Start-up scripts leave notes, and the tests compare these with what
 * they expect, along with errors and log lines. BundleTest puts a download straight in its place
 * and then spoils it, ages it or takes parts away; it also covers enciphered packages and the
 * repair button. VersionTest keeps a fetched version aside until scripts take and choose it, and
 * follows that choice over several starts. Downloads are laid down after a first start of the
 * package, so that its version is known.
 */
#include "core/host/GameTest.h"

#include "core/host/scripts/LuaBundleLoader.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/object/text/Text.h"
#include "engine/scene/Transform.h"
#include "support/FullDisk.h"
#include "ui/start/FixButtonComponent.h"

#include <regex>

using namespace Engine;
using Client::GameRoot;

namespace {

// Its start-up script tells which version of it runs.
struct BundleTest : GameTest {
    BundleTest() { WriteVersion("packaged"); }
    void WriteVersion(const std::string& name) {
        // Notes returns what follows the "> " mark. The two empty functions are there for the game
        // to call in each frame.
        WriteScript("lib/startup.lua", "print_log('> " + name + "')  function GameUpdate() end  function GameLateUpdate() end");
    }
    // The packaged scripts, over them a newer download.
    void StartWithDownload(const std::function<void()>& change = [] {}) {
        Start(); // so that the version is known
        Frames(1);
        End();
        EXPECT_EQ(Notes(), "packaged");
        // Order matters: the newer scripts are built into the download, the change then spoils it,
        // and the packaged scripts return last, since Start takes its package from the scripts as
        // they are at that moment.
        WriteVersion("downloaded");
        Download();
        change();
        WriteVersion("packaged");
        Start();
        Frames(1);
    }
    std::filesystem::path List() const { return data / "BundleCache/LuaAssetBundle/LuaAssetBundle.lua"; }
    static void Damage(const std::filesystem::path& file) {
        std::string bytes = Files::Read(file);
        // Flipping one bit keeps the length, so the size alone cannot give the damage away. The
        // file must have at least one byte.
        bytes[bytes.size() / 2] ^= 1;
        FileWriter::Write(file, bytes);
    }
};

TEST_F(BundleTest, ASignedDownloadGoesBeforeThePackage) {
    StartWithDownload();
    // GameVersion did not choose this list, it simply lay in its place, so IsChosen answers false.
    Run("print_log('> ' .. tostring(GameVersion.IsChosen()))");
    EXPECT_EQ(Notes(), "downloaded false") << "players still get newer ones";
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

TEST_F(BundleTest, ADownloadedListThatDoesNotCountIsDeleted) {
    const auto unsign = [this] { FileWriter::Write(List(), Files::Read(List()).substr(0, Files::Read(List()).find("-- sig"))); };
    // What follows the signature is not covered by it, so the list has to be refused although its
    // signed part is unchanged.
    const auto add = [this] { FileWriter::Write(List(), Files::Read(List()) + "os.exit()"); };
    const auto empty = [this] { FileWriter::Write(List(), ""); };
    for (const std::function<void()>& change : {std::function<void()>([this] { Damage(List()); }), {unsign}, {add}, {empty}}) {
        StartWithDownload(change);
        EXPECT_EQ(Notes(), "packaged");
        EXPECT_EQ(Errors().size(), 1u);
        EXPECT_FALSE(std::filesystem::exists(List()));
        // The next round begins with a Start of its own, so this game has to end first.
        End();
    }
}

TEST_F(BundleTest, WithoutAKeyListsRunInAnEmptyEnvironment) {
    settings = {"scriptKey="};
    // The list is itself run as a script. A call to print at its head shows that not even basic
    // functions are within its reach: the call fails, and the package is played.
    StartWithDownload([this] { FileWriter::Write(List(), "print('x') " + Files::Read(List())); });
    EXPECT_EQ(Notes(), "packaged");
    const std::vector<std::string> errors = Errors();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_NE(errors[0].find("attempt to call global 'print' (a nil value)"), std::string::npos) << errors[0];
}

TEST_F(BundleTest, AnOlderDownloadDoesNotHideNewerScripts) {
    Start();
    End();
    Notes();
    WriteVersion("old");
    Download();
    // Scripts first seen after the download was built count as newer than it, so the package wins
    // and the old list is deleted.
    WriteVersion("new");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "new");
    EXPECT_FALSE(std::filesystem::exists(List()));
    End();

    // The other way round: going back to "new" brings no newer package, as that version is known
    // already, so the later download wins.
    WriteVersion("newest");
    Download();
    WriteVersion("new");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "newest");
}

TEST_F(BundleTest, DamagedDownloadsGiveWayToThePackage) {
    WriteScript("game/shop.lua", "return 'old'");
    // The start needs both bundles: the start-up script comes from lib, the shop from game.
    WriteStartUp("function GameUpdate() end  function GameLateUpdate() end  note('start', require 'game/shop')");
    Start(); // so that the version is known
    Frames(1);
    End();
    Notes();
    // Empties one bundle and expects the package's scripts to run and the empty file to be gone,
    // for which Downloaded gives an empty path. Returns the number of errors, which tells the two
    // cases below apart.
    const auto startWithDamaged = [this](const char* bundle) {
        FileWriter::Write(Downloaded(bundle), "");
        Start();
        Frames(1);
        EXPECT_EQ(Notes(), "start old") << bundle;
        EXPECT_EQ(Downloaded(bundle), "");
        const auto errors = Errors();
        End();
        return errors.size();
    };
    for (const char* bundle : {"luajit64/lib", "luajit64/game"}) {
        // Here the download holds the same scripts as the package, so the package's bundle can
        // replace the damaged one and the list stays.
        Download();
        EXPECT_EQ(startWithDamaged(bundle), 1u);
        EXPECT_TRUE(std::filesystem::exists(List())) << "the package has the same file";

        // Now both bundles of the download differ from the package's, lib through other.lua and
        // game through shop.lua. Whichever is damaged has no equal in the package, so the whole
        // list has to go.
        WriteScript("game/shop.lua", "return 'new'");
        WriteScript("lib/other.lua", "return 'new'");
        std::filesystem::remove_all(data / "BundleCache");
        Download();
        // Taken out again after the build, as the shop is set back, so that just the download has
        // the new scripts.
        std::filesystem::remove(folder / "assets/Game/Lua/lib/other.lua");
        WriteScript("game/shop.lua", "return 'old'");
        EXPECT_EQ(startWithDamaged(bundle), 2u);
        EXPECT_FALSE(std::filesystem::exists(List())) << "scripts of two versions are never mixed";
        std::filesystem::remove_all(data / "BundleCache");
    }
}

TEST_F(BundleTest, AListWithMissingBundlesCountsUntilItsScriptsFailForThat) {
    WriteScript("game/shop.lua", "return 'old'");
    Start(); // so that the version is known
    Frames(1);
    End();
    // Kept to restore the package's start.lua once the download has been built from a changed one.
    const std::string base = Files::Read(folder / "content/lua/start.lua");
    const auto startWithout = [&](const char* bundle, const std::string& startUp) {
        WriteScript("game/shop.lua", "return 'new'");
        // Makes start.lua differ from the package's as well, so that the package has no equal to
        // lend for it.
        Write("content/lua/start.lua", "IS_NEW = true\n" + base);
        WriteStartUp("function GameUpdate() end  function GameLateUpdate() end " + startUp);
        std::filesystem::remove_all(data / "BundleCache");
        Download();
        const std::filesystem::path missing = Downloaded(bundle);
        // The bytes are returned with the path, so that a test can put the bundle back while the
        // game runs.
        const std::string bytes = Files::Read(missing);
        std::filesystem::remove(missing);
        FileWriter::Write(missing / "x", ""); // a folder in its place
        // The package must be the old version again before Start, or it would have the very files
        // that the download lacks.
        WriteScript("game/shop.lua", "return 'old'");
        Write("content/lua/start.lua", base);
        WriteVersion("packaged");
        Notes();
        Start();
        Frames(1);
        return std::pair(missing, bytes);
    };
    // This start-up script does without game/shop, so the download runs. The first require fails
    // inside pcall and gives false; once the file is back, the same require gives "new", so the
    // failure was not remembered.
    const auto [place, shop] = startWithout("luajit64/game", "note 'downloaded'");
    Run("note(tostring(pcall(require, 'game/shop')))");
    FileWriter::Write(place, shop);
    Run("note(require 'game/shop')");
    EXPECT_EQ(Notes(), "downloaded false new") << "scripts may fetch what is missing";
    End();

    // Here the start-up script itself needs the missing bundle: it fails before its note, the list
    // is deleted, and the next start plays the package.
    startWithout("luajit64/game", "note(require 'game/shop')");
    EXPECT_EQ(Notes(), "");
    EXPECT_FALSE(std::filesystem::exists(List()));
    End();
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged");
    End();

    // Unlike above, the package is played in this same start, not in the one after it.
    startWithout("luajit64/base", "note 'downloaded'");
    EXPECT_EQ(Notes(), "packaged") << "without these no script runs";
}

TEST_F(BundleTest, BundlesAreCheckedWhenTheyOpen) {
    WriteScript("game/shop.lua", "return 'good'");
    StartWithDownload();
    const std::filesystem::path bundle = Downloaded("luajit64/game");
    WriteScript("game/shop.lua", "return 'evil'");
    // Another key and another output folder give a well-formed bundle whose signature does not fit
    // the key this client was built with.
    options.signingKey = folder / "another";
    options.out = folder / "evil";
    ASSERT_TRUE(Build()) << mistakes;
    const std::string evil = Files::Read(options.out / "server/LuaAssetBundle/luajit64/game");
    Notes();
    // The check must hold wherever a file lies. The third path begins like one inside out/package
    // but leads out of it.
    const std::string paths[] = {bundle, (folder / "out/package-data/game").string(), (folder / "out/package/../game").string()};
    for (const std::string& path : paths) {
        FileWriter::Write(path, evil);
        // The path goes into a Lua string in single quotes, so the test folder's name may contain
        // neither such a quote nor a backslash.
        Run("GameRoot.Instance:OverrideLuaBundle('game/shop', '" + path + "') print_log('> ' .. tostring(pcall(require, 'game/shop')))");
        EXPECT_EQ(Notes(), "false") << path;
        EXPECT_EQ(Log("[LuaBundleLoader]" + path + " is not signed").size(), 1u);
    }
    EXPECT_FALSE(std::filesystem::exists(bundle)) << "it can be fetched again";
}

TEST_F(BundleTest, ANewerListLeavesTheBundlesInUseSigned) {
    WriteScript("game/shop.lua", "return 'old'");
    StartWithDownload();
    WriteScript("game/shop.lua", "return 'new'");
    WriteScript("tool/map.lua", "return 'map'");
    // Replaces the list on disk while the game that has read the older one is still running.
    Download();
    // tool/map is in the newer list only, while game/shop has to come from the older bundle
    // already in use; "mapold" shows that both are accepted side by side.
    Run("GameRoot.Instance:OverrideLuaBundle('tool/map', '" + Downloaded("luajit64/tool").string() + R"(')
        print_log('> ' .. require 'tool/map' .. require 'game/shop'))");
    EXPECT_EQ(Notes(), "downloaded mapold");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// Versions of the game that the package's scripts have fetched.
struct VersionTest : BundleTest {
    // Tests also put other texts here to offer lists that should be refused. It is spliced into
    // Lua between [==[ and ]==], so it must not contain the closing mark.
    std::string newest; // its list of scripts

    // The content server's version, whose start-up script is this, has come.
    void Fetch(const std::string& startUp) {
        WriteStartUp("function GameUpdate() end  function GameLateUpdate() end " + startUp);
        Download();
        // The list is read and taken away again, while its bundles stay in the cache: the version
        // is there but not in force until Take and Choose.
        newest = Files::Read(List());
        std::filesystem::remove(List());
        for (const std::string name : {"AssetBundle", "AssetBundle.lua"}) {
            const std::string bytes = Files::Read(folder / "newer/server" / name);
            // Cached files are named by their name, a hyphen and the MD5 of their bytes in hex, so
            // the name has to be worked out from the content.
            FileWriter::Write(data / "AssetCache" / (name + "-" + Hex(Digest::Md5(bytes))), bytes);
        }
        WriteVersion("packaged");
    }
    // The package's scripts run first, even after a version was taken; that one begins with Choose
    // and a Restart. Notes still unread from before would make the comparison fail.
    void StartPackage() {
        End();
        Start();
        Frames(1);
        EXPECT_EQ(Notes(), "packaged");
    }
    // Sets the Lua global list, which the question may use. Just a lone "true" counts as yes:
    // false, nil or a further note give no.
    bool Ask(const std::string& question) {
        Run("list = [==[" + newest + "]==]  print_log('> ' .. tostring(" + question + "))");
        return Notes() == "true";
    }
    bool IsWanted() { return Ask("GameVersion.IsWanted(list)"); }
    void Take() { Run("GameVersion.Take([==[" + newest + "]==])"); }
    // Starts the client, and gives which versions it plays until one stays.
    std::string Play() {
        // Choose tells whether to restart into another version. Notes that end in "packaged" mean
        // that this version gave way, so the package is asked again; anything else has stayed. A
        // version that breaks at its start thus gives "bad packaged", and a refusal at the first
        // question gives "packaged".
        StartPackage();
        std::string played;
        while (Ask("GameVersion.Choose(true)")) {
            Run("GameRoot.Instance:Restart()");
            Frames(5);
            const std::string notes = Notes();
            played += (played.empty() ? "" : " ") + notes;
            if (!notes.ends_with("packaged")) return played;
        }
        return played.empty() ? "packaged" : played;
    }
};

TEST_F(VersionTest, ThreeStartsWithoutAWorldBringBackTheLastOneThatHadOne) {
    StartPackage(); // so that the version is known
    // This version enters a world as soon as it starts, so each of its starts counts as a success.
    Fetch("note 'good'  GameVersion.EnterWorld()");
    StartPackage();
    EXPECT_TRUE(IsWanted());
    Take();
    EXPECT_FALSE(IsWanted());
    // Four starts are one more than a version without a world would get in a row.
    for (int i = 0; i < 4; ++i) EXPECT_EQ(Play(), "good");
    EXPECT_TRUE(Ask("GameVersion.IsChosen() and GameVersion.GetPlayed() == list"));

    Fetch("note 'bad'");
    StartPackage();
    Take();
    // The bad one has three tries, then the good one has three starts; after that the bad one gets
    // a single try before each further three of the good one.
    for (const char* played : {"bad", "bad", "bad", "good", "good", "good", "bad", "good", "good", "good", "bad"})
        EXPECT_EQ(Play(), played);
    Fetch("note 'newest'");
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "newest") << "each begins with a clean slate";
}

TEST_F(VersionTest, StartsThatAreTooShortForTheNextOneMakeLaterOnesLonger) {
    const auto start = [&](const char* seconds, const std::string& wasLongEnough) { // "": the player ends the game while it waits
        StartPackage();
        Run("print_log('> ' .. GameVersion.BeginToWait())");
        EXPECT_EQ(Notes(), seconds);
        // Choose is told whether the wait was long enough. With an empty string it is not called
        // at all, and the next start finds a wait that was begun but not finished.
        if (!wasLongEnough.empty()) Run("if GameVersion.Choose(" + wasLongEnough + ") then GameRoot.Instance:Restart() end");
        Frames(5);
        Notes();
    };
    StartPackage();
    Fetch("note 'one'  GameVersion.EnterWorld()");
    StartPackage();
    Take();
    start("inf", "true");
    // Each wait that was too short doubles the next, from 20 up to 160, and then it begins at 20
    // again. The calls below show that a wait that sufficed, or that the player broke off, also
    // leads back to 20.
    for (const char* seconds : {"20", "40", "80", "160", "20"}) start(seconds, "false");
    start("40", "");
    start("20", "false");
    start("40", "true");
    start("20", "false");
    StartPackage();
    // No Restart follows, so the chosen version never reaches a world. That lifts the limit for
    // the next wait, and for that one alone.
    Run("GameVersion.BeginToWait()  GameVersion.Choose(true)"); // and no world comes
    start("inf", "");
    start("20", "false");
    // This version breaks while it starts, so the restart inside start ends in the package again,
    // within the same run of the client. There BeginToWait gives 0.
    Fetch("note 'two'  error 'broken'");
    StartPackage();
    Take();
    start("20", "true");
    EXPECT_TRUE(Ask("GameVersion.BeginToWait() == 0")) << "he has waited before";
}

TEST_F(VersionTest, AListThatScriptsHaveMisplacedIsNotPlayed) {
    StartPackage();
    Fetch("note 'misplaced'");
    // Puts the list where it runs at once, past Take and Choose.
    FileWriter::Write(List(), newest);
    End();
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "misplaced") << "as in games that have no versions";
    Take();
    // The check is inside StartPackage: after Take the package has to run, no longer the list that
    // lay in its place.
    StartPackage();
}

TEST_F(VersionTest, IfTheGoodOneFailsTooThePackagesOwnIsPlayedOnce) {
    StartPackage();
    Fetch("note 'once good'");
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "once good");
    // Called from here and not by the version's script, so this start has a world but later ones
    // do not. That makes it a good version that fails afterwards.
    Run("GameVersion.EnterWorld()");
    Fetch("note 'bad'");
    StartPackage();
    Take();
    const auto play = [&](int starts) {
        std::string played;
        while (starts-- > 0) played += Play() + ", ";
        return played;
    };
    EXPECT_EQ(play(6), "bad, bad, bad, once good, once good, once good, ");
    StartPackage();
    {
        // Writing fails until the end of the block, so the choice made here cannot be recorded.
        const FullDisk full;
        EXPECT_TRUE(Ask("GameVersion.Choose(true)")) << "else it would be the package's turn again and again, as nobody can note it";
    }
    // The choice on the full disk left no trace, so the package's turn is still to come. It lasts
    // one start, then the other two are tried again.
    EXPECT_EQ(play(3), "packaged, bad, once good, ");
}

TEST_F(VersionTest, ScriptsThatDoNotStartGiveWayAtOnce) {
    StartPackage();
    Fetch("note 'bad'  error 'broken'");
    StartPackage();
    Take();
    // Both notes come from one start: the script leaves its note and breaks, the package takes
    // over, and its next question to Choose is answered with no.
    EXPECT_EQ(Play(), "bad packaged");
    EXPECT_FALSE(Ask("GameVersion.GiveWay(true)")) << "if the package lacks something, too, it had better wait for it";
    EXPECT_EQ(Play(), "bad packaged");
    EXPECT_EQ(Play(), "packaged") << "that counts as two starts each time";
}

TEST_F(VersionTest, FailingScriptsDoNotStartForEverWhereTheGoodOneIsLost) {
    StartPackage();
    Fetch("note 'good'");
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "good");
    Run("GameVersion.EnterWorld()");
    // The version stays remembered as good but can no longer start. Its bundle is removed before
    // the next Fetch adds another lib to the cache.
    std::filesystem::remove(Downloaded("luajit64/lib"));
    Fetch("note 'bad'  error 'broken'");
    StartPackage();
    Take();
    // Play would loop for ever if the choice kept going round between the two broken versions. How
    // many are tried first is left open; it has to end with the package.
    EXPECT_TRUE(Play().ends_with("packaged"));
}

TEST_F(VersionTest, OneThatLacksSomethingGivesWayUntilTheClientEnds) {
    StartPackage();
    Fetch("note 'good'  GameVersion.EnterWorld()");
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "good");
    Fetch("note 'incomplete'");
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "incomplete");
    EXPECT_TRUE(Ask("GameVersion.GiveWay(true)"));
    // Done twice, since a version that gave way must stay out of the choice through restarts
    // within one run of the client.
    for (int i = 0; i < 2; ++i) {
        Run("GameRoot.Instance:Restart()");
        Frames(5);
        Run("print_log('> ' .. tostring(GameVersion.Choose(true)))  GameRoot.Instance:Restart()");
        Frames(5);
        EXPECT_EQ(Notes(), "packaged true good");
    }
    // The argument says whether the newest version is at hand. The Restart then plays whatever
    // Choose has settled on, and its note is returned.
    const auto giveWay = [&](const std::string& hasNewest) {
        EXPECT_TRUE(Ask("GameVersion.GiveWay(" + hasNewest + ")"));
        Run("GameVersion.Choose(true)  GameRoot.Instance:Restart()");
        Frames(5);
        return Notes();
    };
    EXPECT_EQ(giveWay("true"), "incomplete") << "what the newest one lacks is the first to be had again";
    EXPECT_FALSE(Ask("GameVersion.GiveWay(true)")) << "nothing is left to try";
    // Play ends the client first, and with it goes the memory of what gave way.
    EXPECT_EQ(Play(), "incomplete");

    EXPECT_EQ(giveWay("false"), "good");
    EXPECT_EQ(giveWay("false"), "incomplete");
    EXPECT_FALSE(Ask("GameVersion.GiveWay(false)"));
    EXPECT_TRUE(Ask("GameVersion.GiveWay(true)")) << "now that the newest has come, the other one can be had, too";
}

TEST_F(VersionTest, BundlesOfAFormThatThisClientDoesNotKnowGiveWay) {
    StartPackage();
    Fetch("note 'one'");
    const std::filesystem::path bundle = data / "BundleCache/LuaAssetBundle/luajit64/lib-";
    // The row pattern catches the entry of the lib bundle, up to its hash and from there up to its
    // sha256, so that both values can be replaced.
    const std::string hash = Hex(Digest::Md5("new form")), row = R"((\["luajit64/lib"\].*hash = ")\w+(.*sha256 = ")\w+)";
    FileWriter::Write(bundle.string() + hash, "new form");
    // The groups are written with two digits, $01 and $02, because the hex digits that follow
    // could otherwise be read as part of the group number.
    newest = std::regex_replace(newest.substr(0, newest.find("-- signature")), std::regex(row),
                                "$01" + hash + "$02" + Hex(Digest::Sha256("new form")));
    // Signed anew over the text without its old signature, so that the list itself counts and the
    // bundle's form is the one thing that is strange.
    newest += "-- signature " + Base64::Encode(Digest::Sign(Files::Read(options.signingKey), newest)) + "\n";
    StartPackage();
    Take();
    EXPECT_EQ(Play(), "packaged");
}

TEST_F(VersionTest, WhatIsDamagedIsDeletedToComeAgain) {
    StartPackage();
    Fetch("note 'one'");
    StartPackage();
    Take();
    // One bundle and the two files of the AssetCache; at(0) fails the test if one of them is not
    // there.
    const std::filesystem::path files[] = {Downloaded("luajit64/lib"), Files::List(data / "AssetCache", "AssetBundle-*").at(0),
                                           Files::List(data / "AssetCache", "AssetBundle.lua-*").at(0)};
    for (const std::filesystem::path& file : files) {
        const std::string bytes = Files::Read(file);
        // Asking is what finds the damage and deletes the file, so the order of the checks
        // matters. With the right bytes back, the version must be complete again.
        const auto expectThatItComesAgain = [&] {
            EXPECT_TRUE(IsWanted());
            EXPECT_FALSE(std::filesystem::exists(file)) << "else nobody fetches it";
            FileWriter::Write(file, bytes);
            EXPECT_FALSE(IsWanted());
        };
        FileWriter::Write(file, "damaged");
        expectThatItComesAgain();
        // A link cannot be created where a file already exists.
        std::filesystem::remove(file);
        std::filesystem::create_symlink("/proc/self/mem", file); // cannot be read, as after a bad block
        expectThatItComesAgain();
    }
    EXPECT_EQ(Play(), "one");
}

TEST_F(VersionTest, OnlySignedVersionsCountThatAreNotOlderThanThePackage) {
    StartPackage();
    Fetch("note 'one'");
    StartPackage();
    const std::string good = newest;
    // An empty text, a well-formed list without a signature, and a signed one changed afterwards,
    // so that its signature no longer fits.
    for (const std::string& bad :
         {std::string(), std::string("return { bundleInfos = {} }"), Replace(good, "luajit64/lib", "luajit64/bil")}) {
        newest = bad;
        EXPECT_FALSE(IsWanted()) << bad;
        Take();
        EXPECT_FALSE(Ask("GameVersion.Choose(true)")) << bad;
    }
    newest = good;
    Take();
    EXPECT_EQ(Play(), "one");
    // Changes the package's scripts, so that the next start brings a package newer than the
    // version taken before.
    WriteScript("game/shop.lua", "return 'newer package'");
    EXPECT_EQ(Play(), "packaged");
    EXPECT_FALSE(IsWanted());
}

TEST_F(BundleTest, EncipheredPackagesStart) {
    Write("key", "7,255,1");
    // The build enciphers with this key and the client reads it from its settings, so the two have
    // to agree.
    options.cipherKey = folder / "key";
    settings = {R"(sdk={ "com.kestrom.channel.ChannelAgent": { "resEncryptKey": "7,255,1" } })"};
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged");
    EXPECT_FALSE(std::filesystem::exists(data / "DecryptLuaCache")) << "names are scrambled, too";
    End();

    int copies = 0;
    // Both patterns are cut short, and the count below makes sure that they have matched
    // something. The next start has to notice the short copies and replace them.
    for (const auto& copy : Files::List(data, "*luajit64*", true)) {
        FileWriter::Write(copy, Files::Read(copy).substr(0, 100)); // half of it, as after a crash
        ++copies;
    }
    for (const auto& copy : Files::List(data, "*lib-*", true)) FileWriter::Write(copy, Files::Read(copy).substr(0, 100)), ++copies;
    EXPECT_GT(copies, 0);
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged");
    End();

    const std::vector<std::filesystem::path> plain = Files::List(data, "*lib-*", true);
    ASSERT_EQ(plain.size(), 1u);
    const auto out = std::exchange(options.out, folder / "evil");
    // Built with the same signing key, so this bundle is properly signed and differs from the
    // right copy just in what it contains.
    WriteVersion("evil");
    ASSERT_TRUE(Build()) << mistakes;
    FileWriter::Write(plain[0], Files::Read(options.out / "server/LuaAssetBundle/luajit64/lib"));
    // Put back before Start, so that the package is not taken from the other folder.
    options.out = out;
    WriteVersion("packaged");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged") << "not what somebody has put in the copy's place";
    End();
    // The file has to go before a folder can take its name.
    std::filesystem::remove(plain[0]);
    FileWriter::Write(plain[0] / "x", "");
    Start();
    Frames(1);
    EXPECT_EQ(Notes(), "packaged") << "nor a folder";
}

TEST_F(BundleTest, ScriptsRedirectFilesAndCloseBundles) {
    WriteScript("game/shop.lua", "return 'old'");
    WriteScript("game/bank.lua", "return 'bank'");
    Start();
    Frames(1);
    const size_t open = AssetBundle::AllOpen().size();
    Run("print_log('> ' .. require 'game/shop' .. tostring(GameRoot.IsLuaFileExist('Game/Shop')) .. "
        "tostring(GameRoot.IsLuaFileExist('no')))");
    // The bundle of game/shop stays open after the require, for later files.
    EXPECT_EQ(AssetBundle::AllOpen().size(), open + 1);

    WriteScript("game/shop.lua", "return 'new'");
    Download(); // with a list that is newer than the one that the game has read
    // Without clearing package.loaded, require would return the remembered "old" and never look at
    // the new bundle.
    Run("GameRoot.Instance:OverrideLuaBundle('game/shop', '" + Downloaded("luajit64/game").string() + R"(')
        package.loaded['game/shop'] = nil
        print_log('> ' .. require 'game/shop' .. require 'game/bank'))");
    EXPECT_EQ(Notes(), "packaged oldtruefalse newbank");
    EXPECT_EQ(AssetBundle::AllOpen().size(), open) << "both are closed after each file";
    Run("GameRoot.Instance:PruneLuaBundles()");
    EXPECT_EQ(AssetBundle::AllOpen().size(), 1u) << "the built-in resources";
    // The bundles were just closed, so this has to open one again.
    Run("require 'base/class'");
    EXPECT_EQ(Errors(), std::vector<std::string>());
}

// The button and its question, as content has them.
Ref<SceneObject> MakeFixButton() {
    const auto addButton = [](const char* name, Transform& parent) {
        const Ref<SceneObject> button = SceneObject::Make(name);
        button->transform->SetParent(&parent, false);
        button->AddComponent<UI::Button>();
    };
    const Ref<SceneObject> question = SceneObject::Make("Question"), content = SceneObject::Make("Content");
    content->transform->SetParent(question->transform, false);
    for (const char* name : {"ButtonOK", "BtnCancel"}) addButton(name, *content->transform);
    const Ref<SceneObject> screen = SceneObject::Make("Repair");
    // Inactive until the template is set, so that the component does not wake without its
    // question.
    screen->SetActive(false);
    addButton("FixButton", *screen->transform);
    screen->AddComponent<Client::FixButtonComponent>()->messageBoxTemplate = question;
    screen->SetActive(true);
    return screen;
}

// button is a path below the object; it must exist and carry a Button, as neither is checked here.
void Press(SceneObject& object, const char* button) { object.transform->Find(button)->GetComponent<UI::Button>()->onClick.Invoke(); }

TEST_F(BundleTest, AButtonRepairsAClientThatCantStart) {
    // Each script with the note expected after the repair. The first breaks at its start and the
    // second in its own repair function, so the client does the work; the third takes the repair
    // over itself.
    const std::pair<const char*, const char*> downloads[] = {
        {"error 'broken'", "packaged"},
        {"function GameClearCacheRestart() error 'broken, too' end", "packaged"},
        {"function GameClearCacheRestart() note 'I do it' end", "I do it"},
    };
    Start(); // so that the version is known
    Frames(1);
    End();
    for (const auto& [script, result] : downloads) {
        WriteStartUp(script);
        Download();
        WriteVersion("packaged");
        Start();
        Frames(2);
        Notes();
        const Ref<SceneObject> screen = MakeFixButton();
        // This file shows who cleared the cache: the client deletes it, while the third script
        // leaves it alone.
        Write("data/AssetCache/version.txt/x", "");
        Press(*screen, "FixButton");
        const Ref<SceneObject> question = SceneObject::Find("Question(Clone)");
        // Cancelling hides the question and must change nothing on disk.
        Press(*question, "Content/BtnCancel");
        EXPECT_TRUE(std::filesystem::exists(List()));
        EXPECT_FALSE(question->IsActiveInHierarchy());
        // Shows the same question again, not a new copy, as the next line presses a button on the
        // object found before.
        Press(*screen, "FixButton");
        Press(*question, "Content/ButtonOK");
        // The list goes in all three cases, even where the script handles the rest.
        EXPECT_FALSE(std::filesystem::exists(List()));
        EXPECT_EQ(std::filesystem::exists(data / "AssetCache/version.txt/x"), result == std::string("I do it")) << "then it is theirs, too";
        Frames(4);
        EXPECT_EQ(Notes(), result) << script;
        End();
    }
}

TEST_F(BundleTest, TheButtonAlsoHelpsWhileThereAreNoScripts) {
    WriteVersion("packaged");
    Start();
    // With the root switched off no script has run yet, so the empty note below is expected. OK
    // must get the scripts going nevertheless.
    GameRoot::Instance()->SetEnabled(false); // as long as the first start has something to do
    Frames(3);
    EXPECT_EQ(Notes(), "");
    Press(*MakeFixButton(), "FixButton");
    Press(*SceneObject::Find("Question(Clone)"), "Content/ButtonOK");
    Frames(4);
    EXPECT_EQ(Notes(), "packaged");
}

} // namespace
