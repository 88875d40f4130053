/*
 * Builds small projects, serves their bundles from a local server and checks how the asset manager
 * fetches, caches, opens and closes them. A test writes its files first, as `StartClient` builds
 * the project, then starts loads and runs frames until they are over. Results show in the server's
 * requests, the cache folder, the open bundles and the log. Game time moves by 50 ms a frame, so
 * 20 frames are the second for which an unused bundle stays open. Each load holds its bundle until
 * `UnloadAsseBundle` gives that hold back, while `UpdateBundle` only brings the file to the
 * device.
 */
#include "AssetsTest.h"
#include "builder/bundles/BundleWriter.h"
#include "builder/bundles/RecordWriter.h"
#include "engine/graphics/Texture2D.h"
#include "engine/jobs/Jobs.h"
#include "engine/object/text/Numbers.h"
#include "support/WebServer.h"

using namespace Kestrom;

namespace {

// In lower case although the file is written as Shop.prefab, since the bundle lists it as
// shop.prefab.
const AssetID shop("places", "shop.prefab");

// Ends the game as soon as it is there.
struct Exit : ScriptBehaviour {
    ENGINE_TYPE(Exit, ScriptBehaviour)
private:
    // Clears the manager from within the opening of a scene that the manager itself has loaded.
    void OnCreate() override { AssetManager::Clear(); }
};
ENGINE_DESCRIBE(Exit) {}

// A project where a load of `shop` opens three bundles, while notes0 and notes1 need no others.
struct BundleTest : AssetsTest {
    // "places" needs "pictures" and "frames".
    BundleTest() {
        // One pixel wide, so that `WidthOfBread` can tell it from the picture of two pixels that
        // `BakeWhiteBread` writes.
        WritePicture("assets/pictures/bread.png", 1, {{255, 0, 0, 255}});
        WritePicture("assets/frames/wood.png", 1, {{0, 255, 0, 255}});
        // Tests count on this order: sprites[0] comes from "pictures" and sprites[1] from
        // "frames", so each shows whether its bundle was there.
        Write("assets/places/Shop.prefab", R"({ "components": [{ "Shelf": {
            "sprites": ["pictures/bread.png", "frames/wood.png"], "next": "pictures/bread.png" } }] })");
        WriteNotes(2);
    }
    // Counts from 0 again, so a call with 12 writes the first two anew with the same text and adds
    // ten. It has to come before `StartClient`, or the build does not see the files.
    void WriteNotes(int count) { // a bundle each
        for (int i = 0; i < count; ++i) Write("assets/notes" + std::to_string(i) + "/note.txt", "note " + std::to_string(i));
    }
    // Changes the server only. The client goes on with its packaged manifest, and so with the old
    // picture, until it loads the remote one.
    void BakeWhiteBread() {
        WritePicture("assets/pictures/bread.png", 2, {{255, 255, 255, 255}, {255, 255, 255, 255}});
        UpdateServer();
    }
    // Returns 0 if the load brought no template, so that a failed load shows as a wrong width. If
    // there is a template, its first sprite must be there, too.
    static int WidthOfBread(const WaitLoadObject& load) {
        const Ref<SceneObject> made = load.GetObject<SceneObject>();
        return made ? made->GetComponent<Shelf>()->sprites[0]->texture->width : 0;
    }
    static Ref<WaitLoadObject> LoadNote(int number) { return AssetManager::LoadObject({"notes" + std::to_string(number), "note"}); }
    // Gives back one hold, so a note that was loaded twice needs two calls.
    static void ReleaseNote(int number) { AssetManager::UnloadAsseBundle("notes" + std::to_string(number)); }
    // Returns the bytes of a bundle that holds just a manifest with these entries. Stored under
    // the name AssetBundle on the server or in the cache, it is what the client reads as its list.
    static std::string ManifestOf(const std::vector<AssetBundleManifest::Bundle>& bundles) {
        const Ref<AssetBundleManifest> manifest = New<AssetBundleManifest>();
        manifest->bundles = bundles;
        Builder::BundleWriter writer("AssetBundle");
        writer.Add({"assets/assetbundlemanifest.asset", 0, {Builder::RecordWriter::Write(*manifest, {})}});
        return writer.Finish({});
    }
    // The folder may not exist as long as nothing has been stored, which counts as an empty cache.
    static std::vector<std::filesystem::path> Cache() {
        const std::string& folder = AssetManager::Loader().files.GetFolder();
        return std::filesystem::exists(folder) ? Engine::Files::List(folder) : std::vector<std::filesystem::path>();
    }
};

TEST_F(BundleTest, ComesWithAllThatItNeedsAndTheNextTimeWithoutServer) {
    StartClient();
    EXPECT_FALSE(AssetManager::IsVersionCached("places"));
    // The bundle itself comes first, then what it needs.
    EXPECT_EQ(AssetManager::GetBundlesWithoutCached("places"), (std::vector<std::string>{"places", "frames", "pictures"}));
    for (const bool isOffline : {false, true}) {
        // Has to happen before `Enter`, which takes the URL from the server if there is one.
        // Without it, files can come from the cache alone.
        if (isOffline) server = nullptr;
        AssetManager::Clear();
        Enter();
        const auto load = Wait(AssetManager::LoadObject(shop, SceneObject::StaticType()));
        ASSERT_TRUE(load->GetObject<SceneObject>()) << load->error;
        const auto* shelf = load->GetObject<SceneObject>()->GetComponent<Shelf>();
        EXPECT_EQ(shelf->sprites[0]->texture->width, 1);
        EXPECT_EQ(shelf->sprites[1]->name, "wood");
        EXPECT_EQ(shelf->next, AssetID("pictures", "bread.png"));
        // One request for each of the three bundles. In the second round there is no server to
        // ask, so `isOffline` has to be tested first.
        EXPECT_TRUE(isOffline || server->Requests().size() == 3);
    }
    EXPECT_EQ(log, "");

    EXPECT_TRUE(AssetManager::UnloadAsseBundle("places"));
    // 19 frames are 0.95 s, just short of the second after which unused bundles begin to close.
    Frames(19);
    EXPECT_EQ(OpenBundles(), 3u);
    Until([] { return OpenBundles() == 0; });
}

