/*
 * Puts native types into the nested tables in which scripts look them up, creating the tables that
 * are lacking. The Enter functions push a class or constructor, and Modules::Enter then stores it
 * under its name and restores the stack. EnterOnRequire stores a loader in package.preload
 * instead, which enters the class when a script requires it.
 */
#include "script/Modules.h"

#include "engine/object/Type.h"
#include "script/Lua.h"
#include "script/RuntimeClasses.h"

namespace Script {

namespace {

// Pushes the module's table. An existing table is used, so the table of a class is also the module of that name.
void PushModule(std::string_view path) {
    // Exactly one table is left on the stack. For "a.b" the globals are replaced by `a`, and `a`
    // by `b`; an empty path leaves the globals.
    lua_pushvalue(running, LUA_GLOBALSINDEX);
    while (!path.empty()) {
        const size_t end = path.find('.');
        const std::string_view name = path.substr(0, end);
        lua_pushlstring(running, name.data(), name.size());
        lua_rawget(running, -2);
        // Any value that isn't a table is replaced by a new one, also if the name was in use.
        if (!lua_istable(running, -1)) {
            lua_pop(running, 1);
            lua_newtable(running);
            lua_pushlstring(running, name.data(), name.size());
            lua_pushvalue(running, -2);
            lua_rawset(running, -4);
        }
        lua_remove(running, -2);
        path = end == std::string_view::npos ? "" : path.substr(end + 1);
    }
}

int OpenOnRequire(lua_State* state) {
    const auto* type = static_cast<const Class*>(lua_touserdata(state, lua_upvalueindex(1)));
    const std::string_view path = ReadText(state, 1);
    PushClass(state, *type);
    // Modules::Enter takes one copy; the other is what `require` returns.
    lua_pushvalue(state, -1);
    // Splits at the last dot: "game.ui.Button" enters "Button" in "game.ui".
    Modules::Enter(path.substr(0, path.rfind('.')), path.substr(path.rfind('.') + 1));
    return 1;
}

} // namespace

void Modules::Enter(std::string_view module, std::string_view name) {
    PushModule(module);
    lua_pushlstring(running, name.data(), name.size());
    // The value lies below the module and the name, hence -3. The last pop removes it with the
    // module.
    lua_pushvalue(running, -3);
    lua_rawset(running, -3);
    lua_pop(running, 2);
}

void Modules::Open(std::string_view module) {
    PushModule(module);
    lua_pop(running, 1);
}

bool Modules::EnterClass(std::string_view module, std::string_view name, std::string_view fullName) {
    const Class* type = Class::Find(fullName);
    if (!type) return false;
    PushClass(running, *type);
    Modules::Enter(module, name);
    return true;
}

bool Modules::EnterDelegate(std::string_view module, std::string_view name, std::string_view fullName) {
    const ValueType* type = DelegateExposure::Find(fullName);
    if (!type) return false;
    PushDelegateConstructor(running, *type);
    Modules::Enter(module, name);
    return true;
}

bool Modules::EnterOnRequire(std::string_view module, std::string_view name, std::string_view fullName) {
    const Class* type = Class::Find(fullName);
    if (!type) return false;
    lua_pushlightuserdata(running, const_cast<Class*>(type));
    lua_pushcclosure(running, Guarded<OpenOnRequire>, 1);
    // Only the module path is split at dots. The name stays one key, dots included, as `require`
    // looks it up.
    Modules::Enter("package.preload", std::string(module) + "." + std::string(name));
    return true;
}

} // namespace Script
