#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <utility>

namespace Sys {
class Object;
}

namespace Engine {

// Raised by the use of a reference that is null or whose object was destroyed. Ends the callback in which it happens.
struct MissingObject : std::runtime_error {
    MissingObject() : std::runtime_error("missing object") {}
    using std::runtime_error::runtime_error;
};

// Stands before every object in memory. Its memory stays until no `Ref` and no `WeakRef` is left, also when the object is destroyed.
struct ObjectHeader {
    enum Flags : uint32_t {
        Destroyed = 1,        // references are null; an engine object's destructor runs in the next sweep
        Destructed = 2,       // the destructor has begun
        EngineObject = 4,     // destroyed by a sweep, not with its last reference
        WaitsForSweep = 8,    // is in the list that the next sweep looks at
        MarkedToDestroy = 16, // `Destroy` was called, the frame is not over
        Ending = 32,          // is on its way to `Destroyed`
    };

    uint32_t uses = 0;
    uint32_t watchers = 0;
    int32_t id = 0;
    uint32_t state = 0; // flags, and above them the number

    // A number for each object, up to 16 million, for code that walks many objects at once. It is 0 between such walks.
    uint32_t GetNumber() const { return state >> FlagBits; }
    void SetNumber(uint32_t number) { state = (state & ((1u << FlagBits) - 1)) | number << FlagBits; }

    static ObjectHeader& Of(const void* object) { return reinterpret_cast<ObjectHeader*>(const_cast<void*>(object))[-1]; }
    static bool IsAlive(const void* object) { return object && !(Of(object).state & Destroyed); }

    static void Hold(const void* object) {
        if (object) ++Of(object).uses;
    }
    static void Watch(const void* object) {
        if (object) ++Of(object).watchers;
    }
    static void LetGo(const void* object) {
        if (object && --Of(object).uses == 0) LastUseGone(object);
    }
    static void Unwatch(const void* object) {
        if (object && --Of(object).watchers == 0) LastWatcherGone(object);
    }

private:
    static constexpr int FlagBits = 8;
    static void LastUseGone(const void* object);
    static void LastWatcherGone(const void* object);
};
static_assert(sizeof(ObjectHeader) == 16);

// Shared by the two kinds of reference: once the object is destroyed they are false, equal to null, and raise when used.
template <class T, void (*Take)(const void*), void (*Give)(const void*)> class Reference {
public:
    Reference() = default;
    Reference(std::nullptr_t) {}
    Reference(T* object) : object(object) { Take(object); }
    Reference(const Reference& other) : Reference(other.object) {}
    Reference(Reference&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    ~Reference() { Give(object); }

    Reference& operator=(const Reference& other) {
        Reference copy(other);
        std::swap(object, copy.object);
        return *this;
    }
    Reference& operator=(Reference&& other) noexcept {
        Reference old(std::move(*this));
        std::swap(object, other.object);
        return *this;
    }

    T* Get() const { return ObjectHeader::IsAlive(object) ? object : nullptr; }
    T* operator->() const {
        if (!ObjectHeader::IsAlive(object)) [[unlikely]]
            throw MissingObject();
        return object;
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return ObjectHeader::IsAlive(object); }

    bool operator==(std::nullptr_t) const { return !Get(); }
    friend bool operator==(const Reference& a, const Reference& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Reference& a, const T* b) { return a.Get() == (ObjectHeader::IsAlive(b) ? b : nullptr); }

    // The address even of a destroyed object: to recognise it, never to use it.
    const void* Address() const { return object; }

private:
    T* object = nullptr;
};

// A reference that owns its object. T may be incomplete where a member is declared.
template <class T> class Ref : public Reference<T, ObjectHeader::Hold, ObjectHeader::LetGo> {
    using Base = Reference<T, ObjectHeader::Hold, ObjectHeader::LetGo>;

public:
    using Base::Base;
    Ref() = default;
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) : Base(other.Get()) {}
};

// A reference that does not own its object.
template <class T> class WeakRef : public Reference<T, ObjectHeader::Watch, ObjectHeader::Unwatch> {
    using Base = Reference<T, ObjectHeader::Watch, ObjectHeader::Unwatch>;

public:
    using Base::Base;
    WeakRef() = default;
    template <class U>
    requires std::convertible_to<U*, T*> WeakRef(const Ref<U>& other) : Base(other.Get()) {}
    operator Ref<T>() const { return this->Get(); }
};

} // namespace Engine
