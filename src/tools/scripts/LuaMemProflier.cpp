/*
 * Turns begin and end reports of script calls into nested profiler sections sized by heap growth.
 * Begin stacks a call in open; End pops it, turns its entry size into growth and moves it to
 * completed, which goes to frame when the outermost call ends. ReportToProflier then walks those
 * lists, so it must run before StartNewFrame clears them. A mismatch sets isError, which holds
 * back reports until StartNewFrame.
 */
#include "tools/scripts/LuaMemProflier.h"

#include "core/SRPEngine.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/profiling/Profiler.h"
#include "render/pipeline/VukRenderPipelineAsset.h"

#include <cmath>

namespace SrpEngine::Analyze {

namespace {

struct LuaMemInfo {
    std::string className, funcName;
    double memCount; // the heap's size at entry; at the end, its growth
    int depth;
};
using Calls = std::vector<LuaMemInfo>;

Calls open, completed;    // in the order of their ends; `completed` has those below the current outermost call
std::vector<Calls> frame; // one for each outermost call
double total = 0;         // growth by these
bool isError = false;

void Fail(const std::string& text) {
    isError = true;
    Debug::LogError("[LuaMemProflier] " + text);
}

// Removes the last call, and reports it with the calls below it.
double Report(Calls& calls, double precision) {
    // Calls are stored as they end, so the last entry is the caller, and siblings come out latest
    // first.
    const LuaMemInfo call = std::move(calls.back());
    calls.pop_back();
    // The call's share of all growth, scaled by the precision. With a total of 200 and a precision
    // of 100, a growth of 50 gives 25, while a growth of 1 gives 0.5 and no section. A zero total
    // gives no finite value and is skipped too.
    const double time = call.memCount / total * precision;
    if (!std::isfinite(time) || time < 1) return call.memCount;
    Profiler::BeginSample(Format("{0}:{1} ({2:0.0}KB)", call.className, call.funcName, call.memCount));
    while (!calls.empty() && calls.back().depth > call.depth) Report(calls, precision);
    Profiler::EndSample();
    return call.memCount;
}

} // namespace

void LuaMemProflier::Begin(const std::string& className, const std::string& funcName, double memCount) {
    if (Open && Profiler::GetSupported()) open.push_back({className, funcName, memCount, static_cast<int>(open.size())});
}

void LuaMemProflier::End(const std::string& className, const std::string& funcName, double memCount) {
    if (!Open || !Profiler::GetSupported()) return;
    if (open.empty()) return Fail(Format("stack已经为空! {0}:{1}", className, funcName));
    LuaMemInfo call = std::move(open.back());
    open.pop_back();
    if (call.className != className || call.funcName != funcName)
        return Fail(Format("stack异常! {0}:{1} --- {2}:{3}", className, funcName, call.className, call.funcName));
    // A heap of 500 at entry and 512 at the end gives 12, nested calls included.
    call.memCount = memCount - call.memCount;
    const double growth = call.memCount;
    completed.push_back(std::move(call));
    if (!open.empty()) return;
    frame.push_back(std::exchange(completed, {}));
    total += growth;
}

void LuaMemProflier::StartNewFrame() {
    if (!Open) return;
    open.clear(), completed.clear(), frame.clear();
    total = 0;
    isError = false;
}

void LuaMemProflier::ReportToProflier() {
    VukRenderPipelineAsset* asset = Open && !isError ? SRPEngine::GetPipelineAsset() : nullptr;
    if (!asset) return;
    for (Calls& calls : std::exchange(frame, {})) Report(calls, asset->analyzeSetting.luaMemorySetting.precisionRange.max);
}

} // namespace SrpEngine::Analyze
