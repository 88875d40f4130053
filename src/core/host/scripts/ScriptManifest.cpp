/*
 * Turns the text of a script list into bundles with the paths they can be opened by. A download's
 * signature is checked if a key is set, then the text runs as a script, and each bundle for this
 * processor is matched with a download or a packaged file. Damaged downloads are deleted along the
 * way, so `Read` can change the disk, while `ReadTime` takes just the time from the list.
 * `CanStart` and `IsWhole` look at the files again when they are called.
 */
#include "core/host/scripts/ScriptManifest.h"

#include "core/files/DataFolder.h"
#include "core/files/StreamingAssets.h"
#include "core/host/GameRoot.h"
#include "core/host/encryption/EncryptMgr.h"
#include "engine/data/Base64.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Settings.h"
#include "script/State.h"

namespace Client {

namespace fs = std::filesystem;
using Kestrom::StreamingAssets;

namespace {

const std::string manifestName = "LuaAssetBundle/LuaAssetBundle.lua";

void CheckSignature(std::string_view text) {
    constexpr std::string_view mark = "\n-- signature ";
    // The last mark counts, so similar text earlier in the list does no harm.
    const size_t line = text.rfind(mark);
    if (line == text.npos) throw std::runtime_error("it is not signed");
    // The signed bytes include the line break before the mark: in "return {}\n-- signature QUJD"
    // they are "return {}\n", and the signature is "QUJD".
    if (!IsSigned(text.substr(0, line + 1), text.substr(line + mark.size()), "scriptKey"))
        throw std::runtime_error("its signature is wrong");
}

// Returns whether the bundle has scripts for this processor.
bool IsWanted(const std::string& bundle) {
    constexpr std::string_view folder = GameRoot::IsAndroid64() ? "luajit64/" : "luajit32/";
    const size_t start = bundle.find(folder);
    // On a 64-bit client "luajit64/lib" is wanted, but "luajit32/lib" and a bare "luajit64/" are
    // not.
    return start != bundle.npos && start + folder.size() < bundle.size();
}

// The packaged file replaces a damaged download. What is missing altogether belongs among the downloads, where scripts may put it.
std::string PathOf(const std::string& name, const std::string& hash, bool& hadDamage) {
    const std::string file = "LuaAssetBundle/" + name + "-" + hash;
    // The name comes from the list and becomes part of a path. A bad one makes the whole list
    // fail, not just this bundle.
    if (!Files::IsSafeName(file)) throw std::runtime_error("a bundle cannot be called " + file);
    const std::string cached = ScriptManifest::CacheFolder() + "/" + EncryptMgr::GetEncryptPath(file);
    const std::string packaged = Application::GetStreamingAssetsPath() + "/AssetBundle/" + file;
    const bool isPackaged = PackagedFiles::Exists(packaged);
    // Must be asked before `HasCome`, which deletes a damaged file. Afterwards it would look like
    // one that had not come yet.
    const bool isThere = fs::is_regular_file(cached);
    if (HasCome(cached)) return cached;
    hadDamage |= isThere && !isPackaged;
    return isPackaged ? packaged : FilePlace(cached).string();
}

} // namespace

bool HasCome(const std::string& path) {
    if (!fs::is_regular_file(path)) return false;
    bool isGood = false;
    // The result starts as false, so a file is kept only if its digest was worked out and ends the
    // path.
    Debug::Guard("ScriptManifest", path, [&] { isGood = path.ends_with(Hex(Digest::Md5OfFile(path))); }); // some cannot be read
    if (isGood) return true;
    Debug::LogError("[ScriptManifest]" + path + " is damaged and is deleted");
    std::error_code ignored; // if it stays, the next start finds it damaged again
    fs::remove(path, ignored);
    return false;
}

bool IsSigned(std::string_view bytes, std::string_view signature, std::string_view keySetting) {
    return Digest::Verify(FromHex(Settings::Get(keySetting, "")), bytes, Base64::Decode(signature));
}

bool ScriptManifest::MustBeSigned() { return !Settings::Get("scriptKey", "").empty(); }
std::string ScriptManifest::CacheFolder() { return Application::GetPersistentDataPath() + "/" + EncryptMgr::GetEncryptPath("BundleCache"); }

std::string ScriptManifest::PackagedText() {
    const std::string path = "AssetBundle/" + manifestName;
    // The two readers take different paths: the first a full one, the second one within the
    // package.
    if (EncryptMgr::IsEncryptAsset()) return EncryptMgr::ReadEncryptFile(Application::GetStreamingAssetsPath() + "/" + path);
    return StreamingAssets::ReadAllText(path);
}

// A list is a script that returns a table. It runs in an empty environment.
static Script::Table Run(Script::State& state, const std::string& text, ScriptManifest::Origin origin) {
    // The check comes before the run and raises on failure, so that no code of a rejected download
    // is executed.
    if (origin == ScriptManifest::Origin::Download && ScriptManifest::MustBeSigned()) CheckSignature(text);
    return state.RunAlone(text, manifestName);
}

static double TimeOf(const Script::Table& list) { return list.Get<std::optional<double>>("time").value_or(0); }
double ScriptManifest::ReadTime(Script::State& state, const std::string& text, Origin origin) { return TimeOf(Run(state, text, origin)); }

ScriptManifest ScriptManifest::Read(Script::State& state, const std::string& text, Origin origin) {
    const Script::Table list = Run(state, text, origin);
    ScriptManifest manifest;
    manifest.time = TimeOf(list);
    const auto infos = list.Get<Script::Table>("bundleInfos");
    for (const std::string& name : infos.Keys()) {
        const auto info = infos.Get<Script::Table>(name.c_str());
        manifest.digests.insert(info.Get<std::string>("sha256"));
        if (!IsWanted(name)) continue;
        const std::string path = PathOf(name, info.Get<std::string>("hash"), manifest.hadDamage);
        // The list keeps the names of a bundle's files under "deps".
        manifest.bundles.push_back({path, info.Get<std::vector<std::string>>("deps")});
    }
    return manifest;
}

// The two scripts may lie in different bundles, but each needs one that exists. The names are
// compared by their ends, so "Assets/Game/LuaBundleJit64/lib/startup.lua.bytes" fits whatever the
// processor's folder is. The leading slash keeps out a folder such as "mylib".
bool ScriptManifest::CanStart() const {
    const auto isThere = [&](std::string_view script) {
        return std::ranges::any_of(bundles, [&](const Bundle& bundle) {
            const bool hasIt = std::ranges::any_of(bundle.files, [&](const auto& file) { return ToLower(file).ends_with(script); });
            return hasIt && PackagedFiles::Exists(bundle.path);
        });
    };
    return isThere("/base/start.lua.bytes") && isThere("/lib/startup.lua.bytes");
}

// A list without bundles for this processor is whole, though it cannot start.
bool ScriptManifest::IsWhole() const {
    return std::ranges::all_of(bundles, [](const Bundle& bundle) { return PackagedFiles::Exists(bundle.path); });
}

} // namespace Client
