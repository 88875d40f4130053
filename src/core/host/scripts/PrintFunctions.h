#pragma once

#include <string>

namespace Script {
class State;
}

namespace Client {

// The scripts' own log functions: `print_log` (also `print`), `print_warning`, `print_error` and `c_print`. They accept any values, and
// write tables with their content.
struct PrintFunctions {
    static inline bool printTraceback = false;                 // all except `c_print` add where they were called, and in which scene
    static inline std::string engineSceneName, logicSceneName; // the second one and its number come from the scripts
    static inline int logicSceneID = 0;

    static void AddTo(Script::State& state);
};

} // namespace Client
