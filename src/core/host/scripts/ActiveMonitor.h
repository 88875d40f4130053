#pragma once

#include <string_view>

namespace Engine {
class SceneObject;
}

namespace Client {

// Finds things that scripts show and hide again in vain. Developers switch it on.
struct ActiveMonitor {
    static void Watch(bool isOn); // begins anew
    // From those who appear and vanish with something: who they are, and where the scripts are.
    static void Record(Engine::SceneObject& object, bool isEnable, std::string_view reason) {
        if (isWatching) [[unlikely]]
            Add(object, isEnable, reason);
    }
    static void Statistics(); // into the log, and forgets all

private:
    static inline bool isWatching = false;
    static void Add(Engine::SceneObject& object, bool isEnable, std::string_view reason);
};

} // namespace Client
