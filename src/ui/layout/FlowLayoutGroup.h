#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Kestrom {

// Places its children side by side in rows, in the sizes that they would like to have. A child with an infinite width ends its row. A
// `ContentSizeFitter` beside it gives it the size of the rows, which are then as long as `workingRowWidth` says.
class FlowLayoutGroup : public UI::LayoutGroup {
    ENGINE_TYPE(FlowLayoutGroup, UI::LayoutGroup)

public:
    Vector2 spacing;
    int rowAlignment = 0; // of a piece in its row: 0 top, 1 middle, 2 bottom
    float workingRowWidth = 0, minRowWidth = 0;
    std::vector<float> rowPadding; // on the left, by rows

    float GetWorkingRowWidth() const { return workingRowWidth > 0 ? workingRowWidth : GetRoom(); }
    float GetLastRowWidth() const { return lastRowWidth; } // as it was laid out last
    void SetLastRowWidth(float value) { lastRowWidth = value; }

    void CalculateLayoutInputHorizontal() override;
    void CalculateLayoutInputVertical() override;
    void SetLayoutHorizontal() override { MakeRows(UI::Axis::Horizontal); }
    void SetLayoutVertical() override { MakeRows(UI::Axis::Vertical); }

private:
    struct Piece {
        RectTransform* rectangle;
        float width, height;
    };
    struct Row {
        std::vector<Piece> pieces;
        float width = 0, height = 0; // with a gap behind each piece that is followed by another one
        size_t index = 0;
        bool isEnded = false;
    };

    float maxRowWidth = 0, lastRowWidth = 0;

    bool IsFitted() const;
    float GetRoom() const;
    float GetIndent(const Row& row) const { return row.index < rowPadding.size() ? rowPadding[row.index] : 0; }
    float MakeRows(std::optional<UI::Axis> placed = {}); // returns the height
    void PlaceRow(const Row& row, float length, float top, float widest, UI::Axis axis);
};

// Does the same beside a `RichTextGroup2`.
class FlowLayoutGroup2 : public FlowLayoutGroup {
    ENGINE_TYPE(FlowLayoutGroup2, FlowLayoutGroup)
};

} // namespace Kestrom
