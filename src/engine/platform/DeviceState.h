#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

// Where the device is, in degrees and metres.
struct LocationState {
    bool isEnabledByUser = false;
    int status = 0;
    float latitude = 0, longitude = 0, altitude = 0;
};

// Degrees from north, clockwise.
struct CompassState {
    bool enabled = false;
    float magneticHeading = 0, trueHeading = 0;
};

// What the device reports and keeps, as plain values: written by the platform or a test.
struct DeviceState {
    static inline float batteryLevel = -1; // 0 to 1; -1 unknown
    static inline float brightness = 0.5f; // of the screen
    static inline int sleepTimeout = -1;   // when the screen may go dark without a touch: -1 never, -2 as the system does
    static inline Vector3 acceleration;    // where gravity pulls, in g: (0, -1, 0) upright, (0, 0, -1) lying on its back
    static inline LocationState location;
    static inline CompassState compass;
};

} // namespace Engine
