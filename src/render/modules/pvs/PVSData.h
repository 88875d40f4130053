#pragma once

#include "engine/object/maths/Vectors.h"
#include "engine/scene/ScriptableObject.h"

#include <map>

namespace SrpEngine::PVS {

struct PVSCell {
    Vector3 point;   // its lowest corner
    Vector3 extents; // y: its height. It covers its whole square
    int pvsInfoIndex = -1;
    bool usePlanarHighQuality = false;

    static void Describe(TypeBuilder<PVSCell>& type);
};

// What can be seen from anywhere in a cell.
struct PVSInfo {
    std::vector<uint8_t> visibleObjs; // by scene index; 0: hidden

    static void Describe(TypeBuilder<PVSInfo>& type);
};

// What walls hide from each part of a scene. `Pvs` in the builder writes it.
class PVSData : public ScriptableObject {
    ENGINE_TYPE(PVSData, ScriptableObject)

public:
    Vector3 originalPoint, cellSize; // of the squares, in x and z
    std::vector<PVSCell> cells;
    std::vector<PVSInfo> infos; // several cells may share one
    bool isDirty = true;        // the cells have changed

    int GetCellIndex(const Vector3& pos); // -1: in none
    void UpdateLookup();
    int PosX2Index(float x) const { return FindSquare(x - originalPoint.x, cellSize.x); } // -1 before the first one
    int PosZ2Index(float z) const { return FindSquare(z - originalPoint.z, cellSize.z); }
    PVSCell GetCell(int cellIndex) const { return cells.at(static_cast<size_t>(cellIndex)); }
    const PVSInfo* GetPVSInfo(int infoIndex) const; // null if there is none

private:
    std::map<std::pair<int, int>, std::vector<int>> lookup; // cells in each square, one over the other

    static int FindSquare(float way, float size);
};

} // namespace SrpEngine::PVS
