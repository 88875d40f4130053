#include "core/files/DataFolder.h"

#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"

#include <stdexcept>

namespace Client {

std::filesystem::path InDataFolder(const std::filesystem::path& path) {
    const std::filesystem::path folder = Engine::Application::GetPersistentDataPath(), below = Engine::Files::Below(folder, path);
    if (below.empty()) throw std::invalid_argument("scripts may only write below the client's data folder, not to " + path.string());
    const std::string first = Engine::ToLower(below.begin()->string()); // some devices ignore upper and lower case
    if (first == "settings.json" || first == "preferences.json")
        throw std::invalid_argument("only the client itself may write to " + path.string());
    return folder / below;
}

} // namespace Client
