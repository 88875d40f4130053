#pragma once

#include <stdexcept>
#include <string>

namespace Script {

struct CompileError : std::runtime_error {
    int line;
    CompileError(const std::string& what, int line) : std::runtime_error(what), line(line) {}
};

// Compiles a script into the form that loads fastest, with its line numbers. Errors call it by the given name, such as "lib/startup.lua".
// Equal texts give equal bytes. Any thread may call this.
std::string Compile(const std::string& text, const std::string& name);

} // namespace Script
