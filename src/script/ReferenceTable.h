#pragma once

struct lua_State;

namespace Script {

// Operations of the script state on all references.
struct References {
    static void Open();
    static void Close();                   // empties them all
    static void Collect(lua_State* state); // frees those that are no longer used
};

} // namespace Script