TEST_F(BundleTest, DamagedFilesAreFetchedAgain) {
    StartClient();
    server->Cut("pictures", 50);
    server->Damage("frames");
    ASSERT_TRUE(Wait(AssetManager::LoadObject(shop))->GetObject());
    EXPECT_EQ(server->Requests().size(), 5u) << "one more for each";
    EXPECT_EQ(Cache().size(), 3u) << "nothing incomplete remains";

    for (const bool atOnce : {false, true}) {
        AssetManager::Clear();
        Enter();
        // Comes after `Enter`, as `CachedFile` takes the hash in the file's name from the
        // manifest.
        std::filesystem::resize_file(CachedFile("pictures"), 100);
        ASSERT_TRUE(Wait(atOnce ? AssetManager::LoadObjectSync(shop) : AssetManager::LoadObject(shop))->GetObject());
        // Two requests came before the loop, the cut one and its repetition. The shortened file
        // adds one in each round, which makes 3 and then 4.
        EXPECT_EQ(RequestsFor("/pictures"), atOnce ? 4u : 3u);
    }
}

TEST_F(BundleTest, AWeakLineBringsAFilePieceByPiece) {
    StartClient();
    const size_t size = std::filesystem::file_size(options.out / "server/frames");
    // Nine answers break off after a tenth of the file, and the tenth answer brings the rest.
    server->Cut("frames", size / 10, 9);
    EXPECT_TRUE(Wait(AssetManager::LoadObject(shop))->GetObject());
    // Ten requests are more than the seven attempts after which a download that gets nothing gives
    // up. An answer that brings a piece therefore does not count as one of these.
    EXPECT_EQ(RequestsFor("/frames"), 10u);
}

TEST_F(BundleTest, SevenAttemptsThenHalfAMinuteOfRest) {
    StartClient();
    server->Fail("frames", 404, 7);
    const double start = Time::Real();
    const auto load = Wait(AssetManager::LoadObject(shop));
    EXPECT_EQ(RequestsFor("/frames"), 7u);
    // The six pauses between seven attempts double from half a second up to 8 s and then stay
    // there. Together they are 23.5 s, or 470 frames.
    EXPECT_GE(Time::Real() - start, 0.5 + 1 + 2 + 4 + 8 + 8);
    EXPECT_TRUE(load->error.starts_with("http load error: " + server->Url() + "/frames?v=")) << load->error;
    EXPECT_TRUE(load->error.ends_with(" 404"));

    // Within the rest the load fails with the same error and sends no request, so the count stays
    // at 7.
    const auto soon = Wait(AssetManager::LoadObject(shop));
    EXPECT_EQ(soon->error, load->error);
    EXPECT_EQ(RequestsFor("/frames"), 7u);
    // 600 frames of 50 ms are the 30 s of rest. The server fails just seven times, so the eighth
    // request succeeds.
    Frames(30 * 20);
    EXPECT_TRUE(Wait(AssetManager::LoadObject(shop))->GetObject());
    EXPECT_EQ(RequestsFor("/frames"), 8u);
    EXPECT_EQ(RequestsFor("/places"), 1u);

    // One for each `LoadObject` above, two of which failed. The 30 frames after it are 1.5 s,
    // enough for unused bundles to close.
    for (int i = 0; i < 3; ++i) AssetManager::UnloadAsseBundle("places");
    Frames(30);
    EXPECT_EQ(OpenBundles(), 0u) << "the loads that failed count, too";
}

// The first answer trickles, the second announces too much.
TEST_F(BundleTest, WhatNeverEndsIsFetchedAgain) {
    StartClient();
    // Atomic, because the server counts on threads of its own. It and the note are declared before
    // `other`, whose handler refers to them, so that they outlive it.
    std::atomic<int> asked = 0;
    const std::string note = Engine::Files::Read(options.out / "server/notes0");
    const WebServer other([&](const httplib::Request&, httplib::Response& response) {
        const int attempt = ++asked;
        if (attempt > 2) return response.set_content(note, "application/octet-stream");
        // The first answer would take 1000 times 100 ms, or 100 s, without ever pausing for long.
        // The second announces 2 GiB, one byte more than an int can count; `size_t{1}` keeps the
        // shift itself from being done in int.
        response.set_content_provider(attempt == 1 ? 1000 : size_t{1} << 31, "application/octet-stream",
                                      [attempt](size_t, size_t, httplib::DataSink& sink) {
                                          if (attempt == 1) std::this_thread::sleep_for(std::chrono::milliseconds(100));
                                          return sink.write("x", 1);
                                      });
    });
    // This is static and outlives the test, so the last line sets it back. The checks in between
    // are EXPECT, as a failed ASSERT would leave before that line.
    Engine::Networking::Transfer::patience = 1;
    AssetManager::settings.downloadingURL = other.Url("");
    EXPECT_EQ(Wait(AssetManager::UpdateBundle("notes0"))->error, "");
    EXPECT_EQ(asked, 3);
    Engine::Networking::Transfer::patience = 60;
}

