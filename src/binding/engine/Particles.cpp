#include "binding/Table.h"
#include "engine/particles/ParticleSystem.h"

namespace Client {

static void Bind(ClassTable<ParticleSystem>& type) {
    type.Function("Play", [](ParticleSystem& system) { system.Play(); })
        .Function("Play", &ParticleSystem::Play)
        .Function("Pause", [](ParticleSystem& system) { system.Pause(); })
        .Function("Pause", &ParticleSystem::Pause)
        .Function("Stop", [](ParticleSystem& system) { system.Stop(); })
        .Function("Stop", &ParticleSystem::Stop)
        .Function("Clear", [](ParticleSystem& system) { system.Clear(); })
        .Function("Clear", &ParticleSystem::Clear)
        .NoConstructor()
        .ReadOnly("main", &ParticleSystem::main)
        .ReadOnly("emission", &ParticleSystem::emission)
        .ReadOnly("shape", &ParticleSystem::shape)
        .ReadOnly("trigger", [](ParticleSystem&) { return ParticleTrigger(); })
        .ReadOnly("isPlaying", &ParticleSystem::IsPlaying)
        .Variable("time", &ParticleSystem::GetTime, &ParticleSystem::SetTime);
}
EXPOSE(ClassTable, ParticleSystem)

} // namespace Client
