/*
 * Turns pages of a list in answer to toggles, drags and scripts. Each request goes through Turn,
 * which checks and stores the page, and then to the list: a subclass moves either a TarvelScroller
 * or a ListView to the first cell of that page. The toggle is then switched to match, under a flag
 * that keeps it from asking for the page again. The two subclasses differ in when they report: one
 * when the scroller calls back, the other as soon as the move is requested.
 */
#include "ui/lists/ListPages.h"

#include "engine/platform/Time.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(ListPages) {
    type.Field("pageToggles", &ListPages::pageToggles)
        .Field("pageCellNumber", &ListPages::pageCellNumber)
        .Field("touchDelta", &ListPages::touchDelta)
        .Field("touchSpeed", &ListPages::touchSpeed);
}
ENGINE_DESCRIBE(ListViewPageScroll) { type.Field("duration", &ListViewPageScroll::duration); }
ENGINE_DESCRIBE(ListViewPageScroll2) { type.Field("withoutToggle", &ListViewPageScroll2::withoutToggle); }

// Listens to the toggle of one page.
class PageToggle final : public Sys::Object {
    ENGINE_TYPE(PageToggle, Sys::Object)

public:
    PageToggle(ListPages& pages, int page) : pages(&pages), page(page) {}

    // Toggles going off are ignored, and so is the change that ShowToggle makes itself, which
    // would otherwise start a second jump.
    void Hear(bool isOn) {
        if (isOn && pages && !pages->isShowingPage) pages->JumpToPage(page);
    }

private:
    const WeakRef<ListPages> pages;
    const int page;
};
ENGINE_DESCRIBE(PageToggle) {}

void ListPages::OnCreate() {
    scrollRect = GetComponent<UI::ScrollRect>();
    // Empty entries are skipped but still count, so a toggle's place in the list remains its page
    // number.
    for (int page = 0; page < std::ssize(pageToggles); ++page)
        if (const auto& toggle = pageToggles[static_cast<size_t>(page)])
            toggle->onValueChanged.AddListener(Bind<&PageToggle::Hear>(*New<PageToggle>(*this, page)));
}

// A toggle may have been chosen before the window was shown. Only now its group has switched off the others.
void ListPages::OnStart() {
    // A page asked for earlier wins over the toggles.
    if (currentPage >= 0) return;
    const auto isOn = [](const Ref<UI::Toggle>& toggle) { return toggle && toggle->IsOn(); };
    const auto chosen = std::ranges::find_if(pageToggles, isOn);
    // If the first toggle is on there is nothing to move: a currentPage of -1 already counts as
    // page 0.
    if (chosen != pageToggles.end() && chosen != pageToggles.begin()) JumpToPageImmidate(static_cast<int>(chosen - pageToggles.begin()));
}

bool ListPages::Turn(int page) {
    if (page < 0 || page >= GetPageCount()) return false;
    currentPage = page;
    return true;
}

void ListPages::ShowToggle() {
    // A currentPage of -1 becomes a huge number here and fails the size check below.
    const auto page = static_cast<size_t>(currentPage);
    if (page >= pageToggles.size() || !pageToggles[page]) return;
    isShowingPage = true;
    pageToggles[page]->SetIsOn(true);
    isShowingPage = false;
}

float ListPages::Along(const Vector2& point) const {
    const auto* list = GetComponent<Kestrom::ListView>();
    return list ? list->Along(point) : scrollRect->horizontal ? point.x : point.y;
}

bool ListPages::BeginsAbove() const {
    const auto* list = GetComponent<Kestrom::ListView>();
    return list ? list->BeginsAbove() : !scrollRect->horizontal;
}

int ListPages::FindPage() const {
    const Vector2 place = scrollRect->GetNormalizedPosition();
    // Vertical positions count from the bottom, so they are turned round for lists that begin
    // above. With 4 pages, a part of 0.5 gives page 2, and 1 gives 4, which is clamped to 3.
    const float part = BeginsAbove() ? 1 - place.y : Along(place);
    return std::clamp(Maths::ToInt(part * static_cast<float>(GetPageCount())), 0, std::max(GetPageCount() - 1, 0));
}

