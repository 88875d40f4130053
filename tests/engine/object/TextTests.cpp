/*
 * Pins down the exact text that numbers, objects, dates and strings turn into, and what strict
 * parsing turns down. Formatting cases run through ToText and Format, mostly as tables of input
 * and expected result, so a changed digit or sign shows up with its row. String positions are
 * counted in UTF-16 units although the text itself is UTF-8. The date tests change the process
 * time zone and the capture frame rate, and put both back at the end.
 */
#include "engine/object/Type.h"
#include "engine/object/text/DateTime.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/object/text/Text16.h"
#include "engine/platform/Time.h"

#include <gtest/gtest.h>

using namespace Engine;

namespace {

// Has no fields of its own; it lends Format an object with a type name to print.
struct Lamp : Object {
    ENGINE_TYPE(Lamp, Object)
};
ENGINE_DESCRIBE(Lamp) {}

constexpr double infinity = std::numeric_limits<double>::infinity();

TEST(Format, WritesNumbers) {
    // Without a format a double gets up to 15 significant digits, and halves round away from zero.
    // Rounding follows the decimal digits: 2.675 is stored slightly below that value, yet gives
    // 2.68. A carry can move the exponent, as 0.0996 is 9.96e-002, which with one decimal becomes
    // 1.0e-001.
    const struct {
        std::string_view format;
        double number;
        std::string_view text;
    } table[] = {
        {"", 16.666666666666668, "16.6666666666667"},
        {"", 1e15, "1E+15"},
        {"", 0.00001, "1E-05"},
        {"", -0.0, "0"},
        {"", -infinity, "-Infinity"},
        {"F1", 1234.5, "1234.5"},
        {"N0", 1234.5, "1,235"},
        {"P0", 1234.5, "123,450%"},
        {"E2", 1234.5, "1.23E+003"},
        {"E", 0, "0.000000E+000"},
        {"e1", 0.0996, "1.0e-001"},
        {"F", 2.675, "2.68"},
        {"F2", -0.004, "0.00"},
        {"F2", -0.005, "-0.01"},
        {"F0", 0.5, "1"},
        {"F0", 999.5, "1000"},
        {"F3", 1e21, "1000000000000000000000.000"},
        {"F2", std::nan(""), "NaN"},
        {"0.00", 1234.5, "1234.50"},
        {"#,##0", 1234.5, "1,235"},
        {"#,##0", 1234567890, "1,234,567,890"},
        {"#,##0", 12, "12"},
        {"0,000", 12, "0,012"},
        {"0.#", 1234.5, "1234.5"},
        {"0.#", 1234.02, "1234"},
        {"0.", 7.4, "7"},
        {"#", 0, ""},
        {".00", 12.345, "12.35"},
        {"0.0#", 0.05, "0.05"},
        {"0%", 1234.5, "123450%"},
        {"0.0%", 0.0005, "0.1%"},
        {"00-00", 1234.5, "12-35"},
        {"0.0 'km 0'", 3, "3.0 km 0"},
        {"\\#0", 3, "#3"},
        {"0.0;(0.0);'none'", -3, "(3.0)"},
        {"0.0;(0.0);'none'", 3, "3.0"},
        {"0.0;(0.0);'none'", -0.01, "none"},
        {"0.0;;'a;b'", -3, "-3.0"},
        {"0.0;;'a;b'", 0, "a;b"},
    };
    // Sections split by semicolons serve positive, negative and zero numbers, chosen after
    // rounding: -0.01 with one decimal is zero and picks 'none'. An empty negative section falls
    // back to the first one with a minus sign, and a quoted semicolon splits nothing.
    for (const auto& row : table) EXPECT_EQ(ToText(row.number, row.format), row.text) << row.format << " of " << row.number;

    // A float gets 7 significant digits instead of 15, so the noise of its conversion to double
    // stays hidden.
    EXPECT_EQ(Format("{0} {1} {2}", 16.666666f, 12345678.0f, 0.1f), "16.66667 1.234568E+07 0.1");
    EXPECT_EQ(Format("{0:F2} {0:0.0000}", 2.675f), "2.68 2.6750");
    // Hex follows the width of the argument's type: -5 as an int fills eight digits, a uint8_t of
    // 200 takes two. For D3 the minus sign doesn't count as a digit, hence -005.
    EXPECT_EQ(Format("{0:D4} {0:X} {0:x4} {1:X} {1:D3} {1:N0} {2:X}", 42, -5, static_cast<uint8_t>(200)),
              "0042 2A 002a FFFFFFFB -005 -5 C8");
    EXPECT_EQ(ToText(std::numeric_limits<int64_t>::min()), "-9223372036854775808");
    EXPECT_EQ(ToText(std::numeric_limits<uint64_t>::max(), "#,##0"), "18,446,744,073,709,551,615");
    EXPECT_THROW(ToText(1.5, "D2"), FormatError);
    EXPECT_THROW(ToText(1, "Q"), FormatError);
}

TEST(Format, TakesAllKindsOfValues) {
    Ref<Lamp> lamp = New<Lamp>(), none;
    lamp->name = "Torch";
    const Object& plain = *lamp;
    // An empty reference writes nothing, while one whose object was ended writes "null", as
    // checked below.
    EXPECT_EQ(Format("{0}|{1}|{2}|{3}", lamp, none, plain, lamp.Get()), "Torch (Lamp)||Torch (Lamp)|Torch (Lamp)");
    Objects::End(*lamp);
    EXPECT_EQ(Format("{0}", lamp), "null");
    lamp = nullptr;
    Objects::Sweep();

    const char* missing = nullptr;
    EXPECT_EQ(Format("{0} {1} {2} {3} {4}.{5}", true, "text", std::string("more"), 'c', missing, nullptr), "True text more c .");
    // A value without a name in the enum falls back to its number.
    EXPECT_EQ(Format("{0} {1}", WrapMode::PingPong, static_cast<WrapMode>(77)), "PingPong 77");
    // The format goes to each component in turn; without one they get two decimals.
    EXPECT_EQ(Format("{0} {0:0.#}", Vector2{1, 2}), "(1.00, 2.00) (1, 2)");
    EXPECT_EQ(ToText(Rect{1, 2, 3, 4}), "(x:1.00, y:2.00, width:3.00, height:4.00)");
    EXPECT_EQ(ToText(Bounds{{}, {0.5f, 0.5f, 0.5f}}), "Center: (0.00, 0.00, 0.00), Extents: (0.50, 0.50, 0.50)");
}

TEST(Format, PlacesItsArguments) {
    // A positive width aligns right and a negative one left. Text longer than its width isn't cut,
    // and doubled braces stand for single ones.
    EXPECT_EQ(Format("{1,8:0.00}|{0,-4}|{0,2}|{{{0}}}", "abc", 1.5), "    1.50|abc |abc|{abc}");
    // The face takes two UTF-16 units, so a width of 3 leaves room for one space.
    EXPECT_EQ(Format("{0,3}|", "\U0001F600"), " \U0001F600|") << "counts as two";
    for (std::string_view bad : {"{0", "0}", "{}", "{1}", "{-1}", "{0,}", "{0,x}", "{a}", "{"})
        EXPECT_THROW(Format(bad, 1), FormatError) << bad;
}

TEST(Numbers, AreReadStrictly) {
    EXPECT_EQ(ParseInt(" -42\t"), -42);
    EXPECT_EQ(ParseInt("+7"), 7);
    // Too small for a float becomes zero, whereas too large, as 1e39 below, throws.
    EXPECT_EQ(ParseFloat("1e-60"), 0);
    EXPECT_EQ(ParseFloat(" -.5"), -0.5f);
    EXPECT_EQ(ParseFloat("-Infinity"), -infinity);
    EXPECT_TRUE(ParseBool(" TRUE "));
    // Blanks around a number and one sign are fine; separators, fractions and other bases are not.
    for (std::string_view bad : {"", " ", "1,000", "4.5", "0x10", "1 2", "+-1", "--1", "ten"}) {
        EXPECT_THROW(ParseInt(bad), FormatError) << bad;
        EXPECT_FALSE(TryParseInt(bad)) << bad;
    }
    for (std::string_view bad : {"", "1,5", "nan(1)", "inf", "1.5f", "-", "."}) EXPECT_THROW(ParseFloat(bad), FormatError) << bad;
    // One more than the largest 32-bit int.
    EXPECT_THROW(ParseInt("2147483648"), OverflowError);
    EXPECT_THROW(ParseFloat("1e39"), OverflowError);
    EXPECT_FALSE(TryParseFloat("1e5000") || TryParseBool("1"));
}

TEST(Text16, CountsLikeServersAndScripts) {
    // Units by character are 1, 1, 1, 2 and 1, six in all, which puts the z at 5.
    const std::string text = "a\u00E4\u6587\U0001F600z";
    EXPECT_EQ(Text16::Length(text), 6);
    EXPECT_EQ(Text16::Units(text), u"a\u00E4\u6587\U0001F600z");
    EXPECT_EQ(Text16::FromUnits(u"a\u00E4\u6587\U0001F600z"), text);
    EXPECT_EQ(Text16::IndexOf(text, "z"), 5);
    EXPECT_EQ(Text16::IndexOf("abab", "ab", 1), 2);
    EXPECT_EQ(Text16::LastIndexOf("abab", "ab"), 2);
    EXPECT_EQ(Text16::LastIndexOf(text, "q"), -1);
    // The face fills units 3 and 4. A cut that takes one half of it drops that half: from 2 with
    // length 2 leaves just the character before it, from 4 with length 2 just the z. A start or
    // length past the end is shortened to what there is.
    const struct {
        int start, length;
        std::string_view part;
    } cuts[] = {{1, 2, "\u00E4\u6587"}, {2, 2, "\u6587"}, {3, 2, "\U0001F600"}, {4, 2, "z"}, {4, 1, ""}, {4, 0, ""},
                {5, 99, "z"},           {9, 1, ""}};
    for (const auto& cut : cuts) EXPECT_EQ(Text16::Substring(text, cut.start, cut.length), cut.part) << cut.start << " " << cut.length;

    // A stray byte, two sequences that break off, a surrogate, an overlong form and a code point
    // above U+10FFFF. None of them may swallow several bytes as one character.
    for (std::string_view bad : {"\xFF", "\xC3", "\xE6\x96", "\xED\xA0\x80", "\xC0\xAF", "\xF4\x90\x80\x80"})
        EXPECT_EQ(Text16::Length(bad), static_cast<int>(bad.size())) << "each bad byte is one unit";
}

TEST(Text, ChangesOnlyWhatItShould) {
    EXPECT_EQ(Trim(" \t a b\r\n"), "a b");
    // The umlaut stays as it is; of these three letters the two ASCII ones change.
    EXPECT_EQ(ToUpper("a\u00E4z"), "A\u00E4Z");
    // Matches are taken from the left and don't overlap: the first two letters become b, the third
    // remains.
    EXPECT_EQ(Replace("aaa", "aa", "b"), "ba");
    EXPECT_EQ(Split("a,,b", ','), (std::vector<std::string_view>{"a", "", "b"}));
    EXPECT_EQ(Split("", ',').size(), 1u);
    constexpr std::array bytes{std::byte{0}, std::byte{0xAF}};
    EXPECT_EQ(Hex(bytes) + Hex(bytes, true), "00af00AF");
}

TEST(DateTime, CountsFromTheYearOneTo9999) {
    const DateTime date(DateTime::Parts{2025, 5, 4, 13, 20, 11, 7});
    // Ticks are 100 nanoseconds long, so the 7 milliseconds are the 70000 at the end.
    EXPECT_EQ(date.GetTicks(), 638819616110070000);
    EXPECT_EQ(Format("{0}|{0:yyyyMMdd_hhmmss}|{0:HH:mm:ss.fff 'mm'}", date), "2025-05-04 13:20:11|20250504_012011|13:20:11.007 mm");
    // May 4 is day 124 of 2025, so 125 days back is December 30. The added half millisecond counts
    // as a whole one, 7 becoming 8.
    EXPECT_EQ(date.AddDays(-125).AddSeconds(0.0005).ToString("yyyy-MM-dd fff"), "2024-12-30 008");
    EXPECT_EQ(date.AddSeconds(std::nan("")), date);
    EXPECT_EQ(DateTime(DateTime::Parts{2024, 2, 29}).AddDays(366).ToString(), "2025-03-01 00:00:00");
    // The hour hh runs from 12 through 1 to 11, so midnight reads 12.
    EXPECT_EQ(DateTime(DateTime::Parts{1, 1, 1, 0, 5}).ToString("hh:mm"), "12:05");
    EXPECT_THROW(DateTime(DateTime::Parts{2025, 2, 29}), OverflowError);
    // A default date is the very start of year one, with nothing before it.
    EXPECT_THROW(DateTime().AddSeconds(-1), OverflowError);
    for (const double seconds : {1e300, -1e300}) EXPECT_THROW(date.AddSeconds(seconds), OverflowError);
}

TEST(DateTime, TurnsLocalOnce) {
    // Copied into a string, since setenv may invalidate the pointer that getenv returned.
    const std::string before = getenv("TZ") ? getenv("TZ") : "";
    // POSIX counts offsets westwards, so -8 means eight hours ahead of UTC, and 20:00 becomes
    // 04:00 the next day.
    setenv("TZ", "CST-8", 1);
    tzset();
    const DateTime local = DateTime(DateTime::Parts{2025, 5, 4, 20}).ToLocalTime();
    EXPECT_EQ(local.ToString(), "2025-05-05 04:00:00");
    // A date remembers that it is local; otherwise this would add the eight hours again.
    EXPECT_EQ(local.ToLocalTime(), local);
    EXPECT_TRUE(DateTime::Now().IsLocal());
    // While capturing, the clock starts from a fixed moment rather than the real date, so that
    // recorded frames repeat.
    Time::captureFramerate = 10;
    EXPECT_TRUE(DateTime::Now().ToString().starts_with("2025-01-01 12:0"));
    Time::captureFramerate = 0;
    if (before.empty())
        unsetenv("TZ");
    else
        setenv("TZ", before.c_str(), 1);
    // The C library must read the restored zone again, or later tests would go on with the one set
    // here.
    tzset();
}

} // namespace
