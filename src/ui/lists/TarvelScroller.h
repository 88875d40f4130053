#pragma once

#include "engine/object/Actions.h"
#include "engine/scene/NeedComponent.h"
#include "engine/ui/TextAnchor.h"
#include "engine/ui/controls/ScrollRect.h"

namespace TarvelUI::TarvelScroller {

using namespace Engine;

class TarvelScroller;

// Sits on every template of a cell.
class TarvelScrollerCellView : public ScriptBehaviour {
    ENGINE_TYPE(TarvelScrollerCellView, ScriptBehaviour)

public:
    std::string cellIdentifier; // templates with the same one share their cells; empty: this one has its own
    WeakRef<TarvelScrollerCellView> madeFrom;
    int cellIndex = 0; // looping lists show their data several times over
    int dataIndex = 0;
    bool active = false; // in view

    virtual void RefreshCellView() {}
};

// Provides a scroller with its cells.
struct ITarvelScrollerDelegate {
    virtual int GetNumberOfCells(TarvelScroller& scroller) = 0;
    virtual float GetCellViewSize(TarvelScroller& scroller, int dataIndex) = 0; // along the list
    virtual TarvelScrollerCellView* GetCellView(TarvelScroller& scroller, int dataIndex, int cellIndex) = 0;

protected:
    ~ITarvelScrollerDelegate() = default;
};

// A list beside a scroll view, of cells of any sizes along one direction, with objects only for those in view. It may loop, snap to cells
// and jump to them. Positions count in units from its start.
class TarvelScroller : public ScriptBehaviour {
    ENGINE_TYPE(TarvelScroller, ScriptBehaviour)

public:
    enum class ScrollDirectionEnum { Vertical = 0, Horizontal = 1 };
    enum class CellViewPositionEnum { Before = 0, After = 1 };
    enum class ScrollbarVisibilityEnum { OnlyIfNeeded = 0, Always = 1, Never = 2 };
    // clang-format off
    enum class TweenType {
        immediate, linear, spring, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic, easeInOutCubic,
        easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine, easeInOutSine,
        easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, easeInBounce, easeOutBounce, easeInOutBounce,
        easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic
    };
    // clang-format on

    ENGINE_DELEGATE_FAMILY(CellViewVisibilityChangedDelegate, void, TarvelScrollerCellView*);
    ENGINE_DELEGATE_FAMILY(CellViewWillRecycleDelegate, void, TarvelScrollerCellView*);
    ENGINE_DELEGATE_FAMILY(ScrollerScrolledDelegate, void, TarvelScroller*, Vector2, float);
    ENGINE_DELEGATE_FAMILY(ScrollerSnappedDelegate, void, TarvelScroller*, int, int, TarvelScrollerCellView*);
    ENGINE_DELEGATE_FAMILY(ScrollerScrollingChangedDelegate, void, TarvelScroller*, bool);
    ENGINE_DELEGATE_FAMILY(ScrollerTweeningChangedDelegate, void, TarvelScroller*, bool);
    ENGINE_DELEGATE_FAMILY(ScrollerScrollingEndDelegate, void, TarvelScroller*, int, int);
    ENGINE_DELEGATE_FAMILY(ScrollerSnapJumpToCenterDelegate, void, TarvelScroller*, int);
    ENGINE_DELEGATE_FAMILY(ScrollerScrollingDelegate, void, TarvelScroller*, float);

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Vertical;
    float spacing = 0; // this and the next three count from the next time that the sizes of the cells are asked for
    RectOffset padding;
    float pivot = 0;                               // where a list that is shorter than the view rests: 0 at the start, 1 at the end
    TextAnchor textAnchor = TextAnchor::UpperLeft; // of cells that are wider than the view

    bool snapping = false;
    float snapVelocityThreshold = 0; // snaps once it has slowed down to this speed
    float snapWatchOffset = 0;       // the part of the view at which it looks for the cell to snap to
    float snapJumpToOffset = 0;      // the part of the view where that cell comes to rest
    float snapCellCenterOffset = 0;  // the part of the cell that comes to rest there
    bool snapUseCellSpacing = false; // whether the gaps belong to the cell
    bool snapJumpToCenter = false;   // snaps to the cell before the one that is nearest to the scroller's pivot instead
    TweenType snapTweenType = TweenType::immediate;
    float snapTweenTime = 0;

