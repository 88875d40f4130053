#pragma once

#include "assets/bundles/AssetBundleLoader.h"

#include <deque>
#include <map>

namespace Kestrom {

// A bundle that is wanted, or was until lately. Whoever loads from it holds it together with all that it needs.
class AssetBundleItem : public Sys::Object {
    ENGINE_TYPE(AssetBundleItem, Sys::Object)

public:
    const std::string name;
    Hash128 hash;            // of its file
    Ref<AssetBundle> bundle; // while it is open

    AssetBundleItem(std::string name, const Hash128& hash) : name(std::move(name)), hash(hash) {}

    void Release(); // gives one load back

    // Itself or, of what it needs, the first that is not open; none if all are.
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
    int ForgetDependencies(); // gives back how often it was loaded, to be held anew
    void Close(bool unloadAllLoadedObjects);
};

// Knows which bundles are open or on their way, starts a few at a time and closes those that nobody uses any more.
class AssetBundleManager {
public:
    Ref<AssetBundleManifest> manifest;

    explicit AssetBundleManager(AssetBundleLoader& loader) : loader(loader) {}

    // From the manifest's bundle on this device. If that in the cache has none, it is deleted, and the packaged one is asked.
    bool TakeManifest(const std::string& bundleName);
    // From a file that was downloaded beside that bundle. It takes its place, or is deleted if it has none.
    bool TakeManifest(const std::string& bundleName, const std::string& newFile);
    // A newer one is on its way: until it is there, but not for long, only files of this device are opened. The server may have no others
    // than those that it tells.
    void AwaitManifest();
    void StopAwaitingManifest() { fetchesFrom = 0; }

    // The bundle is held until it is given back; none, and a log line, if the manifest does not know it. At once: in this call, if its
    // file is there.
    Ref<AssetBundleItem> Load(const std::string& name, bool atOnce = false);
    // The same in this call, from this device alone. What it needs and is not here stays closed.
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
    AssetBundleItem* Provide(const std::string& name);
    void AddDependencies(AssetBundleItem& item);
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
