#pragma once

#include "engine/scene/Transform.h"

namespace Engine {

// A transform with a size. Its place and its size follow the parent's rectangle: the anchors are points of it, 0 to 1. A write acts at
// once, also on the rectangles below if they depend on it. Below anything else than a rectangle the anchors lie in one point.
class RectTransform : public Transform {
    ENGINE_TYPE(RectTransform, Transform)

public:
    enum class Edge { Left = 0, Right = 1, Top = 2, Bottom = 3 };

    Rect GetRect() const; // around the pivot, which is its origin
    const Vector2& GetAnchorMin() const { return anchorMin; }
    void SetAnchorMin(const Vector2& value) { Write(anchorMin, value); }
    const Vector2& GetAnchorMax() const { return anchorMax; }
    void SetAnchorMax(const Vector2& value) { Write(anchorMax, value); }
    const Vector2& GetPivot() const { return pivot; }
    void SetPivot(const Vector2& value);
    const Vector2& GetAnchoredPosition() const { return anchoredPosition; } // of the pivot, from the same point between the anchors
    void SetAnchoredPosition(const Vector2& value) { Write(anchoredPosition, value); }
    Vector3 GetAnchoredPosition3D() const { return {anchoredPosition.x, anchoredPosition.y, GetLocalPosition().z}; }
    void SetAnchoredPosition3D(const Vector3& value);
    const Vector2& GetSizeDelta() const { return sizeDelta; } // by how much it is larger than the anchors' rectangle
    void SetSizeDelta(const Vector2& value) { Write(sizeDelta, value); }
    // The lower left and the upper right corner, from those of the anchors' rectangle. Setting one keeps the other.
    Vector2 GetOffsetMin() const { return anchoredPosition - Maths::Scale(pivot, sizeDelta); }
    void SetOffsetMin(const Vector2& value) { SetOffsets(value, GetOffsetMax()); }
    Vector2 GetOffsetMax() const { return anchoredPosition + Maths::Scale(Vector2::one - pivot, sizeDelta); }
    void SetOffsetMax(const Vector2& value) { SetOffsets(GetOffsetMin(), value); }

    // Puts the anchors of one direction on that side of the parent.
    void SetInsetAndSizeFromParentEdge(Edge edge, float inset, float size);
    void SetSize(const Vector2& size); // whatever the anchors are

    std::array<Vector3, 4> GetWorldCorners() const; // bottom left, top left, top right, bottom right
    RectTransform* GetParentRect() const;           // null below a plain transform

    // Returns those whose size has changed since the last call.
    static std::vector<WeakRef<RectTransform>> TakeResized();

private:
    Vector2 anchorMin = {0.5, 0.5}, anchorMax = {0.5, 0.5}, pivot = {0.5, 0.5}, anchoredPosition, sizeDelta = {100, 100};
    Vector2 size; // as it follows from the others
    bool isResized = false;

    void Write(Vector2& field, const Vector2& value);
    void SetOffsets(const Vector2& min, const Vector2& max);
    Rect Space() const; // the parent's rectangle
    Vector2 PivotIn(const Rect& space) const;
    void Apply();
    bool Resize(const Rect& space); // true if it has another size
    void TellChildren() const;

    void OnPositionSet() override;
    void OnPlacing() override;
    void OnParentSet() override { Apply(); }
    void OnChildrenChanged() override;
};

ENGINE_ENUM(RectTransform::Edge, Left, Right, Top, Bottom)

} // namespace Engine
