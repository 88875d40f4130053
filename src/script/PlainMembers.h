#pragma once

struct lua_State;

namespace Script {

class Receiver;
struct Member;

// Members whose arguments and results are only numbers, booleans and vectors, and which never call scripts. Compiled Lua calls them without
// leaving its code, six times as fast. The Lua state can't be used meanwhile: arguments and results travel in `words`, and the shared code
// of a signature gets a null `lua_State`. If a call fails before the member runs, its ordinary function handles it.
struct PlainMembers {
    static inline double words[8][4]; // the result, then the arguments in order; vectors take several
    static inline Receiver* object;   // the one whose member is called

    // Pops the ordinary function of a member and its overloads, and pushes the one that scripts call, which may be the same.
    static void Wrap(lua_State* state, const Member& first);
    static void SetUsed(lua_State* state, bool isUsed); // initially true where Lua is compiled
};

} // namespace Script
