/*
 * Makes the list views, the scroller under its own names, the page scrollers, the picker, the book
 * and the accordion element callable from scripts. Each Bind overload fills the table of one type,
 * and the EXPOSE line after it names that same type. Member function pointers carry no default
 * arguments, so shorter script calls are added as extra lambdas here, or through WithDefaults for
 * the two long jump calls. Delegate types get names of their own, and several can also be
 * constructed through the class that uses them, so a script can build a callback and assign it to
 * a delegate member.
 */
#include "binding/Defaults.h"
#include "ui/lists/Accordion.h"
#include "ui/lists/ListDelegates.h"
#include "ui/lists/ListPages.h"
#include "ui/lists/LoopScrollView.h"
#include "ui/lists/UIBookList.h"

namespace Client {

// List views.

using Kestrom::ListView;
using Kestrom::PageView;

// Reload and JumpToIndex are registered once with their full parameter list and again in shorter
// forms. A script call JumpToIndex(5) matches the lambda that takes only an index, and C++ then
// fills in the remaining defaults of the method. When a parameter is added to either method, check
// that the lambdas still compile to the intended call.
static void Bind(ClassTable<ListView>& type) {
    type.Function("OnBeginDrag", &ListView::OnBeginDrag)
        .Function("OnEndDrag", &ListView::OnEndDrag)
        .Function("Reload", &ListView::Reload)
        .Function("Reload", [](ListView& list) { list.Reload(); })
        .Function("JumpToIndex", &ListView::JumpToIndex)
        .Function("JumpToIndex", [](ListView& list, int index, float offset) { list.JumpToIndex(index, offset); })
        .Function("JumpToIndex", [](ListView& list, int index) { list.JumpToIndex(index); })
        .Variable("GetCellSizeDel", &ListView::GetCellSizeDel)
        .ReadOnly("IsJumping", &ListView::IsJumping)
        .Constructs<ListView::GetCellSizeDelegate>("GetCellSizeDelegate");
}
EXPOSE(ClassTable, ListView)
EXPOSE_DELEGATE("Kestrom.ListView.GetCellDelegate", ListView::GetCellDelegate)
EXPOSE_DELEGATE("Kestrom.ListView.CellCountDelegate", ListView::CellCountDelegate)
EXPOSE_DELEGATE("Kestrom.ListView.GetCellSizeDelegate", ListView::GetCellSizeDelegate)
EXPOSE_DELEGATE("Kestrom.ListView.RecycleCellDelegate", ListView::RecycleCellDelegate)

static void Bind(ClassTable<PageView>& type) { type.ReadOnly("ActiveCellsMiddleIndex", &PageView::GetActiveCellsMiddleIndex); }
EXPOSE(ClassTable, PageView)

static void Bind(ClassTable<PageViewSimpleDelegate>& type) {
    // Both callbacks are plain read-write members: a script constructs a delegate of the matching
    // type with one of the two Constructs entries and assigns it here.
    type.Variable("NumberOfCellsDel", &PageViewSimpleDelegate::NumberOfCellsDel)
        .Variable("CellRefreshDel", &PageViewSimpleDelegate::CellRefreshDel)
        .Constructs<PageViewSimpleDelegate::CellRefreshDelegate>("CellRefreshDelegate")
        .Constructs<PageViewSimpleDelegate::NumberOfCellsDelegate>("NumberOfCellsDelegate");
}
EXPOSE(ClassTable, PageViewSimpleDelegate)
EXPOSE_DELEGATE("PageViewSimpleDelegate.NumberOfCellsDelegate", PageViewSimpleDelegate::NumberOfCellsDelegate)
EXPOSE_DELEGATE("PageViewSimpleDelegate.CellRefreshDelegate", PageViewSimpleDelegate::CellRefreshDelegate)
EXPOSE_DELEGATE("PageViewSimpleDelegate.CellRecycleDelegate", PageViewSimpleDelegate::CellRecycleDelegate)

// The scroller.

using TweenType = TarvelScroller::TweenType;

// Spells out the full signature as a free function, with the scroller first, so that WithDefaults
// can take its address as a template argument. The order of the parameters must stay that of
// JumpToDataIndex, because several neighbours are floats and a swap would still compile.
static void Jump(TarvelScroller& scroller, int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing, TweenType tweenType,
                 float tweenTime, const Sys::Action<>& jumpComplete, bool isLimitPos) {
    scroller.JumpToDataIndex(dataIndex, scrollerOffset, cellOffset, useSpacing, tweenType, tweenTime, jumpComplete, isLimitPos);
}
// Does the same for the forced jump, which has no isLimitPos; its list of defaults in Bind is
// therefore one entry shorter than that of Jump.
static void JumpForce(TarvelScroller& scroller, int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing, TweenType tweenType,
                      float tweenTime, const Sys::Action<>& jumpComplete) {
    scroller.JumpToDataIndexForce(dataIndex, scrollerOffset, cellOffset, useSpacing, tweenType, tweenTime, jumpComplete);
}

// Returns the padding paired with the scroller that owns it, not a bare RectOffset, so the
// script's value stays tied to its owner.
static Script::PartOf<RectOffset> PaddingOf(TarvelScroller& scroller) { return {scroller, scroller.padding}; }

// The name padding is registered in two halves: reading goes through PaddingOf, which adds the
// owner, while writing goes straight to the member. Keep both entries, since either one alone
// covers one direction only.
static void Bind(ClassTable<TarvelScroller>& type) {
    // RefreshAndReloadActiveCellViews is overloaded, so its address is ambiguous until the
    // signature is given as a template argument; one entry is needed for each overload. Fields
    // takes several member names in one string, separated by spaces. ScrollPosition, Loop and
    // Velocity run their getters and setters, whereas the delegate members are read and assigned
    // directly, so assigning one replaces the callbacks it held before.
    type.Function("ReloadData", &TarvelScroller::ReloadData)
        .Function("ReloadData", [](TarvelScroller& scroller) { scroller.ReloadData(); })
        .Function("RefreshActiveCellViews", &TarvelScroller::RefreshActiveCellViews)
        .Function<void(bool)>("RefreshAndReloadActiveCellViews", &TarvelScroller::RefreshAndReloadActiveCellViews)
        .Function<void(bool, float)>("RefreshAndReloadActiveCellViews", &TarvelScroller::RefreshAndReloadActiveCellViews)
        .Function("ClearAll", &TarvelScroller::ClearAll)
        .Function("Snap", &TarvelScroller::Snap)
        .Function("GetCellViewIndexAtPosition", &TarvelScroller::GetCellViewIndexAtPosition)
        .Fields("spacing snapTweenType pivot")
        .ReadOnly("padding", &PaddingOf)
        .WriteOnly("padding", &TarvelScroller::padding)
        .Variable("cellViewVisibilityChanged", &TarvelScroller::cellViewVisibilityChanged)
        .Variable("scrollerScrollingChanged", &TarvelScroller::scrollerScrollingChanged)
        .Variable("scrollerEndScrolled", &TarvelScroller::scrollerEndScrolled)
        .Variable("snapJumpToCenterScrolled", &TarvelScroller::snapJumpToCenterScrolled)
        .Variable("scrollerScrolling", &TarvelScroller::scrollerScrolling)
        .Variable("ScrollPosition", &TarvelScroller::GetScrollPosition, &TarvelScroller::SetScrollPosition)
        .Variable("Loop", &TarvelScroller::GetLoop, &TarvelScroller::SetLoop)
        .Variable("Velocity", &TarvelScroller::GetVelocity, &TarvelScroller::SetVelocity)
        .ReadOnly("ScrollRect", &TarvelScroller::GetScrollRect)
        .ReadOnly("ScrollRectSize", &TarvelScroller::GetScrollRectSize);
    // Has to be a compile-time constant, because it is passed as a template argument below.
    constexpr auto atOnce = TweenType::immediate;
    // The seven defaults line up with the last seven parameters of Jump, leaving only dataIndex
    // required. A script call JumpToDataIndex(5) thus stands for Jump(scroller, 5, 0, 0, true,
    // immediate, 0, nullptr, false): no offsets, spacing counted, no tween and no completion
    // callback. A parameter added to Jump needs its default added at the same place in this list.
    WithDefaults<&Jump, 0.0f, 0.0f, true, atOnce, 0.0f, nullptr, false>::Add(type, "JumpToDataIndex");
    // Six defaults here, ending with the null jumpComplete, since JumpForce stops there. Again
    // only dataIndex must be given.
    WithDefaults<&JumpForce, 0.0f, 0.0f, true, atOnce, 0.0f, nullptr>::Add(type, "JumpToDataIndexForce");
}
// The values of TweenType are listed by hand after this line, immediate and linear; a value added
// to the enum does not reach the list by itself.
EXPOSE(ClassTable, TarvelScroller)
EXPOSE_ENUM_VALUES("TarvelUI.TarvelScroller.TarvelScroller.TweenType", TweenType, immediate, linear)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.CellViewVisibilityChangedDelegate", TarvelScroller::CellViewVisibilityChangedDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.CellViewWillRecycleDelegate", TarvelScroller::CellViewWillRecycleDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerScrolledDelegate", TarvelScroller::ScrollerScrolledDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerSnappedDelegate", TarvelScroller::ScrollerSnappedDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerScrollingChangedDelegate", TarvelScroller::ScrollerScrollingChangedDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerTweeningChangedDelegate", TarvelScroller::ScrollerTweeningChangedDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerScrollingEndDelegate", TarvelScroller::ScrollerScrollingEndDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerSnapJumpToCenterDelegate", TarvelScroller::ScrollerSnapJumpToCenterDelegate)
EXPOSE_DELEGATE("TarvelUI.TarvelScroller.ScrollerScrollingDelegate", TarvelScroller::ScrollerScrollingDelegate)

