#pragma once

#include "assets/WaitLoad.h"
#include "core/Singleton.h"
#include "core/log/Logger.h"

#include <deque>
#include <unordered_map>

namespace Kestrom {

class AssetPool;

// The differences between the kinds of pools.
struct PoolRules {
    std::string_view name; // "SpritePool"
    std::string_view kind; // "Sprite"
    const Type* type;
    // Messages for an asset of another type, one that came before under another name, and one that was given back more often than taken.
    std::string_view notOfKind, loadedTwice, freedTwice = {};

    std::vector<std::string_view> endings = {}; // the first is added to names that have none; names become lower case. Empty: as given
    int loadsAtOnce = 0;         // of what lies on this device, and one more for each five that wait; 0: as many as are asked for
    float releaseAfterFree = 30; // seconds
    bool isRealTime = true;      // else game time, which stands still in a pause
    float sweepInterval = 0;     // seconds
    int unloadsPerSweep = INT_MAX;
    bool unloadsAssets = false; // one by one, as they are large, not with their bundle
};

// An asset in a pool, or on its way there. Only pools use it.
class PoolEntry : public Sys::Object {
    ENGINE_TYPE(PoolEntry, Sys::Object)

public:
    AssetPool& pool;
    const AssetID id;
    Ref<WaitLoadObject> load;    // until it has ended
    Ref<AssetBundleItem> bundle; // held as long as the asset is
    Ref<Engine::Object> asset;
    Ref<PoolEntry> first; // the entry of the same asset under another name, where its uses are counted
    std::string error;
    int uses = 0;
    int taken = 0;           // the uses that `Free` ends
    bool goesAtOnce = false; // after its last use
    double freedAt = 0;
    float releaseAfterFree = 0;

    PoolEntry(AssetPool& pool, AssetID id) : pool(pool), id(std::move(id)) {}
    PoolEntry& Counted() { return first ? *first : *this; }
};

// A use of a pooled asset, which may still be loading. The use ends with this object. If the asset is taken out, the pool's `Free` ends its
// use.
//     const Ref<PooledAsset> creak = ScriptablePool::Instance().Load(id);
//     if (creak->KeepWaiting()) co_await creak;
//     if (AudioItem* item = creak->GetAsset<AudioItem>()) ...
class PooledAsset : public WaitObject {
    ENGINE_TYPE(PooledAsset, WaitObject)

public:
    ~PooledAsset() override;

    bool KeepWaiting() override { return error.empty() && (!entry || entry->load); }
    const std::string& GetError() const { return error.empty() && entry ? entry->error : error; } // empty on success
    template <class T = Engine::Object> T* GetAsset() const { return Cast<T>(entry ? entry->asset.Get() : nullptr); }
    template <class T = Engine::Object> Ref<T> Take() {
        const Ref<T> asset = GetAsset<T>();
        if (asset) ++std::exchange(entry, nullptr)->Counted().taken;
        return asset;
    }

private:
    friend class AssetPool;
    Ref<PoolEntry> entry; // null while it waits for its turn
    const AssetID id;
    std::string error;

    explicit PooledAsset(AssetID id) : id(std::move(id)) {}
};

// What all pools of assets have in common: an asset is loaded once, however many callers need it, stays for a while after its last use, and
// then gives its bundle back.
class AssetPool {
public:
    Ref<PooledAsset> Load(AssetID id, bool isSync = false);

    void Step();                       // once a frame
    void Clear() { ClearAllUnused(); } // what is on its way still comes
    void ClearAllUnused();             // now, not in a while
    void Forget();                     // for the end of a game: does the same, and loads end with an error
    void SetMaxLoadingCount(int count) { rules.loadsAtOnce = count; }
    float GetDefaultReleaseAfterFree() const { return rules.releaseAfterFree; }
    void SetDefaultReleaseAfterFree(float seconds); // also for assets that are already here

protected:
    explicit AssetPool(PoolRules rules);
    ~AssetPool() = default;

    void LoadFor(std::function<void(Engine::Object*)> complete, AssetID id, bool isSync);
    Ref<PooledAsset> Retain(Engine::Object* asset); // null for assets of others
    void Free(Engine::Object* asset, bool destroy);

    PoolRules rules;
    const Logger& logger;
    std::unordered_map<AssetID, Ref<PoolEntry>> entries;

private:
    friend class PooledAsset;
    struct Answer {
        Ref<PooledAsset> asset;
        std::function<void(Engine::Object*)> complete;
    };

    std::unordered_map<int, Ref<PoolEntry>> lookup; // by the asset's instance id
    std::vector<Ref<PoolEntry>> loading;
    std::deque<WeakRef<PooledAsset>> queue;
    std::vector<Ref<PoolEntry>> queuedLoads;                                                   // begun from the queue and still under way
    std::vector<Answer> answers;                                                               // due once their assets are there
    std::unordered_map<int, std::pair<WeakRef<Engine::Object>, Ref<AssetBundleItem>>> leaving; // once nothing shows them; by instance id
    double lastSweep = 0;

    double Now() const;
    std::string FullName(std::string name) const;
    Ref<PoolEntry> Provide(const AssetID& id, bool isSync);
    void Begin(PooledAsset& asset, bool isSync);
    void Finish(PoolEntry& entry);
    virtual float ReleaseDelay(const Engine::Object&) const { return rules.releaseAfterFree; }
    void StartQueued();
    void GiveAnswers();
    void Give(const Answer& answer) const;
    void Sweep();
    void Release(PoolEntry& entry);
    void Unload(PoolEntry& entry);
    void UnloadLeaving();
    template <class F> void UnloadUnused(F isDue);
};

// Base of the pools, each of which is a singleton.
template <class Pool, class T> class AssetPoolOf : public Singleton<Pool>, public AssetPool {
public:
    using AssetPool::Load;
    // Passes the asset, which the caller must free, or null after an error. If it is here or can't be had, this happens within the call.
    void Load(const AssetID& id, std::function<void(T*)> complete, bool isSync = false) {
        LoadFor([complete = std::move(complete)](Engine::Object* asset) { complete(static_cast<T*>(asset)); }, id, isSync);
    }
    void Free(T* asset, bool destroy = false) { AssetPool::Free(asset, destroy); } // destroy: it goes with its last use, not in a while

protected:
    using AssetPool::AssetPool;
};

} // namespace Kestrom
