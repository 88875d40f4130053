#pragma once

#include "engine/object/maths/Quaternion.h"
#include "engine/object/maths/Rect.h"

#include <string>

namespace Tweening {

using namespace Engine;

// How each kind of value runs from one to another. The part may lie outside of 0 to 1, as some eases go beyond the ends.
struct TweenValues {
    template <std::floating_point T> static T Blend(T a, T b, double part) {
        return static_cast<T>(a + (static_cast<double>(b) - a) * part);
    }
    template <std::integral T> static T Blend(T a, T b, double part) {
        return Maths::Saturate<T>(Maths::Round(static_cast<double>(a) + (static_cast<double>(b) - static_cast<double>(a)) * part));
    }
    template <Componentwise T> static T Blend(const T& a, const T& b, double part) { return a + (b - a) * static_cast<float>(part); }
    static Rect Blend(const Rect& a, const Rect& b, double part);
    static RectOffset Blend(const RectOffset& a, const RectOffset& b, double part);
    static Quaternion Blend(const Quaternion& a, const Quaternion& b, double part);    // the short way
    static std::string Blend(const std::string& a, const std::string& b, double part); // the new text is written over the old one

    // Rounds values that consist of numbers; others stay.
    template <class T> static T Snap(const T& value) {
        if constexpr (std::floating_point<T>)
            return Maths::Round(value);
        else if constexpr (Componentwise<T>)
            return T::Each([](float part) { return Maths::Round(part); }, value);
        else
            return value;
    }

    // False where a number is NaN or infinite.
    template <class T> static bool IsFinite(const T& value) {
        if constexpr (std::floating_point<T>)
            return std::isfinite(value);
        else if constexpr (Componentwise<T>)
            return std::isfinite(value.Sum());
        else if constexpr (std::is_same_v<T, Quaternion>)
            return std::isfinite(value.x + value.y + value.z + value.w);
        else if constexpr (std::is_same_v<T, Rect>)
            return std::isfinite(value.GetXMax() + value.GetYMax());
        else
            return true;
    }

    // Adds a relative end to the present value.
    template <class T> static T Add(const T& a, const T& b) {
        if constexpr (std::is_same_v<T, Quaternion>)
            return a * b;
        else if constexpr (requires { a + b; })
            return a + b;
        else
            return AddParts(a, b);
    }

private:
    static Rect AddParts(const Rect& a, const Rect& b) { return {a.x + b.x, a.y + b.y, a.width + b.width, a.height + b.height}; }
    static RectOffset AddParts(const RectOffset& a, const RectOffset& b) {
        return {a.left + b.left, a.right + b.right, a.top + b.top, a.bottom + b.bottom};
    }
};

} // namespace Tweening
