#pragma once

#include <filesystem>

namespace Client {

// Scripts are downloaded, so they may only write where the client keeps its own data. Gives the path without links and "..", and raises for
// one that leads elsewhere, or to the folder itself.
std::filesystem::path InDataFolder(const std::filesystem::path& path);

} // namespace Client
