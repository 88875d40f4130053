/*
 * Turns numbers into text and text into numbers. Formatted output mostly goes through a string of
 * decimal digits with a movable point, so rounding and percent work on digits and not on binary
 * fractions. A standard format such as "F2" is rewritten as a pattern; the section that fits the
 * sign is picked, the number is rounded for it, and the pattern is walked once more to write the
 * digits. Integers as "D" or "X" and floats without a format go straight through `to_chars`.
 * Readers return an error code, which becomes either an exception or an empty optional.
 */
#include "engine/object/text/Numbers.h"

#include "engine/object/text/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine {

namespace {

// 0.digits x 10^point; no digits for zero.
struct Decimal {
    // Holds no zeros at its end: 1200 is "12" with point 4, and 0.05 is "5" with point -1.
    std::string digits;
    int point = 0;
    bool isNegative = false;

    // The shortest number that reads back to the value.
    template <class T> static Decimal Of(T value) {
        char text[40];
        // NaN and infinity must be sorted out before, as their text has no exponent to find.
        const auto end = std::to_chars(text, std::end(text), std::abs(value), std::chars_format::scientific).ptr; // "1.2345e+03"
        const std::string_view all(text, end - text);
        const size_t exponent = all.find('e');
        Decimal result{{all[0]}, 0, std::signbit(value)};
        // Steps over the point. "1e+03" has its 'e' at 1, so there is nothing more to add.
        if (exponent > 2) result.digits += all.substr(2, exponent - 2);
        // `from_chars` takes a minus sign but no plus, so a plus is skipped by hand.
        std::from_chars(text + exponent + (all[exponent + 1] == '+' ? 2 : 1), end, result.point);
        // Scientific form has one digit before the point, this one has none: 1.2345e+03 becomes
        // 0.12345 x 10^4.
        ++result.point;
        result.DropZeros();
        return result;
    }
    static Decimal Of(uint64_t magnitude, bool isNegative) {
        Decimal result{std::to_string(magnitude), 0, isNegative};
        result.point = static_cast<int>(result.digits.size());
        result.DropZeros();
        return result;
    }

    bool IsZero() const { return digits.empty(); }
    // Counts from the first digit. Places outside of the digits are zeros, which gives the padding
    // on both sides.
    char Digit(int place) const { return place >= 0 && place < static_cast<int>(digits.size()) ? digits[place] : '0'; }

    // Rounds halves away from zero.
    void Round(int places) {
        // How many digits stay. 1234.5 without decimals keeps 4, and the 5 behind them makes it
        // 1235. Below 0 even the first digit lies too far back to round up, so 0.004 with one
        // decimal becomes zero.
        const int kept = point + places;
        if (kept >= static_cast<int>(digits.size())) return;
        const bool isUp = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        if (isUp) {
            while (!digits.empty() && digits.back() == '9') digits.pop_back();
            // All kept digits were nines, or none was kept: 99.96 with one decimal becomes "1"
            // with point 3, which is 100, and 0.05 becomes 0.1.
            if (digits.empty()) {
                digits = "1";
                ++point;
            } else
                ++digits.back();
        }
        DropZeros();
    }

private:
    void DropZeros() {
        while (!digits.empty() && digits.back() == '0') digits.pop_back();
        // Zero has a single form without a sign, so -0.001 as "0.00" gets no minus.
        if (digits.empty()) point = 0, isNegative = false;
    }
};

// One section of a pattern such as "#,##0.00%".
class Pattern {
public:
    // Counts the places ahead of any output, since the first digit can't be written before it is
    // known how many places follow. Only a view is kept, so the text must outlive the pattern.
    explicit Pattern(std::string_view text) : text(text) {
        bool isWhole = true;
        Walk([&](char c, bool isLiteral) {
            if (isLiteral) return;
            if (c == '.')
                isWhole = false;
            else if (c == ',')
                hasGroups = true;
            else if (c == '%')
                isPercent = true;
            else if (isWhole) {
                ++wholePlaces;
                // From the first 0 on, each further place counts, even a #: "0##" shows at least
                // three digits.
                if (c == '0' || wholeZeros) ++wholeZeros;
            } else {
                ++places;
                if (c == '0') zeros = places;
            }
        });
    }

