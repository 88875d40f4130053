#include "engine/tween/Easing.h"

#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Maths.h"
#include "engine/platform/Debug.h"

#include <algorithm>

namespace Tweening {

namespace {

constexpr double pi = 3.14159265358979323846;
constexpr auto Own = static_cast<Ease>(0);
enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Elastic, Back, Bounce };

// Four parabolas, each half as long as the one before it and a quarter as high.
double BounceOut(double part) {
    constexpr struct { double end, middle, height; } jumps[] = {{1, 0, 0}, {2, 1.5, 0.75}, {2.5, 2.25, 0.9375}, {2.75, 2.625, 0.984375}};
    const double time = part * 2.75;
    const auto* jump = std::ranges::find_if(jumps, [&](const auto& one) { return time < one.end || one.end == 2.75; });
    return (time - jump->middle) * (time - jump->middle) + jump->height;
}

} // namespace

Easing::Easing(Ease ease, float overshoot, float period) : ease(ease), overshoot(overshoot), period(period) {
    if (ease >= Ease::Linear && ease <= Ease::Flash) return;
    Debug::LogWarning("[Easing]there is no ease " + std::to_string(static_cast<int>(ease)) + ": OutQuad is taken");
    this->ease = Ease::OutQuad;
}

Easing::Easing(const AnimationCurve& curve)
    : ease(Own), own([curve](double part, double) {
          const double end = curve.keys.empty() ? 0 : curve.keys.back().time;
          return static_cast<double>(curve.Evaluate(static_cast<float>(part * end)));
      }) {}

Easing::Easing(const EaseFunction& function)
    : ease(Own), own([function](double part, double duration) {
          return static_cast<double>(function(static_cast<float>(part * duration), static_cast<float>(duration), usualOvershoot, 0));
      }) {}

double Easing::Compute(double part, double duration) const {
    if (ease == Own) return own(part, duration);
    if (ease == Ease::Flash) {
        const double legs = std::max(1.0, std::trunc(static_cast<double>(overshoot)));
        const double leg = std::fmod(part * legs, 2);
        return part >= 1 ? std::fmod(legs, 2) : leg > 1 ? 2 - leg : leg;
    }
    if (part <= 0 || part >= 1) return part <= 0 ? 0 : 1;
    const int number = static_cast<int>(ease) - static_cast<int>(Ease::InSine), family = number / 3;
    switch (number % 3) {
    case 0: return 1 - Out(family, 1 - part, false);
    case 1: return Out(family, part, false);
    default: return part < 0.5 ? (1 - Out(family, 1 - 2 * part, true)) / 2 : (1 + Out(family, 2 * part - 1, true)) / 2;
    }
}

// The usual easing curves, for a part of the time from 0 to 1. Elastic is a swing of the given period that loses half its height each tenth
// of the time, Back a cubic that goes a tenth too far with the usual overshoot. In and InOut follow from these.
double Easing::Out(int family, double part, bool both) const {
    const double rest = 1 - part;
    switch (family) {
    case Sine: return std::sin(pi / 2 * part);
    case Expo: return 1 - std::exp2(-10 * part);
    case Circ: return std::sqrt(1 - rest * rest);
    case Elastic: {
        const double height = std::max(1.0, static_cast<double>(overshoot)), length = period > 0 ? period : both ? 0.45 : 0.3;
        const double shift = length * std::asin(1 / height) / (2 * pi);
        return 1 + height * std::exp2(-10 * part) * std::sin(2 * pi * (part - shift) / length);
    }
    case Back: {
        const double beyond = both ? 1.525 * overshoot : overshoot;
        return 1 - rest * rest * ((beyond + 1) * rest - beyond);
    }
    case Bounce: return BounceOut(part);
    default: { // powers
        double power = rest * rest;
        for (int i = Quad; i < family; ++i) power *= rest;
        return 1 - power;
    }
    }
}

} // namespace Tweening
