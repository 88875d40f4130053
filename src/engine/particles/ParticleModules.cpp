/*
 * Picks the place and direction in which a new particle starts, and lists the settings of particle
 * systems by name. Choose takes an even random point of a unit ball, disc or box and stretches it
 * by the radius or size. The results lie in the space of the source; ParticleSystem::Add brings in
 * speed, scale and place.
 */
#include "engine/particles/ParticleModules.h"

#include "engine/object/maths/Random.h"

namespace Engine {

void ParticleMain::Describe(TypeBuilder<ParticleMain>& type) {
    type.Field("duration", &ParticleMain::duration)
        .Field("loop", &ParticleMain::loop)
        .Field("startDelay", &ParticleMain::startDelay)
        .Field("startLifetime", &ParticleMain::startLifetime)
        .Field("startSpeed", &ParticleMain::startSpeed)
        .Field("startSize", &ParticleMain::startSize)
        .Field("startColor", &ParticleMain::startColor)
        .Field("gravityModifier", &ParticleMain::gravityModifier)
        .Field("simulationSpace", &ParticleMain::simulationSpace)
        .Field("simulationSpeed", &ParticleMain::simulationSpeed)
        .Field("playOnAwake", &ParticleMain::playOnAwake)
        .Field("maxParticles", &ParticleMain::maxParticles)
        .Field("cullingMode", &ParticleMain::cullingMode);
}

void ParticleBurst::Describe(TypeBuilder<ParticleBurst>& type) {
    type.Field("time", &ParticleBurst::time).Field("minCount", &ParticleBurst::minCount).Field("maxCount", &ParticleBurst::maxCount);
}

void ParticleEmission::Describe(TypeBuilder<ParticleEmission>& type) {
    type.Field("enabled", &ParticleEmission::enabled)
        .Field("rateOverTime", &ParticleEmission::rateOverTime)
        .Field("bursts", &ParticleEmission::bursts);
}

void ParticleSource::Describe(TypeBuilder<ParticleSource>& type) {
    type.Field("type", &ParticleSource::type)
        .Field("radius", &ParticleSource::radius)
        .Field("angle", &ParticleSource::angle)
        .Field("size", &ParticleSource::size);
}

void SizeOverLifetime::Describe(TypeBuilder<SizeOverLifetime>& type) {
    type.Field("enabled", &SizeOverLifetime::enabled).Field("size", &SizeOverLifetime::size);
}

void ColorOverLifetime::Describe(TypeBuilder<ColorOverLifetime>& type) {
    type.Field("enabled", &ColorOverLifetime::enabled).Field("color", &ColorOverLifetime::color);
}

// Random points, spread evenly over a ball or a disc of radius 1.

static Vector3 InBall(RandomGenerator& random) {
    // Slices of equal height cut equal areas from a sphere, so an even z and angle give an even
    // direction. The cube root spreads the depth: a value of 0.125 gives 0.5, within which lies an
    // eighth of the volume.
    const float z = random.Range(-1.0f, 1.0f), angle = random.Range(0.0f, 2 * Maths::pi), across = std::sqrt(1 - z * z);
    return Vector3{across * std::cos(angle), across * std::sin(angle), z} * std::cbrt(random.Value());
}

static Vector3 OnDisc(RandomGenerator& random) {
    // Without the root, points would crowd in the middle. A value of 0.25 gives 0.5, within which
    // lies a quarter of the area.
    const float angle = random.Range(0.0f, 2 * Maths::pi), distance = std::sqrt(random.Value());
    return {distance * std::cos(angle), distance * std::sin(angle), 0};
}

ParticleSource::Start ParticleSource::Choose(RandomGenerator& random) const {
    switch (type) {
    case ParticleShape::Cone: {
        const Vector3 point = OnDisc(random);
        // The slope grows from the middle to the rim: with an angle of 25, a point half way out
        // leans by 12.5 degrees.
        const float slope = point.Magnitude() * angle * Maths::degreesToRadians;
        return {point * radius, point.Normalized() * std::sin(slope) + Vector3::forward * std::cos(slope)};
    }
    case ParticleShape::Box: {
        const Vector3 point = {random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f)};
        return {Maths::Scale(point, size), Vector3::forward};
    }
    case ParticleShape::Circle: {
        const Vector3 point = OnDisc(random);
        return {point * radius, point.Normalized()};
    }
    default: {
        Vector3 point = InBall(random);
        // Folded before place and direction are taken, so that both agree.
        if (type == ParticleShape::Hemisphere) point.z = std::abs(point.z);
        return {point * radius, point.Normalized()};
    }
    }
}

Bounds ParticleSource::GetBounds() const {
    // Covers only where particles start, not where they fly. The cube around the ball serves all
    // round shapes.
    return type == ParticleShape::Box ? Bounds::FromSize({}, size) : Bounds{{}, {radius, radius, radius}};
}

} // namespace Engine
