/*
 * Loads assets out of one bundle, counts their uses and unloads them some time after the last use.
 * A request waits in `waiting` until the bundle is there, may pass through `loading`, and ends in
 * `Deliver`, which answers the loader by session. `origins` is shared by all pools and leads from
 * an object back to its pool and names, so that an object alone is enough to release it.
 */
#include "assets/loaders/ABAssetPool.h"

#include "assets/loaders/AssetABDelegateLoader.h"
#include "engine/content/Resources.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace SrpEngine::Modules {

ABAssetPool::~ABAssetPool() {
    // The shared map outlives the pool, and entries left in it would point to a pool that is gone.
    std::erase_if(origins, [this](const auto& entry) { return entry.second.pool == this; });
}

ABAssetPool* ABAssetPool::GetAssetPool(Engine::Object* asset) {
    if (!ObjectHeader::IsAlive(asset)) {
        Debug::LogError("[ABAssetPool] GetAssetPool Error! obj is null");
        return nullptr;
    }
    const auto origin = origins.find(asset->GetInstanceID());
    if (origin != origins.end()) return origin->second.pool;
    Debug::LogError("[AssetPool] GetAssetPool Fail! " + asset->GetName());
    return nullptr;
}

void ABAssetPool::SetAssetBundle(AssetBundle* loaded) {
    if (bundle)
        Debug::LogError("[AssetPool] 不允许重复调用SetAssetBundle");
    else
        bundle = loaded;
}

void ABAssetPool::Update(AssetABDelegateLoader& loader) {
    // Finished loads are taken first, so the places they free can be filled in the same frame.
    TakeLoaded(loader);
    if (bundle) StartWaiting(loader);
    UnloadUnused(loader.loadSetting.cacheTime);
}

void ABAssetPool::TakeLoaded(AssetABDelegateLoader& loader) {
    for (size_t i = 0; i < loading.size();) {
        if (!loading[i].request->isDone) {
            ++i;
            continue;
        }
        const Loading ended = std::move(loading[i]);
        // The index stays, because the next entry has moved into this place.
        loading.erase(loading.begin() + static_cast<ptrdiff_t>(i));
        Deliver(loader, ended.item, ended.request->GetAllAssets());
    }
}

// Requests that need not wait for a free thread overtake those that do.
void ABAssetPool::StartWaiting(AssetABDelegateLoader& loader) {
    const auto& setting = loader.loadSetting;
    int started = 0;
    for (size_t i = 0; i < waiting.size() && started < setting.loadAssetPerFrame;) {
        // If all threads are busy and an async request stands before one that isn't, the first
        // stays in line and the second starts. Every start counts towards the limit per frame,
        // even if the asset is already loaded.
        if (waiting[i].async && static_cast<int>(loading.size()) >= setting.asyncLoadThreadCount) {
            ++i;
            continue;
        }
        AssetItem next = std::move(waiting[i]);
        waiting.erase(waiting.begin() + static_cast<ptrdiff_t>(i));
        ++started;
        Start(loader, std::move(next));
    }
}

void ABAssetPool::Start(AssetABDelegateLoader& loader, AssetItem item) {
    const auto known = assets.find({item.assetName, item.subAssetName});
    // The object may have been destroyed since it was loaded; then it is loaded again.
    if (known != assets.end() && known->second.object)
        Deliver(loader, item.session, known->second);
    else if (item.async)
        loading.push_back({item, bundle->LoadAssetWithSubAssetsAsync(item.assetName, *item.type)});
    else
        Deliver(loader, item, bundle->LoadAssetWithSubAssets(item.assetName, *item.type));
}

void ABAssetPool::Deliver(AssetABDelegateLoader& loader, const AssetItem& item, const std::vector<Ref<Engine::Object>>& parts) {
    const auto part = std::ranges::find_if(parts, [&](const auto& one) { return one && one->name == item.subAssetName; });
    if (part == parts.end()) {
        Debug::LogError(Format("[ABAssetPool] 加载LOD模型失败！！！: bundleName={0}, assetName={1}, subAssetName={2}", bundleName,
                               item.assetName, item.subAssetName));
        // The request is answered even when nothing was found, with null, so that its session
        // doesn't wait forever.
        return loader.OnObjectLoaded(item.session, nullptr);
    }
    // The same object may have been loaded under another name, or twice at once.
    const Names names =
        origins.try_emplace((*part)->GetInstanceID(), Origin{this, {item.assetName, item.subAssetName}}).first->second.names;
    Asset& asset = assets[names];
    asset.object = *part;
    Deliver(loader, item.session, asset);
}

// Counts the use first: if nobody waits for the asset any more, it is released at once.
void ABAssetPool::Deliver(AssetABDelegateLoader& loader, int session, Asset& asset) {
    ++asset.uses;
    loader.OnObjectLoaded(session, asset.object.Get());
}

void ABAssetPool::Release(Engine::Object& object) {
    // The object must come from this pool: `at` throws for one that no pool has loaded, and the
    // names of another pool's object would add an empty entry here.
    Asset& asset = assets[origins.at(object.GetInstanceID()).names];
    if (asset.uses == 0) return Debug::LogError(Format("[AssetPool]Bug! 释放一个正在释放的资源 {0}", object.GetName()));
    // The last release only notes the time. Until `UnloadUnused` removes the asset, a new request
    // gets it without loading.
    if (--asset.uses == 0) asset.releasedAt = Time::Real();
}

// Also forgets assets that were destroyed with their bundle, whether in use or not.
void ABAssetPool::UnloadUnused(double cacheTime) {
    std::erase_if(assets, [&](const auto& entry) {
        const Asset& asset = entry.second;
        // With a cache time of 30 and a release at 100, the asset stays up to 130 and goes at the
        // first update after that.
        if (asset.object && (asset.uses > 0 || Time::Real() <= asset.releasedAt + cacheTime)) return false;
        // The id is read through `Address`, since the object itself may already be destroyed and
        // its entry must go all the same.
        origins.erase(ObjectHeader::Of(asset.object.Address()).id);
        Resources::UnloadAsset(asset.object.Get());
        return true;
    });
}

} // namespace SrpEngine::Modules
