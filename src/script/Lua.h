#pragma once

#include "script/References.h"
#include "script/Running.h"
#include "script/Values.h"

#include <lua.hpp>

// Shared by the sources of this folder. No other file includes it.

namespace Script {

class Receiver;

// Indices in the registry of the open state.
struct Kept {
    int handles;                   // address of an object -> its handle; weak
    int metatables;                // type -> metatable of its handles -> true; also those of vectors by name
    int classes;                   // class record -> class table, and back
    int numbers;                   // function or table -> its number as reference
    int enumerations;              // enumeration -> value -> handle
    int onError;                   // adds the traceback to a message
    int objectLookup, classLookup; // make the functions that find members
    int drop, text, equal;         // what all handles do when collected, printed and compared
    int plainMember;               // makes the functions of plain members; unused where Lua isn't compiled
    int readInt64, getInt64, getUInt64;
    int names[13]; // of the fields of vectors and the like
    int forms[8];  // their metatables, which are the global tables of their types
};
extern Kept kept;
extern int callDepth, freeDepth; // calls from native code that are running, and how many may run without `CheckCall`
constexpr int deepestCall = 200; // each takes some of the C stack, which on phones is small
// Pops a function that native code is about to call. Raises an error if that would be one too many, or if it has just led to that.
void CheckCall(lua_State* state);
std::string PopPlace(lua_State* state); // pops a function and tells where it begins: "lib/startup.lua:3"

void MakeHandles(lua_State* state);
void MakeValues(lua_State* state);
void MakePlainMembers(lua_State* state);
void MakeClasses(lua_State* state);
void MakeReferences(lua_State* state);
void MakeGlobals(lua_State* state);
void MakeRoutines(lua_State* state);

inline void PushKept(lua_State* state, int index) { lua_rawgeti(state, LUA_REGISTRYINDEX, index); }
inline int Keep(lua_State* state) { return luaL_ref(state, LUA_REGISTRYINDEX); }

// A script's reference to a native object.
struct Handle {
    static constexpr uint64_t Mark = 0x48656c644f626a65;
    uint64_t mark;
    Engine::Ref<Sys::Object> object;

    static Handle* At(lua_State* state, int at) {
        auto* handle = static_cast<Handle*>(lua_touserdata(state, at));
        // Other libraries' userdata may be smaller; light ones have no length.
        return handle && lua_objlen(state, at) == sizeof(Handle) && handle->mark == Mark ? handle : nullptr;
    }
};
template <class T> T* ObjectAt(lua_State* state, int at) {
    const Handle* handle = Handle::At(state, at);
    Sys::Object* object = handle ? handle->object.Get() : nullptr;
    return object && &object->GetType() == &T::StaticType() ? static_cast<T*>(object) : nullptr;
}
void ReleaseHandles(bool all); // releases objects that Lua's collector has dropped

void PushMetatable(lua_State* state, const Engine::Type& type);
void PushMetatable(lua_State* state, const ValueType& type);
void PushClass(lua_State* state, const Class& type);
const Class* ClassAt(lua_State* state, int at);

bool Takes(const Member& member, int count); // that many arguments, with the object
// Returns the object as the members of a class expect it, or null if it isn't one of that class.
Receiver* TargetIn(Sys::Object* object, const Class& owner);
void PushDelegateConstructor(lua_State* state, const ValueType& type);
int Enter(lua_State* state);
void PushMember(lua_State* state, const Member& member);
[[noreturn]] void RaiseWrong(lua_State* state, int at, const std::string& wanted, bool isCoded = false);

// Pushes the message with the place of the calling script, unless it has a traceback.
void PushError(lua_State* state, std::string_view text);
void WarnHere(lua_State* state, const std::string& text, int level = 1); // with that place, or at 2 its caller's, and once for each

// Pushes the message with its traceback. An error that passes several levels keeps the first one.
void PushTraced(lua_State* state, lua_State* of, const char* message, int level);
bool IsTraced(std::string_view message);
[[noreturn]] void RaiseTraced(lua_State* of, const char* message); // as a `ScriptError`

// A C function of Lua's form whose exceptions become script errors.
template <lua_CFunction F> int Guarded(lua_State* state) {
    if (!running) return luaL_error(state, "script state is closed");
    running = state;
    try {
        return F(state);
    } catch (const std::exception& error) {
        PushError(state, error.what());
    }
    return lua_error(state);
}

// An argument that is read later or not at all.
struct StackValue {
    lua_State* state;
    int at;
};

int OpenStruct(lua_State* state);
int OpenPb(lua_State* state);

} // namespace Script
