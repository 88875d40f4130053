/*
 * Keeps the list of open bundles and loads their objects, at once or through requests that advance
 * step by step. A lookup turns a name into object numbers, which a `ContentLoad` then takes as
 * wanted. Each object has a slot in its bundle: `Begin` puts an empty object there, and `Fill`
 * reads the record into it, from a reading started earlier or straight from the file. Opening adds
 * a bundle to the list, and its ending takes it out.
 */
#include "engine/content/AssetBundle.h"

#include "engine/platform/Debug.h"
#include "engine/scene/Component.h"

#include <algorithm>
#include <set>

namespace Engine {

ENGINE_DESCRIBE(ResourceRequest) {}
ENGINE_DESCRIBE(AssetBundleRequest) {}
ENGINE_DESCRIBE(AssetBundleCreateRequest) {}
ENGINE_DESCRIBE(AssetBundle) {}

static std::vector<Ref<AssetBundle>> openBundles;

const std::vector<Ref<Object>>& ResourceRequest::Assets() {
    // A flag of its own is needed, since a load that found nothing also leaves `assets` empty and
    // must not be finished twice.
    if (!isLoaded) {
        load.Finish();
        assets = load.GetWanted();
        load = {};
        isLoaded = true;
    }
    return assets;
}

Ref<Object> ResourceRequest::GetAsset() { return Assets().empty() ? nullptr : assets.front(); }

bool ResourceRequest::Advance(int64_t& bytes) {
    // Passed on at each step, so that a priority changed while the load is under way still takes
    // effect.
    load.SetPriority(priority);
    if (!load.Advance(bytes)) {
        progress = load.Progress();
        return false;
    }
    Assets();
    return true;
}

Ref<AssetBundle> AssetBundleCreateRequest::GetAssetBundle() {
    // The exchange empties `reading`, so a second call returns the same bundle, or the same null
    // after a failure. `Take` runs inside `Add`, which catches and logs what it raises.
    if (reading) bundle = AssetBundle::Add(path, [reading = std::exchange(reading, nullptr)] { return reading->Take(); });
    return bundle;
}

bool AssetBundleCreateRequest::Advance(int64_t&) {
    if (reading && !reading->IsReady()) return false;
    GetAssetBundle();
    return true;
}

AssetBundle::AssetBundle(std::shared_ptr<const BundleFile> file) : file(file), reader(file), slots(file->objects.size()) {
    name = file->Name();
    // Collects offsets of texts, so three links with 40, 12 and 40 give two names, that at 12
    // first. The names are views into the index, which `file` keeps alive.
    std::set<BundleFormat::TextOffset> names;
    for (const BundleFormat::Link& link : file->links) names.insert(link.bundle);
    for (const BundleFormat::TextOffset text : names)
        if (const std::string_view other = file->Text(text); !other.empty() && other != "builtin") needed.push_back(other);
}

Ref<AssetBundle> AssetBundle::Add(const std::string& path, const std::function<std::shared_ptr<const BundleFile>()>& open) {
    try {
        // The bundle enters the list only once the file is open and the constructor is through, so
        // a failure leaves the list as it was.
        return openBundles.emplace_back(New<AssetBundle>(open()));
    } catch (const std::exception& error) {
        Debug::LogError("[AssetBundle]" + path + " does not open: " + error.what());
        return nullptr;
    }
}

Ref<AssetBundle> AssetBundle::LoadFromFile(const std::string& path) {
    return Add(path, [&] { return std::make_shared<const BundleFile>(path); });
}

Ref<AssetBundleCreateRequest> AssetBundle::LoadFromFileAsync(const std::string& path) {
    Ref<AssetBundleCreateRequest> request = New<AssetBundleCreateRequest>();
    request->path = path;
    // The function has its own copy of the path, since the caller's string may be gone when it
    // runs. `LoadFromFile` can capture by reference because `Add` calls it before returning.
    request->reading = Reading<std::shared_ptr<const BundleFile>>::Start(request->priority, 0,
                                                                         [path] { return std::make_shared<const BundleFile>(path); });
    ContentLoader::Begin(request);
    return request;
}

std::span<const Ref<AssetBundle>> AssetBundle::AllOpen() { return openBundles; }

AssetBundle* AssetBundle::FindOpen(std::string_view name) {
    const auto found = std::find_if(openBundles.rbegin(), openBundles.rend(), [&](const auto& bundle) { return bundle->name == name; });
    return found == openBundles.rend() ? nullptr : found->Get();
}

void AssetBundle::UnloadAllAssetBundles(bool unloadAllLoadedObjects) {
    // Goes through a copy, because each bundle that ends removes itself from `openBundles`.
    for (const Ref<AssetBundle>& bundle : std::vector(openBundles))
        if (bundle && !bundle->isBuiltIn) bundle->Unload(unloadAllLoadedObjects);
}

void AssetBundle::Unload(bool unloadAllLoadedObjects) {
    // The list may hold the last other reference, so this one keeps the bundle alive until the
    // function returns.
    const Ref<AssetBundle> self = this;
    for (size_t i = 0; unloadAllLoadedObjects && i < slots.size(); ++i) {
        if (slots[i].object) Objects::End(*slots[i].object);
        // Parts are ended one by one, since ending the main object need not end them.
        for (const WeakRef<Object>& part : std::vector(slots[i].parts))
            if (part) Objects::End(*part);
    }
    Objects::End(*this);
}

// Bundles let go of all their assets while it sweeps, so that even a long chain of assets is freed at once.
bool AssetBundle::DropUnused() {
    struct Entry {
        Ref<AssetBundle> bundle;
        size_t slot;
        WeakRef<Object> object;
    };
    std::vector<Entry> entries;
    for (const Ref<AssetBundle>& bundle : openBundles) {
        for (Slot& slot : bundle->slots) {
            // Objects still being loaded stay in their slots, as the load under way needs them
            // there.
            if (!slot.Is(Ready) || slot.object->hideFlags & KeepWhenUnused) continue;
            entries.push_back({bundle, static_cast<size_t>(&slot - bundle->slots.data()), slot.object});
            slot.object = nullptr;
        }
    }
    // Only weak references are left in `entries` now, so an asset survives the sweep only if
    // something else holds it.
    Objects::Sweep();
    bool hasDropped = false;
    for (const Entry& entry : entries) {
        hasDropped |= !entry.object;
        // Survivors return to their slots, so that the next load finds the same object. A slot
        // filled again in the meantime keeps its new object.
        if (entry.bundle && !entry.bundle->slots[entry.slot].object) entry.bundle->slots[entry.slot].object = entry.object;
    }
    return hasDropped;
}

void AssetBundle::OnEnding() {
    std::erase_if(openBundles, [&](const auto& bundle) { return bundle == this; });
}

std::vector<std::string> AssetBundle::GetAllAssetNames() const {
    std::vector<std::string> names;
    for (const BundleFormat::AssetEntry& asset : file->assets)
        if (!asset.scene) names.emplace_back(file->Text(asset.path));
    return names;
}

std::vector<uint32_t> AssetBundle::Find(std::string_view name, const Type& type, bool withSubAssets) const {
    const uint32_t asset = file->FindAsset(name, type);
    if (asset == BundleFile::None) return {};
    const BundleFormat::AssetEntry& entry = file->assets[asset];
    std::vector<uint32_t> found;
    // If an asset has objects 10 to 12, a texture and two sprites, asking for sprites gives 11
    // alone, or 11 and 12 with sub-assets.
    for (uint32_t object = entry.firstObject; object < entry.firstObject + entry.objectCount; ++object)
        if (file->IsOf(object, type) && (found.empty() || withSubAssets)) found.push_back(object);
    return found;
}

std::vector<Ref<Object>> AssetBundle::Load(const std::vector<uint32_t>& objects) {
    ContentLoad load;
    for (uint32_t object : objects) load.Want(*this, object);
    load.Finish();
    return load.GetWanted();
}

Ref<AssetBundleRequest> AssetBundle::LoadAsync(const std::vector<uint32_t>& objects) {
    Ref<AssetBundleRequest> request = New<AssetBundleRequest>();
    for (uint32_t object : objects) request->load.Want(*this, object);
    request->load.StartReading(request->priority);
    ContentLoader::Begin(request);
    return request;
}

Ref<Object> AssetBundle::LoadAsset(std::string_view name, const Type& type) {
    const auto loaded = Load(Find(name, type, false));
    return loaded.empty() ? nullptr : loaded.front();
}

std::vector<Ref<Object>> AssetBundle::LoadAssetWithSubAssets(std::string_view name, const Type& type) {
    return Load(Find(name, type, true));
}

Ref<AssetBundleRequest> AssetBundle::LoadAssetAsync(std::string_view name, const Type& type) { return LoadAsync(Find(name, type, false)); }

Ref<AssetBundleRequest> AssetBundle::LoadAssetWithSubAssetsAsync(std::string_view name, const Type& type) {
    return LoadAsync(Find(name, type, true));
}

void AssetBundle::StartReading(uint32_t object, int priority) {
    Slot& slot = slots[object];
    // A record is not read twice: neither while a reading waits to be taken nor once the object is
    // filled. The function below shares `file`, so the file stays open for it even if the bundle
    // goes first.
    if (slot.reading || slot.Is(Filled)) return;
    slot.reading =
        Reading<BundleFile::Record>::Start(priority, file->objects[object].size, [file = file, object] { return file->Read(object); });
}

Ref<Object> AssetBundle::Begin(uint32_t object) {
    Slot& slot = slots[object];
    const Type* type = file->TypeOf(object);
    // An object already in the slot is returned at whatever stage it is, which lets objects refer
    // to each other in a circle. An unknown type gives null.
    if (slot.object || !type) return slot.object;
    if (type->Is(Component::StaticType())) { // lives on its object alone
        LogDamage(object, "damaged record");
        return nullptr;
    }
    slot.object = Cast<Object>(type->Create());
    // The slot may still say Ready from an earlier object that was dropped. Without the reset, the
    // new and empty object would pass as loaded.
    slot.stage = Begun;
    if (slot.object) slot.object->name = file->Text(file->objects[object].name);
    return slot.object;
}

// Needs the object that `Begin` has put in the slot. On damage this object is ended again, so that
// nobody gets a half-filled one.
void AssetBundle::Fill(uint32_t object, std::span<Sys::Object* const> links) {
    Slot& slot = slots[object];
    // Taken out of the slot first, so that a failed reading is not used again by a later load.
    const auto reading = std::exchange(slot.reading, nullptr);
    try {
        const BundleFile::Record record = reading ? reading->Take() : file->Read(object);
        slot.parts = reader.Read(record, *slot.object, links);
        slot.stage = Filled;
    } catch (const std::exception& error) {
        LogDamage(object, error.what());
        Objects::End(*slot.object);
    }
}

void AssetBundle::LogDamage(uint32_t object, std::string_view what) const {
    Debug::LogError("[AssetBundle]" + name + ": " + std::string(file->Text(file->objects[object].name)).append(", ").append(what));
}

} // namespace Engine
