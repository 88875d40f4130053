/*
 * Measures bundles against plainer ways to hold the same content: loose files, a zip archive,
 * JSON, and loading all at once. Objects made here are turned into records, written to a bundle in
 * a temporary folder and loaded back by name. Loaded objects are ended and swept inside the timed
 * call where it repeats, so that each repetition has to make them again. The last benchmark
 * instead looks for the longest single step of the background loader.
 */
#include "Benchmark.h"
#include "builder/bundles/BundleWriter.h"
#include "builder/bundles/RecordWriter.h"
#include "engine/content/AssetBundle.h"
#include "engine/data/Files.h"
#include "engine/data/ZipReader.h"
#include "engine/data/ZipWriter.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/geometry/Sprite.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"
#include "support/TemporaryFolder.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <random>

using namespace Engine;
namespace fs = std::filesystem;

namespace {

// Wraps one object into an asset with a single record. Bytes, if there are any, go along as notes
// keyed by the object's address, so the object must live until the record is written.
Builder::Asset MakeAsset(const std::string& path, Object& object, std::string data = "") {
    Builder::ObjectNotes notes;
    if (!data.empty()) notes.data[&object] = std::move(data);
    return {path, 0, {Builder::RecordWriter::Write(object, notes)}};
}

void Write(Builder::BundleWriter& writer, const fs::path& path) {
    // The stream is a temporary, so the file is flushed and closed when the statement ends and can
    // be opened right after.
    std::ofstream(path, std::ios::binary) << writer.Finish([](const std::string&) { return ""; });
}

// Pixels that pack about as well as painted ones.
std::string MakePixels(size_t size, uint32_t seed) {
    std::mt19937 random(seed);
    std::string pixels(size, 0);
    // In every 512 bytes the first 64 are noise of 64 values, and the rest repeat the number of
    // their 4096-byte block. Byte 5000 is at 392 within its stretch and so becomes 5000 / 4096 =
    // 1.
    for (size_t i = 0; i < size; ++i) pixels[i] = static_cast<char>(i % 512 < 64 ? random() % 64 : i / 4096 % 256);
    return pixels;
}

double Milliseconds(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// 3,000 small assets and 200 pictures, 41 MB unpacked: as a bundle, as plain files, as an archive.
struct Assets : TemporaryFolder {
    std::vector<std::string> names;
    // Positions in the list of names, shuffled, so that all sides load in the same random order.
    std::vector<size_t> order;

    Assets() {
        Builder::BundleWriter bundle("all");
        ZipWriter archive(path / "all.zip");
        const auto add = [&](const std::string& name, Object& object, const std::string& bytes) {
            Builder::Asset asset = MakeAsset("assets/" + name, object, bytes);
            // Copied out before the asset is moved into the bundle, so that file, archive and
            // bundle hold the same bytes.
            const std::string file = asset.objects[0].values;
            names.push_back(name);
            std::ofstream(path / name, std::ios::binary) << file;
            archive.Add(name, file, DateTime());
            bundle.Add(std::move(asset));
        };
        for (int i = 0; i < 3000; ++i) {
            const Ref<Sprite> sprite = New<Sprite>();
            // The width differs from sprite to sprite, so no two records are the same.
            sprite->rect = {1, 2, static_cast<float>(i), 4};
            sprite->border = {1, 2, 3, 4};
            add("sprite" + std::to_string(i), *sprite, "");
        }
        // 200 pictures of 204,800 bytes make up the 41 MB almost alone. The temporary texture
        // lives until the call to add has returned.
        for (uint32_t i = 0; i < 200; ++i) add("picture" + std::to_string(i), *New<Texture2D>(), MakePixels(200 << 10, i));
        Write(bundle, path / "all");
        archive.Finish();
        for (size_t i = 0; i < names.size(); ++i) order.push_back(i);
        // A fixed seed, so that runs of the same program are comparable.
        std::ranges::shuffle(order, std::mt19937(1));
    }

    // Opens the bundle anew each time, so the cost of opening and checking is part of the result.
    // A missing asset aborts instead of looking fast.
    void LoadAll() const {
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(path / "all");
        for (size_t i : order)
            if (!bundle->LoadAsset(names[i])) std::abort();
        bundle->Unload(true);
        Objects::Sweep();
    }
};

// Opening with its check, finding by name and making the objects, against reading the bytes alone.
BENCHMARK("content/random/files", "ms") {
    const Assets assets;
    benchmark.Compare([&] { assets.LoadAll(); },
                      [&] {
                          for (size_t i : assets.order) Files::Read(assets.path / assets.names[i]);
                      });
}
BENCHMARK("content/random/zip", "ms") {
    const Assets assets;
    benchmark.Compare([&] { assets.LoadAll(); },
                      [&] {
                          ZipReader archive(assets.path / "all.zip");
                          // Uses positions and not names: names and archive entries were added
                          // together, so entry i belongs to name i as long as the archive keeps
                          // its order.
                          for (size_t i : assets.order) archive.Entries()[i].Read();
                      });
}

struct Lamp : ScriptBehaviour {
    ENGINE_TYPE(Lamp, ScriptBehaviour)
public:
    float range = 10, intensity = 1;
    Color color;
    std::string note;
};
// Only fields described here are known by name to the engine. A field added to the struct needs an
// entry as well.
ENGINE_DESCRIBE(Lamp) {
    type.Field("range", &Lamp::range).Field("intensity", &Lamp::intensity).Field("color", &Lamp::color).Field("note", &Lamp::note);
}

// A template of 10,000 objects with two components each, against the same from JSON.
BENCHMARK("content/objects/json", "ms") {
    constexpr int count = 10000;
    const TemporaryFolder folder;
    const Ref<SceneObject> root = SceneObject::Make("Root");
    nlohmann::json text;
    for (int i = 0; i < count; ++i) {
        const Ref<SceneObject> object = SceneObject::Make("Lamp" + std::to_string(i), root->transform);
        const auto x = static_cast<float>(i);
        object->transform->SetLocalPosition({x, 1, 2});
        object->AddComponent<Lamp>()->range = x;
        // Holds the values that differ between the objects. The other fields of a Lamp keep their
        // defaults on both sides.
        text.push_back({{"name", object->name}, {"localPosition", {x, 1, 2}}, {"Lamp", {{"range", x}}}});
    }
    Builder::BundleWriter writer("scene");
    writer.Add(MakeAsset("assets/root.prefab", *root));
    Write(writer, folder / "scene");
    // The source objects are ended once they are written, so that only the loaded ones remain.
    Objects::End(*root);
    // Turned into text beforehand, while parsing it is part of the timed work.
    const std::string file = text.dump();

    // Opened once and outside the timing, so what is measured is the making of objects and not the
    // reading of the file.
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(folder / "scene");
    benchmark.Compare(
        [&] {
            // Ends the loaded root straight away, as the JSON side does with the one it made.
            Objects::End(*bundle->LoadAsset("root"));
            Objects::Sweep();
        },
        [&] {
            const Ref<SceneObject> made = SceneObject::Make("Root");
            for (const auto& one : nlohmann::json::parse(file)) {
                const Ref<SceneObject> object = SceneObject::Make(one["name"], made->transform);
                const auto& position = one["localPosition"];
                object->transform->SetLocalPosition({position[0], position[1], position[2]});
                object->AddComponent<Lamp>()->range = one["Lamp"]["range"];
            }
            Objects::End(*made);
            Objects::Sweep();
        });
    bundle->Unload(true);
}

// The longest that the main thread stands still while 200 MB come in, against loading them at once.
BENCHMARK("content/longest-step", "ms") {
    constexpr uint32_t count = 100;
    const TemporaryFolder folder;
    Builder::BundleWriter writer("pictures");
    for (uint32_t i = 0; i < count; ++i)
        writer.Add(MakeAsset("assets/" + std::to_string(i) + ".png", *New<Texture2D>(), MakePixels(2 << 20, i)));
    Write(writer, folder / "pictures");

    const auto open = [&] { return AssetBundle::LoadFromFile(folder / "pictures"); };
    // Two separate bundles from one file, so that what the first has loaded does not spare the
    // second its work.
    const Ref<AssetBundle> first = open(), second = open();
    const double atOnce = Milliseconds([&] {
        for (const std::string& name : first->GetAllAssetNames()) first->LoadAsset(name);
    });
    ContentLoader::Start();
    std::vector<Ref<AssetBundleRequest>> requests;
    // All requests are made before the first step, and making them is not timed.
    for (const std::string& name : second->GetAllAssetNames()) requests.push_back(second->LoadAssetAsync(name));
    // The loop below watches only the last request and so counts on the loader finishing them in
    // the order asked. A step that ends sooner than the longest so far changes nothing.
    double longest = 0;
    while (!requests.back()->isDone) longest = std::max(longest, Milliseconds([] { ContentLoader::Step(); }));
    benchmark.Report(longest, atOnce);
    // The requests are let go before the loader stops, and the sweep comes last.
    requests.clear();
    ContentLoader::Stop();
    Objects::Sweep();
}

} // namespace
