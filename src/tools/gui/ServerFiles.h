#pragma once

#include "engine/web/WebRequest.h"

namespace Client {

// What developers' windows fetch from the content server. It lies where the game keeps its own downloads.
struct ServerFiles {
    static std::string CachePath(const std::string& file);
    static bool IsWhole(const std::string& path, const std::string& md5); // it is there, neither cut nor damaged
    // Writes the answer, if its MD5 is this one; "": any. Gives the reason if that fails: an older file stays.
    static std::string Keep(const Networking::WebRequest& answer, const std::string& path, const std::string& md5);
    // Bundles and their MD5s. Leaves out what would lead out of a folder.
    static std::vector<std::pair<std::string, std::string>> ReadList(const std::string& path);
};

} // namespace Client
