#pragma once

#include "core/LateTurn.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/scene/ScriptableObject.h"
#include "engine/ui/canvas/Canvas.h"

namespace Client {

class UIFollowDistanceAnimationCurve : public ScriptableObject {
    ENGINE_TYPE(UIFollowDistanceAnimationCurve, ScriptableObject)

public:
    AnimationCurve curve = AnimationCurve::Linear(0, 1, 1, 0); // sizes from the smallest distance, 0, to the largest, 1
};

// Shrinks something on the screen with the distance of something in the scene. Larger ones show before smaller ones. If there are n of
// them, each looks only in every n-th frame.
class UIFollowDistance : public ScriptBehaviour {
    ENGINE_TYPE(UIFollowDistance, ScriptBehaviour)

public:
    static constexpr int lateTurn = LateTurn::Names;

    Ref<UIFollowDistanceAnimationCurve> animationCurve;
    float fadeTime = 0.5f; // seconds that a new size takes

    Transform* GetTargetTransform() const { return targetTransform.Get(); }
    void SetTargetTransform(Transform* target);
    float GetMinDistance() const { return minDistance; } // up to here it has its full size
    void SetMinDistance(float distance) { SetDistance(minDistance, distance); }
    float GetMaxDistance() const { return maxDistance; } // beyond it is gone
    void SetMaxDistance(float distance) { SetDistance(maxDistance, distance); }

private:
    static inline int totalCount = 0; // enabled ones

    Ref<Transform> targetTransform;
    float minDistance = 0, maxDistance = 0;
    Vector3 lastTarget, lastCamera, lastView; // at the last look
    Ref<Canvas> canvas;
    int sortingOrderBegin = 0;
    float size = 0;      // the wanted one
    float lastScale = 1; // by which the canvas was sorted
    float timer = -1;    // what is left of the fade
    int updateNumber = 0;

    void SetDistance(float& distance, float value);
    void Look();
    void Resize(bool isImmediate);
    void Apply(float scale);

    void OnEnable() override;
    void OnStart() override;
    void OnLateFrame() override;
    void OnDisable() override;
};

} // namespace Client
