#pragma once

#include "engine/object/Ref.h"

#include <memory>
#include <new>
#include <string>
#include <type_traits>

namespace Engine {
struct Type;
template <class T> class TypeBuilder;
struct TypeAccess;
struct Objects;
} // namespace Engine

// States a class' type: inside the class, its own name and its base. The source file then lists the authored fields:
//     ENGINE_DESCRIBE(CameraShake) { type.Field("distance", &CameraShake::distance); }
#define ENGINE_TYPE(T, Base)                                                                                                               \
public:                                                                                                                                    \
    using Self = T;                                                                                                                        \
    using Super = Base;                                                                                                                    \
    static const ::Engine::Type& StaticType() { return staticType; }                                                                       \
    const ::Engine::Type& GetType() const override { return staticType; }                                                                  \
                                                                                                                                           \
private:                                                                                                                                   \
    friend struct ::Engine::TypeAccess;                                                                                                    \
    static void Describe(::Engine::TypeBuilder<T>& type);                                                                                  \
    static ::Engine::Type staticType;

namespace Sys {

using Engine::Ref;
using Engine::Type;
using Engine::WeakRef;

// Everything that scripts or content can hold. Made only by `New`. It must be the first base of a class, and never a virtual one.
class Object {
public:
    using Self = Object;
    static const Type& StaticType() { return staticType; }
    virtual const Type& GetType() const { return staticType; }

    virtual std::string ToString() const; // the type's full name
    virtual bool Equals(const Object& other) const { return this == &other; }
    virtual int GetHashCode() const;

protected:
    Object() = default;
    virtual ~Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

private:
    friend struct ::Engine::TypeAccess;
    friend struct ::Engine::Objects;
    static void Describe(::Engine::TypeBuilder<Object>&) {}
    static Type staticType;
};

} // namespace Sys

namespace Engine {

// An object of the scene or of content. Destroyed from outside or, when nothing holds it any more, by the sweep that ends the frame.
class Object : public Sys::Object {
    ENGINE_TYPE(Object, Sys::Object)

public:
    enum HideFlags { KeepWhenUnused = 32 }; // the asset outlives `Resources::UnloadUnusedAssets`

    std::string name;
    int hideFlags = 0;

    int GetInstanceID() const { return ObjectHeader::Of(this).id; }
    virtual const std::string& GetName() const { return name; } // a component answers with the name of its scene object
    virtual void SetName(std::string text) { name = std::move(text); }
    std::string ToString() const override; // "name (Engine.Camera)", "null" once destroyed
    int GetHashCode() const override { return GetInstanceID(); }

protected:
    // Called once, while the object is still whole, whatever ends it. References to it still work.
    virtual void OnEnding() {}

private:
    friend struct Objects;
    uint32_t indexInType = 0; // among the objects of its type
};

// Life and death of objects.
struct Objects {
    // From now on all references to the object are null. Members and memory stay valid until the next sweep. A second call does nothing.
    static void End(Object& object);
    // Runs the destructors of ended engine objects and of those that nothing holds, until none is left.
    static void Sweep();
    // For tests and statistics.
    static size_t Count();

    static void* Allocate(size_t size, bool engineObject);
    static void Free(void* object);
    static void Enter(Object& object);

private:
    friend struct ObjectHeader;
    static void Destruct(const Sys::Object& object);
};

// Lets friends of the type system reach private members of described classes.
struct TypeAccess {
    template <class T, class... A> static T* Construct(void* memory, A&&... arguments) {
        return new (memory) T(std::forward<A>(arguments)...);
    }
    template <class T> static constexpr bool CanConstruct() {
        return requires(void* memory) { new (memory) T(); };
    }
    template <class T> static void Describe(TypeBuilder<T>& type) { T::Describe(type); }
};

// The only way to make an object.
template <class T, class... A> Ref<T> New(A&&... arguments) {
    static_assert(std::is_same_v<typename T::Self, T>, "the class lacks its own ENGINE_TYPE");
    static_assert(alignof(T) <= 16);
    constexpr bool isEngineObject = std::is_base_of_v<Object, T>;
    void* memory = Objects::Allocate(sizeof(T), isEngineObject);
    T* object;
    try {
        object = TypeAccess::Construct<T>(memory, std::forward<A>(arguments)...);
    } catch (...) {
        Objects::Free(memory);
        throw;
    }
    if (static_cast<void*>(static_cast<Sys::Object*>(object)) != memory) std::terminate(); // `Object` must be the first base
    if constexpr (isEngineObject) Objects::Enter(*object);
    return object;
}

} // namespace Engine

// Folders above the engine use its names without a prefix.
namespace Client {
using namespace Engine;
}
namespace Kestrom {
using namespace Engine;
}
namespace SrpEngine {
using namespace Engine;
}
