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
        const std::string number = std::to_string(i), path = "assets/" + std::to_string(i % 30) + "/" + number;
        const std::string components = R"("components": [ { "Transform": { "localPosition": [)" + number + ", 0, 1] } } ]";
        FileWriter::Write(folder / (path + ".material"), R"({ "Material": { "values": { "_MainTex": "./)" + number + R"(.png" } } })");
        FileWriter::Write(folder / (path + ".prefab"), "{ " + components + R"(, "children": [ { "name": "Part", )" + components + " } ] }");
        std::vector<uint32_t> pixels(64 * 64);
        for (size_t k = 0; k < pixels.size(); ++k) pixels[k] = static_cast<uint32_t>(k * k * static_cast<size_t>(i + 1));
        stbi_write_png((folder / (path + ".png")).c_str(), 64, 64, 4, pixels.data(), 0);
    }
}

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
    const double clean = SecondsOfBuild(options);
    double unchanged = clean;
    for (int i = 0; i < 5; ++i) unchanged = std::min(unchanged, SecondsOfBuild(options));
    benchmark.Report(unchanged, clean);
}
