#include "engine/graphics/scene/LightProbes.h"

namespace Engine {

void LightProbe::Describe(TypeBuilder<LightProbe>& type) { type.Field("coefficients", &LightProbe::coefficients); }

void LightProbes::Describe(TypeBuilder<LightProbes>& type) {
    type.Field("positions", &LightProbes::positions).Field("probes", &LightProbes::probes);
}

LightProbe LightProbe::TriLight(const Color& skyColor, const Color& equatorColor, const Color& groundColor) {
    const auto light = [](const Color& color) { return Vector3{color.r, color.g, color.b}; };
    const Vector3 sky = light(skyColor), equator = light(equatorColor), ground = light(groundColor);
    // Equator + (sky - ground) / 2 * y + curve * y * y, for a normal of the height y.
    const Vector3 curve = (sky + ground) / 2 - equator;
    LightProbe probe;
    probe.coefficients[0] = equator + curve / 3;
    probe.coefficients[1] = (sky - ground) / 2;
    probe.coefficients[6] = curve / -6;
    probe.coefficients[8] = curve / -2;
    return probe;
}

void LightProbe::Add(const LightProbe& other, float weight) {
    for (size_t i = 0; i < coefficients.size(); ++i) coefficients[i] += other.coefficients[i] * weight;
}

// The coefficients belong to 1, y, z, x, xy, yz, 3zz - 1, xz and xx - yy of the normal: the spherical harmonics without their factors.
void LightProbe::Pack(float out[28]) const {
    const auto& c = coefficients;
    for (int channel = 0; channel < 3; ++channel) {
        const auto part = [&](size_t i) { return (&c[i].x)[channel]; };
        const float linear[] = {part(3), part(1), part(2), part(0) - part(6)}, square[] = {part(4), part(5), 3 * part(6), part(7)};
        std::copy_n(linear, 4, out + 4 * channel);
        std::copy_n(square, 4, out + 12 + 4 * channel);
        out[24 + channel] = part(8);
    }
    out[27] = 0;
}

bool LightProbes::Sample(const Vector3& position, LightProbe& out) const {
    // The nearest five, in order; squared distances.
    struct Near {
        float distance;
        size_t probe;
    };
    std::array<Near, 5> nearest;
    size_t count = 0;
    for (size_t i = 0; i < std::min(positions.size(), probes.size()); ++i) {
        const float distance = (positions[i] - position).SqrMagnitude();
        if (count == nearest.size() && distance >= nearest.back().distance) continue;
        size_t index = count < nearest.size() ? count++ : count - 1;
        for (; index > 0 && nearest[index - 1].distance > distance; --index) nearest[index] = nearest[index - 1];
        nearest[index] = {distance, i};
    }
    if (!count) return false;

    // Shepard's weights, by the inverse distance. They reach 0 at the distance of the fifth probe, so no probe comes or goes suddenly.
    const float end = count == nearest.size() ? std::sqrt(nearest.back().distance) : 0;
    out = {};
    float sum = 0;
    for (size_t i = 0; i < std::min<size_t>(count, 4); ++i) {
        const float distance = std::max(std::sqrt(nearest[i].distance), 1e-4f);
        const float share = end > 0 ? std::max(end - distance, 0.0f) / (end * distance) : 1 / distance;
        out.Add(probes[nearest[i].probe], share * share);
        sum += share * share;
    }
    if (sum > 0)
        for (Vector3& coefficient : out.coefficients) coefficient = coefficient / sum;
    else
        out = probes[nearest[0].probe];
    return true;
}

} // namespace Engine
