#pragma once

#include "engine/content/AssetBundle.h"

#include <map>

namespace SrpEngine::Modules {

class AssetABDelegateLoader;

// The assets that were loaded from one bundle. Requests wait until the scripts have brought the bundle.
class ABAssetPool {
public:
    struct AssetItem {
        std::string assetName, subAssetName;
        const Type* type;
        int session;
        bool async;
    };
    const std::string bundleName;

    explicit ABAssetPool(std::string bundleName) : bundleName(std::move(bundleName)) {}
    ABAssetPool(const ABAssetPool&) = delete;
    ~ABAssetPool();

    static ABAssetPool* GetAssetPool(Engine::Object* asset); // the pool that has loaded it; null, and a log line, if there is none

    void SetAssetBundle(AssetBundle* loaded);
    bool HasBundle() const { return bundle.Address(); }
    void LoadAsset(AssetItem item) { waiting.push_back(std::move(item)); }
    void Release(Engine::Object& asset);
    void Update(AssetABDelegateLoader& loader); // once a frame
    bool IsEmpty() const { return assets.empty() && waiting.empty() && loading.empty(); }

private:
    struct Asset {
        Ref<Engine::Object> object;
        int uses = 0;
        double releasedAt = 0; // real time
    };
    struct Loading {
        AssetItem item;
        Ref<AssetBundleRequest> request;
    };
    using Names = std::pair<std::string, std::string>;
    struct Origin {
        ABAssetPool* pool;
        Names names;
    };

    Ref<AssetBundle> bundle;
    std::vector<AssetItem> waiting; // oldest first
    std::vector<Loading> loading;
    std::map<Names, Asset> assets;
    static inline std::map<int, Origin> origins; // of all pools' assets, by instance id

    void TakeLoaded(AssetABDelegateLoader& loader);
    void StartWaiting(AssetABDelegateLoader& loader);
    void Start(AssetABDelegateLoader& loader, AssetItem item);
    void Deliver(AssetABDelegateLoader& loader, const AssetItem& item, const std::vector<Ref<Engine::Object>>& parts);
    void Deliver(AssetABDelegateLoader& loader, int session, Asset& asset);
    void UnloadUnused(double cacheTime);
};

} // namespace SrpEngine::Modules
