/*
 * Shows a long list with objects only for the cells in the current range, placed in the content of
 * a ScrollRect. Reload, jumps and scrolling mostly set flags or targets; OnLateFrame then works
 * them off in a fixed order: content size, movement, cells. Subclasses supply the geometry, such
 * as the content size, the range and the place of each cell. Cells come from GetCellDel and go
 * back through RecycleCellDel, or to the shared pool without it.
 */
#include "ui/lists/ListView.h"

#include "assets/pools/SceneObjectPool.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/scene/NeedComponent.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(ListView) {
    type.Requires<UI::ScrollRect>();
    AfterCopy<ListView, [](ListView&, const ListView& source, const Copies& copies) {
        for (const CellData& data : source.cells) DestroyNow(copies.Of(data.cell)); // whoever fills the source doesn't know them
    }>();
}

// Nothing is rebuilt yet; the next late frame with a complete list does it. A second call before
// then replaces the first callback.
void ListView::Reload(const Sys::Action<>& callback) {
    reloaded = callback;
    isSizeDue = areCellsDue = true;
}

// Replaces a jump still under way. The speed is in parts of the whole scroll range per second, and
// zero or less lands in one step.
void ListView::JumpToIndex(int index, float offset, float speed) {
    jumpIndex = index;
    jumpOffset = offset;
    jumpSpeed = speed;
}

UI::ScrollRect& ListView::GetScrollRect() {
    if (!scrollRect) scrollRect = &NeedComponent<UI::ScrollRect>(*this);
    return *scrollRect;
}

RectTransform& ListView::GetContent() {
    RectTransform* content = GetScrollRect().GetContent();
    return content ? *content : throw MissingObject("the ScrollRect has no content");
}

ListView::Window ListView::GetWindow() {
    Window window{Along(GetContent().GetRect().GetSize()), Along(GetView().GetRect().GetSize()), 0};
    // Filled in second, as GetRange needs the two sizes.
    window.scrolled = Along(GetScrollRect().GetNormalizedPosition()) * window.GetRange();
    return window;
}

std::vector<SceneObject*> ListView::GetActiveCells() const {
    // Add appends, so after scrolling back the cells are out of order. A copy is sorted and the
    // list itself stays as it is.
    auto sorted = cells;
    std::ranges::sort(sorted, {}, &CellData::index);
    std::vector<SceneObject*> objects;
    for (const CellData& data : sorted) objects.push_back(data.cell.Get());
    return objects;
}

void ListView::OnEnable() { GetScrollRect().onValueChanged.AddListener(Bind<&ListView::OnScrolled>(*this)); }

void ListView::OnDisable() {
    isDragged = false; // a hidden list is not notified that the finger has left it
    if (scrollRect) scrollRect->onValueChanged.RemoveListener(Bind<&ListView::OnScrolled>(*this));
}

// False without what a list must have. That may still come.
bool ListView::IsComplete() {
    const char* missing = !GetScrollRect().GetContent() ? "its ScrollRect has no `content`" : nullptr;
    if (HasCellsOfAnySize() && !GetCellSizeDel) missing = "it has no `GetCellSizeDel`";
    // Later checks overwrite earlier ones, so the message names the last thing found missing.
    if (!CellCountDel || !GetCellDel) missing = "it has no `PageViewSimpleDelegate`";
    // Silent until a size is due, and told once, since this runs every late frame.
    if (missing && isSizeDue && !std::exchange(isKnownIncomplete, true))
        Debug::LogError("[ListView]" + GetName() + " shows nothing, as " + missing, this);
    return !missing;
}

void ListView::OnLateFrame() {
    if (!IsComplete()) return;
    // Must come before the movement, which relies on the count and the content size. Cells come
    // last, so they follow the place reached in this same frame.
    RefreshSize();
    if (IsJumping())
        Jump();
    else if (!isDragged && !GetScrollRect().IsDragged())
        UpdateSnapping();
    RefreshCells();
}

// Cells.

