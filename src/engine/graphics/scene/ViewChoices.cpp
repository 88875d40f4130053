/*
 * Stores one view's decisions about renderers in a dense list, with a table from renderer slot to
 * entry. For() makes an entry where there is none, Find() only looks, and Clear() starts the next
 * round.
 */
#include "engine/graphics/scene/ViewChoices.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/geometry/Mesh.h"

namespace Engine {

ViewChoice& ViewChoices::For(const Renderer& renderer) {
    const auto slot = static_cast<size_t>(renderer.slot);
    if (slot >= places.size()) places.resize(slot + 1);
    // Places count from 1, so the first entry has place 1 and index 0. If the slot has changed
    // hands, a fresh entry takes over and the old one lies unused until Clear().
    if (!places[slot] || entries[places[slot] - 1].renderer != &renderer) {
        entries.push_back({&renderer, {}});
        places[slot] = static_cast<uint32_t>(entries.size());
    }
    return entries[places[slot] - 1].choice;
}

const ViewChoice* ViewChoices::Find(const Renderer& renderer) const {
    const auto slot = static_cast<size_t>(renderer.slot);
    if (slot >= places.size() || !places[slot]) return nullptr;
    const Entry& entry = entries[places[slot] - 1];
    return entry.renderer == &renderer ? &entry.choice : nullptr;
}

void ViewChoices::Clear() {
    entries.clear();
    // The table keeps its size, so the next round need not grow it again.
    std::ranges::fill(places, 0);
}

} // namespace Engine
