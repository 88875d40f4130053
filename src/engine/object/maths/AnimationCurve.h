#pragma once

#include <vector>

namespace Engine {

template <class T> class TypeBuilder;

enum class WrapMode { Default = 0, Clamp = 1, Loop = 2, PingPong = 4, ClampForever = 8 };

struct Keyframe {
    float time = 0, value = 0, inTangent = 0, outTangent = 0;
    int tangentMode = 0;  // a note for authors

    static void Describe(TypeBuilder<Keyframe>& type);
};

struct AnimationCurve {
    std::vector<Keyframe> keys;  // by time
    WrapMode preWrapMode = WrapMode::ClampForever, postWrapMode = WrapMode::ClampForever;

    static void Describe(TypeBuilder<AnimationCurve>& type);
};

}  // namespace Engine
