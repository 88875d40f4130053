/*
 * Shares opened bundles among their users by counting. Load finds or makes an item, holds it
 * together with its dependencies and queues what isn't open yet; Step collects finished tasks,
 * closes idle items and starts queued ones. An item's uses are its own loads plus those of the
 * items that list it as a dependency, so a change to a held item's dependencies must correct the
 * uses as well. When a new manifest arrives, Follow rebuilds these links without losing holds.
 */
#include "assets/bundles/AssetBundleManager.h"

#include "core/files/DataFolder.h"
#include "core/log/LogSystem.h"
#include "engine/platform/Time.h"

#include <algorithm>
#include <filesystem>

namespace Kestrom {

ENGINE_DESCRIBE(AssetBundleItem) {}

static const Logger& logger = LogSystem::GetLogger("AssetBundleManager");

// Undoes one Hold. If A needs B, and A is loaded twice and B once, B has three uses; releasing A
// once leaves two. Giving back too often, or after Close, does nothing, as loads is 0 by then.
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
    // For these seconds, Start leaves the item failed and CloseIdle keeps it, so repeated loads
    // don't fetch a broken bundle again and again.
    constexpr double staysFailed = 30;
    return stage == Stage::Failed && Time::Real() - failedAt < staysFailed;
}

std::string AssetBundleItem::GetError() const { return error.empty() ? "The bundle " + name + " has been closed." : error; }

int AssetBundleItem::ForgetDependencies() {
    const int before = loads;
    while (loads > 0) Release();
    // Release walks this list to lower the uses, so it is cleared only after all loads are given
    // back.
    dependencies.clear();
    return before;
}

void AssetBundleItem::Close(bool unloadAllLoadedObjects) {
    ForgetDependencies();
    stage = Stage::Closed;
    // Destroying a task that is opening its file waits for that opening to end.
    task = nullptr;
    if (bundle) bundle->Unload(unloadAllLoadedObjects);
}

static Ref<AssetBundleManifest> ReadManifest(const std::string& path) {
    const Ref<AssetBundle> bundle = path.empty() ? nullptr : AssetBundle::LoadFromFile(path);
    if (!bundle) return nullptr;
    const Ref<AssetBundleManifest> found = bundle->LoadAsset<AssetBundleManifest>("AssetBundleManifest");
    // False keeps the loaded manifest alive after its bundle is closed.
    bundle->Unload(false);
    return found;
}

bool AssetBundleManager::TakeManifest(const std::string& bundleName) {
    Ref<AssetBundleManifest> found = ReadManifest(loader.files.GetLocalPath(bundleName));
    // A second try makes sense only if a cached file was deleted, since then the packaged one is
    // found; otherwise it would read the same file again.
    if (!found && loader.files.DeleteCache(bundleName)) found = ReadManifest(loader.files.GetLocalPath(bundleName));
    if (found) Follow(found);
    return static_cast<bool>(found);
}

bool AssetBundleManager::TakeManifest(const std::string& bundleName, const std::string& newFile) {
    const Ref<AssetBundleManifest> found = ReadManifest(newFile);
    std::error_code ignored; // the manifest is in use until the game ends, even if the file can't be renamed
    // The old file is replaced only once the new one has yielded a manifest.
    if (found) {
        Follow(found);
        std::filesystem::rename(newFile, Client::FilePlace(loader.files.GetCachePath(bundleName)), ignored);
    } else
        std::filesystem::remove(newFile, ignored);
    return static_cast<bool>(found);
}

void AssetBundleManager::AwaitManifest() {
    constexpr double longest = 5;
    fetchesFrom = Time::Real() + longest;
}