    Decimal Prepared(Decimal number) const {
        // Percent moves the point by two, 0.125 to 12.5, and does so before rounding because the
        // places are those of the shown number. Zero must keep its point at 0.
        if (isPercent && !number.IsZero()) number.point += 2;
        number.Round(places);
        return number;
    }

    void Append(std::string& out, const Decimal& number) const {
        const int whole = std::max({number.point, wholeZeros, 0}); // digits before the point
        // Decimals to show: those the number still has after rounding, but no fewer than the
        // pattern demands. "0.0#" gives 2.0 for 2 and 2.25 for 2.25.
        const int shown = std::max(zeros, static_cast<int>(number.digits.size()) - number.point);
        int next = whole, placesLeft = wholePlaces, fraction = 0;
        // Writes whole digits until `until` of them are left. 1234567 in "#,##0" has 7 digits for
        // 4 places, so the first place writes "1,234," and the others add 5, 6 and 7.
        const auto appendWhole = [&](int until) {
            for (; next > until; --next) {
                // Where the pattern wants more digits than the number has, this place is negative
                // and gives a leading zero.
                out += number.Digit(number.point - next);
                // `next` still counts the digit just written, so a comma follows when a multiple
                // of three remains.
                if (hasGroups && next > 1 && next % 3 == 1) out += ',';
            }
        };
        Walk([&](char c, bool isLiteral) {
            if (isLiteral || c == '%')
                out += c;
            else if (c == '.') {
                // Writes the digits that had no place: ".00" has none before the point, yet 12.5
                // gives "12.50".
                appendWhole(0);
                // The point goes away with its decimals: "0.#" shows 3 as "3".
                if (shown > 0 && places > 0) out += c;
            } else if (c == ',')
                return;
            else if (placesLeft > 0)
                appendWhole(--placesLeft); // the first place takes all digits that have none of their own
            else if (fraction < shown)
                out += number.Digit(number.point + fraction++);
        });
    }

private:
    // Calls `visit` with each character; those in quotes, behind a backslash or without a meaning are literal.
    template <class F> void Walk(F visit) const {
        // Counting and writing both come through here, so they agree on what is a place. The
        // quotes themselves are not passed on, and an open quote makes the rest literal.
        char quote = 0;
        bool hasPoint = false;
        for (size_t i = 0; i < text.size(); ++i) {
            const char c = text[i];
            if (quote) {
                if (c == quote)
                    quote = 0;
                else
                    visit(c, true);
            } else if (c == '\'' || c == '"')
                quote = c;
            else if (c == '\\' && i + 1 < text.size())
                visit(text[++i], true);
            else if (c == '.' && hasPoint)
                continue;
            else {
                hasPoint |= c == '.';
                visit(c, std::string_view("0#.,%").find(c) == std::string_view::npos);
            }
        }
    }

