#include "script/Enumerations.h"

#include "engine/object/Type.h"
#include "engine/platform/Debug.h"
#include "script/ClassTable.h"
#include "script/Lua.h"

namespace Script {

ENGINE_DESCRIBE(EnumerationValue) {}

std::string EnumerationValue::ToString() const {
    const char* name = type.table ? type.table->NameOf(number) : nullptr;
    return name ? name : std::to_string(number);
}

bool EnumerationValue::Is(const Sys::Object& object, const ValueType& type) {
    return &object.GetType() == &StaticType() && &static_cast<const EnumerationValue&>(object).type == &type;
}

int64_t ReadEnumeration(lua_State* state, int at, const Parameter& wanted) {
    const Handle* handle = Handle::At(state, at);
    const Sys::Object* object = handle ? handle->object.Get() : nullptr;
    if (!object || !EnumerationValue::Is(*object, *wanted.value)) RaiseWrong(state, at, wanted.value->Name(), true);
    return static_cast<const EnumerationValue*>(object)->number;
}

static void PushValuesOf(lua_State* state, const ValueType& type) {
    PushKept(state, kept.enumerations);
    lua_pushlightuserdata(state, const_cast<ValueType*>(&type));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        if (!type.fullName) Engine::Debug::LogError("[Script]no full name is known for the enumeration " + type.Name());
        lua_pop(state, 1);
        lua_newtable(state);
        lua_pushlightuserdata(state, const_cast<ValueType*>(&type));
        lua_pushvalue(state, -2);
        lua_rawset(state, -4);
    }
    lua_remove(state, -2);
}

int PushEnumeration(lua_State* state, int64_t value, const ValueType& type) {
    PushValuesOf(state, type);
    lua_pushnumber(state, static_cast<double>(value));
    lua_rawget(state, -2);
    if (lua_isnil(state, -1)) {
        lua_pop(state, 1);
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
