#pragma once

#include "engine/object/maths/Random.h"
#include "engine/object/maths/Vectors.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"

#include <algorithm>
#include <vector>

namespace Client {

struct PoissonDiskSamplingPositionData {
    bool enable = false; // false in empty cells
    Vector2 position;

    virtual ~PoissonDiskSamplingPositionData() = default;
    virtual void SetPosition(const Vector2& toPosition) {
        enable = true;
        position = toPosition;
    }
};

// Scatters points over a rectangle, none nearer to another than `minDist`, by Bridson's method: new points are tried around each one until
// no more fit. A derived sampler may change every step, and `T` may carry more than the position.
template <std::derived_from<PoissonDiskSamplingPositionData> T> class PoissonDiskSamplingGeneric {
public:
    float minDist = 1, width = 10, height = 10;
    int recursiveCount = 30; // tries around each point

    virtual ~PoissonDiskSamplingGeneric() = default;

    virtual const std::vector<T>& Sample() {
        gridSize = minDist / 1.4142135f; // a cell has room for one point
        gridWidth = std::max(1, Maths::ToInt(std::ceil(width / gridSize)));
        gridHeight = std::max(1, Maths::ToInt(std::ceil(height / gridSize)));
        Debug::Log(Format("gridSize {0} gridWidth {1} gridHeight {2}", gridSize, gridWidth, gridHeight));
        processList.clear();
        sampleList.clear();
        InitializeGrid();
        InitializeFirstPoint();
        while (!processList.empty()) {
            const T point = PopRandomProcessList();
            const float distance = GetminDist(point);
            for (int i = 0; i < recursiveCount; ++i) {
                const T candidate = GenerateRandomPointAround(point, distance);
                const float ownDistance = GetminDist(candidate);
                if (IsInGrid(candidate, ownDistance) && !IsInNeighborhood(candidate, ownDistance)) SetPoint(candidate);
            }
        }
        return sampleList;
    }

protected:
    struct GridIndex {
        int x, y;
    };

    PoissonDiskSamplingGeneric() = default;

    float gridSize = 0;
    int gridWidth = 0, gridHeight = 0;
    std::vector<T> grid;        // column after column
    std::vector<T> processList; // points around which nothing was tried yet
    std::vector<T> sampleList;  // all points, in order of acceptance

    virtual void InitializeGrid() { grid.assign(static_cast<size_t>(gridWidth) * gridHeight, T()); }
    virtual void InitializeFirstPoint() {
        const float x = Random::Value() * width;
        SetPoint(GeneratePoint({x, Random::Value() * height}));
    }
    virtual void SetPoint(const T& point) {
        processList.push_back(point);
        sampleList.push_back(point);
        const GridIndex index = GetGridIndex(point.position.x, point.position.y);
        Cell(index.x, index.y) = point;
    }
    virtual T GeneratePoint(const Vector2& position) {
        T point;
        point.SetPosition(position);
        return point;
    }
    virtual float GetminDist(const T&) { return minDist; }
    virtual T PopRandomProcessList() {
        const auto taken = processList.begin() + Random::Range(0, static_cast<int>(processList.size()));
        const T point = *taken;
        processList.erase(taken);
        return point;
    }
    virtual T GenerateRandomPointAround(const T& point, float minDistance) { // at one to two times the distance
        const float angle = 2 * Random::Value() * Maths::pi, radius = Random::Value() * minDistance + minDistance;
        return GeneratePoint(point.position + Vector2{std::cos(angle), std::sin(angle)} * radius);
    }
    virtual bool IsInGrid(const T& point, float /*minDistance*/) {
        const Vector2& at = point.position;
        return at.x >= 0 && at.x <= width && at.y >= 0 && at.y <= height;
    }
    virtual bool IsInDistance(const T& a, const T& b, float minDistance) { return Maths::Distance(a.position, b.position) < minDistance; }
    virtual int GetSearchGridNum() { return 5; } // cells to look at on each side
    virtual bool IsInNeighborhood(const T& point, float minDistance) {
        const GridIndex center = GetGridIndex(point.position.x, point.position.y);
        const int reach = GetSearchGridNum();
        for (int x = std::max(0, center.x - reach); x < std::min(center.x + reach, gridWidth); ++x)
            for (int y = std::max(0, center.y - reach); y < std::min(center.y + reach, gridHeight); ++y)
                if (Cell(x, y).enable && IsInDistance(point, Cell(x, y), minDistance)) return true;
        return false;
    }

    // Returns the cell of a point. One on the far edge belongs to the last cell.
    GridIndex GetGridIndex(float x, float y) const {
        return {std::clamp(Maths::ToInt(std::floor(x / gridSize)), 0, gridWidth - 1),
                std::clamp(Maths::ToInt(std::floor(y / gridSize)), 0, gridHeight - 1)};
    }
    T& Cell(int x, int y) { return grid[static_cast<size_t>(x) * gridHeight + y]; }
};

} // namespace Client
