#pragma once

#include "engine/gui/Style.h"

#include <string>
#include <vector>

// What a toolkit needs that records figures on the device itself: folders on the phone's storage, a panel in a corner of the screen.
namespace QxDax::OffLine {

struct QxCoreConfig {
    static inline std::string KEY = "NotSet4LegacyWrapper"; // names the folder of the figures, without its blanks
};

struct QxCoreUtils {
    static inline int frameId = -1, durationS = -1;
    static inline float StartTime = 0;
    static inline bool ShowLog = true; // of the question for the permission

    static float ScreenSizeScale();
    static int GroupWidth(); // pixels of the panel, as the next
    static int GroupHeight();
    static Engine::Rect GroupRect();
    // For a control as large as these parts of the panel; below 0: as there is room.
    static std::vector<Engine::Gui::Option> GetSuitableOption(float x, float y);

    static std::string FinalDataPath(); // makes the folder; empty if that fails
    static std::string GetFrameIdWithExtFilePath(const std::string& extension);
    static bool VerifyWritePermision(); // asks the player for it if it is missing
    static void Log(const std::string& content);
    static std::string StringReplace(const std::string& text); // without commas and line ends
    static std::vector<std::string> ReadAllLinesFromFile(const std::string& path);
};

} // namespace QxDax::OffLine
