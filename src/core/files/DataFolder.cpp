#include "core/files/DataFolder.h"

#include "engine/platform/Application.h"

#include <algorithm>
#include <stdexcept>

namespace Client {

std::filesystem::path InDataFolder(const std::filesystem::path& path) {
    namespace fs = std::filesystem;
    const fs::path folder = fs::weakly_canonical(fs::absolute(Engine::Application::GetPersistentDataPath()));
    const fs::path real = fs::weakly_canonical(fs::absolute(path));
    const auto [folderEnd, inside] = std::mismatch(folder.begin(), folder.end(), real.begin(), real.end());
    if (folderEnd != folder.end() || inside == real.end() || inside->empty())
        throw std::invalid_argument("scripts may only write below the client's data folder, not to " + path.string());
    return real;
}

} // namespace Client
