/*
 * Translates between indices of units and points in a laid-out text. Quads give the x of an index
 * and lines give its row, so a point first selects a row and then the nearest index in it.
 */
#include "engine/ui/text/TextPlaces.h"

#include <algorithm>

namespace Engine {

// An index behind the text gets the last quad. Vertex 0 of a quad is its top left.
float TextPlaces::GetX(int index) const { return layout.vertices[4 * static_cast<size_t>(std::min(index, GetLength()))].position.x; }

size_t TextPlaces::FindRow(int index) const {
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].startCharIdx <= index) ++row;
    return row;
}

TextRange TextPlaces::GetRow(size_t row) const {
    const bool isLast = row + 1 == layout.lines.size();
    // Rows that start at 0 and 6 make the first one 0 to 5, since index 6 already stands in the
    // next row.
    return {layout.lines[row].startCharIdx, isLast ? GetLength() : layout.lines[row + 1].startCharIdx - 1};
}

int TextPlaces::FindIndexInRow(size_t row, float x) const {
    const TextRange range = GetRow(row);
    int best = range.start;
    // Of two equally near ones the earlier wins.
    for (int index = best + 1; index <= range.end; ++index)
        if (std::abs(GetX(index) - x) < std::abs(GetX(best) - x)) best = index;
    return best;
}

int TextPlaces::FindIndex(const Vector2& point) const {
    if (layout.lines.empty()) return 0;
    size_t row = 0;
    while (row + 1 < layout.lines.size() && layout.lines[row + 1].topY >= point.y) ++row;
    return FindIndexInRow(row, point.x);
}

// Above the first row lies the start of the text, below the last its end.
int TextPlaces::FindIndexBeside(int index, int rows) const {
    if (layout.lines.empty()) return 0;
    const int row = static_cast<int>(FindRow(index)) + rows;
    if (row < 0) return 0;
    if (row >= static_cast<int>(layout.lines.size())) return GetLength();
    return FindIndexInRow(static_cast<size_t>(row), GetX(index));
}

} // namespace Engine
