#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Engine::UI {

// Shows what lies below it only where its own graphic is. Each level of masks uses a bit of the stencil, so there are eight.
class Mask : public EventSystems::UIBehaviour, public IRaycastFilter {
    ENGINE_TYPE(Mask, EventSystems::UIBehaviour)

public:
    ~Mask() override;

    void SetShowMaskGraphic(bool does);
    Graphic* GetGraphic() const { return GetComponent<Graphic>(); }
    Material* StartMaterial(Material& base);               // draws the graphic, and sets a bit where it is; null if it masks nothing
    Material* GetEndMaterial() const { return end.Get(); } // draws the graphic again, behind the last one below, to clear the bit
    bool IsRaycastLocationValid(const Vector2& screen, Camera* camera) override;

    static constexpr int most = 8; // above each other
    // Counts the enabled masks above a graphic, up to a canvas that sorts on its own.
    static int CountAbove(const Transform& transform);

private:
    bool showMaskGraphic = true;
    Ref<Material> start, end;

    void MarkBelow();
    void OnEnable() override { MarkBelow(); }
    void OnDisable() override { MarkBelow(); }
    void OnParentChanged() override { MarkBelow(); }
};

} // namespace Engine::UI
