/*
 * Describes the device from uname, the text files under /proc and, for the identifier, the
 * preferences. Nothing is cached here, so each call asks its source again.
 */
#include "engine/platform/SystemInfo.h"

#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/PlayerPrefs.h"

#include <sys/utsname.h>
#include <thread>

namespace Engine {

static utsname SystemNames() {
    // Zeroed, so that the names are empty strings if uname fails.
    utsname names{};
    uname(&names);
    return names;
}

// Returns the first value with this key in one of the system's "key : value" files. Which keys there are depends on the processor.
static std::string ValueIn(const char* file, std::string_view key) {
    const std::string content = Files::Read(file);
    for (const std::string_view line : Split(content, '\n'))
        if (const size_t colon = line.find(':'); colon != line.npos && Trim(line.substr(0, colon)) == key)
            return std::string(Trim(line.substr(colon + 1)));
    return {};
}
// atoi stops at the first character that isn't a digit: "2400.12" gives 2400, "16384000 kB" gives
// 16384000, and a key that isn't there gives 0.
static int NumberIn(const char* file, std::string_view key) { return std::atoi(ValueIn(file, key).c_str()); }

std::string SystemInfo::GetOperatingSystem() {
    const utsname names = SystemNames();
    return names.sysname + std::string(" ") + names.release;
}
std::string SystemInfo::GetDeviceName() { return SystemNames().nodename; }
std::string SystemInfo::GetDeviceModel() { return SystemNames().machine; }

std::string SystemInfo::GetProcessorType() { return ValueIn("/proc/cpuinfo", "model name"); }
int SystemInfo::GetProcessorCount() { return static_cast<int>(std::thread::hardware_concurrency()); }
int SystemInfo::GetProcessorFrequency() { return NumberIn("/proc/cpuinfo", "cpu MHz"); }
// The system counts in kB: 16384000 / 1024 = 16000 MB.
int SystemInfo::GetSystemMemorySize() { return NumberIn("/proc/meminfo", "MemTotal") / 1024; }

std::string SystemInfo::GetDeviceUniqueIdentifier() {
    const char* key = "deviceUniqueIdentifier";
    // Made at the first call and written with the next save of the preferences. These must be
    // loaded before, as `PlayerPrefs::Load` would drop a new identifier. Deleting the key leads to
    // another one.
    if (!PlayerPrefs::HasKey(key)) {
        const std::string bytes = Digest::RandomBytes(16);
        PlayerPrefs::SetString(key, Hex(std::as_bytes(std::span(bytes))));
    }
    return PlayerPrefs::GetString(key);
}

} // namespace Engine
