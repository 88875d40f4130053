#pragma once

#include <array>
#include <cstdint>

namespace Engine {

// A sequence of random numbers that no other use of random numbers changes.
class RandomGenerator {
public:
    explicit RandomGenerator(uint64_t seed);

    uint32_t Next();
    float Value() { return static_cast<float>(Next() >> 9) / 8388607; } // 0 to 1, both included
    float Range(float from, float to) { return from + (to - from) * Value(); }
    int Range(int from, int to); // to - 1 at most; `from` when there is nothing between

private:
    std::array<uint32_t, 4> state;
};

// The generator that scripts and client share; seeded by the system.
struct Random {
    static void Seed(uint64_t seed) { Shared() = RandomGenerator(seed); } // for runs that must repeat
    static float Value() { return Shared().Value(); }
    static float Range(float from, float to) { return Shared().Range(from, to); }
    static int Range(int from, int to) { return Shared().Range(from, to); }

    static RandomGenerator& Shared();
};

} // namespace Engine
