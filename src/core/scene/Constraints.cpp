/*
 * On each late frame, places or turns the object by its target's current transform, and leaves it
 * alone while there is no target.
 */
#include "core/scene/Constraints.h"

namespace Kestrom {

ENGINE_DESCRIBE(FollowConstraint) {
    type.Field("target", &FollowConstraint::target)
        .Field("offset", &FollowConstraint::offset)
        .Field("rotation", &FollowConstraint::rotation);
}

void FollowConstraint::OnLateFrame() {
    if (!target) return;
    const Quaternion turn = target->GetRotation();
    // The offset turns, too: after a half turn about y, (0, 0, 1) points to (0, 0, -1).
    transform->SetPositionAndRotation(target->GetPosition() + turn * offset, turn * Quaternion::Euler(rotation));
}

ENGINE_DESCRIBE(LookAtConstraint) { type.Field("target", &LookAtConstraint::target); }

void LookAtConstraint::OnLateFrame() {
    if (target) transform->LookAt(*target);
}

} // namespace Kestrom
