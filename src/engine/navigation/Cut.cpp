/*
 * Reduces an obstacle to its convex outline seen from above, and clears the cells of a tile that
 * this outline touches. The constructor gathers box, height range and outline; `TakeFrom` then
 * works in the tile's own cell units, row by row. As the outline is convex, one stretch of columns
 * is enough for each row.
 */
#include "engine/navigation/Cut.h"

#include <algorithm>

namespace Engine::AI {

namespace {

// The cells between two places: at least one, and none that is only touched.
struct CellRange {
    int first, last;

    CellRange(float low, float high) {
        // Places this close to a cell's edge count as on it: from 2.998 to 5.003 gives cells 3 and
        // 4, not 2 to 5.
        constexpr float touch = 0.004f;
        const auto number = [](float cell) { return Maths::ToInt(std::clamp(cell, -1.0f, TileCells::side + 1.0f)); };
        first = number(std::floor(low + touch));
        last = std::min(std::max(first, number(std::ceil(high - touch)) - 1), TileCells::side - 1);
        // Must come after `last` is set: a range wholly below the tile then ends at -1 and is
        // empty, where otherwise it would take cell 0.
        first = std::max(first, 0);
    }
};

// The convex hull of the points.
std::vector<Vector2> OutlineOf(std::vector<Vector2> points) {
    std::ranges::sort(points, {}, [](const Vector2& point) { return std::pair(point.x, point.y); });
    std::vector<Vector2> outline;
    for (const bool back : {false, true}) {
        const size_t start = outline.size();
        if (back) std::ranges::reverse(points);
        for (const Vector2& point : points) {
            // Drops the last corner unless the way turns left there, which also removes repeated
            // points and those on a straight edge. `start` keeps the second half from removing
            // corners of the first.
            while (outline.size() >= start + 2 && Cross(outline.back() - outline[outline.size() - 2], point - outline.back()) <= 0)
                outline.pop_back();
            outline.push_back(point);
        }
        outline.pop_back(); // the other half starts with it
    }
    return outline;
}

} // namespace

// Needs at least one point. If one is not finite, the outline stays empty and the cut reaches no
// plane.
Cut::Cut(const std::vector<Vector3>& points) {
    std::vector<Vector2> seen;
    bottom = top = points[0].y;
    low = high = {points[0].x, points[0].z};
    for (const Vector3& point : points) {
        if (!std::isfinite(point.Sum())) return;
        seen.push_back({point.x, point.z});
        low = Maths::Min(low, seen.back()), high = Maths::Max(high, seen.back());
        bottom = std::min(bottom, point.y), top = std::max(top, point.y);
    }
    outline = OutlineOf(std::move(seen));
}

void Cut::TakeFrom(TileCells& cells, const TilePlace& place) const {
    const auto toCells = [&](const Vector2& point) { return (point - place.Corner()) / TileCells::cellSize; };
    const CellRange rows(toCells(low).y, toCells(high).y);
    for (int row = rows.first; row <= rows.last; ++row) {
        const auto lower = static_cast<float>(row);
        // If no edge meets the row, these infinities give a range from 65 to 63, which is empty.
        float from = std::numeric_limits<float>::infinity(), to = -from;
        for (size_t i = 0; i < outline.size(); ++i) {
            Vector2 a = toCells(outline[i]), b = toCells(outline[(i + 1) % outline.size()]);
            if (a.y > b.y) std::swap(a, b);
            if (b.y < lower || a.y > lower + 1) continue;
            const float height = b.y - a.y; // what of this edge lies in the row
            // For an edge from (0, 0) to (4, 4), row 1 covers the parts 1/4 to 1/2, so x from 1 to
            // 2. A level edge counts with both ends, which avoids a division by 0.
            const float start = height > 0 ? Maths::Clamp01((lower - a.y) / height) : 0;
            const float end = height > 0 ? Maths::Clamp01((lower + 1 - a.y) / height) : 1;
            for (const float x : {Maths::Lerp(a.x, b.x, start), Maths::Lerp(a.x, b.x, end)}) from = std::min(from, x), to = std::max(to, x);
        }
        const CellRange columns(from, to);
        for (int x = columns.first; x <= columns.last; ++x) cells.At(x, row) = 0;
    }
}

} // namespace Engine::AI
