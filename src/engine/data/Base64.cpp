/*
 * Turns bytes into Base64 and back, three bytes to four digits at a time, through a 24-bit group.
 */
#include "engine/data/Base64.h"

#include "engine/object/text/Numbers.h"

namespace Engine {

static constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string Base64::Encode(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t group = 0;
        for (size_t k = 0; k < 3; ++k) group = group << 8 | (i + k < bytes.size() ? static_cast<uint8_t>(bytes[i + k]) : 0);
        // Digit k needs byte k - 1, and is '=' if that is missing: "Ma" makes the group 0x4D6100
        // and the text "TWE=".
        for (size_t k = 0; k < 4; ++k) text += i + k > bytes.size() ? '=' : digits[group >> (18 - 6 * k) & 63];
    }
    return text;
}

std::string Base64::Decode(std::string_view text) {
    std::string bytes;
    uint32_t group = 0;
    size_t count = 0, padding = 0;
    for (const char c : text) {
        if (c == ' ' || c == '\t' || c == '\r' || c == '\n') continue;
        const size_t digit = c == '=' ? 0 : digits.find(c);
        padding += c == '=';
        // After a '=' only one more '=' may follow.
        if (digit == std::string_view::npos || (padding && c != '=') || padding > 2) throw FormatError("no Base64 text");
        group = group << 6 | static_cast<uint32_t>(digit);
        if (++count % 4) continue;
        for (int shift : {16, 8, 0}) bytes += static_cast<char>(group >> shift);
        group = 0;
    }
    if (count % 4) throw FormatError("no Base64 text");
    // Each '=' stands for a missing byte: "TWE=" gives three bytes, of which the last is cut.
    bytes.resize(bytes.size() - padding);
    return bytes;
}

} // namespace Engine
