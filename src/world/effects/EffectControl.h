#pragma once

#include "assets/pools/SceneObjectPool.h"
#include "core/scene/SceneExtensions.h"
#include "engine/object/Actions.h"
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
    float GetPlaybackSpeed() const;
    void SetPlaybackSpeed(float speed); // of the whole effect
    bool IsPaused() const;
    bool IsStopped() const;

    // How all effects out of the pool begin: on a layer, where `place(transform)` puts them; the pool has them back when they are over. An
    // instance that is no effect goes back at once, and there is none.
    template <class F> static EffectControl* PlayPooled(SceneObject& instance, int layer, F place) {
        EffectControl* effect = instance.GetComponent<EffectControl>();
        if (!effect) {
            SceneObjectPool::Instance().Free(&instance);
            return nullptr;
        }
        SceneObjectExtensions::SetLayerRecursively(instance, layer);
        place(*instance.transform);
        effect->Reset();
        effect->FinishEvent = Sys::Action<>(
            Ref<Sys::Object>(&instance),
            +[](Sys::Object& object) { SceneObjectPool::Instance().Free(static_cast<SceneObject*>(&object)); });
        effect->Play();
        return effect;
    }
};

} // namespace Kestrom
