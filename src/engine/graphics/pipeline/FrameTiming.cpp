/*
 * Times frames on the CPU and, where the extension exists, on the GPU, in a ring of 16 slots.
 * `BeginFrame`, `BeginDrawing` and `EndDrawing` must run in this order in each frame, and the last
 * one also fetches the GPU time of an older frame. `Capture` copies the finished timings, which
 * `GetLatestTimings` then hands out.
 */
#include "engine/graphics/pipeline/FrameTiming.h"

#include "engine/graphics/device/Context.h"
#include "engine/graphics/device/GL.h"

#include <algorithm>
#include <array>
#include <chrono>

namespace Engine {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kept = 16, delay = 2; // frames; the card's time is read `delay` frames later, so that nothing waits for it

struct Frame {
    FrameTiming timing;
    GLuint query = 0;
    bool isMeasured = false;
};
std::array<Frame, kept> frames;
int64_t current = 0; // number of the frame; its index is the remainder
Clock::time_point start;
std::array<FrameTiming, kept - delay - 1> captured; // without the one whose place the current frame takes
int capturedCount = 0;

Frame& At(int64_t number) { return frames[static_cast<size_t>(number % kept)]; }

} // namespace

void FrameTimingManager::BeginFrame() { start = Clock::now(); }

void FrameTimingManager::BeginDrawing() {
    static const bool canMeasure = Context::Has("GL_EXT_disjoint_timer_query");
    Frame& frame = At(current);
    frame.timing = {};
    if (!(frame.isMeasured = canMeasure)) return;
    // Each slot makes its query at its first use and takes it again 16 frames later.
    if (!frame.query) glGenQueries(1, &frame.query);
    glBeginQuery(GL_TIME_ELAPSED_EXT, frame.query);
}

void FrameTimingManager::EndDrawing() {
    Frame& frame = At(current);
    if (frame.isMeasured) glEndQuery(GL_TIME_ELAPSED_EXT);
    frame.timing.cpuFrameTime = std::chrono::duration<double, std::milli>(Clock::now() - start).count();
    // If this makes `current` 20, frame 17 is read below. The result of a newer one might not be
    // there yet, and the call would wait for it.
    if (++current <= delay) return;
    Frame& finished = At(current - 1 - delay);
    if (!finished.isMeasured) return;
    GLuint nanoseconds = 0;
    glGetQueryObjectuiv(finished.query, GL_QUERY_RESULT, &nanoseconds);
    finished.timing.gpuFrameTime = nanoseconds / 1e6;
}

void FrameTimingManager::Capture() {
    // After 3 frames only frame 0 is complete, so the count is 1. With `current` at 20 it is 13,
    // for frames 17 down to 5, as frame 20 takes the slot of frame 4.
    capturedCount = static_cast<int>(std::clamp<int64_t>(current - delay, 0, static_cast<int64_t>(captured.size())));
    for (int i = 0; i < capturedCount; ++i) captured[static_cast<size_t>(i)] = At(current - 1 - delay - i).timing;
}

int FrameTimingManager::GetLatestTimings(std::span<FrameTiming> out) {
    const auto count = std::min(out.size(), static_cast<size_t>(capturedCount));
    std::copy_n(captured.begin(), count, out.begin());
    return static_cast<int>(count);
}

} // namespace Engine
