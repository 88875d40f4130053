#pragma once

#include "engine/jobs/NativeArray.h"
#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Color.h"

namespace Engine {

struct Particle {
    Vector3 position, velocity;
    float life, ageing; // life goes from 0 to 1, by `ageing` a second
    float size;
    float share; // of the second curve, where a setting has two
    Color32 color;
};

// Live particles, the oldest first. Each kind of value has a list of its own, as a step changes one kind after the other.
class Particles {
public:
    enum List { Position = 0, Velocity = 3, Life = 6, Ageing, Size, Share, Count }; // the first of its components

    size_t GetCount() const { return count; }
    const float* At(size_t list) const { return values.data() + list * room; }
    const Color32* Colors() const { return colors.data(); }

    void Add(const Particle& particle);
    void Clear() { count = 0; }
    void Move(float seconds, const Vector3& acceleration); // those whose life ends are gone
    Bounds GetBounds() const;                              // of their middles

private:
    NativeArray<float> values;
    NativeArray<Color32> colors;
    size_t room = 0, count = 0;

    float* At(size_t list) { return values.data() + list * room; }
    void Grow();
    void DropDead();
};

} // namespace Engine
