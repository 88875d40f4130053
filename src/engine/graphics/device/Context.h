#pragma once

#include "engine/graphics/device/CardState.h"

#include <string_view>

namespace Engine {

// The connection to OpenGL ES 3.2: of a window, or without a display.
struct Context {
    static void Open(bool wantsWindow, int width, int height); // raises if there is none; without a display no window comes
    static void Close();
    static bool IsOpen();
    static bool HasWindow(); // asks the system, as some drivers crash if they draw into one that another program has destroyed
    static bool CanDrawIntoWindow(int width, int height);     // a whole picture of this size
    static void FillWindow(const CardState::Pixels& picture); // scaled, if there is one
    static void ShowWindow();                                 // what was drawn into it
    static void SetSwapInterval(int refreshes);               // a picture stays at least so long, in refreshes; 0: it may change during one
    static bool Has(std::string_view extension);
};

} // namespace Engine
