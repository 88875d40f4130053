/*
 * Passes small requests to the Java side, looking up the class by name at each call and keeping no
 * state here. Most calls just forward their arguments and return the result. The safe area is
 * parsed from a text, and the press of a dialog's button comes back later through a listener. The
 * brightness of the game's window goes past the SDK layer to the Android activity itself.
 */
#include "device/DeviceTool.h"

#include "device/SdkScheduler.h"
#include "engine/object/text/Numbers.h"
#include "engine/object/text/Text.h"

namespace Kestrom {

namespace Java = Engine::Java;

static std::shared_ptr<Java::Object> Tool() { return Java::Class("com.kestrom.android.DeviceTool"); }

std::string DeviceTool::GetDeviceID() { return Tool()->Call<std::string>("getDeviceID"); }
void DeviceTool::Quit() { Tool()->Call("finish"); }
void DeviceTool::SetScreenBrightness(float brightness) { Tool()->Call("setScreenBrightness", brightness); }
float DeviceTool::GetScreenBrightness() { return Tool()->Call<float>("getScreenBrightness"); }
bool DeviceTool::IsEmulator() { return Tool()->Call<bool>("isEmulator"); }
bool DeviceTool::IsAndroid64() { return Tool()->Call<bool>("isART64"); }
bool DeviceTool::UpdateApk(const std::string& data) { return Tool()->Call<bool>("UpdateApk", data); }
void DeviceTool::OpenWebView(const std::string& url, int type, const std::string& title) { Tool()->Call("openWeb", url, type, title); }

// The phone returns "x_y_width_height_screenWidth_screenHeight".
void DeviceTool::GetScreenSafeArea2(Rect& safeArea, int& resolutionWidth, int& resolutionHeight) {
    // Clearing the results first means that a text with too few parts, or with one that isn't a
    // number, leaves zeros and no values from the caller.
    safeArea = {}, resolutionWidth = resolutionHeight = 0;
    const std::string text = Tool()->Call<std::string>("getNotchScreenInfo");
    const auto parts = Split(text, '_');
    if (parts.size() < 6) return;
    // All six numbers are gathered before any is stored, so a bad part can't leave half a result.
    // "0_80_1080_2200_1080_2400" gives the area {0, 80, 1080, 2200} on a screen of 1080 by 2400.
    // Parts after the sixth are ignored.
    float numbers[6];
    for (size_t i = 0; i < std::size(numbers); ++i) {
        const auto number = TryParseFloat(parts[i]);
        if (!number) return;
        numbers[i] = *number;
    }
    safeArea = {numbers[0], numbers[1], numbers[2], numbers[3]};
    resolutionWidth = Maths::ToInt(numbers[4]), resolutionHeight = Maths::ToInt(numbers[5]);
}

void ClipboardTool::CopyTextToClipboard(const std::string& text) {
    Java::Class("com.kestrom.android.ClipboardTool")->Call("copyTextToClipboard", text);
}
std::string ClipboardTool::GetTextClipboard() {
    return Java::Class("com.kestrom.android.ClipboardTool")->Call<std::string>("getTextClipboard");
}

void DialogManager::ShowMessage(const std::string& title, const std::string& message, const std::string& buttonLabel,
                                const Sys::Action<>& buttonListener) {
    // The handler holds its own copy of the action, so each dialog answers the caller that opened
    // it.
    const std::shared_ptr<Java::Listener> listener = std::make_shared<SdkListener>(
        "com.kestrom.android.DialogListener",
        SdkListener::Handlers{{"onPick", [buttonListener](const SdkListener::Values&) { Raise(buttonListener); }}});
    Java::Class("com.kestrom.android.DialogManager")->Call("showMessage", title, message, buttonLabel, listener);
}

void WebView::Open(const std::string& url) { Java::Class("com.kestrom.android.GameWebView")->Call("open", url); }

} // namespace Kestrom

namespace Client {

namespace Java = Engine::Java;

using JavaObject = std::shared_ptr<Java::Object>;

void ApplicationBrightness::SetApplicationBrightnessTo(float brightness) {
    // Android allows changes to a window only on its UI thread. The lambda may run after this
    // function has returned, so it copies the brightness and holds on to the activity.
    Java::RunOnUiThread([brightness, activity = Java::Activity()] {
        const auto window = activity->Call<JavaObject>("getWindow");
        const auto attributes = window->Call<JavaObject>("getAttributes");
        attributes->Set("screenBrightness", brightness);
        // A changed field of the attributes takes effect only when they are handed back to the
        // window.
        window->Call("setAttributes", attributes);
    });
}

// Reads what is set for the window, not how bright the screen is. Straight after a set from
// another thread this may still be the old value, as the change waits for the UI thread.
float ApplicationBrightness::GetApplicationBrightness() {
    return Java::Activity()->Call<JavaObject>("getWindow")->Call<JavaObject>("getAttributes")->Get<float>("screenBrightness");
}

} // namespace Client
