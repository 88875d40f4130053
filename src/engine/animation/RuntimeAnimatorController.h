#pragma once

#include "engine/animation/RigColumns.h"

namespace Engine {

class AnimatorController;

// What an animator plays.
class RuntimeAnimatorController : public Object {
    ENGINE_TYPE(RuntimeAnimatorController, Object)

public:
    virtual const AnimatorController* GetStates() const = 0; // null if that is gone
    virtual AnimationClip* ClipFor(AnimationClip* original) const { return original; }
    std::vector<Ref<AnimationClip>> GetAnimationClips() const; // of all states, in order of first use

    // What all figures with this controller share, made at first use.
    struct Bones {
        std::shared_ptr<const RigColumns> columns;
        std::vector<std::vector<uint8_t>> masks; // by layer; empty: all columns
    };
    const Bones& GetBones();

private:
    Bones bones;
};

// The states of another controller, with other clips.
class AnimatorOverrideController : public RuntimeAnimatorController {
    ENGINE_TYPE(AnimatorOverrideController, RuntimeAnimatorController)

public:
    const AnimatorController* GetStates() const override { return controller.Get(); }
    AnimationClip* ClipFor(AnimationClip* original) const override;
    AnimationClip* Find(std::string_view originalName) const; // what plays in its place; null if nothing does

private:
    struct Pair {
        Ref<AnimationClip> original, clip;

        static void Describe(TypeBuilder<Pair>& type);
    };
    Ref<AnimatorController> controller;
    std::vector<Pair> clips;
};

} // namespace Engine
