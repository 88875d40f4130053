#include "script/Values.h"

#include "engine/object/Delegate.h"
#include "engine/object/Type.h"
#include "engine/object/maths/Maths.h"
#include "script/ClassTable.h"
#include "script/Enumerations.h"
#include "script/Lua.h"
#include "script/PlainMembers.h"
#include "script/RuntimeClasses.h"

#include <array>

namespace Script {

namespace {

constexpr int cdataType = 10; // LuaJIT's own kind of value, which lua.h leaves out

enum Name { X, Y, Z, W, R, G, B, A, Origin, Direction, Center, Extents, Value };
constexpr const char* nameTexts[] = {"x", "y", "z", "w", "r", "g", "b", "a", "origin", "direction", "center", "extents", "value"};

// The form of a struct as a table: numbers, or two vectors.
struct Form {
    const char* type;
    std::array<Name, 4> names;
    int count;
    const char* maker = ""; // how scripts make one of numbers
    bool isWhole = false;   // makes no sense without the last number
    bool isOfVectors = false;
};
constexpr Form forms[] = {
    {"Vector2", {X, Y}, 2, "Vector2.New(x, y)"},
    {"Vector3", {X, Y, Z}, 3, "Vector3.New(x, y, z)"},
    {"Vector4", {X, Y, Z, W}, 4, "Vector4.New(x, y, z, w)"},
    {"Quaternion", {X, Y, Z, W}, 4, "Quaternion.Euler(x, y, z)", true},
    {"Color", {R, G, B, A}, 4, "Color.New(r, g, b, a)", true},
    {"Ray", {Origin, Direction}, 2, "", false, true},
    {"Bounds", {Center, Extents}, 2, "", false, true},
    {"LayerMask", {Value}, 1},
};
int IndexOf(Kind kind) { return static_cast<int>(kind) - static_cast<int>(Kind::Vector2); }
constexpr int vector3 = 1;

// Passes a 64-bit value to and from Lua code, which accesses it through `ffi`.
int64_t sharedWord;

constexpr const char* int64Functions = R"lua(
    local ffi = require "ffi"
    local signed, unsigned = ffi.cast("int64_t*", ...), ffi.cast("uint64_t*", ...)
    local istype, int64, uint64 = ffi.istype, ffi.typeof "int64_t", ffi.typeof "uint64_t"
    local function read(value)
        if istype(int64, value) then signed[0] = value return true end
        if istype(uint64, value) then unsigned[0] = value return true end
        return false
    end
    return read, function() return signed[0] end, function() return unsigned[0] end
)lua";

// Returns whether the value is one of LuaJIT's 64-bit integers. It is then in `sharedWord`.
bool TakeInt64(lua_State* state, int at) {
    if (lua_type(state, at) != cdataType) return false;
    PushKept(state, kept.readInt64);
    lua_pushvalue(state, at < 0 ? at - 1 : at);
    lua_call(state, 1, 1);
    const bool isOne = lua_toboolean(state, -1);
    lua_pop(state, 1);
    return isOne;
}

int PushWord(lua_State* state, int function) {
    PushKept(state, function);
    lua_call(state, 0, 1);
    return 1;
}

// Somebody may have written {1, 2, 3}, or a rotation as a Vector3.
void WarnOfMissing(lua_State* state, const Form& form, unsigned missing) {
    std::string names;
    for (int i = 0; i < form.count; ++i)
        if (missing & 1u << i) names += (names.empty() ? "" : ", ") + std::string(nameTexts[form.names[i]]);
    WarnHere(state, "this table has no " + names + ", which counts as 0. Write " + form.maker);
}

void ReadFloats(lua_State* state, int at, const Form& form, float* values) {
    unsigned missing = 0; // a bit for each
    for (int i = 0; i < form.count; ++i) {
        PushKept(state, kept.names[form.names[i]]);
        lua_rawget(state, at);
        missing |= static_cast<unsigned>(lua_isnil(state, -1)) << i;
        values[i] = static_cast<float>(lua_tonumber(state, -1));
        lua_pop(state, 1);
    }
    if (missing == (1u << form.count) - 1 || (form.isWhole && missing)) WarnOfMissing(state, form, missing);
}

void PushFloats(lua_State* state, int form, const float* values) {
    lua_createtable(state, 0, forms[form].count);
    for (int i = 0; i < forms[form].count; ++i) {
        PushKept(state, kept.names[forms[form].names[i]]);
        lua_pushnumber(state, values[i]);
        lua_rawset(state, -3);
    }
    PushKept(state, kept.forms[form]);
    lua_setmetatable(state, -2);
}

// A plain table may stand for any form.
bool HasFormOf(lua_State* state, int at, Kind kind) {
    if (!lua_istable(state, at)) return false;
    if (!lua_getmetatable(state, at)) return true;
    PushKept(state, kept.forms[IndexOf(kind)]);
    const bool isIt = lua_rawequal(state, -1, -2);
    lua_pop(state, 2);
    return isIt;
}

} // namespace