static void Bind(ClassTable<TarvelScrollerCellView>& type) {
    // Both are registered for writing as well as reading, so a script can change the index and the
    // active flag of a cell directly.
    type.Variable("dataIndex", &TarvelScrollerCellView::dataIndex).Variable("active", &TarvelScrollerCellView::active);
}
EXPOSE(ClassTable, TarvelScrollerCellView)

static void Bind(ClassTable<ListViewCell>&) {}
// The table above is empty: the type is registered with no members of its own, next to the
// delegate type nested in it.
EXPOSE(ClassTable, ListViewCell)
EXPOSE_DELEGATE("ListViewCell.RefreshCell", ListViewCell::RefreshCell)

static void Bind(ClassTable<ListViewDelegate>& type) {
    // The empty Constructor entry lets a script create this delegate object itself, without
    // arguments.
    type.Function("GetNumberOfCells", &ListViewDelegate::GetNumberOfCells)
        .Function("GetCellViewSize", &ListViewDelegate::GetCellViewSize)
        .Constructor<>();
}
EXPOSE(ClassTable, ListViewDelegate)
EXPOSE_DELEGATE("ListViewDelegate.NumberOfCellsDelegate", ListViewDelegate::NumberOfCellsDelegate)
EXPOSE_DELEGATE("ListViewDelegate.CellViewSizeDelegate", ListViewDelegate::CellViewSizeDelegate)
EXPOSE_DELEGATE("ListViewDelegate.CellViewDelegate", ListViewDelegate::CellViewDelegate)

