/*
 * Evaluates keyframe curves and gradients, builds simple curves and describes the fields of these
 * types to a TypeBuilder. A curve first brings a time outside its keys into their range, then
 * finds the two neighbours by binary search and blends them. That needs keys sorted by time:
 * AddKey keeps the order, but code that writes `keys` directly must do so itself. Gradients scan
 * their whole lists instead, so order matters there only between keys at one time.
 */
#include "engine/object/Type.h"

#include <algorithm>

namespace Engine {

void Keyframe::Describe(TypeBuilder<Keyframe>& type) {
    type.Field("time", &Keyframe::time)
        .Field("value", &Keyframe::value)
        .Field("inTangent", &Keyframe::inTangent)
        .Field("outTangent", &Keyframe::outTangent)
        .Field("tangentMode", &Keyframe::tangentMode);
}

void AnimationCurve::Describe(TypeBuilder<AnimationCurve>& type) {
    type.Field("keys", &AnimationCurve::keys)
        .Field("preWrapMode", &AnimationCurve::preWrapMode)
        .Field("postWrapMode", &AnimationCurve::postWrapMode);
}

void GradientColorKey::Describe(TypeBuilder<GradientColorKey>& type) {
    type.Field("color", &GradientColorKey::color).Field("time", &GradientColorKey::time);
}

void GradientAlphaKey::Describe(TypeBuilder<GradientAlphaKey>& type) {
    type.Field("alpha", &GradientAlphaKey::alpha).Field("time", &GradientAlphaKey::time);
}

void Gradient::Describe(TypeBuilder<Gradient>& type) {
    type.Field("colorKeys", &Gradient::colorKeys).Field("alphaKeys", &Gradient::alphaKeys);
}

AnimationCurve AnimationCurve::Linear(float startTime, float startValue, float endTime, float endValue) {
    // With both tangents equal to the slope of the line, the cubic becomes that line. From (0, 1)
    // to (2, 5) the slope is 2; equal times get 0 rather than a division by zero.
    const float slope = endTime == startTime ? 0 : (endValue - startValue) / (endTime - startTime);
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

AnimationCurve AnimationCurve::EaseInOut(float startTime, float startValue, float endTime, float endValue) {
    // The tangents stay 0, so the curve leaves the first key and reaches the second one flat.
    return {{{startTime, startValue}, {endTime, endValue}}};
}

AnimationCurve AnimationCurve::Constant(float startTime, float endTime, float value) { return EaseInOut(startTime, value, endTime, value); }

// Turns a time into one between `start` and `end`, for a curve that goes on outside of these in the given way.
static float Wrap(float time, float start, float end, WrapMode mode) {
    const float length = end - start;
    // A single key has length 0, which must not reach the division below. Modes other than Loop
    // and PingPong, Default included, hold the end value.
    if (length <= 0 || (mode != WrapMode::Loop && mode != WrapMode::PingPong)) return std::clamp(time, start, end);
    // `floor` keeps `part` from going negative before the start. For keys from 0 to 2, time 5
    // gives round 2 and part 1; time -0.5 gives round -1 and part 1.5.
    const float rounds = (time - start) / length, round = std::floor(rounds), part = (rounds - round) * length;
    // Odd rounds run backwards. `fmod` gives -1 for round -1, hence the test against 0 and not 1:
    // time -0.5 in 0..2 becomes 2 - 1.5 = 0.5.
    const bool isBackwards = mode == WrapMode::PingPong && std::fmod(round, 2.0f) != 0;
    return isBackwards ? end - part : start + part;
}

float AnimationCurve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    const float start = keys.front().time, end = keys.back().time;
    if (time < start)
        time = Wrap(time, start, end, preWrapMode);
    else if (time > end)
        time = Wrap(time, start, end, postWrapMode);

    // Finds the first key after the time, so `next` is strictly later than the key before it and
    // the length below can't be 0. Of several keys at exactly this time, the last one counts.
    const auto next = std::upper_bound(keys.begin(), keys.end(), time, [](float t, const Keyframe& key) { return t < key.time; });
    // Rounding in Wrap can leave the time a hair before the first key, and then there is no
    // next[-1].
    if (next == keys.begin()) return next->value;
    const Keyframe& a = next[-1];
    // The test for the end must come first, as `next` can't be read there.
    if (next == keys.end() || std::isinf(a.outTangent) || std::isinf(next->inTangent)) return a.value;
    const Keyframe& b = *next; // a cubic Hermite curve; slopes are values a unit of time
    // `u` runs from 0 to 1, so slopes are multiplied by the length. Keys (0, 0) and (2, 4) with
    // slopes 2 give at time 1: 0 + 0.5 + 2 - 0.5 = 2.
    const float length = b.time - a.time, u = (time - a.time) / length, u2 = u * u, u3 = u2 * u;
    return (2 * u3 - 3 * u2 + 1) * a.value + (u3 - 2 * u2 + u) * length * a.outTangent + (3 * u2 - 2 * u3) * b.value +
           (u3 - u2) * length * b.inTangent;
}

int AnimationCurve::AddKey(const Keyframe& key) {
    // Finds the first key that isn't earlier: the only place where an equal time can be, and the
    // one where inserting keeps the order.
    const auto next = std::lower_bound(keys.begin(), keys.end(), key.time, [](const Keyframe& one, float time) { return one.time < time; });
    if (next != keys.end() && next->time == key.time) return -1;
    const auto added = keys.insert(next, key);
    return static_cast<int>(added - keys.begin());
}

// Interpolates between the last key up to that time and the first one after it.
template <class Key, class V> static V Between(const std::vector<Key>& keys, V Key::*value, float time, V none) {
    const Key *before = nullptr, *after = nullptr;
    for (const Key& key : keys) {
        // Among keys at one time, `>=` picks the last in the list here and `<` picks the first
        // below. With two keys at 0.5, the first ends the blend before 0.5 and the second starts
        // the one after it, which makes the step.
        if (key.time <= time && (!before || key.time >= before->time)) before = &key;
        if (key.time > time && (!after || key.time < after->time)) after = &key;
    }
    if (!before && !after) return none;
    if (!before || !after) return (before ? before : after)->*value;
    return Maths::Lerp(before->*value, after->*value, Maths::InverseLerp(before->time, after->time, time));
}

Color Gradient::Evaluate(float time) const {
    // The alpha blended from the colour keys is dropped; the alpha keys alone decide it.
    Color color = Between(colorKeys, &GradientColorKey::color, time, Color::white);
    color.a = Between(alphaKeys, &GradientAlphaKey::alpha, time, 1.0f);
    return color;
}

} // namespace Engine
