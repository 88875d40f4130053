#pragma once

#include "engine/animation/AnimationState.h"
#include "engine/animation/AnimationSystem.h"
#include "engine/animation/PoseSum.h"

namespace Engine {

// Moves the object and what is below it by clips alone: doors, wheels, sails. Figures with states have an `Animator`.
class Animation : public Behaviour, private AnimationPlayer {
    ENGINE_TYPE(Animation, Behaviour)

public:
    bool playAutomatically = true; // the default clip from its start, whenever this is switched on

    AnimationClip* GetClip() const { return clip.Get(); } // the default one
    void SetClip(AnimationClip* value);
    const std::vector<Ref<AnimationState>>& GetStates() const { return states; } // one a clip, as authored
    AnimationState* Find(std::string_view name) const;

    // Both play a clip and stop the others in its layer. False if there is no such clip.
    bool Play() { return Play(DefaultState()); }
    bool Play(std::string_view name) { return Play(Find(name)); }
    void CrossFade(std::string_view name, float seconds = 0.3f); // while the rest of its layer fades out
    void Blend(std::string_view name, float weight = 1, float seconds = 0.3f);
    void Stop();
    void Stop(std::string_view name);
    void Rewind();
    void Rewind(std::string_view name);
    bool IsPlaying() const;
    bool IsPlaying(std::string_view name) const;
    void Sample(); // poses at once, if it plays

private:
    struct Call {
        Ref<AnimationClip> clip;
        size_t event;
    };
    Ref<AnimationClip> clip;
    std::vector<Ref<AnimationClip>> clips;
    std::vector<Ref<AnimationState>> states;
    std::shared_ptr<const RigColumns> columns; // of all clips; null after a change
    Rig rig;
    std::vector<Call> calls;

    void TakeOver(const Animation& source, const Copies& copies) { rig.TakeDefaults(source.rig, copies); }
    void MakeStates();
    AnimationState* DefaultState() const;
    AnimationState* Wanted(std::string_view name) const; // a missing one is logged
    bool Play(AnimationState* state);

    bool Pose(AnimatorUpdateMode step) override;
    void Show();
    void MakeCalls() override;
    void OnEnable() override;
    void OnDisable() override { AnimationSystem::Remove(*this); }
};

} // namespace Engine
