/*
 * Turns the names in a restored controller into hashes and indices, so that its parts need not be
 * matched by text while it plays. When the fields are back, `AnimatorController::Link` hashes the
 * parameters first and the layers after them, because speed factors and conditions find their
 * parameters by hash. A `Linker` does the work and raises at the first name that it cannot
 * resolve. From then on lookups go by hash, and a condition compares a number that its caller
 * fetches by index.
 */
#include "engine/animation/AnimatorController.h"

#include "engine/animation/Animator.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <map>

namespace Engine {

void AnimatorControllerParameter::Describe(TypeBuilder<AnimatorControllerParameter>& type) {
    type.Field("name", &AnimatorControllerParameter::name)
        .Field("type", &AnimatorControllerParameter::type)
        .Field("value", &AnimatorControllerParameter::value);
}

void AnimatorCondition::Describe(TypeBuilder<AnimatorCondition>& type) {
    type.Field("parameter", &AnimatorCondition::parameter)
        .Field("test", &AnimatorCondition::test)
        .Field("value", &AnimatorCondition::value);
}

void AnimatorTransition::Describe(TypeBuilder<AnimatorTransition>& type) {
    type.Field("target", &AnimatorTransition::target)
        .Field("conditions", &AnimatorTransition::conditions)
        .Field("exitTime", &AnimatorTransition::exitTime)
        .Field("duration", &AnimatorTransition::duration)
        .Field("targetStart", &AnimatorTransition::targetStart)
        .Field("toSelf", &AnimatorTransition::toSelf);
}

// The hashes, `speedIndex` and `firstBehaviour` are not described, because `Link` derives them
// after a restore.
void AnimatorState::Describe(TypeBuilder<AnimatorState>& type) {
    type.Field("name", &AnimatorState::name)
        .Field("path", &AnimatorState::path)
        .Field("tag", &AnimatorState::tag)
        .Field("clip", &AnimatorState::clip)
        .Field("speed", &AnimatorState::speed)
        .Field("speedParameter", &AnimatorState::speedParameter)
        .Field("behaviours", &AnimatorState::behaviours)
        .Field("transitions", &AnimatorState::transitions);
}

void AnimatorLayer::Describe(TypeBuilder<AnimatorLayer>& type) {
    type.Field("name", &AnimatorLayer::name)
        .Field("weight", &AnimatorLayer::weight)
        .Field("mask", &AnimatorLayer::mask)
        .Field("states", &AnimatorLayer::states)
        .Field("defaultState", &AnimatorLayer::defaultState)
        .Field("anyTransitions", &AnimatorLayer::anyTransitions);
}

ENGINE_DESCRIBE(AnimatorController) {
    type.Field("parameters", &AnimatorController::parameters)
        .Field("layers", &AnimatorController::layers)
        .AfterRestore<&AnimatorController::Link>();
}

// The first two tests ignore `value`. The others compare exactly: with a value of 3, a parameter
// of 3 is neither greater nor less.
bool AnimatorCondition::Holds(double now) const {
    switch (test) {
    case Test::IsTrue: return now != 0;
    case Test::IsFalse: return now == 0;
    case Test::Equals: return now == value;
    case Test::NotEquals: return now != value;
    case Test::Greater: return now > value;
    case Test::Less: return now < value;
    }
    return false;
}

// Several states may share a short name; then the first in the list is found. With "Attack.Slash"
// before "Combo.Slash", both named "Slash", the hash of "Slash" gives the first, and the second
// needs its path.
int AnimatorLayer::Find(int hash) const {
    const auto found = std::ranges::find_if(states, [hash](const AnimatorState& state) { return state.Has(hash); });
    return found == states.end() ? -1 : static_cast<int>(found - states.begin());
}

int AnimatorController::FindParameter(int hash) const {
    const auto found = std::ranges::find(parameters, hash, &AnimatorControllerParameter::nameHash);
    return found == parameters.end() ? -1 : static_cast<int>(found - parameters.begin());
}

// `insert` reports true just the first time a text comes, so a call repeated in every frame logs
// once for this controller.
void AnimatorController::WarnOfMissing(const std::string& what) const {
    if (warnings.insert(what).second) Debug::LogWarning("[Animator]" + name + " has no " + what, this);
}

namespace {

// Resolves the names by which the parts of a controller refer to each other.
class Linker {
public:
    explicit Linker(const AnimatorController& controller) : controller(controller) {}

    // Many callers pass only the hash, so no two texts may have the same one.
    int Hash(const std::string& text) {
        const int hash = Animator::StringToHash(text);
        const auto [known, isNew] = texts.try_emplace(hash, text);
        // The same text may come again, as name and path of a state without its own path do.
        // `try_emplace` then keeps the entry, and only a different text with that hash raises.
        if (!isNew && known->second != text) throw std::runtime_error("\"" + text + "\" and \"" + known->second + "\" have the same hash");
        return hash;
    }

    int Parameter(const std::string& name) const {
        const int index = controller.FindParameter(Animator::StringToHash(name));
        if (index < 0) throw std::runtime_error("there is no parameter \"" + name + "\"");
        return index;
    }

    static int State(const AnimatorLayer& layer, const std::string& name) {
        const int index = layer.Find(Animator::StringToHash(name));
        if (index < 0) throw std::runtime_error("the layer \"" + layer.name + "\" has no state \"" + name + "\"");
        return index;
    }

    void Link(AnimatorLayer& layer) {
        // All states need their hashes before a transition is resolved, since the first state may
        // lead to the last. Hence the two loops.
        for (AnimatorState& state : layer.states) {
            if (state.path.empty()) state.path = state.name;
            state.nameHash = Hash(state.name), state.pathHash = Hash(state.path);
            state.fullPathHash = Hash(layer.name + "." + state.path), state.tagHash = Hash(state.tag);
            if (!state.speedParameter.empty()) state.speedIndex = Parameter(state.speedParameter);
            // The numbers run on over states and layers: states with 2, 0 and 3 behaviours start
            // at 0, 2 and 2, and the next layer at 5.
            state.firstBehaviour = behaviourCount;
            behaviourCount += state.behaviours.size();
        }
        for (AnimatorState& state : layer.states) {
            // Each state counts itself, so 1 is normal. Equal hashes mean equal paths here, as
            // `Hash` has already refused different texts with one hash.
            if (std::ranges::count(layer.states, state.fullPathHash, &AnimatorState::fullPathHash) > 1)
                throw std::runtime_error("the layer \"" + layer.name + "\" has two states \"" + state.path + "\"");
            Link(layer, state.transitions);
        }
        Link(layer, layer.anyTransitions);
        if (!layer.defaultState.empty()) layer.defaultIndex = State(layer, layer.defaultState);
    }

private:
    const AnimatorController& controller;
    std::map<int, std::string> texts;
    size_t behaviourCount = 0;

    void Link(const AnimatorLayer& layer, std::vector<AnimatorTransition>& transitions) const {
        for (AnimatorTransition& transition : transitions) {
            transition.targetIndex = State(layer, transition.target);
            // The cast cannot meet -1, because `Parameter` raises instead of returning it.
            for (AnimatorCondition& condition : transition.conditions)
                condition.parameterIndex = static_cast<size_t>(Parameter(condition.parameter));
        }
    }
};

} // namespace

// Raises if a name leads nowhere.
void AnimatorController::Link() {
    Linker linker(*this);
    for (AnimatorControllerParameter& parameter : parameters) parameter.nameHash = linker.Hash(parameter.name);
    for (AnimatorLayer& layer : layers) linker.Link(layer);
}

} // namespace Engine