    CellViewVisibilityChangedDelegate cellViewVisibilityChanged;
    CellViewWillRecycleDelegate cellViewWillRecycle;
    ScrollerScrolledDelegate scrollerScrolled;
    ScrollerSnappedDelegate scrollerSnapped;
    ScrollerScrollingChangedDelegate scrollerScrollingChanged;
    ScrollerTweeningChangedDelegate scrollerTweeningChanged;
    ScrollerScrollingEndDelegate scrollerEndScrolled; // other cells are in view
    ScrollerSnapJumpToCenterDelegate snapJumpToCenterScrolled;
    ScrollerScrollingDelegate scrollerScrolling;

    // The list loads in the next frame, from its start if nobody asks for another place.
    template <class T> void SetDelegate(T* value) {
        source = value;
        delegate = value;
        if (!std::exchange(isReloadDue, true)) dueFactor = 0.0f;
    }
    bool IsEmpty() const { return extents.empty(); }
    int GetNumberOfCells() { return source ? std::max(delegate->GetNumberOfCells(*this), 0) : 0; }

    void ReloadData(float scrollPositionFactor = 0);                                     // 0: to the start, 1: to the end
    void RefreshAndReloadActiveCellViews(bool recycleCells);                             // stays where it is
    void RefreshAndReloadActiveCellViews(bool recycleCells, float scrollPositionFactor); // -1: stays, too
    void RefreshActiveCellViews();
    void RefreshActiveCellViewAtIndex(int dataIndex);
    void ClearAll(); // destroys the cells in view

    UI::ScrollRect* GetScrollRect() const { return GetComponent<UI::ScrollRect>(); } // also before it is shown
    float GetScrollRectSize() const { return Along(static_cast<const RectTransform&>(*transform).GetRect().GetSize()); }
    float GetScrollSize() const; // how far it scrolls; below 0 for a list that is shorter than the view
    float GetScrollPosition() const { return scrollPosition; }
    void SetScrollPosition(float position); // what is hidden, and all jumps, wait for a reload that is due
    float GetNormalizedScrollPosition() const { return scrollPosition / GetScrollSize(); }
    Vector2 GetVelocity() const { return NeedComponent<UI::ScrollRect>(*this).velocity; }
    void SetVelocity(const Vector2& velocity) { NeedComponent<UI::ScrollRect>(*this).velocity = velocity; }
    float GetLinearVelocity() const { return Along(GetVelocity()); }
    void SetLinearVelocity(float velocity) { SetVelocity(IsVertical() ? Vector2{0, velocity} : Vector2{velocity, 0}); }
    bool GetLoop() const { return loop; }
    void SetLoop(bool does);
    void ToggleLoop() { SetLoop(!loop); }
    ScrollbarVisibilityEnum GetScrollbarVisibility() const { return scrollbarVisibility; }
    void SetScrollbarVisibility(ScrollbarVisibilityEnum value);

    int GetStartCellViewIndex() const { return first; }
    int GetEndCellViewIndex() const { return std::max(last, 0); }
    int GetStartDataIndex() const { return count > 0 ? first % count : 0; }
    int GetEndDataIndex() const { return count > 0 ? GetEndCellViewIndex() % count : 0; }
    float GetScrollPositionForCellViewIndex(int cellViewIndex, CellViewPositionEnum insertPosition) const;
    float GetScrollPositionForDataIndex(int dataIndex, CellViewPositionEnum insertPosition) const;
    int GetCellViewIndexAtPosition(float position) const;

    // For delegates: a spare cell, or a new one from that template.
    TarvelScrollerCellView* GetCellView(TarvelScrollerCellView& prefab);

    // Moves so that the given part of the cell lies at the given part of the view. A jump that is under way ends where it is, and still
    // calls back. On a hidden list a jump takes no time.
    void JumpToDataIndex(int dataIndex, float scrollerOffset = 0, float cellOffset = 0, bool useSpacing = true,
                         TweenType tweenType = TweenType::immediate, float tweenTime = 0, const Sys::Action<>& jumpComplete = {},
                         bool isLimitPos = false); // stays where it is if all cells are in view
    void JumpToDataIndexForce(int dataIndex, float scrollerOffset = 0, float cellOffset = 0, bool useSpacing = true,
                              TweenType tweenType = TweenType::immediate, float tweenTime = 0, const Sys::Action<>& jumpComplete = {});
    void JumpToCellIndex(int cellIndex, TweenType tweenType, float tweenTime);
    void Snap();
    void SnapTest(int dataIndex); // to that one
    bool IsScrolling() const { return isScrolling; }
    bool IsTweening() const { return isTweening; }