// Bundles that are open, or about to be, keep their version for their users; the next load gets the new one. Others change at once.
void AssetBundleManager::Follow(const Ref<AssetBundleManifest>& newer) {
    using Stage = AssetBundleItem::Stage;
    manifest = newer;
    std::vector<std::pair<Ref<AssetBundleItem>, int>> renewed; // and how often they are held
    std::vector<std::unique_ptr<AssetBundleLoadTask>> outdated;
    // This pass only cuts old links and sets new hashes. New links are made afterwards from the
    // separate list, because Provide may insert into items or erase from it, which must not happen
    // during this loop.
    for (const auto& [name, item] : items) {
        const Hash128 hash = manifest->GetAssetBundleHash(name);
        const bool isOther = hash != item->hash;
        // A task that isn't fetching already has its file, so its item is treated like an open
        // one.
        if (item->stage == Stage::Open || (item->task && !item->task->IsFetching())) {
            item->isOutdated |= isOther;
            ForgetWhatIsGone(*item);
            continue;
        }
        // The returned count, say 2, is restored below by holding the item twice with its new
        // dependencies.
        renewed.emplace_back(item, item->ForgetDependencies());
        // A bundle that the new manifest doesn't list keeps its old hash and carries on with it.
        if (!isOther || !hash.IsValid()) continue;
        item->hash = hash;
        // The failure belonged to the old file, so the new one may be tried without the usual
        // delay.
        if (item->stage == Stage::Failed) item->stage = Stage::New;
        // A queued item can stay where it is, because its hash is read only when it begins. One
        // that is loading is still downloading the old file and has to start over.
        if (item->stage != Stage::Loading) continue;
        // The task lives on in this list, so that its download can be called off when all items
        // are consistent again.
        outdated.push_back(std::move(item->task));
        item->stage = Stage::Queued;
        std::erase(loading, item);
        queue.push_back(item);
    }
    for (const auto& [item, loads] : renewed) AddDependencies(*item);
    // This needs the complete dependencies of all renewed items, so it can't be merged into the
    // loop before.
    for (const auto& [name, item] : items) NeedWhatIsAwaited(*item);
    for (const auto& [item, loads] : renewed)
        while (item->loads < loads)
            Hold(*item, [&](AssetBundleItem& one) {
                // Dependencies are started only for an item that is itself queued or loading; one
                // that is new or failed waits for its next load.
                if (item->IsOnItsWay()) Start(one, false);
            });
    for (const auto& task : outdated) task->CallOff(); // listeners may do anything
}

// An open bundle, or one about to be, may wait for others that the manifest no longer lists. They may never come.
void AssetBundleManager::ForgetWhatIsGone(AssetBundleItem& item) {
    std::erase_if(item.dependencies, [&](const Ref<AssetBundleItem>& awaited) {
        if (awaited->bundle || manifest->GetAssetBundleHash(awaited->name).IsValid()) return false;
        // Each load of the item had added one use, so all of them are taken back at once.
        awaited->uses -= item.loads;
        return true;
    });
}

// An open bundle, or one about to be, may wait for others that have just got new dependencies. It needs those, too.
void AssetBundleManager::NeedWhatIsAwaited(AssetBundleItem& item) {
    // The loop runs over a copy, as the body appends to the list.
    for (const Ref<AssetBundleItem>& awaited : std::vector(item.dependencies)) {
        if (awaited->bundle) continue;
        for (const Ref<AssetBundleItem>& needed : awaited->dependencies) {
            if (needed == &item || std::ranges::find(item.dependencies, needed) != item.dependencies.end()) continue;
            item.dependencies.push_back(needed);
            // The new dependency gets the uses that it would have had if it had been listed from
            // the start; with 3 loads of the item, that is 3.
            needed->uses += item.loads;
            if (item.loads > 0 && awaited->IsOnItsWay()) Start(*needed, false);
        }
    }
}

AssetBundleItem* AssetBundleManager::Find(const std::string& name) const {
    // Entries of equal name keep the order of their insertion, so the one just before the upper
    // bound is the newest.
    const auto next = items.upper_bound(name);
    return next == items.begin() || std::prev(next)->first != name ? nullptr : std::prev(next)->second.Get();
}

