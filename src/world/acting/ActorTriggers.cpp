/*
 * Listens to the animator's named events and runs the triggers authored for them. OnCreate
 * subscribes the triggers, an event then goes through Fire, and OnEvent does the work at once or
 * after the trigger's delay. Work that has to wait runs in routines which hold the actor weakly
 * and test it again before they touch a trigger, since triggers live in the actor's vectors. Slow
 * motion, the scenery fade and the count of sounds are static and so shared by all actors;
 * `current` names the halt or fade in charge, and others leave that state alone. OnFrame advances
 * these two, OnDisable ends them, and OnDestroy drops the subscriptions.
 */
#include "world/acting/ActorTriggers.h"

#include "assets/pools/ScriptablePool.h"
#include "core/Scheduler.h"
#include "core/log/LogSystem.h"
#include "core/scene/GameLayers.h"
#include "device/audio/AudioManager.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Time.h"
#include "render/looks/SceneRenderers.h"
#include "world/acting/ActorController.h"

namespace Client {

using namespace Kestrom;

// Effects.

void ActorTriggerEffect::Describe(TypeBuilder<ActorTriggerEffect>& type) {
    DescribeEvent(type)
        .Field("effectAsset", &ActorTriggerEffect::effectAsset)
        .Field("playAtTarget", &ActorTriggerEffect::playAtTarget)
        .Field("referenceNode", &ActorTriggerEffect::referenceNode)
        .Field("isAttach", &ActorTriggerEffect::isAttach)
        .Field("isRotation", &ActorTriggerEffect::isRotation)
        .Field("stopEvent", &ActorTriggerEffect::stopEvent)
        .Field("playAtPos", &ActorTriggerEffect::playAtPos);
}

void ActorTriggerEffect::OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state) {
    static const Logger& logger = LogSystem::GetLogger("ActorTriggerEffect");
    if (effectAsset.IsEmpty()) return logger.LogWarning("Missing effect trigger's prefab.");
    Transform* from = referenceNode ? referenceNode.Get() : actor.transform;
    // With `playAtTarget` but no target the place is null, and Show ends before it spawns
    // anything.
    Scheduler::RunRoutine(Show(this, &actor, playAtTarget ? target : from, from, state.speedMultiplier));
}

static void Place(Transform& effect, Transform& at, const Transform& from, bool isAttach, bool isRotation) {
    // An effect that is not attached copies the place's world position, rotation and size once and
    // does not follow it afterwards.
    if (!isAttach) {
        effect.SetPositionAndRotation(at.GetPosition(), at.GetRotation());
        effect.SetLocalScale(at.GetLossyScale());
        return;
    }
    effect.SetParent(&at);
    if (isRotation) {
        // The height is dropped so that the effect stays upright: from (1, 0, 1) to (4, 2, 5) the
        // way is (3, 2, 4), and the effect looks along (3, 0, 4).
        const Vector3 way = at.GetPosition() - from.GetPosition();
        effect.SetPositionAndRotation(at.GetPosition(), Quaternion::LookRotation({way.x, 0, way.z}));
    } else {
        effect.SetLocalPosition({});
        effect.SetLocalRotation(Quaternion::identity);
    }
    effect.SetLocalScale(at.GetLocalScale());
}

// While the effect loads, the actor may be destroyed and its effects may be stopped.
Routine ActorTriggerEffect::Show(ActorTriggerEffect* self, WeakRef<ActorTriggers> actor, WeakRef<Transform> at, WeakRef<Transform> from,
                                 float speed) {
    static const Logger& logger = LogSystem::GetLogger("ActorTriggerEffect");
    if (!at || !from) co_return;
    const AssetID asset = self->effectAsset;
    // StopEffects raises this number. If it was 2 here and is 3 after the load, the effect was
    // stopped before it appeared and is not shown.
    const int stops = self->stops;
    const Ref<WaitSpawnSceneObject> spawn = SceneObjectPool::Instance().SpawnAsset(asset);
    if (spawn->KeepWaiting()) co_await spawn;
    // The actor must be tested first: `self` is an element of its vector, so `self->stops` may be
    // read only while the actor exists.
    if (!actor || !actor->sceneObject->IsActiveInHierarchy() || !at || !from || self->stops != stops) co_return;
    if (!spawn->error.empty()) co_return logger.LogWarning("Load prefab {0} failed: {1}.", asset, spawn->error);
    const Ref<SceneObject> instance = spawn->GetInstance();
    if (!instance) co_return logger.LogWarning("The prefab {0} get instance from pool failed.", asset);
    EffectControl* effect = EffectControl::PlayPooled(instance.Get(), actor->sceneObject->layer, [&](Transform& transform) {
        Place(transform, *at, *from, self->isAttach, self->isRotation);
    });
    if (!effect) co_return logger.LogWarning("The prefab {0} does not has EffectControl.", asset);
    if (speed > 0) effect->SetPlaybackSpeed(speed); // else it would never end
    // Entries whose effect is gone are dropped at each new play, as nothing else shortens the
    // list.
    std::erase_if(self->effects, [](const RunningEffect& one) { return !one.Get(); });
    self->effects.emplace_back(effect);
}

