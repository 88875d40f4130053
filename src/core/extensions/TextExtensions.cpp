/*
 * Turns text into its source-code form and appends numbers to a caller's string in place. The
 * signed overload writes the sign itself and hands the magnitude to the unsigned one, which does
 * the padding and digits. The float overload formats at the end of the builder, then inserts
 * padding into what it has just written.
 */
#include "core/extensions/TextExtensions.h"

#include "engine/object/text/Numbers.h"

#include <charconv>

namespace Kestrom {

std::string StringExtensions::ToLiteral(std::string_view text) {
    // The two strings run in step: a character at index i of the first becomes a backslash and the
    // letter at index i of the second. The explicit length 11 is needed because the first one
    // begins with a zero byte.
    constexpr std::string_view special("\0\a\b\t\n\v\f\r\"'\\", 11), letters = "0abtnvfr\"'\\";
    std::string literal;
    for (const char c : text) {
        const size_t index = special.find(c);
        if (index == special.npos)
            literal += c;
        else
            (literal += '\\') += letters[index];
    }
    return literal;
}

namespace StringBuilderExtensions {

std::string& Concat(std::string& builder, uint32_t value, int padAmount, char padChar, int base) {
    if (base < 2 || base > 16) throw std::invalid_argument("a number's base is 2 to 16");
    char digits[32];
    const int count = static_cast<int>(std::to_chars(digits, std::end(digits), value, base).ptr - digits);
    if (count < padAmount) builder.append(padAmount - count, padChar);
    for (int i = 0; i < count; ++i) builder += digits[i] >= 'a' ? static_cast<char>(digits[i] - 'a' + 'A') : digits[i];
    return builder;
}

std::string& Concat(std::string& builder, int32_t value, int padAmount, char padChar, int base) {
    if (value >= 0 || base < 2 || base > 16) return Concat(builder, static_cast<uint32_t>(value), padAmount, padChar, base);
    builder += '-';
    // Negating after the cast also works for the smallest value: -2147483648 gives 2147483648,
    // which an int32_t can't hold.
    return Concat(builder, -static_cast<uint32_t>(value), padAmount, padChar, base);
}

std::string& Concat(std::string& builder, float value, int decimalPlaces, int padAmount, char padChar) {
    const char format[] = {'F', static_cast<char>('0' + decimalPlaces / 10), static_cast<char>('0' + decimalPlaces % 10)};
    size_t start = builder.size();
    AppendNumber(builder, value, {format, 3});
    if (builder[start] == '-') ++start;
    // Padding counts the digits before the point only: -1.5 with one decimal place and a padAmount
    // of 3 becomes -001.5.
    const int count = static_cast<int>(std::min(builder.find('.', start), builder.size()) - start);
    if (count < padAmount) builder.insert(start, padAmount - count, padChar);
    return builder;
}

} // namespace StringBuilderExtensions

} // namespace Kestrom
