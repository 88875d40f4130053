/*
 * Small helpers for byte strings: trimming, ASCII case, replacing, splitting and hexadecimal. They
 * keep no state. Trimming and splitting return views into the given text, which must outlive them;
 * the others return new strings.
 */
#include "engine/object/text/Text.h"

#include <charconv>

namespace Engine {

std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n\v\f";
    const size_t start = text.find_first_not_of(blanks);
    // Text of nothing but blanks has no start and gives an empty view.
    return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return lower;
}

std::string ToUpper(std::string_view text) {
    std::string upper(text);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    return upper;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view by) {
    // An empty `what` would be found again and again at the same place.
    if (what.empty()) return std::string(text);
    std::string result;
    size_t start = 0;
    // The search goes on behind the match in the source, so `by` is not searched itself: "aaa"
    // with "aa" replaced by "b" gives "ba".
    for (size_t at; (at = text.find(what, start)) != text.npos; start = at + what.size()) {
        result += text.substr(start, at - start);
        result += by;
    }
    return result += text.substr(start);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t start = 0;;) {
        const size_t end = text.find(separator, start);
        // At the last part `end` is npos, and `substr` cuts the huge length to what is left. Empty
        // text gives one empty part.
        parts.push_back(text.substr(start, end - start));
        if (end == text.npos) return parts;
        start = end + 1;
    }
}

std::string Hex(std::span<const std::byte> bytes, bool capitals) {
    const char* digits = capitals ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const std::byte byte : bytes) {
        text += digits[std::to_integer<int>(byte >> 4)];
        text += digits[std::to_integer<int>(byte & std::byte{15})];
    }
    return text;
}

std::string FromHex(std::string_view digits) {
    std::string bytes(digits.size() / 2, '\0');
    for (size_t i = 0; i < bytes.size(); ++i) {
        unsigned char byte = 0;
        const char* first = digits.data() + 2 * i;
        // Both characters must be digits, or the whole result is empty.
        if (std::from_chars(first, first + 2, byte, 16).ptr != first + 2) return {};
        bytes[i] = static_cast<char>(byte);
    }
    // An odd count fails too.
    return digits.size() % 2 ? std::string() : bytes;
}

} // namespace Engine
