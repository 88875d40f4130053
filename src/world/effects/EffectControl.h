#pragma once

#include "assets/pools/SceneObjectPool.h"
#include "core/scene/SceneExtensions.h"
#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/object/Actions.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/ScriptBehaviour.h"

namespace Kestrom {

// An effect: all particle systems, animators and clips at and below its object. They begin after a delay, play for a while or until they
// are stopped, then fade; and whoever waits for the end takes the object back.
class EffectControl : public ScriptBehaviour {
    ENGINE_TYPE(EffectControl, ScriptBehaviour)

public:
    bool looping = false;
    bool noScalable = false;
    float delay = 0, duration = 5, fadeout = 1; // seconds; the last two count from `Play` on, one behind the other

    Sys::Action<> FadeoutEvent, FinishEvent; // each is called once, and `Reset` forgets them

    void Play(); // after `Reset`
    void Stop();
    void Pause();
    void Resume();
    void Reset();
    void WaitFinsh(const Sys::Action<>& callback);  // in place of `FinishEvent`
    void WaitFadout(const Sys::Action<>& callback); // in place of `FadeoutEvent`
    float GetPlaybackSpeed() const { return playbackSpeed; }
    void SetPlaybackSpeed(float speed); // of the whole effect
    bool IsPaused() const { return state == PlayState::Pausing; }
    bool IsStopped() const { return state == PlayState::Stopping; }

    // Starts an effect from the pool on the layer of whoever shows it, or on its own layers, after `place(transform)` has put it in its
    // place. It returns to the pool when it is over. An instance that isn't an effect returns there at once, and the result is null.
    template <class F> static EffectControl* PlayPooled(SceneObject* instance, std::optional<int> layer, F place) {
        EffectControl* effect = instance ? instance->GetComponent<EffectControl>() : nullptr;
        if (!effect) {
            if (instance) SceneObjectPool::Instance().Free(instance);
            return nullptr;
        }
        effect->Reset();
        effect->FinishEvent = GiveBack(*instance);
        effect->isPooled = true;
        if (layer) SceneObjectExtensions::SetLayerRecursively(*instance, *layer);
        place(*instance->transform);
        effect->Play();
        return effect;
    }
    static SceneObject* Spawn(SceneObject* effectTemplate); // null without a template
    // What returns an instance to the pool, if it still is there. Ask for it before the instance is changed: an effect will be taken out
    // again as it was when this was first called.
    static Sys::Action<> GiveBack(SceneObject& instance);

private:
    friend class RunningEffect;
    enum class PlayState { Stopping, Pending, Playing, Pausing, Fadeouting };
    struct Parts {
        std::vector<WeakRef<ParticleSystem>> particleSystems;
        std::vector<WeakRef<Animator>> animators;
        std::vector<WeakRef<Animation>> animations;
    };

    // How everything stands and is switched as long as the effect is new.
    struct Beginning {
        struct Part {
            WeakRef<SceneObject> object;
            int layer;
            bool isActive;
            Vector3 position, scale;
            Quaternion rotation;
        };
        std::vector<Part> parts;
        std::vector<std::pair<WeakRef<Behaviour>, bool>> switches;
    };

    PlayState state = PlayState::Stopping;
    bool isPooled = false; // ends at once when it is hidden, as with the figure that it hangs on
    float timer = 0, playbackSpeed = 1;
    int uses = 0;
    std::optional<Parts> parts;         // found at first use
    std::optional<Beginning> beginning; // of those from the pool

    void TakeOver(const EffectControl& source, const Copies& copies);
    const Parts& GetParts();
    void SetClipSpeeds(float speed);
    void NoteBeginning();
    void BeginAnew();
    void Start();
    void Finish();
    void OnLateFrame() override;
    void OnDisable() override;
    void OnDestroy() override { Reset(); }
};

// A reference to a running effect. It is null once the effect is over, even if the pool has given the object to somebody else.
class RunningEffect {
public:
    RunningEffect() = default;
    explicit RunningEffect(EffectControl* effect) : effect(effect), use(effect ? effect->uses : 0) {}

    EffectControl* Get() const { return effect && effect->uses == use && !effect->IsStopped() ? effect.Get() : nullptr; }

private:
    WeakRef<EffectControl> effect;
    int use = 0;
};

} // namespace Kestrom