void MakeValues(lua_State* state) {
    for (int i = 0; i < static_cast<int>(std::size(nameTexts)); ++i) {
        lua_pushstring(state, nameTexts[i]);
        kept.names[i] = Keep(state);
    }
    for (int i = 0; i < static_cast<int>(std::size(forms)); ++i) {
        const Class* natives = Class::Find(forms[i].type);
        if (natives)
            PushClass(state, *natives);
        else
            lua_newtable(state);
        lua_pushvalue(state, -1);
        lua_setglobal(state, forms[i].type);
        PushKept(state, kept.metatables);
        lua_pushvalue(state, -2);
        lua_setfield(state, -2, forms[i].type);
        lua_pop(state, 1);
        kept.forms[i] = Keep(state);
    }
    luaL_loadstring(state, int64Functions);
    lua_pushlightuserdata(state, &sharedWord);
    lua_call(state, 1, 3);
    kept.getUInt64 = Keep(state);
    kept.getInt64 = Keep(state);
    kept.readInt64 = Keep(state);
}

std::string ValueType::Name() const {
    if (fullName) return fullName;
    const std::string_view text = compilerText;
    const size_t start = text.find("T = ") + 4;
    return std::string(text.substr(start, text.find_first_of(";]", start) - start));
}

bool ReadBool(lua_State* state, int at) {
    if (!state) return PlainMembers::words[at][0] != 0;
    if (!lua_isboolean(state, at)) RaiseWrong(state, at, "boolean");
    return lua_toboolean(state, at);
}

double ReadNumber(lua_State* state, int at) {
    if (!state) return PlainMembers::words[at][0];
    const double value = lua_tonumber(state, at);
    if (value == 0 && !lua_isnumber(state, at)) RaiseWrong(state, at, "number");
    return value;
}
int32_t ReadInt(lua_State* state, int at) { return Engine::Maths::ToInt(ReadNumber(state, at)); }
uint32_t ReadUInt(lua_State* state, int at) { return Engine::Maths::ToUInt(ReadNumber(state, at)); }

int64_t ReadInt64(lua_State* state, int at) {
    return TakeInt64(state, at) ? sharedWord : Engine::Maths::Saturate<int64_t>(ReadNumber(state, at));
}
uint64_t ReadUInt64(lua_State* state, int at) {
    if (TakeInt64(state, at)) return static_cast<uint64_t>(sharedWord);
    const double value = ReadNumber(state, at);
    return value < 0 ? static_cast<uint64_t>(Engine::Maths::Saturate<int64_t>(value)) : Engine::Maths::Saturate<uint64_t>(value);
}

std::string_view ReadText(lua_State* state, int at) {
    if (lua_isnil(state, at)) return {};
    size_t length;
    const char* text = lua_tolstring(state, at, &length);
    if (!text) RaiseWrong(state, at, "string");
    return {text, length};
}

std::string_view ReadBytes(lua_State* state, int at) {
    const Handle* handle = Handle::At(state, at);
    const auto* array = handle ? Engine::Cast<Array>(handle->object.Get()) : nullptr;
    if (array && &array->Element() == &Conversion<uint8_t>::parameter) return array->Bytes();
    if (!lua_isstring(state, at)) RaiseWrong(state, at, "byte array");
    return ReadText(state, at);
}

