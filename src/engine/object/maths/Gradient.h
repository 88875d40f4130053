#pragma once

#include "engine/object/maths/Color.h"

#include <vector>

namespace Engine {

template <class T> class TypeBuilder;

struct GradientColorKey {
    Color color;
    float time = 0;

    static void Describe(TypeBuilder<GradientColorKey>& type);
};

struct GradientAlphaKey {
    float alpha = 1, time = 0;

    static void Describe(TypeBuilder<GradientAlphaKey>& type);
};

struct Gradient {
    std::vector<GradientColorKey> colorKeys;
    std::vector<GradientAlphaKey> alphaKeys;

    static void Describe(TypeBuilder<Gradient>& type);
};

}  // namespace Engine
