/*
 * Keeps the output folder in step with the build. Put notes each path as present and writes the
 * file unless key and size match the cache. RemoveOthers deletes whatever was not put, so it has
 * to run after the last Put.
 */
#include "builder/outputs/Outputs.h"

#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"

namespace Builder {

namespace fs = std::filesystem;
using namespace Engine;

// Removes files in the place of folders, and folders in the place of files, which earlier builds may have left.
static void MakeRoomFor(const fs::path& file) {
    if (fs::is_directory(file)) fs::remove_all(file);
    for (fs::path parent = file.parent_path(); parent.has_relative_path(); parent = parent.parent_path())
        if (fs::is_regular_file(parent)) fs::remove(parent);
}

const Cache::Output& Outputs::Put(const std::string& path, const std::string& key, const std::function<std::string()>& make) {
    present.insert(path);
    Cache::Output& output = cache.outputs[path];
    std::error_code error;
    // A missing file gives an error value as its size, so it is made again.
    if (output.key == key && fs::file_size(folder / path, error) == output.size) return output;
    // Made before anything is removed, so if this throws, the old file stays.
    const std::string content = make();
    MakeRoomFor(folder / path);
    FileWriter::Write(folder / path, content);
    cache.isChanged = true;
    return output = {key, content.size(), KeyOf(content)};
}

const Cache::Output& Outputs::Put(const std::string& path, const std::string& content) {
    return Put(path, KeyOf(content), [&] { return content; });
}

std::string Outputs::Read(const std::string& path) const { return Files::Read(folder / path); }

std::set<std::string> Outputs::PathsBelow(const std::string& subfolder) const {
    std::set<std::string> paths;
    // The slash keeps `server` from matching `server2/a`.
    for (const std::string& path : present)
        if (path.starts_with(subfolder + "/")) paths.insert(path.substr(subfolder.size() + 1));
    return paths;
}

void Outputs::RemoveOthers() {
    // Collected first, as deleting files during the iteration could disturb it.
    std::vector<fs::path> others;
    for (const std::string subfolder : {"package", "server"})
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder / subfolder))
            if (!entry.is_directory() && !present.contains(entry.path().lexically_relative(folder))) others.push_back(entry.path());
    for (const fs::path& file : others) fs::remove(file);
    cache.isChanged |= std::erase_if(cache.outputs, [this](const auto& output) { return !present.contains(output.first); }) > 0;
}

} // namespace Builder
