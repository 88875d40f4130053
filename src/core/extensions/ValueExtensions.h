#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Quaternion.h"
#include "engine/object/maths/Rect.h"

#include <optional>
#include <span>
#include <string_view>

// Converts vectors, shapes, curves and colours from and to text, and does a little arithmetic. Where `TryParse` returns nothing, `Parse`
// raises `FormatError`.

namespace Kestrom {

namespace Vector2Extensions {
std::optional<Vector2> TryParse(std::string_view text); // "(1.5, 2)"
Vector2 Parse(std::string_view text);
} // namespace Vector2Extensions

namespace Vector3Extensions {
std::optional<Vector3> TryParse(std::string_view text);
Vector3 Parse(std::string_view text);
} // namespace Vector3Extensions

namespace Vector4Extensions {
std::optional<Vector4> TryParse(std::string_view text);
Vector4 Parse(std::string_view text);
} // namespace Vector4Extensions

namespace QuaternionExtensions {
Quaternion Parse(std::string_view text); // "(0, 0, 0, 1)"
}

namespace RectExtensions {
std::optional<Rect> TryParse(std::string_view text); // "(x:1, y:2, width:3, height:4)"
Rect Parse(std::string_view text);
} // namespace RectExtensions

namespace BoundsExtensions {
std::optional<Bounds> TryParse(std::string_view text); // "Center: (0, 0, 0), Extents: (0.5, 0.5, 0.5)"
Bounds Parse(std::string_view text);
} // namespace BoundsExtensions

namespace AnimationCurveExtensions {
std::string ToData(const AnimationCurve& curve); // both wrap modes, the number of keys, then five values for each
std::optional<AnimationCurve> TryParseFromData(std::string_view text);
} // namespace AnimationCurveExtensions

namespace ColorExtensions {
void SetAlpha(std::span<Color> colors, float alpha);
Color SetAlpha(Color color, float alpha);
Color Clamp(const Color& color); // to 0 to 1; NaN becomes 0
float Luminance(const Color& color);
Color LerpRGB(const Color& a, const Color& b, float t); // keeps the alpha of `a`
} // namespace ColorExtensions

} // namespace Kestrom
