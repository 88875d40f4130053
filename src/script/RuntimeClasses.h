#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"
#include "script/Lua.h"

// Objects that the runtime itself hands to scripts.

namespace Script {

template <> struct Conversion<StackValue> {
    static constexpr Parameter parameter{Kind::Any};
    static StackValue Read(lua_State* state, int at, const Parameter&) { return {state, at}; }
    static int Push(lua_State* state, const StackValue& value, const Parameter&) { return lua_pushvalue(state, value.at), 1; }
};

// The result of `typeof` and `GetType`.
class TypeObject final : public Sys::Object {
    ENGINE_TYPE(TypeObject, Sys::Object)

public:
    const Engine::Type* const type; // null for structs
    const ValueType* const value;   // null for others

    std::string ToString() const override { return type ? std::string(type->fullName) : value->Name(); }
    bool Equals(const Sys::Object& other) const override;

private:
    friend struct Engine::TypeAccess;
    explicit TypeObject(const Engine::Type* type, const ValueType* value = nullptr) : type(type), value(value) {}
};

// A delegate as a value.
class DelegateObject final : public Sys::Object {
    ENGINE_TYPE(DelegateObject, Sys::Object)

public:
    const Engine::DelegateList list;
    const ValueType& type;

    bool Equals(const Sys::Object& other) const override;
    static bool Fits(const Sys::Object& object, const ValueType& wanted);

private:
    friend struct Engine::TypeAccess;
    DelegateObject(Engine::DelegateList list, const ValueType& type) : list(std::move(list)), type(type) {}
};

// The result of reading an event. It only serves to add and remove functions.
class EventMarker final : public Sys::Object {
    ENGINE_TYPE(EventMarker, Sys::Object)

public:
    const Member& event;

private:
    friend struct Engine::TypeAccess;
    explicit EventMarker(const Member& event) : event(event) {}
};

// The result of adding to an event or removing from it. It only serves to be assigned to the event.
class EventRequest final : public Sys::Object {
    ENGINE_TYPE(EventRequest, Sys::Object)

public:
    const Member& event;
    const bool adds;
    const Engine::DelegateList list;
    const Reference function; // removed with any table

private:
    friend struct Engine::TypeAccess;
    EventRequest(const Member& event, bool adds, Engine::DelegateList list, Reference function)
        : event(event), adds(adds), list(std::move(list)), function(std::move(function)) {}
};

// Returns the list without the first entry that calls the function.
Engine::DelegateList Without(const Engine::DelegateList& list, const Reference& function);

} // namespace Script
