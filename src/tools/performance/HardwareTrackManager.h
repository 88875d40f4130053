#pragma once

#include "engine/scene/ScriptBehaviour.h"

#include <vector>

namespace Client {

// The present state of the device's hardware.
struct RuntimeInfo {
    float Temperature = -1;     // of the processors, in degrees; -1: not known
    std::vector<float> CpuTemp; // each sensor's own value; -1 where it can't be read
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
    // The paths of the system's sensors, with {0} for the number. The first path with a sensor counts.
    std::vector<std::string> paths = {"/sys/class/thermal/thermal_zone{0}/temp", "/sys/devices/virtual/thermal/thermal_zone{0}/temp"};
    void UpdateTemperature();

private:
    float passed = 0;

    void OnFrame() override;
    void OnGui() override;
};

} // namespace Client