    std::string_view text;
    int wholePlaces = 0, wholeZeros = 0, places = 0, zeros = 0; // `zeros`: decimals that are always shown
    bool hasGroups = false, isPercent = false;
};

// "positive;negative;zero": the section for a number. If that is missing or empty, the first one is used.
std::string_view Section(std::string_view format, size_t wanted) {
    std::string_view first, section;
    char quote = 0;
    size_t start = 0, index = 0;
    for (size_t i = 0; i <= format.size(); ++i) {
        // The end counts as one more semicolon and closes the last section, even if a quote is
        // still open.
        const char c = i < format.size() ? format[i] : ';';
        if (i < format.size() && quote) {
            // A semicolon in quotes doesn't end a section.
            if (c == quote) quote = 0;
        } else if (c == '\'' || c == '"')
            quote = c;
        else if (c == '\\')
            ++i;
        else if (c == ';') {
            section = format.substr(start, i - start);
            if (index == 0) first = section;
            if (index++ == wanted) return section.empty() ? first : section;
            start = i + 1;
        }
    }
    return first;
}

// Picks the section by sign, then rounds. What rounds to zero moves on to the third section and is
// prepared anew from the unrounded number, as that section may have other places. "0;(0);none"
// gives "5" for 5, "(5)" for -5 and "none" for -0.4.
void AppendByPattern(std::string& out, const Decimal& number, std::string_view format) {
    const std::string_view first = Section(format, 0);
    std::string_view section = Section(format, number.isNegative ? 1 : 0);
    Decimal shown = Pattern(section).Prepared(number);
    if (shown.IsZero()) {
        section = Section(format, 2);
        shown = Pattern(section).Prepared(number);
    }
    // The same start means that the first section stands in for a missing one and needs a minus
    // sign. A negative section of its own brings its own marks.
    if (shown.isNegative && section.data() == first.data()) out += '-';
    Pattern(section).Append(out, shown);
}

void AppendExponential(std::string& out, Decimal number, int places, char letter) {
    // Keeps one digit before the point and `places` behind it, wherever the point is now.
    number.Round(places + 1 - number.point);
    // Read after rounding, which may carry: 999.9 with two places becomes 1.00E+003, not E+002.
    const int exponent = number.IsZero() ? 0 : number.point - 1;
    if (!number.IsZero()) number.point = 1;
    AppendByPattern(out, number, "0." + std::string(places, '0'));
    out += letter;
    out += exponent < 0 ? '-' : '+';
    // The sign is already written, so only the size of the exponent goes through the pattern, with
    // at least three digits.
    AppendByPattern(out, Decimal::Of(std::abs(exponent), false), "000");
}

// "F2": a letter, then up to two digits.
bool IsStandard(std::string_view format) {
    // Such a text is not tried as a pattern: a letter without a meaning ends in a `FormatError`.
    // Setting bit 32 makes a capital small, so one range covers both cases.
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    return !format.empty() && format.size() <= 3 && ((format[0] | 32) >= 'a' && (format[0] | 32) <= 'z') &&
           std::all_of(format.begin() + 1, format.end(), isDigit);
}

void AppendStandard(std::string& out, const Decimal& number, std::string_view format) {
    int places = 2;
    // Without digits `from_chars` leaves the 2 untouched; the flag lets 'E' tell that apart from a
    // written 2 and take 6 instead.
    const bool hasPlaces = std::from_chars(format.data() + 1, format.data() + format.size(), places).ec == std::errc();
    const auto decimals = [&] { return places ? "." + std::string(places, '0') : std::string(); };
    switch (format[0] & ~32) {
    // The joined pattern is a temporary that lives until the call returns, long enough for the
    // views into it.
    case 'F': return AppendByPattern(out, number, "0" + decimals());
    case 'N': return AppendByPattern(out, number, "#,##0" + decimals());
    case 'P': return AppendByPattern(out, number, "#,##0" + decimals() + "%");
    case 'E': return AppendExponential(out, number, hasPlaces ? places : 6, format[0]);
    default: throw FormatError("unknown number format " + std::string(format));
    }
}

template <class T> void AppendFloating(std::string& out, T value, std::string_view format, int digits) {
    // These two come first, whatever the format, because they have no decimal digits.
    if (std::isnan(value))
        out += "NaN";
    else if (std::isinf(value))
        out += value < 0 ? "-Infinity" : "Infinity";
    else if (IsStandard(format))
        AppendStandard(out, Decimal::Of(value), format);
    else if (!format.empty())
        AppendByPattern(out, Decimal::Of(value), format);
    else {
        char text[40];
        // Comparing with 0 also catches negative zero, which is then written without its sign.
        // `digits` counts significant digits, not decimals.
        const char* end = std::to_chars(text, std::end(text), value == 0 ? T{} : value, std::chars_format::general, digits).ptr;
        for (const char* c = text; c != end; ++c) out += *c == 'e' ? 'E' : *c;
    }
}

// Text of a number as `from_chars` takes it: no blanks, no leading plus sign.
std::string_view Bare(std::string_view text) {
    text = Trim(text);
    // The plus of "+-5" stays, so that `from_chars` refuses it instead of reading -5.
    return text.size() > 1 && text[0] == '+' && text[1] != '-' ? text.substr(1) : text;
}

// Stores the result in `value`, or returns the error.
std::errc ReadInt(std::string_view text, int& value) {
    text = Bare(text);
    const auto read = std::from_chars(text.data(), text.data() + text.size(), value);
    // Anything left behind the number is an error and outranks overflow: "12x" is invalid. Empty
    // text gets its error from `from_chars`.
    return read.ptr == text.data() + text.size() ? read.ec : std::errc::invalid_argument;
}

std::errc ReadFloat(std::string_view text, float& value) {
    text = Bare(text);
    const std::string_view digits = text.substr(text.starts_with('-'));
    if (digits == "NaN" || digits == "Infinity") {
        value = digits == "NaN" ? NAN : text[0] == '-' ? -INFINITY : INFINITY;
        return {};
    }
    // Keeps out the other words that `from_chars` knows, such as "inf" and "nan".
    if (digits.empty() || !(digits[0] == '.' || (digits[0] >= '0' && digits[0] <= '9'))) return std::errc::invalid_argument;
    long double wide; // has room for what is too small for a float, which is 0 and no error
    const auto read = std::from_chars(text.data(), text.data() + text.size(), wide);
    if (read.ptr != text.data() + text.size()) return std::errc::invalid_argument;
    if (read.ec != std::errc()) return read.ec;
    value = static_cast<float>(wide);
    // 1e39 fits the wide type but not a float and counts as too large, while 1e-50 becomes 0.
    return std::isinf(value) ? std::errc::result_out_of_range : std::errc();
}

std::errc ReadBool(std::string_view text, bool& value) {
    const std::string word = ToLower(Trim(text));
    value = word == "true";
    return value || word == "false" ? std::errc() : std::errc::invalid_argument;
}

// The reader's signature settles T. `value` starts unset and is returned only when the reader
// reports no error.
template <class T> T Parse(std::errc (*read)(std::string_view, T&), std::string_view text, std::string_view kind) {
    T value;
    const std::errc error = read(text, value);
    if (error == std::errc::result_out_of_range) throw OverflowError("too large for " + std::string(kind) + ": " + std::string(text));
    if (error != std::errc()) throw FormatError("not " + std::string(kind) + ": " + std::string(text));
    return value;
}

template <class T> std::optional<T> TryParse(std::errc (*read)(std::string_view, T&), std::string_view text) {
    T value;
    return read(text, value) == std::errc() ? std::optional(value) : std::nullopt;
}

} // namespace

