/*
 * Turns the C++ type of an authored field into a description that code can use at run time without
 * knowing that type. `ValueTypeOf` builds one `ValueType` for each C++ type: `KindOf` picks the
 * kind at compile time, and `ValueDetails` adds what that kind needs or corrects the kind.
 * Containers point to the description of their elements and records to a list of `Field`, so
 * descriptions nest. A `Field` joins such a description to a name and a place in the owner.
 */
#pragma once

#include "engine/object/Object.h"
#include "engine/object/maths/AnimationCurve.h"
#include "engine/object/maths/Bounds.h"
#include "engine/object/maths/Color.h"
#include "engine/object/maths/Gradient.h"
#include "engine/object/maths/LayerMask.h"
#include "engine/object/maths/Matrix4x4.h"
#include "engine/object/maths/Rect.h"

#include <array>
#include <string_view>
#include <vector>

// What loading, storing, copying and the developer tools know of the C++ types of authored fields.

// Outside of `Engine`, as the compiler leaves out the namespace that it stands in.
namespace TypeNames {
template <class T> constexpr std::string_view CppName() {
    constexpr std::string_view text = __PRETTY_FUNCTION__; // "... CppName() [with T = Client::CameraShake; ...]"
    constexpr size_t start = text.find("T = ") + 4;
    // The name ends at ';' where the compiler lists more after T, else at ']'. The result is a
    // view into a static string, so types and enumerations may keep it for the whole process.
    return text.substr(start, text.find_first_of(";]", start) - start);
}
} // namespace TypeNames

namespace Engine {

// A declaration is enough here, as `std::is_base_of` needs just the derived class to be complete.
class EngineEventBase;

// `KindOf` yields all of these but Reference, WeakReference, List and Array, which the
// specialisations of `ValueDetails` set.
enum class Kind : uint8_t {
    Bool, Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double, Text,
    Vector2, Vector3, Vector4, Quaternion, Matrix4x4, Color, Color32, Rect, RectOffset, Bounds, Ray, Plane, LayerMask,
    AnimationCurve, Gradient, Record,  // structs with fields of their own; the first two have a text form besides
    Enumeration, Reference, WeakReference, Event,
    List, Array,                       // std::vector; std::array
};

struct Enumeration {
    struct Value {
        std::string_view name;
        int64_t number;
    };
    std::string_view name;      // without namespace
    std::string fullName;       // "Engine.LogType"
    std::vector<Value> values;  // in the order in which ENGINE_ENUM lists them

