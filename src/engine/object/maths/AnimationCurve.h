#pragma once

#include <vector>

namespace Engine {

template <class T> class TypeBuilder;

enum class WrapMode { Default = 0, Clamp = 1, Loop = 2, PingPong = 4, ClampForever = 8 };

// Between two keys runs a cubic with the given slopes; an infinite slope on either side holds the first value.
struct Keyframe {
    float time = 0, value = 0, inTangent = 0, outTangent = 0;
    int tangentMode = 0; // a note for authors

    bool operator==(const Keyframe&) const = default;
    static void Describe(TypeBuilder<Keyframe>& type);
};

struct AnimationCurve {
    std::vector<Keyframe> keys; // by time
    WrapMode preWrapMode = WrapMode::ClampForever, postWrapMode = WrapMode::ClampForever;

    static AnimationCurve Linear(float startTime, float startValue, float endTime, float endValue);
    static AnimationCurve EaseInOut(float startTime, float startValue, float endTime, float endValue);
    static AnimationCurve Constant(float startTime, float endTime, float value);

    float Evaluate(float time) const; // any thread
    int AddKey(const Keyframe& key);  // its index; -1 when that time is taken

    bool operator==(const AnimationCurve&) const = default;
    static void Describe(TypeBuilder<AnimationCurve>& type);
};

} // namespace Engine
