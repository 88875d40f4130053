#pragma once

#include "core/SRPEngine.h"
#include "core/Singleton.h"

#include <map>

namespace SrpEngine::Modules {

// Keeps released assets for a while, in case they are needed again. Those that were recycled more often than others stay longer. While an
// asset lies here, its bundle is held.
class AssetRecycleBin : public Singleton<AssetRecycleBin>, public EngineModule {
    ENGINE_TYPE(AssetRecycleBin, Singleton<AssetRecycleBin>)

public:
    std::function<void(const std::string&bundleName)> assetBundleAddRefDel, assetBundleDelRefDel; // hold a bundle, let it go
    float cacheTime = usualCacheTime; // seconds of game time for what is recycled as often as the average
    float rate = 1;                   // of the countdown
    bool isDebugMode = false;         // shows what lies here, also after a restart

    void Step() override;
    void Dispose() override; // forgets all and its settings, without giving bundles back

    void RegisterAssetBundle(const std::string& bundleName) { bundles[bundleName]; }
    bool Recycle(const std::string& bundleName, const std::string& assetName, Engine::Object* asset); // false, and a log line, if it cannot
    Ref<Engine::Object> TryRevert(const std::string& bundleName, const std::string& assetName);       // takes it back; null if it is gone
    float CalcCacheTime(int useCount) const;
    float GetAverageCount() const; // how often things were recycled; 0 before the first

    struct Held {
        std::string_view bundleName, assetName;
        int useCount;
        float timer;
        int turn; // the higher, the later it was recycled
    };
    std::vector<Held> GetHeld() const;

private:
    static constexpr float usualCacheTime = 120;

    struct Item {
        Ref<Engine::Object> asset; // null unless it lies here
        int useCount = 0;          // how often it was recycled
        float timer = 0;           // seconds left
        int turn = 0;              // of the last time
        bool isHeld = false;
    };
    struct Bundle {
        std::map<std::string, Item> items;
        int held = 0;
    };
    std::map<std::string, Bundle> bundles;
    int totalAssetCount = 0, totalUseCount = 0;

    void Release(const std::string& bundleName, Bundle& bundle, Item& item) const;
};

} // namespace SrpEngine::Modules
