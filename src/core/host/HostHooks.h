#pragma once

#include "engine/scene/ScriptBehaviour.h"

#include <memory>

namespace Script {
class RoutineHost;
class State;
} // namespace Script

namespace Client {

// What the client root needs of the folders above it. `client/` fills all this in before the first scene.
struct HostHooks {
    // Of all subsystems: before the scripts of a game start, and when the game ends. No error leaves them.
    static inline void (*begin)() = [] {};
    static inline void (*forget)() = [] {};

    // What the phone's SDK layer tells.
    static inline std::string (*getChannelID)() = [] { return std::string(); };
    static inline std::string (*getEncryptKey)() = [] { return std::string(); };
    static inline bool (*getOutlog)() = [] { return true; };
    static inline std::string (*getInitUrl)() = [] { return std::string(); };
    static inline std::string (*getInitData)() = [] { return std::string(); };
    static inline std::string (*getDeviceID)() = [] { return std::string(); };

    // Gives a new script state the types that scripts know. The result runs their routines on the root.
    static inline std::unique_ptr<Script::RoutineHost> (*bindScripts)(Script::State& state, ScriptBehaviour& root) = nullptr;
};

} // namespace Client