void ReadNumbers(lua_State* state, int at, Kind kind, void* value) {
    const Form& form = forms[IndexOf(kind)];
    if (!state) {
        std::copy_n(PlainMembers::words[at], form.count, static_cast<float*>(value));
        return;
    }
    if (kind == Kind::LayerMask && lua_type(state, at) == LUA_TNUMBER) {
        *static_cast<int32_t*>(value) = ReadInt(state, at);
        return;
    }
    if (!lua_istable(state, at)) RaiseWrong(state, at, form.type);
    auto* floats = static_cast<float*>(value);
    if (kind == Kind::LayerMask) {
        PushKept(state, kept.names[Value]);
        lua_rawget(state, at);
        *static_cast<int32_t*>(value) = Engine::Maths::ToInt(lua_tonumber(state, -1));
        lua_pop(state, 1);
    } else if (form.isOfVectors) {
        for (int i = 0; i < form.count; ++i, floats += 3) {
            PushKept(state, kept.names[form.names[i]]);
            lua_rawget(state, at);
            if (lua_istable(state, -1))
                ReadFloats(state, lua_gettop(state), forms[vector3], floats);
            else
                floats[0] = floats[1] = floats[2] = 0;
            lua_pop(state, 1);
        }
    } else {
        ReadFloats(state, at, form, floats);
    }
}

const void* ReadStruct(lua_State* state, int at, const Parameter& wanted) {
    const Handle* handle = Handle::At(state, at);
    const Box* box = handle ? Box::Of(handle->object.Get()) : nullptr;
    if (!box || &box->valueType != wanted.value) RaiseWrong(state, at, wanted.value->Name(), true);
    if (!box->IsThere()) throw Engine::MissingObject();
    return box->value;
}

Reference ReadReference(lua_State* state, int at, Kind kind) {
    if (lua_type(state, at) != (kind == Kind::Function ? LUA_TFUNCTION : LUA_TTABLE))
        RaiseWrong(state, at, kind == Kind::Function ? "function" : "table");
    return Reference(state, at);
}

int ReadLength(lua_State* state, int at) {
    if (lua_istable(state, at)) return static_cast<int>(lua_objlen(state, at));
    if (lua_isnil(state, at)) return 0;
    const Handle* handle = Handle::At(state, at);
    const auto* array = handle ? Engine::Cast<Array>(handle->object.Get()) : nullptr;
    if (!array) RaiseWrong(state, at, "array");
    return array->GetLength();
}

void PushElement(lua_State* state, int at, int index) {
    if (!lua_checkstack(state, 8)) throw std::length_error("too many values");
    if (lua_istable(state, at))
        lua_rawgeti(state, at, index + 1);
    else
        static_cast<const Array*>(Handle::At(state, at)->object.Get())->Push(state, index);
}

namespace {

// Decides by the value's Lua type alone. Empty if that is not enough.
std::optional<bool> FitsByType(lua_State* state, int at, const Parameter& wanted) {
    const int type = lua_type(state, at);
    switch (wanted.kind) {
    case Kind::Any:
    case Kind::Rest:
    case Kind::Out: return true;
    case Kind::Bool: return type == LUA_TBOOLEAN;
    case Kind::Number: return type == LUA_TNUMBER;
    case Kind::Int64: return type == LUA_TNUMBER || TakeInt64(state, at);
    case Kind::Text: return type == LUA_TSTRING || type == LUA_TNIL;
    case Kind::Function: return type == LUA_TFUNCTION;
    case Kind::Table: return type == LUA_TTABLE;
    case Kind::Type: return ObjectAt<TypeObject>(state, at) || (type == LUA_TTABLE && ClassAt(state, at));
    case Kind::Optional: return IsNil(state, at) || Fits(state, at, *wanted.element);
    case Kind::LayerMask: return type == LUA_TNUMBER || HasFormOf(state, at, wanted.kind);
    case Kind::Vector2:
    case Kind::Vector3:
    case Kind::Vector4:
    case Kind::Quaternion:
    case Kind::Color:
    case Kind::Ray:
    case Kind::Bounds: return HasFormOf(state, at, wanted.kind);
    case Kind::Bytes: return type == LUA_TSTRING ? std::optional(true) : std::nullopt;
    case Kind::Delegate: return type == LUA_TFUNCTION ? std::optional(true) : std::nullopt;
    case Kind::Array: {
        if (type != LUA_TTABLE) return std::nullopt;
        const bool isObject = lua_getmetatable(state, at);
        if (isObject) lua_pop(state, 1);
        return !isObject;
    }
    default: return std::nullopt;
    }
}

// For objects, and for values that travel as objects.
bool FitsAsObject(const Sys::Object& object, const Parameter& wanted) {
    switch (wanted.kind) {
    case Kind::Object: return object.GetType().Is(wanted.type());
    case Kind::Enumeration: return EnumerationValue::Is(object, wanted.enumeration());
    case Kind::Delegate: return DelegateObject::Fits(object, *wanted.value);
    case Kind::Struct: {
        const Box* box = Box::Of(&object);
        return box && &box->valueType == wanted.value;
    }
    default: {
        const auto* array = Engine::Cast<Array>(const_cast<Sys::Object*>(&object));
        return array && array->Element() == *wanted.element;
    }
    }
}

} // namespace

