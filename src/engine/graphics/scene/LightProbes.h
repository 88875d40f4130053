#pragma once

#include "engine/object/Type.h"

namespace Engine {

// Light that comes to a place from all sides: 9 numbers a colour channel.
struct LightProbe {
    std::array<Vector3, 9> coefficients = {};

    // Makes light that has exactly these colours from above, from the side and from below.
    static LightProbe TriLight(const Color& sky, const Color& equator, const Color& ground);

    void Add(const LightProbe& other, float weight);
    // As shaders read it: `SHAr SHAg SHAb SHBr SHBg SHBb SHC`.
    void Pack(float out[28]) const;

    static void Describe(TypeBuilder<LightProbe>& type);
};

// Baked light at places of a scene.
struct LightProbes {
    std::vector<Vector3> positions;
    std::vector<LightProbe> probes;

    // Mixes the four nearest probes, without jumps from place to place. False if there are none.
    bool Sample(const Vector3& position, LightProbe& out) const;

    static void Describe(TypeBuilder<LightProbes>& type);
};

} // namespace Engine
