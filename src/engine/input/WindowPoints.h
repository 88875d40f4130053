#pragma once

#include "engine/object/maths/Vectors.h"

namespace Engine {

// The window shows the screen stretched and counts from its top left. Fractions run from 0 on the first pixel to 1 on the last.
struct WindowPoints {
    static Vector2 LastPixel(); // of the window; of the screen, if there is no window
    static Vector2 ToScreen(const Vector2& fractions);
    static Vector2 ToFractions(const Vector2& screen);
};

} // namespace Engine
