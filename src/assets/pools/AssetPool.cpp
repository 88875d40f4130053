/*
 * Load hands out a PooledAsset, which stands for one use of an entry that callers share. A request
 * begins at once or waits in a queue; Step then finishes loads, starts queued ones, passes assets
 * to waiting callbacks and sweeps out what has been unused for long enough. A use ends with its
 * PooledAsset, or with Free if the asset was taken out of it. An error in an entry also marks that
 * it no longer holds its bundle, so that the bundle is not given back twice.
 */
#include "assets/pools/AssetPool.h"

#include "assets/AssetManager.h"
#include "core/log/LogSystem.h"
#include "engine/content/Resources.h"
#include "engine/object/text/Format.h"
#include "engine/object/text/Text.h"
#include "engine/platform/Time.h"
#include "script/State.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(PoolEntry) {}
ENGINE_DESCRIBE(PooledAsset) {}

PooledAsset::~PooledAsset() {
    // There is no entry if the request never left the queue or if Take has moved the use to the
    // caller.
    if (entry) entry->pool.Release(*entry);
}

// The parameter has been moved from by now, so the name is read from the member.
AssetPool::AssetPool(PoolRules rules) : rules(std::move(rules)), logger(LogSystem::GetLogger(this->rules.name)) {}

double AssetPool::Now() const { return rules.isRealTime ? Time::Real() : Time::Game(); }

// With the endings ".a" and ".b", "Icon" becomes "icon.a" and "Icon.B" becomes "icon.b". The
// endings themselves must be lower case to match.
std::string AssetPool::FullName(std::string name) const {
    if (rules.endings.empty()) return name;
    name = ToLower(name);
    const bool hasEnding = std::ranges::any_of(rules.endings, [&](std::string_view ending) { return name.ends_with(ending); });
    return hasEnding ? name : name.append(rules.endings.front());
}

Ref<PooledAsset> AssetPool::Load(AssetID id, bool isSync) {
    id.assetName = FullName(std::move(id.assetName));
    Ref<PooledAsset> asset = New<PooledAsset>(std::move(id));
    // Synchronous loads can't wait for a turn. The queue holds weak references, so a request that
    // its caller drops is skipped later.
    if (rules.loadsAtOnce > 0 && !isSync && AssetManager::IsVersionCached(asset->id.bundleName))
        queue.push_back(asset);
    else
        Begin(*asset, isSync);
    return asset;
}

void AssetPool::LoadFor(std::function<void(Engine::Object*)> complete, AssetID id, bool isSync) {
    Answer answer{Load(std::move(id), isSync), std::move(complete)};
    if (answer.asset->KeepWaiting())
        answers.push_back(std::move(answer));
    else
        Give(answer);
}

void AssetPool::Begin(PooledAsset& asset, bool isSync) {
    const Ref<PoolEntry> entry = Provide(asset.id, isSync);
    ++entry->uses;
    asset.entry = entry;
}

Ref<PoolEntry> AssetPool::Provide(const AssetID& id, bool isSync) {
    if (const auto known = entries.find(id); known != entries.end()) {
        const Ref<PoolEntry> entry = known->second;
        // A failed entry is shared too, with its error, until a sweep forgets it.
        if (entry->asset || entry->load || !entry->error.empty()) return entry;
        Unload(*entry); // somebody else has destroyed the asset
    }
    const Ref<PoolEntry> entry = New<PoolEntry>(*this, id);
    entry->load = isSync ? AssetManager::LoadObjectSync(id, *rules.type) : AssetManager::LoadObject(id, *rules.type);
    entries[id] = entry; // not if the load could not begin
    entry->bundle = entry->load->bundle;
    if (entry->load->KeepWaiting())
        loading.push_back(entry);
    else
        Finish(*entry);
    return entry;
}

