/*
 * Matches a state against a name by hash, so the short name and both longer paths will do.
 */
#include "engine/animation/StateMachineBehaviour.h"

#include "engine/animation/Animator.h"

namespace Engine {

ENGINE_DESCRIBE(StateMachineBehaviour) {}

bool AnimatorStateInfo::IsName(std::string_view name) const {
    const int hash = Animator::StringToHash(name);
    return hash == shortNameHash || hash == pathHash || hash == fullPathHash;
}

} // namespace Engine
