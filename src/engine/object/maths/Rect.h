/*
 * Describes a rectangle by its low corner and size, and whole-number margins that enlarge or
 * shrink one. The high sides are not stored but computed from corner and size, so moving a low
 * side has to change the size as well. Sizes are not clamped: sides that cross give a negative
 * width or height.
 */
#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

// Setting a side or a corner leaves the opposite one where it is; `x`, `y`, position and centre move the whole.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;

    static const Rect zero;
    static constexpr Rect FromMinMax(const Vector2& min, const Vector2& max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }

    constexpr Vector2 GetPosition() const { return {x, y}; }
    constexpr void SetPosition(const Vector2& position) { x = position.x, y = position.y; }
    constexpr Vector2 GetSize() const { return {width, height}; }
    constexpr void SetSize(const Vector2& size) { width = size.x, height = size.y; }
    constexpr Vector2 GetCenter() const { return {x + width / 2, y + height / 2}; }
    // Uses the present size, so when both change, set the size first.
    constexpr void SetCenter(const Vector2& center) { x = center.x - width / 2, y = center.y - height / 2; }
    constexpr Vector2 GetMin() const { return {x, y}; }
    constexpr void SetMin(const Vector2& min) { SetXMin(min.x), SetYMin(min.y); }
    constexpr Vector2 GetMax() const { return {GetXMax(), GetYMax()}; }
    constexpr void SetMax(const Vector2& max) { SetXMax(max.x), SetYMax(max.y); }
    constexpr float GetXMin() const { return x; }
    // The width goes first because it needs the old x. With x 2 and width 10, a side of 5 gives
    // width 7 and x 5, and the far side stays at 12.
    constexpr void SetXMin(float side) { width += x - side, x = side; }
    constexpr float GetXMax() const { return x + width; }
    constexpr void SetXMax(float side) { width = side - x; }
    constexpr float GetYMin() const { return y; }
    constexpr void SetYMin(float side) { height += y - side, y = side; }
    constexpr float GetYMax() const { return y + height; }
    constexpr void SetYMax(float side) { height = side - y; }

    constexpr void Set(float newX, float newY, float newWidth, float newHeight) { *this = {newX, newY, newWidth, newHeight}; }
    constexpr bool Contains(const Vector2& point) const { // lower sides inside, upper ones outside
        // Rectangles that share a side don't both claim a point on it: x 0 with width 10 holds 0
        // but not 10.
        return point.x >= x && point.x < GetXMax() && point.y >= y && point.y < GetYMax();
    }
    bool operator==(const Rect& other) const = default;
};

inline constexpr Rect Rect::zero{};

struct RectOffset {
    int left = 0, right = 0, top = 0, bottom = 0;

    constexpr int GetHorizontal() const { return left + right; }
    constexpr int GetVertical() const { return top + bottom; }
    constexpr Rect Add(const Rect& rect) const { // larger by the offsets; the top is where y is low
        return {rect.x - left, rect.y - top, rect.width + GetHorizontal(), rect.height + GetVertical()};
    }
    // Reverses Add for the same offsets, apart from rounding. Offsets wider than the rectangle
    // turn it negative: width 10 less 6 and 6 is -2.
    constexpr Rect Remove(const Rect& rect) const {
        return {rect.x + left, rect.y + top, rect.width - GetHorizontal(), rect.height - GetVertical()};
    }
    bool operator==(const RectOffset& other) const = default;
};

} // namespace Engine
