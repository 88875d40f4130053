#pragma once

#include <set>
#include <string>
#include <vector>

namespace Script {
class State;
}

namespace Client {

// A list of script bundles and their files. With the setting `scriptKey`, an Ed25519 public key, a download counts only if it is signed
// with that key. The signature is in the list's last line, and covers the bundles by their digests. `GameVersion` chooses the list that is
// used.
struct ScriptManifest {
    enum class Origin { Package, Download };
    struct Bundle {
        std::string path;               // of the download if it is there and undamaged, else of the packaged file; may be missing, too
        std::vector<std::string> files; // "Assets/Game/LuaBundleJit64/lib/startup.lua.bytes"
    };
    std::vector<Bundle> bundles;   // by name
    std::set<std::string> digests; // SHA-256 of all, also of those for other processors
    double time = 0;               // when it was signed, or 0
    bool hadDamage = false;        // such files have been deleted, and the package lacks them

    // These raise if the list doesn't count. The second one doesn't look at the bundles.
    static ScriptManifest Read(Script::State& state, const std::string& text, Origin origin);
    static double ReadTime(Script::State& state, const std::string& text, Origin origin);
    bool CanStart() const; // the first scripts are there: they can fetch everything else once they run
    bool IsWhole() const;

    static bool MustBeSigned();
    static std::string PackagedText();
    static std::string CacheFolder(); // for downloaded lists and bundles
};

// Returns whether the file with this MD5 at its name's end has come. If it is damaged, it is deleted, so that it comes again.
bool HasCome(const std::string& path);

// Returns whether the Base64 text signs the bytes. The setting of that name holds the public key (Ed25519, in hex).
bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view keySetting);

} // namespace Client
