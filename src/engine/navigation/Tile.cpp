/*
 * Turns the cells of a tile into strips and links them into a graph for path search. The cells are
 * traced into outlines, rows between the same two outlines become one strip, and neighbouring
 * strips get a way in each direction. Ways and openings refer to strips by index, so the order of
 * `strips` must not change afterwards. Passages to other tiles are not stored: `ForEachWay`
 * derives them from the neighbour's openings once `Join` has linked the two.
 */
#include "engine/navigation/Tile.h"

#include "engine/navigation/Outlines.h"

#include <algorithm>

namespace Engine::AI {

namespace {

// Rows of cells between the same two outlines.
struct Rows {
    size_t left, right;
    // `end` is the first row above the strip: rows 3 to 5 are stored as 3 and 6.
    int first, end;
};

// The ground between the outlines that cross each row.
std::vector<Rows> CutIntoRows(const std::vector<Outline>& outlines) {
    std::vector<Rows> all;
    std::vector<size_t> crossing, latest(outlines.size(), SIZE_MAX); // from left to right; the rows to the right of each
    for (int row = 0, next = 0; row < TileCells::side; ++row) {
        std::erase_if(crossing, [&](size_t line) { return outlines[line].to.z <= row; });
        for (; static_cast<size_t>(next) < outlines.size() && outlines[static_cast<size_t>(next)].from.z == row; ++next)
            crossing.push_back(static_cast<size_t>(next));
        // Lines that meet in a corner have the same x at the edge of a row, but half-way up their
        // order is clear.
        const float middle = static_cast<float>(row) + 0.5f;
        std::ranges::sort(crossing, {}, [&](size_t line) { return outlines[line].XAt(middle); });
        for (size_t i = 0; i + 1 < crossing.size(); ++i) {
            const size_t left = crossing[i], right = crossing[i + 1];
            if (!IsWalkable(outlines[left].right - 1)) continue;
            // A new strip starts when the outline to the right changes. A hole in rows 10 to 19
            // gives one strip below it, one on each side and one from row 20 on.
            if (latest[left] == SIZE_MAX || all[latest[left]].right != right || all[latest[left]].end != row) {
                latest[left] = all.size();
                all.push_back({left, right, row, row});
            }
            all[latest[left]].end = row + 1;
        }
    }
    return all;
}

} // namespace

Tile::Tile(const TilePlace& place, const TileCells& cells) : place(place) {
    const std::vector<Outline> outlines = TraceOutlines(cells);
    const std::vector<Rows> rows = CutIntoRows(outlines);
    const auto at = [&](size_t line, int row) {
        const auto z = static_cast<float>(row);
        return place.Corner() + Vector2{outlines[line].XAt(z), z} * TileCells::cellSize;
    };
    for (const Rows& strip : rows)
        strips.push_back(
            {{at(strip.left, strip.first), at(strip.right, strip.first), at(strip.right, strip.end), at(strip.left, strip.end)},
             static_cast<uint8_t>(outlines[strip.left].right - 1)});
    // `rows` is ordered by `first`, so the inner loop can stop at the first strip that begins
    // above the end of this one.
    for (size_t a = 0; a < rows.size(); ++a)
        for (size_t b = a + 1; b < rows.size() && rows[b].first <= rows[a].end; ++b) {
            // Strips side by side share the rows that both have: 0 to 10 and 4 to 20 give a
            // passage from 4 to 10.
            const int top = std::min(rows[a].end, rows[b].end);
            if (rows[b].first == rows[a].end) {
                const Vector2 left = strips[a].corners[3], right = strips[a].corners[2];
                const float low = std::max(left.x, strips[b].corners[0].x), high = std::min(right.x, strips[b].corners[1].x);
                if (low < high) AddWays(a, b, {low, left.y}, {high, left.y});
            } else if (rows[a].right == rows[b].left)
                AddWays(a, b, at(rows[a].right, top), at(rows[a].right, rows[b].first));
            else if (rows[a].left == rows[b].right)
                AddWays(b, a, at(rows[a].left, top), at(rows[a].left, rows[b].first));
        }
    std::ranges::sort(ways, {}, &Way::from);
    // A strip without ways gets the index at which the next one's begin, so its range is empty:
    // ways from 0, 0 and 2 give 0, 2 and 2.
    for (size_t strip = 0, way = 0; strip < strips.size(); ++strip) {
        while (way < ways.size() && ways[way].from < strip) ++way;
        strips[strip].firstWay = static_cast<uint32_t>(way);
    }
    FindOpenings();
}

void Tile::AddWays(size_t a, size_t b, const Vector2& left, const Vector2& right) {
    ways.push_back({static_cast<uint32_t>(a), static_cast<uint32_t>(b), left, right});
    ways.push_back({static_cast<uint32_t>(b), static_cast<uint32_t>(a), right, left});
}

void Tile::FindOpenings() {
    const Vector2 low = place.Corner(), high = low + Vector2::one * TileCells::tileSize;
    const float borders[] = {low.y, high.x, high.y, low.x};
    for (size_t i = 0; i < strips.size(); ++i)
        for (const Side side : {Lower, Right, Upper, Left}) {
            const Vector2 &from = strips[i].corners[side], &to = strips[i].corners[(side + 1) % 4];
            float Vector2::*const along = AlongOf(side), Vector2::*const across = along == &Vector2::x ? &Vector2::y : &Vector2::x;
            // Both ends must lie exactly on the border. A side that only touches it with a corner,
            // or has shrunk to a point, is no opening.
            if (from.*across != borders[side] || to.*across != borders[side] || from.*along == to.*along) continue;
            strips[i].openSides |= static_cast<uint8_t>(1 << side);
            openings[side].push_back({std::min(from.*along, to.*along), std::max(from.*along, to.*along), static_cast<uint32_t>(i)});
        }
}

// Null clears only this tile's pointer; the tile that was there keeps its own.
void Tile::Join(Tile* other, Side side) {
    beside[side] = other;
    if (other) other->beside[Opposite(side)] = this;
}

Vector2 Strip::ClosestPoint(const Vector2& point) const {
    Vector2 closest = point;
    float shortest = std::numeric_limits<float>::infinity();
    for (size_t i = 0; i < 4; ++i) {
        const Vector2& corner = corners[i];
        const Vector2 edge = corners[(i + 1) % 4] - corner, way = point - corner;
        // An edge without length gives 0 and is skipped too, so the division below never sees one.
        if (Cross(edge, way) >= 0) continue; // on this side lies the strip
        const Vector2 nearest = corner + edge * Maths::Clamp01(Maths::Dot(way, edge) / edge.SqrMagnitude());
        const float distance = (nearest - point).SqrMagnitude();
        if (distance < shortest) shortest = distance, closest = nearest;
    }
    return closest;
}

float Strip::FindEnd(const Vector2& start, const Vector2& direction, Vector2& normal) const {
    float end = std::numeric_limits<float>::infinity();
    for (size_t i = 0; i < 4; ++i) {
        const Vector2 edge = corners[(i + 1) % 4] - corners[i];
        const float width = Cross(direction, edge);
        if (width <= 0) continue; // it enters there
        // In multiples of `direction`: from (1, 1) along (1, 0), an edge from (4, 0) to (4, 2)
        // gives 6 / 2 = 3, and the normal (-1, 0) points inwards.
        const float distance = Cross(corners[i] - start, edge) / width;
        if (distance < end) end = distance, normal = Vector2{-edge.y, edge.x}.Normalized();
    }
    return end;
}

} // namespace Engine::AI
