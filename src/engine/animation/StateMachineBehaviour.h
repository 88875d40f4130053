#pragma once

#include "engine/scene/ScriptableObject.h"

namespace Engine {

class Animator;

// A state of an animator at one moment.
struct AnimatorStateInfo {
    int shortNameHash = 0, pathHash = 0, fullPathHash = 0, tagHash = 0; // see `Animator::StringToHash`
    float normalizedTime = 0;                                           // in cycles; goes on beyond 1 in every state
    float length = 0;                                                   // of a cycle, in seconds
    float speed = 0, speedMultiplier = 0;
    bool loop = false;

    bool IsName(std::string_view name) const; // "Slash", "Attack.Slash", "Base Layer.Attack.Slash"
};

// Base of behaviours that accompany a state. They are authored on the state, and each animator has copies of its own.
class StateMachineBehaviour : public ScriptableObject {
    ENGINE_TYPE(StateMachineBehaviour, ScriptableObject)

public:
    virtual void OnStateEnter(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
    virtual void OnStateUpdate(Animator&, const AnimatorStateInfo&, int /*layer*/) {
    } // once an evaluation, the first and the last one included
    virtual void OnStateExit(Animator&, const AnimatorStateInfo&, int /*layer*/) {}
};

} // namespace Engine
