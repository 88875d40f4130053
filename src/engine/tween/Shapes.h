#pragma once

#include "engine/object/maths/Vectors.h"

#include <functional>
#include <vector>

namespace Tweening {

using namespace Engine;

enum class PathType { Linear = 0, CatmullRom = 1 };
ENGINE_ENUM(PathType, Linear, CatmullRom)

struct ShakeSettings {
    Vector3 strength = {3, 3, 3};
    int vibrato = 10;      // turns a second
    float randomness = 90; // degrees by which a turn may miss the opposite direction
    bool ignoreZ = true, fadeOut = true;
};

// Ways that are not straight: where a value is after a part of its way from 0 to 1.
struct Shapes {
    using Shape = std::function<Vector3(const Vector3& start, const Vector3& end, double part)>;

    static Shape Jump(float height, int jumps);                                    // straight ahead, in arcs
    static Shape Path(std::vector<Vector3> points, PathType type, int resolution); // at constant speed from the start through all points
    static Shape Punch(const Vector3& punch, float seconds, int vibrato, float elasticity); // there and back, swinging out
    static Shape Shake(const ShakeSettings& settings, float seconds);
};

} // namespace Tweening
