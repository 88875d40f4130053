#pragma once

#include "engine/ui/controls/Toggle.h"
#include "ui/lists/ListView.h"
#include "ui/lists/TarvelScroller.h"

namespace Client {

// Turns the list beside it into pages of `pageCellNumber` cells, with a toggle for each page. A drag turns one page, if it is long or fast.
class ListPages : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(ListPages, ScriptBehaviour)

public:
    std::vector<Ref<UI::Toggle>> pageToggles;
    int pageCellNumber = 5;
    float touchDelta = 75;  // pixels
    float touchSpeed = 150; // pixels a second
    Sys::Action<> JumpToPageEvent;

    void JumpToPage(int page) { Jump(page, false); }
    void JumpToPageImmidate(int page) { Jump(page, true); }
    int GetNowPage() const { return std::max(currentPage, 0); }
    void SetPageCount(int count) { pageCount = std::max(count, 0); }
    void SetPageCellNumBer(int number) {
        if (number > 0) pageCellNumber = number;
    }

    void OnBeginDrag(EventSystems::PointerEventData& data) override;
    void OnEndDrag(EventSystems::PointerEventData& data) override;

protected:
    ListPages() = default;
    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override { fingers.clear(); } // a hidden list is not notified that they have left it
    virtual void Move(int cell, bool isImmediate) = 0;
    virtual bool MayTurn(float /*way*/) const { return true; }
    bool Turn(int page); // false if there is no such page
    int GetFirstCell() const { return currentPage * pageCellNumber; }
    void ShowToggle();

private:
    friend class PageToggle;
    Ref<UI::ScrollRect> scrollRect;
    int pageCount = -1;   // -1: one for each toggle
    int currentPage = -1; // -1: the first, as nobody has asked for one
    bool isShowingPage = false;
    struct Dragging {
        int finger;
        float pressed, start; // the place where it went down, and where it was known to drag
        double time;
    };
    std::vector<Dragging> fingers; // the page turns when the last one leaves
    int dragPage = 0;

    int GetPageCount() const { return pageCount >= 0 ? pageCount : static_cast<int>(pageToggles.size()); }
    void Jump(int page, bool isImmediate) {
        if (Turn(page)) Move(GetFirstCell(), isImmediate);
    }
    float Along(const Vector2& point) const;
    bool BeginsAbove() const; // else below, or on the left
    int FindPage() const;
};

class ListViewPageScroll : public ListPages {
    ENGINE_TYPE(ListViewPageScroll, ListPages)

public:
    float duration = 0.2f; // seconds of a turn

    void SetChangeAction(const Sys::Func<bool, float>& mayTurn) { changeCheck = mayTurn; } // gets the way of a drag, and may forbid it

private:
    Sys::Func<bool, float> changeCheck;
    bool isEarly = false; // it has turned before there were rows

    void OnFrame() override;
    void Move(int cell, bool isImmediate) override;
    void Arrive();
    bool MayTurn(float way) const override { return !changeCheck || changeCheck(way); }
};

class ListViewPageScroll2 : public ListPages {
    ENGINE_TYPE(ListViewPageScroll2, ListPages)

public:
    bool withoutToggle = false; // for turns that take time

    void JumpToPageImmidateWithoutToggle(int page);

private:
    void Move(int cell, bool isImmediate) override;
};

} // namespace Client
