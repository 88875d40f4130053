#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Engine::UI {

// Changes the mesh of the graphic beside it while it is switched on.
class BaseMeshEffect : public EventSystems::UIBehaviour, public IMeshModifier {
    ENGINE_TYPE(BaseMeshEffect, EventSystems::UIBehaviour)

public:
    Graphic* GetGraphic() const { return GetComponent<Graphic>(); }
    void MarkVertices() const;

protected:
    void OnEnable() override { MarkVertices(); }
    void OnDisable() override { MarkVertices(); }
};

// Draws a moved copy below the graphic.
class Shadow : public BaseMeshEffect {
    ENGINE_TYPE(Shadow, BaseMeshEffect)

public:
    const Color& GetEffectColor() const { return effectColor; }
    void SetEffectColor(const Color& value);
    const Vector2& GetEffectDistance() const { return effectDistance; }
    void SetEffectDistance(const Vector2& value);
    bool useGraphicAlpha = true; // as well as the colour's own

    void ModifyMesh(MeshBuilder& mesh) override;

protected:
    // Puts copies below the triangles, one for each way.
    void AddCopies(MeshBuilder& mesh, std::span<const Vector2> ways) const;

private:
    Color effectColor = {0, 0, 0, 0.5f};
    Vector2 effectDistance = {1, -1};
};

// Draws four copies, one beyond each corner.
class Outline : public Shadow {
    ENGINE_TYPE(Outline, Shadow)

public:
    void ModifyMesh(MeshBuilder& mesh) override;
};

} // namespace Engine::UI
