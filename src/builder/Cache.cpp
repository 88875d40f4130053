/*
 * Remembers between runs what files, assets and outputs were like, in a CBOR file named state,
 * next to files named by the keys of assets.
 */
#include "builder/Cache.h"

#include "engine/data/Digest.h"
#include "engine/data/FileWriter.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"

#include <set>

namespace Builder {

namespace fs = std::filesystem;
using namespace Engine;
using nlohmann::json;

std::string KeyOf(std::string_view text) { return Hex(Digest::Md5(text)); }

std::string FileDigests::Of(const std::string& path) {
    std::error_code error;
    const uint64_t size = fs::file_size(path, error);
    const int64_t time = fs::last_write_time(path, error).time_since_epoch().count();
    // A missing file has an empty digest, which isn't remembered.
    if (error) return "";
    {
        std::lock_guard guard(lock);
        const auto known = entries.find(path);
        // The content is read again only if size or time differ.
        if (known != entries.end() && known->second.size == size && known->second.time == time) return known->second.digest;
    }
    // Reads without the lock, so that other threads needn't wait. Two may digest the same file at
    // once, and the later entry replaces the earlier.
    const std::string digest = KeyOf(Files::Read(path));
    std::lock_guard guard(lock);
    entries[path] = {size, time, digest};
    return digest;
}

Cache::Cache(fs::path where) : folder(std::move(where)) {
    fs::create_directories(folder);
    if (!fs::exists(folder / "state")) return;
    // The last argument turns off exceptions, so broken content gives a discarded value.
    const json state = json::from_cbor(Files::Read(folder / "state"), true, false);
    if (state.is_discarded()) return; // everything is made anew
    state.at("files").get_to(files.entries);
    state.at("assets").get_to(assets);
    state.at("outputs").get_to(outputs);
}

void Cache::Save() {
    // Whatever no current asset uses is deleted, so the folder doesn't grow with each change.
    std::set<std::string> used = {"state"};
    for (const auto& [path, asset] : assets) used.insert(asset.key);
    for (const fs::directory_entry& file : fs::directory_iterator(folder))
        if (!used.contains(file.path().filename())) fs::remove(file);
    std::string state;
    json::to_cbor({{"files", files.entries}, {"assets", assets}, {"outputs", outputs}}, state);
    FileWriter::Write(folder / "state", state);
}

} // namespace Builder
