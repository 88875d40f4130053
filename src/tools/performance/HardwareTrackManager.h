#pragma once

#include "engine/scene/ScriptBehaviour.h"

#include <vector>

namespace Client {

// What is known of the device's hardware at the moment.
struct RuntimeInfo {
    float Temperature = -1;     // of the processors, in degrees; -1: not known
    std::vector<float> CpuTemp; // each sensor, as it tells; -1 where it cannot be read
};

class QxHardwareTrackManager : public ScriptBehaviour {
    ENGINE_TYPE(QxHardwareTrackManager, ScriptBehaviour)

public:
    RuntimeInfo runtimeInfo;
};

// Reads the temperature once a second and shows it.
class QxAndroidHardwareTrackManager : public QxHardwareTrackManager {
    ENGINE_TYPE(QxAndroidHardwareTrackManager, QxHardwareTrackManager)

public:
    // Where the system has its sensors, {0} is their number; the first that has one.
    std::vector<std::string> paths = {"/sys/class/thermal/thermal_zone{0}/temp", "/sys/devices/virtual/thermal/thermal_zone{0}/temp"};
    void UpdateTemperature();

private:
    float passed = 0;

    void OnFrame() override;
    void OnGui() override;
};

} // namespace Client
