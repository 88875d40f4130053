/*
 * Measures the children of a group and places them in a line. The input passes collect the
 * children and sum up their sizes into totals, which a parent group can read. Arranging reads
 * those totals again, so an axis must be summed up before it is arranged. Along the line the
 * children share the length; across it each is sized on its own.
 */
#include "engine/ui/layout/LayoutGroup.h"

#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <algorithm>

namespace Engine::UI {

ENGINE_DESCRIBE(LayoutGroup) {
    type.Field("padding", &LayoutGroup::padding)
        .Field("childAlignment", &LayoutGroup::childAlignment)
        .Requires<RectTransform>()
        .OnePerObject();
}

ENGINE_DESCRIBE(HorizontalOrVerticalLayoutGroup) {
    using Group = HorizontalOrVerticalLayoutGroup;
    type.Field("spacing", &Group::spacing)
        .Field("childControlWidth", &Group::childControlWidth)
        .Field("childControlHeight", &Group::childControlHeight)
        .Field("childForceExpandWidth", &Group::childForceExpandWidth)
        .Field("childForceExpandHeight", &Group::childForceExpandHeight);
}

ENGINE_DESCRIBE(HorizontalLayoutGroup) {}
ENGINE_DESCRIBE(VerticalLayoutGroup) {}

void LayoutGroup::MarkLayout() {
    if (RectTransform* rectangle = GetRectTransform()) LayoutRebuilder::Mark(*rectangle);
}

void LayoutGroup::CalculateLayoutInputHorizontal() {
    // The list is rebuilt in the horizontal input pass only; the vertical one and both arranging
    // passes use the same pointers.
    children.clear();
    for (const Ref<SceneObject>& object : transform->Children()) {
        auto* child = Cast<RectTransform>(object->transform);
        if (!child || !object->IsActiveInHierarchy()) continue;
        const auto* element = object->GetComponent<LayoutElement>();
        if (!(element && element->IsActive() && element->GetIgnoreLayout())) children.push_back(child);
    }
}

float LayoutGroup::GetLength(Axis axis) const {
    const Rect rect = GetRectTransform()->GetRect();
    return axis == Axis::Horizontal ? rect.width : rect.height;
}

float LayoutGroup::GetAlignment(Axis axis) const {
    const Vector2 parts = PartsOf(childAlignment);
    return axis == Axis::Horizontal ? parts.x : parts.y;
}

// Spreads the unused length by the alignment. With a length of 200, padding of 10 on both sides,
// 100 needed and an alignment of 0.5, 80 are left and the content starts at 10 + 40 = 50.
float LayoutGroup::GetStart(Axis axis, float needed) const {
    const float left = GetLength(axis) - needed - GetPadding(axis);
    return static_cast<float>(axis == Axis::Horizontal ? padding.left : padding.top) + left * GetAlignment(axis);
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float start, const float* length) {
    const bool isHorizontal = axis == Axis::Horizontal;
    const Rect rect = child.GetRect();
    child.SetInsetAndSizeFromParentEdge(isHorizontal ? RectTransform::Edge::Left : RectTransform::Edge::Top, start,
                                        length         ? *length
                                        : isHorizontal ? rect.width
                                                       : rect.height);
}

// Rows and columns.

void HorizontalOrVerticalLayoutGroup::CalculateLayoutInputHorizontal() {
    LayoutGroup::CalculateLayoutInputHorizontal();
    SumUp(Axis::Horizontal);
}

LayoutGroup::Sizes HorizontalOrVerticalLayoutGroup::SizesOf(const RectTransform& child, Axis axis) const {
    Sizes sizes;
    if (Controls(axis))
        sizes = {LayoutUtility::GetMinSize(child, axis), LayoutUtility::GetPreferredSize(child, axis),
                 LayoutUtility::GetFlexibleSize(child, axis)};
    else {
        // A child that keeps its own size reports it as both minimum and preferred, so the sums
        // neither shrink nor stretch it.
        const Rect rect = child.GetRect();
        sizes.min = sizes.preferred = axis == Axis::Horizontal ? rect.width : rect.height;
    }
    if (axis == Axis::Horizontal ? childForceExpandWidth : childForceExpandHeight) sizes.flexible = std::max(sizes.flexible, 1.0f);
    return sizes;
}

// Along the line sizes add up, across it the largest counts. Minima of 20 and 30, preferred sizes
// of 50 and 40, spacing 5 and padding 10 give 65 and 105 along the line, but 40 and 60 across.
void HorizontalOrVerticalLayoutGroup::SumUp(Axis axis) {
    Sizes total;
    for (const RectTransform* child : children) {
        const Sizes sizes = SizesOf(*child, axis);
        if (axis == along)
            total = {total.min + sizes.min, total.preferred + sizes.preferred, total.flexible + sizes.flexible};
        else
            total = {std::max(total.min, sizes.min), std::max(total.preferred, sizes.preferred), std::max(total.flexible, sizes.flexible)};
    }
    const float gaps = axis == along && !children.empty() ? spacing * static_cast<float>(children.size() - 1) : 0;
    const float rest = gaps + GetPadding(axis);
    totals[static_cast<int>(axis)] = {total.min + rest, std::max(total.min, total.preferred) + rest, total.flexible};
}

// A child whose size is controlled fills the room. Others keep their size and are aligned in it.
void HorizontalOrVerticalLayoutGroup::PlaceIn(RectTransform& child, Axis axis, float start, float room) {
    if (Controls(axis)) return Place(child, axis, start, &room);
    const Rect rect = child.GetRect();
    const float length = axis == Axis::Horizontal ? rect.width : rect.height;
    Place(child, axis, start + (room - length) * GetAlignment(axis));
}

// Each child goes from its minimum towards its preferred size by the same share. With totals of 65
// and 105 and a length of 85 the share is 0.5, so children of 20 to 50 and 30 to 40 both get 35.
// Below the minimum total the share is 0 and the children keep their minima.
void HorizontalOrVerticalLayoutGroup::ArrangeAlong(Axis axis) {
    const Sizes& total = totals[static_cast<int>(axis)];
    const float length = GetLength(axis), over = std::max(0.0f, length - total.preferred);
    const float share = total.preferred > total.min ? Maths::Clamp01((length - total.min) / (total.preferred - total.min)) : 0;
    // Content is aligned as a block only if it leaves room and no child is flexible; otherwise it
    // starts right at the padding.
    float start =
        total.flexible == 0 && over > 0 ? GetStart(axis, total.preferred - GetPadding(axis)) : GetStart(axis, length - GetPadding(axis));
    for (RectTransform* child : children) {
        const Sizes sizes = SizesOf(*child, axis);
        // Room beyond the preferred total is split by weight: 40 over with weights 1 and 3 gives
        // 10 and 30.
        const float room =
            Maths::Lerp(sizes.min, sizes.preferred, share) + (total.flexible > 0 ? sizes.flexible * over / total.flexible : 0);
        PlaceIn(*child, axis, start, room);
        start += room + spacing;
    }
}

void HorizontalOrVerticalLayoutGroup::ArrangeAcross(Axis axis) {
    const float inner = GetLength(axis) - GetPadding(axis);
    for (RectTransform* child : children) {
        const Sizes sizes = SizesOf(*child, axis);
        // The minimum wins over the inner length: with 100 inside, a preferred 60 stays 60, a
        // flexible child gets 100, and a minimum of 120 gives 120.
        const float room = std::max(sizes.min, std::min(inner, sizes.flexible > 0 ? inner : sizes.preferred));
        PlaceIn(*child, axis, GetStart(axis, room), room);
    }
}

} // namespace Engine::UI
