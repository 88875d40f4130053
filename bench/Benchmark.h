#pragma once

#include <functional>
#include <string>
#include <vector>

// Each benchmark stands in bench/<area>/ and measures beside the plainest alternative:
//
//     BENCHMARK("scene/callbacks", "us") {
//         Crowd crowd(10000);
//         benchmark.Compare([&] { Callbacks::Frame(); }, [&] { crowd.WalkTree(); });
//     }
class Benchmark {
public:
    Benchmark(std::string name, std::string unit, void (*body)(Benchmark&));

    // Times both in turn over several rounds and prints the medians. One call counts as so many operations.
    void Compare(const std::function<void()>& ours, const std::function<void()>& plain, double operations = 1);
    // Prints what was measured otherwise, in the benchmark's unit.
    void Report(double ours, double plain);

    static double MicrosecondsSpent(); // by this thread, so that others do not count

    static void RunAll(const std::vector<std::string>& names);

private:
    std::string name, unit; // ns, us, ms or s; anything else with `Report` only
    void (*body)(Benchmark&);
};

#define BENCHMARK_JOIN(a, b) a##b
#define BENCHMARK_NAME(prefix, line) BENCHMARK_JOIN(prefix, line)
#define BENCHMARK(name, unit)                                                                                                              \
    static void BENCHMARK_NAME(Body, __LINE__)(Benchmark&);                                                                                \
    static Benchmark BENCHMARK_NAME(entry, __LINE__)(name, unit, &BENCHMARK_NAME(Body, __LINE__));                                         \
    static void BENCHMARK_NAME(Body, __LINE__)([[maybe_unused]] Benchmark & benchmark)
