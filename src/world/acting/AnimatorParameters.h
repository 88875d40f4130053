#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/ScriptBehaviour.h"

// Components that set, copy and keep the parameters of animators.

namespace Kestrom {

// Resets triggers of the animator when a state begins and when it ends.
class AnimatorResetBehaviour final : public StateMachineBehaviour {
    ENGINE_TYPE(AnimatorResetBehaviour, StateMachineBehaviour)

    std::vector<std::string> enterResets, exitResets;
    std::vector<int> enterResetKeys, exitResetKeys;

    void FindKeys();
    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int layer) override;
    void OnStateExit(Animator& animator, const AnimatorStateInfo& info, int layer) override;
};

// The value of a parameter, authored or kept for later.
struct AnimatorParameter {
    std::string Name;
    int ID = 0; // the name's hash. Authors may leave it out
    AnimatorControllerParameterType ParameterType = AnimatorControllerParameterType::Float;
    bool BooleanValue = false; // of triggers, too
    int IntegerValue = 0;
    float FloatValue = 0;

    void Read(Animator& animator);
    void Write(Animator& animator) const;
    static void Describe(TypeBuilder<AnimatorParameter>& type);
};

class AnimatorParameterGroup final : public ScriptBehaviour {
    ENGINE_TYPE(AnimatorParameterGroup, ScriptBehaviour)

public:
    Animator* GetAnimator() const { return animator.Get(); }
    void SetParameters();

private:
    Ref<Animator> animator;
    bool activeOnInitialize = true; // sets them as soon as the animator can take them
    std::vector<AnimatorParameter> parameters;
    bool isAwaited = false;

    Routine SetWhenReady();
    void OnStart() override;
    void OnEnable() override;
};

// Copies the parameters of another animator to the one beside it, in each frame.
class AnimatorSynchronizer final : public ScriptBehaviour {
    ENGINE_TYPE(AnimatorSynchronizer, ScriptBehaviour)

public:
    Ref<Animator> source;

private:
    std::vector<std::string> booleanParams, integerParams, floatParams;
    std::vector<int> booleanParamKeys, integerParamKeys, floatParamKeys;
    WeakRef<Animator> animator;

    void OnCreate() override;
    void OnFrame() override;
};

// Marks figures whose bones were reduced when they were made.
class AnimatorOptimizer final : public ScriptBehaviour {
    ENGINE_TYPE(AnimatorOptimizer, ScriptBehaviour)
};

// An animator restarts when its object is activated again. With this component beside it, it keeps its states and values.
class PreserveAnimatorOnDisable final : public ScriptBehaviour {
    ENGINE_TYPE(PreserveAnimatorOnDisable, ScriptBehaviour)

    std::vector<AnimatorParameter> parameters;
    std::vector<int> layerState; // by layer

    void OnDisable() override;
    void OnEnable() override;
};

} // namespace Kestrom
