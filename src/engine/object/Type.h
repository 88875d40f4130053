#pragma once

#include "engine/object/Values.h"

#include <cstring>
#include <memory>
#include <optional>
#include <span>
#include <variant>

namespace Engine {

// The argument of a method that is called by its name.
using Argument = std::variant<std::monostate, float, int, bool, std::string, Vector2, Ref<Sys::Object>>;

// A method that clip events, authored listeners and `Invoke` call by its name, with no argument or one.
struct Method {
    std::string_view name;
    std::optional<Kind> argument; // Float, Int32, Bool, Text, Vector2, Reference
    void (*call)(Sys::Object&, const Method&, const Argument&);
    std::array<std::byte, 16> function; // the member pointer

    // An argument of another kind reads as that kind's default.
    void Call(Sys::Object& object, const Argument& argument = {}) const { call(object, *this, argument); }
};

// Bytes from a content file. Whoever wants to keep them holds `memory`, too; if that is null, they are valid only during the call.
struct StoredData {
    std::span<const std::byte> bytes;
    std::shared_ptr<const std::byte[]> memory;
};

// What a class is, known once per process. Registered by ENGINE_DESCRIBE, complete after `Seal`.
struct Type {
    std::string_view name, fullName; // "HightFog", "Old.SRP.HightFog"; classes of the namespace `Client` have none
    const Type* base = nullptr;
    std::vector<Field> fields;   // with those of the bases, which come first
    std::vector<Method> methods; // of this class alone: use `FindMethod`
    std::vector<const Type*> required;
    bool onePerObject = false;
    void (*beforeStore)(Sys::Object&) = nullptr; // these three: the class' own or its base's
    void (*afterRestore)(Sys::Object&) = nullptr;
    void (*takeData)(Sys::Object&, const StoredData&) = nullptr;
    uint64_t callbacks = 0;       // which virtual callbacks the class or a base overrides; the bits belong to the areas
    int lateTurn = 0;             // when its `OnLateFrame` comes, after those of lower turns; see `Component`
    std::vector<Object*> objects; // live ones of exactly this type, in no order

    Type(std::string_view cppName, const Type* base, Ref<Sys::Object> (*create)(), void (*describe)(Type&));
    Type(const Type&) = delete;

    bool Is(const Type& other) const { return number - other.number <= other.below; } // the same or derived
    Ref<Sys::Object> Create() const { return create ? create() : nullptr; }           // null for abstract types
    std::span<const Type* const> Derived() const;                                     // all described types below it
    std::vector<Object*> AllObjects() const;                                          // live ones, also of derived types; oldest first
    const Method* FindMethod(std::string_view name) const;                            // also of the bases
    const Field* FindField(std::string_view name) const;
    uint32_t Number() const { return number; } // for tables a type: below `All().size()`