TEST_F(BundleTest, FourDownloadsAtOnce) {
    WriteNotes(12);
    StartClient();
    // Slow answers make the downloads overlap, or the server might not see four at once.
    server->Throttle(2000);
    std::vector<Ref<BundleDownload>> downloads;
    for (int i = 0; i < 12; ++i) downloads.push_back(AssetManager::UpdateBundle("notes" + std::to_string(i)));
    // A bundle that is already on its way gets no second download; both callers share the first.
    EXPECT_EQ(AssetManager::UpdateBundle("notes0"), downloads[0]);
    for (const auto& download : downloads) EXPECT_EQ(Wait(download)->error, "");
    EXPECT_EQ(server->MostAtOnce(), 4);
    EXPECT_EQ(OpenBundles(), 0u);
    // The file is in the cache by now, so the download is over as soon as it is returned.
    EXPECT_FALSE(AssetManager::UpdateBundle("notes0")->KeepWaiting());
    EXPECT_EQ(AssetManager::UpdateBundle("unknown")->error, "Bundle hash is invalid.");
}

// Those that wait for their names hold up no others.
TEST_F(BundleTest, FiveFilesAFrameGetTheirNames) {
    WriteNotes(12);
    StartClient();
    Engine::Jobs::SetWorkers(0); // files are checked in the frame in which they are complete
    std::vector<Ref<BundleDownload>> downloads;
    for (int i = 0; i < 12; ++i) downloads.push_back(AssetManager::UpdateBundle("notes" + std::to_string(i)));
    // The second number limits how many complete files get their names in a frame. With 0 all
    // twelve pile up, and the 5 set below lets them through as 5, 10 and 12.
    AssetManager::SetAssetBundleLoadMaxCount(5, 0);
    // Twelve are more than the four that may download at once. This ends only if complete files
    // give up their places before they have their names.
    Until([&] { return std::ranges::all_of(downloads, [](const auto& download) { return download->progress == 1; }); });
    Frames(2);
    AssetManager::SetAssetBundleLoadMaxCount(5, 5);
    for (const size_t named : {5, 10, 12}) {
        Frames(1);
        EXPECT_EQ(std::ranges::count_if(downloads, [](const auto& download) { return !download->KeepWaiting(); }), named);
    }
    EXPECT_EQ(Cache().size(), 12u);
    // The number of workers outlives the test, too.
    Engine::Jobs::SetWorkers(2);
}

TEST_F(BundleTest, AFailedDownloadLeavesItsPlaceToOthers) {
    StartClient();
    AssetManager::settings.workerCount = 1;
    server->Fail("notes0", 500);
    const auto first = AssetManager::UpdateBundle("notes0"), second = AssetManager::UpdateBundle("notes1");
    // After its failure the first download pauses before it tries again. Meanwhile the second gets
    // the only place and ends, though it was asked for later.
    Wait(second);
    EXPECT_TRUE(first->KeepWaiting());
    EXPECT_EQ(Wait(first)->error, "");
}

TEST_F(BundleTest, MoreAreOpenedAtOnceWhenMoreWait) {
    WriteNotes(30);
    StartClient();
    // Fetches all files beforehand, so that the counts below depend on the limit for opening
    // alone.
    for (int i = 0; i < 30; ++i) Wait(AssetManager::UpdateBundle("notes" + std::to_string(i)));
    std::vector<Ref<WaitLoadObject>> loads;
    for (int i = 0; i < 30; ++i) loads.push_back(LoadNote(i));
    Frames(2);
    EXPECT_EQ(OpenBundles(), 8u) << "5 and a tenth of 30";
    Frames(1);
    EXPECT_EQ(OpenBundles(), 8u + 7) << "5 and a tenth of 22";
    for (int i = 0; i < 30; ++i) EXPECT_EQ(Wait(loads[i])->GetObject()->name, "note");

    for (int i = 0; i < 5; ++i) ReleaseNote(i);
    // Note 0 is held again before its second is over, and the other release of note 1 has nothing
    // left to give back. So notes 1 to 4 close, and 26 of 30 remain.
    const auto again = LoadNote(0);
    ReleaseNote(1);
    Frames(19);
    EXPECT_EQ(OpenBundles(), 30u) << "a second has not gone by";
    // Looks every three frames, or 0.15 s, in which no more than two may close. To get from 30 to
    // 26 thus takes at least two rounds.
    for (size_t before = 30; OpenBundles() > 26; before = OpenBundles()) {
        Frames(3);
        EXPECT_GE(OpenBundles() + 2, before) << "two at a time";
    }
    // One more second shows that no others close later.
    Frames(20);
    EXPECT_EQ(OpenBundles(), 26u) << "one is used again";
}

TEST_F(BundleTest, WhatIsGivenBackOnItsWayClosesOnceItIsThere) {
    StartClient();
    const auto load = AssetManager::LoadObject(shop);
    // True although nothing has arrived yet: the hold exists from the call of `LoadObject` on.
    EXPECT_TRUE(AssetManager::UnloadAsseBundle("places"));
    Wait(load);
    // The answer is false once there is nothing left to give back. "frames" is asked about only
    // after "places" has answered so.
    Until([] { return !AssetManager::UnloadAsseBundle("places") && !AssetManager::UnloadAsseBundle("frames"); });
    EXPECT_EQ(OpenBundles(), 0u);
}

// While its download pauses, what it needs is opened and closed again.
TEST_F(BundleTest, WhatWasGivenBackIsWantedAgainWhileItIsOnItsWay) {
    StartClient();
    // These two lie on the device, so they can open while "places" is still failing.
    for (const char* bundle : {"frames", "pictures"}) Wait(AssetManager::UpdateBundle(bundle));
    // The pauses after three failures are 0.5, 1 and 2 s. This leaves time for the other two to
    // open, stay unused for a second and close.
    server->Fail("places", 500, 3);
    AssetManager::LoadObject(shop);
    AssetManager::UnloadAsseBundle("places");
    Until([] { return OpenBundles() == 2; });
    Until([] { return OpenBundles() == 0; });
    const auto load = Wait(AssetManager::LoadObject(shop));
    ASSERT_TRUE(load->GetObject<SceneObject>()) << load->error;
    EXPECT_TRUE(load->GetObject<SceneObject>()->GetComponent<Shelf>()->sprites[0]);
    // Three failures and one success: the second load adds no request of its own.
    EXPECT_EQ(RequestsFor("/places"), 4u);
    AssetManager::UnloadAsseBundle("places");
    Until([] { return OpenBundles() == 0; });
}

