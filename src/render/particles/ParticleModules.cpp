/*
 * Turns a particle's age into what it shows. `Advance` moves the age through the play states, and
 * each module's `At` derives an offset, angles, a scale or a sheet picture from the progress
 * alone. The modules keep no running state, so a jump in progress needs no steps in between.
 */
#include "render/particles/ParticleModules.h"

#include <cmath>

namespace SrpEngine::Particle {

// Stop and Pause let no time pass. Time beyond the delay is dropped: with a delay of 1 and steps
// of 0.4, the third step only switches to Playing and the fourth is the first to age the particle.
void ParticleLife::Advance(float seconds) {
    if (playState == ParticlePlayState::Waiting) {
        delayPassTime += seconds;
        if (delayPassTime >= startDelay) playState = ParticlePlayState::Playing;
    } else if (playState == ParticlePlayState::Playing) {
        passTime += seconds;
        if (passTime < duration) return;
        // The remainder keeps a loop in time: at a duration of 2, an age of 2.5 becomes 0.5. A
        // duration of 0 has no remainder, so such a particle ends even if it loops.
        if (isLoop && duration > 0) {
            passTime = std::fmod(passTime, duration);
            return;
        }
        // Cuts off the overshoot, so that the progress ends at exactly 1.
        passTime = duration;
        playState = ParticlePlayState::Stop;
    }
}

static Vector3 Power(float progress, const Vector3& exponents) {
    return Vector3::Each([progress](float exponent) { return std::pow(progress, exponent); }, exponents);
}

static float Fraction(float value) { return value - std::floor(value); }

Vector3 Move::At(float progress) const {
    if (type == MoveType::TargetDistance) return Maths::Scale(Power(progress, moveAxesPow), moveDistance);
    if (type == MoveType::Curve) return Maths::Scale(Evaluate(progress), curveDisScale);
    const auto [side, laps] = moveSquareDistance;
    // With a side of 2 and one lap, the path starts at (-1, 1), is at (0, 1) at progress 0.125 and
    // at (1, 1) at 0.25. At 1 the fraction is 0 again, which closes the square.
    const float lap = Fraction(laps * progress), half = side / 2;
    const Vector2 corner = lap <= 0.25f   ? Vector2{side * (4 * lap - 0.5f), half}
                           : lap <= 0.5f  ? Vector2{half, side * (0.5f - 4 * (lap - 0.25f))}
                           : lap <= 0.75f ? Vector2{side * (0.5f - 4 * (lap - 0.5f)), -half}
                                          : Vector2{-half, side * (4 * (lap - 0.75f) - 0.5f)};
    switch (squareMoveDir) {
    case SquareMoveDir::Z: return {corner.x, corner.y, 0};
    case SquareMoveDir::Y: return {corner.y, 0, corner.x};
    case SquareMoveDir::X: return {0, corner.x, corner.y};
    }
    return Maths::Scale(Evaluate(progress), curveDisScale);
}

Vector3 Rotation::At(float progress) const {
    return type == ParticleRotationType::Curve ? Maths::Scale(Evaluate(progress), curveScale)
                                               : Maths::Scale(Power(progress, axesVelocityPow), axesVelocity);
}

Vector3 Scale::At(float progress) const {
    if (type == ParticleScaleType::TargetScale) return Maths::Scale(Power(progress, scaleAxesPow), scaleTarget) + scaleAxesOffset;
    if (!enableFollowCurveX) return Maths::Scale(Evaluate(progress), curveScale) + scaleAxesOffset;
    return Vector3::one * (curveX.Evaluate(progress) * curveScale.x + scaleAxesOffset.x);
}

// With 4 by 2 tiles, a count of 8 and a curve value of 0.75, 5.25 is cut to frame 5: column 1, row
// 1, so the result starts with (0.25, 0). Rows are turned over, so frame 0 gets 0.5 as its second
// value. Both tile numbers are divisors and must not be 0.
Vector4 UVAnimation::At(float progress) const {
    const auto columns = static_cast<float>(tiles[0]), rows = static_cast<float>(tiles[1]);
    const float frame = std::floor(lifeCurve.Evaluate(Fraction(cycles * progress)) * static_cast<float>(count - 1));
    const float row = std::floor(frame / columns);
    return {(frame - row * columns) / columns, (rows - row - 1) / rows, columns, rows};
}

} // namespace SrpEngine::Particle
