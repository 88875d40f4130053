#pragma once

#include "engine/object/maths/Quaternion.h"
#include "engine/object/text/DateTime.h"

namespace SrpEngine::SrpFeatures {

using namespace Engine;

// Where the sun stands, seen from some place at some moment.
struct SunInfo {
    DateTime dateTime;              // read as UTC
    double latitude = 0;            // degrees, north positive
    double longitude = 0;           // degrees, east positive
    double axisTilt = 0;            // of the planet, degrees
    Vector3 towardsSun, lightWay;   // +y up, +z south, +x west, before the turn
    double dawn = 0, dusk = 0;      // seconds of the UTC day at which the sun passes 10 degrees below the horizon,
    double sunRise = 0, sunSet = 0; // and at which its rim touches it; 0 on days when it does not get there

    void CalculateSunForward(float rotateYDegrees); // from the first four; the turn is about the vertical
};

} // namespace SrpEngine::SrpFeatures
