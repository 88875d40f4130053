/*
 * Draws an invisible graphic whose stencil material clears the bit of the nearest mask, and gives
 * that material back when it is replaced, disabled or destroyed.
 */
#include "ui/windows/ClearMaskGraphic.h"

#include "engine/ui/graphics/Mask.h"
#include "engine/ui/graphics/StencilMaterial.h"

namespace Client {

ENGINE_DESCRIBE(ClearMaskGraphic) {}

ClearMaskGraphic::~ClearMaskGraphic() { UI::StencilMaterial::Remove(unmask.Get()); }

void ClearMaskGraphic::Use(Material* material) {
    const Ref<Material> former = std::exchange(unmask, material);
    UI::StencilMaterial::Remove(former.Get());
}

Material* ClearMaskGraphic::MaskedMaterial(Material& base) {
    const int masks = UI::Mask::CountAbove(*transform);
    if (!masks) return &base;
    // With three masks above, this is 1 << 2 = 4, so bits 1 and 2 stay unwritten.
    const int bit = 1 << (masks - 1); // of the nearest one; those above it go on
    Use(UI::StencilMaterial::Add(base, {.reference = 1, .operation = 1, .colorMask = 0, .writeMask = bit}));
    return unmask.Get();
}

void ClearMaskGraphic::OnDisable() {
    Use(nullptr);
    Graphic::OnDisable();
}

} // namespace Client
