/*
 * Collects the benchmarks that static objects register before main, then runs those asked for, in
 * order of name. A comparison first finds how many calls fill a round, then times both sides in
 * turn and prints medians and their ratio. The mallopt calls and the sealing of types come before
 * the first benchmark body.
 */
#include "Benchmark.h"

#include "engine/object/Type.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <malloc.h>
#include <map>
#include <stdexcept>

namespace {

constexpr int rounds = 9;
constexpr double roundSeconds = 0.02;

// A static inside the function exists from its first use, so static entries in other source files
// can register in whatever order they are initialised.
std::vector<Benchmark*>& All() {
    static std::vector<Benchmark*> all;
    return all;
}

double Seconds(const std::function<void()>& work, int times) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// How often to call, so that a round can be timed. Warms up, too.
int TimesARound(const std::function<void()>& work) {
    // A call of 3 ms gives batches of 3, 6 and 12 ms, and 4 is returned, the first count beyond 10
    // ms.
    for (int times = 1;; times *= 2)
        if (Seconds(work, times) > roundSeconds / 2) return times;
}

// Takes a copy, since nth_element reorders it. Nine values give the one at index 4; an empty list
// is not allowed.
double Median(std::vector<double> values) {
    std::ranges::nth_element(values, values.begin() + values.size() / 2);
    return values[values.size() / 2];
}

} // namespace

Benchmark::Benchmark(std::string name, std::string unit, void (*body)(Benchmark&))
    : name(std::move(name)), unit(std::move(unit)), body(body) {
    All().push_back(this);
}

void Benchmark::Compare(const std::function<void()>& ours, const std::function<void()>& plain, double operations) {
    static const std::map<std::string, double> units = {{"ns", 1e9}, {"us", 1e6}, {"ms", 1e3}, {"s", 1}};
    // For "us" and 30 operations this is 1e6 / 30. A unit outside the table throws
    // std::out_of_range.
    const double scale = units.at(unit) / operations;
    const int ourTimes = TimesARound(ours), plainTimes = TimesARound(plain);
    std::vector<double> ourValues, plainValues;
    for (int round = 0; round < rounds; ++round) {
        ourValues.push_back(Seconds(ours, ourTimes) / ourTimes);
        plainValues.push_back(Seconds(plain, plainTimes) / plainTimes);
    }
    Report(Median(ourValues) * scale, Median(plainValues) * scale);
}

void Benchmark::Report(double ours, double plain) {
    std::printf("%-28s %12.4g %12.4g %-4s %8.2f\n", name.c_str(), ours, plain, unit.c_str(), ours / plain);
    std::fflush(stdout);
}

double Benchmark::MicrosecondsSpent() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
}

void Benchmark::RunAll(const std::vector<std::string>& names) {
    std::ranges::sort(All(), {}, &Benchmark::name);
    for (Benchmark* benchmark : All()) {
        // Names are prefixes: "assets/" picks that whole area.
        const bool isWanted = names.empty() || std::ranges::any_of(names, [&](auto& name) { return benchmark->name.starts_with(name); });
        if (isWanted) benchmark->body(*benchmark);
    }
}

int main(int count, char** arguments) {
    mallopt(M_TRIM_THRESHOLD, 512 << 20); // as the client does
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    Engine::Type::Seal();
    Benchmark::RunAll({arguments + 1, arguments + count});
}