TEST_F(BundleTest, BundlesThatNeedEachOtherClose) {
    Write("assets/east/gate.prefab", R"({ "components": [{ "Gate": { "other": "west/gate.prefab" } }] })");
    Write("assets/west/gate.prefab", R"({ "components": [{ "Gate": { "other": "east/gate.prefab" } }] })");
    StartClient();
    // Each of the two refers to the other. If a bundle stayed open as long as another open one
    // needs it, neither would ever close.
    for (const char* bundle : {"east", "west"}) EXPECT_TRUE(Wait(AssetManager::LoadObject({bundle, "gate"}))->GetObject());
    for (const char* bundle : {"east", "west"}) AssetManager::UnloadAsseBundle(bundle);
    Frames(30);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(BundleTest, LocalLoadsNeverDownload) {
    StartClient();
    // "places" is in the manifest but not on the device, which gives no message. Only the
    // misspelled name is logged.
    EXPECT_FALSE(AssetManager::LoadBundleLocal("places") || AssetManager::LoadBundleLocal("plaecs"));
    EXPECT_EQ(log, "The bundle plaecs is not record in the manifest.\n");
    EXPECT_EQ(server->Requests().size(), 0u);
    for (const char* bundle : {"places", "frames", "pictures", "notes0"}) Wait(AssetManager::UpdateBundle(bundle));
    EXPECT_TRUE(AssetManager::LoadObjectLocal(shop));
    EXPECT_EQ(AssetManager::GetAssetsNamesInBundle("places", false), std::vector<std::string>{"shop.prefab"});
    EXPECT_EQ(AssetManager::GetAssetsNamesInBundle("places", true), std::vector<std::string>{"assets/places/shop.prefab"});

    std::filesystem::rename(CachedFile("frames"), folder / "frames");
    EXPECT_TRUE(AssetManager::LoadObjectLocal(shop)) << "what is open needs no file";
    // Back to its place, as the next part shortens this very file.
    std::filesystem::rename(folder / "frames", CachedFile("frames"));

    AssetManager::Clear();
    Enter();
    // Only possible to notice after `Clear`, since a bundle that is open is not read from its file
    // anew.
    std::filesystem::resize_file(CachedFile("frames"), 100);
    const Ref<SceneObject> damaged = Cast<SceneObject>(AssetManager::LoadObjectLocal(shop));
    ASSERT_TRUE(damaged) << "one of what it needs is damaged";
    // A local load does not fetch the damaged file again. It returns the template with an empty
    // reference instead, so callers have to expect one.
    EXPECT_TRUE(damaged->GetComponent<Shelf>()->sprites[0] && !damaged->GetComponent<Shelf>()->sprites[1]);
    AssetManager::UnloadAsseBundle("places");
    Until([] { return OpenBundles() == 0; });

    AssetManager::settings.ignoreHashCheck = true;
    const Hash128 old = Hash128::Parse("0123456789abcdef0123456789abcdef");
    // Under the name of another version, the file cannot be found by the manifest's hash. It is
    // found only because `ignoreHashCheck` lets other versions serve.
    std::filesystem::rename(CachedFile("notes0"), AssetManager::Loader().files.GetCachePath("notes0", old));
    EXPECT_TRUE(AssetManager::LoadObjectLocal({"notes0", "note"})) << "any version will do";
}

TEST_F(BundleTest, LocalLoadsDoWithoutWhatIsMissing) {
    StartClient();
    for (const char* bundle : {"places", "pictures"}) Wait(AssetManager::UpdateBundle(bundle));
    ASSERT_TRUE(AssetManager::LoadBundleLocal("places"));
    // "places" and "pictures" are open; "frames" is not on the device and is left out without a
    // request.
    EXPECT_EQ(OpenBundles(), 2u);
    EXPECT_EQ(RequestsFor("/frames"), 0u);
    AssetManager::UnloadAsseBundle("places");
    Until([] { return OpenBundles() == 0; });
    const auto load = Wait(AssetManager::LoadObject(shop));
    EXPECT_TRUE(load->GetObject<SceneObject>()->GetComponent<Shelf>()->sprites[1]) << "others fetch it";
}

// Seven times, as a file cannot be made; once, as the client restarts meanwhile.
TEST_F(BundleTest, EachStartOfADownloadHasItsEndAndSettingsOutliveTheGame) {
    // Static, so that the callbacks need no captures. The settings keep them until the fixture is
    // destroyed, which is after the locals of this body are gone.
    static int started, running;
    // Sets them anew for each run, as statics keep their values when the test is repeated in the
    // same process.
    started = running = 0;
    AssetManager::settings.downloadStarted += [](std::string) { ++started, ++running; };
    AssetManager::settings.downloadFinished += [](std::string) { --running; };
    AssetManager::settings.assetVersion = "7";
    StartClient();
    // Common file systems allow names of up to 255 bytes, so no file can be made for this one.
    const std::string tooLong(300, 'x');
    // The manifest does not know the name, so the hash has to be given; without one the download
    // would fail before it starts.
    EXPECT_NE(Wait(AssetManager::UpdateBundle(tooLong, AssetManager::GetManifest()->GetAssetBundleHash("notes0")))->error, "");
    EXPECT_EQ(started, 7);
    EXPECT_EQ(running, 0);

    // Keeps the next download running until `Clear`, which has to report its end by itself.
    server->Throttle(100);
    AssetManager::UpdateBundle("notes0");
    EXPECT_EQ(running, 1);
    AssetManager::Clear();
    EXPECT_EQ(running, 0);
    Enter();
    const auto manifest = AssetManager::LoadRemoteManifest("AssetBundle");
    EXPECT_EQ(running, 1);
    server->Throttle(0);
    Wait(manifest);
    // The version set before the start is still in the URL after `Clear` and `Enter`.
    EXPECT_EQ(RequestsFor("/AssetBundle?v=7"), 1u);
}

TEST_F(BundleTest, UpdatesTellTheirCourseAndTheirEnd) {
    StartClient();
    std::string told;
    const auto tell = [&](const std::string& what) {
        // Copies `what`, as the returned callback runs long after the argument is gone, but refers
        // to `told`, which lives until the test ends.
        return [&told, what](const std::string& error) { told += what + (error.empty() ? " " : " failed "); };
    };
    // No progress has this value, so it shows below that the unknown bundle never reported any.
    float last = -1;
    const auto update = [&](float progress, int, int, int) { last = progress; };
    AssetManager::UpdateBundle("unknown", update, tell("unknown"));
    // An unknown bundle reports its failure before `UpdateBundle` returns, without a frame in
    // between.
    EXPECT_EQ(told, "unknown failed ");
    EXPECT_EQ(last, -1);
    AssetManager::UpdateBundle("notes0", update, tell("notes"));
    Until([&] { return told.ends_with("notes "); });
    EXPECT_GE(last, 0);
    AssetManager::LoadRemoteManifest("AssetBundle", tell("manifest"));
    Until([&] { return told.ends_with("manifest "); });
    int size = 0;
    AssetManager::LoadFileInfo([&](const std::string& error, const AssetBundleFileInfo& info) {
        tell("sizes")(error);
        size = info.GetSize("notes0");
    });
    Until([&] { return told.ends_with("sizes "); });
    EXPECT_GT(size, 0);
}

TEST_F(BundleTest, ClearingEndsEverythingThatIsUnderWay) {
    StartClient();
    server->Throttle(100);
    const auto object = AssetManager::LoadObject(shop);
    const auto download = AssetManager::UpdateBundle("notes1");
    // Lets both get under way; the slow server keeps them from ending.
    Frames(3);
    AssetManager::Clear();
    // `Clear` ends them by itself: no frame runs before this check, and those who wait find an
    // error.
    EXPECT_FALSE(object->KeepWaiting() || download->KeepWaiting());
    EXPECT_NE(object->error, "");
    EXPECT_NE(download->error, "");
    // Files that were only partly there are removed, too.
    EXPECT_EQ(Cache().size(), 0u);

    server->Throttle(0);
    Enter();
    EXPECT_TRUE(Wait(AssetManager::LoadObject(shop))->GetObject());
    AssetManager::Clear();
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(BundleTest, ASceneMayClearEverythingWhileOthersWait) {
    Write("assets/scenes/Exit.scene", R"({ "objects": [{ "name": "Door", "components": [{ "Exit": {} }] }] })");
    StartClient();
    // With its bundle on the device, the scene can open although the server is slow.
    Wait(AssetManager::UpdateBundle("scenes/map/exit"));
    server->Throttle(10);
    AssetManager::LoadLevelSync({"scenes/map/exit", "Exit"}, LoadSceneMode::Additive);
    // Its error tells of the clearing, so the scene opened only after this call, during the frames
    // of `Wait`.
    const auto manifest = Wait(AssetManager::LoadRemoteManifest("AssetBundle"));
    EXPECT_EQ(manifest->error, "The asset manager has been cleared.");
}

TEST_F(BundleTest, DisposingLetsDownloadsEnd) {
    StartClient();
    const auto load = AssetManager::LoadObject({"notes1", "note"});
    // Lets the download of notes1 begin.
    Frames(2);
    const auto disposal = AssetManager::Dispose();
    EXPECT_FALSE(load->KeepWaiting());
    EXPECT_FALSE(AssetManager::GetManifest());
    Wait(disposal);
    // The file was stored although its load had already been ended. `Clear`, in contrast, drops
    // downloads that are under way.
    EXPECT_EQ(Cache().size(), 1u);
    EXPECT_EQ(OpenBundles(), 0u);
}

TEST_F(BundleTest, WhatTheManifestDoesNotKnowFailsAtOnce) {
    StartClient();
    EXPECT_EQ(AssetManager::LoadObject({"nowhere", "note"})->error, "Load asset bundle nowhere:note failed.");
    EXPECT_EQ(AssetManager::LoadLevel({"nowhere", "note"}, LoadSceneMode::Additive)->error, "Load Level nowhere:note failed.");
    EXPECT_EQ(log, "The bundle nowhere is not record in the manifest.\nThe bundle nowhere is not record in the manifest.\n");
    // The bundle is known and opens, but holds no such asset. That is no error, so callers have to
    // check the object as well.
    const auto missing = Wait(AssetManager::LoadObject({"notes1", "letter"}));
    EXPECT_TRUE(missing->error.empty() && !missing->GetObject());
}

TEST_F(BundleTest, ABadManifestNeverReplacesAGoodOne) {
    StartClient();
    ASSERT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error, "");
    server->Intercept("AssetBundle");
    EXPECT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error, "The bundle AssetBundle holds no manifest.");
    // The one file is the good manifest of before, which the bad answer has not replaced.
    EXPECT_EQ(Cache().size(), 1u);
    EXPECT_TRUE(AssetManager::LoadLocalManifest("AssetBundle"));
    EXPECT_TRUE(AssetManager::Loader().files.DeleteCache("AssetBundle")) << "that of before";

    // Kept to compare: after the next failure the very same object must still be in use.
    const AssetBundleManifest* manifest = AssetManager::GetManifest();
    // This time the answer is a whole bundle that can be read, but with a note in it.
    std::filesystem::copy_file(options.out / "server/notes1", options.out / "server/AssetBundle",
                               std::filesystem::copy_options::overwrite_existing);
    const auto load = Wait(AssetManager::LoadRemoteManifest("AssetBundle"));
    EXPECT_EQ(load->error, "The bundle AssetBundle holds no manifest.");
    EXPECT_EQ(AssetManager::GetManifest(), manifest);
    EXPECT_EQ(Cache().size(), 0u);

    // Neither a manifest nor a bundle: the local load removes this file and falls back to the
    // package.
    Engine::FileWriter::Write(AssetManager::Loader().files.GetCachePath("AssetBundle"), "no bundle");
    EXPECT_TRUE(AssetManager::LoadLocalManifest("AssetBundle")) << "the packaged one";
    EXPECT_EQ(Cache().size(), 0u);
    EXPECT_FALSE(AssetManager::LoadLocalManifest("notes1"));
    EXPECT_TRUE(AssetManager::GetManifest());
}

