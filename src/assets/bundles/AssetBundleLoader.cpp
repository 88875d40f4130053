/*
 * Builds download addresses and turns a bundle's name and hash into an opened bundle. A task looks
 * for a local file first and downloads only if there is none; after that, Step moves it on, and a
 * finished download leads back to Open. At most one of opening and download is set at a time, and
 * the task has ended when both are null.
 */
#include "assets/bundles/AssetBundleLoader.h"

#include "engine/object/text/Format.h"
#include "engine/web/Uri.h"

namespace Kestrom {

Ref<BundleDownload> AssetBundleLoader::Download(const std::string& bundleName, const Hash128& hash, const char* ending) {
    const std::string path = files.GetCachePath(bundleName, hash);
    if (path.empty()) return BundleDownload::Ended("The bundle name " + bundleName + " leads out of the cache.");
    if (settings.downloadingURL.empty()) return BundleDownload::Ended("There is no content server to ask for " + bundleName + ".");
    // Without a valid hash, the asset version takes its place in the query.
    const std::string version = hash.IsValid() ? hash.ToString() : settings.assetVersion;
    return downloader.Download(Format("{0}/{1}?v={2}", settings.downloadingURL, Sys::Uri::Escape(bundleName, "%?#"), version),
                               path + ending, hash);
}

AssetBundleLoadTask::AssetBundleLoadTask(AssetBundleLoader& loader, std::string bundleName, const Hash128& hash)
    : loader(loader), bundleName(std::move(bundleName)), hash(hash) {
    Open();
    if (!opening) Fetch();
}

// An opening can't be cancelled, so this waits for it and closes the bundle.
AssetBundleLoadTask::~AssetBundleLoadTask() {
    if (!opening) return;
    if (const Ref<AssetBundle> unwanted = opening->GetAssetBundle()) unwanted->Unload(true);
}

void AssetBundleLoadTask::Open() {
    const std::string path = loader.FindLocal(bundleName, hash);
    if (!path.empty()) opening = AssetBundle::LoadFromFileAsync(path);
}

void AssetBundleLoadTask::Fetch() {
    isFetched = true;
    if (loader.settings.ignoreHashCheck)
        Fail("The asset at: {0} with hash {1} is not in the cache.");
    else
        download = loader.Download(bundleName, hash);
}

void AssetBundleLoadTask::CallOff() { loader.downloader.CallOff(*download); }

void AssetBundleLoadTask::Fail(std::string_view format) { error = Format(format, bundleName, hash); }

bool AssetBundleLoadTask::Step() {
    // This comes first because a failed opening may start a download, which is then polled in the
    // same call.
    if (opening && opening->isDone) OpenNow();
    if (download && !download->KeepWaiting()) {
        error = download->error;
        download = nullptr;
        if (error.empty()) Open();
        // Without this, a download that leaves no file to open would end the task with neither a
        // bundle nor an error.
        if (error.empty() && !opening) Fail("The asset at: {0} with hash {1} is not in the cache.");
    }
    return opening || download;
}

void AssetBundleLoadTask::OpenNow() {
    if (!opening) return;
    bundle = std::exchange(opening, nullptr)->GetAssetBundle();
    if (bundle) return;
    // A packaged file has no copy to delete here, but the download goes to the cache, where
    // GetLocalPath looks first. isFetched makes a second failure final.
    loader.files.DeleteCache(bundleName, hash);
    if (isFetched)
        Fail("The asset at: {0} with hash {1} in cache is not an asset bundle.");
    else
        Fetch();
}

} // namespace Kestrom
