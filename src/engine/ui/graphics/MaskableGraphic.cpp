/*
 * Gives a graphic its two kinds of cutting: by stencil, through a copy of its material that tests
 * the bits of the masks above, and by rectangle, through what the nearest `RectMask2D` reports.
 * `MarkAll` joins that mask while the graphic is active, and `OnDisable` leaves it.
 */
#include "engine/ui/graphics/MaskableGraphic.h"

#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/RectMask2D.h"
#include "engine/ui/graphics/StencilMaterial.h"

namespace Engine::UI {

ENGINE_DESCRIBE(MaskableGraphic) { type.Field("onCullStateChanged", &MaskableGraphic::onCullStateChanged); }

MaskableGraphic::~MaskableGraphic() { StencilMaterial::Remove(masked.Get()); }

Material* MaskableGraphic::MaskedMaterial(Material& base) {
    const Ref<Material> former = masked;
    // Two masks above give the bits 3; none gives 0, and the base is then drawn without a copy.
    const int bits = (1 << Mask::CountAbove(*transform)) - 1;
    masked = bits ? StencilMaterial::Add(base, {.reference = bits, .comparison = 3, .readMask = bits, .writeMask = 0}) : nullptr;
    StencilMaterial::Remove(former.Get());
    return masked ? masked.Get() : &base;
}

void MaskableGraphic::SetClipRect(const Rect& rect, bool isValid) {
    if (isClipped == isValid && (!isValid || clipRect == rect)) return;
    isClipped = isValid;
    clipRect = rect;
    TellCanvas();
}

void MaskableGraphic::Cull(const Rect& rect, bool isValid) {
    const Rect own = isValid ? RectMask2D::BoxOnRoot(*GetRectTransform()) : Rect();
    // The comparisons are strict, so a graphic that only touches the edge counts as outside.
    const bool isOutside =
        isValid && !(own.x < rect.GetXMax() && own.GetXMax() > rect.x && own.y < rect.GetYMax() && own.GetYMax() > rect.y);
    if (std::exchange(isCulled, isOutside) == isOutside) return;
    TellCanvas();
    onCullStateChanged.Invoke(isOutside);
}

void MaskableGraphic::MarkAll() {
    Graphic::MarkAll();
    if (IsActive()) RectMask2D::Join(*this);
}

void MaskableGraphic::OnDisable() {
    RectMask2D::Leave(*this);
    Graphic::OnDisable();
}

} // namespace Engine::UI
