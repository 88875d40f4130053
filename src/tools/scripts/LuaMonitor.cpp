/*
 * Counts script calls through a hook and logs the functions that cause too many within a frame.
 * TraceHandler mirrors the scripts' call stack in callStack and, on a return, compares the running
 * total with the one noted at entry; Report stores heavy calls in reports. Update logs these and
 * resets the counters. FollowSwitch ties this to the script state: it starts both monitors when a
 * new state appears, then runs Update and, about every 30 seconds, the statistics.
 */
#include "tools/scripts/LuaMonitor.h"

#include "core/extensions/PlayerPrefHelper.h"
#include "core/host/GameRoot.h"
#include "core/host/scripts/ActiveMonitor.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <map>
#include <set>

namespace Client {

namespace {

struct CallInfo {
    std::string file, name;
    int line = 0, callsBefore = 0; // in this frame

    bool Is(const Script::CallEvent& event) const { return line == event.line && file == event.source && name == event.name; }
};
struct Heavy {
    std::string fileName, funName;
    int line = 0, callMethodTimes = 0;
    std::vector<std::string> callees;
};

constexpr size_t callMaxCount = 10000;
constexpr int warningCalls = 8000, heavyCallee = 1000;

std::vector<CallInfo> callStack;      // entries are reused, to keep their memory
size_t callIndex = 0, deepest = 0;    // calls that are open, and the most that were open in this frame
int calls = 0;                        // in this frame
std::map<std::string, Heavy> reports; // of this frame

const Script::State* watched = nullptr;
bool isWatching = false;
float nextStatistics = 0;

// The entries above a call are the latest calls at each deeper level.
void Report(const CallInfo& call, size_t index) {
    Heavy& heavy = reports[call.file + std::to_string(call.line)];
    heavy.fileName = call.file, heavy.funName = call.name, heavy.line = call.line;
    heavy.callMethodTimes = calls - call.callsBefore;
    std::set<std::string_view> names;
    // Starts at the call itself, which therefore heads its own list. Entries with a smaller
    // callsBefore are left from before this call, and a name already seen at a shallower level is
    // skipped.
    for (size_t i = index; i < deepest; ++i) {
        const CallInfo& callee = callStack[i];
        if (callee.callsBefore < call.callsBefore || !names.insert(callee.name).second) continue;
        // Counts all calls since the callee began: if it began at 3000 and the total is now 9000,
        // that is 6000.
        if (const int own = calls - callee.callsBefore; own > heavyCallee)
            heavy.callees.push_back(Format("{0},{1},{2}:{3}", callee.file, callee.line, callee.name, own));
    }
}

} // namespace

bool LuaMonitor::IsValid() { return GameRoot::Instance() && GameRoot::Instance()->GetLuaState(); }

void LuaMonitor::Start() {
    if (!IsValid()) return;
    // Gives callStack its size before the hook can write to it.
    Update();
    GameRoot::Instance()->GetLuaState()->SetCallHook(&TraceHandler);
    isWatching = true;
}

void LuaMonitor::Stop() {
    if (std::exchange(isWatching, false) && IsValid()) GameRoot::Instance()->GetLuaState()->SetCallHook({});
}

void LuaMonitor::TraceHandler(const Script::CallEvent& event) {
    // Keeps the index within callStack. At this depth returns are ignored as well, until Update
    // resets the index.
    if (callIndex >= callMaxCount) return;
    if (!event.isReturn) {
        CallInfo& call = callStack[callIndex++];
        call.file = event.source, call.name = event.name, call.line = event.line;
        // The call counts itself: entered at 100 and left at 8100, it has 8000 and is reported.
        call.callsBefore = calls++;
        deepest = std::max(deepest, callIndex);
        return;
    }
    while (callIndex > 0) {
        const CallInfo& call = callStack[--callIndex];
        if (!call.Is(event)) continue; // an error has ended this call
        if (calls - call.callsBefore >= warningCalls) Report(call, callIndex);
        return;
    }
}

void LuaMonitor::Update() {
    callStack.resize(callMaxCount);
    callIndex = deepest = 0;
    calls = 0;
    for (const auto& [key, heavy] : std::exchange(reports, {})) {
        std::string callees;
        for (const std::string& callee : heavy.callees) callees += callee + "   ";
        Debug::LogError(Format("lua代码写得太复杂：{0}, 费性能! 请及时处理! {1}, {2}, {3}, {4}", heavy.callMethodTimes, heavy.fileName,
                               heavy.line, heavy.funName, callees));
    }
}

void LuaMonitor::FollowSwitch() {
    const Script::State* state = IsValid() ? GameRoot::Instance()->GetLuaState() : nullptr;
    // Remembering the state makes this run once for each new state, and the switch is read only
    // then.
    if (std::exchange(watched, state) != state && state && PlayerPrefHelper::GetBool("is_local_windows_debug_exe_lua_profiler")) {
        Start();
        ActiveMonitor::Watch(true);
        nextStatistics = Time::GetRealtimeSinceStartup() + 30;
    }
    if (!isWatching) return;
    Update();
    if (Time::GetRealtimeSinceStartup() < nextStatistics) return;
    nextStatistics += 30;
    ActiveMonitor::Statistics();
}

void LuaMonitor::OnGameStop() {
    Stop();
    ActiveMonitor::Watch(false);
    // Lets the next game's state count as new, even if it has the same address.
    watched = nullptr;
}

} // namespace Client
