#include "engine/object/Delegate.h"
#include "script/Function.h"
#include "script/Lua.h"

#include <map>
#include <set>

namespace Script {

int callDepth = 0, freeDepth = deepestCall;

namespace {

// Functions that lead to their own call without end, by their places. They rest until the outermost call is over: events go on after an
// error, so two such listeners would call each other for ever.
std::set<std::string> resting;

std::string PlaceOf(const lua_Debug& function) { return std::string(function.short_src) + ":" + std::to_string(function.linedefined); }

bool IsScript(lua_State* state, int level, lua_Debug& function) {
    return lua_getstack(state, level, &function) && lua_getinfo(state, "S", &function) && *function.what != 'C';
}

// Returns what native code has called most often of all that runs now, with the function that it is about to call. If nothing repeats
// itself, that is this function, or "" if one that should rest has led here.
std::string FindEndless(lua_State* state, const std::string& called) {
    std::map<std::string, int> calls = {{called, 1}};
    lua_Debug function, caller;
    for (int level = 0; lua_getstack(state, level, &function); ++level)
        if (IsScript(state, level, function) && !IsScript(state, level + 1, caller)) ++calls[PlaceOf(function)];
    const size_t known = std::erase_if(calls, [](const auto& entry) { return resting.contains(entry.first); });
    const auto most = std::ranges::max_element(calls, {}, [](const auto& entry) { return entry.second; });
    return most->second > 1 ? most->first : known ? "" : called;
}

} // namespace

std::string PopPlace(lua_State* state) {
    lua_Debug function;
    lua_getinfo(state, ">S", &function);
    return PlaceOf(function);
}

void CheckCall(lua_State* state) {
    const std::string called = PopPlace(state);
    if (callDepth == 0) {
        resting.clear();
        freeDepth = deepestCall;
    }
    const bool rests = resting.contains(called);
    if (!rests && callDepth < deepestCall) return;
    const std::string endless = rests ? "" : FindEndless(running, called);
    if (endless.empty()) throw Engine::ListenerGone("no call of " + called + " after a stack overflow");
    resting.insert(endless);
    freeDepth = 0;
    const std::string text =
        endless + ": stack overflow: this function leads to its own call, without end. Let it return if nothing is left to do";
    RaiseTraced(running, text.c_str());
}

} // namespace Script
