#pragma once

#include "engine/scene/ScriptBehaviour.h"

#include <memory>

namespace Script {
class RoutineHost;
class State;
} // namespace Script

namespace Client {

// Functions of higher folders that the client root needs. `client/` fills them in before the first scene.
struct HostHooks {
    // Called for all subsystems, before the scripts of a game start and when the game ends. They raise no errors.
    static inline void (*begin)() = [] {};
    static inline void (*forget)() = [] {};

    // Information from the phone's SDK layer.
    static inline std::string (*getChannelID)() = [] { return std::string(); };
    static inline std::string (*getEncryptKey)() = [] { return std::string(); };
    static inline bool (*getOutlog)() = [] { return true; };
    static inline std::string (*getInitUrl)() = [] { return std::string(); };
    static inline std::string (*getInitData)() = [] { return std::string(); };
    static inline std::string (*getDeviceID)() = [] { return std::string(); };

    // Adds the types that scripts know to a new script state. The result runs the scripts' routines on the root.
    static inline std::unique_ptr<Script::RoutineHost> (*bindScripts)(Script::State& state, ScriptBehaviour& root) = nullptr;
};

} // namespace Client
