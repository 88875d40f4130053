#pragma once

#include "engine/platform/Time.h"
#include "engine/scene/Transform.h"

#include <algorithm>

namespace Client {

// Maths for cameras that turn round a target.
struct Orbit {
    static float WrapPitch(float degrees) {
        const float wrapped = std::fmod(degrees, 360.0f);
        return wrapped > 180 ? wrapped - 360 : wrapped;
    }
    // Returns the same direction as `target`, but by the short way from `source`.
    static float FixTargetAngle(float source, float target) {
        const float way = std::fmod(target - source, 360.0f);
        return source + (way < -180 ? way + 360 : way > 180 ? way - 360 : way);
    }
    // False for values from which nothing glides back, or only after minutes: they come of numbers that are none, or endless.
    static bool IsSound(std::initializer_list<float> values) {
        return std::ranges::all_of(values, [](float value) { return std::abs(value) < 1e6f; });
    }
    // Returns the share of a way to cover in this frame, when `rate` is the share covered in a second.
    static float Share(float rate) { return rate * Time::GetDeltaTime(); }
    // Lets the view lag behind its focus, by `farthest` at most.
    static void Follow(Vector3& view, const Vector3& focus, float leap, float farthest) {
        if (view == focus) return;
        view = focus + Maths::ClampMagnitude(Maths::Lerp(view, focus, Share(leap)) - focus, farthest);
    }
};

} // namespace Client
