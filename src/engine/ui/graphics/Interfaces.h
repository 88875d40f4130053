#pragma once

#include "engine/object/maths/Rect.h"

// What components may be besides their base, for the graphic on the same object and for the masks above it.

namespace Engine {

class Camera;
class Material;

namespace UI {

class MeshBuilder;

// Changes the finished mesh. Called on disabled components, too.
struct IMeshModifier {
    virtual void ModifyMesh(MeshBuilder& mesh) = 0;

protected:
    ~IMeshModifier() = default;
};

// Gives the material that is drawn instead. Called on disabled components, too, and perhaps twice for one picture.
struct IMaterialModifier {
    virtual Material* ModifyMaterial(Material* base) = 0;

protected:
    ~IMaterialModifier() = default;
};

// Lets through what points at a graphic on its object or below.
struct IRaycastFilter {
    virtual bool IsRaycastLocationValid(const Vector2& screen, Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

// What a `RectMask2D` above cuts. The rectangle is one of the root canvas, without one nothing is cut.
struct IClippable {
    virtual void SetClipRect(const Rect& rect, bool isValid) = 0;
    virtual void Cull(const Rect& rect, bool isValid) = 0;

protected:
    ~IClippable() = default;
};

} // namespace UI
} // namespace Engine
