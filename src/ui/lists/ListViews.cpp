/*
 * Works out how long the content is, which cells are in view and where each one lies, for a grid,
 * for a line of cells of any sizes and for pages around the middle. The three answers of a layout
 * rest on the same pitch or offsets, so they have to change together. The scroll position counts
 * from the left or from below, and only the grid turns it round. A range may begin below 0, for
 * nothing here cuts it.
 */
#include "engine/scene/Accepts.h"
#include "ui/lists/ListView.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(GridView) {
    type.Field("scrollDirection", &GridView::scrollDirection)
        .Field("fillDirection", &GridView::fillDirection)
        .Field("spacing", &GridView::spacing)
        .Field("cellSize", &GridView::cellSize)
        .Field("arrangeCount", &GridView::arrangeCount)
        .Field("snapping", &GridView::snapping)
        .Field("snapSpeed", &GridView::snapSpeed);
}
ENGINE_DESCRIBE(LinearView) {
    type.Field("scrollDirection", &LinearView::scrollDirection)
        .Field("spacing", &LinearView::spacing)
        .Field("snapping", &LinearView::snapping);
}
ENGINE_DESCRIBE(PageView) {
    type.Field("pageDirection", &PageView::pageDirection)
        .Field("pageSize", &PageView::pageSize)
        .Field("spacing", &PageView::spacing)
        .Field("pageScale", &PageView::pageScale)
        .Field("scaleRange", &PageView::scaleRange)
        .Field("snapping", &PageView::snapping)
        .Field("snapSpeed", &PageView::snapSpeed);
}

// Rounds down below zero as well, where a cast would go towards zero: -0.6 gives -1.
static int Floor(float value) { return Maths::ToInt(std::floor(value)); }

// GridView. Its columns begin above.

Vector2 GridView::CalculateContentSize(int cellCount) {
    const int across = GetArrangeCount(), along = (cellCount + across - 1) / across;
    return Maths::Scale(cellSize + spacing, Join(static_cast<float>(along), static_cast<float>(across))) - spacing;
}

ListView::Range GridView::CalculateCurrentActiveCellRange() {
    const Window window = GetWindow();
    const float pitch = Along(GetPitch()), gap = Along(spacing);
    const float from = IsVertical() ? window.length - window.room - window.scrolled : window.scrolled;
    return {GetArrangeCount() * Floor((from + gap) / pitch), GetArrangeCount() * (Floor((from + window.room - gap / 2) / pitch) + 1)};
}

void GridView::LayoutCell(RectTransform& cell, int index) {
    const int across = GetArrangeCount(), column = index % across;
    const bool isReverse = fillDirection == FillDirectionEnum::Reverse;
    const Vector2 place =
        Maths::Scale(GetPitch(), Join(static_cast<float>(index / across), static_cast<float>(isReverse ? across - 1 - column : column)));
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0, IsVertical() ? 1.0f : 0.0f});
    cell.SetSizeDelta(cellSize);
    // Places count from below but rows from above, so the content must have its size by now: 320
    // high, a row at 110 has its top at 210.
    cell.SetAnchoredPosition(IsVertical() ? Vector2{place.x, GetContent().GetSizeDelta().y - place.y} : place);
}

Vector2 GridView::GetCellPositionAtIndex(int index) const {
    const int across = GetArrangeCount();
    return Maths::Scale(GetPitch(), Join(static_cast<float>(index / across), static_cast<float>(index % across)));
}

void GridView::UpdateSnapping() {
    if (!snapping) return;
    // Moves on once half a cell has gone by: cells of 100 with gaps of 10 make the reach 60, so 49
    // goes back to 0 and 50 on to 110.
    const float pitch = Along(GetPitch()), reach = Along(cellSize) / 2 + Along(spacing);
    SnapTo(pitch, snapSpeed, [&](float scrolled) { return std::floor((scrolled + reach) / pitch) * pitch; });
}

// LinearView.

