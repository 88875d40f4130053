#pragma once

struct lua_State;

namespace Script {

class Receiver;
struct Member;

// Members that take and give only numbers, booleans and vectors, and never call scripts. Compiled Lua calls them without leaving its code,
// which takes a sixth of the time. Nobody can use the Lua state meanwhile: arguments and results travel in words instead, and the code that
// all members of one signature share gets no `lua_State`. What goes wrong before the member runs is left to its ordinary function.
struct PlainMembers {
    static inline double words[8][4]; // the result, then the arguments in order; vectors take several
    static inline Receiver* object;   // whose member is called

    // Takes the ordinary function of a member and its overloads from the stack and leaves the one that scripts call, which may be the same.
    static void Wrap(lua_State* state, const Member& first);
    static void SetUsed(lua_State* state, bool isUsed); // at first they are, where Lua is compiled
};

} // namespace Script
