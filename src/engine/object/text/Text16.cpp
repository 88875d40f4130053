/*
 * Translates between UTF-8 bytes and positions in UTF-16 units. Each walk decodes one character at
 * a time and advances by its bytes while counting one or two units, so finding a position takes
 * time in proportion to the text before it. Searches run on the bytes, and just their results are
 * turned into units.
 */
#include "engine/object/text/Text16.h"

#include <algorithm>

namespace Engine {

namespace {

struct Character {
    char32_t code; // a bad byte as the sign that stands for such
    int bytes;

    int Units() const { return code > 0xFFFF ? 2 : 1; }
};

// Decodes the first character; the text must not be empty. A bad sequence takes up one byte, so
// reading resumes at the very next one.
Character Read(std::string_view text) {
    const auto lead = static_cast<uint8_t>(text[0]);
    // 0xC0 and 0xC1 could only begin forms that are too long, and from 0xF5 on codes would pass
    // 0x10FFFF.
    const int length = lead < 0x80                   ? 1
                       : lead >= 0xC2 && lead < 0xE0 ? 2
                       : lead >= 0xE0 && lead < 0xF0 ? 3
                       : lead >= 0xF0 && lead < 0xF5 ? 4
                                                     : 0;
    constexpr Character bad{0xFFFD, 1};
    if (length == 1) return {lead, 1};
    if (length == 0 || text.size() < static_cast<size_t>(length)) return bad;
    // The mask leaves the lead's own bits: for E2 82 AC that is 2, and six bits from each
    // following byte make 0x20AC.
    char32_t code = lead & (0x7F >> length);
    for (int i = 1; i < length; ++i) {
        if ((text[i] & 0xC0) != 0x80) return bad;
        code = code << 6 | (text[i] & 0x3F);
    }
    const bool isTooLong = (length == 3 && code < 0x800) || (length == 4 && code < 0x10000);
    const bool isHalf = code >= 0xD800 && code < 0xE000;
    return isTooLong || isHalf || code > 0x10FFFF ? bad : Character{code, length};
}

// The first byte at or behind the given unit, or the last one at or before it.
size_t BytesUpTo(std::string_view text, int units, bool whole) {
    // For a character of two units and `units` 1, this gives the byte behind it, or with `whole`
    // the one before it. Negative units give 0.
    size_t at = 0;
    while (at < text.size() && units > 0) {
        const Character character = Read(text.substr(at));
        units -= character.Units();
        if (units < 0 && whole) break;
        at += character.bytes;
    }
    return at;
}

void Append(std::string& out, char32_t code) {
    if (code < 0x80)
        out += static_cast<char>(code);
    else {
        const int more = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
        // The shift leaves as many leading ones in the low byte as the character has bytes: 0xC0,
        // 0xE0 or 0xF0. The cast drops what is above.
        out += static_cast<char>(0xFF00 >> (more + 1) | code >> 6 * more);
        for (int i = more - 1; i >= 0; --i) out += static_cast<char>(0x80 | (code >> 6 * i & 0x3F));
    }
}

} // namespace

std::u16string Text16::Units(std::string_view text) {
    std::u16string units;
    while (!text.empty()) {
        const Character character = Read(text);
        if (character.Units() == 2) {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 in the same step: 0x1F600
            // becomes D83D DE00.
            units += static_cast<char16_t>(0xD7C0 + (character.code >> 10));
            units += static_cast<char16_t>(0xDC00 | (character.code & 0x3FF));
        } else
            units += static_cast<char16_t>(character.code);
        text.remove_prefix(character.bytes);
    }
    return units;
}

char32_t Text16::CharacterAt(std::u16string_view units, size_t at) {
    // `at` must lie within the units. Behind the last one 0 stands in, which completes no pair.
    const char32_t unit = units[at], next = at + 1 < units.size() ? units[at + 1] : 0;
    const bool isPair = unit >= 0xD800 && unit < 0xDC00 && next >= 0xDC00 && next < 0xE000;
    return isPair ? 0x10000 + ((unit & 0x3FF) << 10 | (next & 0x3FF)) : unit;
}

std::string Text16::FromUnits(std::u16string_view units) {
    std::string text;
    for (size_t i = 0; i < units.size(); ++i) {
        const char32_t character = CharacterAt(units, i);
        const bool isHalf = character >= 0xD800 && character < 0xE000;
        // A lone half has no UTF-8 form and is replaced.
        Append(text, isHalf ? 0xFFFD : character);
        // A pair has used up the next unit too.
        i += character > 0xFFFF;
    }
    return text;
}

int Text16::Length(std::string_view text) {
    int units = 0;
    for (size_t at = 0; at < text.size();) {
        const Character character = Read(text.substr(at));
        units += character.Units();
        at += character.bytes;
    }
    return units;
}

std::string_view Text16::Substring(std::string_view text, int start, int length) {
    const size_t from = BytesUpTo(text, start, false);
    // The skipped unit still counts towards the length: from 1, two units of a pair followed by
    // "ab" are just "a".
    const int skipped = std::max(0, Length(text.substr(0, from)) - std::max(start, 0)); // 1 when a cut character was left out
    return text.substr(from, BytesUpTo(text.substr(from), length - skipped, true));
}

int Text16::IndexOf(std::string_view text, std::string_view what, int start) {
    // A start in the middle of a pair moves behind it.
    const size_t found = text.find(what, BytesUpTo(text, start, false));
    return found == text.npos ? -1 : Length(text.substr(0, found));
}

int Text16::LastIndexOf(std::string_view text, std::string_view what) {
    const size_t found = text.rfind(what);
    return found == text.npos ? -1 : Length(text.substr(0, found));
}

} // namespace Engine
