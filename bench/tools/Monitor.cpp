/*
 * Measures what the monitor's call hook adds to a script that calls an empty function 1,000 times.
 * Both cases share one state and one script function, so the hook is what differs.
 */
#include "Benchmark.h"
#include "script/State.h"
#include "tools/scripts/LuaMonitor.h"

using namespace Client;

namespace {

struct NoFiles : Script::Reader {
    std::optional<std::string_view> Read(std::string_view) override { return {}; }
};

} // namespace

BENCHMARK("tools/monitor", "us") { // 1,000 calls of a script with the monitor, against without
    NoFiles files;
    Script::State state(files);
    state.Run("local function idle() end function busy() for i = 1, 1000 do idle() end end", "benchmark");
    const Script::Function busy = state.Find("busy");
    const auto call = [&](bool isWatched) {
        state.SetCallHook(isWatched ? Script::CallHook(&LuaMonitor::TraceHandler) : Script::CallHook());
        const double start = Benchmark::MicrosecondsSpent();
        for (int i = 0; i < 100; ++i) {
            // Runs with and without the hook, so its cost is part of both numbers.
            LuaMonitor::Update();
            busy.Call();
        }
        // The mean of 100 rounds, each with 1,000 inner calls.
        return (Benchmark::MicrosecondsSpent() - start) / 100;
    };
    LuaMonitor::Update();
    benchmark.Report(call(true), call(false));
}
