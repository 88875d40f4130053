#pragma once

#include "engine/platform/PlayerPrefs.h"

#include <vector>

namespace Client {

// A command line with a stored history of 21 entries, which the arrow keys browse.
struct DeveloperGm {
    static inline std::string GmContent;

    static bool OnKeyUp();   // in a GUI pass; true: `GmContent` has changed, or was sent
    static void ExecuteGm(); // sends each of its lines
    static std::string GetLastGm();
    static void ReloadHistory();
};

// Values that the login remembers.
struct DeveloperQuickLogin {
    static std::string GetUserName() { return PlayerPrefs::GetString("quick_login_user_name"); }
    static void SetUserName(const std::string& name) { PlayerPrefs::SetString("quick_login_user_name", name); }
    static std::string GetServerId() {
        const std::string id = PlayerPrefs::GetString("quick_login_server_id");
        return id.empty() ? "1" : id;
    }
    static void SetServerId(const std::string& id) { PlayerPrefs::SetString("quick_login_server_id", id); }
    static std::string GetPath() { return PlayerPrefs::GetString("quick_login_screen_shot_path"); } // of a screenshot
    static void SetPath(const std::string& path) { PlayerPrefs::SetString("quick_login_screen_shot_path", path); }
};

} // namespace Client
