#pragma once

#include "engine/object/Type.h"

#include <functional>
#include <utility>

// A copy has the authored fields of its source, and its run-time state starts afresh. What it takes over of that, its type states in its
// ENGINE_DESCRIBE by `CopyNotes` and `AfterCopy`.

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

// What copies of each type take over, also those of types derived from it.
struct CopiedState {
    using Function = std::function<void(Sys::Object& copy, const Sys::Object& source, const Copies& copies)>;

    static void Add(const Type& type, Function function);
    static void AddNotes(const Type& type, std::span<const Field> members);
    static std::vector<Function> Of(const Type& type);
};

// Names a function that is called for each copy once all fields are copied, before anything wakes. It must not copy further objects. What
// has no place in the copy it leaves out by `DestroyNow`.
//     AfterCopy<ActorRender, &ActorRender::TakeOver>();
template <class T, auto F> void AfterCopy() {
    CopiedState::Add(T::StaticType(), [](Sys::Object& copy, const Sys::Object& source, const Copies& copies) {
        std::invoke(F, static_cast<T&>(copy), static_cast<const T&>(source), copies);
    });
}

// Names members that a copy takes over as they are, such as notes of how something was before it was changed: the copy finds it changed
// already. References in them lead to the copies, too. Those to things of the scene that aren't copied along become null.
//     CopyNotes(&ToggleSprite::usual);
template <class T, class... V> void CopyNotes(V T::*... members) {
    std::vector<Field> fields;
    TypeBuilder<T> builder(fields, nullptr);
    (builder.Field("", members), ...);
    CopiedState::AddNotes(T::StaticType(), fields);
}

// A note of how something was before it was changed. Only the first call of `Keep` counts, also if that was on the source of a copy.
template <class T> class Former {
public:
    void Keep(const T& now) {
        if (!std::exchange(isKnown, true)) value = now;
    }
    explicit operator bool() const { return isKnown; }
    const T& operator*() const { return value; }
    const T* operator->() const { return &value; }
    T* operator->() { return &value; }

    static void Describe(TypeBuilder<Former>& type) { type.Field("isKnown", &Former::isKnown).Field("value", &Former::value); }

private:
    bool isKnown = false;
    T value{};
};

} // namespace Engine
