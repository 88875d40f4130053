/*
 * Keeps cell objects only for the part of a list that is in view. Reload asks the delegate for
 * every length, Measure turns these into extents, and Show compares the range in view with the
 * live cells, recycling some and adding others. Scroll events take the shorter way through
 * OnScrolled and FollowPosition, which calls Show only if the range has changed. Cells pass from
 * live to leaving to spare, and GetCellView takes them back from the last two. While isAsking is
 * set, the delegate or a handler is running, so reloads are put off and Show does nothing.
 */
#include "ui/lists/TarvelScroller.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Accepts.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/events/GraphicRaycaster.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "engine/ui/layout/LayoutUtility.h"
#include "ui/lists/SpareCells.h"

#include <algorithm>

namespace TarvelUI::TarvelScroller {

ENGINE_DESCRIBE(TarvelScrollerCellView) { type.Field("cellIdentifier", &TarvelScrollerCellView::cellIdentifier).Requires<RectTransform>(); }

ENGINE_DESCRIBE(TarvelScroller) {
    type.Field("scrollDirection", &TarvelScroller::scrollDirection)
        .Field("spacing", &TarvelScroller::spacing)
        .Field("padding", &TarvelScroller::padding)
        .Field("loop", &TarvelScroller::loop)
        .Field("scrollbarVisibility", &TarvelScroller::scrollbarVisibility)
        .Field("snapping", &TarvelScroller::snapping)
        .Field("snapVelocityThreshold", &TarvelScroller::snapVelocityThreshold)
        .Field("snapWatchOffset", &TarvelScroller::snapWatchOffset)
        .Field("snapJumpToOffset", &TarvelScroller::snapJumpToOffset)
        .Field("snapCellCenterOffset", &TarvelScroller::snapCellCenterOffset)
        .Field("snapUseCellSpacing", &TarvelScroller::snapUseCellSpacing)
        .Field("snapTweenType", &TarvelScroller::snapTweenType)
        .Field("snapTweenTime", &TarvelScroller::snapTweenTime)
        .Field("pivot", &TarvelScroller::pivot)
        .Field("textAnchor", &TarvelScroller::textAnchor)
        .Field("snapJumpToCenter", &TarvelScroller::snapJumpToCenter)
        .Requires<UI::ScrollRect>();
}

// The scroll view's own content is replaced by an empty container. Until this has run, container
// is null, which Reload and OnceLoaded take as the sign to wait.
void TarvelScroller::OnCreate() {
    scrollRect = &NeedComponent<UI::ScrollRect>(*this);
    if (const RectTransform* content = scrollRect->GetContent()) DestroyNow(content->sceneObject);
    container = SceneObject::Make("Container", transform)->AddComponent<RectTransform>();
    scrollRect->SetContent(container.Get());
    scrollRect->SetViewport(nullptr);
    scrollRect->horizontal = !IsVertical();
    scrollRect->vertical = IsVertical();
    ShapeContainer();
}

void TarvelScroller::OnEnable() { scrollRect->onValueChanged.AddListener(Bind<&TarvelScroller::OnScrolled>(*this)); }

void TarvelScroller::OnDisable() {
    if (scrollRect) scrollRect->onValueChanged.RemoveListener(Bind<&TarvelScroller::OnScrolled>(*this));
    // A tween cut short by hiding jumps to its end, but isTweening stays set: OnFrame finds it
    // without a running routine after the next enabling and calls EndTween then.
    if (!isTweening) return;
    tween.Stop();
    GoTo(tweenEnd);
    StopSnapping();
}

void TarvelScroller::OnFrame() {
    // A reload that was put off runs first, so that the rest of the frame works with the new
    // extents.
    if (isReloadDue) Reload(dueFactor);
    if (isTweening && !tween) EndTween();
    const bool moves = GetLinearVelocity() != 0;
    if (moves) Raise(scrollerScrolling, this, scrollPosition);
    if (moves == isScrolling) return;
    // Only the change from rest to movement asks for a snap; the return above keeps later frames
    // of the same movement from doing so again.
    if (moves && snapping) isSnapDue = true;
    isScrolling = moves;
    Raise(scrollerScrollingChanged, this, moves);
}

void TarvelScroller::OnLateFrame() {
    // The order matters: a new view size changes the extents, the range is worked out from these,
    // and snapping needs both.
    if (room != GetScrollRectSize()) FollowRoom();
    if (isRangeDue) FollowPosition();
    SnapWhenStill();
}

// Loading.

void TarvelScroller::ReloadData(float scrollPositionFactor) {
    MakeWay();
    // Moves that waited for an earlier reload are dropped, as this call names a place of its own.
    dueMoves.clear();
    Reload(scrollPositionFactor);
}

// A reload that is already due keeps its factor; otherwise the empty one means that the list stays
// where it is.
void TarvelScroller::RefreshAndReloadActiveCellViews(bool /*recycleCells*/) { Reload(isReloadDue ? dueFactor : std::optional<float>()); }

void TarvelScroller::RefreshAndReloadActiveCellViews(bool recycleCells, float scrollPositionFactor) {
    scrollPositionFactor == -1 ? RefreshAndReloadActiveCellViews(recycleCells) : ReloadData(scrollPositionFactor);
}

// With a factor the position is that part of the scroll size: a container of 1000 in a view of 200
// scrolls by 800, so 0.5 leads to 400. Without one the old position is kept, within the new
// limits.
void TarvelScroller::Reload(std::optional<float> factor) {
    isReloadDue = !container || isAsking; // not awake yet, or asked by the delegate meanwhile
    dueFactor = factor;
    if (isReloadDue) return;
    UI::LayoutRebuilder::Settle(static_cast<const RectTransform&>(*transform)); // the window may be new
    // The old cells stay switched on in leaving, so that GetCellView can hand them out again
    // without hiding them first. Show hides those that nobody took.
    std::ranges::move(live, std::back_inserter(leaving));
    live.clear();
    Measure();
    factor ? ShowAt(GetScrollSize() * *factor) : ShowWhereItIs();
    // The list of moves is emptied before the first one runs, as a move may queue another.
    for (const auto& move : std::exchange(dueMoves, {})) move();
}

void TarvelScroller::OnceLoaded(std::function<void()> move) {
    if (container && !isReloadDue) return move();
    dueMoves.push_back(std::move(move));
}

void TarvelScroller::ShowAt(float position, const Vector2& velocity) {
    MoveTo(position);
    Wrap();
    scrollRect->velocity = velocity;
    // Show is called without comparing the range, since after a reload the same indices may stand
    // for other data.
    Show(GetCellViewIndexAtPosition(scrollPosition), GetCellViewIndexAtPosition(scrollPosition + GetScrollRectSize()));
    ShowScrollbar();
}

// The scroll size is below 0 for a short list, and std::clamp needs an upper limit that is not
// below the lower one.
void TarvelScroller::ShowWhereItIs() { ShowAt(std::clamp(scrollPosition, 0.0f, std::max(GetScrollSize(), 0.0f)), scrollRect->velocity); }

// In a view of another size the cells stay as they are, and the first one where it is. Their lengths may depend on that size.
void TarvelScroller::FollowRoom() {
    // Copies may get other numbers. A list that woke in this frame still has to go where it was sent.
    if (loop || extents.empty()) return Reload(isReloadDue ? dueFactor : std::optional<float>());
    // The first cell in view is the fixed point: if its start goes from 300 to 360, a position of
    // 320 becomes 380 and the cell seems to stay in place.
    const auto first = static_cast<size_t>(GetCellViewIndexAtPosition(scrollPosition));
    const float before = extents[first].start;
    Measure();
    if (first < extents.size()) scrollPosition += extents[first].start - before;
    // Cells that still have an extent are only placed anew, without asking the delegate for them.
    // Show recycles the others.
    for (const Ref<TarvelScrollerCellView>& cell : live)
        if (cell && cell->cellIndex < std::ssize(extents)) Place(*cell);
    isSnapDue = true;
    ShowWhereItIs();
}

// Spacing lies between cells, not before the first: lengths of 100 and 50 with a spacing of 10
// give 0 to 100 and 110 to 160.
void TarvelScroller::Append(float length) {
    const float start = extents.empty() ? 0 : extents.back().end + spacing;
    extents.push_back({start, start + length});
}

namespace {

// Holds a reference to the flag that its creator has just set, and clears it on every way out of
// the scope.
struct Asking { // as long as it lives
    bool& flag;
    ~Asking() { flag = false; }
};

} // namespace

void TarvelScroller::Measure() {
    const Asking asking{isAsking = true};
    std::vector<float> lengths(static_cast<size_t>(GetNumberOfCells()));
    for (size_t i = 0; i < lengths.size(); ++i) {
        const float length = delegate->GetCellViewSize(*this, static_cast<int>(i));
        // A length that is turned down stays 0, and a negative one becomes 0, so no extent ends
        // before it starts.
        if (Accepts(*transform, length * length)) lengths[i] = std::max(0.0f, length);
    }
    // Only now, as the delegate may jump meanwhile.
    count = static_cast<int>(lengths.size());
    extents.clear();
    for (const float length : lengths) Append(length);
    // OnLateFrame compares this with the current size to notice that the view has changed.
    room = GetScrollRectSize();
    if (loop && count > 0) MakeCopies();
    ShapeContainer();
}

// Makes three equal blocks, so that a view in the middle one has cells on both sides. Four cells
// of 50 with a spacing of 10 are 230 long; in a view of 500 a block repeats them 1 + 3 times. That
// makes 16 cells a block and 48 in all, with a loopLength of 960 and, without padding, a loopStart
// of 965.
void TarvelScroller::MakeCopies() {
    const size_t own = extents.size();
    const float length = extents.back().end;
    // Below a length of 1 the data isn't repeated within a block, which avoids a division by zero
    // and huge numbers of copies.
    const size_t block = own * (length >= 1 && length < room ? 1 + static_cast<size_t>(std::ceil(room / length)) : 1);
    for (size_t i = own; i < 3 * block; ++i) {
        const Extent& copied = extents[i % own];
        Append(copied.end - copied.start);
    }
    loopStart = extents[block].start + GetPaddingBefore() + spacing / 2;
    loopLength = extents[2 * block].start - extents[block].start;
}

// A list that is shorter than the view lies at once where it would come to rest.
void TarvelScroller::ShapeContainer() {
    // The container hangs on the top or left edge of the view and is stretched across it, so its
    // size is set along the list only.
    const float content = extents.empty() ? 0 : extents.back().end, size = GetScrollRectSize();
    const float length = content + static_cast<float>(IsVertical() ? padding.GetVertical() : padding.GetHorizontal());
    container->SetAnchorMin({0, IsVertical() ? 1.0f : 0.0f});
    container->SetAnchorMax({IsVertical() ? 1.0f : 0.0f, 1});
    container->SetPivot(IsVertical() ? Vector2{0.5f, 1 - pivot} : Vector2{pivot, 0.5f});
    container->SetSizeDelta(IsVertical() ? Vector2{0, length} : Vector2{length, 0});
    // With a pivot of 0.5, a list of 100 in a view of 400 has its middle at 200 and so covers 150
    // to 250.
    if (length <= size) container->SetAnchoredPosition(IsVertical() ? Vector2{0, -pivot * size} : Vector2{pivot * size, 0});
}

void TarvelScroller::SetLoop(bool does) {
    if (std::exchange(loop, does) == does || !container) return;
    // loopStart has to be taken off before Reload, which may measure it anew, and is added only
    // after it. With a loopStart of 965, position 1100 becomes 135 when looping ends.
    const float position = scrollPosition - (does ? 0 : loopStart);
    Reload(0);
    GoTo(position + (does ? loopStart : 0));
}

void TarvelScroller::SetScrollbarVisibility(ScrollbarVisibilityEnum value) {
    scrollbarVisibility = value;
    if (container) ShowScrollbar();
}

void TarvelScroller::ShowScrollbar() {
    const UI::Scrollbar* bar = IsVertical() ? scrollRect->GetVerticalScrollbar() : scrollRect->GetHorizontalScrollbar();
    if (!bar || extents.empty()) return;
    // A looping list never counts as needing a bar, so it shows one only with Always.
    const bool isNeeded = !loop && extents.back().end >= GetScrollRectSize();
    bar->sceneObject->SetActive(isNeeded ? scrollbarVisibility != ScrollbarVisibilityEnum::Never
                                         : scrollbarVisibility == ScrollbarVisibilityEnum::Always);
}

// Positions.

float TarvelScroller::GetScrollSize() const { return container ? Along(container->GetRect().GetSize()) - GetScrollRectSize() : 0; }

// Extents leave out the padding, so it is added here, except before the first cell, where the
// position is 0. With a padding of 20, a spacing of 10 and cells of 100, cell 1 starts at 130 and
// ends at 230.
float TarvelScroller::GetScrollPositionForCellViewIndex(int cellViewIndex, CellViewPositionEnum insertPosition) const {
    const bool isBefore = insertPosition == CellViewPositionEnum::Before;
    if (extents.empty() || (cellViewIndex <= 0 && isBefore)) return 0;
    const auto index = static_cast<size_t>(std::max(cellViewIndex, 0));
    if (index >= extents.size()) return extents.size() > 1 ? extents[extents.size() - 2].end : 0;
    return (isBefore ? extents[index].start : extents[index].end) + GetPaddingBefore();
}

float TarvelScroller::GetScrollPositionForDataIndex(int dataIndex, CellViewPositionEnum insertPosition) const {
    // In a loop this names the second run of the data, so that there are cells before it too.
    return GetScrollPositionForCellViewIndex(dataIndex + (loop ? count : 0), insertPosition);
}

// Finds the first cell that ends at or after the position, so a gap belongs to the cell behind it:
// with cells at 0 to 100 and 110 to 210, 100 gives 0 and 105 gives 1. Places past the end give the
// last cell. An empty list gives 0 as well, so callers must check for that themselves.
int TarvelScroller::GetCellViewIndexAtPosition(float position) const {
    const auto found = std::ranges::lower_bound(extents, position - GetPaddingBefore(), {}, &Extent::end);
    return std::max(0, static_cast<int>(std::min<ptrdiff_t>(found - extents.begin(), std::ssize(extents) - 1)));
}

// While it is shown, a reload that is due goes on from here, unless that has a place of its own.
void TarvelScroller::SetScrollPosition(float position) {
    if (container && IsActiveAndEnabled()) return GoTo(position);
    OnceLoaded([=, this] { GoTo(position); });
}

// The limit is the start of the last cell, which can lie beyond GetScrollSize: ten cells of 100 in
// a view of 500 allow 900, not 500. An unchanged position returns without MoveTo and so leaves the
// velocity alone.
void TarvelScroller::GoTo(float position) {
    const float end = GetScrollPositionForCellViewIndex(static_cast<int>(extents.size()) - 1, CellViewPositionEnum::Before);
    position = std::clamp(position, 0.0f, end);
    if (position != scrollPosition) MoveTo(position);
}

// Moves in units, as a normalized position is too coarse for a long list: a line would be lost.
void TarvelScroller::MoveTo(float position) {
    // The cells don't follow at once; OnLateFrame sees to it, so several moves in one frame cost
    // one update.
    isRangeDue = true;
    if (!Accepts(*transform, position * position)) position = 0;
    scrollPosition = GetScrollSize() > 0 ? position : 0;
    // A list that doesn't scroll stays where ShapeContainer has put it.
    if (GetScrollSize() <= 0 || !scrollRect) return;
    // The anchored position is that of the pivot, while positions count from the container's
    // start. With a length of 1000 and a pivot of 0.5, position 300 gives -200. The sign turns for
    // horizontal lists, whose content moves left as the position grows.
    const float fromPivot = position - GetPivotPlace();
    container->SetAnchoredPosition(IsVertical() ? Vector2{0, fromPivot} : Vector2{-fromPivot, 0});
    SetLinearVelocity(0);
}

void TarvelScroller::OnScrolled(Vector2 value) {
    const Vector2& place = container->GetAnchoredPosition();
    // The reverse of the sum in MoveTo; both must change together.
    scrollPosition = GetScrollSize() > 0 ? GetPivotPlace() + (IsVertical() ? place.y : -place.x) : 0;
    isRangeDue = hasScrolled = true;
    Raise(scrollerScrolled, this, value, scrollPosition);
    const float speed = std::abs(GetLinearVelocity());
    // A speed of exactly 0 doesn't count here.
    if (snapping && !isSnapping && !scrollRect->IsDragged() && speed > 0 && speed <= snapVelocityThreshold)
        SnapFrom(scrollRect->GetWaySince(snapVelocityThreshold, IsVertical() ? &Vector2::y : &Vector2::x));
    FollowPosition();
}

// Moves from the copies at the ends to the same place in the middle one. A fling goes on.
void TarvelScroller::Wrap() {
    if (!loop || extents.empty()) return;
    // With a loopStart of 965, a loopLength of 960 and a view of 500, position 400 is below 465
    // and becomes 1360, while 2000 is above 1925 and becomes 1040. Both show the same cells as
    // before.
    const float way = scrollPosition < loopStart - room ? loopLength : scrollPosition > loopStart + loopLength ? -loopLength : 0;
    if (way == 0) return;
    // This has to be a copy, as MoveTo sets the velocity to 0.
    const Vector2 velocity = scrollRect->velocity;
    MoveTo(scrollPosition + way);
    scrollRect->velocity = velocity;
}

void TarvelScroller::FollowPosition() {
    Wrap();
    // Cleared only after Wrap, whose MoveTo sets it again.
    isRangeDue = false;
    const int from = GetCellViewIndexAtPosition(scrollPosition), to = GetCellViewIndexAtPosition(scrollPosition + GetScrollRectSize());
    if (from != first || to != last) Show(from, to);
}

// Cells.

void TarvelScroller::Show(int from, int to) {
    // A second call from within a callback would change live while it is being walked.
    if (isAsking) return;
    const Asking asking{isAsking = true};
    first = from;
    // Without data the range is empty: all live cells are recycled and none is added.
    last = count > 0 ? to : -1;
    for (size_t i = 0; i < live.size();) {
        // A reference of its own, as Recycle erases the entry. The index then stays, because the
        // next cell has moved into its place.
        const Ref<TarvelScrollerCellView> cell = live[i];
        cell && cell->cellIndex >= first && cell->cellIndex <= last ? static_cast<void>(++i) : Recycle(cell);
    }
    // What is left of live counts as one unbroken run, to be extended at both ends. If 4 to 8 were
    // live and 2 to 6 are wanted, 7 and 8 go, then 3 and 2 are put in front, in that order. With
    // nothing left, the second loop adds them all.
    const int before = live.empty() ? first : live.front()->cellIndex, behind = live.empty() ? first : live.back()->cellIndex + 1;
    for (int i = before - 1; i >= first; --i) Add(i, true);
    for (int i = behind; i <= last; ++i) Add(i, false);
    // Only after adding, so that new indices could take over cells that have just left.
    HideLeaving();
    Raise(scrollerEndScrolled, this, first, GetEndCellViewIndex());
}

void TarvelScroller::Add(int cellIndex, bool isFirst) {
    // The delegate is a plain pointer, so source, the same object as a reference, tells whether it
    // still exists.
    const Ref<TarvelScrollerCellView> cell = source ? delegate->GetCellView(*this, cellIndex % count, cellIndex) : nullptr;
    if (!cell) return;
    cell->cellIndex = cellIndex;
    cell->dataIndex = cellIndex % count;
    cell->active = true;
    live.insert(isFirst ? live.begin() : live.end(), cell);
    // The order of the siblings follows that of live.
    isFirst ? cell->transform->SetAsFirstSibling() : cell->transform->SetAsLastSibling();
    Place(*cell);
    Raise(cellViewVisibilityChanged, cell.Get());
}

void TarvelScroller::Place(const TarvelScrollerCellView& cell) const {
    auto& rectangle = static_cast<RectTransform&>(*cell.transform);
    const Extent& extent = extents[static_cast<size_t>(cell.cellIndex)];
    using Edge = RectTransform::Edge;
    rectangle.SetLocalScale(Vector3::one);
    rectangle.SetInsetAndSizeFromParentEdge(IsVertical() ? Edge::Top : Edge::Left, GetPaddingBefore() + extent.start,
                                            extent.end - extent.start);
    // Across the list it fills the view, or stands out of it.
    float Vector2::*const across = IsVertical() ? &Vector2::x : &Vector2::y;
    const float wanted = UI::LayoutUtility::GetMinSize(rectangle, IsVertical() ? UI::Axis::Horizontal : UI::Axis::Vertical);
    const float low = static_cast<float>(IsVertical() ? padding.left : padding.bottom),
                high = static_cast<float>(IsVertical() ? padding.right : padding.top);
    // How much the cell's least size exceeds the room between the paddings. With 100 across,
    // paddings of 10 and a least size of 120 it is 40; an anchor part of 0.5 lets half stand out
    // on each side, so the offsets become -10 and 10 and the cell is 120 wide. A cell that fits
    // has 0 here and is stretched between the paddings.
    const float over = std::max(0.0f, wanted - (container->GetRect().GetSize().*across - low - high));
    const Vector2 parts = PartsOf(textAnchor);
    const float below = over * (IsVertical() ? parts.x : 1 - parts.y);
    Vector2 anchorMin = rectangle.GetAnchorMin(), anchorMax = rectangle.GetAnchorMax();
    anchorMin.*across = 0, anchorMax.*across = 1;
    rectangle.SetAnchorMin(anchorMin);
    rectangle.SetAnchorMax(anchorMax);
    Vector2 offsetMin = rectangle.GetOffsetMin(), offsetMax = rectangle.GetOffsetMax();
    offsetMin.*across = low - below, offsetMax.*across = over - below - high;
    rectangle.SetOffsetMin(offsetMin);
    rectangle.SetOffsetMax(offsetMax);
}

void TarvelScroller::Recycle(const Ref<TarvelScrollerCellView>& cell) {
    // Handlers are told while the cell still has its indices; these are reset before the second
    // event.
    if (cell) Raise(cellViewWillRecycle, cell.Get());
    // Compares addresses, so that the entry of a destroyed cell goes too.
    std::erase_if(live, [&](const auto& one) { return one.Address() == cell.Address(); });
    if (!cell) return;
    leaving.push_back(cell);
    cell->dataIndex = cell->cellIndex = 0;
    cell->active = false;
    Raise(cellViewVisibilityChanged, cell.Get());
}

void TarvelScroller::HideLeaving() {
    // Each cell is taken out before it is switched off, so the loop holds no place in a list that
    // may change meanwhile.
    while (!leaving.empty()) {
        const Ref<TarvelScrollerCellView> cell = std::move(leaving.back());
        leaving.pop_back();
        if (!cell) continue;
        // Reload moves cells here without Recycle, so they may still be marked as active.
        cell->active = false;
        cell->sceneObject->SetActive(false);
        spare.push_back(cell);
    }
    Client::DestroyOrphans(spare, &TarvelScrollerCellView::cellIdentifier);
}

TarvelScrollerCellView* TarvelScroller::GetCellView(TarvelScrollerCellView& prefab) {
    // Cells in leaving come first, as they are still shown and needn't be switched off and on.
    for (Cells* cells : {&leaving, &spare}) {
        const auto cell = Client::TakeSpare(*cells, prefab, &TarvelScrollerCellView::cellIdentifier);
        if (!cell) continue;
        cell->sceneObject->SetActive(true);
        return cell.Get();
    }
    const Ref<TarvelScrollerCellView> cell = Instantiate(Ref<TarvelScrollerCellView>(&prefab), container.Get());
    // TakeSpare needs this to find cells of a template without an identifier, and DestroyOrphans
    // to see that the template is gone.
    cell->madeFrom = &prefab;
    if (cell->GetComponent<Canvas>()) {
        Debug::LogWarning("cellPrefab has Canvas is not allow", cell.Get());
        cell->sceneObject->GetOrAddComponent<UI::GraphicRaycaster>();
    }
    cell->transform->SetLocalPosition({});
    cell->transform->SetLocalRotation({});
    cell->sceneObject->SetActive(true);
    return cell.Get();
}

void TarvelScroller::RefreshActiveCellViews() {
    // Walks a copy, as a cell's refresh may change live.
    for (const Ref<TarvelScrollerCellView>& cell : Cells(live))
        if (cell) cell->RefreshCellView();
}

void TarvelScroller::RefreshActiveCellViewAtIndex(int dataIndex) {
    const auto found = std::ranges::find_if(live, [&](const auto& cell) { return cell && cell->dataIndex == dataIndex; });
    if (found != live.end()) Ref<TarvelScrollerCellView>(*found)->RefreshCellView();
}

void TarvelScroller::ClearAll() {
    // Spare cells are kept for later use. Both lists are emptied before their cells are destroyed.
    for (Cells* cells : {&live, &leaving})
        for (const Ref<TarvelScrollerCellView>& cell : std::exchange(*cells, {}))
            if (cell) DestroyNow(cell->sceneObject);
}

} // namespace TarvelUI::TarvelScroller