// The names of files come from the server.
TEST_F(BundleTest, FoldersDoNotTakeThePlacesOfFiles) {
    StartClient();
    // The file x turns each of these names into a folder, just where the cache wants to put a
    // file.
    for (const char* name : {"AssetBundle", "AssetBundle.new", "AssetBundle.new.1.part", "version.txt"})
        Write(std::string("data/AssetCache/") + name + "/x", "");
    Engine::FileWriter::Write(CachedFile("notes0") / "x", "");
    EXPECT_EQ(AssetManager::Loader().files.LoadVersion(), Engine::Files::Read(options.out / "package/AssetBundle/version.txt"));
    AssetManager::Loader().files.SaveVersion("8");
    // A folder with the name of the bundle's file does not count as that file.
    EXPECT_FALSE(AssetManager::IsVersionCached("notes0"));
    ASSERT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error, "");
    EXPECT_EQ(Wait(LoadNote(0))->error, "");

    AssetManager::Clear();
    // Without a server, the note and the version can only come from files that have taken the
    // folders' places.
    server = nullptr;
    Enter();
    EXPECT_EQ(Wait(LoadNote(0))->error, "");
    EXPECT_EQ(AssetManager::Loader().files.LoadVersion(), "8");
    EXPECT_EQ(log, "");
}

