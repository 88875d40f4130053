#include "Benchmark.h"
#include "assets/AssetManager.h"
#include "assets/pools/SceneObjectPool.h"
#include "builder/Build.h"
#include "core/Scheduler.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "support/ContentServer.h"
#include "support/TemporaryFolder.h"

#include <stb/stb_image_write.h>

#include <chrono>
#include <random>

using namespace Kestrom;
namespace fs = std::filesystem;

namespace {

double Milliseconds(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// A client with a project whose bundles lie on a server.
struct Player {
    const TemporaryFolder folder;
    std::unique_ptr<ContentServer> server;

    explicit Player(const std::function<void(const fs::path& assets)>& writeAssets) {
        FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"], "packaged": [] })");
        writeAssets(folder / "assets");
        Builder::Build build({.project = folder.path, .out = folder / "out"});
        if (!build.Run()) throw std::runtime_error(build.mistakes.Errors().front());
        Debug::logEnabled = false;
        Application::Start({.package = folder / "out/package", .data = folder / "data"});
        ContentLoader::Start();
        Frame::At(Phase::Begin, "content", &ContentLoader::Step);
        Frame::At(Phase::Begin, "web", &Web::Step);
        Frame::AddSceneSteps();
        Frame::At(Phase::Frame, "assets", &AssetManager::Step);
        Scheduler::CheckInstance();
        server = std::make_unique<ContentServer>(folder / "out/server");
        AssetManager::settings.downloadingURL = server->Url();
        AssetManager::LoadLocalManifest("AssetBundle");
    }
    ~Player() {
        AssetManager::Clear();
        SceneManager::UnloadAll();
        ContentLoader::Stop();
        Frame::Clear();
        Objects::Sweep();
        Debug::logEnabled = true;
    }
    // The longest frame until all is over, in milliseconds.
    template <class W> static double Finish(const std::vector<Ref<W>>& waits) {
        double longest = 0;
        for (const Ref<W>& wait : waits)
            while (wait->KeepWaiting()) longest = std::max(longest, Milliseconds(&Frame::Run));
        return longest;
    }
};

} // namespace

// 50 objects from a warm pool and back, against a new copy and its end.
BENCHMARK("assets/spawn", "us") {
    const Ref<SceneObject> model = New<SceneObject>("model");
    for (int i = 1; i < 50; ++i) New<SceneObject>("part")->transform->SetParent(model->transform, false);
    SceneObjectPool& pool = SceneObjectPool::Instance();
    benchmark.Compare([&] { pool.Free(pool.Spawn(model.Get()).Get()); },
                      [&] {
                          DestroyNow(Instantiate(model).Get());
                          Objects::Sweep();
                      });
    pool.Clear();
    Objects::Sweep();
}

// An asset from each of 30 bundles on this device, frames without a pause between them, against opening the files directly.
BENCHMARK("assets/request", "us") {
    constexpr int count = 30;
    const auto nameOf = [](int number) { return "notes" + std::to_string(number); };
    const Player client([&](const fs::path& assets) {
        for (int i = 0; i < count; ++i) FileWriter::Write(assets / nameOf(i) / "note.txt", std::string(10000, 'x'));
    });
    std::vector<Ref<BundleDownload>> downloads;
    for (int i = 0; i < count; ++i) downloads.push_back(AssetManager::UpdateBundle(nameOf(i)));
    Player::Finish(downloads);
    std::vector<std::string> files;
    for (const Ref<BundleDownload>& download : downloads) files.push_back(download->path);

    benchmark.Compare(
        [&] {
            std::vector<Ref<WaitLoadObject>> loads;
            for (int i = 0; i < count; ++i) loads.push_back(AssetManager::LoadObject({nameOf(i), "note"}));
            Player::Finish(loads);
            for (int i = 0; i < count; ++i) AssetManager::UnloadAsseBundle(nameOf(i));
            AssetManager::UnloadAllUnUsedAssetBundle();
            Objects::Sweep();
        },
        [&] {
            for (const std::string& file : files) {
                const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(file);
                if (!bundle->LoadAsset("note")) std::abort();
                bundle->Unload(true);
            }
            Objects::Sweep();
        },
        count);
}

// The longest frame while 200 MB are downloaded, checked, written, opened and loaded, against doing so with each file at once when it has
// come.
BENCHMARK("assets/stream", "ms") {
    constexpr int bundles = 9, pictures = 4, width = 1024;
    const auto bundleOf = [](int number) { return "pictures" + std::to_string(number); };
    const Player client([&](const fs::path& assets) {
        std::mt19937 random(1);
        std::vector<uint32_t> pixels(width * width);
        for (int i = 0; i < bundles * pictures; ++i) {
            std::ranges::generate(pixels, random);
            const fs::path path = assets / bundleOf(i / pictures) / (std::to_string(i % pictures) + ".png");
            fs::create_directories(path.parent_path());
            stbi_write_png(path.c_str(), width, width, 4, pixels.data(), 0);
        }
    });
    std::vector<Ref<WaitLoadObject>> loads;
    for (int i = 0; i < bundles * pictures; ++i)
        loads.push_back(AssetManager::LoadObject({bundleOf(i / pictures), std::to_string(i % pictures)}));
    const double longest = Player::Finish(loads);

    const fs::path copy = client.folder / "copy";
    const auto loadAtOnce = [&](const std::string& body) {
        const auto hash = Digest::Md5(body);
        FileWriter::Write(copy, body);
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(copy);
        for (int i = 0; i < pictures; ++i)
            if (hash == decltype(hash)() || !bundle->LoadAsset(std::to_string(i))) std::abort();
    };
    double longestAtOnce = 0;
    for (int i = 0; i < bundles; ++i) {
        const std::string body = Files::Read(client.folder / "out/server" / bundleOf(i));
        longestAtOnce = std::max(longestAtOnce, Milliseconds([&] { loadAtOnce(body); }));
    }
    benchmark.Report(longest, longestAtOnce);
}
