#pragma once

#include <string>

namespace Engine {

// What the game remembers on this device. A value of another type reads as the default.
struct PlayerPrefs {
    static int GetInt(const std::string& key, int otherwise = 0);
    static float GetFloat(const std::string& key, float otherwise = 0);
    static std::string GetString(const std::string& key, const std::string& otherwise = "");
    static void SetInt(const std::string& key, int value);
    static void SetFloat(const std::string& key, float value);
    static void SetString(const std::string& key, const std::string& value);

    static bool HasKey(const std::string& key);
    static void DeleteKey(const std::string& key);
    static void DeleteAll();

    static void Save(); // also for a pause, a restart and the end
    static void Step(); // once a frame: saves 5 seconds after a change
    static void Load(); // for `Application::Start`
};

} // namespace Engine