TEST_F(BundleTest, DownloadsWaitForTheServersManifestAndLocalFilesDoNot) {
    StartClient();
    Wait(AssetManager::UpdateBundle("notes0"));
    BakeWhiteBread();
    server->Fail("AssetBundle", 500, 2); // which takes longer than to open a file
    const auto manifest = AssetManager::LoadRemoteManifest("AssetBundle");
    EXPECT_EQ(AssetManager::LoadRemoteManifest("AssetBundle"), manifest);
    // The shop's bundles would have to be downloaded and may be outdated, so both loads wait for
    // the manifest, even the one at once. Note 0 lies on the device and needs no answer.
    const auto load = AssetManager::LoadObject(shop), loadAtOnce = AssetManager::LoadObjectSync(shop), note = LoadNote(0);
    Wait(note);
    EXPECT_TRUE(manifest->KeepWaiting() && load->KeepWaiting());
    Wait(manifest);
    EXPECT_EQ(WidthOfBread(*Wait(load)), 2);
    EXPECT_EQ(WidthOfBread(*Wait(loadAtOnce)), 2);
    EXPECT_EQ(RequestsFor("/pictures"), 1u) << "the old one was never asked for";

    AssetManager::Clear();
    server = nullptr;
    Enter();
    EXPECT_EQ(WidthOfBread(*Wait(AssetManager::LoadObject(shop))), 2) << "the list stays on the device";
}

TEST_F(BundleTest, WithoutTheServersManifestDownloadsBeginAfterFiveSeconds) {
    StartClient();
    // Seven failures with their pauses take over 20 s, so the manifest is still on its way when
    // the 5 s are over.
    server->Fail("AssetBundle", 500, 7);
    static double begun;
    begun = 0;
    AssetManager::settings.downloadStarted += [](std::string url) {
        // Notes when the download of "places" starts; other downloads, such as the manifest's, do
        // not count.
        if (url.find("/places") != url.npos) begun = Time::Real();
    };
    const double start = Time::Real();
    AssetManager::LoadRemoteManifest("AssetBundle");
    EXPECT_EQ(WidthOfBread(*Wait(AssetManager::LoadObject(shop))), 1);
    // The tolerance of 0.2 s is four frames.
    EXPECT_NEAR(begun - start, 5, 0.2);
}

TEST_F(BundleTest, WhatIsInUseStaysWhenTheServerChanges) {
    StartClient();
    const auto old = Wait(AssetManager::LoadObject(shop));
    BakeWhiteBread();
    ASSERT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error, "");
    const auto fresh = Wait(AssetManager::LoadObject(shop));
    EXPECT_EQ(WidthOfBread(*fresh), 2);
    // Both versions are open side by side, and the old template keeps its own picture.
    EXPECT_EQ(WidthOfBread(*old), 1);
    // Gives back through the load, which knows its own version of the bundle, whereas by now the
    // name leads to the new one.
    old->bundle->Release();
    Until([&] { return !old->GetObject(); });
    // Three seconds, in which nothing that the new version needs may close along with the old one.
    Frames(60);
    EXPECT_EQ(WidthOfBread(*fresh), 2);
    EXPECT_EQ(OpenBundles(), 3u) << "the frames have not changed";
    AssetManager::UnloadAsseBundle("places");
    Until([] { return OpenBundles() == 0; });
}

