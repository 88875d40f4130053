/*
 * Runs an effect made of particles, animators and clips through its states: pending, playing,
 * fading, stopped. Play merely marks it as pending; OnLateFrame advances the timer and calls
 * Start, Stop and Finish when their time has come. Finish raises FinishEvent, which for a pooled
 * effect gives the object back and restores it as it was when new. A counter of uses, raised by
 * Reset, lets a RunningEffect notice that its effect has ended or been lent anew.
 */
#include "world/effects/EffectControl.h"

#include "core/Scheduler.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/Accepts.h"

namespace Kestrom {

ENGINE_DESCRIBE(EffectControl) {
    type.Field("looping", &EffectControl::looping)
        .Field("noScalable", &EffectControl::noScalable)
        .Field("delay", &EffectControl::delay)
        .Field("duration", &EffectControl::duration)
        .Field("fadeout", &EffectControl::fadeout);
    AfterCopy<EffectControl, &EffectControl::TakeOver>();
}

// What the pool has lent to a figure is no part of it: nobody would end it on the figure's copy.
void EffectControl::TakeOver(const EffectControl& source, const Copies& copies) {
    // A copy is destroyed if the effect's parent was copied along with it. If the effect itself is
    // what was copied, its copy stays.
    const bool isLent = source.isPooled && !source.IsStopped();
    if (isLent && copies.Of(source.transform->GetParent())) DestroyNow(sceneObject);
}

SceneObject* EffectControl::Spawn(SceneObject* effectTemplate) {
    return effectTemplate ? SceneObjectPool::Instance().Spawn(effectTemplate).Get() : nullptr;
}

// The pool switches the instance off first, so that all its parts wake together when it is taken out again.
Sys::Action<> EffectControl::GiveBack(SceneObject& instance) {
    if (auto* effect = instance.GetComponent<EffectControl>()) effect->NoteBeginning();
    return {Ref<Sys::Object>(&instance), +[](Sys::Object& object) {
                auto& instance = static_cast<SceneObject&>(object);
                SceneObjectPool::Instance().Free(&instance);
                if (auto* effect = instance.GetComponent<EffectControl>()) effect->BeginAnew();
            }};
}

void EffectControl::NoteBeginning() {
    // Recorded once per instance: later calls come when it has been used, and would take a changed
    // layer or pose for the original.
    if (beginning) return;
    beginning.emplace();
    sceneObject->SetActive(false); // parts that have posed themselves as they woke take that back
    for (const Transform* part : GetComponentsInChildren<Transform>(true))
        beginning->parts.push_back({part->sceneObject, part->sceneObject->layer, part->sceneObject->IsActiveSelf(),
                                    part->GetLocalPosition(), part->GetLocalScale(), part->GetLocalRotation()});
    for (Behaviour* part : GetComponentsInChildren<Behaviour>(true)) beginning->switches.emplace_back(part, part->GetEnabled());
    sceneObject->SetActive(true);
}

void EffectControl::BeginAnew() {
    if (!beginning) return;
    // Parts that were destroyed meanwhile are skipped; parts that were added later stay as they
    // are.
    for (const auto& [object, layer, isActive, position, scale, rotation] : beginning->parts) {
        if (!object) continue;
        object->layer = layer;
        if (object == sceneObject) continue; // the pool switches and places that one
        object->SetActive(isActive);
        object->transform->SetLocalPosition(position);
        object->transform->SetLocalRotation(rotation);
        object->transform->SetLocalScale(scale);
    }
    // Needed because Stop switches off animators and automatic clips, which the next user expects
    // to be on.
    for (const auto& [part, isOn] : beginning->switches)
        if (part) part->SetEnabled(isOn);
    SetPlaybackSpeed(1);
}

template <class T, class F> static void Each(const std::vector<WeakRef<T>>& parts, F call) {
    for (const WeakRef<T>& part : parts)
        if (part) call(*part);
}

const EffectControl::Parts& EffectControl::GetParts() {
    if (parts) return *parts;
    const auto gather = [this]<class T>(std::vector<WeakRef<T>>& list) {
        for (T* part : GetComponentsInChildren<T>(true)) list.emplace_back(part);
    };
    // Has to be filled in before SetPlaybackSpeed, which calls GetParts again: without a value
    // here the two would call each other without end.
    parts.emplace();
    gather(parts->particleSystems);
    gather(parts->animators);
    gather(parts->animations);
    SetPlaybackSpeed(playbackSpeed);
    return *parts;
}

void EffectControl::SetClipSpeeds(float speed) {
    Each(GetParts().animators, [speed](Animator& animator) { animator.speed = speed; });
    Each(GetParts().animations, [speed](Animation& animation) {
        // Just the state of the default clip gets the speed; other states of the component keep
        // theirs.
        AnimationState* main = animation.GetClip() ? animation.Find(animation.GetClip()->name) : nullptr;
        if (main) main->speed = speed;
    });
}

void EffectControl::SetPlaybackSpeed(float speed) {
    if (!Accepts(*transform, speed)) return;
    // Stored before GetParts, as the first call of that applies the stored speed to the parts it
    // finds.
    playbackSpeed = speed;
    Each(GetParts().particleSystems, [speed](ParticleSystem& particles) { particles.main.simulationSpeed = speed; });
    // While paused, clips must stay at speed 0. Resume gives them the speed that was stored
    // meanwhile.
    if (!IsPaused()) SetClipSpeeds(speed);
}

void EffectControl::Play() {
    // A playing effect is ended properly first, so whoever waits for the fade hears of it. The
    // timer isn't set back here; Reset does that.
    if (state == PlayState::Playing) Stop();
    state = PlayState::Pending;
}

// Activating an object again brings its animator back to the default state, and clears the particles below: so those start later. At last
// all clips pose, as the frame's animations are over: the picture would show how the effect ended the last time.
void EffectControl::Start() {
    state = PlayState::Playing;
    SetPlaybackSpeed(playbackSpeed);
    Each(GetParts().animators, [](Animator& animator) {
        animator.SetEnabled(true);
        SceneObject& object = *animator.sceneObject;
        // Parts that are switched off themselves stay so; the restart below would show them.
        if (!object.IsActiveSelf()) return;
        object.SetActive(false);
        object.SetActive(true);
    });
    Each(GetParts().animations, [](Animation& animation) {
        // Counterpart of Stop: automatic clips are restarted by their switch, the others by hand.
        if (animation.playAutomatically) {
            animation.SetEnabled(false);
            animation.SetEnabled(true);
        } else {
            animation.Stop();
            animation.Play();
        }
    });
    // The list holds the systems of all depths, so none has to pass the call on to its children.
    Each(GetParts().particleSystems, [](ParticleSystem& particles) { particles.Play(false); });
    Each(GetParts().animations, [](Animation& animation) { animation.Sample(); });
    Each(GetParts().animators, [](Animator& animator) { animator.Update(0); });
}

void EffectControl::Stop() {
    // A pending effect can be stopped too: it then fades without having started, and its end is
    // still reported.
    if (IsStopped()) return;
    state = PlayState::Fadeouting;
    Each(GetParts().particleSystems, [](ParticleSystem& particles) { particles.Stop(false); });
    Each(GetParts().animators, [](Animator& animator) { animator.SetEnabled(false); });
    Each(GetParts().animations, [](Animation& animation) {
        if (animation.playAutomatically)
            animation.SetEnabled(false);
        else
            animation.Stop();
    });
    // The field is emptied before the call, so the callback comes once and may set another.
    Raise(std::exchange(FadeoutEvent, {}));
}

void EffectControl::Pause() {
    // Pending and fading effects can't be paused. While paused, OnLateFrame returns early and the
    // timer stands still.
    if (state != PlayState::Playing) return;
    state = PlayState::Pausing;
    Each(GetParts().particleSystems, [](ParticleSystem& particles) { particles.Pause(false); });
    SetClipSpeeds(0);
}

void EffectControl::Resume() {
    if (!IsPaused()) return;
    state = PlayState::Playing;
    Each(GetParts().particleSystems, [](ParticleSystem& particles) { particles.Play(false); });
    SetClipSpeeds(playbackSpeed);
}

void EffectControl::Reset() {
    state = PlayState::Stopping;
    timer = 0;
    isPooled = false;
    // From here on, every RunningEffect made before gives null, even though the object lives on.
    ++uses;
    FadeoutEvent = FinishEvent = {};
}

void EffectControl::WaitFinsh(const Sys::Action<>& callback) {
    if (looping) Debug::LogError("该特效已设置循环，Finsh不会回调。可能造成内存泄露 " + GetName(), this);
    FinishEvent = callback;
}

void EffectControl::WaitFadout(const Sys::Action<>& callback) { FadeoutEvent = callback; }

void EffectControl::OnLateFrame() {
    if (IsPaused() || IsStopped()) return;
    // The timer runs at playback speed and isn't set back between the states. With a duration of
    // 5, a fadeout of 1 and speed 2, the effect stops after 2.5 seconds and finishes after 3.
    timer += Time::GetDeltaTime() * playbackSpeed;
    // The order lets one long frame pass through several states: an effect can start, stop and
    // finish in the same call.
    if (state == PlayState::Pending && timer >= delay) Start();
    if (state == PlayState::Playing && !looping && timer >= duration) Stop();
    if (state == PlayState::Fadeouting && timer >= duration + fadeout) Finish();
}

// Waits for the next frame: by then the object may be active again, or destroyed together with its figure.
void EffectControl::OnDisable() {
    if (!isPooled || IsStopped()) return;
    // The reference is null by then if the effect has ended or been reset, so a new user's effect
    // isn't stopped by mistake.
    Scheduler::Delay([self = RunningEffect(this)] {
        EffectControl* effect = self.Get();
        const SceneObject* object = effect ? effect->sceneObject : nullptr;
        // An object that is switched off itself is left alone; what ends the effect is a parent
        // that was switched off.
        if (!object || object->IsActiveInHierarchy() || !object->IsActiveSelf()) return;
        effect->Stop();
        effect->Finish();
    });
}

void EffectControl::Finish() {
    // Set before the callback: when the pool then switches the object off, OnDisable finds the
    // effect stopped and does nothing.
    state = PlayState::Stopping;
    if (FinishEvent) return Raise(std::exchange(FinishEvent, {}));
    Debug::LogError("没有设置WaitFinsh回调将会很容易导致内存泄露，请添加回调并主动删除。不然就不要添加EffecControl, " + GetName(), this);
}

} // namespace Kestrom
