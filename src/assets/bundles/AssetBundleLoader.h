#pragma once

#include "assets/bundles/AssetBundleDownloader.h"
#include "assets/bundles/BundleFiles.h"
#include "engine/content/AssetBundle.h"

namespace Kestrom {

// Where bundles come from: this device or the content server.
struct AssetBundleLoader {
    const BundleSettings& settings;
    BundleFiles files;
    AssetBundleDownloader downloader{settings};

    std::string FindLocal(const std::string& bundleName, const Hash128& hash) const {
        return settings.ignoreHashCheck ? files.GetLocalPathIgnoreHash(bundleName, hash) : files.GetLocalPath(bundleName, hash);
    }
    // Downloads into the cache. `ending` is appended to the file's name there.
    Ref<BundleDownload> Download(const std::string& bundleName, const Hash128& hash = {}, const char* ending = "");
};

// A bundle that is being opened, after a download if necessary. A file that doesn't open is deleted and fetched again, once.
class AssetBundleLoadTask {
public:
    Ref<AssetBundle> bundle; // in the end this
    std::string error;       // or this

    AssetBundleLoadTask(AssetBundleLoader& loader, std::string bundleName, const Hash128& hash);
    ~AssetBundleLoadTask();
    bool Step();    // false once it has ended
    void OpenNow(); // opens the file without waiting for the disk; downloads still take their time
    bool IsFetching() const { return static_cast<bool>(download); }
    void CallOff(); // cancels its download, for everybody

private:
    AssetBundleLoader& loader;
    const std::string bundleName;
    const Hash128 hash;
    Ref<BundleDownload> download;
    Ref<AssetBundleCreateRequest> opening;
    bool isFetched = false;

    void Open();
    void Fetch();
    void Fail(std::string_view format);
};

} // namespace Kestrom
