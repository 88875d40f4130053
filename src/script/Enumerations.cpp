/*
 * Gives scripts one object for each enumeration value they meet. PushEnumeration looks the number
 * up in a table kept for its enumeration and creates the EnumerationValue only on the first
 * request, so equal values share a handle. ReadEnumeration goes the other way and accepts only
 * values of the wanted enumeration.
 */
#include "script/Enumerations.h"

#include "engine/object/Type.h"
#include "script/ClassTable.h"
#include "script/Lua.h"

namespace Script {

ENGINE_DESCRIBE(EnumerationValue) {}

std::string EnumerationValue::ToString() const {
    const auto* value = type.Find(number);
    return value ? std::string(value->name) : std::to_string(number);
}

// The exact type match is what permits the cast. Comparing descriptor addresses rejects an equal
// number from another enumeration.
bool EnumerationValue::Is(const Sys::Object& object, const Engine::Enumeration& type) {
    return &object.GetType() == &StaticType() && &static_cast<const EnumerationValue&>(object).type == &type;
}

std::string NameOf(const Engine::Enumeration& type) {
    for (const Class* known : Class::All())
        if (known->enumeration == &type) return known->fullName;
    return type.fullName;
}

int64_t ReadEnumeration(lua_State* state, int at, const Engine::Enumeration& wanted) {
    const Handle* handle = Handle::At(state, at);
    const Sys::Object* object = handle ? handle->object.Get() : nullptr;
    if (!object || !EnumerationValue::Is(*object, wanted)) RaiseWrong(state, at, NameOf(wanted), true);
    return static_cast<const EnumerationValue*>(object)->number;
}

// Leaves only the table of values on the stack, creating it if this enumeration has none yet.
static void PushValuesOf(lua_State* state, const Engine::Enumeration& type) {
    PushKept(state, kept.enumerations);
    lua_pushlightuserdata(state, const_cast<Engine::Enumeration*>(&type));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        lua_newtable(state);
        lua_pushlightuserdata(state, const_cast<Engine::Enumeration*>(&type));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

int PushEnumeration(lua_State* state, int64_t value, const Engine::Enumeration& type) {
    PushValuesOf(state, type);
    lua_pushnumber(state, static_cast<double>(value));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
        // The handle table is weak, but this one holds its values strongly, so the handle stays
        // and later pushes find it.
        PushObject(state, Engine::New<EnumerationValue>(type, value).Get());
        lua_pushnumber(state, static_cast<double>(value));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
    return 1;
}

static void Bind(ClassTable<EnumerationValue>& type) {
    type.Function("ToInt", [](EnumerationValue& value) { return static_cast<double>(value.number); });
}
EXPOSE(ClassTable, EnumerationValue)

} // namespace Script
