#pragma once

#include "engine/object/Type.h"

namespace Engine {

class SceneObject;

// Calls the method of this name on all components of the animated object that have it.
struct AnimationEvent {
    float time = 0;
    std::string functionName;
    float floatParameter = 0;
    bool isMissed = false; // no component had such a method, which has been logged

    static void Describe(TypeBuilder<AnimationEvent>& type);
};

// How bones move: their local positions, rotations and scales at even times.
class AnimationClip : public Object {
    ENGINE_TYPE(AnimationClip, Object)

public:
    // What some of the bones do: in each row all values of the first component, then those of the next.
    template <class T, size_t Components> struct Rows {
        std::vector<uint16_t> bones; // as indices of `paths`
        std::vector<T> values;

        const T* At(size_t row) const { return values.data() + row * Components * bones.size(); }
        static void Describe(TypeBuilder<Rows>& type);
    };

    // Fixed once somebody plays the clip.
    float length = 0; // seconds
    int rowCount = 0;
    std::vector<std::string> paths; // "Hips/Chest"; "" is the animated object itself
    Rows<int16_t, 4> rotations;     // times 32767, each on the same side as in the row before
    Rows<float, 3> positions, scales;

    float frameRate = 30; // of the source; has no effect
    WrapMode wrapMode = WrapMode::Default;

    const std::vector<AnimationEvent>& GetEvents() const { return events; } // by time
    void AddEvent(const AnimationEvent& event);
    struct Passed {
        double at;
        size_t event;
    };
    // Finds the events after the first and up to the second time, in the order in which they are passed, each once. Times are in cycles. An
    // event at the end of the clip belongs to the cycle that ends there.
    void FindEvents(double from, double to, WrapMode mode, std::vector<Passed>& found) const;
    // Calls the event's method on all components of the object that have it, as long as the object is active.
    void CallEvent(size_t event, SceneObject& object);
    bool IsEmpty() const { return paths.empty() && events.empty(); }
    bool IsLooping() const { return wrapMode == WrapMode::Loop || wrapMode == WrapMode::PingPong; }
    // The time within the clip, for a time in seconds since it began to play.
    double Wrap(double time) const { return Wrap(time, wrapMode); }
    double Wrap(double time, WrapMode mode) const;

private:
    std::vector<AnimationEvent> events;

    void Check();
};

} // namespace Engine
