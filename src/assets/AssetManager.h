#pragma once

#include "assets/WaitLoad.h"
#include "assets/bundles/AssetBundleFileInfo.h"

namespace Kestrom {

// Loads assets and scenes by name, with their bundles and all that these need: from this device, or else from the content server. Each load
// holds its bundle until `UnloadAsseBundle` gives it back, even if the asset never came. Everything happens in one step a frame.
struct AssetManager {
    // Nothing can be loaded without a manifest. This one uses the manifest on this device at once. False, and a log line, if there is none.
    static bool LoadLocalManifest(const std::string& bundleName);
    // The server's manifest replaces it on arrival. Bundles in use stay as they are; the next load gets the new version. Downloads wait for
    // the manifest, up to 5 s.
    static Ref<WaitLoadAsset> LoadRemoteManifest(const std::string& bundleName);
    static void LoadRemoteManifest(const std::string& bundleName, std::function<void(std::string error)> complete); // "": it worked
    static const AssetBundleManifest* GetManifest();

    static inline BundleSettings settings;
    static void SetAssetBundleLoadMaxCount(int loadCount, int writeCount);
    static AssetBundleLoader& Loader(); // files and downloads; a new one after `Clear`

    // Loads the asset as it lies in its bundle. The result is null, without an error, if the bundle has no such object of that type.
    static Ref<WaitLoadObject> LoadObject(const AssetID& id, const Type& type = Object::StaticType());
    static Ref<WaitLoadObject> LoadObjectSync(const AssetID& id, const Type& type = Object::StaticType()); // in one step, if it is here
    // Loads the scene that is named like the asset, without folder and ending.
    static Ref<WaitLoadLevel> LoadLevel(const AssetID& id, LoadSceneMode mode);
    static Ref<WaitLoadLevel> LoadLevelSync(const AssetID& id, LoadSceneMode mode);
    static Scene FindLevel(const AssetID& id); // once it is there
    // The same loads with callbacks. An error is logged, and the object is then null.
    static void LoadObject(const AssetID& id, const Type& type, std::function<void(Object*)> complete);
    static void LoadObjectSync(const AssetID& id, const Type& type, std::function<void(Object*)> complete);
    static void LoadLevel(const AssetID& id, LoadSceneMode mode, std::function<void()> complete, std::function<void(float)> progress = {});
    static void LoadLevelSync(const AssetID& id, LoadSceneMode mode, std::function<void()> complete);

    // These load within the call. Unless the bundle lies on this device, the result is null and nothing is held. Other bundles that it
    // needs may be missing: references into them are then null.
    static Ref<AssetBundle> LoadBundleLocal(const std::string& bundleName);
    static Ref<Object> LoadObjectLocal(const AssetID& id, const Type& type = Object::StaticType());
    static std::vector<std::string> GetAssetsNamesInBundle(const std::string& bundleName, bool isFullName);

    static bool UnloadAsseBundle(const std::string& bundleName); // gives one load back; false if there is no such bundle
    static void UnloadAllUnUsedAssetBundle();                    // now, not in a while

    // These check which bundles are on this device in the manifest's version.
    static bool IsVersionCached(const std::string& bundleName);
    static bool IsVersionCached(const std::string& bundleName, const Hash128& hash);
    static std::vector<std::string> GetDependBundles(const std::string& bundleName);
    static std::vector<std::string> GetBundlesWithoutCached(const std::string& bundleName);

    // These download bundles without opening them.
    static Ref<BundleDownload> UpdateBundle(const std::string& bundleName);
    static Ref<BundleDownload> UpdateBundle(const std::string& bundleName, const Hash128& hash);
    static Ref<WaitLoadFileInfo> LoadFileInfo(); // the sizes of all bundles on the server
    // The same downloads with callbacks. The error is "" on success, the length is always 0.
    using UpdateDelegate = std::function<void(float progress, int downloadSpeed, int bytesDownloaded, int contentLength)>;
    static void UpdateBundle(const std::string& bundleName, UpdateDelegate update, std::function<void(std::string error)> complete);
    static void UpdateBundle(const std::string& bundleName, const Hash128& hash, UpdateDelegate update,
                             std::function<void(std::string error)> complete);
    static void LoadFileInfo(std::function<void(std::string error, AssetBundleFileInfo& fileInfo)> complete);

    static void Step(); // once a frame

    // Forgets everything at once, as a client restart does: waits end with an error, bundles close, and what was loaded is destroyed.
    static void Clear() { CloseAll(true); }
    // Accepts no more orders, lets downloads and openings end, then forgets everything except loaded objects. Somebody must wait for it.
    static Ref<WaitObject> Dispose();

private:
    friend class WaitDispose;
    static void CloseAll(bool unloadAllLoadedObjects);
};

} // namespace Kestrom
