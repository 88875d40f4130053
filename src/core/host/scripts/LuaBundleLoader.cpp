/*
 * Serves script files to the script state by name. A name becomes a lower-case asset key, the
 * table made at the start gives the bundle for that key, and the bundle is opened at its first
 * use, by way of a plain copy if the package is encrypted. The text ends up in one buffer that the
 * next successful read overwrites, so a caller must be done with a view before it asks for another
 * file. `SetupLuaLoader` fills the table and the digests, so it comes before the first read from a
 * bundle.
 */
#include "core/host/scripts/LuaBundleLoader.h"

#include "core/host/DeveloperLayer.h"
#include "core/host/GameRoot.h"
#include "core/host/encryption/EncryptMgr.h"
#include "core/host/scripts/GameVersion.h"
#include "engine/content/Resources.h"
#include "engine/content/TextAsset.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "engine/data/PackagedFiles.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Application.h"
#include "engine/platform/Debug.h"
#include "script/State.h"

namespace Client {

namespace fs = std::filesystem;

// Returns the path of a packaged file within the package, or "" for other files.
static std::string InPackage(const std::string& path) { return Files::Below(Application::GetStreamingAssetsPath(), path); }

// A second call adds files to the table but leaves the paths that are already there, whereas the
// digests are replaced.
void LuaBundleLoader::SetupLuaLoader(Script::State& state) {
    Debug::Log("Start setup lua lookup");
    ScriptManifest manifest = GameVersion::Begin(state);
    for (const ScriptManifest::Bundle& bundle : manifest.bundles)
        for (const std::string& file : bundle.files) lookup.try_emplace(ToLower(file), bundle.path); // the first one that has it
    digests = std::move(manifest.digests);
    Debug::Log(Format("setup lua lookup complete, lua count:{0}", lookup.size()));
}

// Goes by the files, not by the manifest's bundles: a bundle without files, or whose files were
// all found in earlier ones, doesn't count.
bool LuaBundleLoader::LacksBundle() const {
    return std::ranges::any_of(lookup, [](const auto& file) { return !PackagedFiles::Exists(file.second); });
}

// On a 64-bit client both "lib/startup" and "lib/startup.lua" become
// "assets/game/luabundlejit64/lib/startup.lua.bytes". The table's keys are in lower case too, so
// the case of a name doesn't matter there.
std::string LuaBundleLoader::GetLuaFileFullPath(std::string_view fileName) {
    std::string path = GameRoot::IsAndroid64() ? "Assets/Game/LuaBundleJit64/" : "Assets/Game/LuaBundleJit32/";
    path += fileName;
    for (const char* ending : {".lua", ".bytes"})
        if (!path.ends_with(ending)) path += ending;
    return ToLower(path);
}

std::optional<std::string_view> LuaBundleLoader::Read(std::string_view fileName) {
    // A loose file wins over the bundles. If the folder is empty or no loose file is found, the
    // read goes on below.
    if (DeveloperLayer* developer = DeveloperLayer::Forced())
        if (const std::string folder = developer->ScriptFolder(fileName); !folder.empty() && ReadPlain(folder, fileName)) return chunk;

    const std::string key = GetLuaFileFullPath(fileName);
    const auto found = lookup.find(key);
    if (found == lookup.end()) {
        Debug::LogError(Format("Load lua file failed: {0}, bundle is not existed.", key));
        return {};
    }
    const std::string& path = found->second;
    const Ref<AssetBundle> bundle = GetBundle(path, fileName);
    if (!bundle) return {};
    const Ref<TextAsset> file = bundle->LoadAsset<TextAsset>(key);
    const bool isFound = static_cast<bool>(file);
    if (isFound) {
        chunk = file->TakeText();
        Resources::UnloadAsset(file.Get());
    } else {
        Debug::LogError(Format("Load lua file failed: {0}, can not load asset fomr bundle.", fileName));
    }
    // The text is in `chunk` by now, so it outlives the bundle and its assets.
    if (notKept.contains(path)) bundle->Unload(true);
    return isFound ? std::optional<std::string_view>(chunk) : std::nullopt;
}

// Returns null if the bundle cannot be opened. Such a failure isn't stored, so the next file from
// the same bundle leads to a new try. Bundles in `notKept` aren't stored either: `Read` closes
// them.
Ref<AssetBundle> LuaBundleLoader::GetBundle(const std::string& path, std::string_view fileName) {
    const auto open = openBundles.find(path);
    if (open != openBundles.end()) {
        if (!open->second) Debug::LogError(Format("[LuaBundleLoader] bundle is failed! {0}, {1}", path, fileName));
        return open->second;
    }
    Ref<AssetBundle> bundle = Open(path, fileName);
    if (!bundle && !PlainCopyOf(path).empty()) bundle = Open(path, fileName); // the damaged copy has been deleted
    if (bundle && !notKept.contains(path)) openBundles[path] = bundle;
    return bundle;
}

// Returns the path of the plain copy for an encrypted bundle, or "" for other bundles.
std::string LuaBundleLoader::PlainCopyOf(const std::string& path) {
    const std::string packaged = EncryptMgr::IsEncryptAsset() ? InPackage(path) : "";
    if (packaged.empty()) return "";
    return Application::GetPersistentDataPath() + "/" + EncryptMgr::GetEncryptPath("DecryptLuaCache/" + packaged);
}

// Deletes a bundle that doesn't open, unless it is part of the package: downloads can be fetched again, and plain copies made again.
Ref<AssetBundle> LuaBundleLoader::Open(const std::string& path, std::string_view fileName) {
    const std::string copy = PlainCopyOf(path), loadPath = copy.empty() ? path : copy;
    // The copy has to be written first, as both the check and the load below look at `loadPath`.
    if (!copy.empty()) EncryptMgr::DecryptAssetBundle(path, copy);
    if (MayOpen(loadPath))
        if (Ref<AssetBundle> bundle = AssetBundle::LoadFromFile(loadPath)) return bundle;

    Debug::LogError(Format("[LuaBundleLoader] AssetBundle.LoadFromFile is failed! {0}, {1}, {2}", path, fileName, loadPath));
    // A file that `MayOpen` refuses gets here as well, so a download without a known digest is
    // deleted too. For an encrypted bundle `loadPath` is the plain copy, so the packaged source
    // stays.
    const bool isOurs = !copy.empty() || !Files::Below(ScriptManifest::CacheFolder(), path).empty();
    std::error_code ignored;
    if (isOurs && fs::remove(loadPath, ignored)) Debug::LogError(Format("[LuaBundleLoader] Delete Lua {0}", loadPath));
    return nullptr;
}

bool LuaBundleLoader::MayOpen(const std::string& path) {
    // A missing file passes, because the load then fails by itself and `Open` reports it.
    if (!ScriptManifest::MustBeSigned() || !InPackage(path).empty() || !fs::is_regular_file(path)) return true;
    const std::string digest = Hex(Digest::Sha256(Files::Read(path)));
    // The scripts may have downloaded a newer list since the start.
    if (!digests.contains(digest)) digests.merge(GameVersion::FindSigned(*Script::State::Main()));
    if (digests.contains(digest)) return true;
    Debug::LogError("[LuaBundleLoader]" + path + " is not signed");
    return false;
}

void LuaBundleLoader::OverrideLuaBundle(std::string_view fileName, const std::string& bundlePath) {
    std::string& path = lookup[GetLuaFileFullPath(fileName)];
    // For a file that had no bundle, the line above makes an empty entry, and there is nothing to
    // close. The old path must be used before the next line overwrites it.
    if (!path.empty()) CloseEachTime(path);
    path = bundlePath;
    CloseEachTime(bundlePath);
}

void LuaBundleLoader::CloseEachTime(const std::string& path) {
    notKept.insert(path);
    // Takes the entry out of the table, so that the next read opens the bundle anew instead of
    // getting a closed one.
    const auto open = openBundles.extract(path);
    if (open && open.mapped()) open.mapped()->Unload(true);
}

void LuaBundleLoader::PruneLuaBundles() {
    // The table is emptied before the first bundle closes. The paths in `lookup` stay, so later
    // reads still work.
    for (const auto& [path, bundle] : std::exchange(openBundles, {}))
        if (bundle) bundle->Unload(true);
}

// Looks in the developer's folder, then in the other places for loose scripts.
bool LuaBundleLoader::ReadPlain(const std::string& folder, std::string_view fileName) {
    // If no folder has the file, `chunk` stays as it was, and `Read` turns to the bundles.
    std::string name(fileName);
    if (!name.ends_with(".lua")) name += ".lua";
    for (const fs::path& root : {fs::path(folder), fs::path(Application::GetPersistentDataPath()) / "Android/Lua",
                                 fs::path(Application::GetDataPath()) / "Game/Lua"}) {
        if (!fs::exists(root / name)) continue;
        chunk = Files::Read(root / name);
        return true;
    }
    return false;
}

} // namespace Client
