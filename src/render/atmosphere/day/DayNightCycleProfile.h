#pragma once

#include "engine/scene/ScriptableObject.h"
#include "render/atmosphere/day/SunInfo.h"
#include "render/pipeline/Lack.h"

namespace SrpEngine::SrpFeatures {

class SrpCelestialObject;
class SrpSunObject;

// The clock and the calendar of a place on earth. It turns the scene's sun to where it stands there.
class SrpDayNightCycleProfile : public ScriptableObject {
    ENGINE_TYPE(SrpDayNightCycleProfile, ScriptableObject)

public:
    static constexpr float secondsPerDay = 86400;
    static constexpr int zoneOfLongitude = -1111;

    float speed = 10, nightSpeed = 10; // seconds of the day in one of the game
    float nightMultiplier = 0;         // exactly 1: it is night
    float updateInterval = 0.03f;      // seconds between steps
    float timeOfDay = 43200;           // local, in seconds
    int year = 2000, month = 9, day = 21;
    bool adjustDateWhenDayEnds = true;
    int timeZoneOffsetSeconds = -21600; // from UTC
    double latitude = 40.7608, longitude = -111.891;
    float axisTilt = 23.439f;
    SunInfo sunData; // of the last step

    void UpdateFromProfile(bool updateTimeOfDay); // once a frame
    void UpdateTimeOfDay(bool updateTimeOfDay);
    void UpdateSuns(SrpSunObject* sun);
    void UpdateTimeZone();

    DateTime GetDateTime() const { return GetMidnight(true).AddSeconds(timeOfDay); } // local
    void SetDateTime(const DateTime& moment);

    // Turns the object upright, with its light along `forward`. If that is 0, it keeps its direction.
    static void SetCelestialObjectForward(SrpCelestialObject& object, const Vector3& forward);

private:
    float accumulated = 10; // seconds since the last step; the first frame takes one
    Lack sun;

    DateTime GetMidnight(bool isLocal) const;
    void SetDate(const DateTime& date);
};

} // namespace SrpEngine::SrpFeatures

namespace Client {

class QxDayNightCycleProfile : public SrpEngine::SrpFeatures::SrpDayNightCycleProfile {
    ENGINE_TYPE(QxDayNightCycleProfile, SrpEngine::SrpFeatures::SrpDayNightCycleProfile)
};

} // namespace Client
