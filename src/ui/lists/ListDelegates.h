#pragma once

#include "ui/lists/ListView.h"
#include "ui/lists/TarvelScroller.h"

// How scripts feed lists: their functions say how many cells there are and fill them. An error in one of them is logged, and the list goes
// on.

namespace Client {

using TarvelUI::TarvelScroller::ITarvelScrollerDelegate;
using TarvelUI::TarvelScroller::TarvelScroller;
using TarvelUI::TarvelScroller::TarvelScrollerCellView;

class ListViewCell : public TarvelScrollerCellView {
    ENGINE_TYPE(ListViewCell, TarvelScrollerCellView)

public:
    ENGINE_DELEGATE_FAMILY(RefreshCell, void);

    RefreshCell refreshCell;

    void RefreshCellView() override { Raise(refreshCell); }
};

// Passes a scroller's questions on to the scripts.
class ListViewDelegate : public Sys::Object, public ITarvelScrollerDelegate {
    ENGINE_TYPE(ListViewDelegate, Sys::Object)

public:
    ENGINE_DELEGATE_FAMILY(NumberOfCellsDelegate, int);
    ENGINE_DELEGATE_FAMILY(CellViewSizeDelegate, float, int);
    ENGINE_DELEGATE_FAMILY(CellViewDelegate, TarvelScrollerCellView*, TarvelScroller*, int, int);

    NumberOfCellsDelegate numberOfCellsDel;
    CellViewSizeDelegate cellViewSizeDel;
    CellViewDelegate cellViewDel;

    int GetNumberOfCells(TarvelScroller&) override { return numberOfCellsDel(); }
    float GetCellViewSize(TarvelScroller&, int dataIndex) override { return cellViewSizeDel(dataIndex); }
    TarvelScrollerCellView* GetCellView(TarvelScroller& scroller, int dataIndex, int cellIndex) override {
        return cellViewDel(&scroller, dataIndex, cellIndex);
    }
};

// Feeds the scroller beside it with copies of one template.
class ListViewSimpleDelegate : public ScriptBehaviour, public ITarvelScrollerDelegate {
    ENGINE_TYPE(ListViewSimpleDelegate, ScriptBehaviour)

public:
    ENGINE_DELEGATE_FAMILY(NumberOfCellsDelegate, int);
    ENGINE_DELEGATE_FAMILY(CellSizeDelegate, float, int);
    ENGINE_DELEGATE_FAMILY(CellRefreshDelegate, void, ListViewCell*, int, int);

    NumberOfCellsDelegate NumberOfCellsDel;
    CellSizeDelegate CellSizeDel; // null: all are as large as the template
    CellRefreshDelegate CellRefreshDel;

    ListViewCell* GetCellPrefab() const { return cellPrefab.Get(); }
    void SetCellPrefab(ListViewCell* prefab);
    Ref<ListViewCell> CreateCell(); // of no list

    int GetNumberOfCells(TarvelScroller&) override;
    float GetCellViewSize(TarvelScroller& scroller, int dataIndex) override;
    TarvelScrollerCellView* GetCellView(TarvelScroller& scroller, int dataIndex, int cellIndex) override;

private:
    Ref<ListViewCell> cellPrefab;
    Ref<SceneObject> holder;    // keeps a template alive that scripts made
    bool isCountMissed = false; // which has been told

    void OnCreate() override;
};

// Feeds the list view beside it with pooled copies of one template. A fling may turn exactly one page.
class PageViewSimpleDelegate : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(PageViewSimpleDelegate, ScriptBehaviour)

public:
    ENGINE_DELEGATE_FAMILY(NumberOfCellsDelegate, int);
    ENGINE_DELEGATE_FAMILY(CellRefreshDelegate, void, int, SceneObject*);
    ENGINE_DELEGATE_FAMILY(CellRecycleDelegate, void, int, SceneObject*);

    Ref<SceneObject> cellPrefab;
    bool highSensitivity = false;
    NumberOfCellsDelegate NumberOfCellsDel;
    CellRefreshDelegate CellRefreshDel;
    CellRecycleDelegate CellRecycleDel;

    void OnEndDrag(EventSystems::PointerEventData&) override;

private:
    Ref<Kestrom::ListView> listView;
    bool isIncomplete = false; // which has been told

    void OnCreate() override;
    int CountCells();
    SceneObject* SpawnCell(int index);
    void FreeCell(int index, SceneObject* cell);
};

} // namespace Client
