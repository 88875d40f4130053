#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Engine {

// Between screens and rectangles. Without a camera the world is the screen, in pixels, as overlay canvases see it. A failure writes zero.
struct RectTransformUtility {
    static bool ScreenPointToWorldPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                   Vector3& out);
    static bool ScreenPointToLocalPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                   Vector2& out);
    static bool RayToLocalPointInRectangle(const RectTransform& rectangle, const Ray& ray, Vector2& out);
    static bool RectangleContainsScreenPoint(const RectTransform& rectangle, const Vector2& screen, const Camera* camera = nullptr);
    static Vector3 WorldToScreenPoint(const Camera* camera, const Vector3& point); // z: how far away
    static Ray ScreenPointToRay(const Camera* camera, const Vector2& screen);
    // Around the rectangles of `child` and of all below it, as `root` sees them.
    static Bounds CalculateRelativeRectTransformBounds(const Transform& root, const Transform& child);
    static Bounds CalculateRelativeRectTransformBounds(const Transform& root) { return CalculateRelativeRectTransformBounds(root, root); }
};

} // namespace Engine