    static float Ease(TweenType type, float start, float end, float part);

private:
    struct Extent {
        float start, end; // without the padding
    };
    using Cells = std::vector<Ref<TarvelScrollerCellView>>;

    bool loop = false;
    ScrollbarVisibilityEnum scrollbarVisibility = ScrollbarVisibilityEnum::OnlyIfNeeded;
    Ref<UI::ScrollRect> scrollRect;
    Ref<RectTransform> container; // of the cells
    Ref<Sys::Object> source;      // the delegate as object
    ITarvelScrollerDelegate* delegate = nullptr;

    int count = 0;                       // of data
    std::vector<Extent> extents;         // of all cells: a looping list has three copies of a block that fills the view
    float loopStart = 0, loopLength = 0; // of the copy in the middle
    float room = 0;                      // in the view, when the cells were measured
    Cells live;                          // in their order
    Cells leaving;                       // out of view since this update, and still shown
    Cells spare;                         // hidden
    int first = 0, last = -1;            // cells in view
    float scrollPosition = 0;
    bool isRangeDue = false;
    bool isAsking = false; // the delegate
    bool isReloadDue = false;
    std::optional<float> dueFactor;              // of that reload; empty: stays where it is
    std::vector<std::function<void()>> dueMoves; // that were asked for meanwhile

    bool isScrolling = false, hasScrolled = false;
    bool isSnapDue = false, isSnapping = false;
    float stillTime = 0;
    bool inertia = false; // of the scroll view, while it snaps
    int snapCellIndex = 0, snapDataIndex = 0;
    bool isTweening = false; // stays true if the list was hidden meanwhile, until the callback for the end
    RoutineHandle tween;
    float tweenEnd = 0;
    Sys::Action<> tweenComplete;

    bool IsVertical() const { return scrollDirection == ScrollDirectionEnum::Vertical; }
    float Along(const Vector2& way) const { return IsVertical() ? way.y : way.x; }
    float GetPaddingBefore() const { return static_cast<float>(IsVertical() ? padding.top : padding.left); }

    float GetPivotPlace() const { // from the container's start
        const Vector2& part = container->GetPivot();
        return (IsVertical() ? 1 - part.y : part.x) * Along(container->GetRect().GetSize());
    }

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnScrolled(Vector2 value);

    void Reload(std::optional<float> factor);
    void ShowAt(float position, const Vector2& velocity = {});
    void ShowWhereItIs();
    void FollowRoom();
    void Measure();
    void Append(float length);
    void MakeCopies();
    void ShapeContainer();
    void ShowScrollbar();
    void MoveTo(float position);
    void GoTo(float position);
    void OnceLoaded(std::function<void()> move); // at once, if no reload is due
    void Wrap();
    void FollowPosition();
    void Show(int from, int to);
    void Add(int cellIndex, bool isFirst);
    void Place(const TarvelScrollerCellView& cell) const;
    void Recycle(const Ref<TarvelScrollerCellView>& cell);
    void HideLeaving();

    float FindJump(int dataIndex, float scrollerOffset, float cellOffset, bool useSpacing) const;
    void TweenPosition(TweenType type, float seconds, float end, const Sys::Action<>& complete);
    Routine Tween(TweenType type, float seconds, float start, float end);
    void EndTween();
    void MakeWay(); // for another movement
    void StopTween();
    bool BeginSnap();
    void SnapFrom(float way);
    void JumpToSnap(TweenType type, float seconds);
    void FinishSnap();
    void StopSnapping();
    void SnapWhenStill();
};

ENGINE_ENUM(TarvelScroller::ScrollDirectionEnum, Vertical, Horizontal)
ENGINE_ENUM(TarvelScroller::ScrollbarVisibilityEnum, OnlyIfNeeded, Always, Never)
ENGINE_ENUM(TarvelScroller::TweenType, immediate, linear, spring, easeInQuad, easeOutQuad, easeInOutQuad, easeInCubic, easeOutCubic,
            easeInOutCubic, easeInQuart, easeOutQuart, easeInOutQuart, easeInQuint, easeOutQuint, easeInOutQuint, easeInSine, easeOutSine,
            easeInOutSine, easeInExpo, easeOutExpo, easeInOutExpo, easeInCirc, easeOutCirc, easeInOutCirc, easeInBounce, easeOutBounce,
            easeInOutBounce, easeInBack, easeOutBack, easeInOutBack, easeInElastic, easeOutElastic, easeInOutElastic)

} // namespace TarvelUI::TarvelScroller