void ActorTriggerEffect::StopEffects() {
    // Reaches the effects that are still loading and so are not in the list yet; Show compares the
    // number after its wait.
    ++stops;
    for (const RunningEffect& one : effects)
        if (EffectControl* effect = one.Get()) effect->Stop();
}

// Effects that do not loop are left to play to their end.
void ActorTriggerEffect::StopLoops() {
    for (const RunningEffect& one : effects)
        if (EffectControl* effect = one.Get(); effect && effect->looping) effect->Stop();
}

// Slow motion.

void ActorTriggerHalt::Describe(TypeBuilder<ActorTriggerHalt>& type) {
    DescribeEvent(type).Field("haltTime", &ActorTriggerHalt::haltTime).Field("slowDown", &ActorTriggerHalt::slowDown);
}

// A pause is a time scale of 0. That of a blow which stops all is -0, so that both can be told apart.
static bool IsPaused() { return Time::timeScale == 0 && !std::signbit(Time::timeScale); }
// -0.0 equals 0 in comparisons, so only the sign bit that IsPaused reads tells them apart. Any
// other value, such as 0.2, passes unchanged.
static double ScaleOf(const ActorTriggerHalt& halt) { return halt.slowDown == 0 ? -0.0 : halt.slowDown; }

void ActorTriggerHalt::OnEvent(ActorTriggers&, Transform*, const AnimatorStateInfo&) {
    if (haltTime <= 0) return;
    // Takes over from a halt that may be running, even another actor's. The former one no longer
    // finds itself in `current`, so its Update and End do nothing, and the time left starts anew.
    current = this;
    leftTime = haltTime;
    Time::timeScale = ScaleOf(*this);
}

void ActorTriggerHalt::Update() {
    if (current != this) return;
    // Real time is needed here: at a time scale of 0 game time stands still, and the halt would
    // never end.
    leftTime -= Time::GetUnscaledDeltaTime();
    if (leftTime <= 0) End();
}

void ActorTriggerHalt::End() {
    if (current != this) return;
    // Cleared before GoOn runs, which takes a `current` that is set as the sign of a newer halt.
    // The scale is handed over by value, so that the routine does not depend on this trigger.
    current = nullptr;
    Scheduler::RunRoutine(GoOn(ScaleOf(*this)));
}

// A menu that has paused the game meanwhile will put back the time scale that it found.
Routine ActorTriggerHalt::GoOn(double slowMotion) {
    while (IsPaused()) co_await NextFrame();
    // Restores normal speed only if the scale is still the one this halt had set. After a halt at
    // 0.2, a scale of 0.2 becomes 1, but a scale of 0.5 set by something else stays, and so does
    // that of a newer halt.
    if (!current && Time::timeScale == slowMotion) Time::timeScale = 1;
}

// Sounds.

static bool Loops(const AudioItem& item) { return item.playMode == AudioPlayMode::SequenceLoop; }

Ref<IAudioPlayer> ActorTriggerAudio::Play(AudioItem* item, const ActorTriggers& actor, Transform* place) {
    if (!item || !Loops(*item)) return AudioManager::Play(item, place);
    // A loop is refused if the actor is off, because OnDisable, which would stop it, has already
    // passed. A loop that still plays is not started twice. In both cases the caller gets the
    // dummy player instead of null.
    if (!actor.IsActiveAndEnabled() || (loop && loop->IsPlaying())) return &AudioDummyController::Default();
    return loop = AudioManager::Play(item, place);
}

