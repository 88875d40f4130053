#pragma once

#include "assets/bundles/BundleSettings.h"
#include "engine/content/AssetBundleManifest.h"
#include "engine/web/WebRequest.h"

namespace Client {
class DownloadHandlerFile;
}

namespace Kestrom {

// A file on its way into the cache. It is written beside its target, checked against its hash, and gets its name when complete. A failed
// attempt is repeated after a pause, six times at most, unless more of the file has come.
class BundleDownload : public WaitObject {
    ENGINE_TYPE(BundleDownload, WaitObject)

public:
    const std::string url, path;
    const Hash128 hash; // not checked if it is not valid
    std::string error;  // once it has given up
    float progress = 0; // 0 to 1
    uint64_t bytesDownloaded = 0;
    int downloadSpeed = 0; // bytes a second

    BundleDownload(std::string url, std::string path, const Hash128& hash) : url(std::move(url)), path(std::move(path)), hash(hash) {}
    static Ref<BundleDownload> Ended(std::string error = ""); // there was nothing to do, or it cannot be done

    bool KeepWaiting() override { return state != State::Ended; }

private:
    friend class AssetBundleDownloader;
    enum class State { Waiting, Running, Complete, Pausing, Ended };

    State state = State::Waiting;
    Ref<Networking::WebRequest> request;
    Ref<Client::DownloadHandlerFile> file;
    int failures = 0;
    float brought = 0;    // how much of it broken lines have left here, 0 to 1
    double resumesAt = 0; // real time
    float sampleTime = 0;
    uint64_t sampleBytes = 0;

    void Start();
    void Follow();
    void Measure();
    void GiveName();
    void Fail(const std::string& text);
};

// Runs a few downloads at once, in the order of the requests.
class AssetBundleDownloader {
public:
    explicit AssetBundleDownloader(const BundleSettings& settings) : settings(settings) {}
    AssetBundleDownloader(const AssetBundleDownloader&) = delete;
    ~AssetBundleDownloader(); // cancels what is under way

    Ref<BundleDownload> Download(const std::string& url, const std::string& path, const Hash128& hash); // one for each path
    void CallOff(BundleDownload& download);                                                             // it ends with an error
    void Step();
    bool IsBusy() const { return !downloads.empty(); }

private:
    const BundleSettings& settings;
    std::vector<Ref<BundleDownload>> downloads;

    void StartWaiting();
};

} // namespace Kestrom
