/*
 * Stretches one 64-bit seed into four words and steps them with xors, shifts and rotations, so
 * equal seeds give equal sequences. Each draw changes the state, hence the order of calls matters.
 * The shared generator is seeded from the system on first use.
 */
#include "engine/object/maths/Random.h"

#include <bit>
#include <random>

namespace Engine {

// The seed is stretched by splitmix64, so that neighbouring seeds have nothing in common.
RandomGenerator::RandomGenerator(uint64_t seed) {
    for (size_t i = 0; i < state.size(); ++i) {
        uint64_t mixed = seed += 0x9E3779B97F4A7C15;
        mixed = (mixed ^ mixed >> 30) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ mixed >> 27) * 0x94D049BB133111EB;
        state[i] = static_cast<uint32_t>((mixed ^ mixed >> 31) >> 32);
    }
}

// xoshiro128++
uint32_t RandomGenerator::Next() {
    auto& [a, b, c, d] = state;
    const uint32_t result = std::rotl(a + d, 7) + a, shifted = b << 9;
    c ^= a, d ^= b, b ^= c, a ^= d;
    c ^= shifted;
    d = std::rotl(d, 11);
    return result;
}

int RandomGenerator::Range(int from, int to) {
    if (to <= from) return from;
    // Unsigned, because the distance may not fit an int.
    const uint32_t count = static_cast<uint32_t>(to) - static_cast<uint32_t>(from);
    // The product's high half lies below count. Range(10, 13) with a draw of 0x80000000 gives 1,
    // so 11.
    return static_cast<int>(static_cast<uint32_t>(from) + static_cast<uint32_t>(static_cast<uint64_t>(Next()) * count >> 32));
}

RandomGenerator& Random::Shared() {
    static RandomGenerator generator = [] {
        std::random_device device;
        return RandomGenerator(static_cast<uint64_t>(device()) << 32 | device());
    }();
    return generator;
}

} // namespace Engine
