#pragma once

struct SDL_Window;

namespace Engine {

// What is drawn on, and the display that shows it. Brightness and sleep: `DeviceState`.
struct Screen {
    struct Resolution {
        int width, height, refreshRate;
    };

    // The size of the screen target: what was set last. A window that the player resizes sets its own; full screen and back does not.
    // What a game sets lasts until `Reset`.
    static constexpr int defaultWidth = 1334, defaultHeight = 768;
    static int GetWidth();
    static int GetHeight();
    static void SetResolution(int width, int height);
    static void SetGameResolution(int width, int height); // if the card has no room for it, the picture stays as large as it was
    static void Reset();
    static void FollowWindow(int width, int height); // it has this size now
    static inline int turns = 0;                     // of the device: one that stands on its head has its old size

    static Resolution GetCurrentResolution(); // of the display; without one that of the screen target, at 60 Hz
    static float GetDpi();                    // 160 without a display
    static bool IsFullScreen();
    static void SetFullScreen(bool isFullScreen);

    static inline SDL_Window* window = nullptr; // kept by the graphics device; null without a display
    static inline bool isHeld = false;          // it goes on showing its picture, whatever is drawn meanwhile
};

} // namespace Engine
