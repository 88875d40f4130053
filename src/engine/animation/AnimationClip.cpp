#include "engine/animation/AnimationClip.h"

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

// Whatever the file says, each value has its place and each place its value.
void AnimationClip::Check() {
    const auto isSound = [this]<class T, size_t Components>(const Rows<T, Components>& rows) {
        return rows.values.size() == Components * rows.bones.size() * static_cast<size_t>(std::max(rowCount, 1)) &&
               std::ranges::all_of(rows.bones, [this](uint16_t bone) { return bone < paths.size(); });
    };
    const bool hasTimes = std::isfinite(length) && length >= 0 &&
                          std::ranges::all_of(events, [](const AnimationEvent& event) { return std::isfinite(event.time); });
    if (!hasTimes || !isSound(rotations) || !isSound(positions) || !isSound(scales)) throw std::runtime_error("damaged clip " + name);
    std::ranges::stable_sort(events, {}, &AnimationEvent::time);
}

void AnimationClip::AddEvent(const AnimationEvent& event) {
    events.insert(std::ranges::upper_bound(events, event.time, {}, &AnimationEvent::time), event);
}

double AnimationClip::Wrap(double time) const {
    if (!IsLooping() || length <= 0) return std::clamp(time, 0.0, double{length});
    const double cycle = std::floor(time / length), into = time - cycle * length;
    return wrapMode == WrapMode::PingPong && std::fmod(cycle, 2) != 0 ? length - into : into;
}

} // namespace Engine
