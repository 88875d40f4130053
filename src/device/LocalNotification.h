#pragma once

#include "engine/object/Values.h"

namespace Kestrom {

// Messages that the phone shows at a given time, even while the game is closed. A later one with the same id replaces the first.
struct LocalNotification {
    enum class CalendarUnit {
        Era = 0,
        Year = 1,
        Month = 2,
        Day = 3,
        Hour = 4,
        Minute = 5,
        Second = 6,
        Week = 7,
        Quarter = 8
    }; // of an hour

    static void SendNotification(int id, int64_t triggerAtMillis, const std::string& title, const std::string& message);
    static void SendRepeatingNotification(int id, int64_t triggerAtMillis, CalendarUnit repeatInterval, const std::string& title,
                                          const std::string& message);
    static void CancelAllNotifications(int maxID = 50);
};
ENGINE_ENUM(LocalNotification::CalendarUnit, Month, Day, Hour, Minute, Second, Week)

} // namespace Kestrom
