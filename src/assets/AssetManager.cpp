/*
 * Serves loads, manifest changes and bundle downloads from a Session, which the first call that
 * needs one creates and CloseAll drops. A load asks the bundle manager for its bundle and joins
 * the session's waits. AssetManager::Step must run once a frame: it moves the downloads on, then
 * the bundles, then the waits. The variants with callbacks start a routine that polls the same
 * wait object once a frame.
 */
#include "assets/AssetManager.h"

#include "core/Scheduler.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Debug.h"

#include <filesystem>

namespace Kestrom {

static const Logger& logger = LogSystem::GetLogger("AssetManager");

// Downloads a manifest and hands it to the manager. It is over as soon as the manager has taken
// the manifest or an error is set.
class WaitLoadManifest : public WaitLoadAsset {
    ENGINE_TYPE(WaitLoadManifest, WaitLoadAsset)

public:
    const std::string bundleName;

    WaitLoadManifest(AssetBundleManager& manager, std::string bundleName, Ref<BundleDownload> download)
        : bundleName(std::move(bundleName)), manager(manager), download(std::move(download)) {
        // Paired with StopAwaitingManifest in Step, which runs when the download has ended,
        // whether it worked or not.
        manager.AwaitManifest();
    }

    bool KeepWaiting() override { return error.empty() && !isTaken; }
    bool Step() override {
        if (download->KeepWaiting()) return true;
        manager.StopAwaitingManifest();
        error = download->error;
        // The manager gets the file only if the download left no error, so a download error is
        // passed on unchanged and isn't replaced by the message below.
        isTaken = error.empty() && manager.TakeManifest(bundleName, download->path);
        if (!isTaken && error.empty()) error = "The bundle " + bundleName + " holds no manifest.";
        return false;
    }

private:
    AssetBundleManager& manager;
    const Ref<BundleDownload> download;
    bool isTaken = false;
};
ENGINE_DESCRIBE(WaitLoadManifest) {}

namespace {

// Everything that a client restart ends.
struct Session {
    AssetBundleLoader loader{AssetManager::settings};
    AssetBundleManager manager{loader};
    Ref<AssetBundleFileInfo> fileInfo = New<AssetBundleFileInfo>();
    std::vector<Ref<WaitLoadAsset>> waits; // those to step in the next frame

