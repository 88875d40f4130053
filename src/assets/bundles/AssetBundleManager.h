#pragma once

#include "assets/bundles/AssetBundleLoader.h"

#include <deque>
#include <map>

namespace Kestrom {

// A bundle that is needed, or was until recently. Each load from it holds it together with all that it needs.
class AssetBundleItem : public Sys::Object {
    ENGINE_TYPE(AssetBundleItem, Sys::Object)

public:
    const std::string name;
    Hash128 hash;            // of its file
    Ref<AssetBundle> bundle; // while it is open

    AssetBundleItem(std::string name, const Hash128& hash) : name(std::move(name)), hash(hash) {}

    void Release(); // gives one load back

    // Returns the first bundle that isn't open, among this one and those that it needs; null if all are open.
    const AssetBundleItem* FindMissing() const;
    bool IsOnItsWay() const { return stage == Stage::Queued || stage == Stage::Loading; }
    std::string GetError() const; // of one that is neither open nor on its way

private:
    friend class AssetBundleManager;
    enum class Stage { New, Queued, Loading, Open, Failed, Closed };

    Stage stage = Stage::New;
    bool isOutdated = false;                        // there is a newer version of its file
    std::vector<Ref<AssetBundleItem>> dependencies; // direct and indirect ones
    std::unique_ptr<AssetBundleLoadTask> task;
    std::string error;
    int loads = 0;        // asked for and not given back
    int uses = 0;         // these, and those of all that need it
    double idleSince = 0; // game time
    double failedAt = 0;  // real time

    template <class F> void WithDependencies(F each) {
        each(*this);
        for (const Ref<AssetBundleItem>& one : dependencies) each(*one);
    }
    bool HasJustFailed() const; // and is not tried again yet
    bool IsOver() const { return stage == Stage::Closed || (stage == Stage::Open && (!bundle || isOutdated)); }
    int ForgetDependencies(); // releases them, and returns how often it was loaded, so that new ones can be held
    void Close(bool unloadAllLoadedObjects);
};

// Knows which bundles are open or on their way, starts a few at a time and closes those that nobody uses any more.
class AssetBundleManager {
public:
    Ref<AssetBundleManifest> manifest;

    explicit AssetBundleManager(AssetBundleLoader& loader) : loader(loader) {}

    // Uses the manifest of the bundle on this device. A cached bundle without a manifest is deleted, and the packaged one is tried.
    bool TakeManifest(const std::string& bundleName);
    // Uses the manifest in a file that was downloaded beside that bundle. The file replaces it, or is deleted if it has no manifest.
    bool TakeManifest(const std::string& bundleName, const std::string& newFile);
    // Call this when a newer manifest is on its way. Until it arrives, but not for long, only files on this device are opened, as the
    // server may only have the files of the new manifest.
    void AwaitManifest();
    void StopAwaitingManifest() { fetchesFrom = 0; }

    // Holds the bundle until it is given back. Returns null, and logs a line, if the manifest doesn't know it and it isn't always open.
    // With `atOnce` it is opened within this call, if its file is there.
    Ref<AssetBundleItem> Load(const std::string& name, bool atOnce = false);
    // Does so within this call, from this device alone. Missing bundles that it needs stay closed.
    Ref<AssetBundleItem> LoadLocal(const std::string& name);
    bool Release(const std::string& name); // gives one load back; false if there is no such bundle
    std::vector<std::string> GetBundlesWithoutCached(const std::string& name) const; // of itself and all that it needs

    void Step();
    void CloseUnused() { CloseIdle(items.size(), 0); }
    void CloseAll(bool unloadAllLoadedObjects);
    bool IsLoading() const { return !loading.empty(); }

private:
    AssetBundleLoader& loader;
    std::multimap<std::string, Ref<AssetBundleItem>, std::less<>> items; // older versions first, which stay while they are used
    std::deque<Ref<AssetBundleItem>> queue;
    std::vector<Ref<AssetBundleItem>> loading;
    double lastSweep = 0;   // game time
    double fetchesFrom = 0; // real time

    void Follow(const Ref<AssetBundleManifest>& newer);
    AssetBundleItem* Find(const std::string& name) const; // in its newest version
    Ref<AssetBundleItem> FindBuiltIn(const std::string& name) const;
    AssetBundleItem* Provide(const std::string& name);
    void AddDependencies(AssetBundleItem& item);
    void ForgetWhatIsGone(AssetBundleItem& item);
    void NeedWhatIsAwaited(AssetBundleItem& item);
    template <class F> void Hold(AssetBundleItem& item, F start);
    bool IsHere(const AssetBundleItem& item) const { return item.bundle || !loader.FindLocal(item.name, item.hash).empty(); }
    bool MayBegin(const AssetBundleItem& item) const;
    void Start(AssetBundleItem& item, bool atOnce);
    void Begin(AssetBundleItem& item);
    void TakeLoaded();
    void Sweep();
    void CloseIdle(size_t atMost, double seconds);
    std::set<std::string_view> FindNeededByOthers() const;
    void StartQueued();
};

} // namespace Kestrom
