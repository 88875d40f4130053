/*
 * Works out where the sun stands for a place and a moment, and when it rises and sets there.
 * `CalculateSunForward` builds one `SolarDay`, whose constructor turns the date into the sun's
 * coordinates, then asks it for the direction and for two pairs of times.
 */
#include "render/atmosphere/day/SunInfo.h"

#include <cmath>
#include <numbers>

namespace SrpEngine::SrpFeatures {

static constexpr double pi = std::numbers::pi, radians = pi / 180;

// The sun's position by closed formulas, correct to a few minutes. Days count from noon of 2000-01-01.
struct SolarDay {
    double days, anomaly, ecliptic, declination, rightAscension;
    double latitude, west; // radians

    explicit SolarDay(const SunInfo& info) : latitude(radians * info.latitude), west(-radians * info.longitude) {
        static const int64_t noonOf2000 = DateTime({.year = 2000, .hour = 12}).GetTicks();
        days = static_cast<double>(info.dateTime.GetTicks() - noonOf2000) / (86400.0 * DateTime::ticksPerSecond);
        anomaly = radians * (357.5291 + 0.98560028 * days);
        const double centre = radians * (1.9148 * std::sin(anomaly) + 0.02 * std::sin(2 * anomaly) + 0.0003 * std::sin(3 * anomaly));
        // The added half turn changes the planet's direction seen from the sun into the sun's seen
        // from the planet. With `days` at 0 this is about 280.4 degrees, and at a tilt of 23.439
        // the declination is about -23.
        ecliptic = anomaly + centre + radians * 102.9372 + pi;
        const double tilt = radians * info.axisTilt;
        declination = std::asin(std::sin(tilt) * std::sin(ecliptic));
        rightAscension = std::atan2(std::sin(ecliptic) * std::cos(tilt), std::cos(ecliptic));
    }

    Vector3 TowardsSun() const {
        const double hour = radians * (280.16 + 360.9856235 * days) - west - rightAscension;
        // Counted from south towards west, hence z for the cosine and x for the sine below.
        const double azimuth = std::atan2(std::sin(hour), std::cos(hour) * std::sin(latitude) - std::tan(declination) * std::cos(latitude));
        const double altitude =
            std::asin(std::sin(latitude) * std::sin(declination) + std::cos(latitude) * std::cos(declination) * std::cos(hour));
        const auto across = static_cast<float>(std::cos(altitude));
        return {static_cast<float>(std::sin(azimuth)) * across, static_cast<float>(std::sin(altitude)),
                static_cast<float>(std::cos(azimuth)) * across};
    }

    double Transit(double hour) const { // the day on which the sun has this hour angle
        constexpr double offset = 0.0009;
        // The whole day whose noon at this longitude is nearest. At longitude -111.891 `west` is
        // 0.311 of a turn, so noon falls near 19:28 UTC, give or take the small terms.
        const double cycle = std::nearbyint(days - offset - west / (2 * pi));
        return (hour + west) / (2 * pi) + offset + cycle + 0.0053 * std::sin(anomaly) - 0.0069 * std::sin(2 * ecliptic);
    }

    // Finds when the sun passes an altitude (in degrees), rising and setting.
    void Find(double altitude, double& rise, double& set) const {
        // Where the sun does not reach the altitude on this day, acos gets a value beyond 1 or -1
        // and gives NaN, which TimeOfDay turns into 0.
        const double hour = std::acos((std::sin(radians * altitude) - std::sin(latitude) * std::sin(declination)) /
                                      (std::cos(latitude) * std::cos(declination)));
        const double noon = Transit(0), evening = Transit(hour);
        // Rising mirrors setting about noon. With noon at 0.31 and evening at 0.56 it is 0.06, or
        // 48384 seconds; the setting wraps to 5184, so it can be the smaller number.
        rise = TimeOfDay(2 * noon - evening);
        set = TimeOfDay(evening);
    }

    static double TimeOfDay(double day) {
        if (std::isnan(day)) return 0;
        const double sinceMidnight = day + 0.5;
        // Rounding to milliseconds can reach a full day, which fmod takes back to 0.
        return std::fmod(std::round((sinceMidnight - std::floor(sinceMidnight)) * 86400'000), 86400'000) / 1000;
    }
};

void SunInfo::CalculateSunForward(float rotateYDegrees) {
    const SolarDay day(*this);
    // The turn changes the direction alone, not the times below.
    towardsSun = Quaternion::AngleAxis(rotateYDegrees, Vector3::up) * day.TowardsSun();
    lightWay = -towardsSun;
    day.Find(-10, dawn, dusk);
    day.Find(-0.8, sunRise, sunSet);
}

} // namespace SrpEngine::SrpFeatures
