#pragma once

#include "engine/animation/RuntimeAnimatorController.h"
#include "engine/animation/StateMachineBehaviour.h"

#include <set>

namespace Engine {

enum class AnimatorControllerParameterType { Float = 1, Int = 3, Bool = 4, Trigger = 9 };
ENGINE_ENUM(AnimatorControllerParameterType, Float, Int, Bool, Trigger)

struct AnimatorControllerParameter {
    std::string name;
    AnimatorControllerParameterType type = AnimatorControllerParameterType::Float;
    double value = 0; // at the start; of bools and triggers 0 or 1
    int nameHash = 0;

    static void Describe(TypeBuilder<AnimatorControllerParameter>& type);
};

struct AnimatorCondition {
    enum class Test { IsTrue, IsFalse, Equals, NotEquals, Greater, Less };

    std::string parameter;
    Test test = Test::IsTrue;
    double value = 0;
    size_t parameterIndex = 0;

    bool Holds(double now) const;
    static void Describe(TypeBuilder<AnimatorCondition>& type);
};
// Authors write "true" and "false".
inline const Enumeration& EnumerationOf(AnimatorCondition::Test*) {
    static const Enumeration tests("Test", "true, false, equals, notEquals, greater, less", {0, 1, 2, 3, 4, 5});
    return tests;
}

struct AnimatorTransition {
    std::string target; // any name of a state in the same layer
    std::vector<AnimatorCondition> conditions;
    float exitTime = -1;   // in cycles of the state that it leaves; below 0: at any time
    float duration = 0;    // seconds
    float targetStart = 0; // in cycles
    bool toSelf = false;   // from any state also to the one that is on
    int targetIndex = 0;

    static void Describe(TypeBuilder<AnimatorTransition>& type);
};

struct AnimatorState {
    std::string name, path, tag; // "Slash", "Attack.Slash"; without a path it is the name
    Ref<AnimationClip> clip;
    float speed = 1;
    std::string speedParameter; // a further factor
    std::vector<Ref<StateMachineBehaviour>> behaviours;
    std::vector<AnimatorTransition> transitions;

    int nameHash = 0, pathHash = 0, fullPathHash = 0, tagHash = 0;
    int speedIndex = -1;       // of the parameter
    size_t firstBehaviour = 0; // among those of all states

    bool Has(int hash) const { return hash == nameHash || hash == pathHash || hash == fullPathHash; }
    static void Describe(TypeBuilder<AnimatorState>& type);
};

struct AnimatorLayer {
    std::string name;
    float weight = 1;              // the first layer always has 1
    std::vector<std::string> mask; // bones that it moves with all below them; empty: all
    std::vector<AnimatorState> states;
    std::string defaultState; // without one the first
    std::vector<AnimatorTransition> anyTransitions;
    int defaultIndex = 0;

    int Find(int hash) const; // a state; -1: none
    static void Describe(TypeBuilder<AnimatorLayer>& type);
};

// States, and what leads from one to the next.
class AnimatorController : public RuntimeAnimatorController {
    ENGINE_TYPE(AnimatorController, RuntimeAnimatorController)

public:
    const AnimatorController* GetStates() const override { return this; }
    const std::vector<AnimatorControllerParameter>& GetParameters() const { return parameters; }
    const std::vector<AnimatorLayer>& GetLayers() const { return layers; }
    int FindParameter(int hash) const; // -1: none

    void WarnOfMissing(const std::string& what) const; // once each

private:
    std::vector<AnimatorControllerParameter> parameters;
    std::vector<AnimatorLayer> layers;
    mutable std::set<std::string> warnings;

    void Link();
};

} // namespace Engine
