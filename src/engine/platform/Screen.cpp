/*
 * Keeps the size of the screen target apart from that of the window, and asks SDL about the
 * display. `SetResolution` changes the size that `Reset` goes back to, `SetGameResolution` only
 * the current one. `SetFullScreen` notes the window's size beforehand, so that `FollowWindow`
 * doesn't take the way back for a resize by the player.
 */
#include "engine/platform/Screen.h"

#include <SDL.h>
#include <algorithm>
#include <utility>

namespace Engine {

static int screenWidth = Screen::defaultWidth, screenHeight = Screen::defaultHeight;
static std::pair<int, int> ownSize(screenWidth, screenHeight); // without what a game has set
static std::pair<int, int> windowSize;                         // when it last was not full screen

int Screen::GetWidth() { return screenWidth; }
int Screen::GetHeight() { return screenHeight; }
void Screen::SetResolution(int width, int height) {
    ownSize = {width, height};
    Reset();
}
// Sides below 1 become 1: (0, 600) gives 1 x 600.
void Screen::SetGameResolution(int width, int height) { screenWidth = std::max(width, 1), screenHeight = std::max(height, 1); }
void Screen::Reset() { SetGameResolution(ownSize.first, ownSize.second); }

void Screen::FollowWindow(int width, int height) {
    const std::pair size(width, height);
    // The same size reported again changes nothing, so what a game has set survives it.
    if (!IsFullScreen() && std::exchange(windowSize, size) != size) SetResolution(width, height);
}

Screen::Resolution Screen::GetCurrentResolution() {
    SDL_DisplayMode mode;
    if (!window || SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) != 0) return {screenWidth, screenHeight, 60};
    // SDL gives a rate of 0 if it doesn't know it, and `FrameLimiter` divides by the rate.
    return {mode.w, mode.h, mode.refresh_rate > 0 ? mode.refresh_rate : 60};
}

float Screen::GetDpi() {
    float dpi;
    return window && SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr) == 0 ? dpi : 160;
}

bool Screen::IsFullScreen() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP; }
void Screen::SetFullScreen(bool isFullScreen) {
    if (!window || isFullScreen == IsFullScreen()) return;
    if (isFullScreen) SDL_GetWindowSize(window, &windowSize.first, &windowSize.second);
    SDL_SetWindowFullscreen(window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

} // namespace Engine