void ListView::RefreshSize() {
    const bool hasOtherRoom = count > 0 && GetView().GetRect().GetSize() != room;
    if (!isSizeDue && !hasOtherRoom) return;
    // A view that merely changed its size keeps the known count; only Reload asks the scripts
    // again.
    if (isSizeDue) count = std::max(CellCountDel(), 0);
    SizeContent();
    isSizeDue = false;
    isRangeDue = true;
    for (const CellData& data : cells)
        if (data.cell) LayoutCell(static_cast<RectTransform&>(*data.cell->transform), data.index);
}

// The view stays as far from the first cell as it was.
void ListView::SizeContent() {
    RectTransform& content = GetContent();
    const auto startOf = [&](const Vector2& reach) { return Vector2{reach.x, BeginsAbove() ? -reach.y : reach.y}; };
    const bool isNew = room == Vector2();
    // Needs the old room and the old size, so it must be read before both are replaced below. The
    // first time there is no earlier place to keep, and the list starts at its beginning.
    const Vector2 scrolled = isNew ? Vector2() : content.GetAnchoredPosition() - startOf((content.GetSizeDelta() - room) / 2);
    content.SetAnchorMin({0.5f, 0.5f});
    content.SetAnchorMax({0.5f, 0.5f});
    content.SetPivot({0.5f, 0.5f});
    room = GetView().GetRect().GetSize();
    // Never smaller than the view, so reach can't be negative and the limits below stay in order.
    const Vector2 size = Maths::Max(CalculateContentSize(count), room), reach = (size - room) / 2;
    content.SetSizeDelta(size);
    // The position is the distance between the centres of content and view. Take a list that
    // begins above, 1000 high in a view of 400: reach is 300 and the start -300. Scrolled by 100
    // it stands at -200. If it grows to 1600, reach is 600 and the new position -600 + 100 = -500,
    // still 100 from the first cell.
    content.SetAnchoredPosition(Maths::Max(-reach, Maths::Min(startOf(reach) + scrolled, reach)));
}

void ListView::RefreshCells() {
    if (areCellsDue) {
        areCellsDue = isRangeDue = false; // whoever fills the cells may ask for others, which come in the next frame
        // Taken out before it runs, so a callback that calls Reload can leave a new one.
        const auto callback = std::exchange(reloaded, {});
        Rebuild();
        if (callback) callback();
    } else if (isRangeDue) {
        FollowRange();
        isRangeDue = false;
    }
}

ListView::Range ListView::FindRange() {
    const Range range = CalculateCurrentActiveCellRange();
    // The end is exclusive. With 10 cells, a calculated range of 8 to 12 becomes 8 to 10, and an
    // empty list gives 0 to 0.
    return {std::clamp(range.start, 0, count), std::clamp(range.end, 0, count)};
}

void ListView::Add(int index) {
    const Ref<SceneObject> cell = GetCellDel(index);
    cell->transform->SetParent(&GetContent(), false);
    LayoutCell(NeedComponent<RectTransform>(cell), index);
    cells.push_back({cell, index});
}

void ListView::Recycle(const CellData& data) {
    if (!data.cell) return;
    // An object destroyed elsewhere has been skipped above, so neither receiver gets a null cell.
    if (RecycleCellDel)
        RecycleCellDel(data.index, data.cell.Get());
    else
        SceneObjectPool::Instance().Free(data.cell.Get());
}

void ListView::Rebuild() {
    // The list is emptied before the first cell is returned, so a recycling function that asks for
    // the active cells finds none of the old ones.
    for (const CellData& data : std::exchange(cells, {})) Recycle(data);
    const Range range = FindRange();
    for (int index = range.start; index < range.end; ++index) Add(index);
    start = range.start, end = range.end;
    UpdateCells();
}

void ListView::FollowRange() {
    const Range range = FindRange();
    // Moving from 2–6 to 4–8 returns cells 2 and 3, leaves 4 and 5 untouched and adds 6 and 7.
    if (range.start != start || range.end != end) {
        for (size_t i = 0; i < cells.size();) {
            if (cells[i].index >= range.start && cells[i].index < range.end) {
                ++i;
                continue;
            }
            // A copy, because erasing moves the next cell into this slot. For the same reason i
            // doesn't advance here.
            const CellData data = cells[i];
            cells.erase(cells.begin() + static_cast<ptrdiff_t>(i));
            if (data.cell) {
                data.cell->transform->SetLocalPosition({});
                data.cell->transform->SetLocalRotation({});
                data.cell->transform->SetLocalScale(Vector3::one);
            }
            Recycle(data);
        }
        for (int index = range.start; index < range.end; ++index)
            if (std::ranges::find(cells, index, &CellData::index) == cells.end()) Add(index);
        start = range.start, end = range.end;
    }
    // Runs even when the range is the same, as the cells may have moved within the view.
    UpdateCells();
}

