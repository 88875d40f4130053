#include "ui/effects/UIClipModifier.h"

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
    std::erase_if(copies, [](const Copy& copy) { return !copy.base; });
    const auto known = std::ranges::find(copies, base, [](const Copy& copy) { return copy.base.Get(); });
    if (known != copies.end()) return known->material.Get();
    const Ref<Material> made = New<Material>(*base);
    made->EnableKeyword("ENABLE_UI_CLIP");
    return copies.emplace_back(base, made).material.Get();
}

} // namespace Kestrom
