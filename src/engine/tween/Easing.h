#pragma once

#include "engine/object/Actions.h"

namespace Engine {
struct AnimationCurve;
}

namespace Tweening {

using namespace Engine;

// How a value gets from its start to its end. Those of one family lie together: in, out, in and out.
// clang-format off
enum class Ease {
    Linear = 1,
    InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc, InElastic, OutElastic, InOutElastic,
    InBack, OutBack, InOutBack, InBounce, OutBounce, InOutBounce,
    Flash = 32, // to and fro
};
// clang-format on
ENGINE_ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart,
            InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InCirc, OutCirc, InOutCirc, InElastic, InOutElastic, InBack,
            OutBack, InOutBack, OutBounce, Flash)

// Gets time, duration, overshoot and period. Returns the part of the way: 0 at the start, 1 at the end.
ENGINE_DELEGATE_FAMILY(EaseFunction, float, float, float, float, float);

// An ease with its parameters, or a curve or function of the caller's own.
class Easing {
public:
    Easing(Ease ease = Ease::OutQuad, float overshoot = usualOvershoot, float period = 0); // Back and Elastic know the two; Flash its legs
    Easing(const AnimationCurve& curve);                                                   // stretched to its last key
    Easing(const EaseFunction& function);

    // The part of the way that is done after a part of the time. Where a script's own function gives no number, it is the same part.
    double At(double part, double duration) const {
        if (ease == Ease::OutQuad) return part * (2 - part);
        if (ease == Ease::Linear) return part;
        const double done = Compute(part, duration);
        return std::isfinite(done) ? done : part;
    }
    bool IsLinear() const { return ease == Ease::Linear; }

private:
    static constexpr float usualOvershoot = 1.70158f;

    Ease ease;
    float overshoot = usualOvershoot, period = 0;
    std::function<double(double part, double duration)> own;

    double Compute(double part, double duration) const;
    double Out(int family, double part, bool both) const;
};

} // namespace Tweening
