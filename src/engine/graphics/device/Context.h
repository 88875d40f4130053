#pragma once

#include <string_view>

namespace Engine {

// The connection to OpenGL ES 3.2: of a window, or without a display.
struct Context {
    static void Open(bool wantsWindow, int width, int height); // raises if there is none; without a display no window comes
    static void Close();
    static bool IsOpen();
    static void Show(unsigned frameBuffer, int width, int height); // fills the window with it, if there is one
    static bool Has(std::string_view extension);
};

} // namespace Engine
