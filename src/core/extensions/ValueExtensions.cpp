/*
 * Reads vectors, rectangles, bounds, rotations and curves from text, writes curves, and adjusts
 * colours. The TryParse functions for vectors and shapes give ReadNumbers a pattern and build
 * their value from the array it returns; their Parse counterparts pass that result to Demand,
 * which raises if it is empty. Rotations and curves split their text at commas instead. ToData and
 * TryParseFromData share one layout, so a change to either needs the same change in the other.
 */
#include "core/extensions/ValueExtensions.h"

#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"

#include <array>

namespace Kestrom {

namespace {

// Returns the numbers at the places where the pattern has a "*".
template <size_t Count> std::optional<std::array<float, Count>> ReadNumbers(std::string_view text, std::string_view pattern) {
    // Gives Count + 1 fixed pieces around the numbers: "(*,*)" becomes "(", "," and ")". Count
    // must match the number of stars, as the loop reads the piece at i + 1.
    const auto between = Split(pattern, '*');
    if (!text.starts_with(between[0])) return {};
    text.remove_prefix(between[0].size());
    std::array<float, Count> numbers;
    for (size_t i = 0; i < Count; ++i) {
        // Each number reaches up to the next fixed piece. For "(1.5, 2)", the comma ends "1.5",
        // then the bracket ends " 2", whose blank is left to TryParseFloat. The last piece is
        // sought from the end, so everything before it has to pass as one number.
        const size_t end = i + 1 < Count ? text.find(between[i + 1]) : text.rfind(between[i + 1]);
        if (end == text.npos) return {};
        const auto number = TryParseFloat(text.substr(0, end));
        if (!number) return {};
        numbers[i] = *number;
        text.remove_prefix(end + between[i + 1].size());
    }
    // Anything behind the last piece makes the whole text invalid.
    return text.empty() ? std::optional(numbers) : std::nullopt;
}

template <class T> T Demand(const std::optional<T>& value, std::string_view text, std::string_view kind) {
    if (!value) throw FormatError(Format("The string {0} can not convert to {1}.", text, kind));
    return *value;
}

} // namespace

std::optional<Vector2> Vector2Extensions::TryParse(std::string_view text) {
    const auto n = ReadNumbers<2>(text, "(*,*)");
    return n ? std::optional(Vector2{(*n)[0], (*n)[1]}) : std::nullopt;
}
std::optional<Vector3> Vector3Extensions::TryParse(std::string_view text) {
    const auto n = ReadNumbers<3>(text, "(*,*,*)");
    return n ? std::optional(Vector3{(*n)[0], (*n)[1], (*n)[2]}) : std::nullopt;
}
std::optional<Vector4> Vector4Extensions::TryParse(std::string_view text) {
    const auto n = ReadNumbers<4>(text, "(*,*,*,*)");
    return n ? std::optional(Vector4{(*n)[0], (*n)[1], (*n)[2], (*n)[3]}) : std::nullopt;
}
std::optional<Rect> RectExtensions::TryParse(std::string_view text) {
    // Here the blanks belong to the pattern, unlike in those for vectors:
    // "(x:1,y:2,width:3,height:4)" returns nothing.
    const auto n = ReadNumbers<4>(text, "(x:*, y:*, width:*, height:*)");
    return n ? std::optional(Rect{(*n)[0], (*n)[1], (*n)[2], (*n)[3]}) : std::nullopt;
}
std::optional<Bounds> BoundsExtensions::TryParse(std::string_view text) {
    const auto n = ReadNumbers<6>(text, "Center: (*, *, *), Extents: (*, *, *)");
    return n ? std::optional(Bounds{{(*n)[0], (*n)[1], (*n)[2]}, {(*n)[3], (*n)[4], (*n)[5]}}) : std::nullopt;
}

Vector2 Vector2Extensions::Parse(std::string_view text) { return Demand(TryParse(text), text, "Vector2"); }
Vector3 Vector3Extensions::Parse(std::string_view text) { return Demand(TryParse(text), text, "Vector3"); }
Vector4 Vector4Extensions::Parse(std::string_view text) { return Demand(TryParse(text), text, "Vector4"); }
Rect RectExtensions::Parse(std::string_view text) { return Demand(TryParse(text), text, "Rect"); }
Bounds BoundsExtensions::Parse(std::string_view text) { return Demand(TryParse(text), text, "Bounds"); }

Quaternion QuaternionExtensions::Parse(std::string_view text) {
    // Drops the first and last character, whatever they are. The bounds keep texts shorter than
    // two characters from raising in substr or wrapping below zero; they give an empty part, which
    // Demand then rejects.
    const auto parts = Split(text.substr(std::min<size_t>(text.size(), 1), std::max<size_t>(text.size(), 2) - 2), ',');
    const auto number = [&](size_t i) { return Demand(i < parts.size() ? TryParseFloat(parts[i]) : std::nullopt, text, "Quaternion"); };
    return {number(0), number(1), number(2), number(3)};
}

std::string AnimationCurveExtensions::ToData(const AnimationCurve& curve) {
    std::string text =
        Format("{0:D},{1:D},{2}", static_cast<int>(curve.preWrapMode), static_cast<int>(curve.postWrapMode), curve.keys.size());
    for (const Keyframe& key : curve.keys) {
        for (const double value : {key.time, key.value, key.inTangent, key.outTangent}) text += "," + ToText(value); // as double exact
        text += "," + ToText(key.tangentMode);
    }
    return text;
}

std::optional<AnimationCurve> AnimationCurveExtensions::TryParseFromData(std::string_view text) {
    const auto parts = Split(text, ',');
    const auto integer = [&](size_t i) { return i < parts.size() ? TryParseInt(parts[i]) : std::nullopt; };
    const auto before = integer(0), after = integer(1), count = integer(2);
    // The count must agree exactly with the number of parts: two keys need 3 + 5 * 2 = 13. This
    // lets the loop below read five parts per key, here from 3 and from 8, without checking
    // indices. A negative count is refused before the cast would make it huge.
    if (!before || !after || !count || *count < 0 || parts.size() != 3 + 5 * static_cast<size_t>(*count)) return {};

    AnimationCurve curve;
    curve.preWrapMode = static_cast<WrapMode>(*before);
    curve.postWrapMode = static_cast<WrapMode>(*after);
    for (size_t at = 3; at < parts.size(); at += 5) {
        std::array<float, 4> values;
        for (size_t i = 0; i < values.size(); ++i) {
            const auto value = TryParseFloat(parts[at + i]);
            // One unreadable value discards the whole curve, including the keys already read.
            if (!value) return {};
            values[i] = *value;
        }
        const auto mode = integer(at + 4);
        if (!mode) return {};
        curve.keys.push_back({values[0], values[1], values[2], values[3], *mode});
    }
    return curve;
}

// Changes the caller's colours in place, whereas the overload for a single colour changes and
// returns a copy.
void ColorExtensions::SetAlpha(std::span<Color> colors, float alpha) {
    for (Color& color : colors) color.a = alpha;
}

Color ColorExtensions::SetAlpha(Color color, float alpha) {
    color.a = alpha;
    return color;
}

Color ColorExtensions::Clamp(const Color& color) {
    // NaN fails the comparison and so becomes 0; fmin alone would turn it into 1.
    return Color::Each([](float part) { return part > 0 ? std::fmin(part, 1.0f) : 0; }, color);
}

// The weights add up to 1, so grey keeps its brightness, while pure green gives 0.59 and pure blue
// 0.11. Alpha has no influence.
float ColorExtensions::Luminance(const Color& color) { return color.b * 0.11f + (color.r * 0.3f + color.g * 0.59f); }

// Whatever alpha the interpolation yields is overwritten.
Color ColorExtensions::LerpRGB(const Color& a, const Color& b, float t) { return SetAlpha(Maths::Lerp(a, b, t), a.a); }

} // namespace Kestrom
