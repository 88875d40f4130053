#pragma once

#include <string>

namespace SrpEngine::Analyze {

// Shows in the profiler's report which script functions allocate. The scripts tell where calls begin and end, with the size of their heap
// in KB. In builds without profiler nothing happens.
struct LuaMemProflier {
    static inline bool Open = false;

    static void Begin(const std::string& className, const std::string& funcName, double memCount);
    static void End(const std::string& className, const std::string& funcName, double memCount);

    static void StartNewFrame();
    static void ReportToProflier(); // each call becomes a section: "Bag:Refresh (12.3KB)"
};

} // namespace SrpEngine::Analyze
