#include "assets/bundles/AssetBundleManager.h"

#include "core/log/LogSystem.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <filesystem>

namespace Kestrom {

ENGINE_DESCRIBE(AssetBundleItem) {}

static const Logger& logger = LogSystem::GetLogger("AssetBundleManager");

void AssetBundleItem::Release() {
    if (loads == 0) return;
    --loads;
    WithDependencies([](AssetBundleItem& one) {
        if (--one.uses == 0) one.idleSince = Time::Game();
    });
}

const AssetBundleItem* AssetBundleItem::FindMissing() const {
    if (!bundle) return this;
    const auto found = std::ranges::find_if(dependencies, [](const auto& one) { return !one->bundle; });
    return found == dependencies.end() ? nullptr : found->Get();
}

bool AssetBundleItem::HasJustFailed() const {
    constexpr double staysFailed = 30;
    return stage == Stage::Failed && Time::Real() - failedAt < staysFailed;
}

std::string AssetBundleItem::GetError() const { return error.empty() ? "The bundle " + name + " has been closed." : error; }

void AssetBundleItem::Close(bool unloadAllLoadedObjects) {
    while (loads > 0) Release();
    stage = Stage::Closed;
    task = nullptr;
    dependencies.clear();
    if (bundle) bundle->Unload(unloadAllLoadedObjects);
}

static Ref<AssetBundleManifest> ReadManifest(const std::string& path) {
    const Ref<AssetBundle> bundle = path.empty() ? nullptr : AssetBundle::LoadFromFile(path);
    if (!bundle) return nullptr;
    const Ref<AssetBundleManifest> found = bundle->LoadAsset<AssetBundleManifest>("AssetBundleManifest");
    bundle->Unload(false);
    return found;
}

bool AssetBundleManager::TakeManifest(const std::string& bundleName) {
    Ref<AssetBundleManifest> found = ReadManifest(loader.files.GetLocalPath(bundleName));
    if (!found && loader.files.DeleteCache(bundleName)) found = ReadManifest(loader.files.GetLocalPath(bundleName));
    if (found) manifest = found;
    return static_cast<bool>(found);
}

bool AssetBundleManager::TakeManifest(const std::string& bundleName, const std::string& newFile) {
    const Ref<AssetBundleManifest> found = ReadManifest(newFile);
    std::error_code ignored; // it serves until the end of the game
    if (found) {
        manifest = found;
        std::filesystem::rename(newFile, loader.files.GetCachePath(bundleName), ignored);
    } else
        std::filesystem::remove(newFile, ignored);
    return static_cast<bool>(found);
}

AssetBundleItem* AssetBundleManager::Find(const std::string& name) const {
    const auto found = items.find(name);
    return found == items.end() ? nullptr : found->second.Get();
}

// The item of that name, with all that it needs. One that has lost some of that while nobody used it is made anew, as what was loaded from
// it refers to objects that are gone.
AssetBundleItem* AssetBundleManager::Provide(const std::string& name) {
    if (AssetBundleItem* known = Find(name)) {
        bool isWhole = true;
        known->WithDependencies([&](const AssetBundleItem& one) { isWhole &= !one.IsGone(); });
        if (isWhole) return known;
        const Ref<AssetBundleItem> broken = known;
        items.erase(name);
        std::erase(queue, broken); // it may still be on its way, though nobody waited for it
        std::erase(loading, broken);
        broken->Close(true);
    }
    if (!manifest) {
        logger.LogError("The manifest is null, can not load {0}", name);
        return nullptr;
    }
    const Hash128 hash = manifest->GetAssetBundleHash(name);
    if (!hash.IsValid()) {
        logger.LogError("The bundle {0} is not record in the manifest.", name);
        return nullptr;
    }
    const Ref<AssetBundleItem> item = items[name] = New<AssetBundleItem>(name, hash);
    for (const std::string& dependency : manifest->GetAllDependencies(name)) {
        if (AssetBundleItem* needed = Provide(dependency))
            item->dependencies.push_back(needed);
        else
            logger.LogError("Missing dependency bundle {0}.", dependency);
    }
    return item.Get();
}

template <class F> void AssetBundleManager::Hold(AssetBundleItem& item, F start) {
    ++item.loads;
    item.WithDependencies([&](AssetBundleItem& one) {
        ++one.uses;
        start(one);
    });
}

Ref<AssetBundleItem> AssetBundleManager::Load(const std::string& name, bool atOnce) {
    const Ref<AssetBundleItem> item = Provide(name);
    if (!item) return nullptr;
    Hold(*item, [&](AssetBundleItem& one) { Start(one, atOnce); });
    if (atOnce) TakeLoaded();
    return item;
}

Ref<AssetBundleItem> AssetBundleManager::LoadLocal(const std::string& name) {
    const Ref<AssetBundleItem> item = Provide(name);
    if (!item || !IsHere(*item)) return nullptr;
    Hold(*item, [&](AssetBundleItem& one) {
        if (IsHere(one)) Start(one, true);
    });
    TakeLoaded();
    if (item->bundle) return item;
    item->Release(); // the file was damaged
    return nullptr;
}

void AssetBundleManager::Start(AssetBundleItem& item, bool atOnce) {
    using Stage = AssetBundleItem::Stage;
    if (item.stage == Stage::Failed && !item.HasJustFailed()) item.stage = Stage::New;
    if (item.stage == Stage::New) {
        item.stage = Stage::Queued;
        queue.push_back(&item);
    }
    if (!atOnce || !item.IsOnItsWay()) return;
    if (item.stage == Stage::Queued) {
        std::erase(queue, &item);
        Begin(item);
    }
    item.task->OpenNow();
}

void AssetBundleManager::Begin(AssetBundleItem& item) {
    item.stage = AssetBundleItem::Stage::Loading;
    item.task = std::make_unique<AssetBundleLoadTask>(loader, item.name, item.hash);
    loading.push_back(&item);
}

std::vector<std::string> AssetBundleManager::GetBundlesWithoutCached(const std::string& name) const {
    std::vector<std::string> names = manifest->GetAllDependencies(name);
    names.insert(names.begin(), name);
    std::erase_if(names,
                  [&](const std::string& one) { return !loader.files.GetLocalPath(one, manifest->GetAssetBundleHash(one)).empty(); });
    return names;
}

void AssetBundleManager::Step() {
    TakeLoaded();
    Sweep();
    StartQueued();
}

void AssetBundleManager::TakeLoaded() {
    using Stage = AssetBundleItem::Stage;
    std::erase_if(loading, [](const Ref<AssetBundleItem>& item) {
        if (item->task->Step()) return false;
        const auto ended = std::move(item->task);
        item->bundle = ended->bundle;
        item->error = ended->error;
        item->stage = item->bundle ? Stage::Open : Stage::Failed;
        item->failedAt = Time::Real();
        if (!item->bundle) logger.LogError("Load bundle {0} with hash {1} is failed.", item->name, item->hash);
        return true;
    });
}

// A few at a time, as closing destroys all that was loaded.
void AssetBundleManager::Sweep() {
    constexpr double interval = 0.2, staysOpen = 1;
    constexpr size_t atMost = 2;
    if (Time::Game() - lastSweep < interval) return;
    lastSweep = Time::Game();
    CloseIdle(atMost, staysOpen);
}

void AssetBundleManager::CloseIdle(size_t atMost, double seconds) {
    std::vector<Ref<AssetBundleItem>> idle;
    for (const auto& [name, item] : items) {
        if (idle.size() == atMost) break;
        const bool isIdle = item->uses == 0 && Time::Game() >= item->idleSince + seconds;
        if (isIdle && !item->IsOnItsWay() && !item->HasJustFailed()) idle.push_back(item);
    }
    for (const Ref<AssetBundleItem>& item : idle) {
        items.erase(item->name);
        item->Close(true);
    }
}

void AssetBundleManager::StartQueued() {
    if (!manifest) return;
    int room = loader.settings.maxLoadingCount + static_cast<int>(queue.size()) / 10 - static_cast<int>(loading.size());
    for (; room > 0 && !queue.empty(); --room) {
        const Ref<AssetBundleItem> next = queue.front();
        queue.pop_front();
        Begin(*next);
    }
}

void AssetBundleManager::CloseAll(bool unloadAllLoadedObjects) {
    queue.clear();
    loading.clear();
    for (const auto& [name, item] : std::exchange(items, {})) item->Close(unloadAllLoadedObjects);
}

} // namespace Kestrom