void ListPages::OnBeginDrag(EventSystems::PointerEventData& data) {
    std::erase_if(fingers, [&](const Dragging& one) { return one.finger == data.pointerId; }); // another list may have got its last end
    // Further fingers don't change the page from which the turn is counted.
    if (fingers.empty()) dragPage = FindPage();
    const float start = Along(data.position);
    fingers.push_back({data.pointerId, data.dragging ? Along(data.pressPosition) : start, start, Time::Real()}); // scripts know no press
}

void ListPages::OnEndDrag(EventSystems::PointerEventData& data) {
    const auto found = std::ranges::find(fingers, data.pointerId, &Dragging::finger);
    if (found == fingers.end()) return;
    const Dragging ended = *found;
    fingers.erase(found);
    // While other fingers remain, the page stays undecided; the last one to leave settles it by
    // its own way.
    if (!fingers.empty()) return;
    const float way = Along(data.position) - ended.pressed; // all of it may have come in one slow frame
    const float speedWay = Along(data.position) - ended.start, seconds = static_cast<float>(Time::Real() - ended.time);
    // Comparing with speed times seconds avoids dividing by a time of zero. At the default limits,
    // 40 pixels in 0.2 seconds turn the page: 40 is below 75 but above 150 * 0.2 = 30. MayTurn
    // comes last, so it is asked only about drags that are long or fast enough.
    const bool turns = (std::abs(way) > touchDelta || std::abs(speedWay) > touchSpeed * seconds) && MayTurn(way);
    const bool isBack = BeginsAbove() ? way < 0 : way > 0; // the page follows the finger
    // Without a turn the list still jumps, to settle back on the page where the drag began. The
    // clamp does the same at both ends.
    JumpToPage(turns ? std::clamp(dragPage + (isBack ? -1 : 1), 0, std::max(GetPageCount() - 1, 0)) : dragPage);
}

void ListViewPageScroll::Move(int cell, bool isImmediate) {
    using TarvelUI::TarvelScroller::TarvelScroller;
    using TweenType = TarvelScroller::TweenType;
    auto* scroller = GetComponent<TarvelScroller>();
    if (!scroller) return;
    const Sys::Action<> arrive = Bind<&ListViewPageScroll::Arrive>(*this);
    // Noted before the jump, so that OnFrame can repeat it once the scroller has rows.
    isEarly = scroller->IsEmpty();
    if (isImmediate)
        scroller->JumpToDataIndex(cell, 0, 0, false, TweenType::immediate, 0, arrive);
    else
        scroller->JumpToDataIndexForce(cell, 0, 0, false, TweenType::linear, duration, arrive);
}

// Rows may come from a server later. Its script knows by then that the page has turned.
void ListViewPageScroll::OnFrame() {
    auto* scroller = isEarly ? GetComponent<TarvelUI::TarvelScroller::TarvelScroller>() : nullptr;
    if (!scroller || scroller->IsEmpty()) return;
    isEarly = false;
    const bool isMoved = scroller->GetScrollPosition() != 0 || scroller->IsTweening(); // by scripts
    // Passes no callback, so this repeat doesn't raise JumpToPageEvent again.
    if (!isMoved) scroller->JumpToDataIndex(GetFirstCell(), 0, 0, false);
}

void ListViewPageScroll::Arrive() {
    ShowToggle();
    Raise(JumpToPageEvent);
}

void ListViewPageScroll2::Move(int cell, bool isImmediate) {
    auto* listView = GetComponent<Kestrom::ListView>();
    if (!listView) return;
    // The ListView merely stores this request and moves in its late frame, so the toggle and the
    // event below come before the movement. A speed of -1 means a single step.
    listView->JumpToIndex(cell, 0, isImmediate ? -1 : 1);
    if (isImmediate || !withoutToggle) ShowToggle();
    Raise(JumpToPageEvent);
}

void ListViewPageScroll2::JumpToPageImmidateWithoutToggle(int page) {
    auto* listView = GetComponent<Kestrom::ListView>();
    // Turn comes second, so currentPage stays as it was when there is no list.
    if (!listView || !Turn(page)) return;
    listView->JumpToIndex(GetFirstCell(), 0, -1);
    Raise(JumpToPageEvent);
}

} // namespace Client