void ListView::UpdateCells() {
    for (const CellData& data : cells)
        if (data.cell) UpdateCell(static_cast<RectTransform&>(*data.cell->transform), data.index);
}

// Movement.

void ListView::Jump() {
    // The jump stays pending until a reload brings cells.
    if (count == 0) return;
    jumpIndex = std::min(jumpIndex, count - 1);
    UI::ScrollRect& view = GetScrollRect();
    const Vector2 range = GetContent().GetRect().GetSize() - GetView().GetRect().GetSize();
    const Vector2 place = GetCellPositionAtIndex(jumpIndex), now = view.GetNormalizedPosition();
    const float part = Maths::Clamp01((place.y + jumpOffset) / range.y);
    // An axis without room to scroll keeps its place, which also discards the part calculated with
    // a range of zero. With a range of 600 and a place of 150, part is 0.25, and a list that
    // begins above goes to 0.75.
    const Vector2 target = {range.x > 0 ? Maths::Clamp01((place.x + jumpOffset) / range.x) : now.x,
                            range.y > 0 ? (BeginsAbove() ? 1 - part : part) : now.y};
    const float step = Time::GetDeltaTime() * jumpSpeed;
    isRangeDue = true;
    // Only the horizontal way is spread over frames: at speed 1 and 0.02 seconds a frame, each
    // step is 0.02 of the range. When what is left is no more than a step, or there is no
    // horizontal way, it lands on the target.
    if (jumpSpeed > 0 && step < std::abs(target.x - now.x)) {
        view.SetNormalizedPosition({now.x + std::copysign(step, target.x - now.x), now.y});
    } else {
        view.SetNormalizedPosition(target);
        // Ends the jump, so that snapping may go on in later frames.
        jumpIndex = -1;
    }
}

// Ends a fling right where it fell to this speed, and returns that place. Empty while it is faster, or past an edge and coming back.
std::optional<float> ListView::StopFling(float limit) {
    UI::ScrollRect& view = GetScrollRect();
    float Vector2::*const axis = IsVertical() ? &Vector2::y : &Vector2::x;
    const Window window = GetWindow();
    constexpr float tolerance = 0.1f;
    if (std::abs(view.velocity.*axis) > limit || window.scrolled < -tolerance || window.scrolled > window.GetRange() + tolerance) return {};
    const float way = view.GetWaySince(limit, axis);
    view.velocity.*axis = 0;
    // Takes back what the content has moved since it was at the limit. The window was read before
    // this, so the way is added to its old value below.
    Move(-way);
    return window.scrolled + way;
}

void ListView::Move(float way) {
    // Leaves isRangeDue alone, so a list at rest doesn't update its cells each frame.
    if (way == 0) return;
    GetContent().SetAnchoredPosition(GetContent().GetAnchoredPosition() + Join(way, 0));
    isRangeDue = true;
}

void ListView::Approach(float rest, float snapSpeed) {
    constexpr float nearly = 0.03f; // seconds
    // Turns a scrolled distance into a position of the centred content: with a range of 600, a
    // rest of 150 gives 300 - 150 = 150.
    const float range = GetWindow().GetRange(), target = range / 2 - std::clamp(rest, 0.0f, range);
    const float left = target - Along(GetContent().GetAnchoredPosition());
    // Covers a share of what is left, so it slows down as it nears: a snapSpeed of 10 and 0.02
    // seconds make 20 percent a frame. The last 10 * 0.03 = 0.3 units are taken at once, or it
    // would creep on without arriving. The clamp keeps a slow frame from overshooting.
    Move(std::abs(left) > snapSpeed * nearly ? left * Maths::Clamp01(Time::GetDeltaTime() * snapSpeed) : left);
}

} // namespace Kestrom
