/*
 * Converts between a count of ticks and calendar parts, and does arithmetic, local time and text
 * on top of that count. Calendar rules such as leap years are left to std::chrono. Parts and the
 * results of arithmetic go through the constructor that takes ticks, which holds the range check,
 * so GetParts can rely on a valid count.
 */
#include "engine/object/text/DateTime.h"

#include "engine/object/maths/Maths.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace Engine {

namespace {

using namespace std::chrono;

constexpr int64_t ticksPerDay = 86400 * DateTime::ticksPerSecond;
constexpr sys_days firstDay = year(1) / 1 / 1, endOfDays = year(10000) / 1 / 1;
// A default sys_days is 1970-01-01, so this is the 719162 days before it, in ticks.
constexpr int64_t unixEpoch = (sys_days() - firstDay).count() * ticksPerDay;

// Refuses dates such as 30 February, and second 60. A year such as 0 gets through here but gives
// negative ticks, which the constructor refuses.
int64_t ToTicks(const DateTime::Parts& p) {
    const year_month_day date(year(p.year), month(p.month), day(p.day));
    const auto isBelow = [](int part, int end) { return part >= 0 && part < end; };
    if (!date.ok() || !isBelow(p.hour, 24) || !isBelow(p.minute, 60) || !isBelow(p.second, 60) || !isBelow(p.millisecond, 1000))
        throw OverflowError("no such date or time of day");
    const int64_t seconds = (p.hour * 60 + p.minute) * 60 + p.second;
    return (sys_days(date) - firstDay).count() * ticksPerDay + (seconds * 1000 + p.millisecond) * (DateTime::ticksPerSecond / 1000);
}

} // namespace

DateTime::DateTime(int64_t ticks, bool isLocal) : ticks(ticks), isLocal(isLocal) {
    // The upper end is excluded: the last valid moment is one tick before year 10000.
    if (ticks < 0 || ticks >= (endOfDays - firstDay).count() * ticksPerDay) throw OverflowError("date outside of the years 1 to 9999");
}

DateTime::DateTime(const Parts& parts, bool isLocal) : DateTime(ToTicks(parts), isLocal) {}

DateTime::Parts DateTime::GetParts() const {
    const year_month_day date = firstDay + days(ticks / ticksPerDay);
    // What remains of the day is cut to whole milliseconds, below 86400000 and so within an int.
    // 3723004 reads as 01:02:03.004.
    const int milliseconds = static_cast<int>(ticks % ticksPerDay / (ticksPerSecond / 1000)), seconds = milliseconds / 1000;
    return {static_cast<int>(date.year()),
            static_cast<int>(unsigned(date.month())),
            static_cast<int>(unsigned(date.day())),
            seconds / 3600,
            seconds / 60 % 60,
            seconds % 60,
            milliseconds % 1000};
}

DateTime DateTime::AddSeconds(double seconds) const {
    // The limit is checked before multiplying by ticksPerMillisecond, which could overflow.
    // Anything within it, added to valid ticks, still fits 64 bits, and the constructor then makes
    // the exact check.
    constexpr int64_t ticksPerMillisecond = ticksPerSecond / 1000, most = ticksPerDay / ticksPerMillisecond * 366 * 10000;
    const int64_t milliseconds = Maths::Saturate<int64_t>(Maths::RoundAway(seconds * 1000));
    if (milliseconds > most || milliseconds < -most) throw OverflowError("date outside of the years 1 to 9999");
    return DateTime(ticks + milliseconds * ticksPerMillisecond, isLocal);
}

// The double factor keeps large day counts from overflowing an int.
DateTime DateTime::AddDays(int days) const { return AddSeconds(days * 86400.0); }

DateTime DateTime::ToLocalTime() const {
    if (isLocal) return *this;
    const std::time_t seconds = (ticks - unixEpoch) / ticksPerSecond;
    std::tm local;
    localtime_r(&seconds, &local);
    // The offset is the one in force at that moment, summer time included. Adding it to the full
    // count keeps fractions of a second.
    return DateTime(ticks + local.tm_gmtoff * ticksPerSecond, true);
}

std::string DateTime::ToString(std::string_view format) const {
    if (format.empty()) format = "yyyy-MM-dd HH:mm:ss";
    const Parts parts = GetParts();
    // For h, hour 0 becomes 12 and hour 13 becomes 1.
    const struct {
        char letter;
        int value;
    } fields[] = {{'y', parts.year},   {'M', parts.month},  {'d', parts.day},        {'H', parts.hour}, {'h', (parts.hour + 11) % 12 + 1},
                  {'m', parts.minute}, {'s', parts.second}, {'f', parts.millisecond}};
    std::string text;
    for (size_t at = 0; at < format.size();) {
        const char c = format[at];
        size_t end = at + 1;
        if (c == '\'') {
            // Without a closing quote the rest of the format is taken literally.
            end = std::min(format.find('\'', end), format.size());
            text += format.substr(at + 1, end - at - 1);
            at = end + 1;
            continue;
        }
        while (end < format.size() && format[end] == c) ++end;
        // A run of one letter is a single field and its length the number of digits asked for:
        // "MM" passes "D2".
        const auto* field = std::find_if(std::begin(fields), std::end(fields), [c](const auto& one) { return one.letter == c; });
        if (field == std::end(fields))
            text += format.substr(at, end - at);
        else
            AppendNumber(text, field->value, false, 0, "D" + std::to_string(end - at));
        at = end;
    }
    return text;
}

} // namespace Engine
