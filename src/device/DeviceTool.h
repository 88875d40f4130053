#pragma once

#include <string>

namespace Kestrom {

// Small services of the device, as the phone's SDK layer offers them.
struct DeviceTool {
    static std::string GetDeviceID();
};

} // namespace Kestrom
