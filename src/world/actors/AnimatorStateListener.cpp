/*
 * Passes the animator's enter and exit events on as the state's short name hash, and drops them
 * while no callback is set.
 */
#include "world/actors/AnimatorStateListener.h"

namespace Client {

ENGINE_DESCRIBE(AnimatorStateListener) {}

void AnimatorStateListener::OnStateEnter(Animator&, const AnimatorStateInfo& info, int) {
    if (onStateEnter) onStateEnter(info.shortNameHash);
}

void AnimatorStateListener::OnStateExit(Animator&, const AnimatorStateInfo& info, int) {
    if (onStateExit) onStateExit(info.shortNameHash);
}

} // namespace Client
