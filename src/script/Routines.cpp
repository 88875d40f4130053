/*
 * Starts and stops script coroutines through a host that native code supplies, and runs them step
 * by step. `Start` moves the arguments onto the coroutine's stack and gives the host a
 * `ScriptRoutine`. `Resume` runs it up to the next yield, and `ReadWaiting` turns the yielded
 * value into the condition for the next step.
 */
#include "script/Routines.h"

#include "script/Any.h"
#include "script/Lua.h"
#include "script/State.h"

namespace Script {

namespace {

Waiting ReadWaiting(lua_State* state) {
    // Only the topmost yielded value counts. A yield without values, or with nil, waits for the
    // next frame.
    if (!lua_gettop(state) || lua_isnil(state, -1)) return {Waiting::For::NextFrame};
    const int at = lua_gettop(state);
    if (lua_isfunction(state, at)) return {Waiting::For::Test, 0, nullptr, Function(Reference(state, at))};
    if (lua_type(state, at) == LUA_TNUMBER) return {Waiting::For::Seconds, static_cast<float>(lua_tonumber(state, at))};
    if (const Handle* handle = Handle::At(state, at)) return {Waiting::For::Object, 0, handle->object};
    RaiseTraced(state, (std::string("cannot wait for a ") + luaL_typename(state, at)).c_str());
}

RoutineHost& Host() {
    RoutineHost* host = State::Main()->GetRoutineHost();
    if (!host) throw std::logic_error("nobody runs routines");
    return *host;
}

int Start(lua_State* state) {
    lua_State* coroutine = lua_tothread(state, 1);
    const Reference reference(state, 1);
    const int arguments = lua_gettop(state) - 1;
    lua_xmove(state, coroutine, arguments);
    return PushObject(state, Host().Start(ScriptRoutine(reference, arguments)).Get());
}

int Stop(lua_State* state) {
    if (const Handle* handle = Handle::At(state, 1); handle && handle->object) Host().Stop(*handle->object);
    return 0;
}

} // namespace

void MakeRoutines(lua_State* state) {
    lua_register(state, "StartRoutine", Guarded<Start>);
    lua_register(state, "StopRoutine", Guarded<Stop>);
}

Waiting ScriptRoutine::Resume() {
    if (!coroutine) return {}; // its state is closed
    lua_State* const before = running;
    coroutine.Push(before);
    lua_State* const state = lua_tothread(before, -1);
    lua_pop(before, 1);
    if (callDepth >= freeDepth && lua_gettop(state)) { // it begins: its function lies below the arguments
        lua_pushvalue(state, 1);
        CheckCall(state);
    }
    ++callDepth;
    // The arguments count for the first resume only. The exchange leaves 0 for later ones, so that
    // the yield returns nothing to the script.
    const int status = lua_resume(state, std::exchange(arguments, 0));
    --callDepth;
    // Set back before the error below is raised, because `RaiseTraced` builds its text on the
    // stack of `running`.
    running = before;
    if (status == 0) return {};
    if (status != LUA_YIELD) RaiseTraced(state, ReadAny(state, lua_gettop(state)).ToString().c_str());
    Waiting waiting = ReadWaiting(state);
    // The yielded values must go, or they would still lie on the stack at the next resume.
    lua_settop(state, 0);
    return waiting;
}

void ScriptRoutine::Raise(const std::string& message) const {
    coroutine.Push(running);
    lua_State* const state = lua_tothread(running, -1);
    lua_pop(running, 1);
    RaiseTraced(state, message.c_str());
}

} // namespace Script
