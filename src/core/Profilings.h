#pragma once

#include <string_view>

namespace SrpEngine::Analyze {

enum class ProfilingLevel { Level1 = 1, Level2, Level3, Level4 }; // stages of a frame ... single scripts

// Named sections of a frame for the profiler, one inside the other. Each has a level of detail, and a setting limits the levels that are
// recorded. Each `Begin` needs an `End` with the same name and level.
struct Profilings {
    static inline ProfilingLevel maxProfillingLevel = {}; // 0: none. The render pipeline sets it in every frame

    static void Begin(std::string_view name, ProfilingLevel level) {
        if (level <= maxProfillingLevel) Open(name);
    }
    static void End(std::string_view name, ProfilingLevel level) {
        if (level <= maxProfillingLevel) Close(name);
    }

private:
    static void Open(std::string_view name);
    static void Close(std::string_view name); // the innermost one; a name that never began is an error
};

} // namespace SrpEngine::Analyze
