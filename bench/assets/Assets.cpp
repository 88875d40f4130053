/*
 * Measures the asset path of a client: pooled objects, loads from bundles on the device, downloads
 * while frames run, and the unpacking of a first start. Those that need a client make a Player,
 * which builds a small project and serves its bundles, and then drive it by running frames until
 * the waits are over. Where smoothness matters the longest single frame is reported, not the sum.
 * The plain side does the same work directly, without the manager.
 */
#include "Benchmark.h"
#include "assets/AssetManager.h"
#include "assets/Player.h"
#include "assets/pools/SceneObjectPool.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/data/ZipReader.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Instantiate.h"
#include "ui/start/UnzipAssetBundle.h"

#include <stb/stb_image_write.h>

#include <algorithm>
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

// The longest frame until all is over, in milliseconds.
template <class W> double Finish(const std::vector<Ref<W>>& waits) {
    // Waits are taken one after another, but each frame serves all of them, so those that end
    // meanwhile cost no further frame. If nothing has to wait, the result is 0.
    double longest = 0;
    for (const Ref<W>& wait : waits)
        while (wait->KeepWaiting()) longest = std::max(longest, Milliseconds(&Frame::Run));
    return longest;
}

} // namespace

// 50 objects from a warm pool and back, against a new copy and its end.
BENCHMARK("assets/spawn", "us") {
    const Ref<SceneObject> model = New<SceneObject>("model");
    // Counting starts at 1 because the model itself is the first of the 50 objects.
    for (int i = 1; i < 50; ++i) New<SceneObject>("part")->transform->SetParent(model->transform, false);
    SceneObjectPool& pool = SceneObjectPool::Instance();
    benchmark.Compare([&] { pool.Free(pool.Spawn(model.Get()).Get()); },
                      [&] {
                          // Destruction and sweep belong to the measured cost, as they are the
                          // counterpart of giving the object back to the pool.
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
    // All bundles are fetched before the timing starts, so that the network has no part in it. The
    // paths of the downloaded files then serve the plain side.
    std::vector<Ref<BundleDownload>> downloads;
    for (int i = 0; i < count; ++i) downloads.push_back(AssetManager::UpdateBundle(nameOf(i)));
    Finish(downloads);
    std::vector<std::string> files;
    for (const Ref<BundleDownload>& download : downloads) files.push_back(download->path);

    benchmark.Compare(
        [&] {
            std::vector<Ref<WaitLoadObject>> loads;
            for (int i = 0; i < count; ++i) loads.push_back(AssetManager::LoadObject({nameOf(i), "note"}));
            Finish(loads);
            // Every call gives up what it loaded, so that the next one starts from the files again
            // and not from bundles still held.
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
        // The fixed seed gives the same pixels in each run. Noise hardly compresses, so a picture
        // stays near its raw size of 1024 * 1024 * 4 bytes, about 4 MB.
        std::mt19937 random(1);
        std::vector<uint32_t> pixels(width * width);
        for (int i = 0; i < bundles * pictures; ++i) {
            std::ranges::generate(pixels, random);
            // Four pictures share a bundle: number 7 becomes pictures1/3.png.
            const fs::path path = assets / bundleOf(i / pictures) / (std::to_string(i % pictures) + ".png");
            fs::create_directories(path.parent_path());
            stbi_write_png(path.c_str(), width, width, 4, pixels.data(), 0);
        }
    });
    // Nothing has been downloaded yet, so the frames that follow carry the whole way from the
    // server to the loaded object. Only these frames are timed, not the requests.
    std::vector<Ref<WaitLoadObject>> loads;
    for (int i = 0; i < bundles * pictures; ++i)
        loads.push_back(AssetManager::LoadObject({bundleOf(i / pictures), std::to_string(i % pictures)}));
    const double longest = Finish(loads);

    const fs::path copy = client.folder / "copy";
    // Does in one go what the manager spreads over frames: digest, write, open, load. The digest
    // enters the condition, so that its result is used. The same file is written anew for each
    // bundle, which is unloaded only with the client.
    const auto loadAtOnce = [&](const std::string& body) {
        const auto hash = Digest::Md5(body);
        FileWriter::Write(copy, body);
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(copy);
        for (int i = 0; i < pictures; ++i)
            if (hash == decltype(hash)() || !bundle->LoadAsset(std::to_string(i))) std::abort();
    };
    double longestAtOnce = 0;
    for (int i = 0; i < bundles; ++i) {
        // Read outside the timing, since the body stands for one that has just arrived.
        const std::string body = Files::Read(client.folder / "out/server" / bundleOf(i));
        longestAtOnce = std::max(longestAtOnce, Milliseconds([&] { loadAtOnce(body); }));
    }
    benchmark.Report(longest, longestAtOnce);
}

// The main thread's work in the longest frame of a first start that unpacks 40 MB in 200 files, against unpacking them in one frame.
BENCHMARK("assets/unpacking", "us") {
    constexpr int count = 200, size = 200'000;
    // 200 files of 200,000 bytes make the 40 MB. Each lies in a folder of its own and so in its
    // own bundle.
    const auto write = [](const fs::path& assets) {
        std::mt19937 random(1);
        for (int i = 0; i < count; ++i) {
            std::string bytes(size, '\0');
            std::ranges::generate(bytes, [&] { return static_cast<char>(random()); }); // bundles are compressed already
            FileWriter::Write(assets / ("notes" + std::to_string(i)) / "note.bytes", bytes);
        }
    };
    const Player client(write, R"("archives": { "first.zip": ["*"] })");
    // Counts the processor time of this thread only, so work on other threads and time spent
    // waiting do not add to a frame.
    const auto microseconds = [](const auto& work) {
        const double start = Benchmark::MicrosecondsSpent();
        work();
        return Benchmark::MicrosecondsSpent() - start;
    };

    bool isOver = false;
    Client::UnzipAssetBundle unzip;
    // The start counts as a frame too, as it also runs on the main thread. The callback sets the
    // flag that ends the loop below.
    double longest = microseconds([&] { unzip.Start([&] { isOver = true; }); });
    while (!isOver) longest = std::max(longest, microseconds(&Frame::Run));
    // Without this file the unpacking did not complete, and its time would mean nothing.
    if (!fs::exists(client.folder / "data/AssetCache/unziped.txt")) std::abort();

    benchmark.Report(longest, microseconds([&] {
                         const ZipReader archive(client.folder / "out/package/first.zip");
                         for (const ZipReader::Entry& entry : archive.Entries())
                             entry.ExtractTo(client.folder / fs::path(entry.name).filename());
                     }));
}
