#pragma once

#include "engine/object/Actions.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/Transform.h"

namespace Client {

// Leaps to a target and stays with it.
class FollowTarget final : public ScriptBehaviour {
    ENGINE_TYPE(FollowTarget, ScriptBehaviour)

public:
    void Follow(Transform* newTarget, const Sys::Action<>& whenThere);

private:
    // Authored; the curves run over the seconds since the start.
    AnimationCurve speedCurve, jumpCurve;
    float speed = 0, jumpHeight = 0;

    WeakRef<Transform> target;
    Sys::Action<> complete;
    Vector3 normalPosition; // where it would be without leaps
    float time = 0;

    void OnEnable() override { time = 0; }
    void OnFrame() override;
    void OnDisable() override { complete = nullptr; }
};

} // namespace Client
