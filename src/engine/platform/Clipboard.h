#pragma once

#include <string>

namespace Engine {

// The system's clipboard, or one of the program's own where there is no window.
struct Clipboard {
    static std::string Get();
    static void Set(const std::string& text);
};

} // namespace Engine
