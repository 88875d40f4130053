/*
 * Works out how many columns and rows a grid has, reports the size they need, and places the
 * children cell by cell. The order matters: the height depends on how many columns fit into the
 * width, so the width must be settled before the vertical input is calculated. A fixed count of
 * columns or rows replaces what would fit, and the other count follows from the number of
 * children.
 */
#include "engine/ui/layout/GridLayoutGroup.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(GridLayoutGroup) {
    type.Field("cellSize", &GridLayoutGroup::cellSize)
        .Field("spacing", &GridLayoutGroup::spacing)
        .Field("startCorner", &GridLayoutGroup::startCorner)
        .Field("startAxis", &GridLayoutGroup::startAxis)
        .Field("constraint", &GridLayoutGroup::constraint)
        .Field("constraintCount", &GridLayoutGroup::constraintCount)
        .AfterRestore<&GridLayoutGroup::Restore>();
}

// The length of some cells in a row, with gaps between them.
static float Length(int cells, float size, float gap) { return static_cast<float>(cells) * (size + gap) - gap; }
static int HowMany(float length, float size, float gap) {
    // A length of 320 with cells of 100 and gaps of 10 holds 330 / 110 = 3 cells; the small
    // addition keeps rounding errors from losing the last one. If cells take no room, any number
    // fits.
    return size + gap > 0 ? std::max(1, Maths::ToInt(std::floor((length + gap + 0.001f) / (size + gap)))) : INT32_MAX;
}
// Rounds up without adding to `count` first, which could overflow when `by` is INT32_MAX.
static int DivideUp(int count, int by) { return count / by + (count % by != 0); }

int GridLayoutGroup::GetColumnsThatFit() const {
    return HowMany(GetLength(Axis::Horizontal) - GetPadding(Axis::Horizontal), cellSize.x, spacing.x);
}
int GridLayoutGroup::GetRowsThatFit() const {
    return HowMany(GetLength(Axis::Vertical) - GetPadding(Axis::Vertical), cellSize.y, spacing.y);
}

void GridLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    const int count = static_cast<int>(children.size());
    // Without a constraint the grid prefers to be about square: 10 children ask for 4 columns, but
    // one is enough.
    int least = 1, preferred = Maths::ToInt(std::ceil(std::sqrt(static_cast<float>(count))));
    if (constraint == Constraint::FixedColumnCount) least = preferred = constraintCount;
    if (constraint == Constraint::FixedRowCount) least = preferred = DivideUp(count, constraintCount);
    const auto width = [this](int columns) { return GetPadding(Axis::Horizontal) + Length(columns, cellSize.x, spacing.x); };
    totals[0] = {width(least), width(preferred), -1};
}

void GridLayoutGroup::CalculateLayoutInputVertical() {
    const int count = static_cast<int>(children.size());
    int rows = DivideUp(count, GetColumnsThatFit());
    if (constraint == Constraint::FixedColumnCount) rows = DivideUp(count, constraintCount);
    if (constraint == Constraint::FixedRowCount) rows = constraintCount;
    const float height = GetPadding(Axis::Vertical) + Length(rows, cellSize.y, spacing.y);
    totals[1] = {height, height, -1};
}

// The height may still change, so the first pass sets only sizes.
void GridLayoutGroup::SetLayoutHorizontal() {
    for (RectTransform* child : children) {
        Place(*child, Axis::Horizontal, 0, &cellSize.x);
        Place(*child, Axis::Vertical, 0, &cellSize.y);
    }
}

void GridLayoutGroup::SetLayoutVertical() {
    const int count = static_cast<int>(children.size());
    if (!count) return;
    int columns = GetColumnsThatFit(), rows = GetRowsThatFit();
    if (constraint == Constraint::FixedColumnCount) columns = constraintCount, rows = DivideUp(count, columns);
    if (constraint == Constraint::FixedRowCount) rows = constraintCount, columns = DivideUp(count, rows);

    const bool fillsRows = startAxis == Axis::Horizontal;
    // No line is longer than the number of children, so 3 children where 5 columns fit are aligned
    // as a block of 3. This also brings an INT32_MAX from `HowMany` down to a usable number.
    const int line = std::clamp(fillsRows ? columns : rows, 1, count), lines = DivideUp(count, line);
    const int used[] = {fillsRows ? line : lines, fillsRows ? lines : line};
    const float startX = GetStart(Axis::Horizontal, Length(used[0], cellSize.x, spacing.x));
    const float startY = GetStart(Axis::Vertical, Length(used[1], cellSize.y, spacing.y));
    const int corner = static_cast<int>(startCorner);
    for (int i = 0; i < count; ++i) {
        // With lines of 3, child 4 gets column 1 of row 1 when rows are filled first.
        int x = fillsRows ? i % line : i / line, y = fillsRows ? i / line : i % line;
        // Mirrors within the used cells: of 3 columns, 0 becomes 2. Bit 1 of the corner means
        // right and bit 2 means lower, so LowerRight flips both.
        if (corner & 1) x = used[0] - 1 - x;
        if (corner & 2) y = used[1] - 1 - y;
        RectTransform& child = *children[static_cast<size_t>(i)];
        Place(child, Axis::Horizontal, startX + static_cast<float>(x) * (cellSize.x + spacing.x), &cellSize.x);
        Place(child, Axis::Vertical, startY + static_cast<float>(y) * (cellSize.y + spacing.y), &cellSize.y);
    }
}

} // namespace Engine::UI
