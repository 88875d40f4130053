/*
 * Confines writes to the client's data folder and clears the way for cached files. InDataFolder
 * turns a requested path into one below that folder or raises; FilePlace then removes what blocks
 * a file in one of the caches and returns the path unchanged. Callers nest the two in this order,
 * as DownloadHandlerFile does.
 */
#include "core/files/DataFolder.h"

#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"

#include <stdexcept>

namespace Client {

namespace fs = std::filesystem;
using Engine::Application;
using Engine::Files;

fs::path InDataFolder(const fs::path& path) {
    const fs::path folder = Application::GetPersistentDataPath(), below = Files::Below(folder, path);
    if (below.empty()) throw std::invalid_argument("scripts may only write below the client's data folder, not to " + path.string());
    // Only the first part counts, so a "settings.json" in a sub-folder is allowed.
    const std::string first = Engine::ToLower(below.begin()->string()); // some devices ignore upper and lower case
    if (first == "settings.json" || first == "preferences.json")
        throw std::invalid_argument("only the client itself may write to " + path.string());
    return folder / below;
}

// Names may be scrambled, with a word before them.
static bool CanBeHadAgain(std::string_view folder) {
    // "AssetCache" and "x_AssetCache" match, but "MyAssetCache" doesn't, as the underscore is
    // required.
    for (const char* name : {"BundleCache", "AssetCache", "DecryptLuaCache"})
        if (folder == name || folder.ends_with(std::string("_") + name)) return true;
    return false;
}

fs::path FilePlace(const fs::path& path) {
    Engine::Debug::Guard("DataFolder", path.native(), [&] { // the caller notices if something stays in the way
        const fs::path data = Application::GetPersistentDataPath(), below = Files::Below(data, path);
        if (below.empty() || !CanBeHadAgain(below.begin()->native()) || below == *below.begin()) return;
        fs::path folder = data;
        // Walks down to the parent of the file. For "AssetCache/a/b", it checks "AssetCache", then
        // "AssetCache/a", and removes whichever exists without being a folder.
        for (const fs::path& part : below.parent_path())
            if (folder /= part; !fs::is_directory(folder)) fs::remove(folder);
        if (fs::is_directory(path)) Files::DeleteFolder(path);
    });
    return path;
}

} // namespace Client