bool Fits(lua_State* state, int at, const Parameter& wanted) {
    if (const auto fits = FitsByType(state, at, wanted)) return *fits;
    if (lua_isnil(state, at)) return wanted.kind != Kind::Enumeration && wanted.kind != Kind::Struct && !wanted.isNeeded;
    const Handle* handle = Handle::At(state, at);
    if (!handle) return false;
    if (const Sys::Object* object = handle->object.Get()) return FitsAsObject(*object, wanted);
    return wanted.kind == Kind::Object && !wanted.isNeeded; // a destroyed one is nil
}

int CountOf(lua_State* state) { return lua_gettop(state); }
void Drop(lua_State* state, int count) { lua_pop(state, count); }

// Each returns the number of pushed values. Without a state the caller is compiled Lua, which reads the result from `PlainMembers::words`.

int PushNothing(lua_State* state) {
    lua_pushnil(state);
    return 1;
}
int PushBool(lua_State* state, bool value) {
    if (state)
        lua_pushboolean(state, value);
    else
        PlainMembers::words[0][0] = value;
    return 1;
}
int PushNumber(lua_State* state, double value) {
    if (state)
        lua_pushnumber(state, value);
    else
        PlainMembers::words[0][0] = value;
    return 1;
}
int PushInt64(lua_State* state, int64_t value) {
    sharedWord = value;
    return PushWord(state, kept.getInt64);
}
int PushUInt64(lua_State* state, uint64_t value) {
    sharedWord = static_cast<int64_t>(value);
    return PushWord(state, kept.getUInt64);
}
int PushText(lua_State* state, std::string_view value) {
    lua_pushlstring(state, value.data(), value.size());
    return 1;
}

int PushNumbers(lua_State* state, Kind kind, const void* value) {
    const int index = IndexOf(kind);
    const Form& form = forms[index];
    const auto* floats = static_cast<const float*>(value);
    if (!state) {
        std::copy_n(floats, form.count, PlainMembers::words[0]);
        return 1;
    }
    if (kind != Kind::LayerMask && !form.isOfVectors) {
        PushFloats(state, index, floats);
        return 1;
    }
    lua_createtable(state, 0, form.count);
    for (int i = 0; i < form.count; ++i, floats += 3) {
        PushKept(state, kept.names[form.names[i]]);
        if (kind == Kind::LayerMask)
            lua_pushinteger(state, *static_cast<const int32_t*>(value));
        else
            PushFloats(state, vector3, floats);
        lua_rawset(state, -3);
    }
    PushKept(state, kept.forms[index]);
    lua_setmetatable(state, -2);
    return 1;
}

int PushReference(lua_State* state, const Reference& reference) {
    reference.Push(state);
    return 1;
}

void PushNewTable(lua_State* state) { lua_newtable(state); }
void SetField(lua_State* state, const char* name) { lua_setfield(state, -2, name); }

} // namespace Script
