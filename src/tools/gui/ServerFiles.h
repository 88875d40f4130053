#pragma once

#include "engine/web/WebRequest.h"

namespace Client {

// Files that the developer windows fetch from the content server. They are stored with the game's own downloads.
struct ServerFiles {
    static std::string CachePath(const std::string& file);
    static bool IsWhole(const std::string& path, const std::string& md5); // it exists and has this MD5
    // Stores the answer if it has this MD5; "" accepts any. Otherwise returns the reason, and an older file stays.
    static std::string Keep(const Networking::WebRequest& answer, const std::string& path, const std::string& md5);
    // Returns bundles with their MD5s. Names that would lead out of a folder are left out.
    static std::vector<std::pair<std::string, std::string>> ReadList(const std::string& path);
};

} // namespace Client
