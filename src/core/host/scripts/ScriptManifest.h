#pragma once

#include <set>
#include <string>
#include <vector>

namespace Script {
class State;
}

namespace Client {

// Lists the script bundles and their files. It uses either the last downloaded list or the packaged one, never both, as scripts of two
// versions don't fit together. With the setting `scriptKey`, an Ed25519 public key, a download counts only if it is signed with that key,
// and not before the packaged list. The signature is in the list's last line, and covers the bundles by their digests.
struct ScriptManifest {
    struct Bundle {
        std::string path;               // of the download if it is there and undamaged, else of the packaged file; may be missing, too
        std::vector<std::string> files; // "Assets/Game/LuaBundleJit64/lib/startup.lua.bytes"
    };
    std::vector<Bundle> bundles;   // by name
    std::set<std::string> digests; // SHA-256 of all, also of those for other processors

    static bool MustBeSigned();
    static ScriptManifest Load(Script::State& state); // deletes an invalid download
    static void DeleteDownload(const std::string& why);
    static std::string CachedPath();  // the path of the download
    static std::string CacheFolder(); // it also holds the bundles
};

// Returns whether the Base64 text signs the bytes. The setting of that name holds the public key (Ed25519, in hex).
bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view keySetting);

} // namespace Client
