#pragma once

#include "engine/object/Actions.h"
#include "engine/object/maths/Rect.h"

// Small services of the device, as the phone's SDK layer offers them.

namespace Kestrom {

struct DeviceTool {
    static std::string GetDeviceID();
    static void Quit();
    static void SetScreenBrightness(float brightness);
    static float GetScreenBrightness();
    // Returns the area without notches, in pixels of a screen of the given size. If all values are 0, the whole screen is usable.
    static void GetScreenSafeArea2(Rect& safeArea, int& resolutionWidth, int& resolutionHeight);
    static bool IsEmulator();
    static bool IsAndroid64();
    static bool UpdateApk(const std::string& data); // whether it begins
    static void OpenWebView(const std::string& url, int type, const std::string& title);
};

struct ClipboardTool {
    static void CopyTextToClipboard(const std::string& text);
    static std::string GetTextClipboard();
};

struct DialogManager {
    // Shows a message with a button, and calls the listener when it is pressed.
    static void ShowMessage(const std::string& title, const std::string& message, const std::string& buttonLabel,
                            const Sys::Action<>& buttonListener);
};

struct WebView {
    static void Open(const std::string& url);
};

} // namespace Kestrom

namespace Client {

// The brightness of the game's own window, from 0 to 1; -1 for the system's setting.
struct ApplicationBrightness {
    static void SetApplicationBrightnessTo(float brightness);
    static float GetApplicationBrightness();
};

} // namespace Client
