/*
 * Stores ground as a square list of heights, in which the height at (x, z) has the index z *
 * resolution + x. Colliders copy these lists, so later changes reach them only when the field is
 * assigned again.
 */
#include "engine/physics/colliders/HeightField.h"

#include "engine/content/Resources.h"
#include "engine/scene/Instantiate.h"

namespace Engine {

ENGINE_DESCRIBE(HeightField) {
    type.Field("size", &HeightField::size).Field("resolution", &HeightField::resolution).Field("heights", &HeightField::heights);
}

Ref<HeightField> HeightField::LoadBuiltIn() {
    const Ref<Object> builtIn = Resources::LoadNamed("EngineTerrainEdit", StaticType());
    return builtIn ? static_cast<HeightField*>(Instantiate(builtIn.Get()).Get()) : nullptr;
}

void HeightField::SetResolution(int count) {
    resolution = std::max(count, 0);
    // Widened before multiplying, as a side of 65536 would already overflow an int.
    heights.assign(static_cast<size_t>(resolution) * static_cast<size_t>(resolution), 0);
}

void HeightField::SetHeights(int x, int z, std::span<const std::vector<float>> rows) {
    const auto side = static_cast<size_t>(resolution);
    const auto fits = [&](int from, size_t count) { return from >= 0 && static_cast<size_t>(from) + count <= side; };
    // All rows are checked before the first is written, so a refused call changes nothing. At
    // resolution 4, three heights from x = 1 just fit, and with z = 2 the first goes to index 2 *
    // 4 + 1 = 9.
    if (!fits(z, rows.size()) || std::ranges::any_of(rows, [&](const auto& row) { return !fits(x, row.size()); }))
        throw std::out_of_range("heights beside the " + std::to_string(side) + " x " + std::to_string(side) + " of " + name);
    for (size_t row = 0; row < rows.size(); ++row)
        std::ranges::copy(rows[row], heights.begin() + static_cast<ptrdiff_t>((static_cast<size_t>(z) + row) * side) + x);
}

} // namespace Engine
