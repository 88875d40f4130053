#pragma once

#include <string>

namespace Engine {

// The device. What its graphics can do: `GraphicsInfo`.
struct SystemInfo {
    static std::string GetOperatingSystem();
    static std::string GetDeviceName();
    static std::string GetDeviceModel();
    static std::string GetProcessorType();
    static int GetProcessorCount();
    static int GetProcessorFrequency();             // MHz
    static int GetSystemMemorySize();               // MB
    static std::string GetDeviceUniqueIdentifier(); // 32 random digits, kept in the preferences
};

} // namespace Engine
