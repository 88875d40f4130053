#pragma once

#include "core/scene/Constraints.h"

namespace Client {

// Hangs its object on a bone.
class AttachTransform : public Kestrom::FollowConstraint {
    ENGINE_TYPE(AttachTransform, Kestrom::FollowConstraint)
};

} // namespace Client
