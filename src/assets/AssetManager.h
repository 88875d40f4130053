#pragma once

#include "assets/WaitLoad.h"
#include "assets/bundles/AssetBundleFileInfo.h"

namespace Kestrom {

// Loads assets and scenes by name, with their bundles and all that these need: from this device, else from the content server. Each load
// holds its bundle until it is given back by `UnloadAsseBundle`, whether the asset came or not. Everything happens in a step a frame.
struct AssetManager {
    // Nothing can be loaded without a manifest. That on this device counts at once; false, and a log line, if there is none.
    static bool LoadLocalManifest(const std::string& bundleName);
    // That of the server replaces it once it is there, and is asked for again when the server sends other files than it tells. Bundles in
    // use stay as they are; the next load gets the new version. Downloads wait for it, but for 5 s at most.
    static Ref<WaitLoadAsset> LoadRemoteManifest(const std::string& bundleName);
    static void LoadRemoteManifest(const std::string& bundleName, std::function<void(std::string error)> complete); // "": it worked
    static const AssetBundleManifest* GetManifest();

    static inline BundleSettings settings;
    static void SetAssetBundleLoadMaxCount(int loadCount, int writeCount);
    static AssetBundleLoader& Loader(); // files and downloads; a new one after `Clear`

    // The asset as it lies in its bundle; none, without an error, if the bundle has no such object of that type.
    static Ref<WaitLoadObject> LoadObject(const AssetID& id, const Type& type = Object::StaticType());
    static Ref<WaitLoadObject> LoadObjectSync(const AssetID& id, const Type& type = Object::StaticType()); // in one step, if it is here
    // The scene that is named like the asset, without folder and ending.
    static Ref<WaitLoadLevel> LoadLevel(const AssetID& id, LoadSceneMode mode);
    static Ref<WaitLoadLevel> LoadLevelSync(const AssetID& id, LoadSceneMode mode);
    static Scene FindLevel(const AssetID& id); // once it is there
    // The same with callbacks. An error is logged, and the object is none.
    static void LoadObject(const AssetID& id, const Type& type, std::function<void(Object*)> complete);
    static void LoadObjectSync(const AssetID& id, const Type& type, std::function<void(Object*)> complete);
    static void LoadLevel(const AssetID& id, LoadSceneMode mode, std::function<void()> complete, std::function<void(float)> progress = {});
    static void LoadLevelSync(const AssetID& id, LoadSceneMode mode, std::function<void()> complete);

    // Inside the call; none, and nothing is held, unless the bundle lies on this device. Others that it needs may be missing: what refers
    // to them then refers to nothing.
    static Ref<AssetBundle> LoadBundleLocal(const std::string& bundleName);
    static Ref<Object> LoadObjectLocal(const AssetID& id, const Type& type = Object::StaticType());
    static std::vector<std::string> GetAssetsNamesInBundle(const std::string& bundleName, bool isFullName);

    static bool UnloadAsseBundle(const std::string& bundleName); // gives one load back; false if there is no such bundle
    static void UnloadAllUnUsedAssetBundle();                    // now, not in a while

    // What lies on this device in the manifest's version.
    static bool IsVersionCached(const std::string& bundleName);
    static bool IsVersionCached(const std::string& bundleName, const Hash128& hash);
    static std::vector<std::string> GetDependBundles(const std::string& bundleName);
    static std::vector<std::string> GetBundlesWithoutCached(const std::string& bundleName);

    // Downloads without opening.
    static Ref<BundleDownload> UpdateBundle(const std::string& bundleName);
    static Ref<BundleDownload> UpdateBundle(const std::string& bundleName, const Hash128& hash);
    static Ref<WaitLoadFileInfo> LoadFileInfo(); // the sizes of all bundles on the server
    // The same with callbacks. The error is "" on success, the length always 0.
    using UpdateDelegate = std::function<void(float progress, int downloadSpeed, int bytesDownloaded, int contentLength)>;
    static void UpdateBundle(const std::string& bundleName, UpdateDelegate update, std::function<void(std::string error)> complete);
    static void UpdateBundle(const std::string& bundleName, const Hash128& hash, UpdateDelegate update,
                             std::function<void(std::string error)> complete);
    static void LoadFileInfo(std::function<void(std::string error, AssetBundleFileInfo& fileInfo)> complete);

    static void Step(); // once a frame

    // Forgets everything at once, as a client restart does: waits end with an error, bundles close, and what was loaded goes with them.
    static void Clear() { CloseAll(true); }
    // Takes no more orders, lets downloads and openings end and then forgets everything, but for the objects. Somebody has to wait for it.
    static Ref<WaitObject> Dispose();

private:
    friend class WaitDispose;
    static void CloseAll(bool unloadAllLoadedObjects);
};

} // namespace Kestrom
