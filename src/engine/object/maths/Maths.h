#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace Engine {

struct Vector3;
struct Quaternion;

// Vectors and colours. They have `Each`, which applies a function to the components one by one, and `Sum`; the rest is made of these two.
template <class V>
concept Componentwise = requires(const V& v) {
    { v.Sum() } -> std::same_as<float>;
};

// The rules by which all numbers are rounded and compared, and what numbers, vectors, colours and quaternions have in common.
struct Maths {
    static constexpr float pi = 3.14159265f;
    static constexpr float degreesToRadians = 0.017453292f;
    static constexpr float radiansToDegrees = 57.29578f;

    static float Round(float value) { return std::nearbyint(value); } // half to even: 0.5 -> 0, 1.5 -> 2
    static double Round(double value) { return std::nearbyint(value); }
    static int32_t RoundToInt(double value) { return ToInt(Round(value)); }
    static double RoundAway(double value) { return std::round(value); } // half away from zero: 2.5 -> 3, -2.5 -> -3

    // Always make integers by these, as a plain cast may give anything beyond the range. They cut decimals off, then clamp; NaN is 0.
    template <std::integral I> static constexpr I Saturate(double value) {
        using Limits = std::numeric_limits<I>;
        if (value != value) return 0;
        if (value <= static_cast<double>(Limits::min())) return Limits::min();
        if (value >= static_cast<double>(Limits::max())) return Limits::max();
        return static_cast<I>(value);
    }
    // Callers rely on +infinity, the result of a division by zero, becoming the lowest number.
    static constexpr int32_t ToInt(double value) {
        return value == std::numeric_limits<double>::infinity() ? std::numeric_limits<int32_t>::min() : Saturate<int32_t>(value);
    }
    static constexpr uint32_t ToUInt(double value) { // -1 -> 4294967295
        return value < 0 ? static_cast<uint32_t>(ToInt(value)) : Saturate<uint32_t>(value);
    }

    static bool Approximately(float a, float b) {
        constexpr float smallest = 8 * std::numeric_limits<float>::denorm_min();
        return std::abs(a - b) < std::fmax(1e-6f * std::fmax(std::abs(a), std::abs(b)), smallest);
    }

    static constexpr float Clamp01(float value) { return value < 0 ? 0 : value > 1 ? 1 : value; }
    static constexpr float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
    static constexpr float InverseLerp(float a, float b, float value) { return a == b ? 0 : Clamp01((value - a) / (b - a)); }

    // For vectors and colours.
    template <Componentwise V> static constexpr V Lerp(const V& a, const V& b, float t) { return a + (b - a) * Clamp01(t); }
    template <Componentwise V> static constexpr float Dot(const V& a, const V& b) { return Scale(a, b).Sum(); }
    template <Componentwise V> static constexpr V Scale(const V& a, const V& b) { // component by component, as the next two
        return V::Each([](float x, float y) { return x * y; }, a, b);
    }
    template <Componentwise V> static constexpr V Min(const V& a, const V& b) {
        return V::Each([](float x, float y) { return x < y ? x : y; }, a, b);
    }
    template <Componentwise V> static constexpr V Max(const V& a, const V& b) {
        return V::Each([](float x, float y) { return x > y ? x : y; }, a, b);
    }

    // For vectors.
    template <Componentwise V> static float Magnitude(const V& v) { return std::sqrt(Dot(v, v)); }
    template <Componentwise V> static V Normalize(const V& v) { // zero if there is hardly any length
        const float length = Magnitude(v);
        return length > 1e-5f ? v / length : V{};
    }
    template <Componentwise V> static float Distance(const V& a, const V& b) { return Magnitude(a - b); }
    template <Componentwise V> static float Angle(const V& a, const V& b) { // 0 to 180 degrees
        const float squared = Dot(a, a) * Dot(b, b);
        if (squared < 1e-15f) return 0;
        return std::acos(std::fmax(-1.0f, std::fmin(1.0f, Dot(a, b) / std::sqrt(squared)))) * radiansToDegrees;
    }
    template <Componentwise V> static V MoveTowards(const V& from, const V& to, float step) { // never beyond; a negative step leads away
        const V way = to - from;
        const float distance = Magnitude(way);
        return distance == 0 || (step >= 0 && distance <= step) ? to : from + way * (step / distance);
    }
    template <Componentwise V> static V ClampMagnitude(const V& v, float longest) {
        const float length = Magnitude(v);
        return length > longest ? v * (longest / length) : v;
    }
    template <Componentwise V> static V Project(const V& v, const V& onto) {
        const float squared = Dot(onto, onto);
        return squared > 0 ? onto * (Dot(v, onto) / squared) : V{};
    }
    static constexpr Vector3 Cross(const Vector3& a, const Vector3& b);

    // For rotations. Both blends go the short way.
    static float Dot(const Quaternion& a, const Quaternion& b);
    static float Angle(const Quaternion& a, const Quaternion& b);
    static Quaternion Lerp(const Quaternion& a, const Quaternion& b, float t);
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
};

// clang-format off
template <Componentwise V> constexpr V operator+(const V& a, const V& b) { return V::Each([](float x, float y) { return x + y; }, a, b); }
template <Componentwise V> constexpr V operator-(const V& a, const V& b) { return V::Each([](float x, float y) { return x - y; }, a, b); }
template <Componentwise V> constexpr V operator-(const V& v) { return V::Each([](float x) { return -x; }, v); }
template <Componentwise V> constexpr V operator*(const V& v, float f) { return V::Each([f](float x) { return x * f; }, v); }
template <Componentwise V> constexpr V operator*(float f, const V& v) { return v * f; }
template <Componentwise V> constexpr V operator/(const V& v, float f) { return V::Each([f](float x) { return x / f; }, v); }
template <Componentwise V> constexpr V& operator+=(V& a, const V& b) { return a = a + b; }
template <Componentwise V> constexpr V& operator-=(V& a, const V& b) { return a = a - b; }
template <Componentwise V> constexpr V& operator*=(V& v, float f) { return v = v * f; }
template <Componentwise V> constexpr V& operator/=(V& v, float f) { return v = v / f; }
// clang-format on

// Nearly equal counts as equal, since equal poses differ in their last digits if they were reached in different ways.
template <Componentwise V> constexpr bool operator==(const V& a, const V& b) { return Maths::Dot(a - b, a - b) < 9.99999944e-11f; }

} // namespace Engine