    // Callers can hold a wait for longer than the session. Nothing steps it from here on, so only
    // the error makes its KeepWaiting return false and lets them go on.
    ~Session() {
        for (const Ref<WaitLoadAsset>& wait : waits) wait->error = "The asset manager has been cleared.";
    }
    // The order lets a download that ends in this frame reach the manager and the waits in the
    // same frame.
    void Step() {
        loader.downloader.Step();
        manager.Step();
        // The loop runs over a copy because a step can add to waits or empty it. A wait added by
        // one of these steps has its first step in the next frame. One that has an error is
        // dropped without another step.
        for (const Ref<WaitLoadAsset>& wait : std::vector(waits)) // scenes that are loaded may ask for more
            if (!wait->error.empty() || !wait->Step()) std::erase(waits, wait);
    }
    template <class W> Ref<W> Add(Ref<W> wait) {
        // A wait that failed in its constructor is never queued. WaitLoadFromBundle::Step relies
        // on this, as its bundle is null then.
        if (wait->error.empty()) waits.push_back(wait);
        return wait;
    }
    Ref<WaitLoadAsset> LoadManifest(const std::string& bundleName) {
        // A second request for the same bundle shares the wait that is still queued, so the
        // manager takes the file once for both.
        for (const Ref<WaitLoadAsset>& wait : waits) // its file may be there already, but not in use yet
            if (const auto* known = Cast<WaitLoadManifest>(wait.Get()); known && known->bundleName == bundleName) return wait;
        return Add(New<WaitLoadManifest>(manager, bundleName, loader.Download(bundleName, {}, ".new")));
    }
};

// Null before the first use and after CloseAll. It is shared so that a running step can keep its
// session alive, and so that WaitDispose can recognise its session without owning it.
std::shared_ptr<Session> session;

Session& Use() {
    if (!session) session = std::make_shared<Session>();
    return *session;
}

// Checks the wait once a frame until it is over. If it is over already, calls `complete` at once.
template <class W> Routine Follow(Ref<W> wait, std::function<void(W&)> progress, std::function<void(W&)> complete) {
    // Progress is told before each pause and not again at the end. A wait that is over at the
    // first check gets no progress call, so the receiver can't count on a last value of 1.
    while (wait->KeepWaiting()) {
        if (progress) progress(*wait);
        co_await NextFrame();
    }
    complete(*wait);
}

void CallWhenDone(const Ref<WaitLoadObject>& wait, std::function<void(Object*)> complete) {
    const auto tell = [complete = std::move(complete)](WaitLoadObject& load) {
        if (!load.error.empty()) logger.LogError(load.error);
        // Called after an error, too, so the receiver always hears that the load is over.
        complete(load.GetObject().Get());
    };
    Scheduler::RunRoutine(Follow<WaitLoadObject>(wait, {}, tell));
}

void CallWhenDone(const Ref<WaitLoadLevel>& wait, std::function<void()> complete, std::function<void(float)> progress) {
    std::function<void(WaitLoadLevel&)> follow;
    // Follow skips an empty function. A lambda around an empty progress would not be empty, and
    // calling it would raise std::bad_function_call.
    if (progress) follow = [progress = std::move(progress)](WaitLoadLevel& load) { progress(load.GetProgress()); };
    const auto tell = [complete = std::move(complete)](WaitLoadLevel& load) {
        if (!load.error.empty()) logger.LogError(load.error);
        // The receiver isn't told about a failure. It can check with FindLevel whether the scene
        // is there.
        complete();
    };
    Scheduler::RunRoutine(Follow<WaitLoadLevel>(wait, std::move(follow), tell));
}

void CallWhenDone(const Ref<BundleDownload>& wait, AssetManager::UpdateDelegate update, std::function<void(std::string)> complete) {
    const auto follow = [update = std::move(update)](BundleDownload& download) {
        // Calls update unchecked, so it must hold a function unless the download has already
        // ended.
        update(download.progress, download.downloadSpeed, static_cast<int>(download.bytesDownloaded), 0);
    };
    const auto tell = [complete = std::move(complete)](BundleDownload& download) { complete(download.error); };
    Scheduler::RunRoutine(Follow<BundleDownload>(wait, follow, tell));
}

} // namespace

// Does the closing itself, inside KeepWaiting, so the session stays open until somebody polls this
// object.
class WaitDispose : public WaitObject {
    ENGINE_TYPE(WaitDispose, WaitObject)

public:
    bool KeepWaiting() override {
        // A session that has been closed meanwhile, or replaced by a new one, leaves nothing to
        // do. The null check is needed as well: with both gone, null would equal null, and the
        // next line would use a null session.
        if (!session || session != disposed.lock()) return false;
        if (session->loader.downloader.IsBusy() || session->manager.IsLoading()) return true;
        AssetManager::CloseAll(false);
        return false;
    }

private:
    // Set to the session that is current at construction. Being weak, it doesn't delay the end of
    // that session if CloseAll comes first.
    const std::weak_ptr<Session> disposed = session;
};
ENGINE_DESCRIBE(WaitDispose) {}

bool AssetManager::LoadLocalManifest(const std::string& bundleName) {
    const bool isTaken = Use().manager.TakeManifest(bundleName);
    if (!isTaken) logger.LogError("Can not load local manifest: {0}", bundleName);
    return isTaken;
}

Ref<WaitLoadAsset> AssetManager::LoadRemoteManifest(const std::string& bundleName) { return Use().LoadManifest(bundleName); }

void AssetManager::LoadRemoteManifest(const std::string& bundleName, std::function<void(std::string)> complete) {
    const auto tell = [complete = std::move(complete)](WaitLoadAsset& load) { complete(load.error); };
    Scheduler::RunRoutine(Follow<WaitLoadAsset>(LoadRemoteManifest(bundleName), {}, tell));
}

// Can be null, for instance after Dispose. The manager keeps the ownership, so fetch the pointer
// anew instead of storing it.
const AssetBundleManifest* AssetManager::GetManifest() { return Use().manager.manifest.Get(); }
AssetBundleLoader& AssetManager::Loader() { return Use().loader; }

// The settings lie outside the session and so outlast a Clear. A writeCount below 1 would leave
// finished downloads without their names, and they would never end.
void AssetManager::SetAssetBundleLoadMaxCount(int loadCount, int writeCount) {
    settings.maxLoadingCount = loadCount;
    settings.namedPerFrame = writeCount;
}

// Even with atOnce, nothing is loaded within this call: the wait begins its work in a later step.
// If the manager returns no bundle, the wait comes back with its error already set.
static Ref<WaitLoadObject> Load(const AssetID& id, const Type& type, bool atOnce) {
    Session& in = Use();
    return in.Add(New<WaitLoadObject>(in.manager.Load(id.bundleName, atOnce), id, type, atOnce));
}
static Ref<WaitLoadLevel> Load(const AssetID& id, LoadSceneMode mode, bool atOnce) {
    Session& in = Use();
    return in.Add(New<WaitLoadLevel>(in.manager.Load(id.bundleName, atOnce), id, mode, atOnce));
}

Ref<WaitLoadObject> AssetManager::LoadObject(const AssetID& id, const Type& type) { return Load(id, type, false); }
Ref<WaitLoadObject> AssetManager::LoadObjectSync(const AssetID& id, const Type& type) { return Load(id, type, true); }
Ref<WaitLoadLevel> AssetManager::LoadLevel(const AssetID& id, LoadSceneMode mode) { return Load(id, mode, false); }
Ref<WaitLoadLevel> AssetManager::LoadLevelSync(const AssetID& id, LoadSceneMode mode) { return Load(id, mode, true); }

void AssetManager::LoadObject(const AssetID& id, const Type& type, std::function<void(Object*)> complete) {
    CallWhenDone(Load(id, type, false), std::move(complete));
}
void AssetManager::LoadObjectSync(const AssetID& id, const Type& type, std::function<void(Object*)> complete) {
    CallWhenDone(Load(id, type, true), std::move(complete));
}
void AssetManager::LoadLevel(const AssetID& id, LoadSceneMode mode, std::function<void()> complete, std::function<void(float)> progress) {
    CallWhenDone(Load(id, mode, false), std::move(complete), std::move(progress));
}
void AssetManager::LoadLevelSync(const AssetID& id, LoadSceneMode mode, std::function<void()> complete) {
    CallWhenDone(Load(id, mode, true), std::move(complete), {});
}

Scene AssetManager::FindLevel(const AssetID& id) {
    // Must derive the name as WaitLoadLevel does, or a loaded scene would not be found:
    // "Levels/Harbour.unity" gives "Harbour" in both.
    return SceneManager::GetSceneByName(std::filesystem::path(id.assetName).stem().string());
}

Ref<AssetBundle> AssetManager::LoadBundleLocal(const std::string& bundleName) {
    const Ref<AssetBundleItem> item = Use().manager.LoadLocal(bundleName);
    return item ? item->bundle : nullptr;
}

Ref<Object> AssetManager::LoadObjectLocal(const AssetID& id, const Type& type) {
    const Ref<AssetBundle> bundle = LoadBundleLocal(id.bundleName);
    return bundle ? bundle->LoadAsset(id.assetName, type) : nullptr;
}

std::vector<std::string> AssetManager::GetAssetsNamesInBundle(const std::string& bundleName, bool isFullName) {
    const Ref<AssetBundle> bundle = LoadBundleLocal(bundleName);
    if (!bundle) return {};
    std::vector<std::string> names = bundle->GetAllAssetNames();
    if (!isFullName)
        for (std::string& name : names) name.erase(0, name.rfind('/') + 1);
    return names;
}

bool AssetManager::UnloadAsseBundle(const std::string& bundleName) { return Use().manager.Release(bundleName); }

void AssetManager::UnloadAllUnUsedAssetBundle() { Use().manager.CloseUnused(); }

bool AssetManager::IsVersionCached(const std::string& bundleName) {
    // Without a manifest no version is known, so the answer is false.
    return GetManifest() && IsVersionCached(bundleName, GetManifest()->GetAssetBundleHash(bundleName));
}

bool AssetManager::IsVersionCached(const std::string& bundleName, const Hash128& hash) {
    return hash.IsValid() && !Loader().files.GetLocalPath(bundleName, hash).empty();
}

std::vector<std::string> AssetManager::GetDependBundles(const std::string& bundleName) {
    // Needs a manifest, as does UpdateBundle without a hash: neither checks for null.
    return Use().manager.manifest->GetAllDependencies(bundleName);
}

std::vector<std::string> AssetManager::GetBundlesWithoutCached(const std::string& bundleName) {
    return Use().manager.GetBundlesWithoutCached(bundleName);
}

Ref<BundleDownload> AssetManager::UpdateBundle(const std::string& bundleName) {
    return UpdateBundle(bundleName, Use().manager.manifest->GetAssetBundleHash(bundleName));
}

Ref<BundleDownload> AssetManager::UpdateBundle(const std::string& bundleName, const Hash128& hash) {
    // Must come before the cache check. IsVersionCached is false for an invalid hash as well, so
    // the line below would start a download whose content can't be checked.
    if (!hash.IsValid()) return BundleDownload::Ended("Bundle hash is invalid.");
    return IsVersionCached(bundleName, hash) ? BundleDownload::Ended() : Loader().Download(bundleName, hash);
}

void AssetManager::UpdateBundle(const std::string& bundleName, UpdateDelegate update, std::function<void(std::string)> complete) {
    CallWhenDone(UpdateBundle(bundleName), std::move(update), std::move(complete));
}

void AssetManager::UpdateBundle(const std::string& bundleName, const Hash128& hash, UpdateDelegate update,
                                std::function<void(std::string)> complete) {
    CallWhenDone(UpdateBundle(bundleName, hash), std::move(update), std::move(complete));
}

Ref<WaitLoadFileInfo> AssetManager::LoadFileInfo() {
    Debug::Assert(!settings.downloadingURL.empty(), "the content server's address is missing");
    return Use().fileInfo->Load(settings.downloadingURL + "/file_info.txt");
}

void AssetManager::LoadFileInfo(std::function<void(std::string, AssetBundleFileInfo&)> complete) {
    const auto tell = [complete = std::move(complete)](WaitLoadFileInfo& load) { complete(load.error, *load.fileInfo); };
    Scheduler::RunRoutine(Follow<WaitLoadFileInfo>(LoadFileInfo(), {}, tell));
}

// A step may end in a client restart.
void AssetManager::Step() {
    // This copy keeps the session alive until its step returns. CloseAll empties only the global
    // pointer, so the waits and the loader are still there for the rest of the loop.
    const std::shared_ptr<Session> current = session;
    if (current) current->Step();
}

void AssetManager::CloseAll(bool unloadAllLoadedObjects) {
    // The global pointer is emptied first, so calls that arrive during the closing get a new
    // session. The old one ends its waits with an error when its last holder lets go, which is the
    // running step if CloseAll was called from there.
    const std::shared_ptr<Session> old = std::exchange(session, nullptr);
    if (old) old->manager.CloseAll(unloadAllLoadedObjects);
}

Ref<WaitObject> AssetManager::Dispose() {
    // Creates a session if there is none, so that WaitDispose has one to remember.
    Session& in = Use();
    in.manager.manifest = nullptr;
    // Takes the waits off the queue, so no step begins their loads any more, and the error
    // releases whoever polls them. Downloads and openings go on until WaitDispose finds them
    // finished.
    for (const Ref<WaitLoadAsset>& wait : std::exchange(in.waits, {})) wait->error = "The asset manager is closing.";
    return New<WaitDispose>();
}

} // namespace Kestrom
