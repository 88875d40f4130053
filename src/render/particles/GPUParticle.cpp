/*
 * Keeps the play state and clocks of a particle. Playing always starts from zero, also after a
 * pause, while pausing leaves the times as they are.
 */
#include "render/particles/GPUParticle.h"

namespace SrpEngine::Particle {

ENGINE_DESCRIBE(GPUParticle) {
    AddFields(type);
    type.Field("particleType", &GPUParticle::particleType)
        .Field("isLocal", &GPUParticle::isLocal)
        .Field("startSpeed", &GPUParticle::startSpeed);
}

void GPUParticle::PlayParticle() {
    delayPassTime = passTime = 0;
    playState = ParticlePlayState::Playing;
}

void GPUParticle::StopParticle() {
    playState = ParticlePlayState::Stop;
    passTime = 0;
}

} // namespace SrpEngine::Particle
