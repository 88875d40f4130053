#pragma once

namespace Engine {

// What the device tells and keeps, as plain values: written by the platform or a test.
struct DeviceState {
    static inline float batteryLevel = -1; // 0 to 1; -1 unknown
    static inline float brightness = 0.5f; // of the screen
    static inline int sleepTimeout = -2;   // -2 as the system does, -1 never
};

} // namespace Engine
