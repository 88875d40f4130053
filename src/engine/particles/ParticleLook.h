#pragma once

#include "engine/particles/ParticleModules.h"
#include "engine/particles/Particles.h"

namespace Engine {

struct QuadCorner;

// How particles look over their life. Worked out for 65 even moments, because reading a curve for each particle takes far longer.
class ParticleLook {
public:
    void Read(const SizeOverLifetime& size, const ColorOverLifetime& color);
    float GetLargestFactor() const; // on a start size

    // The plane in which the pictures lie: what a unit to their right and upwards is in the world.
    struct Plane {
        Vector3 right, up;
    };
    // Four corners for each particle.
    void FillQuads(const Particles& particles, const Matrix4x4& toWorld, const Plane& plane, QuadCorner* corners) const;

private:
    static constexpr size_t steps = 64;
    std::array<std::array<float, steps + 1>, 2> sizes; // of two curves each particle has its share
    std::array<std::array<Color32, steps + 1>, 2> colors;
    bool hasTwoSizes = false, hasTwoColors = false;

    float SizeAt(float life, float share) const;
    Color32 ColorAt(float life, float share) const;
};

} // namespace Engine