Vector2 LinearView::CalculateContentSize(int cellCount) {
    const auto needed = static_cast<size_t>(cellCount);
    if (sizes.size() < needed) {
        sizes.resize(needed);
        offsets.resize(needed);
    }
    float sum = 0, widest = 0;
    for (size_t i = 0; i < needed; ++i) {
        Vector2 size = GetCellSizeDel(static_cast<int>(i));
        // A refused size counts as zero, so that it cannot spoil the offsets of the cells behind
        // it.
        if (!Accepts(*transform, size.SqrMagnitude())) size = {};
        sizes[i] = Along(size);
        offsets[i] = sum;
        sum += sizes[i] + spacing;
        widest = std::max(widest, Across(size));
    }
    return Join(sum, widest);
}

ListView::Range LinearView::CalculateCurrentActiveCellRange() {
    const Window window = GetWindow();
    // The vectors only grow, so entries behind the count may be left from a longer list.
    const auto known = offsets.begin() + GetCellCount();
    const auto find = [&](float place) { return static_cast<int>(std::lower_bound(offsets.begin(), known, place) - offsets.begin()); };
    // The cell before the first offset found may still reach into the view, hence the step back.
    // With offsets 0, 110 and 220, scrolled to 150, that is cell 1; at 0 it gives -1.
    return {find(window.scrolled) - 1, find(window.scrolled + window.room)};
}

void LinearView::LayoutCell(RectTransform& cell, int index) {
    const auto i = static_cast<size_t>(index);
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0, 0});
    cell.SetAnchoredPosition(Join(offsets[i], 0));
    cell.SetSizeDelta(Join(sizes[i], Across(cell.GetSizeDelta())));
}

// PageView. The first page and the last one can stand in the middle, too.

Vector2 PageView::CalculateContentSize(int cellCount) {
    const auto pages = static_cast<float>(cellCount), gaps = static_cast<float>(std::max(cellCount - 1, 0));
    const float room = Along(GetView().GetRect().GetSize());
    // Leaves one pitch to scroll for each page after the first: 3 pages of 200 with gaps of 20 in
    // a view of 500 make 940, so 440 to scroll.
    return Join(Along(pageSize) * pages + spacing * gaps + room - Along(pageSize), Across(pageSize));
}

float PageView::GetSlot(const Window& window, float place) const {
    // Whole numbers fall in the middle of the gaps. Unscrolled in such a view, its middle at 250
    // gives 0.5, so page 0, and its left edge gives -0.64.
    return (window.scrolled + place - (window.room - Along(pageSize)) / 2 + spacing / 2) / GetPitch();
}

ListView::Range PageView::CalculateCurrentActiveCellRange() {
    const Window window = GetWindow();
    return {Floor(GetSlot(window, 0)), Floor(GetSlot(window, window.room - spacing)) + 1};
}

int PageView::GetActiveCellsMiddleIndex() {
    const Window window = GetWindow();
    return Floor(GetSlot(window, window.room / 2));
}

void PageView::LayoutCell(RectTransform& cell, int index) {
    cell.SetAnchorMin({0, 0});
    cell.SetAnchorMax({0, 0});
    cell.SetPivot({0.5f, 0.5f});
    cell.SetSizeDelta(pageSize);
    cell.SetAnchoredPosition(Join(GetWindow().room / 2 + GetPitch() * static_cast<float>(index), Across(pageSize) / 2));
}

void PageView::UpdateCell(RectTransform& cell, int index) {
    if (scaleRange <= 0) return;
    const float way = GetPitch() * static_cast<float>(index) - GetWindow().scrolled; // from the middle
    // With a range of 200, a page 200 away would get 0.5, so a `pageScale` of 0.7 wins.
    const float scale = std::max(pageScale, 1 / (std::abs(way) / scaleRange + 1));
    cell.SetLocalScale({scale, scale, scale});
}

void PageView::UpdateSnapping() {
    if (!snapping) return;
    SnapTo(GetPitch(), snapSpeed, [&](float scrolled) { return Maths::Round(scrolled / GetPitch()) * GetPitch(); });
}

} // namespace Kestrom
