#pragma once

#include "core/scene/Constraints.h"
#include "engine/graphics/scene/Camera.h"
#include "engine/graphics/scene/CameraBehaviour.h"
#include "engine/scene/ScriptBehaviour.h"

// What turns without a clip: on its own, or towards something.

namespace Client {

// Turns its object about its own axes, in degrees a second.
class SelfRotate final : public ScriptBehaviour {
    ENGINE_TYPE(SelfRotate, ScriptBehaviour)

    float x = 0, y = 0, z = 0;

    void OnFrame() override;
};

// Does the same, but later changes of the speed have no effect.
class RotateThis final : public ScriptBehaviour {
    ENGINE_TYPE(RotateThis, ScriptBehaviour)

    float rotationSpeedX = 90, rotationSpeedY = 0, rotationSpeedZ = 0;
    Vector3 rotationVec;

    void OnStart() override { rotationVec = {rotationSpeedX, rotationSpeedY, rotationSpeedZ}; }
    void OnFrame() override;
};

// Stays upright and turned by `offY`, whatever the parent does.
class LockRotation final : public ScriptBehaviour {
    ENGINE_TYPE(LockRotation, ScriptBehaviour)

public:
    void SetParentTransform(Transform* parent) { parentTransform = parent; }
    void SetOffY(float degrees) { offY = degrees; }

private:
    Ref<Transform> parentTransform; // without one it turns with its object
    float offY = 0;

    void OnFrame() override;
};

} // namespace Client

namespace Kestrom {

class LookTarget final : public LookAtConstraint {
    ENGINE_TYPE(LookTarget, LookAtConstraint)
};

} // namespace Kestrom

namespace lss {

using namespace Engine;

// Turns its object towards the camera that draws it.
class Billboard final : public CameraBehaviour {
    ENGINE_TYPE(Billboard, CameraBehaviour)

public:
    static constexpr int lateTurn = Client::LateTurn::Attached;

    enum class Axis { up = 0, billboard = 1 }; // the first stays upright

private:
    Axis axis = Axis::up;
    Ref<Camera> cam; // the main camera if there is none

    void Face(const Camera* camera);
    void OnLateFrame() override;
    void OnWillDraw(Camera& camera) override { Face(&camera); }
};
ENGINE_ENUM(Billboard::Axis, up, billboard)

} // namespace lss
