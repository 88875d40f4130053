/*
 * Feeds two kinds of list with copies of a template, through functions that scripts assign. One
 * delegate answers the scroller's questions about count, size and cells; the other binds its
 * methods to a ListView, and takes cells from the shared pool and gives them back. A missing
 * function or template gives an empty list and at most one warning per delegate, so scripts may
 * assign them after creation.
 */
#include "ui/lists/ListDelegates.h"

#include "assets/pools/SceneObjectPool.h"
#include "engine/object/Limits.h"
#include "engine/platform/Debug.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/NeedComponent.h"

namespace Client {

using Kestrom::SceneObjectPool;

ENGINE_DESCRIBE(ListViewCell) {}
ENGINE_DESCRIBE(ListViewDelegate) {}
ENGINE_DESCRIBE(ListViewSimpleDelegate) { type.Field("cellPrefab", &ListViewSimpleDelegate::cellPrefab); }
ENGINE_DESCRIBE(PageViewSimpleDelegate) {
    type.Field("cellPrefab", &PageViewSimpleDelegate::cellPrefab).Field("highSensitivity", &PageViewSimpleDelegate::highSensitivity);
}

// Fills a cell again with what it was made for.
class CellRefresh final : public Sys::Object {
    ENGINE_TYPE(CellRefresh, Sys::Object)

public:
    CellRefresh(ListViewSimpleDelegate& list, ListViewCell& cell, int dataIndex, int cellIndex)
        : list(&list), cell(&cell), dataIndex(dataIndex), cellIndex(cellIndex) {}

    void Run() { Raise(list->CellRefreshDel, cell.Get(), dataIndex, cellIndex); }

private:
    // Weak, because the cell's refreshCell leads to this object; strong references back to the
    // cell would close a circle.
    const WeakRef<ListViewSimpleDelegate> list;
    const WeakRef<ListViewCell> cell;
    const int dataIndex, cellIndex;
};
ENGINE_DESCRIBE(CellRefresh) {}

static void WarnOfMissing(const Component& list, const char* what) {
    Debug::LogWarning("[" + std::string(list.GetType().name) + "]" + list.GetName() + " shows nothing, as it has no `" + what + "`", &list);
}

// Lists keep the size of each cell.
static int CheckCount(int count) { return static_cast<int>(InLimits(0, 1e7, std::max(count, 0), "NumberOfCellsDel")); }

void ListViewSimpleDelegate::OnCreate() { NeedComponent<TarvelScroller>(*this).SetDelegate(this); }

void ListViewSimpleDelegate::SetCellPrefab(ListViewCell* prefab) {
    cellPrefab = prefab;
    // The root is held, not just the cell, since the template may sit deep inside a larger object.
    holder = prefab ? prefab->transform->GetRoot()->sceneObject : nullptr;
}

Ref<ListViewCell> ListViewSimpleDelegate::CreateCell() { return Instantiate(cellPrefab); }

int ListViewSimpleDelegate::GetNumberOfCells(TarvelScroller&) {
    if (NumberOfCellsDel) return CheckCount(NumberOfCellsDel());
    const bool isFed{CellRefreshDel}; // else scripts are still to come
    // The flag is set on the first miss, so repeated questions from the scroller don't repeat the
    // warning.
    if (isFed && !std::exchange(isCountMissed, true)) WarnOfMissing(*this, "NumberOfCellsDel");
    return 0;
}

float ListViewSimpleDelegate::GetCellViewSize(TarvelScroller& scroller, int dataIndex) {
    constexpr float unknown = 10;
    try {
        if (CellSizeDel) return CellSizeDel(dataIndex);
    } catch (const std::exception& error) {
        // After a logged error the size falls back to the template's, as if CellSizeDel were null.
        LogListenerError(error, this);
    }
    const auto* rectangle = cellPrefab ? cellPrefab->GetComponent<RectTransform>() : nullptr;
    if (!rectangle) return unknown;
    const Rect rect = rectangle->GetRect();
    return scroller.scrollDirection == TarvelScroller::ScrollDirectionEnum::Horizontal ? rect.width : rect.height;
}

TarvelScrollerCellView* ListViewSimpleDelegate::GetCellView(TarvelScroller& scroller, int dataIndex, int cellIndex) {
    if (!cellPrefab) throw MissingObject(GetName() + " has no `CellPrefab`");
    const Ref<ListViewCell> cell = Cast<ListViewCell>(scroller.GetCellView(*cellPrefab));
    // Bound anew for each request, so that a later RefreshCellView fills the cell for this
    // dataIndex and not for an earlier one. The call below fills it for the first time.
    cell->refreshCell = Bind<&CellRefresh::Run>(*New<CellRefresh>(*this, *cell, dataIndex, cellIndex));
    cell->RefreshCellView();
    return cell.Get();
}

void PageViewSimpleDelegate::OnCreate() {
    listView = &NeedComponent<Kestrom::ListView>(*this);
    listView->CellCountDel = Bind<&PageViewSimpleDelegate::CountCells>(*this);
    listView->GetCellDel = Bind<&PageViewSimpleDelegate::SpawnCell>(*this);
    listView->RecycleCellDel = Bind<&PageViewSimpleDelegate::FreeCell>(*this);
}

int PageViewSimpleDelegate::CountCells() {
    // If both are missing, the warning names NumberOfCellsDel.
    const char* missing = !NumberOfCellsDel ? "NumberOfCellsDel" : !cellPrefab ? "cellPrefab" : nullptr;
    if (!missing) return CheckCount(NumberOfCellsDel());
    if (!std::exchange(isIncomplete, true)) WarnOfMissing(*this, missing);
    return 0;
}

SceneObject* PageViewSimpleDelegate::SpawnCell(int index) {
    const Ref<SceneObject> cell = SceneObjectPool::Instance().Spawn(cellPrefab.Get());
    cell->SetActive(true); // the template may lie in the window, switched off
    Raise(CellRefreshDel, index, cell.Get());
    return cell.Get();
}

void PageViewSimpleDelegate::FreeCell(int index, SceneObject* cell) {
    // The script hears of it first, while the cell is still its own; after Free the pool may hand
    // it out again.
    Raise(CellRecycleDel, index, cell);
    SceneObjectPool::Instance().Free(cell);
}

void PageViewSimpleDelegate::OnEndDrag(EventSystems::PointerEventData&) {
    constexpr float fling = 5; // units a second
    auto* pages = highSensitivity ? Cast<Kestrom::PageView>(listView.Get()) : nullptr;
    if (!pages || pages->IsJumping()) return;
    const float speed = pages->GetScrollRect().velocity.x;
    // Content moving right brings back the page before. With page 3 in the middle, a speed of 8
    // jumps to 2 and -8 to 4, while 4 is too slow and changes nothing here.
    if (std::abs(speed) > fling) pages->JumpToIndex(pages->GetActiveCellsMiddleIndex() + (speed > 0 ? -1 : 1), 0, 1);
}

} // namespace Client
