/*
 * Moves parameter values into animators, out of them and between them. `AnimatorParameter` carries
 * one value: the group writes authored ones once its animator is initialized, and
 * `PreserveAnimatorOnDisable` reads them when it is disabled and writes them back when it is
 * enabled. The synchronizer does without it and copies straight from one animator to the other.
 * The reset behaviour and the synchronizer hash their names once, ahead of use, so that their
 * callbacks work with integer keys.
 */
#include "world/acting/AnimatorParameters.h"

namespace Kestrom {

static std::vector<int> KeysOf(const std::vector<std::string>& names) {
    std::vector<int> keys;
    for (const std::string& name : names) keys.push_back(Animator::StringToHash(name));
    return keys;
}

ENGINE_DESCRIBE(AnimatorResetBehaviour) {
    type.Field("enterResets", &AnimatorResetBehaviour::enterResets)
        .Field("exitResets", &AnimatorResetBehaviour::exitResets)
        .AfterRestore<&AnimatorResetBehaviour::FindKeys>();
}

// The callbacks use the keys alone, so a change to the names has no effect until this runs again.
void AnimatorResetBehaviour::FindKeys() {
    enterResetKeys = KeysOf(enterResets);
    exitResetKeys = KeysOf(exitResets);
}

void AnimatorResetBehaviour::OnStateEnter(Animator& animator, const AnimatorStateInfo&, int) {
    for (const int key : enterResetKeys) animator.ResetTrigger(key);
}

void AnimatorResetBehaviour::OnStateExit(Animator& animator, const AnimatorStateInfo&, int) {
    for (const int key : exitResetKeys) animator.ResetTrigger(key);
}

void AnimatorParameter::Describe(TypeBuilder<AnimatorParameter>& type) {
    type.Field("Name", &AnimatorParameter::Name)
        .Field("ID", &AnimatorParameter::ID)
        .Field("ParameterType", &AnimatorParameter::ParameterType)
        .Field("BooleanValue", &AnimatorParameter::BooleanValue)
        .Field("IntegerValue", &AnimatorParameter::IntegerValue)
        .Field("FloatValue", &AnimatorParameter::FloatValue);
}

// Reads by `ID` alone, which must be set before. Triggers have no case here, so their
// `BooleanValue` stays as it was.
void AnimatorParameter::Read(Animator& animator) {
    using enum AnimatorControllerParameterType;
    if (ParameterType == Float) FloatValue = animator.GetFloat(ID);
    if (ParameterType == Int) IntegerValue = animator.GetInteger(ID);
    if (ParameterType == Bool) BooleanValue = animator.GetBool(ID);
}

void AnimatorParameter::Write(Animator& animator) const {
    using enum AnimatorControllerParameterType;
    // An `ID` of 0 counts as left out, and the name is used instead.
    const AnimatorName parameter = ID ? AnimatorName(ID) : AnimatorName(Name);
    if (ParameterType == Float) animator.SetFloat(parameter, FloatValue);
    if (ParameterType == Int) animator.SetInteger(parameter, IntegerValue);
    if (ParameterType == Bool) animator.SetBool(parameter, BooleanValue);
    // For a trigger, false is an order as well: it resets one that is still set.
    if (ParameterType == Trigger) BooleanValue ? animator.SetTrigger(parameter) : animator.ResetTrigger(parameter);
}

ENGINE_DESCRIBE(AnimatorParameterGroup) {
    type.Field("animator", &AnimatorParameterGroup::animator)
        .Field("activeOnInitialize", &AnimatorParameterGroup::activeOnInitialize)
        .Field("parameters", &AnimatorParameterGroup::parameters);
}

void AnimatorParameterGroup::SetParameters() {
    if (!animator) return;
    for (const AnimatorParameter& parameter : parameters) parameter.Write(*animator);
}

// Looks again in each frame. If the animator goes away meanwhile, the loop ends and
// `SetParameters` finds nothing to write to.
Routine AnimatorParameterGroup::SetWhenReady() {
    while (animator && !animator->IsInitialized()) co_await NextFrame();
    SetParameters();
    // Cleared only after the values are written. If the routine is cut short, the flag stays set
    // and the next `OnEnable` starts another.
    isAwaited = false;
}

void AnimatorParameterGroup::OnStart() {
    isAwaited = activeOnInitialize && animator;
    // An `OnEnable` before this point found the flag still false and started nothing, so it is
    // called again here.
    OnEnable();
}

// Waits on if the object was switched off meanwhile.
void AnimatorParameterGroup::OnEnable() {
    if (isAwaited) StartRoutine(SetWhenReady());
}

ENGINE_DESCRIBE(AnimatorSynchronizer) {
    type.Field("source", &AnimatorSynchronizer::source)
        .Field("booleanParams", &AnimatorSynchronizer::booleanParams)
        .Field("integerParams", &AnimatorSynchronizer::integerParams)
        .Field("floatParams", &AnimatorSynchronizer::floatParams);
}

// The names are hashed once; later changes to the lists are not picked up.
void AnimatorSynchronizer::OnCreate() {
    animator = GetComponent<Animator>();
    booleanParamKeys = KeysOf(booleanParams);
    integerParamKeys = KeysOf(integerParams);
    floatParamKeys = KeysOf(floatParams);
}

void AnimatorSynchronizer::OnFrame() {
    // Either animator may be missing, and nothing is copied then.
    if (!source || !animator) return;
    for (const int key : booleanParamKeys) animator->SetBool(key, source->GetBool(key));
    for (const int key : integerParamKeys) animator->SetInteger(key, source->GetInteger(key));
    for (const int key : floatParamKeys) animator->SetFloat(key, source->GetFloat(key));
}

ENGINE_DESCRIBE(AnimatorOptimizer) {}
ENGINE_DESCRIBE(PreserveAnimatorOnDisable) {}

void PreserveAnimatorOnDisable::OnDisable() {
    auto* animator = GetComponent<Animator>();
    if (!animator || !animator->GetController()) return;
    for (const AnimatorControllerParameter& known : animator->GetParameters()) {
        // `Read` would leave a trigger at the default false, and `Write` would then reset it.
        if (known.type == AnimatorControllerParameterType::Trigger) continue;
        AnimatorParameter& kept = parameters.emplace_back();
        // The name stays empty, so `Write` depends on this hash.
        kept.ID = known.nameHash;
        kept.ParameterType = known.type;
        kept.Read(*animator);
    }
    for (int layer = 0; layer < animator->GetLayerCount(); ++layer)
        layerState.push_back(animator->GetCurrentAnimatorStateInfo(layer).shortNameHash);
}

void PreserveAnimatorOnDisable::OnEnable() {
    // Both lists are emptied before anything can return, since `OnDisable` appends to them and
    // would otherwise add to old values. The first time they are empty, and nothing is restored.
    const auto kept = std::exchange(parameters, {});
    const auto states = std::exchange(layerState, {});
    auto* animator = GetComponent<Animator>();
    if (!animator) return;
    // The values go in before the states are played, so that they are in place when those begin.
    for (const AnimatorParameter& parameter : kept) parameter.Write(*animator);
    for (size_t layer = 0; layer < states.size(); ++layer) animator->Play(states[layer], static_cast<int>(layer));
}

} // namespace Kestrom
