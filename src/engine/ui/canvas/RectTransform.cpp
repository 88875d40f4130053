/*
 * Works out the size and the local position of a rectangle from its anchors, pivot and offsets
 * within the parent's rectangle, and works back to the anchored position when the local position
 * is set directly. Setters store a value and call Apply, which resizes, places and, after a change
 * of size, does the same for the child rectangles, so a change runs down the tree until sizes stay
 * as they are. Rectangles to be looked at again gather in one list that all instances share, until
 * TakeResized empties it.
 */
#include "engine/ui/canvas/RectTransform.h"

#include "engine/scene/Accepts.h"
#include "engine/ui/canvas/Canvas.h"

namespace Engine {

// The flag isResized keeps a rectangle from being listed twice. The references are weak, as one
// may be destroyed before the list is taken.
static std::vector<WeakRef<RectTransform>> resized;

ENGINE_DESCRIBE(RectTransform) {
    type.Field("anchorMin", &RectTransform::anchorMin)
        .Field("anchorMax", &RectTransform::anchorMax)
        .Field("pivot", &RectTransform::pivot)
        .Field("anchoredPosition", &RectTransform::anchoredPosition)
        .Field("sizeDelta", &RectTransform::sizeDelta)
        .AfterRestore<&RectTransform::PlaceLater>(); // what is above may not be restored yet
}

// The comparison of vectors takes nearly equal ones as equal; here each bit counts.
static bool IsSame(const Vector2& a, const Vector2& b) { return a.x == b.x && a.y == b.y; }

std::vector<WeakRef<RectTransform>> RectTransform::TakeResized() {
    // Without clearing the flags, these rectangles would not be listed at their next change.
    for (const WeakRef<RectTransform>& rectangle : resized)
        if (rectangle) rectangle->isResized = false;
    return std::exchange(resized, {});
}

RectTransform* RectTransform::GetParentRect() const { return Cast<RectTransform>(GetParent()); }

Rect RectTransform::Space() const {
    const RectTransform* parent = GetParentRect();
    return parent ? parent->GetRect() : Rect();
}

Rect RectTransform::GetRect() const {
    // The size is first computed in OnPlacing, so an unplaced rectangle has none to return yet.
    if (!IsPlaced()) GetLocalPosition();
    return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

// Where the pivot lies if it is not moved away from the anchors.
Vector2 RectTransform::PivotIn(const Rect& space) const {
    // In a parent from -100 to 100, anchors at 0.25 and 0.75 with a pivot of 0 give -100 + 200 *
    // 0.25 = -50; a pivot of 1 gives 50.
    return space.GetMin() + Maths::Scale(space.GetSize(), anchorMin + Maths::Scale(anchorMax - anchorMin, pivot));
}

bool RectTransform::Resize(const Rect& space) {
    // Anchors at 0 and 1 in a parent 200 wide with a delta of -20 give 180. Anchors in one point
    // leave the delta alone as the size.
    const Vector2 now = Maths::Scale(space.GetSize(), anchorMax - anchorMin) + sizeDelta;
    if (IsSame(size, now)) return false;
    size = now;
    if (!std::exchange(isResized, true)) resized.push_back(this);
    return true;
}

void RectTransform::OnPlacing() {
    // Asking for the parent's rectangle places the parent first if need be.
    const Rect space = Space();
    Resize(space);
    const Vector2 position = PivotIn(space) + anchoredPosition;
    PlaceAt(position.x, position.y);
}

void RectTransform::Apply() {
    // The fields are already stored, and OnPlacing will read them later.
    if (!IsPlaced()) return;
    const Rect space = Space();
    const bool isNewSize = Resize(space);
    const Vector2 position = PivotIn(space) + anchoredPosition;
    PlaceAt(position.x, position.y);
    if (isNewSize) TellChildren();
}

void RectTransform::TellChildren() const {
    for (const Ref<SceneObject>& child : Children())
        if (auto* rectangle = Cast<RectTransform>(child->transform)) rectangle->Apply();
}

void RectTransform::OnPositionSet() {
    const Rect space = Space();
    const bool isNewSize = Resize(space);
    const Vector3 position = GetLocalPosition();
    // The reverse of placing: what remains after subtracting the pivot's place at the anchors is
    // the anchored position.
    const Vector2 way = Vector2{position.x, position.y} - PivotIn(space);
    if (Accepts(*this, way.SqrMagnitude())) anchoredPosition = way;
    if (isNewSize) TellChildren();
}

void RectTransform::OnChildrenChanged() {
    if (Canvas* canvas = GetComponentInParent<Canvas>(true)) canvas->MarkHierarchy(this);
}

void RectTransform::Write(Vector2& field, const Vector2& value) {
    if (IsSame(field, value) || !Accepts(*this, value.SqrMagnitude())) return;
    field = value;
    Apply();
}

void RectTransform::SetPivot(const Vector2& value) {
    if (IsSame(pivot, value) || !Accepts(*this, value.SqrMagnitude())) return;
    pivot = value;
    Apply();
    // Apply tells the children only of a new size, but a moved pivot shifts this rectangle's
    // origin, from which they are placed.
    if (IsPlaced()) TellChildren();
    if (!std::exchange(isResized, true)) resized.push_back(this); // what is drawn around the pivot moves, too
}

void RectTransform::SetAnchoredPosition3D(const Vector3& value) {
    if (!Accepts(*this, value.SqrMagnitude())) return;
    const Vector3 position = GetLocalPosition();
    if (position.z != value.z) SetLocalPosition({position.x, position.y, value.z});
    SetAnchoredPosition({value.x, value.y});
}

void RectTransform::SetOffsets(const Vector2& min, const Vector2& max) {
    // With a pivot of 0.5, offsets of 10 and 110 give a size of 100 and a position of 10 + 50 =
    // 60. Both fields are set before the one Apply, so no mixed state gets placed.
    const Vector2 way = max - min, position = min + Maths::Scale(way, pivot);
    if (!Accepts(*this, way.SqrMagnitude() + position.SqrMagnitude())) return;
    sizeDelta = way, anchoredPosition = position;
    Apply();
}

void RectTransform::SetInsetAndSizeFromParentEdge(Edge edge, float inset, float length) {
    if (!Accepts(*this, inset * inset + length * length)) return;
    const bool isVertical = edge == Edge::Top || edge == Edge::Bottom, isFarSide = edge == Edge::Top || edge == Edge::Right;
    float Vector2::*const axis = isVertical ? &Vector2::y : &Vector2::x;
    anchorMin.*axis = anchorMax.*axis = isFarSide ? 1 : 0;
    sizeDelta.*axis = length;
    // An inset of 10 and a length of 100 with a pivot of 0.5 give 60 from the near side, or -60
    // from the far one.
    anchoredPosition.*axis = isFarSide ? -inset - length * (1 - pivot.*axis) : inset + length * pivot.*axis;
    Apply();
}

// Solves the formula in Resize for the delta: 150 wanted between stretched anchors in a parent 200
// wide needs -50.
void RectTransform::SetSize(const Vector2& wanted) { SetSizeDelta(wanted - Maths::Scale(Space().GetSize(), anchorMax - anchorMin)); }

std::array<Vector3, 4> RectTransform::GetWorldCorners() const {
    const Rect rect = GetRect();
    const Matrix4x4& world = LocalToWorld();
    const auto corner = [&](float x, float y) { return world.MultiplyPoint3x4({x, y, 0}); };
    return {corner(rect.x, rect.y), corner(rect.x, rect.GetYMax()), corner(rect.GetXMax(), rect.GetYMax()), corner(rect.GetXMax(), rect.y)};
}

} // namespace Engine
