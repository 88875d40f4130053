/*
 * Evaluates numbers and colours that are fixed, follow a curve over time, or lie between two
 * bounds. The mode decides which members count; `share` blends from the first bound to the second
 * and has no effect in the other modes.
 */
#include "engine/particles/MinMax.h"

namespace Engine {

void MinMaxCurve::Describe(TypeBuilder<MinMaxCurve>& type) {
    // Registers all members, whatever the mode, so those not in use are covered too.
    type.Field("mode", &MinMaxCurve::mode)
        .Field("constantMin", &MinMaxCurve::constantMin)
        .Field("constantMax", &MinMaxCurve::constantMax)
        .Field("curveMin", &MinMaxCurve::curveMin)
        .Field("curveMax", &MinMaxCurve::curveMax)
        .Field("curveMultiplier", &MinMaxCurve::curveMultiplier);
}

// The multiplier scales curves, not constants. Constants 2 and 6 with a share of 0.25 give 3.
float MinMaxCurve::Evaluate(float time, float share) const {
    switch (mode) {
    case MinMaxMode::Curve: return curveMax.Evaluate(time) * curveMultiplier;
    case MinMaxMode::TwoCurves: return Maths::Lerp(curveMin.Evaluate(time), curveMax.Evaluate(time), share) * curveMultiplier;
    case MinMaxMode::TwoConstants: return Maths::Lerp(constantMin, constantMax, share);
    // A single constant, and any unknown mode, takes the second value, just as a single curve
    // does.
    default: return constantMax;
    }
}

void MinMaxGradient::Describe(TypeBuilder<MinMaxGradient>& type) {
    type.Field("mode", &MinMaxGradient::mode)
        .Field("colorMin", &MinMaxGradient::colorMin)
        .Field("colorMax", &MinMaxGradient::colorMax)
        .Field("gradientMin", &MinMaxGradient::gradientMin)
        .Field("gradientMax", &MinMaxGradient::gradientMax);
}

// Follows the same choice of members as the number above, but without a multiplier.
Color MinMaxGradient::Evaluate(float time, float share) const {
    switch (mode) {
    case MinMaxMode::Curve: return gradientMax.Evaluate(time);
    case MinMaxMode::TwoCurves: return Maths::Lerp(gradientMin.Evaluate(time), gradientMax.Evaluate(time), share);
    case MinMaxMode::TwoConstants: return Maths::Lerp(colorMin, colorMax, share);
    default: return colorMax;
    }
}

} // namespace Engine
