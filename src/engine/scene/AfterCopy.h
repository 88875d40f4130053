#pragma once

#include "engine/object/Type.h"

#include <functional>

namespace Engine {

// The objects that are being copied together.
class Copies {
public:
    explicit Copies(std::span<const Ref<Sys::Object>> all) : all(all) {}

    // Returns the copy of an object, or null if that isn't copied along.
    template <class T> T* Of(T* object) const {
        const uint32_t number = object ? ObjectHeader::Of(object).GetNumber() : 0;
        return number ? static_cast<T*>(all[number - 1].Get()) : nullptr;
    }
    template <class T> T* Of(const Ref<T>& object) const { return Of(object.Get()); }
    template <class T> T* Of(const WeakRef<T>& object) const { return Of(object.Get()); }
    // Returns what a reference to the object becomes in the copy: the object itself if it isn't copied along.
    template <class T> T* InPlaceOf(T* object) const {
        T* copy = Of(object);
        return copy ? copy : object;
    }

private:
    std::span<const Ref<Sys::Object>> all; // by the numbers of their sources
};

// Run-time state of a type and of those derived from it, which a copy takes over from its source. Stated in an ENGINE_DESCRIBE:
//     AfterCopy<ActorRender, &ActorRender::TakeOver>();
// The function is called once all fields are copied, before anything wakes. It must not copy further objects.
struct CopiedState {
    using Function = void (*)(Sys::Object& copy, const Sys::Object& source, const Copies& copies);

    static void Add(const Type& type, Function function);
    static std::vector<Function> Of(const Type& type);
};
template <class T, auto F> void AfterCopy() {
    CopiedState::Add(T::StaticType(), [](Sys::Object& copy, const Sys::Object& source, const Copies& copies) {
        std::invoke(F, static_cast<T&>(copy), static_cast<const T&>(source), copies);
    });
}

} // namespace Engine
