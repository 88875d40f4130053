/*
 * Estimates how many particles a system keeps and how large they get, from its settings alone and
 * without running it. `CaleParticleMaxTotalSize` combines both for a list of systems and returns
 * the largest sum it finds over their common time.
 */
#include "render/quality/ParticleSystemUtil.h"

#include <algorithm>

namespace Client {

static float MeanOf(const MinMaxCurve& setting) {
    // A range from 2 to 4 counts as 3. A constant is held in `constantMax` alone.
    return setting.mode == MinMaxMode::Constant ? setting.constantMax : (setting.constantMin + setting.constantMax) / 2;
}

static float LargestStartSize(const ParticleSystem& particle) {
    return std::max(particle.main.startSize.constantMin, particle.main.startSize.constantMax);
}

float ParticleSystemUtil::CalcParitcleAvgLifeTime(const ParticleSystem& particle) { return MeanOf(particle.main.startLifetime); }

int ParticleSystemUtil::CalcParticleCountInPerSecond(const ParticleSystem& particle) {
    const auto& [enabled, rateOverTime, bursts] = particle.emission;
    if (!enabled) return 0;
    // If there are bursts, the first one's largest count replaces the rate over time.
    const float rate = bursts.empty() ? MeanOf(rateOverTime) : static_cast<float>(bursts[0].maxCount);
    // Rate times lifetime is the number alive together: 10 a second for 2.5 seconds are 25. The
    // system's own limit caps it.
    return std::min(Maths::ToInt(std::ceil(rate * CalcParitcleAvgLifeTime(particle))), particle.main.maxParticles);
}

float ParticleSystemUtil::EvaluateParticlePlanSize(const ParticleSystem& particle, float emitPassTime) {
    const auto& [enabled, size] = particle.sizeOverLifetime;
    return LargestStartSize(particle) * (enabled ? size.Evaluate(emitPassTime, 1) : 1);
}

float ParticleSystemUtil::CalcParticlePlanMaxSize(const ParticleSystem& particle) {
    if (!particle.sizeOverLifetime.enabled) return LargestStartSize(particle);
    float largest = 0;
    // Looks only at the keys of the upper curve. Without keys the result is 0.
    for (const Keyframe& key : particle.sizeOverLifetime.size.curveMax.keys) largest = std::max(largest, key.value);
    return LargestStartSize(particle) * largest;
}

float ParticleSystemUtil::CaleParticleMaxTotalSize(std::span<const ParticleSystem* const> particelList) {
    constexpr int moments = 10;
    const auto startOf = [](const ParticleSystem& particle) { return particle.main.startDelay.constantMax; };
    const auto endOf = [&](const ParticleSystem& particle) { return startOf(particle) + particle.main.startLifetime.constantMax; };
    // `last` stays 0 for an empty list, so the loop below is skipped and the result is 0.
    float last = 0, largest = 0;
    for (const ParticleSystem* particle : particelList) last = std::max(last, endOf(*particle));
    for (int moment = 0; last > 0 && moment < moments; ++moment) {
        // If the last system ends at 5 seconds, the moments are 0, 0.5 and so on up to 4.5.
        const float time = last * static_cast<float>(moment) / moments;
        float total = 0;
        for (const ParticleSystem* particle : particelList)
            if (startOf(*particle) <= time && time <= endOf(*particle))
                total += static_cast<float>(CalcParticleCountInPerSecond(*particle)) *
                         EvaluateParticlePlanSize(*particle, time - startOf(*particle));
        // Sizes are summed within one moment, so systems that never overlap do not add up.
        largest = std::max(largest, total);
    }
    return largest;
}

} // namespace Client
