/*
 * Blends the kinds of values that need more than one formula for all their parts: rectangles and
 * offsets side by side, rotations along an arc, and text by overwriting.
 */
#include "engine/tween/TweenValues.h"

#include "engine/object/text/Text16.h"

namespace Tweening {

Rect TweenValues::Blend(const Rect& a, const Rect& b, double part) {
    return {Blend(a.x, b.x, part), Blend(a.y, b.y, part), Blend(a.width, b.width, part), Blend(a.height, b.height, part)};
}

RectOffset TweenValues::Blend(const RectOffset& a, const RectOffset& b, double part) {
    return {Blend(a.left, b.left, part), Blend(a.right, b.right, part), Blend(a.top, b.top, part), Blend(a.bottom, b.bottom, part)};
}

Quaternion TweenValues::Blend(const Quaternion& a, const Quaternion& b, double part) {
    if (part >= 0 && part <= 1) return Maths::Slerp(a, b, static_cast<float>(part));
    // Beyond an end the rotation goes on at the same speed.
    const Quaternion way = b * a.Inverse(), shortWay = way.w < 0 ? Quaternion{-way.x, -way.y, -way.z, -way.w} : way;
    // Both signs of a quaternion are the same rotation; the one whose w is not negative turns by
    // at most 180 degrees.
    const Vector3 axis = Vector3{shortWay.x, shortWay.y, shortWay.z}.Normalized();
    // Rounding may lift w slightly above 1, where `acos` gives NaN.
    const float degrees = 2 * std::acos(std::fmin(shortWay.w, 1.0f)) * Maths::radiansToDegrees;
    // A turn of 90 degrees at part 1.1 becomes 99, applied on top of `a`.
    return Quaternion::AngleAxis(degrees * static_cast<float>(part), axis) * a;
}

std::string TweenValues::Blend(const std::string& a, const std::string& b, double part) {
    // Half of "abcd" over "123456" gives "ab3456".
    const int written = Maths::RoundToInt(part * Text16::Length(b));
    return std::string(Text16::Substring(b, 0, written)) + std::string(Text16::Substring(a, written));
}

} // namespace Tweening