// While the sound loads, the actor may be destroyed.
void ActorTriggerAudio::PlayAndForget(ActorTriggers& actor, Transform* place) {
    // `this` is held as a bare pointer into the actor's vector, so the callback tests the actor
    // before it calls Play.
    const auto start = [this, actor = WeakRef<ActorTriggers>(&actor), place = WeakRef<Transform>(place)](AudioItem* item) {
        return actor && place ? Play(item, *actor, place.Get()) : Ref<IAudioPlayer>(&AudioDummyController::Default());
    };
    AudioManager::PlayAndForget(audioAsset, start);
}

void ActorTriggerAudio::StopLoop() {
    // `loop` is emptied before the stop, so a second call finds nothing to do.
    if (const auto player = std::exchange(loop, nullptr)) player->Stop();
}

void ActorTriggerSound::Describe(TypeBuilder<ActorTriggerSound>& type) {
    DescribeEvent(type).Field("audioAsset", &ActorTriggerSound::audioAsset);
}

// The number of sounds that play for all actors except the player's own, without those that loop.
static int curSoundCount = 0;
// Counts by its lifetime, so that each way out of PlayCounted, early returns included, lowers the
// number again.
struct CountedSound {
    CountedSound() { ++curSoundCount; }
    ~CountedSound() { --curSoundCount; }
};

// The end of this routine gives the item back to its pool.
Routine ActorTriggerSound::PlayCounted(ActorTriggerSound* self, WeakRef<ActorTriggers> actor) {
    static const Logger& logger = LogSystem::GetLogger("ActorSoundTrigger");
    std::optional<CountedSound> counted(std::in_place); // while it loads, too, or a crowd's first shout is heard from all
    const Ref<PooledAsset> use = ScriptablePool::Instance().Load(self->audioAsset);
    if (use->KeepWaiting()) co_await use;
    // Comes before any further use of `self`, which is gone once the actor is.
    if (!actor) co_return;
    if (!use->GetAsset()) co_return logger.LogError("Not correct audioAsset");
    auto* item = use->GetAsset<AudioItem>();
    if (!item) co_return logger.LogError("Cannot convert audioAsset");
    const Ref<IAudioPlayer> player = self->Play(item, *actor, actor->transform);
    // A loop may last as long as the actor is on. It gives up its place in the count here, or it
    // would keep other actors silent all that time.
    if (Loops(*item)) counted.reset();
    if (const Ref<WaitObject> end = player->WaitFinish()) co_await end;
}

void ActorTriggerSound::OnEvent(ActorTriggers& actor, Transform*, const AnimatorStateInfo&) {
    if (audioAsset.IsEmpty()) return LogSystem::GetLogger("ActorSoundTrigger").LogWarning("Missing audio trigger's prefab.");
    const auto* controller = actor.GetComponent<ActorController>();
    // The player's own sounds are neither counted nor limited. For others, and for actors without
    // a controller, a sound starts while the count is 0 or 1; at 2 it is dropped, not queued.
    if (controller && controller->isMainRole)
        PlayAndForget(actor, actor.transform);
    else if (curSoundCount <= 1)
        Scheduler::RunRoutine(PlayCounted(this, &actor));
}

// Steps.

void ActorTriggerFootstep::Describe(TypeBuilder<ActorTriggerFootstep>& type) {
    DescribeEvent(type)
        .Field("footNode", &ActorTriggerFootstep::footNode)
        .Field("footprint", &ActorTriggerFootstep::footprint)
        .Field("footsetpDust", &ActorTriggerFootstep::footsetpDust)
        .Field("audioAsset", &ActorTriggerFootstep::audioAsset);
}

void ActorTriggerFootstep::OnEvent(ActorTriggers& actor, Transform*, const AnimatorStateInfo&) {
    if (!audioAsset.IsEmpty()) PlayAndForget(actor, footNode ? footNode.Get() : actor.transform);
    // The sound can do without a foot and comes from the actor then, but dust and print need the
    // foot's place.
    if (!footNode) return;
    EffectControl::PlayPooled(EffectControl::Spawn(footsetpDust.Get()), actor.sceneObject->layer, [this](Transform& dust) {
        dust.SetPositionAndRotation(footNode->GetPosition(), footNode->GetRotation());
        dust.SetLocalScale(footNode->GetLossyScale());
    });
    RaycastHit ground;
    // The ray goes straight down from the foot and meets only walkable ground, and none is cast
    // without a footprint. The print lies where the ray hits but is turned as the actor, not as
    // the foot.
    if (footprint && Physics::Raycast({footNode->GetPosition(), Vector3::down}, ground, {.mask = LayerMask::Bit(GameLayers::Walkable)}))
        FootprintManager::AddFootprint(ground.point, actor.transform->GetForward(), actor.transform->GetRight(), *footprint);
}

