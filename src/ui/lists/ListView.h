#pragma once

#include "engine/object/Actions.h"
#include "engine/ui/controls/ScrollRect.h"

namespace Kestrom {

// A list beside a scroll view that has objects only for the cells in view. Its owner says how many cells there are, and makes and takes
// back their objects. Requests are carried out within the frame, once the layout has given the view its size.
class ListView : public ScriptBehaviour, public EventSystems::EventReceiver {
    ENGINE_TYPE(ListView, ScriptBehaviour)

public:
    enum class ScrollDirectionEnum { Horizontal = 0, Vertical = 1 };
    ENGINE_DELEGATE_FAMILY(GetCellDelegate, SceneObject*, int);
    ENGINE_DELEGATE_FAMILY(CellCountDelegate, int);
    ENGINE_DELEGATE_FAMILY(GetCellSizeDelegate, Vector2, int);
    ENGINE_DELEGATE_FAMILY(RecycleCellDelegate, void, int, SceneObject*);

    GetCellDelegate GetCellDel;
    CellCountDelegate CellCountDel;
    GetCellSizeDelegate GetCellSizeDel; // only `LinearView` asks
    RecycleCellDelegate RecycleCellDel; // null: back to the pool of scene objects

    void Reload(const Sys::Action<>& callback = {});                 // called when all cells are there
    void JumpToIndex(int index, float offset = 0, float speed = -1); // the speed in contents a second, and only for rows; else at once
    bool IsJumping() const { return jumpIndex >= 0; }

    UI::ScrollRect& GetScrollRect();
    int GetActiveCellsStartIndex() const { return start; }
    int GetActiveCellsEndIndex() const { return end; } // the first one behind
    int GetCellCount() const { return count; }
    std::vector<SceneObject*> GetActiveCells() const;  // in their order
    virtual bool BeginsAbove() const { return false; } // else below, or on the left
    float Along(const Vector2& way) const { return IsVertical() ? way.y : way.x; }

    void OnBeginDrag(EventSystems::PointerEventData&) override { isDragged = true; }
    void OnEndDrag(EventSystems::PointerEventData&) override { isDragged = false; }

protected:
    // The content along the list's direction, as the view sees it.
    struct Window {
        float length, room;
        float scrolled; // from the left or from below

        float GetRange() const { return std::max(length - room, 0.0f); }
    };
    struct Range {
        int start, end;
    };

    ListView() = default;
    virtual bool IsVertical() const = 0;
    virtual bool HasCellsOfAnySize() const { return false; }
    virtual Vector2 CalculateContentSize(int cellCount) = 0;
    virtual Range CalculateCurrentActiveCellRange() = 0;
    virtual void LayoutCell(RectTransform& cell, int index) = 0;
    virtual Vector2 GetCellPositionAtIndex(int index) const = 0;
    virtual void UpdateCell(RectTransform& /*cell*/, int /*index*/) {}
    virtual void UpdateSnapping() {}

    float Across(const Vector2& way) const { return IsVertical() ? way.x : way.y; }
    Vector2 Join(float along, float across) const { return IsVertical() ? Vector2{across, along} : Vector2{along, across}; }
    RectTransform& GetContent();
    RectTransform& GetView() { return GetScrollRect().GetView(); }
    Window GetWindow();

    // Once the list has slowed down, moves it to where `findRest` wants it to rest. `pitch` is the way from one cell to the next.
    void SnapTo(float pitch, float snapSpeed, const auto& findRest) {
        if (const auto scrolled = StopFling(pitch * snapSpeed / 2)) Approach(findRest(*scrolled), snapSpeed);
    }

private:
    struct CellData {
        Ref<SceneObject> cell;
        int index;
    };