void AssetPool::Finish(PoolEntry& entry) {
    // Clearing `load` is what ends KeepWaiting for those who use this entry.
    const Ref<WaitLoadObject> load = std::exchange(entry.load, nullptr);
    entry.asset = load->GetObject();
    entry.error = load->error;
    if (entry.error.empty() && !entry.asset) entry.error = Format(rules.notOfKind, entry.id);
    if (!entry.error.empty()) {
        logger.LogError(entry.error);
        if (entry.bundle) entry.bundle->Release();
        return;
    }
    entry.releaseAfterFree = ReleaseDelay(*entry.asset);
    // Two names may lead to the same asset, which its instance id reveals. The entry that came
    // first stays in charge.
    const Ref<PoolEntry> known = lookup.try_emplace(entry.asset->GetInstanceID(), &entry).first->second;
    if (known == &entry) return;
    logger.LogWarning(rules.loadedTwice, entry.id);
    entry.bundle->Release();
    // If this entry had 2 uses and the first had 1, the first now has 3. PooledAssets that still
    // point here reach it through Counted, and later loads by this name find it directly.
    known->uses += std::exchange(entry.uses, 0);
    entry.first = entries[entry.id] = known;
}

void AssetPool::Step() {
    // Loads are finished first, so that their places in the queue's quota and their answers are
    // dealt with in the same frame.
    std::erase_if(loading, [this](const Ref<PoolEntry>& entry) {
        if (entry->load->KeepWaiting()) return false;
        Finish(*entry);
        return true;
    });
    StartQueued();
    GiveAnswers();
    Sweep();
    UnloadLeaving();
}

void AssetPool::StartQueued() {
    if (queue.empty()) return;
    std::erase_if(queuedLoads, [](const auto& entry) { return !entry->load; });
    // With 4 loads at once and 12 waiting, 4 + 12 / 5 = 6 may be under way. The limit is set
    // before the queue shrinks.
    const size_t atOnce = static_cast<size_t>(rules.loadsAtOnce) + queue.size() / 5;
    while (queuedLoads.size() < atOnce && !queue.empty()) {
        const Ref<PooledAsset> next = queue.front();
        queue.pop_front();
        if (!next) continue;
        Begin(*next, false);
        // A load that has already ended takes up no place.
        if (next->entry->load) queuedLoads.push_back(next->entry);
    }
}

void AssetPool::GiveAnswers() {
    if (answers.empty()) return;
    for (Answer& answer : std::exchange(answers, {})) { // more may be asked for meanwhile
        if (answer.asset->KeepWaiting())
            answers.push_back(std::move(answer));
        else
            Give(answer);
    }
}

void AssetPool::Give(const Answer& answer) const {
    // An exception in one callback must not keep the others from their answers.
    try {
        // Take leaves the use counted but detaches it from the PooledAsset, so that it lasts until
        // the receiver calls Free. After an error the receiver gets null.
        answer.complete(answer.asset->Take().Get());
    } catch (const std::exception& error) {
        logger.LogError(error);
    }
}

Ref<PooledAsset> AssetPool::Retain(Engine::Object* asset) {
    const auto known = ObjectHeader::IsAlive(asset) ? lookup.find(asset->GetInstanceID()) : lookup.end();
    if (known == lookup.end()) return nullptr;
    Ref<PooledAsset> use = New<PooledAsset>(AssetID()); // it has been loaded, so nobody needs its name
    use->entry = known->second;
    ++use->entry->uses;
    return use;
}

void AssetPool::Release(PoolEntry& entry) {
    PoolEntry& counted = entry.Counted();
    --counted.uses;
    // The delay until the sweep runs from the latest release.
    counted.freedAt = Now();
    if (counted.uses > 0 || !counted.goesAtOnce || !counted.error.empty()) return;
    Unload(counted);
    // Compared by entry rather than by id, as one entry may be listed under several names.
    std::erase_if(entries, [&](const auto& one) { return one.second == &counted; });
}

