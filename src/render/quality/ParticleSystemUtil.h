#pragma once

#include "engine/particles/ParticleSystem.h"

namespace Client {

// Estimates how much of the screen effects cover, from what their authors have set. For tools.
struct ParticleSystemUtil {
    static float CalcParitcleAvgLifeTime(const ParticleSystem& particle);
    static int CalcParticleCountInPerSecond(const ParticleSystem& particle); // that live at once
    static float EvaluateParticlePlanSize(const ParticleSystem& particle, float emitPassTime);
    static float CalcParticlePlanMaxSize(const ParticleSystem& particle);
    static float CaleParticleMaxTotalSize(std::span<const ParticleSystem* const> particelList); // all together, at their largest
};

} // namespace Client
