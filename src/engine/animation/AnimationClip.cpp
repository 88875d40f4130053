/*
 * Checks a restored clip, keeps its events in order of time, finds those passed in a span of time
 * and calls their methods, and turns a running time into one within the clip. Players look for
 * events while they pose and call them later, so an event is handed on as its index, which
 * `CallEvent` checks against the list again.
 */
#include "engine/animation/AnimationClip.h"

#include "engine/platform/Debug.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

void AnimationEvent::Describe(TypeBuilder<AnimationEvent>& type) {
    type.Field("time", &AnimationEvent::time)
        .Field("functionName", &AnimationEvent::functionName)
        .Field("floatParameter", &AnimationEvent::floatParameter);
}

template <class T, size_t Components> void AnimationClip::Rows<T, Components>::Describe(TypeBuilder<Rows>& type) {
    type.Field("bones", &Rows::bones).Field("values", &Rows::values);
}

ENGINE_DESCRIBE(AnimationClip) {
    type.Field("length", &AnimationClip::length)
        .Field("rowCount", &AnimationClip::rowCount)
        .Field("paths", &AnimationClip::paths)
        .Field("rotations", &AnimationClip::rotations)
        .Field("positions", &AnimationClip::positions)
        .Field("scales", &AnimationClip::scales)
        .Field("frameRate", &AnimationClip::frameRate)
        .Field("wrapMode", &AnimationClip::wrapMode)
        .Field("events", &AnimationClip::events)
        .AfterRestore<&AnimationClip::Check>();
}

// Raises unless every bone in every row has its value, and sorts the events.
void AnimationClip::Check() {
    // For example, 4 components, 2 bones and 3 rows need 24 values. A row count below 1 counts as
    // 1, so listed bones have at least one row to read.
    const auto isSound = [this]<class T, size_t Components>(const Rows<T, Components>& rows) {
        return rows.values.size() == Components * rows.bones.size() * static_cast<size_t>(std::max(rowCount, 1)) &&
               std::ranges::all_of(rows.bones, [this](uint16_t bone) { return bone < paths.size(); });
    };
    const bool hasTimes = std::isfinite(length) && length >= 0 &&
                          std::ranges::all_of(events, [](const AnimationEvent& event) { return std::isfinite(event.time); });
    if (!hasTimes || !isSound(rotations) || !isSound(positions) || !isSound(scales)) throw std::runtime_error("damaged clip " + name);
    // Stable, so that events of the same time keep their authored order.
    std::ranges::stable_sort(events, {}, &AnimationEvent::time);
}

void AnimationClip::AddEvent(const AnimationEvent& event) {
    events.insert(std::ranges::upper_bound(events, event.time, {}, &AnimationEvent::time), event);
}

void AnimationClip::FindEvents(double from, double to, WrapMode mode, std::vector<Passed>& found) const {
    found.clear();
    // The first recurrence strictly after `from`: moment 0.25 with period 1 and `from` 1.25 gives
    // 2.25.
    const auto after = [from](double moment, double period) { return moment + period * (std::floor((from - moment) / period) + 1); };
    for (size_t i = 0; i < events.size(); ++i) {
        // Stays just below 1, so that an event at the end comes before the start of the next cycle
        // and not together with it.
        const double moment = length > 0 ? std::clamp(events[i].time / length, 0.0f, std::nextafter(1.0f, 0.0f)) : 0;
        double at = moment;
        if (mode == WrapMode::Loop) at = after(moment, 1);
        // An event is passed at `moment` on the way there and at 2 - `moment` on the way back: for
        // 0.25, seen from 0.5, the next is the smaller of 2.25 and 1.75.
        if (mode == WrapMode::PingPong) at = std::min(after(moment, 2), after(2 - moment, 2));
        if (at > from && at <= to) found.push_back({at, i});
    }
    std::ranges::sort(found, {}, [](const Passed& one) { return std::pair(one.at, one.event); });
}

// The method may do anything, even change this clip.
void AnimationClip::CallEvent(size_t event, SceneObject& object) {
    bool isHeard = false;
    // All conditions are asked anew in each round, as a called method may change the components,
    // the events or whether the object is active.
    for (size_t i = 0; i < object.Components().size() && object.IsActiveInHierarchy() && event < events.size(); ++i) {
        const Ref<Component> component = object.Components()[i];
        const Method* method = component ? component->GetType().FindMethod(events[event].functionName) : nullptr;
        if (!method) continue;
        isHeard = true;
        Debug::Guard(*component, method->name, [&] { method->Call(*component, events[event].floatParameter); });
    }
    if (!isHeard && event < events.size() && !std::exchange(events[event].isMissed, true))
        Debug::LogWarning("[AnimationClip]" + name + ", nothing on " + object.name + " has a method " + events[event].functionName, this);
}

double AnimationClip::Wrap(double time, WrapMode mode) const {
    const bool isLooping = mode == WrapMode::Loop || mode == WrapMode::PingPong;
    if (!isLooping || length <= 0) return std::clamp(time, 0.0, double{length});
    // With length 2, time 3.5 is 1.5 into cycle 1, which ping-pong plays backwards, giving 0.5.
    // Rounding down lets this hold for negative times too.
    const double cycle = std::floor(time / length), into = time - cycle * length;
    return mode == WrapMode::PingPong && std::fmod(cycle, 2) != 0 ? length - into : into;
}

} // namespace Engine
