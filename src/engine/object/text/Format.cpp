/*
 * Writes format strings and engine values as text, appending to a string that the caller owns.
 * FormatList copies the plain stretches and hands each placeholder to its argument, which leads
 * through AppendText to the AppendValue for its type. Vectors and shapes end in AppendParts, which
 * writes the numbers one by one. A malformed format throws, and the partly built text is dropped.
 */
#include "engine/object/text/Format.h"

#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/object/maths/Matrix4x4.h"
#include "engine/object/maths/Rect.h"
#include "engine/object/text/Text16.h"

#include <charconv>

namespace Engine {

namespace {

struct Part {
    std::string_view label;
    float value;
};

// `before` is both the separator and the mark of the first part: it starts as the bracket and is a
// comma from then on, giving "(1.00, 2.00)".
void AppendParts(std::string& out, std::initializer_list<Part> parts, std::string_view format) {
    char before = '(';
    for (const Part& part : parts) {
        out += before;
        if (before == ',') out += ' ';
        out += part.label;
        AppendNumber(out, part.value, format.empty() ? "F2" : format);
        before = ',';
    }
    out += ')';
}

// Appends two vectors, or a vector and a number.
template <class T>
void AppendPair(std::string& out, std::string_view labelA, const Vector3& a, std::string_view labelB, const T& b, std::string_view format) {
    out += labelA;
    AppendValue(out, a, format);
    out += labelB;
    // AppendText takes plain numbers too, and sends a vector back to AppendValue.
    AppendText(out, b, format);
}

[[noreturn]] void Refuse(std::string_view format) { throw FormatError("bad format text: " + std::string(format)); }

// What stands between two braces: {index,width:format}
struct Placeholder {
    size_t index = 0;
    int width = 0;
    std::string_view format;
};

// "1,-8:0.00" gives index 1, width -8 and format "0.00". Index and width are optional only in the
// width's case; the colon and what follows may be absent too.
std::optional<Placeholder> ReadPlaceholder(std::string_view text) {
    Placeholder result;
    const size_t colon = text.find(':');
    if (colon != text.npos) result.format = text.substr(colon + 1);
    // Without a colon the numbers may run to the end of the text.
    const char *at = text.data(), *end = at + std::min(colon, text.size());
    auto read = std::from_chars(at, end, result.index);
    if (read.ec == std::errc() && read.ptr != end && *read.ptr == ',') {
        // Blanks are skipped by hand because from_chars doesn't skip them.
        at = read.ptr + 1;
        while (at != end && *at == ' ') ++at;
        read = std::from_chars(at, end, result.width);
    }
    // Both numbers must parse and nothing may be left over, so empty braces and "0x" are refused.
    return read.ec == std::errc() && read.ptr == end ? std::optional(result) : std::nullopt;
}

} // namespace

std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments) {
    std::string out;
    for (size_t at = 0; at < format.size();) {
        const size_t brace = format.find_first_of("{}", at);
        // If no brace is left, the count is larger than the rest and substr stops at the end.
        out += format.substr(at, brace - at);
        if (brace == format.npos) break;
        // A brace at the very end is compared with empty text, so it doesn't count as doubled.
        if (format.substr(brace + 1, 1) == format.substr(brace, 1)) {
            out += format[brace];
            at = brace + 2;
            continue;
        }
        const size_t end = format.find('}', brace + 1);
        // A single closing brace, or an opening one that is never closed.
        if (format[brace] == '}' || end == format.npos) Refuse(format);
        const auto placeholder = ReadPlaceholder(format.substr(brace + 1, end - brace - 1));
        if (!placeholder || placeholder->index >= arguments.size()) Refuse(format);

        // Marks where this argument begins, so that only its own text is measured and padded.
        const size_t start = out.size();
        arguments[placeholder->index].AppendTo(out, placeholder->format);
        if (placeholder->width) {
            // "1.50" with width 8 gets four blanks in front, with -8 four behind. Longer text is
            // not cut.
            const int blanks = std::abs(placeholder->width) - Text16::Length(std::string_view(out).substr(start));
            if (blanks > 0) out.insert(placeholder->width > 0 ? start : out.size(), blanks, ' ');
        }
        at = end + 1;
    }
    return out;
}

void AppendObject(std::string& out, const Sys::Object* object) {
    // The check comes before ToString, which must not be called on a destroyed object.
    if (object) out += ObjectHeader::IsAlive(object) ? object->ToString() : "null";
}

void AppendValue(std::string& out, const Vector2& v, std::string_view format) { AppendParts(out, {{"", v.x}, {"", v.y}}, format); }
void AppendValue(std::string& out, const Vector3& v, std::string_view format) {
    AppendParts(out, {{"", v.x}, {"", v.y}, {"", v.z}}, format);
}
void AppendValue(std::string& out, const Vector4& v, std::string_view format) {
    AppendParts(out, {{"", v.x}, {"", v.y}, {"", v.z}, {"", v.w}}, format);
}
void AppendValue(std::string& out, const Quaternion& q, std::string_view format) { AppendValue(out, Vector4{q.x, q.y, q.z, q.w}, format); }
void AppendValue(std::string& out, const Color& c, std::string_view format) { AppendValue(out, Vector4{c.r, c.g, c.b, c.a}, format); }
void AppendValue(std::string& out, const Color32& c, std::string_view format) {
    const auto part = [](uint8_t value) { return static_cast<float>(value); };
    // Bytes are whole numbers, so the default here has no decimals.
    AppendValue(out, Vector4{part(c.r), part(c.g), part(c.b), part(c.a)}, format.empty() ? "0" : format);
}
void AppendValue(std::string& out, const Matrix4x4& m, std::string_view format) {
    for (int row = 0; row < 4; ++row) {
        // The break goes before each row but the first, so none trails.
        if (row) out += '\n';
        AppendValue(out, m.GetRow(row), format);
    }
}
void AppendValue(std::string& out, const Rect& r, std::string_view format) {
    AppendParts(out, {{"x:", r.x}, {"y:", r.y}, {"width:", r.width}, {"height:", r.height}}, format);
}
void AppendValue(std::string& out, const RectOffset& r, std::string_view format) {
    const auto part = [](int value) { return static_cast<float>(value); };
    AppendParts(out, {{"left:", part(r.left)}, {"right:", part(r.right)}, {"top:", part(r.top)}, {"bottom:", part(r.bottom)}},
                format.empty() ? "0" : format);
}
void AppendValue(std::string& out, const Bounds& b, std::string_view format) {
    AppendPair(out, "Center: ", b.center, ", Extents: ", b.extents, format);
}
void AppendValue(std::string& out, const Ray& r, std::string_view format) {
    AppendPair(out, "Origin: ", r.origin, ", Direction: ", r.direction, format);
}
void AppendValue(std::string& out, const Plane& p, std::string_view format) {
    // The default is filled in here because the distance goes to AppendText and bypasses the one
    // in AppendParts.
    AppendPair(out, "Normal: ", p.normal, ", Distance: ", p.distance, format.empty() ? "F2" : format);
}
// A plain number without brackets, so an empty format is passed on as it is.
void AppendValue(std::string& out, const LayerMask& mask, std::string_view format) { AppendText(out, mask.value, format); }

} // namespace Engine