// The scenery's colours.

void ActorTriggerSceneFade::Describe(TypeBuilder<ActorTriggerSceneFade>& type) {
    DescribeEvent(type)
        .Field("color", &ActorTriggerSceneFade::color)
        .Field("fadeIn", &ActorTriggerSceneFade::fadeIn)
        .Field("hold", &ActorTriggerSceneFade::hold)
        .Field("fadeOut", &ActorTriggerSceneFade::fadeOut);
}

template <class F> static void ForEachSceneRenderer(F call) {
    for (SceneRenderers* scene : SceneRenderers::Instances())
        for (const WeakRef<KestromRenderer>& renderer : scene->Renderers())
            if (renderer) call(*renderer);
}

void ActorTriggerSceneFade::OnEvent(ActorTriggers&, Transform*, const AnimatorStateInfo&) {
    // Unlike a halt, a fade does not replace one that runs: the new event is dropped, even if it
    // is for the same trigger.
    if (current) return;
    current = this;
    phase = Phase::In;
    clock = 0;
    const Camera* camera = Camera::Main();
    fog = camera ? camera->GetComponent<Kestrom::VerticalFog>() : nullptr;
    // Must be read before the first MoveFog, which overwrites the fog's colour; the way out and
    // End both return to this value.
    if (fog) fogColor = fog->color;
    if (!camera) return;
    ForEachSceneRenderer([](KestromRenderer& renderer) {
        renderer.SetKeyword(ShaderKeywords::MainColor);
        renderer.SetKeyword(ShaderKeywords::TintColor);
    });
}

void ActorTriggerSceneFade::Update() {
    if (current != this) return;
    clock += Time::GetDeltaTime();
    const float length = phase == Phase::In ? fadeIn : phase == Phase::Hold ? hold : fadeOut;
    // A length of 0 gives 1 at once and avoids a division by zero. With a length of 0.5, a clock
    // of 0.125 gives 0.25.
    const float part = clock < length ? clock / length : 1;
    if (phase == Phase::In) {
        // White stands for no tint. With the default colour (0, 0, 0, 0.5), a part of 0.25 gives
        // (0.75, 0.75, 0.75, 0.875).
        SetColor(Maths::Lerp(Color::white, color, part));
        MoveFog(color, part);
    }
    if (phase == Phase::Out) {
        // SetColor stores what it sets in `fadeColor`, so each frame starts from the last frame's
        // colour. With parts of 0.25, 0.5, 0.75 and 1, the tint that remains is 0.75, 0.375, about
        // 0.09 and 0 of the full one.
        SetColor(Maths::Lerp(fadeColor, Color::white, part));
        MoveFog(fogColor, part);
    }
    if (clock < length) return;
    // Each phase starts at 0, and time beyond the end of the last one is not carried over. A phase
    // of length 0 therefore still takes one frame.
    clock = 0;
    if (phase == Phase::Out)
        current = nullptr;
    else
        phase = phase == Phase::In ? Phase::Hold : Phase::Out;
}

void ActorTriggerSceneFade::End() {
    if (current != this) return;
    // The colours jump back without fading, since no further Update will run for this fade.
    current = nullptr;
    SetColor(Color::white);
    MoveFog(fogColor, 1);
}

void ActorTriggerSceneFade::MoveFog(const Color& towards, float part) {
    // Also starts from the present colour at each call. A part of 1 sets the goal itself, so that
    // no rounding is left in the fog's colour.
    if (fog) fog->color = part < 1 ? Maths::Lerp(fog->color, towards, part) : towards;
}

void ActorTriggerSceneFade::SetColor(const Color& value) {
    static const PropertyName names[] = {"_MainColor", "_TintColor"};
    fadeColor = value;
    ForEachSceneRenderer([&](KestromRenderer& renderer) {
        for (const PropertyName& name : names) renderer.GetPropertyBlock().SetColor(name, value);
    });
}

// Cameras.

void ActorTriggerCameraShake::Describe(TypeBuilder<ActorTriggerCameraShake>& type) {
    DescribeEvent(type)
        .Field("duration", &ActorTriggerCameraShake::duration)
        .Field("intensity", &ActorTriggerCameraShake::intensity)
        .Field("damper", &ActorTriggerCameraShake::damper);
}

