/*
 * Recycle files an asset under its bundle and name and starts a countdown; TryRevert hands it back
 * before that ends, and Step lets it go afterwards. A bundle must be registered first. Its count
 * of held items decides when the two delegates are called: on the first item in and on the last
 * one out. Use counts outlive the assets, so that the next countdown can be weighed by them.
 */
#include "assets/loaders/AssetRecycleBin.h"

#include "assets/loaders/RecycleBinWindow.h"
#include "core/host/RootOverlay.h"
#include "engine/object/text/Format.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"

#include <algorithm>

namespace SrpEngine::Modules {

ENGINE_DESCRIBE(AssetRecycleBin) {}

void AssetRecycleBin::Dispose() {
    bundles.clear();
    totalAssetCount = totalUseCount = 0;
    assetBundleAddRefDel = assetBundleDelRefDel = nullptr;
    cacheTime = usualCacheTime, rate = 1;
}

// Scales the usual time by use, from a tenth to ten times. With 120 seconds, two known assets and
// four recyclings in total, the average is 2, so an asset recycled three times stays 120 * 1.5 =
// 180 seconds.
float AssetRecycleBin::CalcCacheTime(int useCount) const {
    return cacheTime * std::clamp(static_cast<float>(useCount) / GetAverageCount(), 0.1f, 10.0f);
}

float AssetRecycleBin::GetAverageCount() const {
    return totalAssetCount ? static_cast<float>(totalUseCount) / static_cast<float>(totalAssetCount) : 0;
}

// The names are views of the map's keys, so the result must not be kept beyond Dispose.
std::vector<AssetRecycleBin::Held> AssetRecycleBin::GetHeld() const {
    std::vector<Held> held;
    for (const auto& [bundleName, bundle] : bundles)
        for (const auto& [assetName, item] : bundle.items)
            if (item.isHeld) held.push_back({bundleName, assetName, item.useCount, item.timer, item.turn});
    return held;
}

bool AssetRecycleBin::Recycle(const std::string& bundleName, const std::string& assetName, Engine::Object* asset) {
    const auto refuse = [&](std::string_view reason) {
        Debug::LogError(Format("[AssetRecycleBin] Recycle Error! {0} is Null! {1}/{2}", reason, bundleName, assetName));
        return false;
    };
    if (bundleName.empty() || assetName.empty()) return refuse("bundleName or assetName");
    const auto registered = bundles.find(bundleName);
    if (registered == bundles.end()) return refuse("bundleItem");
    if (!ObjectHeader::IsAlive(asset)) return refuse("obj");

    Bundle& bundle = registered->second;
    const auto [known, isNew] = bundle.items.try_emplace(assetName);
    Item& item = known->second;
    totalAssetCount += isNew;
    // Both totals are raised before CalcCacheTime, which divides by their average. The very first
    // asset thus gets 1 / 1, the plain cache time.
    item.turn = ++totalUseCount;
    item.timer = CalcCacheTime(++item.useCount);
    item.asset = asset;
    // An item that already lies here gets the new asset and a fresh timer, but is not counted
    // twice in `held`.
    if (std::exchange(item.isHeld, true))
        Debug::LogError(Format("[AssetRecycleBin] AddAsset Error! obj is Exist! {0}/{1}", bundleName, assetName));
    else if (bundle.held++ == 0 && assetBundleAddRefDel)
        assetBundleAddRefDel(bundleName);
    return true;
}

Ref<Engine::Object> AssetRecycleBin::TryRevert(const std::string& bundleName, const std::string& assetName) {
    const auto bundle = bundles.find(bundleName);
    if (bundle == bundles.end()) return nullptr;
    const auto item = bundle->second.items.find(assetName);
    if (item == bundle->second.items.end() || !item->second.isHeld) return nullptr;
    // Copied first, as Release clears the reference in the item.
    const Ref<Engine::Object> asset = item->second.asset;
    Release(bundleName, bundle->second, item->second);
    return asset;
}

// The item stays in the map without its asset, which keeps its use count for the next Recycle.
void AssetRecycleBin::Release(const std::string& bundleName, Bundle& bundle, Item& item) const {
    item.asset = nullptr;
    item.isHeld = false;
    if (--bundle.held == 0 && assetBundleDelRefDel) assetBundleDelRefDel(bundleName);
}

void AssetRecycleBin::Step() {
    static Client::RootOverlay<RecycleBinWindow> window;
    window.Follow(isDebugMode);
    const float step = Time::GetDeltaTime() * rate;
    for (auto& [bundleName, bundle] : bundles) {
        if (bundle.held == 0) continue;
        for (auto& [assetName, item] : bundle.items)
            if (item.isHeld && (item.timer -= step) <= 0) Release(bundleName, bundle, item);
    }
}

} // namespace SrpEngine::Modules
