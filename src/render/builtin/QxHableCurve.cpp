/*
 * Builds a tone curve from three powers and evaluates it. Init turns the settings into the two
 * ends of the straight middle, then fits the toe and the shoulder to the middle's height and slope
 * there. Eval divides the input by the white point and asks the piece that covers it, and
 * GetUniforms packs the same numbers for a shader. Before Init, positive inputs come back
 * unchanged.
 */
#include "render/builtin/QxHableCurve.h"

#include <algorithm>
#include <cmath>

namespace QxPostProcessing {

// Computes A * u^B through logarithms, so u at or below 0 has to be caught and counts as 0.
float QxHableCurve::Segment::Eval(float x) const {
    const float u = (x - offsetX) * scaleX;
    return (u > 0 ? std::exp(lnA + B * std::log(u)) : 0) * scaleY + offsetY;
}

// For y = A * x^B the slope is B * y / x, which gives B; the point then gives A. Through (0.5,
// 0.25) with slope 1, B is 2 and lnA is 0: x squared. Both x and y must be above 0.
void QxHableCurve::Segment::Solve(float x, float y, float slope) {
    B = slope * x / y;
    lnA = std::log(y) - B * std::log(x);
}

void QxHableCurve::Init(float toeStrength, float toeLength, float shoulderStrength, float shoulderLength, float shoulderAngle,
                        float gamma) {
    constexpr float least = 1e-5f;
    shoulderLength = std::max(shoulderLength, 0.0f), shoulderAngle = std::clamp(shoulderAngle, 0.0f, 1.0f);
    gamma = std::max(gamma, least);
    // A toe without length would need the logarithm of 0.
    const float toeEnd = std::max(std::pow(std::clamp(toeLength, 0.0f, 1.0f), 2.2f) * 0.5f, least);
    const float bottom = (1 - std::clamp(toeStrength, 0.0f, 1.0f)) * toeEnd, remaining = 1 - bottom;
    const float straight = (1 - std::clamp(shoulderStrength, least, 1 - least)) * remaining;
    whitePoint = toeEnd + remaining + std::exp2(shoulderLength) - 1;
    inverseWhitePoint = 1 / whitePoint;
    x0 = toeEnd * inverseWhitePoint, x1 = (toeEnd + straight) * inverseWhitePoint;
    const float overshootX = 2 * shoulderAngle * shoulderLength, overshootY = 0.5f * shoulderAngle * shoulderLength;

    const float slope = x1 > x0 ? straight / (x1 - x0) : 1, start = bottom - slope * x0;
    const auto slopeAt = [&](float x) { return gamma * slope * std::pow(slope * x + start, gamma - 1); };
    const float y0 = std::max(std::pow(bottom, gamma), least), y1 = std::max(std::pow(bottom + straight, gamma), least);
    const float top = std::pow(1 + overshootY, gamma);
    mid = {.offsetX = -start / slope, .lnA = gamma * std::log(slope), .B = gamma};
    toe = {};
    // With `bottom` at 0, slopeAt would give 0 or infinity for a gamma other than 1, so the plain
    // slope is used.
    toe.Solve(x0, y0, bottom > 0 ? slopeAt(x0) : slope);
    // A power flipped both ways: it starts at the far end, (1 + overshootX, top), and runs
    // backwards and down, so Solve gets distances from that point.
    shoulder = {.offsetX = 1 + overshootX, .offsetY = top, .scaleX = -1, .scaleY = -1};
    shoulder.Solve(1 + overshootX - x1, top - y1, slopeAt(x1));

    // Scales the three pieces alike, so they still meet and the white point yields 1.
    const float scale = 1 / shoulder.Eval(1);
    for (Segment* segment : {&toe, &mid, &shoulder}) segment->offsetY *= scale, segment->scaleY *= scale;
}

float QxHableCurve::Eval(float x) const {
    const float normal = x * inverseWhitePoint;
    return (normal < x0 ? toe : normal < x1 ? mid : shoulder).Eval(normal);
}

QxHableCurve::Uniforms QxHableCurve::GetUniforms() const {
    const auto place = [](const Segment& s) { return Engine::Vector4{s.offsetX, s.offsetY, s.scaleX, s.scaleY}; };
    const auto power = [](const Segment& s) { return Engine::Vector4{s.lnA, s.B, 0, 0}; };
    return {{inverseWhitePoint, x0, x1, 0}, place(toe), power(toe), place(mid), power(mid), place(shoulder), power(shoulder)};
}

} // namespace QxPostProcessing
