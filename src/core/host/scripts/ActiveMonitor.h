#pragma once

#include <string_view>

namespace Engine {
class SceneObject;
}

namespace Client {

// Finds objects that scripts show and hide again for nothing. Developers switch it on.
struct ActiveMonitor {
    static void Watch(bool isOn); // forgets earlier records
    // Called by components that appear and vanish with their object. Records the object, and where the scripts are.
    static void Record(Engine::SceneObject& object, bool isEnable, std::string_view reason) {
        if (isWatching) [[unlikely]]
            Add(object, isEnable, reason);
    }
    static void Statistics(); // logs the results and forgets the records

private:
    static inline bool isWatching = false;
    static void Add(Engine::SceneObject& object, bool isEnable, std::string_view reason);
};

} // namespace Client
