#pragma once

#include "engine/animation/StateMachineBehaviour.h"
#include "engine/object/Actions.h"

namespace Client {

// Reports when the animator enters and leaves the states that have this behaviour. Callbacks get the hash of the state's name.
class AnimatorStateListener final : public StateMachineBehaviour {
    ENGINE_TYPE(AnimatorStateListener, StateMachineBehaviour)

public:
    Sys::Action<int> onStateEnter, onStateExit;

private:
    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int layer) override;
    void OnStateExit(Animator& animator, const AnimatorStateInfo& info, int layer) override;
};

} // namespace Client
