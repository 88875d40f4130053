/*
 * Tests a screen point against a polygon by projecting it onto the plane of the rectangle; without
 * a collider on the object no point counts.
 */
#include "ui/touch/UIBlock.h"

#include "engine/ui/canvas/RectTransformUtility.h"

namespace Kestrom {

ENGINE_DESCRIBE(UIBlock) {}
ENGINE_DESCRIBE(UIBlockPolygon) {}

bool UIBlockPolygon::IsRaycastValid(const Vector2& screen, Camera* camera) {
    if (!polygon) polygon = GetComponent<PolygonCollider2D>();
    Vector3 point;
    return polygon && RectTransformUtility::ScreenPointToWorldPointInRectangle(*GetRectTransform(), screen, camera, point) &&
           polygon->OverlapPoint({point.x, point.y});
}

} // namespace Kestrom
