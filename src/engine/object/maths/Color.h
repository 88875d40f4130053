/*
 * Colours as four floats or four bytes, with conversions between the two and between sRGB and
 * linear values. Color offers `Sum` and `Each`, from which the shared arithmetic is built; Color32
 * has neither and converts to Color for such work.
 */
#pragma once

#include "engine/object/maths/Maths.h"

namespace Engine {

struct Color32;

// Operators, `Lerp`, `Scale` ... are in Maths.h.
struct Color {
    float r = 0, g = 0, b = 0, a = 1;

    static const Color white, black, gray, red, green, blue, yellow, clear;

    // The sRGB curve of IEC 61966-2-1, both ways; alpha stays.
    Color ToLinear() const { return {ToLinear(r), ToLinear(g), ToLinear(b), a}; }
    Color ToGamma() const { return {ToGamma(r), ToGamma(g), ToGamma(b), a}; }
    // The straight piece also takes negative values, so `pow` gets no negative base. 0.5 becomes
    // about 0.214.
    static float ToLinear(float value) { return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f); }
    static float ToGamma(float value) { return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f; }

    operator Color32() const;

    constexpr float Sum() const { return r + g + b + a; }
    // Passes the same component of all given colours together, so two colours a and b lead to
    // function(a.r, b.r) and so on, alpha included.
    static constexpr Color Each(auto function, const std::same_as<Color> auto&... c) {
        return {function(c.r...), function(c.g...), function(c.b...), function(c.a...)};
    }
};

struct Color32 {
    uint8_t r = 0, g = 0, b = 0, a = 255;

    constexpr operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    bool operator==(const Color32& other) const = default;
};

inline Color::operator Color32() const {
    const auto byte = [](float part) { return static_cast<uint8_t>(Maths::RoundToInt(Maths::Clamp01(part) * 255)); };
    return {byte(r), byte(g), byte(b), byte(a)};
}

inline constexpr Color Color::white{1, 1, 1, 1}, Color::black{0, 0, 0, 1}, Color::gray{0.5f, 0.5f, 0.5f, 1}, Color::clear{0, 0, 0, 0};
inline constexpr Color Color::red{1, 0, 0, 1}, Color::green{0, 1, 0, 1}, Color::blue{0, 0, 1, 1};
inline constexpr Color Color::yellow{1, 0.92156863f, 0.015686275f, 1};

} // namespace Engine
