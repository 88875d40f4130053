/*
 * Lets C++ objects hold Lua values by number and counts their uses. A value has one number however
 * many references it has, found through the `numbers` table. Dropping the last use only queues the
 * number, as a destructor has no Lua state; Collect frees it later. Opening and closing start a
 * new life, which sets old references apart from new ones.
 */
#include "script/References.h"

#include "script/Lua.h"
#include "script/ReferenceTable.h"

#include <vector>

namespace Script {

namespace {

std::vector<int> uses;   // by number
std::vector<int> unused; // numbers that lost their last use since the last collection
int inUse = 0;
constexpr int freed = -1;

} // namespace

void MakeReferences(lua_State* state) {
    lua_newtable(state);
    kept.numbers = Keep(state);
}

// Adds a use of the value at that index.
Reference::Reference(lua_State* state, int at) : life(currentLife) {
    lua_pushvalue(state, at);
    PushKept(state, kept.numbers);
    lua_pushvalue(state, -2);
    lua_rawget(state, -2);
    // A value not yet in the table reads as nil and so as 0, which therefore means "no number".
    number = static_cast<int>(lua_tointeger(state, -1));
    lua_pop(state, 1);
    if (!number) {
        lua_pushvalue(state, -2);
        number = Keep(state);
        lua_pushvalue(state, -2);
        lua_pushinteger(state, number);
        lua_rawset(state, -3);
        if (uses.size() <= static_cast<size_t>(number)) uses.resize(number + 1);
        // The number may be a reused one that still holds `freed`.
        uses[number] = 0;
        ++inUse;
    }
    lua_pop(state, 2);
    ++uses[number];
}

Reference::Reference(const Reference& other) : number(other.number), life(other.life) {
    if (*this) ++uses[number];
}

Reference::~Reference() {
    if (*this && --uses[number] == 0) unused.push_back(number);
}

void Reference::Push(lua_State* state) const {
    if (*this)
        PushKept(state, number);
    else
        lua_pushnil(state);
}

int Reference::CountInUse() { return inUse; }

void References::Open() {
    ++Reference::currentLife;
    Reference::isOpen = true;
}

void References::Close() {
    // Must change before any old reference is destroyed, or its destructor would index the cleared
    // vectors.
    ++Reference::currentLife;
    Reference::isOpen = false;
    uses.clear();
    unused.clear();
    inUse = 0;
}

void References::Collect(lua_State* state) {
    for (const int number : unused) {
        // A number dropped, used and dropped again is queued twice; the second time it holds
        // `freed` and is skipped.
        if (uses[number] != 0) continue; // used again meanwhile, or freed a moment ago
        PushKept(state, kept.numbers);
        // The value is the key of its entry, so it must be fetched before its number is released.
        PushKept(state, number);
        lua_pushnil(state);
        lua_rawset(state, -3);
        lua_pop(state, 1);
        luaL_unref(state, LUA_REGISTRYINDEX, number);
        uses[number] = freed;
        --inUse;
    }
    unused.clear();
}

} // namespace Script