    Ref<UI::ScrollRect> scrollRect;
    std::vector<CellData> cells;
    Vector2 room; // in the view, when the content got its size
    int count = 0, start = 0, end = 0;
    bool isSizeDue = false, areCellsDue = false, isRangeDue = false;
    bool isKnownIncomplete = false;
    Sys::Action<> reloaded;
    bool isDragged = false;
    int jumpIndex = -1;
    float jumpOffset = 0, jumpSpeed = -1;

    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;
    void OnScrolled(Vector2) { isRangeDue = true; }

    bool IsComplete();
    void RefreshSize();
    void SizeContent();
    void RefreshCells();
    void Rebuild();
    void FollowRange();
    void Add(int index);
    void Recycle(const CellData& data);
    Range FindRange();
    void UpdateCells();
    void Jump();
    std::optional<float> StopFling(float limit);
    void Approach(float rest, float snapSpeed);
    void Move(float way);
};

ENGINE_ENUM(ListView::ScrollDirectionEnum, Horizontal, Vertical)

// Cells of one size in rows or columns.
class GridView : public ListView {
    ENGINE_TYPE(GridView, ListView)

public:
    enum class FillDirectionEnum { Forward = 0, Reverse = 1 };

    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    FillDirectionEnum fillDirection = FillDirectionEnum::Forward;
    int arrangeCount = 1; // of cells across the direction
    bool snapping = false;
    float snapSpeed = 5;

    // These two count from the next `Reload`.
    void SetSpacing(const Vector2& value) { spacing = value; }
    void SetCellSize(const Vector2& value) { cellSize = value; }

    bool BeginsAbove() const override { return IsVertical(); }

private:
    Vector2 spacing, cellSize;

    int GetArrangeCount() const { return std::max(arrangeCount, 1); }
    Vector2 GetPitch() const { return Maths::Max(cellSize + spacing, Vector2::one); }
    bool IsVertical() const override { return scrollDirection == ScrollDirectionEnum::Vertical; }
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange() override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) const override;
    void UpdateSnapping() override;
};

ENGINE_ENUM(GridView::FillDirectionEnum, Forward, Reverse)

// One row or column of cells of any sizes. Columns begin below.
class LinearView : public ListView {
    ENGINE_TYPE(LinearView, ListView)

public:
    ScrollDirectionEnum scrollDirection = ScrollDirectionEnum::Horizontal;
    float spacing = 0;
    bool snapping = false; // authored, but it does not snap

private:
    std::vector<float> sizes, offsets; // along the list

    bool IsVertical() const override { return scrollDirection == ScrollDirectionEnum::Vertical; }
    bool HasCellsOfAnySize() const override { return true; }
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange() override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) const override { return Join(offsets[static_cast<size_t>(index)], 0); }
};

// Pages of one size, of which one stands in the middle and the others grow smaller beside it. Columns begin below.
class PageView : public ListView {
    ENGINE_TYPE(PageView, ListView)

public:
    using PageDirectionEnum = ScrollDirectionEnum;

    PageDirectionEnum pageDirection = PageDirectionEnum::Horizontal;
    Vector2 pageSize;
    float spacing = 0;
    float pageScale = 0.7f; // the smallest
    float scaleRange = 200; // from the middle, where half the size is left; 0: all pages have their own size
    bool snapping = false;
    float snapSpeed = 1;

    int GetActiveCellsMiddleIndex();

private:
    float GetPitch() const { return std::max(Along(pageSize) + spacing, 1.0f); }
    float GetSlot(const Window& window, float place) const; // which page lies at that place of the view, with half the gaps around it
    bool IsVertical() const override { return pageDirection == PageDirectionEnum::Vertical; }
    Vector2 CalculateContentSize(int cellCount) override;
    Range CalculateCurrentActiveCellRange() override;
    void LayoutCell(RectTransform& cell, int index) override;
    Vector2 GetCellPositionAtIndex(int index) const override { return Join(GetPitch() * static_cast<float>(index), 0); }
    void UpdateCell(RectTransform& cell, int index) override;
    void UpdateSnapping() override;
};

} // namespace Kestrom