static void Bind(ClassTable<ListViewSimpleDelegate>& type) {
    // CellPrefab goes through its getter and setter, so an assignment from a script runs
    // SetCellPrefab. The three members ending in Del are assigned directly, and each has a
    // matching Constructs entry that builds a delegate of the right type for it.
    type.Function("GetNumberOfCells", &ListViewSimpleDelegate::GetNumberOfCells)
        .Function("GetCellViewSize", &ListViewSimpleDelegate::GetCellViewSize)
        .Function("CreateCell", &ListViewSimpleDelegate::CreateCell)
        .Variable("CellPrefab", &ListViewSimpleDelegate::GetCellPrefab, &ListViewSimpleDelegate::SetCellPrefab)
        .Variable("NumberOfCellsDel", &ListViewSimpleDelegate::NumberOfCellsDel)
        .Variable("CellSizeDel", &ListViewSimpleDelegate::CellSizeDel)
        .Variable("CellRefreshDel", &ListViewSimpleDelegate::CellRefreshDel)
        .Constructs<ListViewSimpleDelegate::CellRefreshDelegate>("CellRefreshDelegate")
        .Constructs<ListViewSimpleDelegate::CellSizeDelegate>("CellSizeDelegate")
        .Constructs<ListViewSimpleDelegate::NumberOfCellsDelegate>("NumberOfCellsDelegate");
}
EXPOSE(ClassTable, ListViewSimpleDelegate)
EXPOSE_DELEGATE("ListViewSimpleDelegate.NumberOfCellsDelegate", ListViewSimpleDelegate::NumberOfCellsDelegate)
EXPOSE_DELEGATE("ListViewSimpleDelegate.CellSizeDelegate", ListViewSimpleDelegate::CellSizeDelegate)
EXPOSE_DELEGATE("ListViewSimpleDelegate.CellRefreshDelegate", ListViewSimpleDelegate::CellRefreshDelegate)

