#pragma once

#include "core/host/scripts/ScriptManifest.h"
#include "engine/content/AssetBundle.h"
#include "script/Reader.h"

#include <unordered_map>
#include <unordered_set>

namespace Client {

// Reads script files from downloaded or packaged bundles of compiled chunks. A bundle stays open after the first file was read from it.
class LuaBundleLoader : public Script::Reader {
public:
    void SetupLuaLoader(Script::State& state); // finds out which file lies where
    std::optional<std::string_view> Read(std::string_view fileName) override;

    bool LacksBundle() const; // one of the list is neither among the downloads nor in the package
    bool IsLuaFileExist(std::string_view fileName) const { return lookup.contains(GetLuaFileFullPath(fileName)); }
    // Takes the file from another bundle from now on. Both bundles are then opened and closed for each file.
    void OverrideLuaBundle(std::string_view fileName, const std::string& bundlePath);
    void PruneLuaBundles(); // closes all; the next read opens them again

private:
    std::unordered_map<std::string, std::string> lookup;           // asset -> path of its bundle
    std::unordered_map<std::string, Ref<AssetBundle>> openBundles; // by path
    std::unordered_set<std::string> notKept;                       // bundles that are closed after each file
    std::set<std::string> digests;                                 // SHA-256 of those that may be opened, if downloads are signed
    std::string chunk;                                             // the last one read

    static std::string GetLuaFileFullPath(std::string_view fileName);
    static std::string PlainCopyOf(const std::string& path);
    Ref<AssetBundle> GetBundle(const std::string& path, std::string_view fileName);
    Ref<AssetBundle> Open(const std::string& path, std::string_view fileName);
    bool MayOpen(const std::string& path);
    void CloseEachTime(const std::string& path);
    bool ReadPlain(const std::string& folder, std::string_view fileName);
};

} // namespace Client
