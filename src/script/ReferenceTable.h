#pragma once

struct lua_State;

namespace Script {

// What the state does with all references.
struct References {
    static void Open();
    static void Close();                   // empties them all
    static void Collect(lua_State* state); // frees those whose last use has gone
};

} // namespace Script