// Pages.

template <class T> static void BindPages(ClassTable<T>& type) {
    // Each name is looked up on T, so a class bound through here must offer all seven members
    // under exactly these names or the instantiation does not compile. The strings are what
    // scripts call, so the spelling JumpToPageImmidate has to stay as long as scripts use it.
    // JumpToPageEvent is registered as an event, not as a variable.
    type.Function("JumpToPage", &T::JumpToPage)
        .Function("JumpToPageImmidate", &T::JumpToPageImmidate)
        .Function("GetNowPage", &T::GetNowPage)
        .Function("SetPageCount", &T::SetPageCount)
        .Function("OnBeginDrag", &T::OnBeginDrag)
        .Function("OnEndDrag", &T::OnEndDrag)
        .Event("JumpToPageEvent", &T::JumpToPageEvent);
}

// T is deduced from the table, so the overload only forwards.
static void Bind(ClassTable<ListViewPageScroll>& type) { BindPages(type); }
EXPOSE(ClassTable, ListViewPageScroll)

static void Bind(ClassTable<ListViewPageScroll2>& type) { BindPages(type); }
// Both page scrollers show scripts the same names; an entry added to BindPages appears on both and
// must exist in both classes.
EXPOSE(ClassTable, ListViewPageScroll2)

// A picker, a book, and sections.

static void Bind(ClassTable<LoopScrollView>& type) {
    // Move has a second form that takes only the step count and the duration and leaves the rest
    // to the method's defaults. The three variables are bound as members without setters, so
    // writing one only stores the value.
    type.Function("GetSingleChildNormalizePos", &LoopScrollView::GetSingleChildNormalizePos)
        .Function("AddFlushListener", &LoopScrollView::AddFlushListener)
        .Function("FlushAllChild", &LoopScrollView::FlushAllChild)
        .Function("Move", &LoopScrollView::Move)
        .Function("Move", [](LoopScrollView& strip, float stepCount, float duration) { strip.Move(stepCount, duration); })
        .Function("OnBeginDrag", &LoopScrollView::OnBeginDrag)
        .Function("OnEndDrag", &LoopScrollView::OnEndDrag)
        .Function("Snap", &LoopScrollView::Snap)
        .Variable("childCount", &LoopScrollView::childCount)
        .Variable("moveDistance", &LoopScrollView::moveDistance)
        .Variable("goLinkedList", &LoopScrollView::goLinkedList);
}
EXPOSE(ClassTable, LoopScrollView)

static void Bind(ClassTable<UIBookList>& type) {
    // A script builds a CellRefreshDelegate through the Constructs entry and stores it in
    // CellRefresh.
    type.Function("StartLeftAni", &UIBookList::StartLeftAni)
        .Function("StartRightAni", &UIBookList::StartRightAni)
        .Function("SetDataCount", &UIBookList::SetDataCount)
        .Fields("speed")
        .Variable("CellRefresh", &UIBookList::CellRefresh)
        .Constructs<UIBookList::CellRefreshDelegate>("CellRefreshDelegate");
}
EXPOSE(ClassTable, UIBookList)
EXPOSE_DELEGATE("UIBookList.CellRefreshDelegate", UIBookList::CellRefreshDelegate)

using Kestrom::AccordionElement;

static void Bind(ClassTable<AccordionElement>& type) { type.Function("Refresh", &AccordionElement::Refresh); }
EXPOSE(ClassTable, AccordionElement)

} // namespace Client
