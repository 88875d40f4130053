#include "engine/scene/Routine.h"

#include "Benchmark.h"
#include "engine/platform/Time.h"

using namespace Engine;

// 10,000 that wait for a moment far away, against closures that look at the clock.
BENCHMARK("scene/routines-waiting", "us") {
    constexpr int count = 10000;
    constexpr double farAway = 1e6;
    const auto wait = []() -> Routine { co_await Seconds(farAway); };
    RoutineGroup routines;
    std::vector<std::function<bool()>> closures;
    for (int i = 0; i < count; ++i) {
        routines.Start(wait());
        closures.push_back([due = Time::Game() + farAway] { return Time::Game() >= due; });
    }
    volatile int over = 0;
    benchmark.Compare([] { Routines::Step(); },
                      [&] {
                          for (const auto& isOver : closures) over = over + isOver();
                      });
}

// One that ends in its first step, against a closure that is made and called.
BENCHMARK("scene/routine-started", "ns") {
    constexpr int count = 1000;
    static volatile int sum = 0;
    const auto work = [](int value) -> Routine {
        sum = sum + value;
        co_return;
    };
    RoutineGroup routines;
    benchmark.Compare(
        [&] {
            for (int i = 0; i < count; ++i) routines.Start(work(i));
            Routines::Step();
        },
        [&] {
            for (int i = 0; i < count; ++i) {
                const std::function<void()> closure = [i, &routines, &work] { sum = sum + i; };
                closure();
            }
        },
        count);
}
