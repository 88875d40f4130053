/*
 * Chooses at compile time how each C++ type crosses between native code and scripts. Conversion<T>
 * is the centre: its `parameter` describes the type, Read takes a value from the Lua stack and
 * Push puts one there, while the functions they call do the actual stack work. Optionals and lists
 * pass the work on to the Conversion of what they hold. Signature gathers the descriptions of a
 * function's result and arguments, after Bare has turned each argument type into the one it
 * travels as.
 */
#pragma once

#include "engine/object/text/Format.h"
#include "script/Values.h"

#include <optional>
#include <type_traits>
#include <vector>

namespace Engine {
struct Vector2;
struct Vector3;
struct Vector4;
struct Quaternion;
struct Color;
struct Ray;
struct Bounds;
struct LayerMask;
template <class Signature> class Delegate;
class EngineEventBase;
} // namespace Engine

namespace Script {

template <class T> constexpr const char* CompilerText() { return __PRETTY_FUNCTION__; }
// There is one such object for each T in the whole program, so its address identifies the type;
// BoxOf::Equals compares these addresses.
template <class T> inline ValueType valueType{CompilerText<T>()};

// Types that scripts see as a table of numbers. All other structs are objects for them.
template <class T> inline constexpr Kind formOf = Kind::Struct;
template <> inline constexpr Kind formOf<Engine::Vector2> = Kind::Vector2;
template <> inline constexpr Kind formOf<Engine::Vector3> = Kind::Vector3;
template <> inline constexpr Kind formOf<Engine::Vector4> = Kind::Vector4;
template <> inline constexpr Kind formOf<Engine::Quaternion> = Kind::Quaternion;
template <> inline constexpr Kind formOf<Engine::Color> = Kind::Color;
template <> inline constexpr Kind formOf<Engine::Ray> = Kind::Ray;
template <> inline constexpr Kind formOf<Engine::Bounds> = Kind::Bounds;
template <> inline constexpr Kind formOf<Engine::LayerMask> = Kind::LayerMask;

template <class T> class BoxOf final : public Box {
public:
    using Self = BoxOf;
    T held;

    // The base gets the address of held before held is constructed, so its constructor may store
    // the address but not read through it. Script:: is needed because the bare name finds the
    // base's member.
    explicit BoxOf(T from) : Box(Script::valueType<T>, &held), held(std::move(from)) {}
    bool Equals(const Sys::Object& other) const override {
        // Two boxes are equal if they hold the same type and its == says so. For a type without ==
        // a box equals only itself.
        const Box* box = Box::Of(&other);
        if (!box || &box->valueType != &valueType) return false;
        if constexpr (requires(const T& a) {
                          { a == a } -> std::convertible_to<bool>;
                      })
            return held == *static_cast<const T*>(box->value);
        else
            return this == box;
    }
    // Prefers the type's own ToString, then an AppendValue overload by way of Engine::ToText, and
    // falls back to the type's name, so a struct with neither still compiles.
    std::string ToString() const override {
        if constexpr (requires(const T& value) {
                          { value.ToString() } -> std::convertible_to<std::string>;
                      })
            return held.ToString();
        else if constexpr (requires(std::string & text, const T& value) { AppendValue(text, value, std::string_view()); })
            return Engine::ToText(held);
        else
            return Script::valueType<T>.Name();
    }
};

// How values of a C++ type travel: the parameter that takes one, reading from the stack, and pushing. This is the general form, for
// structs. A type that scripts get as a plain table has a specialisation beside its table:
//     template <> struct Script::Conversion<RaycastHit> {
//         static constexpr Parameter parameter{Kind::Table};
//         static int Push(lua_State* state, const RaycastHit& hit, const Parameter&) {
//             return PlainTable(state).Set("point", hit.point).Set("distance", hit.distance).Count();
//         }
//     };
template <class T> struct Conversion {
    static constexpr Parameter parameter = [] {
        if constexpr (formOf<T> == Kind::Struct)
            return Parameter{Kind::Struct, nullptr, false, &valueType<T>};
        else
            return Parameter{formOf<T>};
    }();
    // Copies the struct out of what the script holds. The number forms need a T with a default
    // constructor, which ReadNumbers then fills.
    static T Read(lua_State* state, int at, const Parameter& wanted) {
        if constexpr (formOf<T> == Kind::Struct)
            return *static_cast<const T*>(ReadStruct(state, at, wanted));
        else {
            T value;
            ReadNumbers(state, at, formOf<T>, &value);
            return value;
        }
    }
    // The box holds a copy, so a script that changes it leaves the native value alone; PartOf is
    // the way to share one.
    static int Push(lua_State* state, const T& value, const Parameter&) {
        if constexpr (formOf<T> == Kind::Struct)
            return PushObject(state, Engine::New<BoxOf<T>>(value).Get());
        else
            return PushNumbers(state, formOf<T>, &value);
    }
};

// bool is an integral type of one byte, so without this specialisation it would match the number
// form below.
template <> struct Conversion<bool> {
    static constexpr Parameter parameter{Kind::Bool};
    static bool Read(lua_State* state, int at, const Parameter&) { return ReadBool(state, at); }
    static int Push(lua_State* state, bool value, const Parameter&) { return PushBool(state, value); }
};
template <class T>
requires std::is_floating_point_v<T> ||(std::is_integral_v<T> && sizeof(T) <= 4) struct Conversion<T> {
    static constexpr Parameter parameter{Kind::Number};
    // uint32_t has a reader of its own, since values from 2147483648 on do not fit an int.
    static T Read(lua_State* state, int at, const Parameter&) {
        if constexpr (std::is_floating_point_v<T>)
            return static_cast<T>(ReadNumber(state, at));
        else if constexpr (std::is_same_v<T, uint32_t>)
            return ReadUInt(state, at);
        else
            return static_cast<T>(ReadInt(state, at));
    }
    static int Push(lua_State* state, T value, const Parameter&) { return PushNumber(state, value); }
};
template <class T>
requires std::is_integral_v<T> &&(sizeof(T) == 8) struct Conversion<T> {
    // Lua's numbers are doubles, which hold each integer exactly only up to 2^53: 9007199254740993
    // would become 9007199254740992. Hence 64-bit integers have a kind and functions of their own.
    static constexpr Parameter parameter{Kind::Int64};
    static T Read(lua_State* state, int at, const Parameter&) {
        if constexpr (std::is_signed_v<T>)
            return ReadInt64(state, at);
        else
            return ReadUInt64(state, at);
    }
    static int Push(lua_State* state, T value, const Parameter&) {
        if constexpr (std::is_signed_v<T>)
            return PushInt64(state, value);
        else
            return PushUInt64(state, value);
    }
};
template <class T>
requires std::is_enum_v<T>
struct Conversion<T> {
    static const Engine::Enumeration& Type() { return EnumerationOf(static_cast<T*>(nullptr)); } // it needs ENGINE_ENUM
    // Holds the function, not its result, so that the description can be constexpr and the
    // enumeration is fetched on use.
    static constexpr Parameter parameter{.kind = Kind::Enumeration, .enumeration = &Type};
    static T Read(lua_State* state, int at, const Parameter& wanted) {
        return static_cast<T>(ReadEnumeration(state, at, wanted.enumeration()));
    }
    static int Push(lua_State* state, T value, const Parameter& given) {
        return PushEnumeration(state, static_cast<int64_t>(value), given.enumeration());
    }
};

template <class T> struct TextConversion {
    static constexpr Parameter parameter{Kind::Text};
    // A std::string copies the characters; a std::string_view only refers to them and must not
    // outlive the text it was read from.
    static T Read(lua_State* state, int at, const Parameter&) { return T(ReadText(state, at)); }
    static int Push(lua_State* state, const T& value, const Parameter&) { return PushText(state, value); }
};
template <> struct Conversion<std::string> : TextConversion<std::string> {};
template <> struct Conversion<std::string_view> : TextConversion<std::string_view> {};
// Without this, const char* would match T* below and ask for char::StaticType. It has no Read, so
// it serves only values on their way to scripts.
template <> struct Conversion<const char*> {
    static constexpr Parameter parameter{Kind::Text};
    static int Push(lua_State* state, const char* value, const Parameter&) { return PushText(state, value); }
};

template <class T> struct Conversion<T*> {
    static constexpr Parameter parameter{Kind::Object, &T::StaticType};
    static T* Read(lua_State* state, int at, const Parameter& wanted) {
        return static_cast<T*>(ReadObject(state, at, wanted.type(), wanted.isNeeded));
    }
    static int Push(lua_State* state, const T* value, const Parameter&) { return PushObject(state, value); }
};
template <template <class> class R, class T> struct ReferenceConversion {
    static constexpr Parameter parameter{Kind::Object, &T::StaticType};
    static R<T> Read(lua_State* state, int at, const Parameter& wanted) {
        return static_cast<T*>(ReadObject(state, at, wanted.type(), wanted.isNeeded));
    }
    static int Push(lua_State* state, const R<T>& value, const Parameter&) { return PushObject(state, value.Get()); }
};
template <class T> struct Conversion<Engine::Ref<T>> : ReferenceConversion<Engine::Ref, T> {};
template <class T> struct Conversion<Engine::WeakRef<T>> : ReferenceConversion<Engine::WeakRef, T> {};

// A parameter that is a reference to an object, which must exist.
template <class T> struct Present {
    T* object;
    // Lets the value be passed straight to a function that takes T&. It does not test for null.
    operator T&() const { return *object; }
};
template <class T> struct Conversion<Present<T>> {
    // The last field sets isNeeded, which Read hands to ReadObject, because the users of a Present
    // dereference it without a test.
    static constexpr Parameter parameter{Kind::Object, &T::StaticType, true};
    static Present<T> Read(lua_State* state, int at, const Parameter& wanted) {
        return {static_cast<T*>(ReadObject(state, at, wanted.type(), wanted.isNeeded))};
    }
    static int Push(lua_State* state, const Present<T>& value, const Parameter&) { return PushObject(state, value.object); }
};
template <> struct Conversion<Present<const Engine::Type>> {
    static constexpr Parameter parameter{Kind::Type};
    static Present<const Engine::Type> Read(lua_State* state, int at, const Parameter&) { return {ReadType(state, at)}; }
    static int Push(lua_State* state, const Present<const Engine::Type>& value, const Parameter&) { return PushType(state, *value.object); }
};

template <class T> struct Conversion<std::optional<T>> {
    // The last field points to the description of T. Read passes it on, so the inner Conversion
    // works with the same description as it would without the optional.
    static constexpr Parameter parameter{Kind::Optional, nullptr, false, nullptr, &Conversion<T>::parameter};
    static std::optional<T> Read(lua_State* state, int at, const Parameter& wanted) {
        if (IsNil(state, at)) return {};
        return Conversion<T>::Read(state, at, *wanted.element);
    }
    static int Push(lua_State* state, const std::optional<T>& value, const Parameter&) {
        return value ? Conversion<T>::Push(state, *value, Conversion<T>::parameter) : PushNothing(state);
    }
};

// The type under which an argument travels. Values travel as themselves; a reference to an object becomes one that must exist.
template <class T> inline constexpr bool isClass = std::is_base_of_v<Sys::Object, T>;
// Keeps Type out of the class test whatever it derives from. isObject lets it in again, so that a
// const Type& still becomes a Present.
template <> inline constexpr bool isClass<const Engine::Type> = false;
template <class T> inline constexpr bool isObject = isClass<T> || std::is_same_v<T, const Engine::Type>;
// By this form const std::string& travels as std::string; by the one below, Thing& travels as
// Present<Thing> if Thing derives from Sys::Object.
template <class A> struct Travelling { using Type = std::remove_cvref_t<A>; };
template <class T>
requires isObject<T>
struct Travelling<T&> {
    using Type = Present<T>;
};
template <class A> using Bare = typename Travelling<A>::Type;
// For a reference to an object this takes the address instead of a copy, so the object must
// outlive the result.
template <class A, class V> Bare<A> Pack(V&& value) {
    if constexpr (std::is_lvalue_reference_v<A> && isObject<std::remove_reference_t<A>>)
        return Bare<A>{&value};
    else
        return Bare<A>(std::forward<V>(value));
}

// Non-const references to anything but objects are results.
template <class A>
inline constexpr bool isOut =
    std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>> && !isObject<std::remove_reference_t<A>>;

template <class R, class... A> struct Signature {
    template <class P> static constexpr Parameter Describe() {
        if constexpr (std::is_void_v<P>)
            return {Kind::Nothing};
        else if constexpr (isOut<P>)
            return {.kind = Kind::Out, .element = &Conversion<Bare<P>>::parameter};
        else
            return Conversion<Bare<P>>::parameter;
    }
    // Place 0 is the result and the arguments follow. bool(const Engine::Ray&, float&) gives Bool,
    // Ray, and Out with Number as its element, since float& is a non-const reference to something
    // that is no object.
    static constexpr Parameter parameters[] = {Describe<R>(), Describe<A>()...};
};

// Pointers in a list own their objects while a script holds the list.
template <class T> struct ElementOf { using Type = T; };
template <class T> struct ElementOf<T*> { using Type = Engine::Ref<T>; };

template <class T> class ArrayOf final : public Array {
public:
    using Self = ArrayOf;
    std::vector<T> items;

    explicit ArrayOf(std::vector<T> items) : items(std::move(items)) {}
    int GetLength() const override { return static_cast<int>(items.size()); }
    size_t GetSize() const override { return items.size() * sizeof(T); }
    void Push(lua_State* state, int index) const override { Conversion<T>::Push(state, items.at(index), Conversion<T>::parameter); }
    void Set(lua_State* state, int index, int at) override { items.at(index) = Conversion<T>::Read(state, at, Conversion<T>::parameter); }
    const Parameter& Element() const override { return Conversion<T>::parameter; }
    // Arrays of other types give an empty view. The view points into items, so it is valid only
    // while the array lives and its storage stays in place.
    std::string_view Bytes() const override {
        if constexpr (std::is_same_v<T, uint8_t>)
            return {reinterpret_cast<const char*>(items.data()), items.size()};
        else
            return {};
    }
};

template <class T> Engine::Ref<Enumerator> Enumerate(const std::vector<T>& list) {
    using Element = typename ElementOf<T>::Type;
    // The enumerator walks a copy, so changes to the list during a script's loop do not disturb
    // it, and pointers become Refs that keep their objects.
    return Engine::New<Enumerator>(Engine::New<ArrayOf<Element>>(std::vector<Element>(list.begin(), list.end())));
}

// `std::vector<uint8_t>` is a byte array, which scripts may also give as text.
template <class T> struct Conversion<std::vector<T>> {
    using Element = typename ElementOf<T>::Type;
    static constexpr bool isBytes = std::is_same_v<T, uint8_t>;
    static constexpr Parameter parameter{isBytes ? Kind::Bytes : Kind::Array, nullptr, false, nullptr, &Conversion<Element>::parameter};
    static std::vector<T> Read(lua_State* state, int at, const Parameter&) {
        if constexpr (isBytes) {
            const std::string_view bytes = ReadBytes(state, at);
            return {bytes.begin(), bytes.end()};
        } else {
            std::vector<T> list(ReadLength(state, at));
            // PushElement leaves the element on top, where CountOf points, and Drop removes it, so
            // the stack does not grow with the list. The element is read as T, not Element, so a
            // raw pointer stays raw.
            for (size_t i = 0; i < list.size(); ++i) {
                PushElement(state, at, static_cast<int>(i));
                list[i] = Conversion<T>::Read(state, CountOf(state), Conversion<T>::parameter);
                Drop(state);
            }
            return list;
        }
    }
    static int Push(lua_State* state, const std::vector<T>& value, const Parameter&) {
        return PushObject(state, Engine::New<ArrayOf<Element>>(std::vector<Element>(value.begin(), value.end())).Get());
    }
};

// A struct that stays a part of its object, so that `group.padding.left = 5` changes the group.
template <class T> struct PartOf {
    Sys::Object& owner;
    T& part;
};
template <class T> struct Conversion<PartOf<T>> {
    static constexpr Parameter parameter = Conversion<T>::parameter;
    // The owner goes along with the address because the part lives inside it. There is no Read: a
    // PartOf only travels towards scripts.
    static int Push(lua_State* state, const PartOf<T>& value, const Parameter&) {
        return PushPart(state, value.owner, &value.part, valueType<T>);
    }
};

class PlainTable {
public:
    explicit PlainTable(lua_State* state) : state(state) { PushNewTable(state); }
    template <class V> PlainTable& Set(const char* name, const V& value) {
        // Push must add exactly one value, which SetField stores and takes off, so that the table
        // is on top again for the next Set.
        Conversion<V>::Push(state, value, Conversion<V>::parameter);
        SetField(state, name);
        return *this;
    }
    int Count() const { return 1; } // of values pushed

private:
    lua_State* state;
};

template <class D>
concept IsDelegate = requires(const D& delegate) {
    delegate.List().Entries();
};
// Only declared here, so a file that converts a delegate without the definition fails to compile
// instead of boxing it as a struct.
template <IsDelegate D> struct Conversion<D>; // Delegates.h

} // namespace Script
