#pragma once

#include <set>
#include <string>
#include <vector>

namespace Script {
class State;
}

namespace Client {

// Which script bundles there are and what lies in them: by the list that was downloaded last, else by the packaged one; never by both, as
// scripts of two versions don't fit together. With the setting `scriptKey`, an Ed25519 public key, a download counts only if that key has
// signed it, the list in its last line and by it the bundles, and if that was not before the packaged list.
struct ScriptManifest {
    struct Bundle {
        std::string path;               // of the download if there is one that is whole, else of the packaged file
        std::vector<std::string> files; // "Assets/Game/LuaBundleJit64/lib/startup.lua.bytes"
    };
    std::vector<Bundle> bundles;   // by name
    std::set<std::string> digests; // SHA-256 of all, also of those for other processors

    static bool MustBeSigned();
    static ScriptManifest Load(Script::State& state); // deletes a download that does not count
    static std::string CachedPath();                  // where that lies
    static std::string CacheFolder();                 // and with it the bundles
};

// Whether the Base64 text signs the bytes, by the public key (Ed25519, in hex) of that name in the settings.
bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view keySetting);

} // namespace Client
