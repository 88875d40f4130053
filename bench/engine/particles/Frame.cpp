/*
 * Times a frame of many particle systems, from the step to the filled quads, against plain vectors
 * of records that use the same curves. Both kinds are stepped for a while first, so that births
 * and deaths balance when the measurement begins. A measured call steps the systems of its side,
 * asks FrameQuads for room, lets each system write its corners there and ends the frame.
 */
#include "Benchmark.h"
#include "engine/graphics/geometry/FrameQuads.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace {

constexpr size_t systems = 200, particles = 100; // each

SizeOverLifetime Growing() {
    SizeOverLifetime module{.enabled = true};
    module.size.mode = MinMaxMode::Curve;
    module.size.curveMax = AnimationCurve::EaseInOut(0, 0.2f, 1, 1);
    return module;
}

ColorOverLifetime Fading() {
    ColorOverLifetime module{.enabled = true};
    module.color.mode = MinMaxMode::Curve;
    // Opacity climbs from 0 to 1 in the first fifth of a life and falls back to 0 at its end.
    module.color.gradientMax = {{{Color::white, 0}, {Color::gray, 1}}, {{0, 0}, {1, 0.2f}, {0, 1}}};
    return module;
}

// A record a particle, which asks the curves in each frame.
struct PlainSystem {
    struct Record {
        Vector3 position, velocity;
        float age, lifetime, size;
        Color color;
    };
    std::vector<Record> records;
    SizeOverLifetime size = Growing();
    ColorOverLifetime color = Fading();
    RandomGenerator random{1};
    // Carries the fraction of a particle over to the next step: at 60 steps a second each adds 20
    // / 60, so about every third step makes a particle.
    double due = 0;

    void Step(float seconds) {
        for (due += 20 * seconds; due >= 1; --due) {
            auto [position, direction] = ParticleSource().Choose(random);
            records.push_back({position, direction * 5, 0, 5, 1, Color::white});
        }
        // The newborn take part already. The velocity changes first, so that the position moves
        // with the new one.
        for (Record& one : records) {
            one.age += seconds;
            one.velocity += Vector3(0, -9.81f * seconds, 0);
            one.position += one.velocity * seconds;
        }
        // What stays has an age below its lifetime, so FillQuads asks the curves at places below
        // 1.
        std::erase_if(records, [](const Record& one) { return one.age >= one.lifetime; });
    }
    // Writes four corners a record and checks no bounds, so corners must have room for 4 *
    // records.size().
    void FillQuads(const Vector3& right, const Vector3& up, QuadCorner* corners) const {
        for (const Record& one : records) {
            const float life = one.age / one.lifetime, half = one.size * size.size.Evaluate(life, 0) / 2;
            const Color32 shown = Maths::Scale(one.color, color.color.Evaluate(life, 0));
            const Vector3 across = right * half, along = up * half;
            *corners++ = {one.position - across - along, shown, {0, 0}};
            *corners++ = {one.position - across + along, shown, {0, 1}};
            *corners++ = {one.position + across + along, shown, {1, 1}};
            *corners++ = {one.position + across - along, shown, {1, 0}};
        }
    }
};

} // namespace

BENCHMARK("particles/frame", "us") { // 20,000 particles in 200 systems, with their quads
    Time::captureFramerate = 60;
    Time::NextFrame();
    std::vector<ParticleSystem*> ours;
    std::vector<PlainSystem> plain(systems);
    for (size_t i = 0; i < systems; ++i) {
        const Ref<SceneObject> object = SceneObject::Make("Effect");
        // Inactive while the modules are set, so that the system is switched on with its settings
        // complete.
        object->SetActive(false);
        ParticleSystem& system = *ours.emplace_back(object->AddComponent<ParticleSystem>());
        system.main.cullingMode = ParticleCulling::Always;
        system.main.gravityModifier = 1;
        system.emission.rateOverTime = 20;
        system.sizeOverLifetime = Growing();
        system.colorOverLifetime = Fading();
        object->SetActive(true);
    }
    // 400 steps of 1/60 second are about 6.7 seconds, more than the 5 that a plain record lives,
    // so each plain system settles at about 20 * 5 = 100 records.
    for (int frame = 0; frame < 400; ++frame) {
        ParticleSystem::StepAll();
        for (PlainSystem& system : plain) system.Step(Time::GetDeltaTime());
    }
    const auto fill = [](const auto& system, size_t count) {
        const uint32_t run = FrameQuads::Add(count);
        system.FillQuads(Vector3::right, Vector3::up, FrameQuads::At(run));
    };
    const auto step = [&] {
        ParticleSystem::StepAll();
        for (const ParticleSystem* system : ours) fill(*system, system->GetParticleCount());
        FrameQuads::EndFrame();
    };
    const auto stepPlainly = [&] {
        for (PlainSystem& system : plain) system.Step(Time::GetDeltaTime());
        for (const PlainSystem& system : plain) fill(system, system.records.size());
        FrameQuads::EndFrame();
    };
    benchmark.Compare(step, stepPlainly);
    SceneManager::UnloadAll();
}