void AppendNumber(std::string& out, float value, std::string_view format) { AppendFloating(out, value, format, 7); }
void AppendNumber(std::string& out, double value, std::string_view format) { AppendFloating(out, value, format, 15); }

void AppendNumber(std::string& out, uint64_t magnitude, bool isNegative, uint64_t bits, std::string_view format) {
    // Works on magnitude and sign apart, so the whole range of 64 bits fits. "D" and "X" are
    // written here; other formats become a Decimal.
    if (format.empty()) format = "D";
    const char letter = format[0] & ~32;
    if (!IsStandard(format) || (letter != 'D' && letter != 'X')) {
        const Decimal number = Decimal::Of(magnitude, isNegative);
        return IsStandard(format) ? AppendStandard(out, number, format) : AppendByPattern(out, number, format);
    }
    char text[24];
    // Hexadecimal shows the given bits, so a negative number needs no sign there.
    const auto end = std::to_chars(text, std::end(text), letter == 'X' ? bits : magnitude, letter == 'X' ? 16 : 10).ptr;
    std::string digits(text, end);
    if (format[0] == 'X') digits = ToUpper(digits);
    size_t shortest = 0;
    std::from_chars(format.data() + 1, format.data() + format.size(), shortest);
    // The minus goes before the zeros and is not counted: -42 as "D4" is "-0042".
    if (isNegative && letter == 'D') out += '-';
    if (digits.size() < shortest) out.append(shortest - digits.size(), '0');
    out += digits;
}

int ParseInt(std::string_view text) { return Parse(ReadInt, text, "a whole number"); }
float ParseFloat(std::string_view text) { return Parse(ReadFloat, text, "a number"); }
bool ParseBool(std::string_view text) { return Parse(ReadBool, text, "true or false"); }
std::optional<int> TryParseInt(std::string_view text) { return TryParse(ReadInt, text); }
std::optional<float> TryParseFloat(std::string_view text) { return TryParse(ReadFloat, text); }
std::optional<bool> TryParseBool(std::string_view text) { return TryParse(ReadBool, text); }

} // namespace Engine
