#pragma once

#include "engine/gui/Style.h"

#include <string>
#include <vector>

// Helpers for tools that record figures on the device itself: folders in the phone's storage, and a panel in a corner of the screen.
namespace QxDax::OffLine {

struct QxCoreConfig {
    static inline std::string KEY = "NotSet4LegacyWrapper"; // names the folder of the figures; blanks are left out
};

struct QxCoreUtils {
    static inline int frameId = -1, durationS = -1;
    static inline float StartTime = 0;
    static inline bool ShowLog = true; // whether to log the request for the permission

    static float ScreenSizeScale();
    static int GroupWidth(); // pixels of the panel, as the next
    static int GroupHeight();
    static Engine::Rect GroupRect();
    // Returns options for a control that takes these fractions of the panel. Below 0, the size is automatic.
    static std::vector<Engine::Gui::Option> GetSuitableOption(float x, float y);

    static std::string FinalDataPath(); // makes the folder; empty if that fails
    static std::string GetFrameIdWithExtFilePath(const std::string& extension);
    static bool VerifyWritePermision(); // asks the player for it if it is missing
    static void Log(const std::string& content);
    static std::string StringReplace(const std::string& text); // replaces commas and line ends
    static std::vector<std::string> ReadAllLinesFromFile(const std::string& path);
};

} // namespace QxDax::OffLine
