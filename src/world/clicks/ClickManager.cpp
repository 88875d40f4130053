/*
 * Turns a simple tap into a click on an object or into a ground event. `OnCreate` subscribes
 * `OnTap` to the gesture input and `OnDestroy` takes it off again. A tap outside the reserved area
 * becomes a ray from the camera, which is cast at the clickable layer first, and at the walkable
 * layer only if no owner was found there.
 */
#include "world/clicks/ClickManager.h"

#include "core/scene/GameLayers.h"
#include "engine/gestures/GestureInput.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/ui/canvas/RectTransform.h"
#include "world/clicks/ClickableObject.h"

namespace Client {

ENGINE_DESCRIBE(ClickManager) { type.Method("SetResearveArea", &ClickManager::SetResearveArea); }

// The first hit with an owner wins, in the order of `hits`, which holds at most 20. A part without
// an owner doesn't block those after it.
static ClickableObject* FindClickable(const Ray& ray) {
    std::array<RaycastHit, 20> hits;
    const int count = Physics::Raycast(ray, hits, {.mask = LayerMask::Bit(GameLayers::Clickable)});
    for (const RaycastHit& hit : std::span(hits).first(count)) {
        const Clickable* part = hit.collider->GetComponent<Clickable>();
        if (part && part->GetOwner()) return part->GetOwner();
    }
    return nullptr;
}

void ClickManager::SetResearveArea(const Ref<Sys::Object>& area) {
    const RectTransform* rectangle = Cast<RectTransform>(area);
    reservedArea = rectangle ? Rect::FromMinMax(rectangle->GetOffsetMin(), rectangle->GetOffsetMax()) : Rect::zero;
}

void ClickManager::OnTap(Touch::Gesture* gesture) {
    if (!lookCamera || reservedArea.Contains(gesture->position)) return;
    const Ray ray = lookCamera->ScreenPointToRay({gesture->position.x, gesture->position.y, 0});
    if (ClickableObject* object = FindClickable(ray)) return object->TriggerClick();
    RaycastHit ground;
    if (Physics::Raycast(ray, ground, {.mask = LayerMask::Bit(GameLayers::Walkable)})) Raise(clickGroundEvent, ground);
}

void ClickManager::OnCreate() {
    instance = this;
    lookCamera = GetComponent<Camera>();
    Touch::GestureInput::On_SimpleTap += Engine::Bind<&ClickManager::OnTap>(*this);
}

void ClickManager::OnDestroy() {
    // A manager created later may have taken this place, and must keep it.
    if (instance == this) instance = nullptr;
    Touch::GestureInput::On_SimpleTap -= Engine::Bind<&ClickManager::OnTap>(*this);
}

} // namespace Client
