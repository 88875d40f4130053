/*
 * Runs particle systems: starts, pauses, steps and measures them. Enabled systems stand in one
 * shared list, through which StepAll goes. Step moves the old particles, then Emit cuts the time
 * at the ends of rounds, EmitInRound counts what is due, and Add puts each new particle where its
 * age has brought it. Nothing is emitted before Start, which sets the clock, the delay and the
 * look.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/graphics/scene/Frustum.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Time.h"
#include "engine/scene/SceneManager.h"

namespace Engine {

ENGINE_DESCRIBE(ParticleSystem) {
    type.Field("main", &ParticleSystem::main)
        .Field("emission", &ParticleSystem::emission)
        .Field("shape", &ParticleSystem::shape)
        .Field("sizeOverLifetime", &ParticleSystem::sizeOverLifetime)
        .Field("colorOverLifetime", &ParticleSystem::colorOverLifetime)
        .Field("randomSeed", &ParticleSystem::randomSeed)
        .AfterRestore<&ParticleSystem::Check>()
        .Requires<ParticleSystemRenderer>();
}

static constexpr int mostParticles = 100000; // of one system
static std::vector<ParticleSystem*> active;

// NaN counts as the lowest value.
static double Within(double low, double value, double high) { return std::min(high, std::max(low, value)); }

void ParticleSystem::Check() const {
    if (main.maxParticles < 0 || main.maxParticles > mostParticles)
        throw std::runtime_error("ParticleSystem: maxParticles is " + std::to_string(main.maxParticles) + ", not within 0 and " +
                                 std::to_string(mostParticles));
}

// Seeds count from 1 in each scene, so that its pictures repeat.
static uint32_t NextSeed() {
    static Scene scene;
    static uint32_t last = 0;
    if (std::exchange(scene, SceneManager::GetActiveScene()) != scene) last = 0;
    return ++last;
}

// The seed in use is kept, so that Simulate can begin the same random row again.
void ParticleSystem::OnCreate() { random = RandomGenerator(seed = randomSeed ? randomSeed : NextSeed()); }

void ParticleSystem::OnEnable() {
    active.push_back(this);
    if (main.playOnAwake) Start();
}

void ParticleSystem::OnDisable() {
    std::erase(active, this);
    Reset();
}

// Calls.

template <class F> void ParticleSystem::Each(bool withChildren, F call) {
    call(*this);
    if (!withChildren) return;
    for (ParticleSystem* below : GetComponentsInChildren<ParticleSystem>())
        if (below != this) call(*below);
}

void ParticleSystem::Start() {
    isPaused = false;
    // A system that runs already only loses its pause; its clock and random row go on.
    if (isStarted || !sceneObject->IsActiveInHierarchy()) return;
    isStarted = isNew = isFresh = true;
    time = due = 0;
    formerPlace = transform->GetPosition();
    delay = Within(0, main.startDelay.Evaluate(0, random.Value()), 1e6);
    look.Read(sizeOverLifetime, colorOverLifetime);
}

void ParticleSystem::Reset() {
    particles.Clear();
    isStarted = isPaused = false;
}

void ParticleSystem::Play(bool withChildren) {
    Each(withChildren, [](ParticleSystem& system) { system.Start(); });
}

void ParticleSystem::Pause(bool withChildren) {
    Each(withChildren, [](ParticleSystem& system) { system.isPaused = true; });
}

void ParticleSystem::Stop(bool withChildren) {
    Each(withChildren, [](ParticleSystem& system) { system.isStarted = system.isPaused = false; });
}

void ParticleSystem::Clear(bool withChildren) {
    Each(withChildren, [](ParticleSystem& system) { system.particles.Clear(); });
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool restarts) {
    Each(withChildren, [&](ParticleSystem& system) {
        if (restarts) {
            system.Reset();
            system.random = RandomGenerator(system.seed);
            system.Start();
        }
        // The first step would otherwise emit for no time at all, and up to a thirtieth of a
        // second would be missing.
        system.isNew = false;
        constexpr double longest = 1.0 / 30;
        for (double left = seconds; left > 0; left -= longest) system.Step(std::min(left, longest));
        system.isPaused = true;
    });
}

void ParticleSystem::SetTime(float seconds) {
    time = Within(0, seconds, GetDuration());
    isFresh = true;
}

// Steps.

double ParticleSystem::GetDuration() const { return Within(0.05, main.duration, 1e6); }

float ParticleSystem::GetScale() const {
    const Vector3 scale = transform->LocalToWorld().GetLossyScale();
    return std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
}

// The pull in the space of the particles. It grows with the scale, so that a larger effect looks the same from further away.
Vector3 ParticleSystem::GetAcceleration() const {
    if (main.gravityModifier == 0) return {};
    const Vector3 pull = Physics::gravity * main.gravityModifier;
    // Local particles are scaled later by the matrix of their object, so only its turn has to be
    // undone here.
    return IsLocal() ? transform->GetRotation().Inverse() * pull : pull * GetScale();
}

// Whether the system stands still because nobody sees it.
bool ParticleSystem::IsResting() const {
    const bool rests = main.cullingMode == ParticleCulling::Pause || (main.cullingMode == ParticleCulling::Automatic && main.loop);
    // A new system takes its first step even when unseen.
    if (!rests || isNew) return false;
    const auto* renderer = GetComponent<ParticleSystemRenderer>();
    return renderer && !renderer->IsVisible();
}

void ParticleSystem::StepAll() {
    const double seconds = Time::GetDeltaTime();
    // Those left out still note their place, or all the way they went meanwhile would count as the
    // drift of a single step.
    for (ParticleSystem* system : active)
        if (!system->isPaused && (system->isStarted || system->particles.GetCount()) && !system->IsResting())
            system->Step(seconds);
        else
            system->formerPlace = system->transform->GetPosition();
}

void ParticleSystem::Step(double seconds) {
    seconds *= Within(0, main.simulationSpeed, 100);
    // Comes before emitting, as Add places new particles where they are at the end of this step,
    // and they must not move twice.
    particles.Move(static_cast<float>(seconds), GetAcceleration());
    if (!particles.GetCount()) largestSize = 0;
    const Vector3 place = transform->GetPosition(), way = place - std::exchange(formerPlace, place);
    drift = seconds > 0 ? way / static_cast<float>(seconds) : Vector3();
    // The first step lasts no time for emission, so without a delay, bursts at 0 show at once and
    // with an age of 0.
    if (isStarted) Emit(std::exchange(isNew, false) ? 0 : seconds);
    // A single round is over only when its last particle is gone, too; then Play can start it
    // again.
    if (particles.GetCount())
        box = particles.GetBounds();
    else if (!main.loop && time >= GetDuration())
        isStarted = false;
}

void ParticleSystem::Emit(double seconds) {
    const double waiting = std::min(delay, seconds);
    delay -= waiting, seconds -= waiting;
    if (delay > 0) return;
    const double duration = GetDuration();
    // With a duration of 1, a time of 0.9 and a step of 0.3, this round gets 0.1 and its particles
    // are older by 0.2, which the next round gets. Each further round takes at least 0.05, the
    // least that GetDuration gives, so the loop ends.
    while (duration - time <= seconds) {
        const double rest = std::max(0.0, duration - time);
        seconds -= rest;
        EmitInRound(rest, seconds);
        if (!main.loop) return;
        time = 0;
        isFresh = true;
    }
    EmitInRound(seconds, 0);
}

// Emits the particles of the next `seconds`. They are older by `after`, which is the rest of the same step.
void ParticleSystem::EmitInRound(double seconds, double after) {
    const double from = std::exchange(time, time + seconds), duration = GetDuration();
    const auto add = [&](double before) { Add(static_cast<float>((time - before) / duration), static_cast<float>(before + after)); };
    const bool hasStart = std::exchange(isFresh, false);
    if (!emission.enabled) return;
    const double rate = Within(0, emission.rateOverTime.Evaluate(static_cast<float>(time / duration), random.Value()), 1e6);
    // The fraction is carried over to the next step. A rate of 10 over 0.25 seconds makes 2.5 due:
    // two particles come, 0.15 and 0.05 seconds old, and 0.5 stays. With a rate of 0, `due` stays
    // below 1, so nothing is divided by it.
    for (due += rate * seconds; due >= 1;) add(--due / rate);
    for (const ParticleBurst& burst : emission.bursts) {
        // The first moment of a stretch belongs to the one before: a burst at 0.5 comes in 0.4 to
        // 0.5, and not again in 0.5 to 0.6. Only a fresh start, with nothing before it, counts its
        // own first moment.
        const bool isPassed = burst.time <= time && (hasStart ? burst.time >= from : burst.time > from);
        // The cap also keeps `most + 1` from overflowing.
        const int least = std::min(burst.minCount, mostParticles), most = std::min(burst.maxCount, mostParticles);
        for (int i = isPassed ? random.Range(least, most + 1) : 0; i > 0; --i) add(time - burst.time);
    }
}

// Adds a particle that is `ago` seconds old. `moment` is the part of the duration at which it started.
void ParticleSystem::Add(float moment, float ago) {
    if (static_cast<int>(particles.GetCount()) >= main.maxParticles) return;
    const auto choose = [&](const auto& setting) { return setting.Evaluate(moment, random.Value()); };
    const auto lifetime = static_cast<float>(Within(0.001, choose(main.startLifetime), 1e6));
    auto [position, direction] = shape.Choose(random);
    Vector3 velocity = direction * choose(main.startSpeed);
    float size = choose(main.startSize);
    const Color32 color = choose(main.startColor);
    if (!IsLocal()) {
        const Matrix4x4& localToWorld = transform->LocalToWorld();
        position = localToWorld.MultiplyPoint3x4(position) - drift * ago; // as its object was there then
        velocity = localToWorld.MultiplyVector(velocity);
        size *= GetScale();
    }
    const float share = random.Value();
    // Comes after the last random draw, so a particle that is over already uses up as many values
    // as a live one.
    if (ago >= lifetime) return;
    const Vector3 acceleration = GetAcceleration();
    // The same steady pull as in Particles::Move, worked out for the whole age at once. After 0.5
    // seconds of a lifetime of 5, life is 0.1 and ageing 0.2.
    particles.Add({position + velocity * ago + acceleration * (ago * ago / 2), velocity + acceleration * ago, ago / lifetime, 1 / lifetime,
                   size, share, color});
    largestSize = std::max(largestSize, size);
}

// Looks.

Bounds ParticleSystem::GetBounds() const {
    const Matrix4x4& localToWorld = transform->LocalToWorld();
    // The source counts even without particles, so an empty system has a box, too.
    Bounds all = Engine::Move(shape.GetBounds(), localToWorld);
    if (!particles.GetCount()) return all;
    Bounds shown = IsLocal() ? Engine::Move(box, localToWorld) : box;
    shown.Expand(1.42f * largestSize * look.GetLargestFactor() * (IsLocal() ? GetScale() : 1)); // the diagonal
    all.Encapsulate(shown);
    return all;
}

void ParticleSystem::FillQuads(const Vector3& right, const Vector3& up, QuadCorner* corners) const {
    // Add has already scaled the sizes of world particles, so only local ones get the scale here.
    const float scale = IsLocal() ? GetScale() : 1;
    look.FillQuads(particles, IsLocal() ? transform->LocalToWorld() : Matrix4x4::identity, {right * scale, up * scale}, corners);
}

} // namespace Engine
