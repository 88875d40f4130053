/*
 * Converts between screen pixels and window fractions by scaling with the last pixel and flipping
 * y. On a screen 600 high, y = 0 becomes 1 and y = 599 becomes 0.
 */
#include "engine/input/WindowPoints.h"

#include "engine/platform/Screen.h"

#include <SDL_video.h>

#include <algorithm>

namespace Engine {

static Vector2 LastOf(int width, int height) {
    // At least 1, so that dividing by it works even for an empty window.
    return {static_cast<float>(std::max(width, 2) - 1), static_cast<float>(std::max(height, 2) - 1)};
}
static Vector2 LastOfScreen() { return LastOf(Screen::GetWidth(), Screen::GetHeight()); }

Vector2 WindowPoints::LastPixel() {
    if (!Screen::window) return LastOfScreen();
    int width, height;
    SDL_GetWindowSize(Screen::window, &width, &height);
    return LastOf(width, height);
}

Vector2 WindowPoints::ToScreen(const Vector2& fractions) { return Maths::Scale({fractions.x, 1 - fractions.y}, LastOfScreen()); }
Vector2 WindowPoints::ToFractions(const Vector2& screen) {
    const Vector2 last = LastOfScreen();
    return {screen.x / last.x, 1 - screen.y / last.y};
}

} // namespace Engine
