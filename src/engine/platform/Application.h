#pragma once

#include "engine/object/Values.h"
#include "engine/platform/StartOptions.h"

namespace Engine {

// Content names them, scripts store their numbers. A new one goes to the end, with its locale in `Application.cpp`.
// clang-format off
enum class SystemLanguage {
    English = 10, ChineseSimplified = 40, ChineseTraditional = 41, Unknown = 42, Arabic, Bengali, Bulgarian, Burmese, Catalan,
    Croatian, Czech, Danish, Dutch, Estonian, Filipino, Finnish, French, German, Greek, Hebrew, Hindi, Hungarian, Indonesian, Italian,
    Japanese, Khmer, Korean, Lao, Latvian, Lithuanian, Malay, Mongolian, Norwegian, Persian, Polish, Portuguese, Romanian, Russian,
    Serbian, Slovak, Slovenian, Spanish, Swedish, Thai, Turkish, Ukrainian, Urdu, Vietnamese,
};
// clang-format on
ENGINE_ENUM(SystemLanguage, English, ChineseSimplified, ChineseTraditional, Unknown, Arabic, Bengali, Bulgarian, Burmese, Catalan, Croatian,
            Czech, Danish, Dutch, Estonian, Filipino, Finnish, French, German, Greek, Hebrew, Hindi, Hungarian, Indonesian, Italian,
            Japanese, Khmer, Korean, Lao, Latvian, Lithuanian, Malay, Mongolian, Norwegian, Persian, Polish, Portuguese, Romanian, Russian,
            Serbian, Slovak, Slovenian, Spanish, Swedish, Thai, Turkish, Ukrainian, Urdu, Vietnamese)

// The running program: its facts, folders and end.
struct Application {
    static constexpr std::string_view engineVersion = "1.0";
    static inline int targetFrameRate = -1; // -1: 60, or the display's rate if that is lower
    static inline bool isFocused = true;    // these two are kept by whoever reads the window's events
    static inline bool isPaused = false;    // in the background of a phone

    // Finds the folders, reads settings and preferences. The first thing in `main`, and in tests that need any of them.
    static void Start(const StartOptions& options);

    static const std::string& GetDataPath();            // the project's content root, for developers; else empty
    static const std::string& GetStreamingAssetsPath(); // the packaged files, see `PackagedFiles`
    static const std::string& GetPersistentDataPath();

    static std::string GetVersion();
    static std::string GetProductName();
    static std::string GetCompanyName();
    static std::string GetInstallerName();
    static int GetPlatform(); // 11: Android
    static SystemLanguage GetSystemLanguage();

    // Ends the program after this frame, as when the window is closed or the system asks for it.
    static void Quit();
    static bool IsQuitting();
};

} // namespace Engine
