/*
 * Builds the content folder in a temporary project and opens its resources, which later calls
 * reuse for as long as that bundle lives.
 */
#include "Content.h"
#include "builder/Build.h"
#include "engine/data/FileWriter.h"
#include "engine/graphics/Squares.h"
#include "support/TemporaryFolder.h"

using namespace Engine;

void OpenContent() {
    Squares::OpenDevice();
    static WeakRef<AssetBundle> content; // goes with a client that a benchmark ends
    if (content) return;
    const TemporaryFolder folder;
    // Absolute, because the project file lies in the temporary folder, not beside the content.
    FileWriter::Write(folder / "project.json", R"({ "roots": [")" + std::filesystem::absolute("content").string() + R"("] })");
    Builder::Build build({.project = folder.path, .out = folder / "out"});
    if (!build.Run() || !Resources::Open(folder / "out/package/resources")) throw std::runtime_error("no content");
    content = &Resources::Bundle();
}
