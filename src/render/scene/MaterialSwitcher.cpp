/*
 * Looks up a set of materials by index or name and hands it to the renderer, or to the
 * KestromRenderer beside it if there is one. The name overload only finds an index; the checks are
 * in the other.
 */
#include "render/scene/MaterialSwitcher.h"

#include "render/looks/KestromRenderer.h"

#include <algorithm>

namespace Client {

void MaterialSwitcher::MaterialRecord::Describe(TypeBuilder<MaterialRecord>& type) {
    type.Field("name", &MaterialRecord::name).Field("materials", &MaterialRecord::materials);
}

ENGINE_DESCRIBE(MaterialSwitcher) {
    type.Field("renderer", &MaterialSwitcher::renderer)
        .Field("materials", &MaterialSwitcher::materials)
        .Method<MaterialSwitcher, const std::string&>("Switch", &MaterialSwitcher::Switch);
}

void MaterialSwitcher::Switch(int index) {
    if (!renderer || index < 0 || index >= std::ssize(materials)) return;
    const auto& chosen = materials[static_cast<size_t>(index)].materials;
    if (auto* companion = renderer->GetComponent<Kestrom::KestromRenderer>())
        companion->materials = chosen;
    else
        renderer->SetSharedMaterials(chosen);
}

void MaterialSwitcher::Switch(const std::string& name) {
    // A name not found gives the index one past the end, which the range check above turns down.
    Switch(static_cast<int>(std::ranges::find(materials, name, &MaterialRecord::name) - materials.begin()));
}

} // namespace Client
