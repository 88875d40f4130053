/*
 * Runs script functions from native code and reads script tables. An Invocation lays out the error
 * handler, the function and then the arguments, calls them protected, and turns failures into
 * ScriptError. Its destructor puts the stack back, even when an exception leaves the call.
 */
#include "script/Function.h"

#include "engine/object/Delegate.h"
#include "script/Lua.h"

#include <algorithm>

namespace Script {

// With a top of 5 the handler lands at 6 and the function at 7, which is why Run names top + 1 as
// handler. The checks come before these pushes because a throwing constructor gets no destructor
// call to clean up.
Invocation::Invocation(const Reference& function, std::string_view name)
    : state(running), function(function), name(name), top(state ? lua_gettop(state) : 0) {
    if (function.IsFromClosedState()) throw Engine::ListenerGone("script state is closed");
    if (!function) throw ScriptError("script function " + std::string(name) + " is missing");
    if (!lua_checkstack(state, 40)) throw ScriptError("stack overflow");
    if (callDepth >= freeDepth) {
        function.Push(state);
        CheckCall(state);
    }
    PushKept(state, kept.onError);
    PushKept(state, function.Number());
}

Invocation::~Invocation() {
    // The state may have been closed during the call, and then its stack must not be touched.
    if (Reference::IsStateOpen()) {
        running = state;
        lua_settop(state, top);
    }
}

void Invocation::Run(bool wantsResult) {
    ++callDepth;
    const int status = lua_pcall(state, count, wantsResult ? 1 : 0, top + 1);
    --callDepth;
    // Guarded functions set `running` to the state that called them, perhaps a coroutine, so it is
    // set back here.
    running = state;
    if (status == 0) return;
    const char* message = lua_tostring(state, -1);
    if (message && IsTraced(message)) throw ScriptError(message);
    Raise(message ? message : "an error without a text"); // compiled Lua that calls itself without end tells no place
}

void Invocation::Raise(const std::string& message) const {
    function.Push(state);
    const std::string place = PopPlace(state);
    throw ScriptError((name.empty() ? place : std::string(name)) + ": " + message);
}

int Table::Length() const {
    if (!*this) return 0;
    Push(running);
    const auto length = lua_objlen(running, -1);
    lua_pop(running, 1);
    return static_cast<int>(length);
}

std::vector<std::string> Table::Keys() const {
    std::vector<std::string> keys;
    if (!*this) return keys;
    Push(running);
    // Popping one slot drops the value and leaves the key that lua_next needs. The type check
    // comes first because converting a number key to text in place would confuse the traversal.
    for (lua_pushnil(running); lua_next(running, -2); lua_pop(running, 1))
        if (lua_type(running, -2) == LUA_TSTRING) keys.emplace_back(ReadText(running, -2));
    lua_pop(running, 1);
    std::sort(keys.begin(), keys.end());
    return keys;
}

// Reads raw, without metamethods, and leaves just the value, which Read drops after converting it.
lua_State* Table::PushValue(int key) const {
    Push(running);
    lua_rawgeti(running, -1, key);
    lua_remove(running, -2);
    return running;
}

lua_State* Table::PushValue(const char* key) const {
    Push(running);
    lua_pushstring(running, key);
    lua_rawget(running, -2);
    lua_remove(running, -2);
    return running;
}

} // namespace Script
