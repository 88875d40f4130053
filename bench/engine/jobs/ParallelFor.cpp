/*
 * Tests 20,000 boxes against six planes, once through Jobs::ParallelFor and once in a plain loop.
 * Both write to the same results, so a job has to be finished before the loop begins. The first
 * benchmark counts the job until it is complete, the second only the call that starts it.
 */
#include "Benchmark.h"
#include "engine/jobs/Jobs.h"
#include "engine/jobs/NativeArray.h"

#include <array>
#include <chrono>
#include <cmath>
#include <span>
#include <thread>

using namespace Engine;

namespace {

struct Box {
    float center[3], extents[3];
};
using Planes = std::array<std::array<float, 4>, 6>;

bool IsInside(const Planes& planes, const Box& box) {
    for (const auto& plane : planes) {
        float distance = plane[3];
        // Adds up the distance of the box corner that lies furthest along the plane's normal;
        // below zero, the whole box is outside. For plane (1, 0, 0, 50) and extent 1, a centre at
        // x = -52 gives -1 and fails, while -51 gives 0 and passes.
        for (int axis = 0; axis < 3; ++axis) distance += plane[axis] * box.center[axis] + std::abs(plane[axis]) * box.extents[axis];
        if (distance < 0) return false;
    }
    return true;
}

// As many as a large scene asks for before it is drawn.
struct BoxTests {
    static constexpr int count = 20000;
    NativeArray<Box> boxes{count};
    NativeArray<bool> isInside{count};
    const Planes planes{{{1, 0, 0, 50}, {-1, 0, 0, 50}, {0, 1, 0, 50}, {0, -1, 0, 50}, {0, 0, 1, 0}, {0, 0, -1, 100}}};

    BoxTests() {
        // The three remainders have different prime periods, so no two boxes share a centre.
        for (int i = 0; i < count; ++i)
            boxes[i] = {{static_cast<float>(i % 173 - 86), static_cast<float>(i % 131 - 65), static_cast<float>(i % 211 - 60)}, {1, 1, 1}};
    }
    JobHandle Start() const {
        // The planes are copied, but boxes and results are only spans, so the BoxTests must
        // outlive the job.
        return Jobs::ParallelFor(count, 1024, [planes = planes, boxes = std::span(boxes), results = std::span(isInside)](int i) {
            results[i] = IsInside(planes, boxes[i]);
        });
    }
    void Loop() const {
        for (int i = 0; i < count; ++i) isInside[i] = IsInside(planes, boxes[i]);
    }
};

} // namespace

// Waited for at once, against a loop.
BENCHMARK("jobs/waiting", "us") {
    const BoxTests tests;
    benchmark.Compare([&] { tests.Start().Complete(); }, [&] { tests.Loop(); });
}

// What the main thread spends when the results are needed a frame later, against the loop.
BENCHMARK("jobs/starting", "us") {
    const BoxTests tests;
    constexpr int rounds = 500;
    double ours = 0, plain = 0;
    for (int i = 0; i < rounds; ++i) {
        const double start = Benchmark::MicrosecondsSpent();
        JobHandle job = tests.Start();
        // Stops the clock before the wait below, which counts for neither side.
        ours += Benchmark::MicrosecondsSpent() - start;
        while (!job.IsCompleted()) std::this_thread::sleep_for(std::chrono::microseconds(100));
        const double again = Benchmark::MicrosecondsSpent();
        tests.Loop();
        plain += Benchmark::MicrosecondsSpent() - again;
    }
    benchmark.Report(ours / rounds, plain / rounds);
}
