/*
 * Turns layer names into numbers and masks through the shared `names` table, where the index is
 * the layer's number.
 */
#include "engine/object/maths/LayerMask.h"

#include <algorithm>

namespace Engine {

int LayerMask::NameToLayer(std::string_view name) {
    const auto found = std::find(names.begin(), names.end(), name);
    // An empty name would otherwise match the first unused slot.
    return name.empty() || found == names.end() ? -1 : static_cast<int>(found - names.begin());
}

std::string_view LayerMask::LayerToName(int layer) { return layer < 0 || layer > 31 ? std::string_view() : names[layer]; }

LayerMask LayerMask::GetMask(std::initializer_list<std::string_view> names) {
    LayerMask mask;
    // Unknown names give -1, whose Bit is 0, so they add nothing.
    for (std::string_view name : names) mask.value |= Bit(NameToLayer(name));
    return mask;
}

} // namespace Engine
