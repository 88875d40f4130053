#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/animation/AnimationSystem.h"
#include "engine/platform/Time.h"

namespace Engine {

// A clip of one bone that goes evenly from 0 to the given place.
inline Ref<AnimationClip> MakeClip(const std::string& name, float length, const std::string& bone, const Vector3& to) {
    const Ref<AnimationClip> clip = New<AnimationClip>();
    clip->name = name;
    clip->length = length;
    clip->rowCount = 2;
    clip->paths = {bone};
    clip->positions = {{0}, {0, 0, 0, to.x, to.y, to.z}};
    return clip;
}

// Of animations alone.
inline void Frames(int rate, double seconds) {
    Time::captureFramerate = rate;
    for (int i = 0; i < std::lround(seconds * rate); ++i) {
        Time::NextFrame();
        AnimationSystem::Step();
    }
}

} // namespace Engine