// The yard lies on this device and is open while the west waits for the manifest, by which that needs the south, too.
TEST_F(BundleTest, WhatIsOpenWaitsForAllThatTheServersNewVersionsNeed) {
    Write("assets/yard/gate.prefab", R"({ "components": [{ "Gate": { "other": "west/gate.prefab" } }] })");
    Write("assets/west/gate.prefab", R"({ "components": [{ "Gate": {} }] })");
    Write("assets/south/gate.prefab", R"({ "components": [{ "Gate": {} }] })");
    StartClient();
    // Fetches the yard alone; the west, which it needs, is not on the device yet.
    Wait(AssetManager::UpdateBundle("yard"));
    Write("assets/west/gate.prefab", R"({ "components": [{ "Gate": { "other": "south/gate.prefab" } }] })");
    UpdateServer();
    server->Fail("AssetBundle", 500);
    const auto manifest = AssetManager::LoadRemoteManifest("AssetBundle");
    const auto load = AssetManager::LoadObject({"yard", "gate"});
    // Just the yard is open: the west has to be downloaded, and that waits for the server's
    // manifest.
    Until([] { return OpenBundles() == 1; });
    ASSERT_TRUE(manifest->KeepWaiting());
    ASSERT_TRUE(Wait(load)->GetObject()) << load->error;
    const Ref<SceneObject> west = load->GetObject<SceneObject>()->GetComponent<Gate>()->other;
    ASSERT_TRUE(west);
    // By the packaged manifest the west needs nothing. This reference is set only if the south was
    // opened by the new one.
    EXPECT_TRUE(west->GetComponent<Gate>()->other);
    Frames(60);
    EXPECT_EQ(OpenBundles(), 3u) << "the yard holds them all";
    AssetManager::UnloadAsseBundle("yard");
    Until([] { return OpenBundles() == 0; });
}

TEST_F(BundleTest, WhatBundlesOfScriptsReferToStaysOpen) {
    StartClient();
    Wait(AssetManager::UpdateBundle("places"));
    // Opened past the manager, which holds nothing for it.
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(CachedFile("places"));
    // None of them has an asset of this name, which is no error. The loads only serve to open the
    // bundles and hold them.
    for (const char* needed : {"pictures", "frames", "notes0"}) ASSERT_EQ(Wait(AssetManager::LoadObject({needed, "any"}))->error, "");
    const Ref<SceneObject> made = bundle->LoadAsset<SceneObject>("shop");
    for (const char* needed : {"pictures", "frames", "notes0"}) AssetManager::UnloadAsseBundle(needed);
    Frames(60);
    AssetManager::UnloadAllUnUsedAssetBundle();
    EXPECT_TRUE(made->GetComponent<Shelf>()->sprites[0] && made->GetComponent<Shelf>()->sprites[1]);
    // The script's own bundle, "pictures" and "frames", to which its template refers.
    EXPECT_EQ(OpenBundles(), 3u) << "the notes are closed";
    bundle->Unload(true);
    Until([] { return OpenBundles() == 0; });
}

TEST_F(BundleTest, NobodyWaitsForWhatOnlyAForgedListNames) {
    StartClient();
    Wait(AssetManager::UpdateBundle("notes0"));
    const std::string hash = AssetManager::GetManifest()->GetAssetBundleHash("notes0").ToString();
    // The hash of notes0 is the true one, so its cached file is found. Only its need, which the
    // server does not have, is invented.
    Write("data/AssetCache/AssetBundle", ManifestOf({{"notes0", hash, {"nowhere"}}, {"nowhere", std::string(32, 'a'), {}}}));
    AssetManager::Clear();
    Enter();
    const double start = Time::Real();
    AssetManager::LoadRemoteManifest("AssetBundle"); // from the true server
    EXPECT_EQ(Wait(LoadNote(0))->error, "");
    // Less than the 5 s after which downloads begin without the server's manifest: the load does
    // not sit out that limit.
    EXPECT_LT(Time::Real() - start, 5);
    ReleaseNote(0);
    Until([] { return OpenBundles() == 0; });
}

