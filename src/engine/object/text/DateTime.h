#pragma once

#include "engine/object/text/Numbers.h"

#include <compare>

namespace Engine {

// A moment in the years 1 to 9999, in steps of 100 ns. Results outside of these years raise `OverflowError`. Comparisons ignore whether a
// moment means local time or UTC.
class DateTime {
public:
    static constexpr int64_t ticksPerSecond = 10'000'000;

    struct Parts {
        int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0, millisecond = 0;
    };

    DateTime() = default; // the first moment
    explicit DateTime(int64_t ticks, bool isLocal = false);
    explicit DateTime(const Parts& parts, bool isLocal = false);
    static DateTime Now(); // local; defined beside the other clocks

    int64_t GetTicks() const { return ticks; }
    bool IsLocal() const { return isLocal; }
    Parts GetParts() const;

    DateTime AddSeconds(double seconds) const; // rounded to milliseconds, half away from zero
    DateTime AddDays(int days) const;
    DateTime ToLocalTime() const; // leaves local ones alone

    // "yyyy-MM-dd HH:mm:ss.fff"; hh runs from 01 to 12, other characters and 'quoted' ones stand for themselves.
    std::string ToString(std::string_view format = {}) const;

    bool operator==(const DateTime& other) const { return ticks == other.ticks; }
    auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }

private:
    int64_t ticks = 0; // since 0001-01-01
    bool isLocal = false;
};

} // namespace Engine
