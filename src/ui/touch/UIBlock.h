#pragma once

#include "engine/physics/plane/PolygonCollider2D.h"
#include "engine/ui/graphics/Graphic.h"

namespace Kestrom {

// Invisible: keeps touches in its rectangle from what lies below.
class UIBlock : public UI::Graphic {
    ENGINE_TYPE(UIBlock, UI::Graphic)

public:
    bool HasPicture() const override { return false; }
    Material* GetMaterial() const override { return nullptr; }
};

// Does the same within the polygon beside it.
class UIBlockPolygon : public UIBlock {
    ENGINE_TYPE(UIBlockPolygon, UIBlock)

public:
    bool IsRaycastValid(const Vector2& screen, Camera* camera) override;

private:
    Ref<PolygonCollider2D> polygon;
};

} // namespace Kestrom
