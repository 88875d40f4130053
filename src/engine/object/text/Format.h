#pragma once

#include "engine/object/Object.h"
#include "engine/object/text/Numbers.h"

#include <span>

namespace Engine {

struct Vector2;
struct Vector3;
struct Vector4;
struct Quaternion;
struct Matrix4x4;
struct Color;
struct Color32;
struct Rect;
struct RectOffset;
struct Bounds;
struct Ray;
struct Plane;
struct LayerMask;

// A format applies to each number of a vector or shape; the default is 2 decimals. Null adds nothing, a destroyed object "null".
void AppendObject(std::string& out, const Sys::Object* object);
void AppendValue(std::string& out, const Vector2& value, std::string_view format);
void AppendValue(std::string& out, const Vector3& value, std::string_view format);
void AppendValue(std::string& out, const Vector4& value, std::string_view format);
void AppendValue(std::string& out, const Quaternion& value, std::string_view format);
void AppendValue(std::string& out, const Matrix4x4& value, std::string_view format);
void AppendValue(std::string& out, const Color& value, std::string_view format);
void AppendValue(std::string& out, const Color32& value, std::string_view format);
void AppendValue(std::string& out, const Rect& value, std::string_view format);
void AppendValue(std::string& out, const RectOffset& value, std::string_view format);
void AppendValue(std::string& out, const Bounds& value, std::string_view format);
void AppendValue(std::string& out, const Ray& value, std::string_view format);
void AppendValue(std::string& out, const Plane& value, std::string_view format);
void AppendValue(std::string& out, const LayerMask& value, std::string_view format);

// Adds any value as text: numbers (formats in Numbers.h), vectors and shapes, text, enumerations, references to objects, and whatever has a
// `ToString`. The same on every device.
template <class T> void AppendText(std::string& out, const T& value, std::string_view format = {}) {
    if constexpr (std::is_same_v<T, bool>)
        out += value ? "True" : "False";
    else if constexpr (std::is_same_v<T, char>)
        out += value;
    else if constexpr (std::is_same_v<T, std::nullptr_t>)
        return;
    else if constexpr (std::is_floating_point_v<T>)
        AppendNumber(out, value, format);
    else if constexpr (std::is_integral_v<T>) {
        const auto wide = static_cast<uint64_t>(value);
        const bool isNegative = value < T{};
        AppendNumber(out, isNegative ? -wide : wide, isNegative, static_cast<std::make_unsigned_t<T>>(value), format);
    } else if constexpr (std::is_enum_v<T>) {
        if constexpr (requires { EnumerationOf(static_cast<T*>(nullptr)); })
            if (const auto* named = EnumerationOf(static_cast<T*>(nullptr)).Find(static_cast<int64_t>(value))) {
                out += named->name;
                return;
            }
        AppendText(out, static_cast<std::underlying_type_t<T>>(value), format);
    } else if constexpr (std::is_same_v<T, const char*> || std::is_same_v<T, char*>)
        out += value ? value : "";
    else if constexpr (std::is_convertible_v<const T&, std::string_view>)
        out += std::string_view(value);
    else if constexpr (std::is_base_of_v<Sys::Object, T>)
        AppendObject(out, &value);
    else if constexpr (std::is_convertible_v<const T&, const Sys::Object*>)
        AppendObject(out, value);
    else if constexpr (requires { value.Address(); })
        AppendObject(out, static_cast<const Sys::Object*>(value.Address()));
    else if constexpr (requires { value.ToString(format); })
        out += value.ToString(format);
    else if constexpr (requires { value.ToString(); })
        out += value.ToString();
    else
        AppendValue(out, value, format);
}

template <class T> std::string ToText(const T& value, std::string_view format = {}) {
    std::string text;
    AppendText(text, value, format);
    return text;
}

// One value for `FormatList`, which it must outlive.
class FormatArgument {
public:
    template <class T>
    explicit FormatArgument(const T& value)
        : value(&value), append([](std::string& out, const void* value, std::string_view format) {
              AppendText(out, *static_cast<const T*>(value), format);
          }) {}
    void AppendTo(std::string& out, std::string_view format) const { append(out, value, format); }

private:
    const void* value;
    void (*append)(std::string& out, const void* value, std::string_view format);
};

// For arguments that are known only at run time.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments);

// Format("{0}: {1,8:0.00}", name, price): {index,width:format}. With a negative width text begins at the left. "{{" and "}}" are braces.
// A bad brace or a missing argument raises `FormatError`.
template <class... A> std::string Format(std::string_view format, const A&... arguments) {
    if constexpr (sizeof...(A) == 0)
        return FormatList(format, {});
    else {
        const FormatArgument list[] = {FormatArgument(arguments)...};
        return FormatList(format, list);
    }
}

} // namespace Engine
