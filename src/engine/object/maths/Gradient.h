#pragma once

#include "engine/object/maths/Color.h"

#include <vector>

namespace Engine {

template <class T> class TypeBuilder;

struct GradientColorKey {
    Color color;
    float time = 0;

    bool operator==(const GradientColorKey&) const = default;
    static void Describe(TypeBuilder<GradientColorKey>& type);
};

struct GradientAlphaKey {
    float alpha = 1, time = 0;

    bool operator==(const GradientAlphaKey&) const = default;
    static void Describe(TypeBuilder<GradientAlphaKey>& type);
};

// Colour and alpha run linearly from key to key and hold their end values outside; two keys at one time make a step. Without keys it is
// opaque white.
struct Gradient {
    std::vector<GradientColorKey> colorKeys; // both in any order
    std::vector<GradientAlphaKey> alphaKeys;

    Color Evaluate(float time) const;

    bool operator==(const Gradient&) const = default;
    static void Describe(TypeBuilder<Gradient>& type);
};

} // namespace Engine