void ActorTriggerCameraFOV::Describe(TypeBuilder<ActorTriggerCameraFOV>& type) {
    DescribeEvent(type)
        .Field("filedOfView", &ActorTriggerCameraFOV::filedOfView)
        .Field("duration", &ActorTriggerCameraFOV::duration)
        .Field("keepTime", &ActorTriggerCameraFOV::keepTime);
}

// All triggers of an actor.

ENGINE_DESCRIBE(ActorTriggers) {
    type.Field("effects", &ActorTriggers::effects)
        .Field("halts", &ActorTriggers::halts)
        .Field("sounds", &ActorTriggers::sounds)
        .Field("cameraShakes", &ActorTriggers::cameraShakes)
        .Field("cameraFOVs", &ActorTriggers::cameraFOVs)
        .Field("sceneFades", &ActorTriggers::sceneFades)
        .Field("footsteps", &ActorTriggers::footsteps)
        .Field("enableEffect", &ActorTriggers::enableEffect)
        .Field("enableHalt", &ActorTriggers::enableHalt)
        .Field("enableCameraShake", &ActorTriggers::enableCameraShake)
        .Field("enableCamera", &ActorTriggers::enableCamera)
        .Field("enableSceneFade", &ActorTriggers::enableSceneFade)
        .Field("enableFootsteps", &ActorTriggers::enableFootsteps);
}

template <class T>
Routine ActorTriggers::FireLater(T* trigger, WeakRef<ActorTriggers> self, WeakRef<Transform> target, AnimatorStateInfo state) {
    co_await Seconds(trigger->delay);
    // `trigger` points into the actor's vector, so `self` is tested first. The target is the one
    // from the moment of the event and may be null by now; `enabled` is not read again after the
    // delay.
    if (self && self->sceneObject->IsActiveInHierarchy()) trigger->OnEvent(*self, target.Get(), state);
}

template <class T> void ActorTriggers::Fire(T& trigger, const AnimatorStateInfo& state) {
    if (!trigger.enabled || !IsActiveAndEnabled()) return;
    if (trigger.delay > 0)
        Scheduler::RunRoutine(FireLater(&trigger, this, target, state));
    else
        trigger.OnEvent(*this, target.Get(), state);
}

// The callbacks keep references to the elements, so the vector must not grow, shrink or be
// replaced after this call.
template <class T> void ActorTriggers::Listen(std::vector<T>& triggers) {
    auto& dispatcher = *sceneObject->GetOrAddComponent<AnimatorEventDispatcher>();
    for (T& trigger : triggers) {
        const auto tell = [this, &trigger](const std::string&, const AnimatorStateInfo& state) { Fire(trigger, state); };
        subscriptions.push_back(dispatcher.ListenEvent(trigger.eventName, tell));
        // Of the types passed here, only effects have a stop event; for the others this branch is
        // not compiled.
        if constexpr (requires { trigger.stopEvent; })
            subscriptions.push_back(dispatcher.ListenEvent(
                trigger.stopEvent, [&trigger](const std::string&, const AnimatorStateInfo&) { trigger.StopEffects(); }));
    }
}

void ActorTriggers::OnCreate() {
    // Switch acts only when a flag changes, so the authored flags are put onto these triggers
    // here, over whatever each has in its own `enabled`.
    SetAll(halts, enableHalt);
    SetAll(sceneFades, enableSceneFade);
    Listen(effects);
    Listen(halts);
    Listen(sounds);
    Listen(sceneFades);
    Listen(footsteps);
}

void ActorTriggers::OnFrame() {
    // Update returns at once unless the trigger is the current one, so the shared clocks advance
    // once a frame, driven by the actor that owns the fade or halt.
    for (auto& fade : sceneFades) fade.Update();
    for (auto& halt : halts) halt.Update();
}

void ActorTriggers::StopEffects() {
    for (auto& effect : effects) effect.StopEffects();
}

// Otherwise these would never end.
void ActorTriggers::OnDisable() {
    for (auto& effect : effects) effect.StopLoops();
    for (auto& sound : sounds) sound.StopLoop();
    for (auto& step : footsteps) step.StopLoop();
    // End ignores triggers that are not current, so switching one actor off does not cut short the
    // slow motion or fade of another.
    for (auto& halt : halts) halt.End();
    for (auto& fade : sceneFades) fade.End();
}

void ActorTriggers::OnDestroy() {
    // The callbacks hold this actor and references to its triggers, so they must be gone before
    // those are destroyed.
    for (const auto& subscription : subscriptions) subscription->Dispose();
}

} // namespace Client
