/*
 * Takes part in layout from both sides: a group reports its own sizes to whatever lays it out and
 * sets the places of its children. The input passes fill children and totals, the getters read
 * totals, and the arranging passes use both, so inputs must come before arrangement and the
 * horizontal input before the vertical one. Rows and columns share one implementation and differ
 * in the axis they hand to its constructor. Changed settings mark the layout instead of moving
 * anything at once.
 */
#pragma once

#include "engine/ui/TextAnchor.h"
#include "engine/ui/canvas/RectTransform.h"
#include "engine/ui/graphics/UIBehaviour.h"
#include "engine/ui/layout/ILayout.h"
#include "engine/ui/layout/LayoutUtility.h"

namespace Engine::UI {

// Places the active rectangles directly below it, in their order.
class LayoutGroup : public EventSystems::UIBehaviour, public ILayoutElement, public ILayoutController {
    ENGINE_TYPE(LayoutGroup, EventSystems::UIBehaviour)

public:
    const RectOffset& GetPadding() const { return padding; }
    void SetPadding(const RectOffset& value) { Set(padding, value); }
    TextAnchor GetChildAlignment() const { return childAlignment; }
    void SetChildAlignment(TextAnchor value) { Set(childAlignment, value); }

    void CalculateLayoutInputHorizontal() override; // ends with the totals of the width
    float GetMinWidth() override { return totals[0].min; }
    float GetPreferredWidth() override { return totals[0].preferred; }
    float GetFlexibleWidth() override { return totals[0].flexible; }
    float GetMinHeight() override { return totals[1].min; }
    float GetPreferredHeight() override { return totals[1].preferred; }
    float GetFlexibleHeight() override { return totals[1].flexible; }

protected:
    // Flexible is a weight for sharing out spare room, whereas the other two are lengths.
    struct Sizes {
        float min = 0, preferred = 0, flexible = 0;
    };
    // Not owning, and replaced as a whole by the next horizontal input pass.
    std::vector<RectTransform*> children; // of the last input pass
    // Axis gives the index, 0 for horizontal and 1 for vertical. The lengths include padding and
    // spacing, the flexible weight does not.
    Sizes totals[2];                      // by direction

    LayoutGroup() = default;
    // An equal value returns early, so setting the same padding or spacing again costs no layout.
    template <class T> void Set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        MarkLayout();
    }
    void MarkLayout();
    void OnEnable() override { MarkLayout(); }
    void OnDisable() override { MarkLayout(); }

    float GetLength(Axis axis) const; // of its own rectangle
    float GetPadding(Axis axis) const {
        return static_cast<float>(axis == Axis::Horizontal ? padding.GetHorizontal() : padding.GetVertical());
    }
    float GetStart(Axis axis, float needed) const; // where content of that length begins, from the left or the top
    float GetAlignment(Axis axis) const;
    // The start is measured from the left or top edge of the parent; without a length the child
    // keeps its current one.
    static void Place(RectTransform& child, Axis axis, float start, const float* length = nullptr);

private:
    RectOffset padding;
    TextAnchor childAlignment = TextAnchor::UpperLeft;
};

// Places its children in a row or in a column.
class HorizontalOrVerticalLayoutGroup : public LayoutGroup {
    ENGINE_TYPE(HorizontalOrVerticalLayoutGroup, LayoutGroup)

public:
    float GetSpacing() const { return spacing; }
    void SetSpacing(float value) { Set(spacing, value); }
    // Whether it gives the children their sizes.
    bool GetChildControlWidth() const { return childControlWidth; }
    void SetChildControlWidth(bool does) { Set(childControlWidth, does); }
    bool GetChildControlHeight() const { return childControlHeight; }
    void SetChildControlHeight(bool does) { Set(childControlHeight, does); }
    // Whether all children share the room that is left.
    bool GetChildForceExpandWidth() const { return childForceExpandWidth; }
    void SetChildForceExpandWidth(bool does) { Set(childForceExpandWidth, does); }
    bool GetChildForceExpandHeight() const { return childForceExpandHeight; }
    void SetChildForceExpandHeight(bool does) { Set(childForceExpandHeight, does); }

    void CalculateLayoutInputHorizontal() override;
    // Works on the children that the horizontal pass collected, so it must not run before it.
    void CalculateLayoutInputVertical() override { SumUp(Axis::Vertical); }
    void SetLayoutHorizontal() override { Arrange(Axis::Horizontal); }
    void SetLayoutVertical() override { Arrange(Axis::Vertical); }

protected:
    explicit HorizontalOrVerticalLayoutGroup(Axis along) : along(along) {}

private:
    // The axis of the line, fixed at construction. Arrange compares it with the axis in hand, so a
    // row shares out widths and treats heights one by one.
    const Axis along;
    float spacing = 0;
    // All on by default, so a new group resizes its children and stretches them over its room.
    bool childControlWidth = true, childControlHeight = true, childForceExpandWidth = true, childForceExpandHeight = true;

    bool Controls(Axis axis) const { return axis == Axis::Horizontal ? childControlWidth : childControlHeight; }
    Sizes SizesOf(const RectTransform& child, Axis axis) const;
    void SumUp(Axis axis);
    void Arrange(Axis axis) { axis == along ? ArrangeAlong(axis) : ArrangeAcross(axis); }
    void ArrangeAlong(Axis axis);
    void ArrangeAcross(Axis axis);
    void PlaceIn(RectTransform& child, Axis axis, float start, float room);
};

class HorizontalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
    ENGINE_TYPE(HorizontalLayoutGroup, HorizontalOrVerticalLayoutGroup)

public:
    HorizontalLayoutGroup() : HorizontalOrVerticalLayoutGroup(Axis::Horizontal) {}
};

class VerticalLayoutGroup : public HorizontalOrVerticalLayoutGroup {
    ENGINE_TYPE(VerticalLayoutGroup, HorizontalOrVerticalLayoutGroup)

public:
    VerticalLayoutGroup() : HorizontalOrVerticalLayoutGroup(Axis::Vertical) {}
};

} // namespace Engine::UI
