/*
 * Decides from two neighbouring characters alone whether a line may be cut between them. The first
 * rule that applies wins, so the order of the tests matters: prohibitions around `b` come before
 * the permission after a space.
 */
#include "engine/ui/text/LineBreaks.h"

#include <algorithm>
#include <string_view>

namespace Engine {

static bool IsIn(std::u32string_view list, char32_t character) { return list.find(character) != list.npos; }

// Chinese, Japanese, Korean and full-width characters: lines break around them.
static bool IsWide(char32_t character) {
    static constexpr char32_t ranges[][2] = {{0x1100, 0x11FF}, {0x2E80, 0xA4CF}, {0xA960, 0xA97F}, {0xAC00, 0xD7FF},
                                             {0xF900, 0xFAFF}, {0xFE30, 0xFE4F}, {0xFF00, 0xFFEF}, {0x20000, 0x3FFFF}};
    return std::ranges::any_of(ranges, [&](const auto& range) { return character >= range[0] && character <= range[1]; });
}

// A rough test: everything from 0xC0 up to 0x2000 counts, such as accented, Greek and Cyrillic
// letters.
static bool IsLetter(char32_t character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z') || (character >= 0xC0 && character < 0x2000);
}

bool MayBreakBetween(char32_t a, char32_t b) {
    constexpr std::u32string_view wideClosers = U"、。，．：；？！）］｝〉》」』】〕〗〞”…—·～％℃°ー々", closers = U"!),.:;?]}%’";
    constexpr std::u32string_view wideOpeners = U"（［｛〈《「『【〔〖〝“‘＄￥￡", openers = U"([{", unbroken = U"\u00A0\u2060";
    // No break before a space keeps spaces at the line's end; the break follows the last of them.
    if (IsIn(unbroken, a) || IsIn(unbroken, b) || b == ' ' || IsIn(wideClosers, b) || IsIn(closers, b)) return false;
    if (a == ' ') return true;
    if (IsIn(wideOpeners, a) || IsIn(openers, a)) return false;
    // "well-known" may break after the hyphen, "-5" may not.
    return IsWide(a) || IsWide(b) || IsIn(wideClosers, a) || IsIn(wideOpeners, b) || (a == '-' && IsLetter(b));
}

} // namespace Engine
