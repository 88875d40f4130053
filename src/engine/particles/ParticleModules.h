#pragma once

#include "engine/particles/MinMax.h"

namespace Engine {

class RandomGenerator;

enum class ParticleSpace { Local = 0, World = 1 };
ENGINE_ENUM(ParticleSpace, Local, World)

enum class ParticleCulling { Automatic = 0, Pause = 2, Always = 3 };
ENGINE_ENUM(ParticleCulling, Automatic, Pause, Always)

enum class ParticleShape { Sphere = 0, Hemisphere = 1, Cone = 2, Box = 3, Circle = 4 };
ENGINE_ENUM(ParticleShape, Sphere, Hemisphere, Cone, Box, Circle)

// Start values are read at `time` / `duration`.
struct ParticleMain {
    float duration = 5; // seconds of one round
    bool loop = true;
    MinMaxCurve startDelay = 0, startLifetime = 5, startSpeed = 5, startSize = 1;
    MinMaxGradient startColor;
    float gravityModifier = 0;                            // share of the gravity of bodies
    ParticleSpace simulationSpace = ParticleSpace::Local; // where particles stay when their object moves
    float simulationSpeed = 1;
    bool playOnAwake = true;
    int maxParticles = 1000;
    ParticleCulling cullingMode = ParticleCulling::Automatic; // what stands still while no camera sees it: what loops, all, nothing

    bool operator==(const ParticleMain&) const = default;
    static void Describe(TypeBuilder<ParticleMain>& type);
};

struct ParticleBurst {
    float time = 0; // in each round
    int minCount = 0, maxCount = 0;

    bool operator==(const ParticleBurst&) const = default;
    static void Describe(TypeBuilder<ParticleBurst>& type);
};

struct ParticleEmission {
    bool enabled = true;
    MinMaxCurve rateOverTime = 10; // particles a second
    std::vector<ParticleBurst> bursts;

    bool operator==(const ParticleEmission&) const = default;
    static void Describe(TypeBuilder<ParticleEmission>& type);
};

// Where particles come from, and which way. Out of a ball or disc they fly outwards, out of the others along z.
struct ParticleSource {
    ParticleShape type = ParticleShape::Sphere;
    float radius = 1;
    float angle = 25;            // by which a cone opens
    Vector3 size = Vector3::one; // of a box

    struct Start {
        Vector3 position, direction;
    };
    Start Choose(RandomGenerator& random) const;
    Bounds GetBounds() const;

    bool operator==(const ParticleSource&) const = default;
    static void Describe(TypeBuilder<ParticleSource>& type);
};

// Scripts may ask for it, but it does nothing.
struct ParticleTrigger {
    bool operator==(const ParticleTrigger&) const = default;
};

// Both are factors on the start value, over a particle's life from 0 to 1.
struct SizeOverLifetime {
    bool enabled = false;
    MinMaxCurve size = 1;

    static void Describe(TypeBuilder<SizeOverLifetime>& type);
};
struct ColorOverLifetime {
    bool enabled = false;
    MinMaxGradient color;

    static void Describe(TypeBuilder<ColorOverLifetime>& type);
};

} // namespace Engine
