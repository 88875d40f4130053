/*
 * Measures the processor temperature from Linux thermal files and draws it on the screen.
 * `OnFrame` adds up frame times and triggers a reading; `UpdateTemperature` stores the raw values
 * and their average in `runtimeInfo`, from which `OnGui` draws.
 */
#include "tools/performance/HardwareTrackManager.h"

#include "engine/gui/Gui.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "tools/performance/QxCoreUtils.h"

#include <algorithm>
#include <filesystem>

namespace Client {

ENGINE_DESCRIBE(QxHardwareTrackManager) {}
ENGINE_DESCRIBE(QxAndroidHardwareTrackManager) {}

void QxAndroidHardwareTrackManager::OnFrame() {
    passed += Time::GetDeltaTime();
    if (passed < 1) return;
    UpdateTemperature();
    passed = 0;
}

// Sensors report degrees, or tenths or thousandths of them. Returns 0 for implausible values.
static float ToDegrees(float value) {
    // For example, 45, 450 and 45000 all become 45. The -1 of an unreadable sensor becomes 0.
    if (value > 0 && value < 100) return value;
    if (value > 100 && value < 1000) return value / 10;
    return value > 1000 ? value / 1000 : 0;
}

static float ReadSensor(const std::string& path) {
    try {
        const std::vector<std::string> lines = QxDax::OffLine::QxCoreUtils::ReadAllLinesFromFile(path);
        // Anything but a single line counts as unreadable; text that isn't a number makes
        // `std::stof` throw, with the same result.
        return lines.size() == 1 ? std::stof(lines[0]) : -1;
    } catch (const std::exception&) {
        return -1;
    }
}

void QxAndroidHardwareTrackManager::UpdateTemperature() {
    const auto pathOf = [](const std::string& pattern, size_t zone) { return Format(pattern, zone); };
    const auto exists = [](const std::string& path) { return std::filesystem::exists(path); };
    runtimeInfo.CpuTemp.clear();
    // A pattern counts if its zone 0 exists.
    const auto pattern = std::ranges::find_if(paths, [&](const std::string& one) { return exists(pathOf(one, 0)); });
    if (pattern == paths.end()) return;
    float sum = 0;
    int count = 0;
    // Zones are taken to be numbered without gaps: the first missing number ends the search.
    for (size_t zone = 0; exists(pathOf(*pattern, zone)); ++zone) {
        const float value = ReadSensor(pathOf(*pattern, zone)), degrees = ToDegrees(value);
        // Unreadable sensors are stored too, so the index stays equal to the zone number.
        runtimeInfo.CpuTemp.push_back(value);
        if (degrees > 0) sum += degrees, ++count;
    }
    // Without a plausible value the last average stays and nothing is divided by zero.
    if (count) runtimeInfo.Temperature = sum / static_cast<float>(count);
}

void QxAndroidHardwareTrackManager::OnGui() {
    Gui::Style style = Gui::GetSkin().label;
    style.fontSize = Screen::GetHeight() / 30;
    style.SetTextColor(Color::green);
    const Gui::Row row;
    Gui::Stretch();
    Gui::Label(Format("温度:{0:0.00}°C", runtimeInfo.Temperature), style);
}

} // namespace Client
