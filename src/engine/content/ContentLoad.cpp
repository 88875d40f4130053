/*
 * Turns wanted objects of open bundles into finished ones in stages. `Want` walks the links and
 * notes what has to be made, `StartReading` hands those records to the content threads, and
 * `Advance` or `Finish` fills the objects and enables them together at the end. Overlapping loads
 * meet in the slot that an object has in its bundle: it tells how far the object has come and
 * where a pass has noted it. Want everything before reading starts, as `StartReading` takes just
 * what is in `order` by then.
 */
#include "engine/content/ContentLoad.h"

#include "engine/content/AssetBundle.h"
#include "engine/graphics/BuiltinAssets.h"
#include "engine/platform/Debug.h"
#include "engine/scene/ScriptableObject.h"

#include <limits>

namespace Engine {

static constexpr uint32_t nowhere = ~0u;

// The pass number, taken at the first call, starts at 1 because 0 means that the load has none
// yet.
void ContentLoad::Want(AssetBundle& bundle, uint32_t object) {
    static uint32_t passes = 0;
    if (!pass) pass = ++passes;
    wanted.push_back(Add(bundle, object));
}

// Uses no recursion, as objects that link to each other may form a chain of any length.
ContentLoad::Index ContentLoad::Add(AssetBundle& bundle, uint32_t object) {
    std::vector<Index> open; // each is linked to by the one before it
    const Index added = Note(bundle, object, open);
    while (!open.empty()) {
        const Index index = open.back();
        AssetBundle& from = *items[index].bundle;
        const BundleFormat::ObjectEntry& entry = from.file->objects[items[index].number];
        if (const auto done = static_cast<uint32_t>(items[index].links.size()); done < entry.linkCount) {
            const Index link = NoteLink(from, entry.firstLink + done, open);
            // `NoteLink` may let `items` grow and move, so the item is looked up again here
            // instead of being held by reference.
            items[index].links.push_back(link);
        } else {
            open.pop_back();
            // All links are followed by now: if A links to B and B to C, the order is C, B, A. In
            // a circle some link leads to an object that comes later; `Make` begins that one
            // empty.
            order.push_back(index);
            bytesWanted += entry.size;
        }
    }
    return added;
}

ContentLoad::Index ContentLoad::Note(AssetBundle& bundle, uint32_t object, std::vector<Index>& open) {
    AssetBundle::Slot& slot = bundle.slots[object];
    // Seen in this pass, perhaps still open: returning its item is what ends the walk through a
    // circle.
    if (slot.pass == pass) return slot.item;
    const auto index = static_cast<Index>(items.size());
    slot.pass = pass, slot.item = index;
    // A finished object counts as begun, its links are not followed and it stays out of `order`.
    const bool isThere = slot.Is(AssetBundle::Ready);
    items.push_back({&bundle, object, isThere, isThere ? slot.object : nullptr, {}});
    if (isThere) return index;
    items.back().links.reserve(bundle.file->objects[object].linkCount);
    open.push_back(index);
    return index;
}

ContentLoad::Index ContentLoad::NoteLink(AssetBundle& from, uint32_t number, std::vector<Index>& open) {
    const BundleFormat::Link& link = from.file->links[number];
    const std::string_view bundleName = from.file->Text(link.bundle), asset = from.file->Text(link.asset);
    if (bundleName == "builtin") {
        items.push_back({nullptr, 0, true, BuiltinAssets::Find(asset), {}});
        return static_cast<Index>(items.size() - 1);
    }
    AssetBundle* bundle = bundleName.empty() ? &from : AssetBundle::FindOpen(bundleName);
    if (!bundle) {
        from.reader.Warn("needs the bundle " + std::string(bundleName) + ", which is not open");
        // The object that has this link is made all the same; `Make` passes null for the link.
        return nowhere;
    }
    const uint32_t object = bundle->file->FindObject(asset, from.file->Text(link.name), from.file->types[link.type]);
    if (object != BundleFile::None) return Note(*bundle, object, open);
    from.reader.Warn("needs " + std::string(asset) + ", which " + std::string(bundle->file->Name()) + " lacks");
    return nowhere;
}

void ContentLoad::StartReading(int newPriority) {
    priority = newPriority;
    for (Index index : order) items[index].bundle->StartReading(items[index].number, priority);
}

void ContentLoad::SetPriority(int newPriority) {
    if (priority == newPriority) return;
    priority = newPriority;
    for (size_t i = next; i < order.size(); ++i) {
        const Item& item = items[order[i]];
        const auto reading = item.bundle ? item.bundle->slots[item.number].reading : nullptr;
        if (reading) reading->SetPriority(priority);
    }
}

// The budget is checked before a record and charged without regard to its size, so it may end
// below zero: with 1 byte left a record of 5 MB is still made, and the next one waits. Thus a
// record larger than the budget can't block the load. With `mayWait` neither the budget nor
// unfinished reading stops the loop.
bool ContentLoad::Advance(int64_t& bytes, bool mayWait) {
    while (next < order.size()) {
        Item& item = items[order[next]];
        if (item.bundle && !item.bundle->slots[item.number].Is(AssetBundle::Filled)) {
            const auto& reading = item.bundle->slots[item.number].reading;
            if (!mayWait && (bytes <= 0 || (reading && !reading->IsReady()))) return false;
            bytes -= item.bundle->file->objects[item.number].size;
        }
        // Moves on first, so that an object whose making raises is not tried again by the next
        // call.
        ++next;
        Make(item);
    }
    Enable();
    return true;
}

void ContentLoad::Finish() {
    int64_t bytes = std::numeric_limits<int64_t>::max();
    Advance(bytes, true);
}

// Returns the object, which may still be empty: others may refer to it already.
Object* ContentLoad::Begin(Item& item) {
    // `isBegun` is set even if no object came of it, so that later links to it don't try again.
    if (!item.isBegun && item.bundle) item.object = item.bundle->Begin(item.number);
    item.isBegun = true;
    return item.object.Get();
}

void ContentLoad::Make(Item& item) {
    if (!item.bundle) return;
    AssetBundle& bundle = *item.bundle;
    AssetBundle::Slot& slot = bundle.slots[item.number];
    // Counted even if nothing is left to fill, or `Progress` would stop short of 1.
    bytesDone += bundle.file->objects[item.number].size;
    Begin(item);
    if (!item.object || slot.Is(AssetBundle::Filled)) return;
    std::vector<Sys::Object*> links;
    links.reserve(item.links.size());
    for (Index link : item.links) links.push_back(link == nowhere ? nullptr : Begin(items[link]));
    bundle.Fill(item.number, links);
}

void ContentLoad::Enable() {
    for (Index index : order) {
        const Item& item = items[index];
        if (!item.bundle) continue;
        AssetBundle::Slot& slot = item.bundle->slots[item.number];
        // Passes over a slot that was emptied or refilled since, and an object that another load
        // has made ready.
        if (slot.object != item.object || slot.stage != AssetBundle::Filled) continue;
        slot.stage = AssetBundle::Ready;
        // A copy, so the loop doesn't depend on the slot while `Enable` runs. With two parts the
        // order is 2, 1, 0, where 0 is the asset's object.
        std::vector<WeakRef<Object>> made = {slot.object};
        made.insert(made.end(), slot.parts.begin(), slot.parts.end());
        for (size_t i = made.size(); i-- > 0;) // parts first
            if (auto* asset = Cast<ScriptableObject>(made[i].Get())) asset->Enable();
    }
}

// Measured in bytes of unpacked records; 1 if nothing had to be made, which also avoids dividing
// by zero.
float ContentLoad::Progress() const {
    return bytesWanted ? static_cast<float>(static_cast<double>(bytesDone) / static_cast<double>(bytesWanted)) : 1;
}

std::vector<Ref<Object>> ContentLoad::GetWanted() const {
    std::vector<Ref<Object>> objects;
    for (Index index : wanted) objects.push_back(items[index].object);
    return objects;
}

} // namespace Engine