// Whether each bundle needs the next one or all others.
TEST_F(BundleTest, AForgedListWithoutEndHoldsNobodyUp) {
    StartClient();
    const std::string hash = AssetManager::GetManifest()->GetAssetBundleHash("notes0").ToString();
    Wait(AssetManager::UpdateBundle("notes0"));
    // First a ring of 30,000 in which each needs the next, so one chain leads through all. Then
    // 900 that each need the 899 others, which makes 809,100 needs.
    for (const auto& [count, needs] : {std::pair{30'000, 1}, {900, 899}}) {
        std::vector<AssetBundleManifest::Bundle> bundles;
        for (int i = 0; i < count; ++i) {
            // Starting at 10000 gives all names five digits, so their order as text is that of the
            // numbers. A list out of order would be rejected.
            bundles.push_back({std::to_string(10'000 + i), std::string(32, 'a'), {}});
            // The remainder closes the ring: with 30,000 bundles, 39999 needs 10000 again.
            for (int next = 1; next <= needs; ++next) bundles.back().dependencies.push_back(std::to_string(10'000 + (i + next) % count));
        }
        bundles.push_back({"notes0", hash, {"10000"}});
        Write("data/AssetCache/AssetBundle", ManifestOf(bundles));
        AssetManager::Clear();
        Enter();
        const Ref<WaitLoadObject> load = LoadNote(0);
        AssetManager::LoadRemoteManifest("AssetBundle"); // from the true server
        EXPECT_EQ(Wait(load)->error, "");
    }
}

// From such names and hashes would come paths.
TEST_F(BundleTest, ListsWithNamesThatLeadElsewhereAreDamaged) {
    StartClient();
    const std::string hash(32, 'a');
    // Each of the others breaks one rule: a name that climbs out of the folder, an absolute one, a
    // hash that is a path, and names out of order.
    const std::vector<AssetBundleManifest::Bundle> lists[] = {
        {{"a", hash, {}}, {"b/c", hash, {}}}, // the only good one
        {{"../../settings.json", hash, {}}},  {{"/etc/x", hash, {}}},
        {{"a", "x/../../settings.json", {}}}, {{"b", hash, {}}, {"a", hash, {}}},
    };
    for (const auto& list : lists) {
        Write("out/server/AssetBundle", ManifestOf(list));
        // Compares addresses, so it is true for the first list alone.
        const bool isGood = &list == lists;
        EXPECT_EQ(Wait(AssetManager::LoadRemoteManifest("AssetBundle"))->error.empty(), isGood) << list[0].name << list[0].hash;
        // The good list has two entries and is taken in the first round. It has to come first, as
        // it is what must stay in use when the others are rejected.
        EXPECT_EQ(AssetManager::GetManifest()->bundles.size(), 2u);
    }
}

TEST_F(BundleTest, ScenesOpenOnceTheirBundleIsThere) {
    Write("assets/scenes/Town.scene", R"({ "objects": [{ "name": "Well" }] })");
    StartClient();
    for (const bool atOnce : {false, true}) {
        // Names the scene by its whole path with capitals, and it is found all the same.
        const AssetID town("scenes/map/town", "Assets/Scenes/Town.scene");
        const auto load =
            atOnce ? AssetManager::LoadLevelSync(town, LoadSceneMode::Additive) : AssetManager::LoadLevel(town, LoadSceneMode::Additive);
        // The round at once comes second, when the first has already brought the bundle, so its
        // load is complete on return.
        EXPECT_EQ(load->GetProgress(), atOnce ? 1 : 0);
        Wait(load);
        ASSERT_TRUE(SceneObject::Find("Well"));
        SceneManager::UnloadSceneAsync(SceneManager::GetSceneByName("Town"));
        // The scene has to be gone before the next round, or the old well would be found there.
        Frames(2);
        EXPECT_FALSE(SceneObject::Find("Well"));
    }
    bool isTold = false;
    AssetManager::LoadLevel({"nowhere", "x"}, LoadSceneMode::Additive, [&] { isTold = true; });
    EXPECT_TRUE(isTold) << "in every case";
}

TEST_F(BundleTest, OnlyFilesOfTheBundleItselfServeInPlaceOfItsVersion) {
    StartClient();
    const BundleFiles& files = AssetManager::Loader().files;
    const Hash128 old = Hash128::Parse("0123456789abcdef0123456789abcdef"), wanted = Hash128::Parse("ffffffffffffffffffffffffffffffff");
    // The path of this file begins with that of "ui/main", but it belongs to another bundle and
    // must not serve for it.
    Engine::FileWriter::Write(files.GetCachePath("ui/main-menu", old), "");
    EXPECT_EQ(files.GetLocalPathIgnoreHash("ui/main", wanted), "");
    Engine::FileWriter::Write(files.GetCachePath("ui/main", old), "");
    EXPECT_EQ(files.GetLocalPathIgnoreHash("ui/main", wanted), files.GetCachePath("ui/main", old));
    // For names that are empty, absolute or lead out of the folder there is no path at all.
    for (const char* name : {"../x", "a/../../x", "/etc/x", ""}) EXPECT_EQ(files.GetCachePath(name, old), "");
    EXPECT_NE(AssetManager::UpdateBundle("../x", old)->error, "");
    EXPECT_TRUE(files.ExistedInStreaming("AssetBundle\\AssetBundle"));

    EXPECT_EQ(files.LoadVersion().size(), 8u) << "the packaged one";
    files.SaveVersion("7");
    EXPECT_EQ(files.LoadVersion(), "7");
    // This removes the saved version, too, so the packaged one counts again.
    files.ClearCache();
    EXPECT_NE(files.LoadVersion(), "7");
}

TEST_F(BundleTest, SizesComeFromTheServer) {
    StartClient();
    server->Fail("file_info.txt", 404);
    const auto failed = AssetManager::LoadFileInfo();
    // While the first request is under way, a second call gets the same load.
    EXPECT_EQ(AssetManager::LoadFileInfo(), failed);
    EXPECT_EQ(Wait(failed)->error, "Http error code: 404");
    const auto load = Wait(AssetManager::LoadFileInfo());
    EXPECT_EQ(load->error, "");
    EXPECT_EQ(static_cast<uintmax_t>(load->fileInfo->GetSize("notes1")), std::filesystem::file_size(options.out / "server/notes1"));
    EXPECT_FALSE(AssetManager::LoadFileInfo()->KeepWaiting());
    // The failed request and the one that succeeded. The last call above was answered from what is
    // already there.
    EXPECT_EQ(server->Requests().size(), 2u);

    const auto info = New<AssetBundleFileInfo>();
    // In turn a name without a size, a size that is no number, one too large for an int, and a
    // name given twice.
    for (const char* bad : {"a 10 b", "a ten", "a 99999999999", "a 1 a 1"}) EXPECT_FALSE(info->Parse(bad)) << bad;
    EXPECT_FALSE(info->IsLoaded());
    EXPECT_TRUE(info->Parse("a 10\r\n\nb  -20\n"));
    // The unknown "c" counts as 0, so the sum is the size of "b". Empty lines, double spaces and a
    // minus sign are all accepted.
    EXPECT_EQ(info->GetSize("b") + info->GetSize("c"), -20);
}

TEST(AssetIDTest, ReadsItsText) {
    // The first colon separates the bundle from the asset, whose name may contain more of them.
    EXPECT_EQ(AssetID::Parse("ui/main:icon:big"), AssetID("ui/main", "icon:big"));
    EXPECT_TRUE(AssetID::Parse(":icon").IsEmpty() && AssetID::Parse("").IsEmpty());
    // What is read from an empty text equals its like but not a default ID, so `IsEmpty` is the
    // way to ask for emptiness.
    EXPECT_TRUE(AssetID::Parse("") == AssetID::Parse("") && AssetID::Parse("") != AssetID());
    EXPECT_THROW(AssetID::Parse("icon"), Engine::FormatError);
    EXPECT_EQ(AssetID("a", "b").ToString(), "a: b");
    EXPECT_EQ(AssetID("a", "b").GetHashCode(), AssetID("a", "b").GetHashCode());
    // Capitals count when IDs are compared, although a bundle finds its assets without regard to
    // them.
    EXPECT_FALSE(AssetID("a", "b") == AssetID("a", "B"));
}

} // namespace
