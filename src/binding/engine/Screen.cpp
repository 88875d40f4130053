/*
 * Offers the screen size, resolution changes and two device settings to scripts, with width and
 * height readable but not assignable.
 */
#include "engine/platform/Screen.h"
#include "binding/Table.h"
#include "engine/platform/DeviceState.h"

namespace Client {

static void Bind(LibraryTable<Screen>& type) {
    type.Function("SetResolution", &Screen::SetGameResolution)
        .Function("SetResolution",
                  [](int width, int height, bool isFullScreen) {
                      // The size is applied first and the mode second, as two separate calls.
                      Screen::SetGameResolution(width, height);
                      Screen::SetFullScreen(isFullScreen);
                  })
        .Plain()
        .Static("width", &Screen::GetWidth)
        .Static("height", &Screen::GetHeight)
        .Static("sleepTimeout", &DeviceState::sleepTimeout)
        .Static("brightness", &DeviceState::brightness);
}
EXPOSE(LibraryTable, Screen, "Engine.Screen")

struct SleepTimeout;
// The struct is declared but needs no body, since it only tells this table apart from others.
static void Bind(LibraryTable<SleepTimeout>& type) { type.Constant("NeverSleep", -1); }
EXPOSE(LibraryTable, SleepTimeout, "Engine.SleepTimeout")

} // namespace Client
