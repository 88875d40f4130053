/*
 * Hands timed messages to the Java side, which gets the repeat interval in milliseconds and not as
 * a calendar unit.
 */
#include "device/LocalNotification.h"

#include "engine/android/Java.h"

namespace Kestrom {

static std::shared_ptr<Engine::Java::Object> Tool() { return Engine::Java::Class("com.kestrom.android.LocalNotification"); }

static int64_t MillisecondsOf(LocalNotification::CalendarUnit unit) {
    constexpr int64_t minute = 60'000, day = 24 * 60 * minute;
    // The values of CalendarUnit are the indexes, so the order must match: Week is 7 and picks 7 *
    // day, or 604,800,000. Months count as 30 days and years as 365. The lengths need 64 bits, as
    // 30 days are already 2,592,000,000.
    constexpr int64_t lengths[] = {36'500 * day, 365 * day, 30 * day, day, 60 * minute, minute, 1000, 7 * day, 15 * minute};
    const auto index = static_cast<size_t>(unit);
    // A value outside the enum gives 0; a negative one becomes a huge index and ends here, too.
    return index < std::size(lengths) ? lengths[index] : 0;
}

void LocalNotification::SendNotification(int id, int64_t triggerAtMillis, const std::string& title, const std::string& message) {
    Tool()->Call("SetNotification", id, triggerAtMillis, title, message, message);
}

void LocalNotification::SendRepeatingNotification(int id, int64_t triggerAtMillis, CalendarUnit repeatInterval, const std::string& title,
                                                  const std::string& message) {
    Tool()->Call("SetRepeatingNotification", id, triggerAtMillis, MillisecondsOf(repeatInterval), title, message, message);
}

void LocalNotification::CancelAllNotifications(int maxID) { Tool()->Call("CancelAllNotifications", maxID); }

} // namespace Kestrom
