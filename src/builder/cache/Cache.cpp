/*
 * Keeps what the last build knew in a folder, with the lists in the file `state` and each asset in
 * a file named by its key. The constructor leaves the lists empty if the state is absent, damaged
 * or of another version, and then everything counts as changed. `FileDigests` remembers digests by
 * path, and `Save` drops what is unused before it writes the state.
 */
#include "builder/cache/Cache.h"

#include "builder/bundles/Bytes.h"
#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"

#include <set>

namespace Builder {

namespace fs = std::filesystem;
using namespace Engine;

// Raise it when the form of the cache changes, or when the builder makes something else of the same descriptions.
static const std::string version = "10";

std::string KeyOf(std::string_view text) { return Hex(Digest::Md5(text)); }

// The set sorts the names, as a directory is listed in no fixed order. Only names count, so new
// content in one of the files leaves the text as it is.
static std::string NamesIn(const fs::path& folder) {
    std::set<std::string> names;
    for (const fs::directory_entry& file : fs::directory_iterator(folder)) names.insert(file.path().filename());
    std::string text;
    for (const std::string& name : names) text += name + "\n";
    return text;
}

std::string FileDigests::Of(const std::string& path) {
    std::error_code error;
    if (fs::is_directory(path, error)) return KeyOf(NamesIn(path));
    const uint64_t size = fs::file_size(path, error);
    const int64_t time = fs::last_write_time(path, error).time_since_epoch().count();
    if (error) return "";
    {
        // Held for the look-up only, so that threads can read and digest different files at the
        // same time.
        std::lock_guard guard(lock);
        const auto known = entries.find(path);
        if (known != entries.end() && known->second.size == size && known->second.time == time) return known->second.digest;
    }
    const std::string digest = KeyOf(Files::Read(path));
    std::lock_guard guard(lock);
    entries[path] = {size, time, digest};
    // Also set for a file that was merely touched: its digest is the same, but the new time has to
    // be saved.
    isChanged = true;
    return digest;
}

Cache::Cache(fs::path where) : folder(std::move(where)) {
    fs::create_directories(folder);
    if (!fs::exists(folder / "state")) return;
    std::string readVersion;
    try {
        const std::string state = Files::Read(folder / "state");
        ByteReader reader(state);
        // Read on its own, as the form of the rest depends on it.
        reader(readVersion);
        if (readVersion == version) reader(files.entries, assets, outputs);
    } catch (const std::exception&) {
        files.entries.clear(), assets.clear(), outputs.clear(); // so that everything is built again
    }
}

void Cache::Save() {
    if (!isChanged && !files.isChanged) return;
    std::set<std::string> usedFiles, usedArtefacts = {"state"};
    for (const auto& [path, asset] : assets) {
        usedArtefacts.insert(asset.key);
        usedFiles.insert(asset.files.begin(), asset.files.end());
    }
    std::erase_if(files.entries, [&](const auto& file) { return !usedFiles.contains(file.first); });
    for (const fs::directory_entry& file : fs::directory_iterator(folder))
        if (!usedArtefacts.contains(file.path().filename())) fs::remove(file);
    ByteWriter state;
    // Has to match the order in which the constructor reads.
    state(version, files.entries, assets, outputs);
    FileWriter::Write(folder / "state", state.bytes);
}

} // namespace Builder
