/*
 * Finds the cell around a position, and through the cell's info index the table of what can be
 * seen from there. Cells are sorted into a grid of squares in x and z, built at the first search
 * after `isDirty` is set. Within a square the height decides.
 */
#include "render/modules/pvs/PVSData.h"

namespace SrpEngine::PVS {

void PVSCell::Describe(TypeBuilder<PVSCell>& type) {
    type.Field("point", &PVSCell::point)
        .Field("extents", &PVSCell::extents)
        .Field("pvsInfoIndex", &PVSCell::pvsInfoIndex)
        .Field("usePlanarHighQuality", &PVSCell::usePlanarHighQuality);
}

void PVSInfo::Describe(TypeBuilder<PVSInfo>& type) { type.Field("visibleObjs", &PVSInfo::visibleObjs); }

ENGINE_DESCRIBE(PVSData) {
    type.Field("originalPoint", &PVSData::originalPoint)
        .Field("cellSize", &PVSData::cellSize)
        .Field("cells", &PVSData::cells)
        .Field("infos", &PVSData::infos);
}

int PVSData::GetCellIndex(const Vector3& pos) {
    if (isDirty) UpdateLookup();
    const auto square = lookup.find({PosX2Index(pos.x), PosZ2Index(pos.z)});
    if (square == lookup.end()) return -1;
    // Both ends of a cell's height count. With cells from 0 to 3 and from 3 to 6, a height of 3
    // gives whichever comes first in `cells`.
    for (const int index : square->second) {
        const PVSCell& cell = cells[static_cast<size_t>(index)];
        if (cell.point.y <= pos.y && pos.y <= cell.point.y + cell.extents.y) return index;
    }
    return -1;
}

void PVSData::UpdateLookup() {
    isDirty = false;
    lookup.clear();
    for (size_t i = 0; i < cells.size(); ++i) {
        const int x = PosX2Index(cells[i].point.x), z = PosZ2Index(cells[i].point.z);
        // Cells before the origin are skipped, so a search with an index of -1 finds no square.
        if (x >= 0 && z >= 0) lookup[{x, z}].push_back(static_cast<int>(i));
    }
}

const PVSInfo* PVSData::GetPVSInfo(int infoIndex) const {
    return infoIndex >= 0 && static_cast<size_t>(infoIndex) < infos.size() ? &infos[static_cast<size_t>(infoIndex)] : nullptr;
}

// With squares of size 3, a way of 7.5 gives 2. Negative ways are caught first, as the cast would
// round -0.5 to 0.
int PVSData::FindSquare(float way, float size) { return way < 0 || size <= 0 ? -1 : static_cast<int>(way / size); }

} // namespace SrpEngine::PVS
