#pragma once

#include <string>

namespace SrpEngine::Analyze {

// Shows in the profiler's report which script functions allocate memory. The scripts report the begin and end of each call, with the size
// of their heap in KB. In builds without the profiler it does nothing.
struct LuaMemProflier {
    static inline bool Open = false;

    static void Begin(const std::string& className, const std::string& funcName, double memCount);
    static void End(const std::string& className, const std::string& funcName, double memCount);

    static void StartNewFrame();
    static void ReportToProflier(); // each call becomes a section: "Bag:Refresh (12.3KB)"
};

} // namespace SrpEngine::Analyze