    static const Type* Find(std::string_view name); // full name, else the short one if only one type has it
    static void Seal();                             // once, before anything is loaded; a second call does nothing
    static std::span<const Type* const> All();      // depth first, names in order

private:
    friend struct Objects;
    Ref<Sys::Object> (*create)();
    void (*describe)(Type&);
    uint32_t number = 0, below = 0; // types below this one have the numbers after its own
    std::string fullNameText;
};

// Fills a type, or a struct's list of fields.
template <class T> class TypeBuilder {
public:
    TypeBuilder(std::vector<Engine::Field>& fields, Type* type) : fields(fields), type(type) {}

    // Adds an authored field: it is loaded, stored and copied. All other members are run-time state and start at their default.
    template <class V, class Owner> TypeBuilder& Field(std::string_view name, V Owner::*member) {
        alignas(T) static std::byte space[sizeof(T)]; // only its address counts: where in an object the member lies
        const auto* owner = reinterpret_cast<const T*>(space);
        const auto offset = reinterpret_cast<const std::byte*>(std::addressof(owner->*member)) - space;
        fields.push_back({name, &ValueTypeOf<V>(), static_cast<uint32_t>(offset)});
        return *this;
    }
    template <class Owner> TypeBuilder& Method(std::string_view name, void (Owner::*method)()) {
        return AddMethod(name, {}, method, [](Sys::Object& object, const Engine::Method& self, const Argument&) {
            (static_cast<T&>(object).*Restore<void (Owner::*)()>(self))();
        });
    }
    template <class Owner, class A> TypeBuilder& Method(std::string_view name, void (Owner::*method)(A)) {
        using Value = std::remove_cvref_t<A>;
        constexpr bool isObject = std::is_pointer_v<Value>;
        constexpr Kind kind = [] {
            if constexpr (isObject)
                return Kind::Reference;
            else
                return KindOf<Value>();
        }();
        return AddMethod(name, kind, method, [](Sys::Object& object, const Engine::Method& self, const Argument& argument) {
            auto function = Restore<void (Owner::*)(A)>(self);
            if constexpr (isObject) {
                const auto* reference = std::get_if<Ref<Sys::Object>>(&argument);
                (static_cast<T&>(object).*function)(Cast<std::remove_pointer_t<Value>>(reference ? reference->Get() : nullptr));
            } else {
                const auto* value = std::get_if<Value>(&argument);
                (static_cast<T&>(object).*function)(value ? *value : Value{});
            }
        });
    }

    // Adding a T to an object first adds a missing U.
    template <class U> TypeBuilder& Requires() {
        type->required.push_back(&U::StaticType());
        return *this;
    }
    // Adding a second T logs an error and returns the first.
    TypeBuilder& OnePerObject() {
        type->onePerObject = true;
        return *this;
    }

    // `BeforeStore` is called before fields are written or copied, `AfterRestore` when they have been read or copied. The base's come, too.
    template <auto F> TypeBuilder& BeforeStore() {
        type->beforeStore = [](Sys::Object& object) {
            (static_cast<T&>(object).*F)();
            if (const auto base = T::Super::StaticType().beforeStore) base(object);
        };
        return *this;
    }
    template <auto F> TypeBuilder& AfterRestore() {
        type->afterRestore = [](Sys::Object& object) {
            if (const auto base = T::Super::StaticType().afterRestore) base(object);
            (static_cast<T&>(object).*F)();
        };
        return *this;
    }
    // Takes the bytes of a picture, mesh or sound, which content stores behind the fields: as `StoredData`, or as a span that is valid only
    // during the call.
    template <auto F> TypeBuilder& Data() {
        type->takeData = [](Sys::Object& object, const StoredData& data) {
            if constexpr (std::is_invocable_v<decltype(F), T&, const StoredData&>)
                (static_cast<T&>(object).*F)(data);
            else
                (static_cast<T&>(object).*F)(data.bytes);
        };
        return *this;
    }

private:
    std::vector<Engine::Field>& fields;
    Type* type;

    template <class F>
    TypeBuilder& AddMethod(std::string_view name, std::optional<Kind> argument, F function,
                           void (*call)(Sys::Object&, const Engine::Method&, const Argument&)) {
        static_assert(sizeof(F) == sizeof(Engine::Method::function));
        Engine::Method method{name, argument, call, {}};
        std::memcpy(method.function.data(), &function, sizeof(F));
        type->methods.push_back(method);
        return *this;
    }
    template <class F> static F Restore(const Engine::Method& method) {
        F function;
        std::memcpy(&function, method.function.data(), sizeof(F));
        return function;
    }
};

template <class T> const std::vector<Field>& FieldsOf() {
    static const std::vector<Field> fields = [] {
        std::vector<Field> list;
        TypeBuilder<T> builder(list, nullptr);
        T::Describe(builder);
        return list;
    }();
    return fields;
}

// Remembers where a plain interface lies in the objects of each type, because `dynamic_cast` takes far longer.
class InterfaceOffsets {
public:
    constexpr explicit InterfaceOffsets(void* (*cast)(Sys::Object&)) : cast(cast) {}

    void* In(Sys::Object& object) {
        const uint32_t type = object.GetType().Number();
        const int32_t offset = type < offsets.size() ? offsets[type] : Unknown;
        return offset == Unknown ? Ask(object) : offset == Lacking ? nullptr : reinterpret_cast<char*>(&object) + offset;
    }

private:
    enum { Unknown = 0, Lacking = -1 }; // `Object` itself lies at 0
    void* (*cast)(Sys::Object&);
    std::vector<int32_t> offsets; // by type number

    void* Ask(Sys::Object& object);
};
template <class T> inline constinit InterfaceOffsets offsetsOf([](Sys::Object& object) -> void* { return dynamic_cast<T*>(&object); });

// The object as a T, which may be a described type or a plain interface; null if it is neither.
template <class T> T* Cast(Sys::Object* object) {
    if (!object) return nullptr;
    if constexpr (std::is_base_of_v<Sys::Object, T>)
        return object->GetType().Is(T::StaticType()) ? static_cast<T*>(object) : nullptr;
    else
        return static_cast<T*>(offsetsOf<T>.In(*object));
}
template <class T> T* Cast(const Ref<Sys::Object>& object) { return Cast<T>(object.Get()); }

template <class T> struct TypeSetup {
    static constexpr Ref<Sys::Object> (*Creator())() {
        if constexpr (std::is_abstract_v<T> || !TypeAccess::CanConstruct<T>())
            return nullptr;
        else
            return [] { return Ref<Sys::Object>(New<T>()); };
    }
    static void Describe(Type& type) {
        // Areas with virtual callbacks note here which of them T overrides, in its base and in an interface.
        if constexpr (requires { T::template NoteCallbacks<T>(type); }) T::template NoteCallbacks<T>(type);
        if constexpr (requires { T::template NoteInterface<T>(type); }) T::template NoteInterface<T>(type);
        TypeBuilder<T> builder(type.fields, &type);
        TypeAccess::Describe(builder);
    }
};

} // namespace Engine

// Registers a class with ENGINE_TYPE and lists its authored fields. Once, in its source file:
//     ENGINE_DESCRIBE(CameraShake) { type.Field("distance", &CameraShake::distance); }
#define ENGINE_DESCRIBE(T)                                                                                                                 \
    ::Engine::Type T::staticType(::TypeNames::CppName<T>(), &T::Super::StaticType(), ::Engine::TypeSetup<T>::Creator(),                    \
                                 &::Engine::TypeSetup<T>::Describe);                                                                       \
    void T::Describe([[maybe_unused]] ::Engine::TypeBuilder<T>& type)
