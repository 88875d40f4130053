/*
 * Keeps the time, weight and fade of one clip. `Advance` runs once a frame: it moves the fade
 * first, which may stop the state, then the time, and then collects the events between the old and
 * the new time.
 */
#include "engine/animation/AnimationState.h"

namespace Engine {

ENGINE_DESCRIBE(TrackedReference) {}
ENGINE_DESCRIBE(AnimationState) {}

void AnimationState::Play() {
    enabled = true;
    weight = 1;
    fading = {};
}

void AnimationState::Stop() {
    enabled = wasOn = false;
    time = 0;
    fading = {};
}

void AnimationState::Fade(float toWeight, float seconds) {
    const bool isNew = !std::exchange(enabled, true);
    if (isNew || !std::isfinite(weight)) weight = 0; // scripts have divided by 0
    if (!(seconds > 0)) weight = toWeight;
    // From 0.25 to 1 in 0.3 s the weight moves by 2.5 a second. Without a duration it is there at
    // once, but a state faded to 0 stops only in the next `Advance`.
    fading = {toWeight, seconds > 0 ? std::abs(toWeight - weight) / seconds : 0};
}

void AnimationState::AdvanceFade(double seconds) {
    if (!fading) return;
    const float way = std::exchange(fading->isNew, false) ? 0 : fading->perSecond * static_cast<float>(seconds);
    weight = weight < fading->target ? std::min(weight + way, fading->target) : std::max(weight - way, fading->target);
    if (weight != fading->target) return;
    fading = {};
    if (weight == 0) Stop();
}

void AnimationState::Advance(double seconds, std::vector<AnimationClip::Passed>& events) {
    events.clear();
    AdvanceFade(seconds);
    const bool isFirst = !std::exchange(wasOn, enabled);
    if (!enabled || !clip) return;
    const double from = GetNormalizedTime();
    if (!isFirst) time += seconds * speed;
    if (!std::isfinite(time)) time = 0; // scripts have divided by 0
    // The span excludes its start, so the first frame begins a hair earlier to catch an event that
    // lies right there.
    if (weight > 0) clip->FindEvents(isFirst ? std::nextafter(from, from - 1) : from, GetNormalizedTime(), clip->wrapMode, events);
}

bool AnimationState::IsOver() const {
    if (!enabled || !clip || clip->IsLooping() || clip->wrapMode == WrapMode::ClampForever) return false;
    return speed < 0 ? time <= 0 : time >= clip->length;
}

} // namespace Engine
