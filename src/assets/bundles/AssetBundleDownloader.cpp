/*
 * Downloads files a few at a time and moves each through its states: Waiting, Running, Complete,
 * Ended. A failed attempt goes to Pausing and later back to Waiting, until too many have failed.
 * AssetBundleDownloader::Step drives this once a frame and then fills the free places from the
 * queue. Its listeners may ask for downloads in the middle of that, so the loops work on copies
 * and count anew.
 */
#include "assets/bundles/AssetBundleDownloader.h"

#include "core/files/DownloadHandlerFile.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <cmath>

namespace Kestrom {

using Networking::WebRequest;

ENGINE_DESCRIBE(BundleDownload) {}

// The result never enters a queue; it is over from the start, so callers can treat it like any
// other download.
Ref<BundleDownload> BundleDownload::Ended(std::string error) {
    Ref<BundleDownload> ended = New<BundleDownload>("", "", Hash128());
    ended->state = State::Ended;
    ended->error = std::move(error);
    return ended;
}

void BundleDownload::Start() {
    file = New<Client::DownloadHandlerFile>(path, hash.IsValid() ? hash.ToString() : "", Networking::DownloadHandler::enoughForABundle);
    // Leaves the naming to GiveName, so that Step can limit how many files get their names in one
    // frame.
    file->isNamedLater = true;
    request = New<WebRequest>(url);
    request->downloadHandler = file;
    request->slowest = WebRequest::slowestDownload;
    request->SendWebRequest();
    state = State::Running;
}

void BundleDownload::Follow() {
    Measure();
    progress = request->GetDownloadProgress();
    if (!request->IsDone()) return;
    const WebRequest::Result result = request->GetResult();
    // A broken line that brought over 1 % more than the best attempt so far starts the count
    // again. With brought at 0.2, a break at 0.35 sets it to 0.35, and Fail then counts 1. Another
    // break at 0.355 is not above 0.36, so it counts 2. This must come before Fail.
    if (result == WebRequest::Result::ConnectionError && progress > brought + 0.01f) {
        brought = progress;
        failures = 0;
    }
    if (result != WebRequest::Result::Success)
        Fail(Format("http load error: {0} {1}", url,
                    result == WebRequest::Result::ProtocolError ? ToText(request->GetResponseCode()) : request->GetError()));
    else
        state = State::Complete;
    request = nullptr;
}

// Measures the speed often until data arrive, and then over longer times.
void BundleDownload::Measure() {
    const uint64_t before = std::exchange(bytesDownloaded, request->GetDownloadedBytes());
    sampleBytes += bytesDownloaded - before;
    sampleTime += Time::GetUnscaledDeltaTime();
    // Also keeps the division below from a time of 0. As an example, 30,000 bytes in 0.06 s give a
    // first speed of about 500,000.
    if (sampleTime < (downloadSpeed > 0 ? 0.5f : 0.05f)) return;
    downloadSpeed = static_cast<int>(static_cast<float>(sampleBytes) / sampleTime);
    sampleBytes = 0;
    sampleTime = 0;
}

void BundleDownload::GiveName() {
    try {
        file->GiveName();
        file = nullptr;
        state = State::Ended;
    } catch (const std::exception& raised) {
        // Counts as a failed attempt, so the file is requested again after a pause.
        Fail(raised.what());
    }
}

void BundleDownload::Fail(const std::string& text) {
    constexpr int mostFailures = 7;
    constexpr double firstPause = 0.5, longestPause = 8;
    file = nullptr;
    // The next request has its own count. Without the reset, a lower count would make the unsigned
    // difference in Measure wrap around.
    bytesDownloaded = 0;
    if (++failures == mostFailures) {
        state = State::Ended;
        error = text;
    } else {
        state = State::Pausing;
        // Failures 1 to 6 pause for 0.5, 1, 2, 4, 8 and 8 s; the sixth would be 16 without the
        // limit. The seventh ends the download.
        resumesAt = Time::Real() + std::min(std::ldexp(firstPause, failures - 1), longestPause);
    }
}

AssetBundleDownloader::~AssetBundleDownloader() {
    for (const Ref<BundleDownload>& download : downloads) CallOff(*download);
}

void AssetBundleDownloader::CallOff(BundleDownload& download) {
    download.request = nullptr;
    download.file = nullptr;
    download.error = "The download has been called off.";
    // Only a running download has a start without a finish, so only then are the listeners told.
    // It stays in the list until the next Step removes it.
    if (std::exchange(download.state, BundleDownload::State::Ended) == BundleDownload::State::Running)
        Raise(settings.downloadFinished, download.url);
}

Ref<BundleDownload> AssetBundleDownloader::Download(const std::string& url, const std::string& path, const Hash128& hash) {
    for (const Ref<BundleDownload>& download : downloads)
        if (download->path == path && download->KeepWaiting()) return download;
    downloads.push_back(New<BundleDownload>(url, path, hash));
    // A copy, not a reference into the list: listeners called by StartWaiting can add downloads
    // and so move the elements.
    Ref<BundleDownload> download = downloads.back();
    StartWaiting();
    return download;
}

void AssetBundleDownloader::Step() {
    using State = BundleDownload::State;
    if (downloads.empty()) return;
    int named = 0;
    for (const Ref<BundleDownload>& download : std::vector(downloads)) { // listeners may ask for more
        if (download->state == State::Running) {
            download->Follow();
            // Told after each attempt, even if it failed and will be repeated, so each start has
            // its finish.
            if (download->state != State::Running) Raise(settings.downloadFinished, download->url);
        }
        // Those above the limit stay Complete for a later frame. They no longer count as running,
        // so they don't hold up other downloads.
        if (download->state == State::Complete && named < settings.namedPerFrame) {
            ++named;
            download->GiveName();
        }
        if (download->state == State::Pausing && Time::Real() >= download->resumesAt) { // it queues up behind all others
            download->state = State::Waiting;
            std::erase(downloads, download);
            downloads.push_back(download);
        }
    }
    std::erase_if(downloads, [](const auto& download) { return download->state == State::Ended; });
    StartWaiting();
}

void AssetBundleDownloader::StartWaiting() {
    using State = BundleDownload::State;
    const auto stateOf = [](const Ref<BundleDownload>& download) { return download->state; };
    // Counted anew in each round, because a listener may have started downloads through a nested
    // call.
    while (std::ranges::count(downloads, State::Running, stateOf) < settings.workerCount) {
        const auto next = std::ranges::find(downloads, State::Waiting, stateOf);
        if (next == downloads.end()) return;
        const Ref<BundleDownload> download = *next;
        // Makes it Running before the listeners hear of it, so a nested call can't start it twice.
        download->Start();
        Raise(settings.downloadStarted, download->url);
    }
}

} // namespace Kestrom
