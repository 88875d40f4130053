#pragma once

#include <chrono>
#include <functional>
#include <thread>

// After so long tests give up: on a busy machine, or with sanitizers, what takes a moment elsewhere takes long, too.
constexpr std::chrono::minutes testPatience{3};

// Steps until the condition holds, with some time for servers and other threads in between.
inline bool StepUntil(const std::function<bool()>& condition, const std::function<void()>& step) {
    const auto end = std::chrono::steady_clock::now() + testPatience;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end) return false;
        step();
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}
