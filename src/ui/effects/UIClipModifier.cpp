/*
 * Keeps one clipping copy for each base material and hands the same one to every caller with that
 * base.
 */
#include "ui/effects/UIClipModifier.h"

#include "engine/ui/graphics/MaterialCopies.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(UIClipModifier) {}

Material* UIClipModifier::ModifyMaterial(Material* base) {
    struct Copy {
        WeakRef<Material> base;
        Ref<Material> material;
    };
    static std::vector<Copy> copies;
    if (!base) return nullptr;
    // The table owns its copies but not their bases, so a copy is dropped at the first call after
    // its base has died.
    std::erase_if(copies, [](const Copy& copy) { return !copy.base; });
    const auto known = std::ranges::find(copies, base, [](const Copy& copy) { return copy.base.Get(); });
    if (known != copies.end()) return known->material.Get();
    const auto clip = [](Material& copy) { copy.EnableKeyword("ENABLE_UI_CLIP"); };
    return copies.emplace_back(base, UI::MaterialCopies::Make(*base, clip)).material.Get();
}

} // namespace Kestrom
