#pragma once

#include "engine/scene/Transform.h"

namespace Kestrom {

// Keeps its object at a place beside another one, turned with it.
class FollowConstraint : public Behaviour {
    ENGINE_TYPE(FollowConstraint, Behaviour)

public:
    Ref<Transform> target;
    Vector3 offset;   // as seen from the target
    Vector3 rotation; // degrees, on top of the target's

private:
    void OnLateFrame() override;
};

// Turns its object towards another one.
class LookAtConstraint : public Behaviour {
    ENGINE_TYPE(LookAtConstraint, Behaviour)

public:
    Ref<Transform> target;

private:
    void OnLateFrame() override;
};

} // namespace Kestrom
