#pragma once

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"
#include "script/Lua.h"

// Objects that the runtime itself gives to scripts.

namespace Script {

template <> struct Conversion<StackValue> {
    static constexpr Parameter parameter{Kind::Any};
    static StackValue Read(lua_State* state, int at, const Parameter&) { return {state, at}; }
    static int Push(lua_State* state, const StackValue& value, const Parameter&) { return lua_pushvalue(state, value.at), 1; }
};

// What `typeof` and `GetType` give.
class TypeObject final : public Sys::Object {
    ENGINE_TYPE(TypeObject, Sys::Object)

public:
    const Engine::Type* const type; // none of structs
    const ValueType* const value;   // none of others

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

// What reading an event gives: only good for adding and taking away.
class EventMarker final : public Sys::Object {
    ENGINE_TYPE(EventMarker, Sys::Object)

public:
    const Member& event;

private:
    friend struct Engine::TypeAccess;
    explicit EventMarker(const Member& event) : event(event) {}
};

// What adding to an event and taking away from it gives: only good for assigning it to the event.
class EventRequest final : public Sys::Object {
    ENGINE_TYPE(EventRequest, Sys::Object)

public:
    const Member& event;
    const bool adds;
    const Engine::DelegateList list;
    const Reference function; // taken away whatever its table

private:
    friend struct Engine::TypeAccess;
    EventRequest(const Member& event, bool adds, Engine::DelegateList list, Reference function)
        : event(event), adds(adds), list(std::move(list)), function(std::move(function)) {}
};

// Without the first entry that calls the function.
Engine::DelegateList Without(const Engine::DelegateList& list, const Reference& function);

} // namespace Script
