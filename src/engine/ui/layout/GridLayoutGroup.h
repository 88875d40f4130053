/*
 * Holds the settings of a grid whose cells all have one size, which is given to the children
 * whatever size they ask for. Setters go through `Set`, and the four overrides are the steps of a
 * layout, widths before heights.
 */
#pragma once

#include "engine/ui/layout/LayoutGroup.h"

namespace Engine::UI {

// Places its children in cells of one size.
class GridLayoutGroup : public LayoutGroup {
    ENGINE_TYPE(GridLayoutGroup, LayoutGroup)

public:
    // The values are used as bits, 1 for right and 2 for lower, so they must not be renumbered.
    enum class Corner { UpperLeft = 0, UpperRight = 1, LowerLeft = 2, LowerRight = 3 };
    enum class Constraint { Flexible = 0, FixedColumnCount = 1, FixedRowCount = 2 };

    const Vector2& GetCellSize() const { return cellSize; }
    void SetCellSize(const Vector2& value) { Set(cellSize, value); }
    const Vector2& GetSpacing() const { return spacing; }
    void SetSpacing(const Vector2& value) { Set(spacing, value); }
    void SetConstraint(Constraint value) { Set(constraint, value); }

    void CalculateLayoutInputHorizontal() override;
    void CalculateLayoutInputVertical() override;
    void SetLayoutHorizontal() override;
    void SetLayoutVertical() override;

private:
    Vector2 cellSize = {100, 100}, spacing;
    Corner startCorner = Corner::UpperLeft;
    Axis startAxis = Axis::Horizontal; // which is filled first
    Constraint constraint = Constraint::Flexible;
    int constraintCount = 2;

    // The count is a divisor in the layout, so a restored 0 or negative number is raised to 1.
    void Restore() { constraintCount = std::max(1, constraintCount); }
    int GetColumnsThatFit() const;
    int GetRowsThatFit() const;
};

ENGINE_ENUM(Axis, Horizontal, Vertical)
ENGINE_ENUM(GridLayoutGroup::Corner, UpperLeft, UpperRight, LowerLeft, LowerRight)
ENGINE_ENUM(GridLayoutGroup::Constraint, Flexible, FixedColumnCount, FixedRowCount)

} // namespace Engine::UI
