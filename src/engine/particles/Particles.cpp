/*
 * Keeps particles in one block of floats, cut into ten lists of equal room, with the colors beside
 * it. Add appends, after Grow has made room where needed; Move advances all and lets DropDead
 * close the gaps. An index means the same particle in each list, so whatever shifts one value must
 * shift all, colors too. Pointers from At hold only until the next Grow.
 */
#include "engine/particles/Particles.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <vector>

namespace Engine {

void Particles::Grow() {
    const size_t larger = std::max<size_t>(2 * room, 16);
    const NativeArray<float> formerValues = std::exchange(values, NativeArray<float>(Count * larger, Uninitialized()));
    const NativeArray<Color32> formerColors = std::exchange(colors, NativeArray<Color32>(larger, Uninitialized()));
    const size_t former = std::exchange(room, larger);
    // With another room the lists begin elsewhere, so each is copied by itself. At already uses
    // the new `room`, hence `former` for the old places.
    for (size_t list = 0; list < Count; ++list) std::copy_n(formerValues.data() + list * former, count, At(list));
    std::copy_n(formerColors.data(), count, colors.data());
}

void Particles::Add(const Particle& particle) {
    if (count == room) Grow();
    const auto& [position, speed, life, ageing, size, share, color] = particle;
    // The order must be that of the enum List, with three places each for position and velocity.
    const float all[] = {position.x, position.y, position.z, speed.x, speed.y, speed.z, life, ageing, size, share};
    for (size_t list = 0; list < Count; ++list) At(list)[count] = all[list];
    colors[count++] = color;
}

void Particles::Move(float seconds, const Vector3& acceleration) {
    for (size_t axis = 0; axis < 3; ++axis) {
        float *position = At(Position + axis), *speed = At(Velocity + axis);
        // An acceleration of -10 over 0.1 seconds gains a speed of -1 and a further way of -0.05.
        // This way is meant to go with the former speed, so the position is changed before the
        // speed.
        const float gained = (&acceleration.x)[axis] * seconds, further = gained * seconds / 2;
        for (size_t i = 0; i < count; ++i) {
            position[i] += speed[i] * seconds + further;
            speed[i] += gained;
        }
    }
    float* life = At(Life);
    const float* ageing = At(Ageing);
    for (size_t i = 0; i < count; ++i) life[i] += ageing[i] * seconds;
    DropDead();
}

// Keeps the order. Usually only the oldest are dead, and all others move up in one piece.
void Particles::DropDead() {
    static std::vector<std::pair<size_t, size_t>> living; // from, to: behind the first that is gone
    const float* life = At(Life);
    const auto isOver = [](float one) { return one >= 1; };
    const auto find = [&](size_t from, auto wanted) { return static_cast<size_t>(std::find_if(life + from, life + count, wanted) - life); };
    const size_t first = find(0, isOver);
    if (first == count) return;
    living.clear();
    // With 0, 1 and 4 of six dead, the runs are 2 to 4 and 5 to 6. They are gathered first,
    // because closing the gaps overwrites the very lives they are found by.
    for (size_t from = first; (from = find(from, std::not_fn(isOver))) < count;) {
        const size_t to = find(from, isOver);
        living.emplace_back(std::exchange(from, to), to);
    }
    const auto close = [first](auto* list) {
        auto* end = list + first;
        for (const auto& [from, to] : living) end = std::copy(list + from, list + to, end);
        return end - list;
    };
    for (size_t list = 0; list < Count; ++list) close(At(list));
    count = static_cast<size_t>(close(colors.data()));
}

// Compares four values at once, which the compiler does not do by itself.
static std::pair<float, float> RangeOf(const float* values, size_t count) {
    using Four = float __attribute__((vector_size(16)));
    // Needs at least one value; ParticleSystem asks for the box only when it has particles.
    float low = values[0], high = values[0];
    Four lows = {low, low, low, low}, highs = lows;
    size_t i = 0;
    for (Four next; i + 4 <= count; i += 4) {
        std::memcpy(&next, values + i, sizeof(next));
        lows = next < lows ? next : lows;
        highs = next > highs ? next : highs;
    }
    for (int k = 0; k < 4; ++k) low = std::min(low, lows[k]), high = std::max(high, highs[k]);
    for (; i < count; ++i) low = std::min(low, values[i]), high = std::max(high, values[i]);
    return {low, high};
}

Bounds Particles::GetBounds() const {
    Vector3 min, max;
    for (size_t axis = 0; axis < 3; ++axis) std::tie((&min.x)[axis], (&max.x)[axis]) = RangeOf(At(Position + axis), count);
    return Bounds::FromMinMax(min, max);
}

} // namespace Engine
