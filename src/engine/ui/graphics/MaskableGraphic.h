#pragma once

#include "engine/object/EngineEvent.h"
#include "engine/ui/graphics/Graphic.h"

namespace Engine::UI {

class RectMask2D;

// A graphic that masks above it may cut.
class MaskableGraphic : public Graphic {
    ENGINE_TYPE(MaskableGraphic, Graphic)

public:
    EngineEvent<bool> onCullStateChanged; // true: wholly outside of the masks

    ~MaskableGraphic() override;

    // Called by the `RectMask2D` above. The rectangle lies in the root canvas; if it is not valid, nothing is cut.
    virtual void SetClipRect(const Rect& rect, bool isValid);
    virtual void Cull(const Rect& rect, bool isValid);
    void MarkAll() override;

    const Rect* GetClipRect() const { return isClipped ? &clipRect : nullptr; } // in the root canvas
    bool IsCulled() const { return isCulled; }

protected:
    Material* MaskedMaterial(Material& base) override;
    void OnDisable() override;

private:
    friend class RectMask2D;
    WeakRef<RectMask2D> clipper;
    Ref<Material> masked; // the copy for the masks above
    Rect clipRect;
    bool isClipped = false, isCulled = false;
};

} // namespace Engine::UI
