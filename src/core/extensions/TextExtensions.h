#pragma once

#include "engine/object/Object.h"

#include <string>
#include <string_view>

namespace Kestrom {

namespace StringExtensions {
std::string ToLiteral(std::string_view text); // quotes, backslashes and control characters as in source code
}

// Appends numbers to a text that is built in every frame, without temporary strings. Padding stands behind the sign.
namespace StringBuilderExtensions {
constexpr int DefaultDecimalPlaces = 5;
constexpr char DefaultPadChar = '0';
std::string& Concat(std::string& builder, uint32_t value, int padAmount = 0, char padChar = DefaultPadChar, int base = 10); // base 2 to 16
std::string& Concat(std::string& builder, int32_t value, int padAmount = 0, char padChar = DefaultPadChar, int base = 10);
std::string& Concat(std::string& builder, float value, int decimalPlaces = DefaultDecimalPlaces, int padAmount = 0,
                    char padChar = DefaultPadChar);
} // namespace StringBuilderExtensions

} // namespace Kestrom
