#pragma once

#include "engine/animation/AnimationClip.h"

#include <optional>

namespace Engine {

// Base of objects that belong to a component while others only refer to them. Each equals only itself.
class TrackedReference : public Sys::Object {
    ENGINE_TYPE(TrackedReference, Sys::Object)
};

// A clip as one `Animation` plays it.
class AnimationState : public TrackedReference {
    ENGINE_TYPE(AnimationState, TrackedReference)

public:
    std::string name; // by which it is found; at first the clip's
    Ref<AnimationClip> clip;
    bool enabled = false;
    float weight = 1;
    double time = 0; // seconds; goes on beyond the length in loops
    float speed = 1;
    int layer = 0; // higher ones go over lower ones

    AnimationState() = default;
    explicit AnimationState(const Ref<AnimationClip>& clip) : name(clip->name), clip(clip) {}

    float GetLength() const { return clip ? clip->length : 0; }
    double GetNormalizedTime() const { return GetLength() > 0 ? time / GetLength() : 0; }
    void SetNormalizedTime(double cycles) { time = cycles * GetLength(); }

    void Play(); // at once with its whole weight; goes on if it is on
    void Stop(); // and back to the start
    // Moves the weight evenly to another one. At 0 the state stops.
    void Fade(float toWeight, float seconds);

    // Moves on by a frame and returns the events that were passed. The first frame shows the beginning of the clip.
    void Advance(double seconds, std::vector<AnimationClip::Passed>& events);
    bool IsOver() const; // shows its last pose

private:
    struct Fading {
        float target, perSecond;
        bool isNew = true;
    };
    std::optional<Fading> fading;
    bool wasOn = false;

    void AdvanceFade(double seconds);
};

} // namespace Engine