// Returns the item of that name, with all that it needs. If some of that is closed by now, or there is a newer version, a new item is made:
// what was loaded from the old one refers to old objects.
AssetBundleItem* AssetBundleManager::Provide(const std::string& name) {
    if (const Ref<AssetBundleItem> known = Find(name)) {
        bool isWhole = true;
        known->WithDependencies([&](const AssetBundleItem& one) { isWhole &= !one.IsOver(); });
        // An item that is still on its way is shared as long as somebody uses it, even if one of
        // its dependencies is over.
        if (isWhole || (known->IsOnItsWay() && known->uses > 0)) return known.Get();
        if (known->IsOnItsWay()) { // but nobody waits for it
            // It must leave the queue and the loading list as well, since TakeLoaded steps the
            // task of each item there and Close drops it.
            items.erase(std::prev(items.upper_bound(name)));
            std::erase(queue, known);
            std::erase(loading, known);
            known->Close(true);
        }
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
    // The item is listed before its dependencies are looked up. If two bundles need each other,
    // the inner call finds it here instead of recursing without end.
    const Ref<AssetBundleItem> item = items.emplace(name, New<AssetBundleItem>(name, hash))->second;
    AddDependencies(*item);
    return item.Get();
}

// The manifest's list includes indirect dependencies, so one level is enough. Uses are left alone:
// call this only while the item has no loads, and let Hold count them afterwards. An unknown
// dependency is logged and left out.
void AssetBundleManager::AddDependencies(AssetBundleItem& item) {
    for (const std::string& dependency : manifest->GetAllDependencies(item.name)) {
        if (AssetBundleItem* needed = Provide(dependency))
            item.dependencies.push_back(needed);
        else
            logger.LogError("Missing dependency bundle {0}.", dependency);
    }
}

// Raises the uses of the item and its dependencies, the counterpart of Release. The callback runs
// for each of them after its count has gone up, and decides whether and how it is started.
template <class F> void AssetBundleManager::Hold(AssetBundleItem& item, F start) {
    ++item.loads;
    item.WithDependencies([&](AssetBundleItem& one) {
        ++one.uses;
        start(one);
    });
}

// Returns an item that nobody needs to give back, or null.
Ref<AssetBundleItem> AssetBundleManager::FindBuiltIn(const std::string& name) const {
    AssetBundle* bundle = AssetBundle::FindOpen(name);
    // A bundle that the manifest lists is handled as a normal item, even if a built-in one of that
    // name is open. The item made here never enters the items, so it isn't swept, and releasing it
    // does nothing.
    if (!bundle || !bundle->IsBuiltIn() || (manifest && manifest->GetAssetBundleHash(name).IsValid())) return nullptr;
    Ref<AssetBundleItem> item = New<AssetBundleItem>(name, Hash128());
    item->bundle = bundle;
    return item;
}

Ref<AssetBundleItem> AssetBundleManager::Load(const std::string& name, bool atOnce) {
    if (const Ref<AssetBundleItem> builtIn = FindBuiltIn(name)) return builtIn;
    const Ref<AssetBundleItem> item = Provide(name);
    if (!item) return nullptr;
    Hold(*item, [&](AssetBundleItem& one) { Start(one, atOnce); });
    // The files are open by now, but only this moves the bundles from the tasks into their items.
    if (atOnce) TakeLoaded();
    return item;
}

Ref<AssetBundleItem> AssetBundleManager::LoadLocal(const std::string& name) {
    if (const Ref<AssetBundleItem> builtIn = FindBuiltIn(name)) return builtIn;
    const Ref<AssetBundleItem> item = Provide(name);
    if (!item || !IsHere(*item)) return nullptr;
    Hold(*item, [&](AssetBundleItem& one) {
        // Dependencies without a local file are held but not started, so this call doesn't queue
        // them for download.
        if (IsHere(one)) Start(one, true);
    });
    TakeLoaded();
    if (item->bundle) return item;
    // By now the task may have gone on to download a new copy; that continues without this hold.
    item->Release(); // the file was damaged
    return nullptr;
}

bool AssetBundleManager::MayBegin(const AssetBundleItem& item) const { return Time::Real() >= fetchesFrom || IsHere(item); }

// Brings an item as far as it can get now. An open one, or one that failed a moment ago, is left
// as it is. With atOnce, a queued item skips the queue and its file is opened within the call, but
// a download still takes its time.
void AssetBundleManager::Start(AssetBundleItem& item, bool atOnce) {
    using Stage = AssetBundleItem::Stage;
    if (item.stage == Stage::Failed && !item.HasJustFailed()) item.stage = Stage::New;
    if (item.stage == Stage::New) {
        item.stage = Stage::Queued;
        queue.push_back(&item);
    }
    if (!atOnce || !item.IsOnItsWay()) return;
    if (item.stage == Stage::Queued) {
        // While a newer manifest is awaited, an item without a local file stays queued, even with
        // atOnce.
        if (!MayBegin(item)) return;
        std::erase(queue, &item);
        Begin(item);
    }
    item.task->OpenNow();
}

// The caller must have taken the item out of the queue. The task copies the hash, so a later
// change to the item doesn't reach it; that is why Follow replaces the tasks of outdated
// downloads.
void AssetBundleManager::Begin(AssetBundleItem& item) {
    item.stage = AssetBundleItem::Stage::Loading;
    item.task = std::make_unique<AssetBundleLoadTask>(loader, item.name, item.hash);
    loading.push_back(&item);
}

// Older versions were loaded first, so they are given back first.
bool AssetBundleManager::Release(const std::string& name) {
    const auto [first, last] = items.equal_range(name);
    const auto held = std::find_if(first, last, [](const auto& entry) { return entry.second->loads > 0; });
    if (held != last) held->second->Release();
    return first != last;
}

// The manifest must be set before this is called. Packaged files count as present, too.
std::vector<std::string> AssetBundleManager::GetBundlesWithoutCached(const std::string& name) const {
    std::vector<std::string> names = manifest->GetAllDependencies(name);
    names.insert(names.begin(), name);
    std::erase_if(names,
                  [&](const std::string& one) { return !loader.files.GetLocalPath(one, manifest->GetAssetBundleHash(one)).empty(); });
    return names;
}

void AssetBundleManager::Step() {
    // Finished tasks are taken first, as each one makes room for StartQueued.
    TakeLoaded();
    Sweep();
    StartQueued();
}

void AssetBundleManager::TakeLoaded() {
    using Stage = AssetBundleItem::Stage;
    std::erase_if(loading, [](const Ref<AssetBundleItem>& item) {
        if (item->task->Step()) return false;
        // The task is moved out so that the item no longer has one when its stage changes; it is
        // destroyed at the end of this step.
        const auto ended = std::move(item->task);
        item->bundle = ended->bundle;
        item->error = ended->error;
        item->stage = item->bundle ? Stage::Open : Stage::Failed;
        item->failedAt = Time::Real();
        if (!item->bundle) logger.LogError("Load bundle {0} with hash {1} is failed.", item->name, item->hash);
        return true;
    });
}

// Closes a few bundles at a time, as this destroys all that was loaded from them.
void AssetBundleManager::Sweep() {
    constexpr double interval = 0.2, staysOpen = 1;
    constexpr size_t atMost = 2;
    // With two bundles per 0.2 seconds of game time, at most ten are closed in a second.
    if (Time::Game() - lastSweep < interval) return;
    lastSweep = Time::Game();
    CloseIdle(atMost, staysOpen);
}

void AssetBundleManager::CloseIdle(size_t atMost, double seconds) {
    std::vector<Ref<AssetBundleItem>> idle;
    for (const auto& [name, item] : items) {
        const bool isIdle = item->uses == 0 && Time::Game() >= item->idleSince + seconds;
        // Items on their way are spared, and recent failures stay listed so that they are
        // remembered.
        if (isIdle && !item->IsOnItsWay() && !item->HasJustFailed()) idle.push_back(item);
    }
    if (idle.empty()) return;
    const std::set<std::string_view> needed = FindNeededByOthers();
    // This comes before the cut to atMost, so that bundles which have to stay don't use up the
    // places of others.
    std::erase_if(idle, [&](const auto& item) { return item->bundle && needed.contains(item->name); });
    idle.resize(std::min(idle.size(), atMost));
    for (const Ref<AssetBundleItem>& item : idle) {
        // Several versions may share the name, so the entry is found by its item.
        std::erase_if(items, [&](const auto& entry) { return entry.second == item; });
        item->Close(true);
    }
}

// Returns the names of the bundles that scripts' own bundles refer to, directly or not.
std::set<std::string_view> AssetBundleManager::FindNeededByOthers() const {
    std::set<const AssetBundle*> ours;
    for (const auto& [name, item] : items) ours.insert(item->bundle.Get());
    std::set<std::string_view> needed;
    std::vector<std::string_view> found;
    const auto follow = [&](const AssetBundle& bundle) {
        // A name is followed only when it is first inserted, which also ends circles of bundles
        // that need each other.
        for (const std::string_view name : bundle.GetNeededBundles())
            if (needed.insert(name).second) found.push_back(name);
    };
    for (const Ref<AssetBundle>& bundle : AssetBundle::AllOpen())
        if (!ours.contains(bundle.Get())) follow(*bundle);
    while (!found.empty()) {
        // References carry only a name, so all versions of that name are followed.
        const auto [first, last] = items.equal_range(found.back());
        found.pop_back();
        for (auto entry = first; entry != last; ++entry)
            if (entry->second->bundle) follow(*entry->second->bundle);
    }
    return needed;
}

void AssetBundleManager::StartQueued() {
    if (!manifest) return;
    // A long queue widens the limit: with a maximum of 5, 30 items queued and 4 loading, there is
    // room for 5 + 3 - 4 = 4 more.
    int room = loader.settings.maxLoadingCount + static_cast<int>(queue.size()) / 10 - static_cast<int>(loading.size());
    for (size_t i = 0; room > 0 && i < queue.size();) {
        const Ref<AssetBundleItem> next = queue[i];
        if (!MayBegin(*next)) {
            // An item that may not begin yet keeps its place, and those behind it get their
            // chance. After an erase, i already points to the next one.
            ++i;
            continue;
        }
        queue.erase(queue.begin() + static_cast<ptrdiff_t>(i));
        Begin(*next);
        --room;
    }
}

void AssetBundleManager::CloseAll(bool unloadAllLoadedObjects) {
    // Both lists are emptied first, because Close drops the tasks that TakeLoaded would otherwise
    // step.
    queue.clear();
    loading.clear();
    for (const auto& [name, item] : std::exchange(items, {})) item->Close(unloadAllLoadedObjects);
}

} // namespace Kestrom
