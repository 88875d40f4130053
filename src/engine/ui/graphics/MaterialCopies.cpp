/*
 * Keeps a list of copied materials and renews each one when the values or the shader of its
 * original change. The list holds weak references, so the caller must keep what `Make` returns,
 * and entries with a dead side are dropped in the next pass.
 */
#include "engine/ui/graphics/MaterialCopies.h"

namespace Engine::UI {

namespace {

struct Copy {
    WeakRef<Material> original, material;
    std::function<void(Material&)> change;
    uint64_t version; // of the original's values
};
std::vector<Copy> copies; // a copy of a copy stands behind it, so that one pass reaches both

} // namespace

Ref<Material> MaterialCopies::Make(Material& original, std::function<void(Material&)> change) {
    const Ref<Material> made = New<Material>(original);
    change(*made);
    copies.push_back({&original, made.Get(), std::move(change), original.GetValues().Version()});
    return made;
}

void MaterialCopies::FollowOriginals() {
    std::erase_if(copies, [](const Copy& copy) { return !copy.original || !copy.material; });
    for (Copy& copy : copies) {
        const uint64_t version = copy.original->GetValues().Version();
        if (copy.version == version && copy.material->GetShader() == copy.original->GetShader()) continue;
        copy.version = version;
        copy.material->SetShader(copy.original->GetShader());
        copy.material->CopyPropertiesFromMaterial(*copy.original);
        // Copying the properties has overwritten what the copy should differ in, so the change is
        // applied again.
        copy.change(*copy.material);
    }
}

} // namespace Engine::UI
