/*
 * Moves the time of day on and turns the sun to match. `UpdateFromProfile` gathers frame time and,
 * once more than `updateInterval` has built up, first advances the clock and then computes the
 * sun's direction from date, time and place. The date fields and `timeOfDay` are local, and
 * `UpdateSuns` subtracts the zone offset, so `UpdateTimeZone` has to run before it, even when the
 * clock is not advanced.
 */
#include "render/atmosphere/day/DayNightCycleProfile.h"

#include "engine/platform/Time.h"
#include "render/atmosphere/day/SunObject.h"

#include <algorithm>
#include <cmath>

namespace Client {
ENGINE_DESCRIBE(QxDayNightCycleProfile) {}
} // namespace Client

namespace SrpEngine::SrpFeatures {

ENGINE_DESCRIBE(SrpDayNightCycleProfile) {
    type.Field("Speed", &SrpDayNightCycleProfile::speed)
        .Field("NightSpeed", &SrpDayNightCycleProfile::nightSpeed)
        .Field("UpdateInterval", &SrpDayNightCycleProfile::updateInterval)
        .Field("TimeOfDay", &SrpDayNightCycleProfile::timeOfDay)
        .Field("Year", &SrpDayNightCycleProfile::year)
        .Field("Month", &SrpDayNightCycleProfile::month)
        .Field("Day", &SrpDayNightCycleProfile::day)
        .Field("AdjustDateWhenDayEnds", &SrpDayNightCycleProfile::adjustDateWhenDayEnds)
        .Field("TimeZoneOffsetSeconds", &SrpDayNightCycleProfile::timeZoneOffsetSeconds)
        .Field("Latitude", &SrpDayNightCycleProfile::latitude)
        .Field("Longitude", &SrpDayNightCycleProfile::longitude)
        .Field("AxisTilt", &SrpDayNightCycleProfile::axisTilt);
}

void SrpDayNightCycleProfile::UpdateFromProfile(bool updateTimeOfDay) {
    // Without a sun no time is gathered, so the clock stands still rather than jumping ahead
    // later.
    if (sun.Check(!SrpSunObject::ofScene, "UpdateFromProfile fail")) return;
    accumulated += Time::GetDeltaTime();
    if (accumulated <= updateInterval) return;
    UpdateTimeOfDay(updateTimeOfDay);
    UpdateSuns(SrpSunObject::ofScene.Get());
    // Cleared only after the update, because `UpdateTimeOfDay` multiplies the speed by the whole
    // sum.
    accumulated = 0;
}

void SrpDayNightCycleProfile::UpdateTimeZone() {
    // Longitude 120 gives 120 * 24 / 360 = 8 hours, or 28800 seconds. The result replaces the
    // marker, so a later change of longitude leaves the zone as it is.
    if (timeZoneOffsetSeconds == zoneOfLongitude) timeZoneOffsetSeconds = Maths::ToInt(longitude * 24 / 360) * 3600;
}

void SrpDayNightCycleProfile::UpdateTimeOfDay(bool updateTimeOfDay) {
    UpdateTimeZone();
    if (!updateTimeOfDay) return;
    timeOfDay += (nightMultiplier == 1 ? nightSpeed : speed) * accumulated;
    // Rounding down also serves a clock that runs backwards: at -10 seconds `days` is -1, so the
    // time becomes 10 seconds before midnight and the date, if it is adjusted, goes back one day.
    const float days = std::floor(timeOfDay / secondsPerDay);
    if (days == 0) return;
    timeOfDay -= days * secondsPerDay;
    if (adjustDateWhenDayEnds) SetDate(GetMidnight(true).AddDays(Maths::ToInt(days)));
}

void SrpDayNightCycleProfile::UpdateSuns(SrpSunObject* sun) {
    if (!sun) return Debug::LogError("UpdateSuns erro");
    // 8:00 local time with an offset of 28800 seconds gives 0:00 of the same date.
    sunData.dateTime = GetMidnight(false).AddSeconds(static_cast<double>(timeOfDay) - timeZoneOffsetSeconds);
    sunData.latitude = latitude, sunData.longitude = longitude, sunData.axisTilt = axisTilt;
    sunData.CalculateSunForward(sun->rotateYDegrees);
    SetCelestialObjectForward(*sun, sunData.lightWay);
}

// Day 31 of a shorter month becomes a day of the next month.
DateTime SrpDayNightCycleProfile::GetMidnight(bool isLocal) const {
    // Days are added to the first of the month, so April 31 is April 1 plus 30 days, which is May
    // 1.
    return DateTime({.year = std::clamp(year, 1900, 2100), .month = std::clamp(month, 1, 12)}, isLocal).AddDays(std::clamp(day, 1, 31) - 1);
}

void SrpDayNightCycleProfile::SetDate(const DateTime& date) {
    const DateTime::Parts parts = date.GetParts();
    year = parts.year, month = parts.month, day = parts.day;
}

void SrpDayNightCycleProfile::SetDateTime(const DateTime& moment) {
    const DateTime local = moment.ToLocalTime();
    // Has to come before the next line, where `GetMidnight` reads the fields set here.
    SetDate(local);
    timeOfDay = static_cast<float>(static_cast<double>(local.GetTicks() - GetMidnight(true).GetTicks()) / DateTime::ticksPerSecond);
}

void SrpDayNightCycleProfile::SetCelestialObjectForward(SrpCelestialObject& object, const Vector3& forward) {
    // A vector of almost no length has no direction to look in, so the object's present one is
    // used instead.
    const bool hasWay = Maths::Dot(forward, forward) >= 9.9999994e-11f;
    object.transform->SetRotation(Quaternion::LookRotation(hasWay ? forward : object.transform->GetForward()));
}

} // namespace SrpEngine::SrpFeatures
