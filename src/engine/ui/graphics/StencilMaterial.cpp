/*
 * Shares stencil copies of materials by counting their uses. `Add` looks for an entry with the
 * same base and settings before it makes a copy, and `Remove` drops the entry with its last use.
 * Callers get plain pointers, so each must call `Remove` once for its `Add`, and not use the
 * pointer after that unless it holds a reference of its own.
 */
#include "engine/ui/graphics/StencilMaterial.h"

#include "engine/ui/graphics/MaterialCopies.h"

#include <algorithm>

namespace Engine::UI {

namespace {

struct Entry {
    // Holding the base keeps its address from passing to another material, which the comparison in
    // `Add` would take for the same one.
    Ref<Material> base, copy;
    StencilMaterial::Settings settings;
    int uses;
};
std::vector<Entry> entries;

void Apply(const StencilMaterial::Settings& settings, Material& copy) {
    const std::pair<const char*, int> values[] = {{"_Stencil", settings.reference},        {"_StencilOp", settings.operation},
                                                  {"_StencilComp", settings.comparison},   {"_ColorMask", settings.colorMask},
                                                  {"_StencilReadMask", settings.readMask}, {"_StencilWriteMask", settings.writeMask}};
    for (const auto& [name, value] : values) copy.SetInt(name, value);
    if (settings.operation) copy.EnableKeyword("UI_ALPHA_CLIP"); // invisible parts must not write to the stencil
}

} // namespace

Material* StencilMaterial::Add(Material& base, const Settings& settings) {
    const auto known = std::ranges::find_if(entries, [&](const Entry& entry) { //
        return entry.base == &base && entry.settings == settings;
    });
    if (known != entries.end()) {
        ++known->uses;
        return known->copy.Get();
    }
    // The settings are captured by value, because the function is kept and runs again whenever the
    // base changes.
    const Ref<Material> copy = MaterialCopies::Make(base, [settings](Material& made) { Apply(settings, made); });
    return entries.emplace_back(&base, copy, settings, 1).copy.Get();
}

void StencilMaterial::Remove(const Material* copy) {
    const auto entry = copy ? std::ranges::find(entries, copy, [](const Entry& one) { return one.copy.Get(); }) : entries.end();
    if (entry != entries.end() && --entry->uses == 0) entries.erase(entry);
}

} // namespace Engine::UI
