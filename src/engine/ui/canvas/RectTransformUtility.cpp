#include "engine/ui/canvas/RectTransformUtility.h"

namespace Engine {

Ray RectTransformUtility::ScreenPointToRay(const Camera* camera, const Vector2& screen) {
    if (camera) return camera->ScreenPointToRay({screen.x, screen.y, 0});
    return {{screen.x, screen.y, -100}, Vector3::forward};
}

Vector2 RectTransformUtility::WorldToScreenPoint(const Camera* camera, const Vector3& point) {
    const Vector3 screen = camera ? camera->WorldToScreenPoint(point) : point;
    return {screen.x, screen.y};
}

bool RectTransformUtility::ScreenPointToWorldPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                              Vector3& out) {
    out = {};
    const Ray ray = ScreenPointToRay(camera, screen);
    const Vector3 normal = rectangle.GetForward();
    const float slope = Maths::Dot(normal, ray.direction);
    if (std::abs(slope) < 1e-6f) return false;
    const float distance = Maths::Dot(normal, rectangle.GetPosition() - ray.origin) / slope;
    if (distance < 0) return false;
    out = ray.GetPoint(distance);
    return true;
}

bool RectTransformUtility::ScreenPointToLocalPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                              Vector2& out) {
    out = {};
    Vector3 world;
    if (!ScreenPointToWorldPointInRectangle(rectangle, screen, camera, world)) return false;
    const Vector3 local = rectangle.InverseTransformPoint(world);
    out = {local.x, local.y};
    return true;
}

bool RectTransformUtility::RectangleContainsScreenPoint(const RectTransform& rectangle, const Vector2& screen, const Camera* camera) {
    Vector2 local;
    return ScreenPointToLocalPointInRectangle(rectangle, screen, camera, local) && rectangle.GetRect().Contains(local);
}

Bounds RectTransformUtility::CalculateRelativeRectTransformBounds(const Transform& root, const Transform& child) {
    const Matrix4x4 toRoot = root.WorldToLocal();
    std::optional<Bounds> all;
    for (const RectTransform* rectangle : child.GetComponentsInChildren<RectTransform>(true))
        for (const Vector3& corner : rectangle->GetWorldCorners()) {
            const Bounds point{toRoot.MultiplyPoint3x4(corner), {}};
            all ? all->Encapsulate(point) : (void)(all = point);
        }
    return all.value_or(Bounds());
}

} // namespace Engine
