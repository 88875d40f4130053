#pragma once

#include "assets/bundles/AssetBundleDownloader.h"
#include "assets/bundles/BundleFiles.h"
#include "engine/content/AssetBundle.h"

namespace Kestrom {

// Where bundles come from: this device or the content server.
struct AssetBundleLoader {
    BundleFiles files;
    AssetBundleDownloader downloader;
    std::string downloadingURL;   // the content server's address
    std::string assetVersion;     // of the content there; asked for with what has no hash
    bool ignoreHashCheck = false; // any local file will do, and nothing is downloaded

    std::string FindLocal(const std::string& bundleName, const Hash128& hash) const {
        return ignoreHashCheck ? files.GetLocalPathIgnoreHash(bundleName, hash) : files.GetLocalPath(bundleName, hash);
    }
    Ref<BundleDownload> Download(const std::string& bundleName, const Hash128& hash = {});
};

// A bundle on its way. Its file is opened, after a download if need be. One that does not open is deleted and fetched again, once.
class AssetBundleLoadTask {
public:
    Ref<AssetBundle> bundle; // in the end this
    std::string error;       // or this

    AssetBundleLoadTask(AssetBundleLoader& loader, std::string bundleName, const Hash128& hash);
    ~AssetBundleLoadTask();
    bool Step();    // false once it has ended
    void OpenNow(); // in place of waiting for the disk; downloads still take their time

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
