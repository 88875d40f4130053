#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"
#include "script/Lua.h"

#include <optional>

// Objects that the runtime itself hands to scripts.

namespace Script {

template <> struct Conversion<StackValue> {
    static constexpr Parameter parameter{Kind::Any};
    static StackValue Read(lua_State* state, int at, const Parameter&) { return {state, at}; }
    static int Push(lua_State* state, const StackValue& value, const Parameter&) { return lua_pushvalue(state, value.at), 1; }
};
inline StackValue Top() { return {running, lua_gettop(running)}; }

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

// A delegate as a value. Its script functions may refer to what keeps it, which only Lua's collector can see. So they are in the
// environment of its handle, until native code takes the delegate as an object.
class DelegateObject final : public Sys::Object {
    ENGINE_TYPE(DelegateObject, Sys::Object)

public:
    const ValueType& type;

    static int Push(lua_State* state, const Engine::DelegateList& list, const ValueType& type);
    Engine::DelegateList List() const { return kept ? *kept : ListOfHandle(); }
    void Keep() { kept = List(); } // from now on it holds its functions itself

    bool Equals(const Sys::Object& other) const override;
    static bool Fits(const Sys::Object& object, const ValueType& wanted);

private:
    friend struct Engine::TypeAccess;
    std::vector<Engine::DelegateList::Entry> entries; // those of scripts without their targets
    std::optional<Engine::DelegateList> kept;

    explicit DelegateObject(const ValueType& type) : type(type) {}
    Engine::DelegateList ListOfHandle() const;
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
