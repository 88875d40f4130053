#pragma once

#include <stdexcept>
#include <string>

namespace Script {

struct CompileError : std::runtime_error {
    int line;
    CompileError(const std::string& what, int line) : std::runtime_error(what), line(line) {}
};

// Turns a script into the form that loads fastest, with its line numbers. The name, "lib/startup.lua", is what error texts call it. Equal
// texts give equal bytes. Any thread.
std::string Compile(const std::string& text, const std::string& name);

} // namespace Script
