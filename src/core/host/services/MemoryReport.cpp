/*
 * Builds a text about running time, scene, script memory and engine memory, and writes it to a
 * file of its own. The public request normally waits before it collects, so the figures are those
 * of the later moment, not of the call. `isCollectGraphicMem` is the only state, and tells whether
 * such a wait is going on.
 */
#include "core/host/services/MemoryReport.h"

#include "core/Scheduler.h"
#include "core/host/GameRoot.h"
#include "engine/data/FileWriter.h"
#include "engine/object/text/DateTime.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/profiling/MemoryFigures.h"

namespace Client {

std::string MemoryReport::CollectMemoryInfo() {
    const GameRoot* root = GameRoot::Instance();
    // The count is in kilobytes, hence the division. Without a client root the figure is a bare 0.
    const std::string scripts = root ? Format("{0:0.0}MB", root->Collectgarbage("count") / 1024) : "0";
    // The shift rounds down to whole megabytes: 1572864 bytes give 1.
    const auto megabytes = [](int64_t bytes) { return Format("{0:0.0}MB", bytes >> 20); };
    return Format("游戏运行时间：{0}\n", Time::GetRealtimeSinceStartup()) +
           Format("当前Scene：{0}\t已进入场景时间:{1}\n\n", SceneManager::GetActiveScene().GetName(), Time::GetTimeSinceLevelLoad()) +
           Format("Lua内存：{0}\n", scripts) +
           Format("AllReserved:{0} Allocated:{1} Runheap:{2} RunheapReserved:{3}\n", megabytes(MemoryFigures::TotalReserved()),
                  megabytes(MemoryFigures::TotalAllocated()), megabytes(MemoryFigures::CollectedUsed()),
                  megabytes(MemoryFigures::CollectedSize()));
}

void MemoryReport::CollectMemoryInfo(const std::string& fileName, bool reportCrash) {
    // `exchange` sets the flag and returns its old value, so only a request that finds it false is
    // delayed. One that finds it true doesn't cancel the waiting one.
    if (std::exchange(isCollectGraphicMem, true)) return DoCollectMemoryInfo(fileName, reportCrash);
    Kestrom::Scheduler::Delay(
        [=] {
            // Cleared before the work, so that an exception there can't leave the flag set.
            isCollectGraphicMem = false;
            DoCollectMemoryInfo(fileName, reportCrash);
        },
        1);
}

void MemoryReport::DoCollectMemoryInfo(const std::string& fileName, bool reportCrash) {
    const std::string report = CollectMemoryInfo();
    if (reportCrash) Debug::LogError(report);
    try {
        // With "mem" at 14:05:09 the name is "mem_14_05_09.txt". There is no date in it, so the
        // same time on another day gives the same name.
        const std::string name = Format("{0}_{1:HH_mm_ss}.txt", fileName, DateTime::Now());
        FileWriter::Write(std::filesystem::path(Application::GetPersistentDataPath()) / "MemoryInfo" / name, report);
    } catch (const std::exception& error) {
        Debug::LogError(Format("[CollectMemoryInfo] Fail {0}", error.what()));
    }
}

} // namespace Client
