/*
 * Times whole builds of generated projects. One project is built once from nothing and then again
 * into the same output folder, to see what an unchanged build costs. The other is a scene whose
 * lightmaps are baked for four suns at once or for one at a time, each bake in a fresh folder.
 * Repeated builds count with their shortest time, which disturbances affect least.
 */
#include "Benchmark.h"
#include "builder/Build.h"
#include "engine/data/FileWriter.h"
#include "support/TemporaryFolder.h"

#include <stb/stb_image_write.h>

#include <chrono>

using namespace Engine;

namespace {

// 3,000 sources in 30 folders: pictures, materials that refer to them, templates.
void WriteProject(const std::filesystem::path& folder) {
    FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"] })");
    for (int i = 0; i < 1000; ++i) {
        // Spreads the sources over 30 folders: number 31 becomes assets/1/31 with its three
        // endings.
        const std::string number = std::to_string(i), path = "assets/" + std::to_string(i % 30) + "/" + number;
        const std::string components = R"("components": [ { "Transform": { "localPosition": [)" + number + ", 0, 1] } } ]";
        // The material names the picture beside it, so the build has a reference to resolve for
        // each one.
        FileWriter::Write(folder / (path + ".material"), R"({ "Material": { "values": { "_MainTex": "./)" + number + R"(.png" } } })");
        FileWriter::Write(folder / (path + ".prefab"), "{ " + components + R"(, "children": [ { "name": "Part", )" + components + " } ] }");
        std::vector<uint32_t> pixels(64 * 64);
        // The factor i + 1 makes the pictures differ from one another. The unsigned product is cut
        // to 32 bits.
        for (size_t k = 0; k < pixels.size(); ++k) pixels[k] = static_cast<uint32_t>(k * k * static_cast<size_t>(i + 1));
        // The picture comes last because stb creates no folders; the files written before it have
        // brought theirs into being.
        stbi_write_png((folder / (path + ".png")).c_str(), 64, 64, 4, pixels.data(), 0);
    }
}

// Includes making the Build object. A failed build throws its first mistake, so it can never pass
// for a fast one.
double SecondsOfBuild(const Builder::BuildOptions& options) {
    const auto start = std::chrono::steady_clock::now();
    Builder::Build build(options);
    if (!build.Run()) throw std::runtime_error(build.mistakes.Errors().front());
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

} // namespace

// A build of 3,000 sources of which none has changed, against a clean one.
BENCHMARK("builder/unchanged", "s") {
    const TemporaryFolder folder;
    WriteProject(folder.path);
    const Builder::BuildOptions options{.project = folder.path, .out = folder / "out"};
    // The output folder is still empty here. This build fills it for the repetitions below, which
    // use the same options.
    const double clean = SecondsOfBuild(options);
    // Starting from the clean time means the reported value cannot exceed it.
    double unchanged = clean;
    for (int i = 0; i < 5; ++i) unchanged = std::min(unchanged, SecondsOfBuild(options));
    benchmark.Report(unchanged, clean);
}

// The light of four hours in a village of 200 houses, against four bakes of one hour each.
BENCHMARK("builder/hours", "s") {
    const std::string hours[] = {"5, 90", "60, 150", "40, 220", "10, 270"};
    // Takes a span, so that the same code bakes all hours or a single one. The scene is otherwise
    // the same.
    const auto bake = [&](std::span<const std::string> suns) {
        std::string lights, houses;
        for (const std::string& sun : suns)
            lights += std::string(lights.empty() ? "" : ", ") + R"({ "sun": [)" + sun + R"(, 0], "color": "#FFFFFF", "sky": "#8090A0" })";
        // Ten rows of 20 houses: number 45 stands at x = 45 % 20 * 5 - 48 = -23 and z = 45 / 20 *
        // 10 - 45 = -25. Each entry starts with a comma, since the ground comes before it in the
        // list.
        for (int i = 0; i < 200; ++i)
            houses += R"(, { "name": "House", "components": [{ "Transform": { "localPosition": [)" + std::to_string(i % 20 * 5 - 48) +
                      ", 2, " + std::to_string(i / 20 * 10 - 45) + R"(], "localScale": [3, 4, 6] } },
                { "MeshFilter": { "sharedMesh": "builtin/Cube" } }, { "MeshRenderer": {} }] })";
        // A new folder for each bake, so that no output of an earlier one can be reused.
        const TemporaryFolder folder;
        FileWriter::Write(folder / "project.json", R"({ "roots": ["assets"] })");
        FileWriter::Write(folder / "assets/village.scene",
                          R"({ "settings": { "lightmaps": { "bake": "Lightmaps", "lights": [)" + lights +
                              R"(] } }, "objects": [{ "name": "Main", "children": [{ "name": "Models", "children": [
                { "name": "Ground", "components": [{ "Transform": { "localScale": [10, 1, 10] } },
                    { "MeshFilter": { "sharedMesh": "builtin/Plane" } }, { "MeshRenderer": {} }] })" +
                              houses + "] }] }] }");
        return SecondsOfBuild({.project = folder.path, .out = folder / "out"});
    };
    double together = 1e9, apart = 1e9;
    for (int round = 0; round < 3; ++round) {
        together = std::min(together, bake(hours));
        // The four single bakes are added up within a round, and the smallest sum counts, not the
        // sum of the smallest.
        double sum = 0;
        for (const std::string& hour : hours) sum += bake({&hour, 1});
        apart = std::min(apart, sum);
    }
    benchmark.Report(together, apart);
}
