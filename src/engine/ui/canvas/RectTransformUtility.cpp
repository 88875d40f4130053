/*
 * Turns screen points into rays and meets these with the plane of a rectangle, in world or in
 * local coordinates. The local result also decides whether a rectangle contains a screen point. A
 * ray that runs along the plane, or has it behind its start, is a miss.
 */
#include "engine/ui/canvas/RectTransformUtility.h"

namespace Engine {

Ray RectTransformUtility::ScreenPointToRay(const Camera* camera, const Vector2& screen) {
    if (camera) return camera->ScreenPointToRay({screen.x, screen.y, 0});
    return {{screen.x, screen.y, -100}, Vector3::forward};
}

Vector3 RectTransformUtility::WorldToScreenPoint(const Camera* camera, const Vector3& point) {
    return camera ? camera->WorldToScreenPoint(point) : point;
}

bool RectTransformUtility::ScreenPointToWorldPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                              Vector3& out) {
    out = {};
    const Ray ray = ScreenPointToRay(camera, screen);
    const Vector3 normal = rectangle.GetForward();
    const float slope = Maths::Dot(normal, ray.direction);
    // Along the plane there is no single hit, and the division below would give a huge or infinite
    // distance.
    if (std::abs(slope) < 1e-6f) return false;
    const float distance = Maths::Dot(normal, rectangle.GetPosition() - ray.origin) / slope;
    if (distance < 0) return false;
    out = ray.GetPoint(distance);
    return true;
}

bool RectTransformUtility::ScreenPointToLocalPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                              Vector2& out) {
    return RayToLocalPointInRectangle(rectangle, ScreenPointToRay(camera, screen), out);
}

// Computes with the axes instead of inverting the matrix, as every finger asks thousands of rectangles.
bool RectTransformUtility::RayToLocalPointInRectangle(const RectTransform& rectangle, const Ray& ray, Vector2& out) {
    out = {};
    const float* m = rectangle.LocalToWorld().values;
    // The axes keep the scale of the rectangle, so neither they nor the normal have length 1.
    const Vector3 right = {m[0], m[1], m[2]}, up = {m[4], m[5], m[6]}, origin = {m[12], m[13], m[14]};
    const Vector3 normal = Maths::Cross(right, up);
    const float slope = Maths::Dot(normal, ray.direction), size = Maths::Dot(normal, normal);
    // Both sides grow alike with the rectangle's scale. A rectangle scaled to nothing has size 0
    // and fails here, before the divisions by it.
    if (slope * slope <= 1e-12f * size) return false;
    const float distance = Maths::Dot(normal, origin - ray.origin) / slope;
    if (distance < 0) return false;
    const Vector3 point = ray.GetPoint(distance) - origin;
    // Solves point = x * right + y * up. With right (2, 0, 0), up (0, 2, 0) and point (3, 4, 0),
    // the normal is (0, 0, 4) and x = 6 * 4 / 16 = 1.5, y = 8 * 4 / 16 = 2.
    out = {Maths::Dot(Maths::Cross(point, up), normal) / size, Maths::Dot(Maths::Cross(right, point), normal) / size};
    return true;
}

bool RectTransformUtility::RectangleContainsScreenPoint(const RectTransform& rectangle, const Vector2& screen, const Camera* camera) {
    Vector2 local;
    // The result must be checked first, as the 0 written on a miss may well lie in the rectangle.
    return ScreenPointToLocalPointInRectangle(rectangle, screen, camera, local) && rectangle.GetRect().Contains(local);
}

Bounds RectTransformUtility::CalculateRelativeRectTransformBounds(const Transform& root, const Transform& child) {
    const Matrix4x4 toRoot = root.WorldToLocal();
    // Starts without a box, so that the root's origin isn't included unless a corner lies there.
    std::optional<Bounds> all;
    for (const RectTransform* rectangle : child.GetComponentsInChildren<RectTransform>(true))
        for (const Vector3& corner : rectangle->GetWorldCorners()) {
            const Bounds point{toRoot.MultiplyPoint3x4(corner), {}};
            all ? all->Encapsulate(point) : (void)(all = point);
        }
    return all.value_or(Bounds());
}

} // namespace Engine
