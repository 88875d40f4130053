#pragma once

#include "engine/object/maths/Bounds.h"

namespace Engine {

class ReflectionProbe;
class Renderer;

// The two probes whose boxes hold the middle of a thing's box, and the weight of the first. Missing ones are null.
struct ReflectionChoice {
    ReflectionProbe* probes[2] = {};
    float weight = 0;

    static ReflectionChoice For(const Renderer& renderer, const Bounds& box);
    bool operator==(const ReflectionChoice&) const = default;
};

} // namespace Engine
