/*
 * Finds ways on a grid of cells and answers questions about straight lines and near free cells.
 * `LoadData` has to come first and drops the last way. `FindWay` stores the cells it passes in
 * `way`; `GenerateInflexPoints` then thins them to the corners that `GetPathPoint` hands out, and
 * needs the same flags to judge cells alike. Lines go through `GetRaycastPoint`, which walks a
 * `Line` cell by cell, and searches for a near cell through `FindInRings`.
 */
#include "world/navigation/GridFindWay.h"

#include "engine/data/Base64.h"
#include "engine/data/Lzma.h"
#include "engine/object/Items.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Numbers.h"
#include "world/navigation/Rings.h"

namespace Client {

ENGINE_DESCRIBE(GridFindWay) {}

static constexpr int Bit(GroundType type) { return 1 << static_cast<int>(type); }
static constexpr int blockCellTypes =
    Bit(GroundType::Block) | Bit(GroundType::ClientBlock) | Bit(GroundType::ObstacleWay) | Bit(GroundType::Border);

// `ignoreHighArea` adds a type to the barred ones, so with it ways keep off high areas. `IsBlock`
// passes it the other way round.
static constexpr int GetBlockMask(bool ignoreHighArea, bool ignoreBlock) {
    return (ignoreBlock ? 0 : blockCellTypes) | (ignoreHighArea ? Bit(GroundType::HighArea) : 0);
}

void GridFindWay::LoadData(int newWidth, int newHeight, std::string_view mask) {
    // In 64 bits, as 50,000 x 50,000 does not fit an int, and cells are numbered by int. Each side
    // is tested, since two negative ones have a positive product.
    const int64_t size = int64_t{newWidth} * newHeight;
    if (newWidth < 0 || newHeight < 0 || size > std::numeric_limits<int>::max())
        throw FormatError(Format("there is no grid of {0} x {1} cells", newWidth, newHeight));
    std::string cells = Lzma::Decode(Base64::Decode(mask), static_cast<size_t>(size));
    if (cells.size() < static_cast<size_t>(size))
        throw FormatError(Format("a grid of {0} x {1} cells has only {2}", newWidth, newHeight, cells.size()));
    // The new cells are kept aside until the checks are passed, so a bad mask leaves the old grid
    // in use.
    blocks = std::move(cells);
    // Dynamic blocks outlast a reload of the same size. Going from 4 x 6 to 6 x 4 clears them
    // although the number of cells is equal, as the numbers then mean other places.
    if (width != newWidth || height != newHeight) dynamicBlocks.assign(blocks.size(), 0);
    width = newWidth, height = newHeight;
    visited.resize(blocks.size());
    steps.resize(blocks.size());
    way.clear();
    inflexPoints.clear();
}

bool GridFindWay::FindWay(int startX, int startY, int endX, int endY, bool ignoreHighArea, bool ignoreBlock) {
    const int mask = GetBlockMask(ignoreHighArea, ignoreBlock);
    if (!CheckValidWithMask(startX, startY, mask) || !CheckValidWithMask(endX, endY, mask)) return false;
    const int from = IndexOf(startX, startY), goal = IndexOf(endX, endY);
    // On failure the last way stays, also where start and goal are one cell.
    if (from == goal || !Search(from, goal, mask)) return false;
    way.clear();
    // Runs from the goal back along the parents and ends before the start, which is therefore not
    // in `way`.
    for (int cell = goal; cell != from && way.size() < 10'000; cell = steps[cell].parent) way.push_back(PointOf(cell));
    std::ranges::reverse(way);
    start = PointOf(from);
    return true;
}

// Takes the cell with the smallest sum of the steps to it and the distance from it, of equal ones the latest. A step towards the goal keeps
// that sum, any other adds 2. So open cells have one of two sums, and two stacks keep them in order.
bool GridFindWay::Search(int from, int goal, int blockMask) {
    std::ranges::fill(visited, Untouched);
    openList.clear();
    nextOpenList.clear();
    visited[from] = Blocked;
    steps[from] = {from, 0};
    int cell = from;
    for (int left = 1'000'000; !AppendOpenCells(cell, goal, blockMask);) {
        do {
            // For a goal 5 steps away, this stack begins with the sum 5 and the other with 7. Once
            // the first is empty they change places, and steps away from the goal then fill the
            // one for 9.
            if (openList.empty()) openList.swap(nextOpenList);
            if (openList.empty() || left-- == 0) return false;
            cell = openList.back();
            openList.pop_back();
        } while (visited[cell] == Closed); // a shorter way to it came later
        visited[cell] = Closed;
    }
    steps[goal].parent = cell;
    return true;
}

// Returns whether the goal is among the neighbours.
bool GridFindWay::AppendOpenCells(int cell, int goal, int blockMask) {
    const GridPoint at = PointOf(cell), to = PointOf(goal);
    // The order decides between equal ways, as the last cell put on a stack is taken first: with
    // the goal at greater X and Y, the step along X is pushed after the one along Y and is tried
    // before it.
    const struct {
        bool isInside, isNearer;
        int offset;
    } neighbours[] = {
        {at.Y + 1 < height, at.Y < to.Y, width},
        {at.X + 1 < width, at.X < to.X, 1},
        {at.Y > 0, at.Y > to.Y, -width},
        {at.X > 0, at.X > to.X, -1},
    };
    const int count = steps[cell].count + 1;
    for (const auto& [isInside, isNearer, offset] : neighbours) {
        const int next = cell + offset;
        // At the right edge, an offset of 1 would lead to the first cell of the next row.
        if (!isInside) continue;
        if (next == goal) return true;
        if (visited[next] == Untouched && !CheckNoBlock(next, blockMask)) visited[next] = Blocked;
        if (visited[next] == Blocked || (visited[next] != Untouched && count >= steps[next].count)) continue;
        visited[next] = Open;
        steps[next] = {cell, count};
        (isNearer ? openList : nextOpenList).push_back(next);
    }
    return false;
}

void GridFindWay::GenerateInflexPoints(bool ignoreHighArea, bool ignoreBlock) {
    inflexPoints = way;
    if (inflexPoints.size() < 2) return;
    const int mask = GetBlockMask(ignoreHighArea, ignoreBlock);
    GridPoint origin = start;
    size_t kept = 0;
    // With (1,1) barred, the way (1,0), (2,0), (2,1), (2,2) from (0,0) becomes (2,0), (2,2): the
    // line to (2,1) meets (1,1), so (2,0) is kept and is the next origin. Writing in place works
    // because `kept` is never greater than `i`.
    for (size_t i = 0; i + 1 < inflexPoints.size(); ++i) {
        const GridPoint next = inflexPoints[i + 1];
        if (!IsWayLineByMask(origin.X, origin.Y, next.X, next.Y, mask)) inflexPoints[kept++] = origin = inflexPoints[i];
    }
    inflexPoints[kept++] = inflexPoints.back();
    inflexPoints.resize(kept);
}

void GridFindWay::GetPathPoint(int index, int& x, int& y) const {
    const GridPoint& point = ItemAt(inflexPoints, index, "GetPathLenth()");
    x = point.X, y = point.Y;
}

namespace {

// A straight line of steps along the axes.
struct Line {
    int x, y;

    // A step goes along one axis, so their number is the sum of both distances. A line without
    // length divides 0 by 0, but `Step` returns before it uses the result.
    Line(int x, int y, int targetX, int targetY)
        : x(x), y(y), wayX(int64_t{targetX} - x), wayY(int64_t{targetY} - y), left(std::abs(wayX) + std::abs(wayY)),
          partX(std::abs(static_cast<float>(wayX) / static_cast<float>(left))),
          partY(std::abs(static_cast<float>(wayY) / static_cast<float>(left))) {}

    bool Step() { // false: it has come to its end
        if (left <= 0) return false;
        --left;
        sumX += partX, sumY += partY;
        // The sums add up to about 1 after each step. Ties go to Y: (0,0) to (1,1) passes (0,1),
        // but the way back passes (1,0), so a line and its reverse can meet different cells.
        if (sumX > sumY)
            x += wayX > 0 ? 1 : -1, --sumX;
        else
            y += wayY > 0 ? 1 : -1, --sumY;
        return true;
    }

    // Skips steps outside the grid. Those close to it are all made, as the rounding of each step decides which cells the line meets.
    void Clip(int width, int height) {
        if (left == 0) return;
        const double all = static_cast<double>(left), slopeX = static_cast<double>(wayX) / all, slopeY = static_cast<double>(wayY) / all;
        const auto [firstX, lastX] = FindSteps(x, slopeX, width);
        const auto [firstY, lastY] = FindSteps(y, slopeY, height);
        const double first = std::max(firstX, firstY), last = std::min({lastX, lastY, all});
        if (first > last) {
            left = 0;
            return;
        }
        const double skipped = std::max(std::floor(first) - 10'000, 0.0);
        left = static_cast<int64_t>(last - skipped);
        if (skipped == 0) return;
        // Sets the state that the skipped steps would have left: with a slope of 0.25 and 10
        // skipped, 2 go along X and 8 along Y, `sumX` is 1 and `sumY` 0.
        const double stepsX = std::ceil(skipped * std::abs(slopeX) - 0.5);
        sumX = static_cast<float>(0.5 + skipped * std::abs(slopeX) - stepsX), sumY = 1 - sumX;
        x = static_cast<int>(x + std::copysign(stepsX, slopeX)), y = static_cast<int>(y + std::copysign(skipped - stepsX, slopeY));
    }

private:
    // The constructor computes these from one another, so their order has to stay.
    int64_t wayX, wayY, left;
    float partX, partY, sumX = 0.5f, sumY = 0.5f;

    // Returns between which steps the line can be on the grid along one axis, with some to spare.
    static std::pair<double, double> FindSteps(double start, double slope, int size) {
        // A slope of 0 gives infinities: no limit for a start within the margin, no steps at all
        // for one beyond it. As starts are whole, the half keeps 0 / 0 out.
        const double one = (-2.5 - start) / slope, other = (size + 2.5 - start) / slope;
        return {std::min(one, other), std::max(one, other)};
    }
};

} // namespace

// Returns the last free cell before the first barred one or, without `lastValid`, the first free cell.
GridFindWay::GridPoint GridFindWay::GetRaycastPoint(int x, int y, int targetX, int targetY, int blockMask, bool lastValid) const {
    GridPoint found = {x, y};
    if (!lastValid && CheckValidWithMask(x, y, blockMask)) return found;
    Line line(x, y, targetX, targetY);
    if (!lastValid) line.Clip(width, height); // beside the grid nothing is free
    while (line.Step()) {
        const bool isFree = CheckValidWithMask(line.x, line.y, blockMask);
        if (isFree) found = {line.x, line.y};
        if (isFree != lastValid) break;
    }
    return found;
}

bool GridFindWay::IsWayLineByMask(int x, int y, int targetX, int targetY, int mask) const {
    // The starting cell is not tested, so a line to the cell itself counts as free.
    return GetRaycastPoint(x, y, targetX, targetY, mask, true) == GridPoint{targetX, targetY};
}

bool GridFindWay::IsWayLine(int x, int y, int targetX, int targetY, bool ignoreHighArea, bool ignoreBlock) const {
    return IsWayLineByMask(x, y, targetX, targetY, GetBlockMask(ignoreHighArea, ignoreBlock));
}

void GridFindWay::GetLineEndXY(int x, int y, int lineX, int lineY, int& targetX, int& targetY, bool ignoreHighArea,
                               bool ignoreBlock) const {
    const GridPoint point = GetRaycastPoint(x, y, lineX, lineY, GetBlockMask(ignoreHighArea, ignoreBlock), true);
    targetX = point.X, targetY = point.Y;
}

void GridFindWay::GetLineEndXY2(int x, int y, int endX, int endY, int& targetX, int& targetY, bool ignoreHighArea, bool ignoreBlock) const {
    // Walks from the end towards the start and so finds the free cell closest to the end. With
    // none on the line, the end itself comes back.
    const GridPoint point = GetRaycastPoint(endX, endY, x, y, GetBlockMask(ignoreHighArea, ignoreBlock), false);
    targetX = point.X, targetY = point.Y;
}

void GridFindWay::GetTargetXY(int x, int y, int endX, int endY, int& targetX, int& targetY, int& targetRange) const {
    GetLineEndXY2(x, y, endX, endY, targetX, targetY);
    targetRange = Maths::Saturate<int>(std::abs(targetX - static_cast<double>(endX)) + std::abs(targetY - static_cast<double>(endY)));
}

// At -3, beside 10 cells, the nearest is 3 away and the farthest 12; at 4 they are 0 and 5.
static Rings::Reach FindReach(int64_t at, int size) { return {std::max({int64_t{0}, -at, at - size + 1}), std::max(at, size - 1 - at)}; }

// Searches in rings of equal distance, from the cell itself outward, as far as they lie on the grid.
template <class F> bool GridFindWay::FindInRings(int x, int y, int range, int& outX, int& outY, F isGood) const {
    const auto take = [&](int64_t atX, int64_t atY) {
        if (atX < 0 || atX >= width || atY < 0 || atY >= height || !isGood(static_cast<int>(atX), static_cast<int>(atY))) return false;
        outX = static_cast<int>(atX), outY = static_cast<int>(atY);
        return true;
    };
    const Rings rings = {FindReach(x, width), FindReach(y, height)};
    for (int64_t ring = rings.First(); ring <= std::min<int64_t>(range, rings.Last()); ++ring)
        for (int64_t i = rings.FewestAlongX(ring); i <= rings.MostAlongX(ring); ++i) {
            // `i` and `k` are the distances along the axes. Their signs give up to four cells, and
            // the tests for 0 keep one from being asked twice.
            const int64_t k = ring - i;
            if (take(x + i, y + k) || (i > 0 && take(x - i, y + k)) || (k > 0 && take(x - i, y - k)) ||
                (i > 0 && k > 0 && take(x + i, y - k)))
                return true;
        }
    outX = x, outY = y;
    return false;
}

bool GridFindWay::FindNearestUnblocked(int x, int y, int range, int& outX, int& outY) const {
    return FindInRings(x, y, range, outX, outY, [this](int atX, int atY) { return !IsBlock(atX, atY); });
}

// Whether a cell was found is not told: without one, the given cell comes back.
void GridFindWay::FindNearestValidPoint(int x, int y, int range, int& outX, int& outY) const {
    FindInRings(x, y, range, outX, outY, [this](int atX, int atY) { return CheckNoBlock(IndexOf(atX, atY), blockCellTypes); });
}

bool GridFindWay::IsBlock(int x, int y, bool ignoreHighArea, bool ignoreBlock) const {
    // Outside counts as barred even with `ignoreBlock`, which frees every cell inside, high areas
    // too.
    if (!InBoundary(x, y)) return true;
    return !ignoreBlock && !CheckNoBlock(IndexOf(x, y), GetBlockMask(!ignoreHighArea, false));
}

GroundType GridFindWay::GetCellType(int x, int y) const {
    if (!InBoundary(x, y)) return GroundType::Walkable;
    const int cell = IndexOf(x, y);
    return dynamicBlocks[cell] ? GroundType::Block : static_cast<GroundType>(static_cast<uint8_t>(blocks[cell]));
}

bool GridFindWay::IsGrassArea(int x, int y) const {
    const GroundType type = GetCellType(x, y);
    // Relies on the grass types following one another in the enum.
    return type >= GroundType::Grass1 && type <= GroundType::Grass5;
}

} // namespace Client
