#pragma once

#include "core/LateTurn.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Kestrom {

// Keeps its object at an offset from another one, and turned with it.
class FollowConstraint : public ScriptBehaviour {
    ENGINE_TYPE(FollowConstraint, ScriptBehaviour)

public:
    static constexpr int lateTurn = Client::LateTurn::Attached;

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
    static constexpr int lateTurn = Client::LateTurn::Attached;

    Ref<Transform> target;

private:
    void OnLateFrame() override;
};

} // namespace Kestrom
