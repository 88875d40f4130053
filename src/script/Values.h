#pragma once

#include "engine/object/Object.h"

#include <cstdint>
#include <string>
#include <string_view>

struct lua_State;

// Ordinary functions that move values between scripts and native code. The templates of Conversion.h call them.

namespace Engine {
class DelegateList;
struct Enumeration;
} // namespace Engine

namespace Script {

struct Class;
struct Parameter;
class Reference;

enum class Kind : uint8_t {
    Nothing, // as result
    Bool,
    Number,
    Int64,
    Text,
    Vector2,
    Vector3,
    Vector4,
    Quaternion,
    Color,
    Ray,
    Bounds,
    LayerMask,
    Enumeration,
    Struct,
    Object,
    Type,
    Array,
    Bytes,
    Delegate,
    Function,
    Table,
    Any,
    Optional, // nil or the element
    Rest,     // all arguments that are left
    Out,      // holds anything and is not read; the value follows the result
};

// A struct or a delegate type. Classes of objects have an `Engine::Type` instead, enumerations the type made by ENGINE_ENUM.
struct ValueType {
    using Code = void (*)();

    const char* compilerText;              // holds the C++ name
    Code (*callsScript)() = nullptr;       // of delegates: what an entry with a script function calls; the same for all of one signature
    Code (*doesNothing)() = nullptr;       // of delegates: a plain function
    const Parameter* parameters = nullptr; // of delegates: the result's first
    uint8_t count = 0;                     // of delegates: parameters without the result
    bool isNamed = false;                  // of delegates: a type of its own, not just a signature
    const char* fullName = nullptr;        // as scripts know it, if they do
    const Class* table = nullptr;

    std::string Name() const;
};

// The type of a parameter or result.
struct Parameter {
    Kind kind;
    const Engine::Type& (*type)() = nullptr; // Object
    bool isNeeded = false;                   // Object: null is an error
    const ValueType* value = nullptr;        // Struct, Delegate
    const Parameter* element = nullptr;      // Array, Optional, Out
    const Engine::Enumeration& (*enumeration)() = nullptr;

    bool operator==(const Parameter&) const = default;
};

// The error for a value of the wrong kind: "number expected, got table".
struct WrongValue : std::runtime_error {
    int at; // index on the script's stack

    WrongValue(int at, const std::string& text) : std::runtime_error(text), at(at) {}
};

// Reading raises `WrongValue`. Indices count from 1 or, below zero, from the top of the stack.
bool ReadBool(lua_State* state, int at);
double ReadNumber(lua_State* state, int at);
int32_t ReadInt(lua_State* state, int at);
uint32_t ReadUInt(lua_State* state, int at);
int64_t ReadInt64(lua_State* state, int at);
uint64_t ReadUInt64(lua_State* state, int at);
std::string_view ReadText(lua_State* state, int at); // valid while the value is on the stack
void ReadNumbers(lua_State* state, int at, Kind kind, void* value);
int64_t ReadEnumeration(lua_State* state, int at, const Engine::Enumeration& wanted);
const void* ReadStruct(lua_State* state, int at, const Parameter& wanted);
Sys::Object* ReadObject(lua_State* state, int at, const Engine::Type& wanted,
                        bool isNeeded = false); // else null for nil and destroyed objects
const Engine::Type* ReadType(lua_State* state, int at);
Engine::DelegateList ReadDelegate(lua_State* state, int at, const Parameter& wanted);
std::string_view ReadBytes(lua_State* state, int at); // valid while the value is on the stack
Reference ReadReference(lua_State* state, int at, Kind kind);
int ReadLength(lua_State* state, int at);                     // of an array object or a list
void PushElement(lua_State* state, int at, int index);        // from 0
bool IsNil(lua_State* state, int at);                         // nothing, or a missing object
bool Fits(lua_State* state, int at, const Parameter& wanted); // strict: numeric text is text
int CountOf(lua_State* state);                                // values on the stack
void Drop(lua_State* state, int count = 1);

// These return the number of values pushed.
int PushNothing(lua_State* state);
int PushBool(lua_State* state, bool value);
int PushNumber(lua_State* state, double value);
int PushInt64(lua_State* state, int64_t value);
int PushUInt64(lua_State* state, uint64_t value);
int PushText(lua_State* state, std::string_view value);
int PushNumbers(lua_State* state, Kind kind, const void* value);
int PushEnumeration(lua_State* state, int64_t value, const Engine::Enumeration& type);
int PushObject(lua_State* state, const Sys::Object* object);
int PushType(lua_State* state, const Engine::Type& type);
int PushDelegate(lua_State* state, const Engine::DelegateList& list, const ValueType& type);
int PushReference(lua_State* state, const Reference& reference);

// `PlainTable` uses these.
void PushNewTable(lua_State* state);
void SetField(lua_State* state, const char* name); // takes the value from the top

// A struct that a script holds: a value of its own or, as with events of controls, a part of an object.
class Box : public Sys::Object {
    ENGINE_TYPE(Box, Sys::Object)

public:
    const ValueType& valueType;
    void* const value;
    const Engine::Ref<Sys::Object> owner; // of a part

    bool IsThere() const { return !owner.Address() || owner; }

    static const Box* Of(const Sys::Object* object) { // null if it is something else
        return object && &object->GetType() == &StaticType() ? static_cast<const Box*>(object) : nullptr;
    }

protected:
    Box(const ValueType& valueType, void* value, Sys::Object* owner = nullptr) : valueType(valueType), value(value), owner(owner) {}
};
int PushPart(lua_State* state, Sys::Object& owner, void* value, const ValueType& type);

// A native list that a script holds. Indices start at 0.
class Array : public Sys::Object {
    ENGINE_TYPE(Array, Sys::Object)

public:
    virtual int GetLength() const = 0;
    virtual size_t GetSize() const = 0; // in bytes
    virtual void Push(lua_State* state, int index) const = 0;
    virtual void Set(lua_State* state, int index, int at) = 0;
    virtual const Parameter& Element() const = 0;
    virtual std::string_view Bytes() const { return {}; } // of byte arrays
};

// Iterates over a native list: `while e:MoveNext() do ... e.Current`.
class Enumerator final : public Sys::Object {
    ENGINE_TYPE(Enumerator, Sys::Object)

public:
    const Engine::Ref<Array> array;
    int index = -1;

    bool MoveNext() { return ++index < array->GetLength(); }

private:
    friend struct Engine::TypeAccess;
    explicit Enumerator(Engine::Ref<Array> array) : array(std::move(array)) {}
};

} // namespace Script
