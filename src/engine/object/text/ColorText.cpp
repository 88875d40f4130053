/*
 * Turns a colour name, or hexadecimal digits after '#', into a colour. Names are tried first and
 * must match exactly, including lower case. Digits are brought to one form, two for each of red,
 * green, blue and alpha, before they are decoded; text that doesn't become four bytes gives no
 * value.
 */
#include "engine/object/text/ColorText.h"

#include "engine/object/text/Text.h"

#include <algorithm>

namespace Engine {

struct NamedColor {
    std::string_view name;
    uint32_t rgb;
};
static constexpr NamedColor colors[] = {
    {"aqua", 0x00FFFF},    {"black", 0x000000}, {"blue", 0x0000FF},  {"brown", 0xA52A2A},     {"cyan", 0x00FFFF},   {"darkblue", 0x00008B},
    {"fuchsia", 0xFF00FF}, {"green", 0x008000}, {"grey", 0x808080},  {"lightblue", 0xADD8E6}, {"lime", 0x00FF00},   {"magenta", 0xFF00FF},
    {"maroon", 0x800000},  {"navy", 0x000080},  {"olive", 0x808000}, {"orange", 0xFFA500},    {"purple", 0x800080}, {"red", 0xFF0000},
    {"silver", 0xC0C0C0},  {"teal", 0x008080},  {"white", 0xFFFFFF}, {"yellow", 0xFFFF00},
};

std::optional<Color32> TryParseColor(std::string_view text) {
    const auto named = std::ranges::find(colors, text, &NamedColor::name);
    if (named != std::end(colors))
        return Color32{static_cast<uint8_t>(named->rgb >> 16), static_cast<uint8_t>(named->rgb >> 8), static_cast<uint8_t>(named->rgb)};
    if (!text.starts_with('#')) return {};
    std::string digits;
    // The size includes '#', so three or four digits are short. "#F80" doubles to "FF8800", gains
    // "ff" for full alpha and ends as 255, 136, 0, 255.
    const bool isShort = text.size() < 6;
    for (const char digit : text.substr(1)) digits.append(isShort ? 2 : 1, digit);
    if (digits.size() == 6) digits += "ff";
    const std::string bytes = FromHex(digits);
    if (bytes.size() != 4) return {};
    const auto part = [&](size_t i) { return static_cast<uint8_t>(bytes[i]); };
    return Color32{part(0), part(1), part(2), part(3)};
}

} // namespace Engine
