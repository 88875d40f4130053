#pragma once

#include "engine/graphics/geometry/Mesh.h"

namespace SrpEngine::Particle {

// Numbers between 0 and 1 that look random and are the same in each run.
struct GPUParticleCore {
    static float GetRandomNumb();
};

enum class ShapType { Sphere, HemiSphere, Cone, Circle, Edge };
enum class ParticleMeshTopologyType { Triangle, Qual };
ENGINE_ENUM(ParticleMeshTopologyType, Triangle, Qual)

// Where particles begin, and their mesh.
struct ShapEmitter {
    static void GetEmitterDir(ShapType shape, float radius, float angle, Vector3& position, Matrix4x4& rotation);
    // Makes one mesh of `count` particles. The red channel of each vertex says to which particle it belongs.
    static Ref<Mesh> CreateParticleMesh(ParticleMeshTopologyType topology, int count);
};

} // namespace SrpEngine::Particle
