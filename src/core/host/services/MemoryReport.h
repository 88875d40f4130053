#pragma once

#include <string>

namespace Client {

// A short text about time, scene and memory, for whoever looks into a problem on a player's device. Tools may ask for it; the client
// itself never does.
struct MemoryReport {
    static inline bool isCollectGraphicMem = false; // a request is waiting

    static std::string CollectMemoryInfo();
    // Writes the report below `MemoryInfo/` in the persistent folder after a second; at once if another request waits already. It may also
    // go into the log, and so into crash reports.
    static void CollectMemoryInfo(const std::string& fileName, bool reportCrash);
    static void DoCollectMemoryInfo(const std::string& fileName, bool reportCrash); // now
};

} // namespace Client
