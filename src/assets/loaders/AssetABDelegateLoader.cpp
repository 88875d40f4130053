/*
 * Requests are grouped by bundle name, with one pool for a bundle. The first request for a bundle
 * makes its pool and asks the scripts for the bundle; later ones join that pool. Scripts answer
 * through OnBundleLoaded, objects come back through OnObjectLoaded with the session number that
 * Await gave, and Update drives the pools and drops the empty ones.
 */
#include "assets/loaders/AssetABDelegateLoader.h"

#include "assets/loaders/ABAssetPool.h"
#include "assets/loaders/Loaders.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(AssetABDelegateLoader) {}

std::shared_ptr<ABAssetPool> AssetABDelegateLoader::FindPool(const std::string& bundleName) const {
    const auto found = std::ranges::find(pools, bundleName, &ABAssetPool::bundleName);
    return found == pools.end() ? nullptr : *found;
}

int AssetABDelegateLoader::Load(const Wanted& wanted, Complete complete) {
    const int session = Await(std::move(complete));
    std::shared_ptr<ABAssetPool> pool = FindPool(wanted.bundleName);
    const bool isNew = !pool;
    if (isNew) pool = pools.emplace_back(std::make_shared<ABAssetPool>(wanted.bundleName));
    // The pool is listed and has its request before the scripts are asked, as they may answer
    // within Raise, and OnBundleLoaded must then find it.
    pool->LoadAsset({wanted.assetName, wanted.subAssetName, wanted.type, session, wanted.async});
    if (isNew) Raise(loadAssetBundleDel, wanted.bundleName, wanted.async);
    return session;
}

void AssetABDelegateLoader::OnBundleLoaded(const std::string& bundleName, AssetBundle* bundle) {
    if (const auto pool = FindPool(bundleName))
        pool->SetAssetBundle(bundle);
    else
        ReleaseBundle(bundleName);
}

void AssetABDelegateLoader::ReleaseBundle(const std::string& bundleName) { Raise(releaseAssetBundleDel, bundleName); }

void AssetABDelegateLoader::OnObjectLoaded(int session, Engine::Object* object) {
    // Nobody waits after StopLoad, so an object that still comes goes back to its pool.
    if (!Answer(session, object) && object) ReleaseObject(object);
}

void AssetABDelegateLoader::ReleaseObject(Engine::Object* object) {
    if (ABAssetPool* pool = ABAssetPool::GetAssetPool(object)) pool->Release(*object);
}

// The receiver of an object may ask for more, also from new bundles, and may even dispose of this loader.
void AssetABDelegateLoader::Update() {
    const Ref<AssetABDelegateLoader> self = this;
    // By index and with a copy of the pointer, as a receiver may add pools, which can move the
    // list, or clear it.
    for (size_t i = 0; i < pools.size(); ++i) {
        const std::shared_ptr<ABAssetPool> pool = pools[i];
        pool->Update(*this);
    }
    // Backwards, so that an erase does not shift those still to be visited. The bound is checked
    // again because scripts called by ReleaseBundle may empty the list.
    for (size_t i = pools.size(); i-- > 0;) {
        if (i >= pools.size() || !pools[i]->IsEmpty()) continue;
        const std::shared_ptr<ABAssetPool> empty = pools[i];
        pools.erase(pools.begin() + static_cast<ptrdiff_t>(i));
        if (empty->HasBundle()) ReleaseBundle(empty->bundleName);
    }
}

void AssetABDelegateLoader::Dispose() {
    Loaders::Instance().MakeCalls(); // some may give back what came from here
    for (const auto& pool : std::exchange(pools, {}))
        if (pool->HasBundle()) ReleaseBundle(pool->bundleName);
    loadAssetBundleDel = {};
    releaseAssetBundleDel = {};
    AnswerAll();
}

} // namespace SrpEngine::Modules
