#pragma once

#include <string_view>

namespace Script {

// The tables in which scripts find native types. A module is a path; "" is the global one. A module named like a class is the class' table.
struct Modules {
    // Both return false if there is no such type.
    static bool EnterClass(std::string_view module, std::string_view name, std::string_view fullName);
    static bool EnterDelegate(std::string_view module, std::string_view name, std::string_view fullName);
    // The class only appears when a script first calls `require "module.name"`.
    static bool EnterOnRequire(std::string_view module, std::string_view name, std::string_view fullName);
    static void Open(std::string_view module);
    static void Enter(std::string_view module, std::string_view name); // the value on top of the stack, which it takes
};

} // namespace Script
