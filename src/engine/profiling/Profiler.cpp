/*
 * Records the nested sections of a frame and sums them up by name over many frames. `Begin`
 * appends a sample and puts its index on a stack, ending takes it off, and `EndFrame` adds the
 * samples to the totals and hands them to `LastFrame`. `KeepName` gives equal names one address,
 * by which the rest compares them. The shared lists have no lock, so all calls belong on one
 * thread.
 */
#include "engine/profiling/Profiler.h"

#include "engine/object/text/Format.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

namespace Engine {

namespace {

using Clock = std::chrono::steady_clock;

struct Total {
    int calls = 0;
    double length = 0, longest = 0;
};

std::vector<Sample> recorded, lastFrame;
// Indices, as pointers would break when `recorded` grows.
std::vector<size_t> open;                      // those of `recorded` that have not ended, the innermost last
std::unordered_map<const char*, Total> totals; // by name
Clock::time_point frameStart = Clock::now();

double Now() { return std::chrono::duration<double, std::milli>(Clock::now() - frameStart).count(); }

// In a function, as samplers are made before `main`.
const std::string& KeepName(std::string_view name) {
    // A set doesn't move its elements, so references to names stay valid while others are added.
    static std::set<std::string, std::less<>> names;
    const auto found = names.find(name);
    return found != names.end() ? *found : *names.emplace(name).first;
}

void CloseInnermost(double now) {
    Sample& sample = recorded[open.back()];
    sample.length = now - sample.start;
    open.pop_back();
}

} // namespace

Sampler::Sampler(std::string_view name) : name(KeepName(name)) {}

void Profiler::SetEnabled(bool on) {
    isEnabled = on && GetSupported();
    recorded.clear();
    // Its indices mean nothing once `recorded` is empty.
    open.clear();
    if (isEnabled) totals.clear();
}

void Profiler::Begin(const std::string& name) {
    open.push_back(recorded.size());
    recorded.push_back({name, static_cast<int>(open.size()) - 1, Now(), 0});
}

void Profiler::End(const std::string& name) {
    // Searches from the innermost, so a section inside itself ends its latest start. One that
    // began before recording was enabled isn't found and is ignored.
    const auto found = std::find_if(open.rbegin(), open.rend(), [&](size_t i) { return recorded[i].name.data() == name.data(); });
    if (found == open.rend()) return;
    const double now = Now();
    // With A, B and C open, ending B starts the count at 1 and closes C, then B, at the same time.
    for (auto count = found - open.rbegin(); count >= 0; --count) CloseInnermost(now);
}

void Profiler::BeginSample(std::string_view label) {
    if (isEnabled) Begin(KeepName(label));
}
void Profiler::EndSample() {
    if (isEnabled && !open.empty()) CloseInnermost(Now());
}

std::span<const Sample> Profiler::LastFrame() { return lastFrame; }

void Profiler::EndFrame() {
    if (!isEnabled) return;
    const double now = Now();
    while (!open.empty()) CloseInnermost(now);
    for (const Sample& sample : recorded) {
        Total& total = totals[sample.name.data()];
        ++total.calls;
        // A section inside itself counts twice: 5 ms around 3 ms of the same name add 8 ms.
        total.length += sample.length;
        total.longest = std::max(total.longest, sample.length);
    }
    // Reuses the memory of both lists. A span from `LastFrame` must not be used beyond this.
    lastFrame.swap(recorded);
    recorded.clear();
    frameStart = Clock::now();
}

std::string Profiler::Report() {
    std::vector<std::pair<std::string_view, Total>> lines(totals.begin(), totals.end());
    std::ranges::sort(lines, std::greater(), [](const auto& line) { return line.second.length; });
    std::string report;
    for (const auto& [name, total] : lines)
        report += Format("{0}: {1} calls, {2:0.000} ms, longest {3:0.000} ms\n", name, total.calls, total.length, total.longest);
    return report;
}

} // namespace Engine
