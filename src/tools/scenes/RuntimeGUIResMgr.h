#pragma once

#include "core/Singleton.h"
#include "engine/content/AssetBundle.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/scene/SceneObject.h"

#include <map>

namespace Client {

// Loads scenes and templates straight from the content server, for developers. The game stops until they are there.
class RuntimeGUIResMgr : public Kestrom::Singleton<RuntimeGUIResMgr> {
    ENGINE_TYPE(RuntimeGUIResMgr, Kestrom::Singleton<RuntimeGUIResMgr>)

public:
    void SetUpdateUrl(const std::string& url) { updateUrl = url; }
    void Startup();                                                  // requests the list of bundles
    Ref<AssetBundle> LoadAssetBundle(const std::string& bundleName); // with all that it needs; null if that fails, as in the next one
    Ref<SceneObject> LoadPrefab(const std::string& bundleName, const std::string& assetName);
    static void LoadScene(const std::string& sceneName);              // with a figure to walk through it
    std::string GetAssetVersion(const std::string& bundleName) const; // its MD5; "" if there is no such bundle

private:
    std::string updateUrl;
    Ref<AssetBundleManifest> manifest;
    std::map<std::string, std::string, std::less<>> md5Dic;
    std::map<std::string, Ref<AssetBundle>, std::less<>> bundleDic; // a restart destroys them

    bool Fetch(const std::string& address, const std::string& path, const std::string& md5) const;
    std::string GetAssetPath(const std::string& bundleName) const;
    Ref<AssetBundle> OpenBundle(const std::string& bundleName);
};

} // namespace Client
