#pragma once

#include "assets/AssetID.h"
#include "engine/object/maths/AnimationCurve.h"
#include "render/features/fog/VerticalFog.h"
#include "world/acting/AnimatorEvents.h"
#include "world/effects/EffectControl.h"
#include "world/effects/Footprint.h"

namespace Kestrom {
class AudioItem;
class IAudioPlayer;
} // namespace Kestrom

namespace Client {

using Kestrom::AssetID;
using Kestrom::EffectControl;

class ActorTriggers;

// Something that happens on an event of the animator.
struct ActorTriggerBase {
    std::string eventName, btnName; // `btnName` is a note for authors
    float delay = 0;                // seconds of game time
    bool enabled = true;

    template <class T> static TypeBuilder<T>& DescribeEvent(TypeBuilder<T>& type) {
        return type.Field("eventName", &T::eventName).Field("btnName", &T::btnName).Field("delay", &T::delay).Field("enabled", &T::enabled);
    }
};

// Plays an effect from the pool, at the speed of the animator's state.
struct ActorTriggerEffect : ActorTriggerBase {
    AssetID effectAsset;
    bool playAtTarget = false;
    Ref<Transform> referenceNode; // where it appears, unless at the target; without one at the actor
    bool isAttach = false;        // follows that
    bool isRotation = false;      // then it also looks away from the actor
    std::string stopEvent;        // ends those that play
    bool playAtPos = false;       // a note for authors

    void OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state);
    void StopEffects();
    void StopLoops();

    static void Describe(TypeBuilder<ActorTriggerEffect>& type);

private:
    std::vector<Kestrom::RunningEffect> effects;
    int stops = 0;

    static Routine Show(ActorTriggerEffect* self, WeakRef<ActorTriggers> actor, WeakRef<Transform> at, WeakRef<Transform> from,
                        float speed);
};

// Slows the game down for a while. If several do, the latest one counts.
struct ActorTriggerHalt : ActorTriggerBase {
    float haltTime = 0; // seconds of real time
    float slowDown = 0; // the time scale

    void OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state);
    void Update();
    void End(); // at once, if it is on

    static void Describe(TypeBuilder<ActorTriggerHalt>& type);

private:
    static inline const ActorTriggerHalt* current = nullptr;
    static inline float leftTime = 0;

    static Routine GoOn(double slowMotion);
};

// Has a sound. One that loops plays until the actor is switched off, and only once.
struct ActorTriggerAudio : ActorTriggerBase {
    AssetID audioAsset;

    void StopLoop();

protected:
    Ref<Kestrom::IAudioPlayer> Play(Kestrom::AudioItem* item, const ActorTriggers& actor, Transform* place);
    void PlayAndForget(ActorTriggers& actor, Transform* place);

private:
    Ref<Kestrom::IAudioPlayer> loop;
};

struct ActorTriggerSound : ActorTriggerAudio {
    void OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state);

    static void Describe(TypeBuilder<ActorTriggerSound>& type);

private:
    static Routine PlayCounted(ActorTriggerSound* self, WeakRef<ActorTriggers> actor);
};

struct ActorTriggerFootstep : ActorTriggerAudio {
    Ref<Transform> footNode;
    Ref<Kestrom::Footprint> footprint;
    Ref<SceneObject> footsetpDust;

    void OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state);

    static void Describe(TypeBuilder<ActorTriggerFootstep>& type);
};

// Tints all scenery (see `SceneRenderers`) and then restores its colours. The whole game has one such fade at a time.
struct ActorTriggerSceneFade : ActorTriggerBase {
    Color color = {0, 0, 0, 0.5f};
    float fadeIn = 0.5f, hold = 1.5f, fadeOut = 0.5f;

    void OnEvent(ActorTriggers& actor, Transform* target, const AnimatorStateInfo& state);
    void Update();
    void End();

    static void Describe(TypeBuilder<ActorTriggerSceneFade>& type);

private:
    enum class Phase { In, Hold, Out };
    static inline const ActorTriggerSceneFade* current = nullptr;
    static inline Phase phase = Phase::In;
    static inline float clock = 0;           // of the phase
    static inline Color fadeColor, fogColor; // the second: as the fog was
    static inline WeakRef<Kestrom::VerticalFog> fog;

    static void SetColor(const Color& value);
    static void MoveFog(const Color& towards, float part);
};

// This and `ActorTriggerCameraFOV` are authored but do nothing: scripts shake and zoom the camera.
struct ActorTriggerCameraShake : ActorTriggerBase {
    float duration = 0.25f;
    Vector3 intensity = {0, 0.25f, 0.25f};
    AnimationCurve damper = AnimationCurve::Linear(0, 1, 1, 0);

    static void Describe(TypeBuilder<ActorTriggerCameraShake>& type);
};
struct ActorTriggerCameraFOV : ActorTriggerBase {
    float filedOfView = -5, duration = 0.5f, keepTime = 0.5f;

    static void Describe(TypeBuilder<ActorTriggerCameraFOV>& type);
};

// Turns the events of the animator beside it into effects, sounds, footprints and slow motion.
class ActorTriggers final : public ScriptBehaviour {
    ENGINE_TYPE(ActorTriggers, ScriptBehaviour)

public:
    WeakRef<Transform> target; // whom the actor fights

    bool IsEffectEnabled() const { return enableEffect; }
    void EnableEffect(bool on) { Switch(effects, enableEffect, on); }
    void EnableHalt(bool on) { Switch(halts, enableHalt, on); }
    void EnableCameraShake(bool on) { Switch(cameraShakes, enableCameraShake, on); }
    void EnableCameraFOV(bool on) { Switch(cameraFOVs, enableCamera, on); }
    void EnableSceneFade(bool on) { Switch(sceneFades, enableSceneFade, on); }
    void EnableFootsteps(bool on) { Switch(footsteps, enableFootsteps, on); }
    void StopEffects();

private:
    std::vector<ActorTriggerEffect> effects;
    std::vector<ActorTriggerHalt> halts;
    std::vector<ActorTriggerSound> sounds;
    std::vector<ActorTriggerCameraShake> cameraShakes;
    std::vector<ActorTriggerCameraFOV> cameraFOVs;
    std::vector<ActorTriggerSceneFade> sceneFades;
    std::vector<ActorTriggerFootstep> footsteps;
    bool enableEffect = true, enableHalt = true, enableCameraShake = true, enableCamera = true, enableSceneFade = true,
         enableFootsteps = true;
    std::vector<Ref<Kestrom::SignalHandle>> subscriptions;

    template <class T> static void Switch(std::vector<T>& triggers, bool& flag, bool on) {
        if (std::exchange(flag, on) != on) SetAll(triggers, on);
    }
    template <class T> static void SetAll(std::vector<T>& triggers, bool on) {
        for (T& trigger : triggers) trigger.enabled = on;
    }
    template <class T> void Listen(std::vector<T>& triggers);
    template <class T> void Fire(T& trigger, const AnimatorStateInfo& state);
    template <class T>
    static Routine FireLater(T* trigger, WeakRef<ActorTriggers> self, WeakRef<Transform> target, AnimatorStateInfo state);

    void OnCreate() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Client
