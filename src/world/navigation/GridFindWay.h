#pragma once

#include "engine/object/Object.h"
#include "world/navigation/NavColliderType.h"

namespace Client {

// Finds ways over painted ground: a grid with a ground type for each cell, which scripts load. It keeps only the last way found, also while
// later searches fail. All lines and ways take the same two flags. `ignoreHighArea` bars high areas, except in `IsBlock`, where it frees
// them. With `ignoreBlock` only cells that scripts have blocked are in the way; in `IsBlock` no cell is.
class GridFindWay final : public Sys::Object {
    ENGINE_TYPE(GridFindWay, Sys::Object)

public:
    GridFindWay(int /*width*/ = 0, int /*height*/ = 0) {} // ignored: `LoadData` sets the size

    // The text is Base64 of an `Lzma` stream of the cells, row after row. Raises if it is damaged or too short; then the old grid stays.
    void LoadData(int width, int height, std::string_view mask);
    int GetWidth() const { return width; }
    int GetHeight() const { return height; }
    bool InBoundary(int x, int y) const { return x >= 0 && x < width && y >= 0 && y < height; }

    // `FindWay` steps along the axes. `GenerateInflexPoints` keeps only the cells where a straight line from the one before ends.
    bool FindWay(int startX, int startY, int endX, int endY, bool ignoreHighArea = false, bool ignoreBlock = false);
    void GenerateInflexPoints(bool ignoreHighArea = false, bool ignoreBlock = false);
    int GetPathLenth() const { return static_cast<int>(inflexPoints.size()); }
    void GetPathPoint(int index, int& x, int& y) const; // the last one is the goal

    // `IsWayLine` checks a straight line. `GetLineEndXY` finds its last free cell, `GetLineEndXY2` the first free one seen from its end.
    bool IsWayLine(int x, int y, int targetX, int targetY, bool ignoreHighArea = false, bool ignoreBlock = false) const;
    bool IsWayLineByMask(int x, int y, int targetX, int targetY, int mask) const; // with a bit for each type that bars it
    void GetLineEndXY(int x, int y, int lineX, int lineY, int& targetX, int& targetY, bool ignoreHighArea = false,
                      bool ignoreBlock = false) const;
    void GetLineEndXY2(int x, int y, int endX, int endY, int& targetX, int& targetY, bool ignoreHighArea = false,
                       bool ignoreBlock = false) const;
    void GetTargetXY(int x, int y, int endX, int endY, int& targetX, int& targetY, int& targetRange) const;

    // Find the nearest free cell, counted along the axes, or else the cell itself. For the second one high areas are free, too.
    bool FindNearestUnblocked(int x, int y, int range, int& outX, int& outY) const;
    void FindNearestValidPoint(int x, int y, int range, int& outX, int& outY) const;

    void SetBlock(int x, int y) { SetDynamicBlock(x, y, true); } // until the grid gets another size
    void RevertBlock(int x, int y) { SetDynamicBlock(x, y, false); }
    bool IsBlock(int x, int y, bool ignoreHighArea = false, bool ignoreBlock = false) const;

    GroundType GetCellType(int x, int y) const; // `Walkable` outside the grid
    bool IsCellType(int x, int y, GroundType type) const { return GetCellType(x, y) == type; }
    bool IsWaterWay(int x, int y) const { return IsCellType(x, y, GroundType::Water); }
    bool IsWaterRipple(int x, int y) const { return IsCellType(x, y, GroundType::WaterRipple); }
    bool IsTunnelArea(int x, int y) const { return IsCellType(x, y, GroundType::Tunnel); }
    bool IsBorder(int x, int y) const { return IsCellType(x, y, GroundType::Border); }
    bool IsGrassArea(int x, int y) const;
    int GetGrassType(int x, int y) const { return static_cast<int>(GetCellType(x, y)); }
    // These tell what is painted, whatever scripts block. They work outside the grid, too.
    bool IsInSafeArea(int x, int y) const { return IsPainted(x, y, GroundType::Safety); }
    bool IsHighArea(int x, int y) const { return IsPainted(x, y, GroundType::HighArea); }

private:
    struct GridPoint {
        int X, Y;

        bool operator==(const GridPoint&) const = default;
    };
    enum Visit : uint8_t { Untouched, Open, Blocked, Closed };
    struct Step {
        int parent; // the cell from which it comes
        int count;  // of steps from the start
    };

    int width = 0, height = 0;
    std::string blocks;                 // a ground type each
    std::vector<uint8_t> dynamicBlocks; // by scripts

    std::vector<Visit> visited; // of the search
    std::vector<Step> steps;
    std::vector<int> openList, nextOpenList;
    GridPoint start{};
    std::vector<GridPoint> way, inflexPoints; // the last one that was found, from the cell after the start

    int IndexOf(int x, int y) const { return x + y * width; }
    GridPoint PointOf(int cell) const { return {cell % width, cell / width}; }
    bool CheckNoBlock(int cell, int blockMask) const { return !dynamicBlocks[cell] && !(blockMask >> (blocks[cell] & 31) & 1); }
    bool CheckValidWithMask(int x, int y, int blockMask) const { return InBoundary(x, y) && CheckNoBlock(IndexOf(x, y), blockMask); }
    bool IsPainted(int x, int y, GroundType type) const {
        return !InBoundary(x, y) || static_cast<GroundType>(blocks[IndexOf(x, y)]) == type;
    }
    void SetDynamicBlock(int x, int y, bool isBlocked) {
        if (InBoundary(x, y)) dynamicBlocks[IndexOf(x, y)] = isBlocked;
    }
    bool AppendOpenCells(int cell, int goal, int blockMask);
    bool Search(int from, int goal, int blockMask);
    GridPoint GetRaycastPoint(int x, int y, int targetX, int targetY, int blockMask, bool lastValid) const;
    template <class F> bool FindInRings(int x, int y, int range, int& outX, int& outY, F isGood) const;
};

} // namespace Client
