#pragma once

#include "engine/scene/Component.h"
#include "render/particles/ParticleModules.h"

namespace SrpEngine::Particle {

// The lifetime of a particle. The card draws the particle itself.
class GPUParticle : public Component, public ParticleLife {
    ENGINE_TYPE(GPUParticle, Component)

public:
    ParticleType particleType = ParticleType::Mesh;
    bool isLocal = false;
    float startSpeed = 1;

    void PlayParticle();
    void PauseParticle() { playState = ParticlePlayState::Pause; }
    void StopParticle();
    void UpdateTime(float seconds) { Advance(seconds); }
};

} // namespace SrpEngine::Particle
