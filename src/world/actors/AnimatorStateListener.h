#pragma once

#include "engine/animation/StateMachineBehaviour.h"
#include "engine/object/Actions.h"

namespace Client {

// Tells who enters and leaves the states that it stands beside, by the hash of their names.
class AnimatorStateListener final : public StateMachineBehaviour {
    ENGINE_TYPE(AnimatorStateListener, StateMachineBehaviour)

public:
    Sys::Action<int> onStateEnter, onStateExit;

private:
    void OnStateEnter(Animator& animator, const AnimatorStateInfo& info, int layer) override;
    void OnStateExit(Animator& animator, const AnimatorStateInfo& info, int layer) override;
};

} // namespace Client
