/*
 * Breaks the children into rows and places them. `MakeRows` does this for measuring as well as for
 * placing: without an axis it only works out the sizes, with one it also calls `PlaceRow` for each
 * row. The rows are made anew in each pass, so nothing but the totals and row widths is carried
 * over. The vertical measuring has to come before the placing, which reads the preferred height
 * from `totals[1]`.
 */
#include "ui/layout/FlowLayoutGroup.h"

#include "engine/ui/layout/SizeFitters.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(FlowLayoutGroup) {
    type.Field("spacing", &FlowLayoutGroup::spacing)
        .Field("rowAlignment", &FlowLayoutGroup::rowAlignment)
        .Field("workingRowWidth", &FlowLayoutGroup::workingRowWidth)
        .Field("minRowWidth", &FlowLayoutGroup::minRowWidth)
        .Field("rowPadding", &FlowLayoutGroup::rowPadding);
}
ENGINE_DESCRIBE(FlowLayoutGroup2) {}

bool FlowLayoutGroup::IsFitted() const {
    const auto* fitter = GetComponent<UI::ContentSizeFitter>();
    return fitter && fitter->GetHorizontalFit() != UI::ContentSizeFitter::FitMode::Unconstrained;
}

float FlowLayoutGroup::GetRoom() const {
    // A fitted group gets its width from its rows, so the rows can't be measured by that width.
    return IsFitted() ? workingRowWidth : std::max(GetLength(UI::Axis::Horizontal) - LayoutGroup::GetPadding(UI::Axis::Horizontal), 0.0f);
}

void FlowLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    float width = 0;
    // No narrower than the widest minimum among the children.
    for (const RectTransform* child : children) width = std::max(width, UI::LayoutUtility::GetMinSize(*child, UI::Axis::Horizontal));
    if (IsFitted()) {
        MakeRows();
        width = std::max(width, maxRowWidth);
    }
    width += LayoutGroup::GetPadding(UI::Axis::Horizontal);
    totals[0] = {IsFitted() ? std::max(width, minRowWidth) : width, -1, -1};
}

void FlowLayoutGroup::CalculateLayoutInputVertical() {
    const float height = MakeRows();
    totals[1] = {height, height, -1};
}

// If they are aligned at the bottom, rows are made from there upwards, beginning with the last child.
float FlowLayoutGroup::MakeRows(std::optional<UI::Axis> placed) {
    const RectOffset& padding = LayoutGroup::GetPadding();
    const float alignment = GetAlignment(UI::Axis::Vertical), room = GetRoom(), height = GetLength(UI::Axis::Vertical);
    const bool isFromBottom = alignment == 1;
    auto passed = static_cast<float>(isFromBottom ? padding.bottom : padding.top);
    const auto place = [&](const Row& row, float widest) {
        if (!placed) return;
        // When centred, the rows start lower by half of what is left: 20 for a height of 100 and
        // rows of 60. From the bottom, `passed` counts upwards instead.
        const float top = isFromBottom ? height - passed - row.height : passed + alignment * (height - totals[1].preferred);
        PlaceRow(row, row.width - spacing.x, top, widest, *placed);
    };

    static Row row; // which keeps its memory
    const auto begin = [&](size_t index) { row.pieces.clear(), row.width = row.height = 0, row.index = index, row.isEnded = false; };
    begin(0);
    maxRowWidth = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        RectTransform* child = children[isFromBottom ? children.size() - 1 - i : i];
        const float wanted = UI::LayoutUtility::GetPreferredSize(*child, UI::Axis::Horizontal);
        const bool endsRow = wanted == INFINITY;
        // Cut to the room, a piece fits into any empty row, so no row is closed before it has a
        // piece.
        const Piece piece{child, endsRow ? 0 : std::min(wanted, room), UI::LayoutUtility::GetPreferredSize(*child, UI::Axis::Vertical)};
        // With a room of 100, a spacing of 10 and pieces of 40, two take up 90. The third would
        // need 140 and begins a new row.
        if (row.isEnded || (!endsRow && row.width + piece.width > room)) {
            place(row, room);
            passed += row.height + spacing.y;
            begin(row.index + 1);
        }
        row.pieces.push_back(piece);
        row.height = std::max(row.height, piece.height);
        row.isEnded = endsRow;
        // Only the very last child adds no gap, so a row that was broken off still has one at its
        // end, which `place` takes off.
        if (!endsRow) row.width += piece.width + (i + 1 < children.size() ? spacing.x : 0);
        maxRowWidth = std::max(maxRowWidth, GetIndent(row) + row.width);
    }
    place(row, row.pieces.size() > 1 ? room - spacing.x : room);
    lastRowWidth = std::max(placed ? row.width - spacing.x : row.width, 0.0f);
    // Without children this is just the padding, as the row is empty.
    return passed + row.height + static_cast<float>(isFromBottom ? padding.top : padding.bottom);
}

void FlowLayoutGroup::PlaceRow(const Row& row, float length, float top, float widest, UI::Axis axis) {
    const float alignment = GetAlignment(UI::Axis::Vertical);
    // The middle is asked for first, so `rowAlignment` 1 centres the pieces even in a group that
    // is aligned at the bottom. At the bottom, a piece of 30 in a row of 50 moves down by 20.
    const float part = alignment == 0.5f || rowAlignment == 1 ? 0.5f : alignment == 1 || rowAlignment == 2 ? 1 : 0;
    float x = static_cast<float>(LayoutGroup::GetPadding().left) + GetIndent(row);
    // Moves the row by its share of the free width: 40 if it is centred with a length of 200 in an
    // inner width of 280.
    x += GetAlignment(UI::Axis::Horizontal) * (GetLength(UI::Axis::Horizontal) - LayoutGroup::GetPadding(UI::Axis::Horizontal) - length);
    for (size_t i = 0; i < row.pieces.size(); ++i) {
        // From the bottom, the pieces were gathered last child first. Reading them backwards
        // restores their order from left to right.
        const Piece& piece = row.pieces[alignment == 1 ? row.pieces.size() - 1 - i : i];
        const float width = std::min(piece.width, widest);
        if (axis == UI::Axis::Horizontal)
            Place(*piece.rectangle, axis, x, &width);
        else
            Place(*piece.rectangle, axis, top + part * (row.height - piece.height), &piece.height);
        x += width + spacing.x;
    }
}

} // namespace Kestrom
