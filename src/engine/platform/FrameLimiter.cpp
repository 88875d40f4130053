#include "engine/platform/FrameLimiter.h"

#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace Engine {

void FrameLimiter::Wait() {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point due;
    if (Time::captureFramerate > 0) return;

    const int rate =
        Application::targetFrameRate > 0 ? Application::targetFrameRate : std::min(60, Screen::GetCurrentResolution().refreshRate);
    // Counted from when this frame was due, so that waking late does not add up; but a slow frame is not made up for.
    due = std::max(due + std::chrono::nanoseconds(1'000'000'000 / rate), Clock::now());
    std::this_thread::sleep_until(due);
}

} // namespace Engine
