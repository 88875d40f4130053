#pragma once

#include <filesystem>

namespace Client {

// Scripts are downloaded, and servers name files, so both may only write where the client keeps its own data. Returns the path without
// links and "..". Raises if it leads elsewhere, to the folder itself, or to the client's settings and preferences.
std::filesystem::path InDataFolder(const std::filesystem::path& path);

// Servers name the files in "BundleCache" and "AssetCache", so a folder may stand where a file belongs. Whoever writes or deletes a file
// there passes its path through this function, which deletes such a folder. It does so in "DecryptLuaCache", too, but nowhere else.
std::filesystem::path FilePlace(const std::filesystem::path& path);

} // namespace Client