    Enumeration(std::string_view cppName, std::string_view names, std::vector<int64_t> numbers);
    const Value* Find(std::string_view name) const;
    const Value* Find(int64_t number) const;
};

// Names the values of an enumeration. Write it after the enumeration, in the same namespace; for one inside a class, after the class.
#define ENGINE_ENUM(E, ...)                                                                                                                  \
    [[maybe_unused]] inline const ::Engine::Enumeration& EnumerationOf(E*) {                                                                 \
        using enum E;                                                                                                                        \
        static const ::Engine::Enumeration enumeration = ::Engine::MakeEnumeration<E>(#__VA_ARGS__, {__VA_ARGS__});                          \
        return enumeration;                                                                                                                  \
    }

// Both arguments come from the same macro list, so the n-th name belongs to the n-th value.
template <class E> Enumeration MakeEnumeration(std::string_view names, std::initializer_list<E> values) {
    std::vector<int64_t> numbers;
    for (E value : values) numbers.push_back(static_cast<int64_t>(value));
    return Enumeration(TypeNames::CppName<E>(), names, std::move(numbers));
}

// Defines `EnumerationOf(WrapMode*)`, whose table is built at the first call. The list serves
// twice, as text and as values, which is why it holds bare names.
ENGINE_ENUM(WrapMode, Default, Clamp, Loop, PingPong, ClampForever)

struct Field;

struct ValueType {
    // Element i lies at `first` plus i times the size of the element type. Resizing the list makes
    // `first` invalid.
    struct Items {
        void* first;
        size_t count;
    };

    Kind kind;
    uint32_t size;                                        // of one value in memory
    bool plain;                                           // holds no memory of its own: may be copied byte by byte
    // Both pointers must be to values of exactly the described type, and `to` must already be
    // constructed, as this assigns.
    void (*assign)(void* to, const void* from);
    const ValueType* element = nullptr;                   // List, Array
    Items (*items)(void* list) = nullptr;                 // List, Array
    void (*resize)(void* list, size_t count) = nullptr;   // List
    const std::vector<Field>* fields = nullptr;           // Record, AnimationCurve, Gradient
    const Enumeration* enumeration = nullptr;             // Enumeration
    const Type* type = nullptr;                           // References: what the object must be
    Sys::Object* (*get)(const void* reference) = nullptr; // References: null when destroyed
    void (*set)(void* reference, Sys::Object*) = nullptr; // References: of the right type, or null
};

struct Field {
    std::string_view name;
    const ValueType* type;
    // Derived types take over the offsets measured in their base. That works because the base lies
    // at the start of the object.
    uint32_t offset;  // from the start of the object or record

    void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
    const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

// The fields of a struct with a static `Describe(TypeBuilder<T>&)`.
template <class T> const std::vector<Field>& FieldsOf();

// The order of the tests matters: bool is an integral type as well and would end as UInt8 if it
// were not caught first. Whatever matches nothing becomes a Record, also references and
// containers, whose kind is replaced later. A type that has no `Describe` and no specialisation
// then fails to compile in `FieldsOf`.
template <class T> consteval Kind KindOf() {
    if constexpr (std::is_same_v<T, bool>) return Kind::Bool;
    else if constexpr (std::is_enum_v<T>) return Kind::Enumeration;
    else if constexpr (std::is_integral_v<T>) {
        constexpr bool isSigned = std::is_signed_v<T>;
        // Size and sign decide, not the name of the type: `long` and `long long` are both Int64
        // where both have 8 bytes.
        if (sizeof(T) == 1) return isSigned ? Kind::Int8 : Kind::UInt8;
        if (sizeof(T) == 2) return isSigned ? Kind::Int16 : Kind::UInt16;
        if (sizeof(T) == 4) return isSigned ? Kind::Int32 : Kind::UInt32;
        return isSigned ? Kind::Int64 : Kind::UInt64;
    } else if constexpr (std::is_same_v<T, float>) return Kind::Float;
    else if constexpr (std::is_same_v<T, double>) return Kind::Double;
    else if constexpr (std::is_same_v<T, std::string>) return Kind::Text;
    else if constexpr (std::is_same_v<T, Vector2>) return Kind::Vector2;
    else if constexpr (std::is_same_v<T, Vector3>) return Kind::Vector3;
    else if constexpr (std::is_same_v<T, Vector4>) return Kind::Vector4;
    else if constexpr (std::is_same_v<T, Quaternion>) return Kind::Quaternion;
    else if constexpr (std::is_same_v<T, Matrix4x4>) return Kind::Matrix4x4;
    else if constexpr (std::is_same_v<T, Color>) return Kind::Color;
    else if constexpr (std::is_same_v<T, Color32>) return Kind::Color32;
    else if constexpr (std::is_same_v<T, Rect>) return Kind::Rect;
    else if constexpr (std::is_same_v<T, RectOffset>) return Kind::RectOffset;
    else if constexpr (std::is_same_v<T, Bounds>) return Kind::Bounds;
    else if constexpr (std::is_same_v<T, Ray>) return Kind::Ray;
    else if constexpr (std::is_same_v<T, Plane>) return Kind::Plane;
    else if constexpr (std::is_same_v<T, LayerMask>) return Kind::LayerMask;
    else if constexpr (std::is_same_v<T, AnimationCurve>) return Kind::AnimationCurve;
    else if constexpr (std::is_same_v<T, Gradient>) return Kind::Gradient;
    else if constexpr (std::is_base_of_v<EngineEventBase, T>) return Kind::Event;
    else return Kind::Record;
}

// Fills what only one kind of value has.
template <class T> struct ValueDetails {
    static void Add(ValueType& value) {
        // The null pointer just selects the overload by its type. Lookup finds it through the
        // namespace of the enumeration, so ENGINE_ENUM has to stand there.
        if constexpr (KindOf<T>() == Kind::Enumeration) value.enumeration = &EnumerationOf(static_cast<T*>(nullptr));
        if constexpr (KindOf<T>() == Kind::Record || KindOf<T>() == Kind::AnimationCurve || KindOf<T>() == Kind::Gradient)
            value.fields = &FieldsOf<T>();
    }
};

template <class T> const ValueType& ValueTypeOf() {
    // Built once at first use, so pointers to it can be kept. A record must not contain itself,
    // not even through a list: describing it would enter this initialisation again while it runs.
    // A reference to its own class is fine, as that takes just the address of the `Type`.
    static const ValueType type = [] {
        // A `Ref` has a copy constructor that counts, so it is not `plain` and has to be copied by
        // `assign`. A `std::array<float, 3>` is plain, with a size of 12.
        ValueType value{KindOf<T>(), sizeof(T), std::is_trivially_copyable_v<T>,
                        [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }};
        // Must follow the line above, as it may overwrite the kind given there.
        ValueDetails<T>::Add(value);
        return value;
    }();
    return type;
}

template <template <class> class R, class T> void AddReferenceDetails(ValueType& value, Kind kind) {
    value.kind = kind;
    value.type = &T::StaticType();
    value.get = [](const void* reference) -> Sys::Object* { return static_cast<const R<T>*>(reference)->Get(); };
    // The cast is unchecked, so the caller compares the object with `type` first. The new object
    // is held before the old one is let go, so setting the same object again cannot end it.
    value.set = [](void* reference, Sys::Object* object) { *static_cast<R<T>*>(reference) = static_cast<T*>(object); };
}
template <class T> struct ValueDetails<Ref<T>> {
    static void Add(ValueType& value) { AddReferenceDetails<Ref, T>(value, Kind::Reference); }
};
template <class T> struct ValueDetails<WeakRef<T>> {
    static void Add(ValueType& value) { AddReferenceDetails<WeakRef, T>(value, Kind::WeakReference); }
};

template <class T> struct ValueDetails<std::vector<T>> {
    static_assert(!std::is_same_v<T, bool>, "std::vector<bool> has no elements to point at: use std::vector<uint8_t>");
    static void Add(ValueType& value) {
        value.kind = Kind::List;
        // Recursion describes nested lists: for `std::vector<std::vector<int>>` the element is a
        // List whose own element is Int32.
        value.element = &ValueTypeOf<T>();
        value.items = [](void* list) {
            auto& items = *static_cast<std::vector<T>*>(list);
            return ValueType::Items{items.data(), items.size()};
        };
        // Added elements are value-initialised, and surplus ones at the end are destroyed.
        value.resize = [](void* list, size_t count) { static_cast<std::vector<T>*>(list)->resize(count); };
    }
};
template <class T, size_t Count> struct ValueDetails<std::array<T, Count>> {
    static void Add(ValueType& value) {
        value.kind = Kind::Array;
        value.element = &ValueTypeOf<T>();
        // The elements of a `std::array` start at its own address. `resize` stays null, as the
        // count is part of the type.
        value.items = [](void* array) { return ValueType::Items{array, Count}; };
    }
};

}  // namespace Engine
