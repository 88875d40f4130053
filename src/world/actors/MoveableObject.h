#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/ScriptBehaviour.h"
#include "render/modules/SrpSceneObj.h"
#include "world/navigation/NavColliderType.h"

#include <algorithm>
#include <optional>

namespace Client {

using SrpEngine::Modules::ICulling;

// Moves an actor: straight to a point, with its feet on the ground of its walkable level, see `Ground`. Callbacks get 1 when it is there
// and 0 when somebody stops it, and stay until `Reset`. A new order replaces the old one without a call.
class MoveableObject final : public ScriptBehaviour {
    ENGINE_TYPE(MoveableObject, ScriptBehaviour)

public:
    bool isWalkFree = false;    // keeps its height
    bool useScaledTime = false; // otherwise it also moves while the game's time stands still

    void MoveTo(const Vector3& target, float speed); // units a second; the target's height does not count
    void SetSpeed(float speed) { moveSpeed = speed; }
    void StopMove();
    void SetMoveCallback(const Sys::Action<int>& callback) { moveCallback = callback; }

    void RotateTo(const Vector3& target, float speed); // towards a point, covering this share of the angle a second
    void StopRotate();
    void SetRotation(const Quaternion& rotation); // ends a turn, as the next one does
    void SetRotationX(float x);
    void SetRotationOffset(const Vector3& degrees);
    bool GetIsRotating() const { return isRotating; }
    void SetRotateCallback(const Sys::Action<int>& callback) { rotateCallback = callback; }

    void SetPosition(const Vector3& position);   // on the ground there, plus both offsets
    void SetPosition(float x, float y, float z); // also turns it towards its goal, if it is moving
    void SetOffset(const Vector3& value);
    void SetFlyOffset(const Vector3& value);
    Vector3 GetOffset() const { return offset; }
    void SetGroundLevel(int level) { groundLevel = level; }
    Vector3 FixToGround(const Vector3& position) const;
    float Height(int layer, const Vector3& position) const { return HeightByMask(LayerMask::Bit(layer), position); }
    float HeightByMask(int layerMask, const Vector3& position) const; // of the highest surface; at the actor if the position is zero
    GroundType GetGridType();                                         // on which it stands, remembered until it moves
    void ClearGridType() { gridPosition.reset(); }

    // Only with culling it is known whether the main camera sees the actor. Otherwise, and while this is off, it counts as seen.
    bool GetEnableCulling() const { return enableCulling; }
    void SetEnableCulling(bool on);
    void SetCullingBounds(const Vector3& extents) { box.SetCullingBounds(transform->GetPosition(), extents); }
    void AddCullingObj(ICulling& element); // is notified at once, and then of each change
    void RemoveCullingObj(ICulling& element);
    bool HasCullingObj(const ICulling& element) const { return std::ranges::count(cullings, &element); }

    void Reset(); // prepares the actor for its next use from the pool

    // The part of the world in which actors may fly.
    struct LogicMap {
        int originX, originY, width, height;
    };
    static inline LogicMap logicMap{};

private:
    Vector3 moveTo;
    float moveSpeed = 0;
    bool isMoving = false;
    Sys::Action<int> moveCallback;

    Quaternion rotateTarget;
    float rotateSpeed = 0;
    bool isRotating = false;
    Sys::Action<int> rotateCallback;

    Vector3 offset, flyOffset;
    int groundLevel = 0;
    GroundType gridType = GroundType::Block;
    std::optional<Vector2> gridPosition;

    SrpEngine::Modules::SrpSceneObj box{{}, Vector3::one};
    std::vector<ICulling*> cullings;
    bool enableCulling = false;
    bool isVisible = true;

    Vector3 Walk(const Vector3& from, float step, bool& isThere) const;
    void ChangeVisible(bool visible);

    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnDisable() override;
    void OnDestroy() override;
};

} // namespace Client
