#pragma once

#include "engine/object/Object.h"
#include "engine/platform/PlayerPrefs.h"

namespace Client {

// Preferences with additional switches, which are stored as 1 and 0.
struct PlayerPrefHelper : PlayerPrefs {
    static bool GetBool(const std::string& key, bool otherwise = false) { return GetInt(key, otherwise) != 0; }
    static void SetBool(const std::string& key, bool value) { SetInt(key, value); }
};

} // namespace Client
