#pragma once

#include "engine/object/maths/Vectors.h"

// Second bases for components that act on the graphic of the same object.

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

// Returns the material that is drawn instead, before masks make theirs of it. Called on disabled components, too.
struct IMaterialModifier {
    virtual Material* ModifyMaterial(Material* base) = 0;

protected:
    ~IMaterialModifier() = default;
};

// Decides which points of the screen can hit the graphics on its object and below.
struct IRaycastFilter {
    virtual bool IsRaycastLocationValid(const Vector2& screen, Camera* camera) = 0;

protected:
    ~IRaycastFilter() = default;
};

} // namespace UI
} // namespace Engine
