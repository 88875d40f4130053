/*
 * Checks how the bundles in a package's archives are unpacked into the cache when a client first
 * starts. The fixture writes a small project with two archives, Open starts the client and resets
 * the stored package version, and Run starts an unpacking and waits for its callback. The callback
 * counter, the marker file in the cache and the log tell how a run went.
 */
#include "assets/AssetsTest.h"
#include "engine/data/ZipWriter.h"
#include "engine/platform/PlayerPrefs.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/text/Text.h"
#include "ui/start/UnzipAssetBundle.h"

using namespace Kestrom;

namespace {

// A package with two archives of bundles.
struct FirstStartTest : AssetsTest {
    const std::filesystem::path cache = folder / "data/AssetCache", marker = cache / "unziped.txt";
    Client::UnzipAssetBundle unzip;
    int calls = 0;

    FirstStartTest() {
        Write("project.json", R"({ "company": "Us", "product": "Test", "version": "1.0", "roots": ["assets"],
                                   "archives": { "first.zip": ["icons"], "second.zip": ["ui_*"] } })");
        for (const char* picture : {"assets/icons/Bread.png", "assets/ui/shop/Sign.png"}) WritePicture(picture, 1, {{255, 0, 0, 255}});
    }
    void Open() {
        StartClient();
        PlayerPrefs::SetString("GameRootPackageVersion", "");
    }
    // Compares with the count from before, so that it also returns when Start calls back at once,
    // without a frame in between.
    void Run() {
        const int before = calls;
        unzip.Start([this] { ++calls; });
        Until([&] { return calls > before; });
    }
    size_t FilesInCache() const {
        size_t count = 0;
        for (const auto& file : std::filesystem::recursive_directory_iterator(cache)) count += file.is_regular_file();
        return count;
    }
};

TEST_F(FirstStartTest, UnpacksWhatThePackageBringsOnceForEachVersion) {
    Open();
    const Ref<SceneObject> layer = SceneObject::Make("UILayer");
    layer->AddComponent<Canvas>();
    std::string texts;
    unzip.Start([this] { ++calls; });
    const auto text = [&] { return layer->GetComponentInChildren<UI::Text>(); };
    EXPECT_EQ(text()->GetText(), "首次解压资源，请稍等【0%】（不消耗流量）");
    Until([&] { return calls == 1; });
    Frames(1);
    EXPECT_FALSE(text());
    EXPECT_EQ(Files::Read(marker), "2");
    EXPECT_EQ(FilesInCache(), 3u);
    EXPECT_TRUE(AssetManager::IsVersionCached("icons"));

    unzip.Start([this] { ++calls; });
    EXPECT_EQ(calls, 2) << "nothing to do";
    for (const std::filesystem::path& file : {marker, CachedFile("icons")}) {
        // Both paths become folders, which a plain write to a file could not replace. The stray
        // files named x would count in FilesInCache too.
        std::filesystem::remove(file);
        Engine::FileWriter::Write(file / "x", ""); // a folder in its place
    }
    PlayerPrefs::SetString("GameRootPackageVersion", "0.9");
    Run();
    EXPECT_EQ(FilesInCache(), 3u) << "the new version's own";
}

TEST_F(FirstStartTest, LetsPlayersInWhateverHappens) {
    Open();
    unzip.Start([this] { ++calls; });
    unzip.Dispose(); // as when the client is killed
    Frames(20);
    EXPECT_FALSE(calls || std::filesystem::exists(marker));

    // Without its prefixes this entry would land one folder above the cache, at data/x.txt, which
    // is the path checked below.
    ZipWriter climbing(options.out / "package/second.zip");
    climbing.Add("AssetBundle/..AssetBundle//x.txt", "x", DateTime::Now()); // which the cut makes "../x.txt"
    climbing.Finish();
    // Run returns only after the callback, so a broken archive still lets the player go on. The
    // marker stays away, and the next start tries the archives again.
    Run();
    EXPECT_NE(log.find("[UnZipAllFile] unzip fail second.zip"), log.npos);
    EXPECT_FALSE(std::filesystem::exists(folder / "data/x.txt") || std::filesystem::exists(marker));
    Write("out/package/first.zip", "no archive");
    Run();
    EXPECT_NE(log.find("[UnZipAllFile] unzip fail first.zip"), log.npos);
}

} // namespace
