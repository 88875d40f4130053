#pragma once

#include "engine/graphics/scene/Camera.h"
#include "engine/ui/canvas/RectTransform.h"

namespace Engine {

// Converts between screen and rectangles. Without a camera the world is the screen, in pixels, as for overlay canvases. A failure writes 0.
struct RectTransformUtility {
    static bool ScreenPointToWorldPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                   Vector3& out);
    static bool ScreenPointToLocalPointInRectangle(const RectTransform& rectangle, const Vector2& screen, const Camera* camera,
                                                   Vector2& out);
    static bool RayToLocalPointInRectangle(const RectTransform& rectangle, const Ray& ray, Vector2& out);
    static bool RectangleContainsScreenPoint(const RectTransform& rectangle, const Vector2& screen, const Camera* camera = nullptr);
    static Vector3 WorldToScreenPoint(const Camera* camera, const Vector3& point); // z: how far away
    static Ray ScreenPointToRay(const Camera* camera, const Vector2& screen);
    // The box around the rectangles of `child` and of all below it, as `root` sees them.
    static Bounds CalculateRelativeRectTransformBounds(const Transform& root, const Transform& child);
    static Bounds CalculateRelativeRectTransformBounds(const Transform& root) { return CalculateRelativeRectTransformBounds(root, root); }
};

} // namespace Engine
