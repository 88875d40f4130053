/*
 * Manages the memory and the end of objects, each with an ObjectHeader right before it that counts
 * uses and watchers. Plain objects are destructed as soon as their last use is gone. Engine
 * objects wait in `unheld` for Sweep, which Ends those still without uses, and End moves them to
 * `ended` for their destructors. Memory is freed only after the destructor has run and both counts
 * are zero.
 */
#include "engine/object/Object.h"

#include "engine/object/Type.h"

#include <cstdlib>

#ifdef __SANITIZE_ADDRESS__
#    include <malloc.h>
#    include <sanitizer/asan_interface.h>
#endif

namespace Engine {

namespace {

// Static references let go of their objects when the program ends, in any order. These lists must still exist then.
union ListForGood {
    std::vector<const Object*> list{};

    // The empty destructor below keeps the vector from being destroyed, and a constexpr
    // constructor lets it exist before any static object that is set up at run time.
    constexpr ListForGood() {}
    ~ListForGood() {}
};
constinit ListForGood endedForGood, unheldForGood;
std::vector<const Object*>& ended = endedForGood.list;   // their destructors run in the next sweep
std::vector<const Object*>& unheld = unheldForGood.list; // had no `Ref` at some moment since the last sweep
int32_t lastId = 0;
size_t liveObjects = 0;

} // namespace

void ObjectHeader::LastUseGone(const void* address) {
    ObjectHeader& header = Of(address);
    const auto* object = static_cast<const Sys::Object*>(address);
    if (header.state & Destructed) {
        if (!header.watchers) Objects::Free(const_cast<void*>(address));
    } else if (!(header.state & EngineObject)) {
        header.state |= Destroyed;
        Objects::Destruct(*object);
    } else if (!(header.state & (WaitsForSweep | Destroyed))) {
        // The flag keeps an object from being queued twice when its uses fall to zero repeatedly
        // between sweeps.
        header.state |= WaitsForSweep;
        unheld.push_back(static_cast<const Object*>(object));
    }
}

void ObjectHeader::LastWatcherGone(const void* address) {
    const ObjectHeader& header = Of(address);
    if ((header.state & Destructed) && !header.uses) Objects::Free(const_cast<void*>(address));
}

void* Objects::Allocate(size_t size, bool engineObject) {
    auto* header = static_cast<ObjectHeader*>(std::malloc(sizeof(ObjectHeader) + size));
    if (!header) throw std::bad_alloc();
    new (header) ObjectHeader{.id = engineObject ? ++lastId : 0, .state = engineObject ? ObjectHeader::EngineObject : 0u};
    ++liveObjects;
    return header + 1;
}

void Objects::Free(void* object) {
    --liveObjects;
    std::free(&ObjectHeader::Of(object));
}

// Needs the finished object: called from a base constructor, GetType would name the base type.
void Objects::Enter(Object& object) {
    auto& list = const_cast<Type&>(object.GetType()).objects;
    object.indexInType = static_cast<uint32_t>(list.size());
    list.push_back(&object);
}

void Objects::End(Object& object) {
    ObjectHeader& header = ObjectHeader::Of(&object);
    if (header.state & (ObjectHeader::Ending | ObjectHeader::Destroyed)) return;
    // Set first, so that OnEnding can't end the same object again.
    header.state |= ObjectHeader::Ending;
    object.OnEnding();
    header.state |= ObjectHeader::Destroyed;
    auto& list = const_cast<Type&>(object.GetType()).objects;
    // The last object fills the gap: when A of A B C ends, C moves to index 0 and must learn its
    // new index.
    list[object.indexInType] = list.back();
    list[object.indexInType]->indexInType = object.indexInType;
    list.pop_back();
    ended.push_back(&object);
}

void Objects::Destruct(const Sys::Object& object) {
    ObjectHeader& header = ObjectHeader::Of(&object);
    header.state |= ObjectHeader::Destructed;
    ++header.watchers; // the destructor may drop the last reference to its own object
    object.~Object();
#ifdef __SANITIZE_ADDRESS__
    ASAN_POISON_MEMORY_REGION(&object, malloc_usable_size(&header) - sizeof(ObjectHeader));
#endif
    // Comes last, as it may free the memory.
    ObjectHeader::Unwatch(&object);
}

void Objects::Sweep() {
    while (!ended.empty() || !unheld.empty()) {
        // By index and with the size read anew, as OnEnding may let go of more objects and so
        // lengthen the list.
        for (size_t i = 0; i < unheld.size(); ++i) {
            ObjectHeader& header = ObjectHeader::Of(unheld[i]);
            header.state &= ~ObjectHeader::WaitsForSweep;
            if (!header.uses) End(const_cast<Object&>(*unheld[i]));
        }
        unheld.clear();
        // Taken out first, as destructors may end further objects. Those, and any that lose their
        // last use, get another round of the outer loop.
        const auto batch = std::exchange(ended, {});
        for (const Object* object : batch) Destruct(*object);
    }
}

size_t Objects::Count() { return liveObjects; }

ENGINE_DESCRIBE(Object) { type.Field("name", &Object::name).Field("hideFlags", &Object::hideFlags); }

std::string Object::ToString() const {
    if (!ObjectHeader::IsAlive(this)) return "null";
    return GetName() + " (" + std::string(GetType().fullName) + ")";
}

} // namespace Engine

namespace Sys {

Type Object::staticType("Sys::Object", nullptr, nullptr, [](Type&) {});

std::string Object::ToString() const { return std::string(GetType().fullName); }
// Depends on the address alone: 0x1230 gives 0x123. Different objects may share a value, as the
// cast can cut off upper bits.
int Object::GetHashCode() const { return static_cast<int>(reinterpret_cast<uintptr_t>(this) >> 4); }

} // namespace Sys
