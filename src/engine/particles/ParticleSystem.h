#pragma once

#include "engine/object/maths/Random.h"
#include "engine/particles/ParticleLook.h"
#include "engine/scene/Component.h"

namespace Engine {

// Smoke, sparks, feathers: many small pictures, each with a short life. The `ParticleSystemRenderer` beside it draws them. The scale of its
// object scales the whole effect.
class ParticleSystem : public Component {
    ENGINE_TYPE(ParticleSystem, Component)

public:
    ParticleMain main;
    ParticleEmission emission;
    ParticleSource shape;
    SizeOverLifetime sizeOverLifetime; // these two are read whenever it starts
    ColorOverLifetime colorOverLifetime;
    uint32_t randomSeed = 0; // 0: by its place among those of the scene

    // These work on the systems below, too. A stopped system starts over, and its old particles live on.
    void Play(bool withChildren = true);
    void Pause(bool withChildren = true);
    void Stop(bool withChildren = true); // there are no new particles
    void Clear(bool withChildren = true);
    // Moves ahead by some seconds, from the start or from where it is, and pauses there.
    void Simulate(float seconds, bool withChildren = true, bool restarts = true);

    bool IsPlaying() const { return isStarted && !isPaused; }  // one that does not loop: until its last particle is gone
    float GetTime() const { return static_cast<float>(time); } // in this round
    void SetTime(float seconds);

    size_t GetParticleCount() const { return particles.GetCount(); }
    Bounds GetBounds() const; // in the world: of the particles and of where they come from
    void FillQuads(const Vector3& right, const Vector3& up, QuadCorner* corners) const; // four corners a particle, in the world

    static void StepAll(); // once a frame, after everything has moved

private:
    Particles particles;
    ParticleLook look;
    Bounds box;            // of the particles' middles, in their space
    float largestSize = 0; // with which one of them started

    uint32_t seed = 0;
    RandomGenerator random{0};
    double time = 0, delay = 0; // in this round; until the first one
    double due = 0;             // particles that should have come by now, and have not
    Vector3 formerPlace, drift; // of its object, when it was moved last; by how much a second that has moved since
    bool isStarted = false, isPaused = false;
    bool isNew = false;   // its first step takes no time
    bool isFresh = false; // bursts of this very moment are still to come

    template <class F> void Each(bool withChildren, F call);
    void Start();
    void Reset();
    bool IsLocal() const { return main.simulationSpace == ParticleSpace::Local; }
    double GetDuration() const;
    float GetScale() const;
    Vector3 GetAcceleration() const;
    bool IsResting() const;
    void Step(double seconds);
    void Emit(double seconds);
    void EmitInRound(double seconds, double after);
    void Add(float moment, float ago);

    void Check() const;
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
};

} // namespace Engine
