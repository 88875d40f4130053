#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace Engine {

// Raised for a text that is not what it should be, such as a format or a number.
struct FormatError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Raised for a number that does not fit its type, or a date outside of the calendar.
struct OverflowError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Add a number as text. Without a format: 7 digits of a float, 15 of a double. Formats: "F1" 1234.5, "N0" 1,235, "P0" 123,450%,
// "E2" 1.23E+003; of integers also "D4" 0042, "X" 2A; or a pattern as "0.00", "#,##0", "0.#", "0%", "positive;negative;zero", in which
// other characters stand for themselves. Halves are rounded away from zero.
void AppendNumber(std::string& out, float value, std::string_view format);
void AppendNumber(std::string& out, double value, std::string_view format);
void AppendNumber(std::string& out, uint64_t magnitude, bool isNegative, uint64_t bits, std::string_view format); // "X" shows the bits

// Blanks around are allowed, groups of digits are not. On failure the first three raise `FormatError` or `OverflowError`.
int ParseInt(std::string_view text);
float ParseFloat(std::string_view text);
bool ParseBool(std::string_view text); // "true" or "false", in capitals or not
std::optional<int> TryParseInt(std::string_view text);
std::optional<float> TryParseFloat(std::string_view text);
std::optional<bool> TryParseBool(std::string_view text);

} // namespace Engine