void AssetPool::Free(Engine::Object* asset, bool destroy) {
    if (!ObjectHeader::IsAlive(asset)) return logger.LogError("Try to free a null {0}.", rules.kind);
    const auto known = lookup.find(asset->GetInstanceID());
    if (known == lookup.end()) return logger.LogWarning("Try to free an instance {0} not allocated by this pool.", asset->GetName());
    const Ref<PoolEntry> entry = known->second;
    // `taken` keeps surplus calls from ending the uses of PooledAssets. With 3 uses of which 1 is
    // taken, the first Free leaves 2 and 0, and a second one changes nothing.
    if (entry->taken == 0) {
        if (!rules.freedTwice.empty()) logger.LogError(rules.freedTwice, entry->id, -1);
        return;
    }
    --entry->taken;
    // The latest call decides, even if other uses are still open.
    entry->goesAtOnce = destroy;
    Release(*entry);
}

void AssetPool::Unload(PoolEntry& entry) {
    // The asset may already be destroyed, as when Provide finds it gone, but its id is still
    // needed to remove it from the lookup.
    const int id = ObjectHeader::Of(entry.asset.Address()).id;
    lookup.erase(id);
    if (rules.unloadsAssets) {
        // The pool's own reference is dropped here, or UnloadLeaving would count it as a use.
        leaving[id] = {std::exchange(entry.asset, nullptr), entry.bundle};
        UnloadLeaving();
    }
    entry.bundle->Release();
    entry.error = "The asset has been unloaded.";
}

// What shows an asset, such as a sprite or a material, holds it. So does a script's variable, but the script has given it back.
void AssetPool::UnloadLeaving() {
    std::erase_if(leaving, [](const auto& one) {
        const auto& [asset, item] = one.second;
        if (!asset || !item->bundle) return true; // its bundle is closed
        const Script::State* scripts = Script::State::Main();
        // With two script handles, 3 uses are idle; a fourth means that something still shows the
        // asset, which then waits for a later frame.
        const size_t idleUses = 1 + (scripts ? scripts->CountHandles(*asset) : 0); // the first is the bundle's
        if (ObjectHeader::Of(asset.Address()).uses > idleUses) return false;
        Resources::UnloadAsset(asset.Get());
        return true;
    });
}

// Also forgets failed entries, and those whose asset was destroyed with its bundle, as in a client restart.
template <class F> void AssetPool::UnloadUnused(F isDue) {
    std::erase_if(entries, [&](const auto& one) {
        PoolEntry& entry = *one.second;
        if (!entry.error.empty()) return true;
        // Loads under way stay. A living asset stays while it is used or not yet due, but a
        // destroyed one goes even if uses remain.
        if (entry.load || (entry.asset && (entry.uses > 0 || !isDue(entry)))) return false;
        // This sets the entry's error, so that its other names are removed by the first check
        // without a second unload.
        Unload(entry);
        return true;
    });
}

void AssetPool::Sweep() {
    const double now = Now();
    if (now - lastSweep < rules.sweepInterval) return;
    lastSweep = now;
    int unloads = 0;
    // The count rises only for entries whose time is up. With a limit of 2 and five due, two go
    // now and the rest in later sweeps.
    UnloadUnused([&](const PoolEntry& entry) { return now > entry.freedAt + entry.releaseAfterFree && unloads++ < rules.unloadsPerSweep; });
}

void AssetPool::ClearAllUnused() {
    UnloadUnused([](const PoolEntry&) { return true; });
}

// Everything that waits gets an error first, so that GiveAnswers at the end finds nothing still
// loading and can answer those requests with null.
void AssetPool::Forget() {
    static constexpr const char* cleared = "The game has ended.";
    for (const Ref<PoolEntry>& entry : std::exchange(loading, {})) {
        entry->load = nullptr;
        entry->error = cleared;
        entry->bundle->Release();
    }
    for (const Ref<PooledAsset> asset : std::exchange(queue, {}))
        if (asset) asset->error = cleared;
    queuedLoads.clear();
    ClearAllUnused();
    GiveAnswers();
}

void AssetPool::SetDefaultReleaseAfterFree(float seconds) {
    rules.releaseAfterFree = seconds;
    // Replaces the delays of present entries, including those that an override of ReleaseDelay
    // chose.
    for (const auto& [id, entry] : entries) entry->releaseAfterFree = seconds;
}

} // namespace Kestrom
