#include "ui/layout/SafeAreaAdpater.h"

#include "device/DeviceTool.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/CanvasScaler.h"

namespace Client {

ENGINE_DESCRIBE(SafeAreaAdpater) { type.Field("referenceResolution", &SafeAreaAdpater::referenceResolution).Requires<RectTransform>(); }

void SafeAreaAdpater::OnCreate() {
    Panel().SetAnchorMin(Vector2::zero);
    Panel().SetAnchorMax(Vector2::one);
    const auto* scaler = GetComponentInParent<UI::CanvasScaler>(true);
    if (referenceResolution == Vector2::zero && scaler) referenceResolution = scaler->referenceResolution;
    if (LayOut()) Raise(changed);
}

void SafeAreaAdpater::SetSafeAreaChangeCallBack(const Sys::Action<>& callback) {
    changed = callback;
    if (hasSafeArea) Raise(changed);
}

// The phone is asked once a second.
void SafeAreaAdpater::OnFrame() {
    if (lastCheckSafeAreaTime != 0 && Time::GetTime() < lastCheckSafeAreaTime + 1) return;
    lastCheckSafeAreaTime = Time::GetTime();
    Rect area;
    int width, height;
    Kestrom::DeviceTool::GetScreenSafeArea2(area, width, height);
    const Vector2 screen = {static_cast<float>(width ? width : Screen::GetWidth()),
                            static_cast<float>(height ? height : Screen::GetHeight())};
    if (Panel().GetOffsetMin().x < 0 || screen.x <= 0 || screen.y <= 0 || (area == lastSafeArea && screen == lastScreen)) return;
    lastSafeArea = area;
    lastScreen = screen;
    const float x = referenceResolution.x / screen.x, y = referenceResolution.y / screen.y;
    referenceSafeArea = {std::floor(x * area.x), std::floor(y * area.y), std::floor(x * area.width), std::floor(y * area.height)};
    if (LayOut()) Raise(changed);
}

bool SafeAreaAdpater::LayOut() {
    const Rect& area = referenceSafeArea;
    if (area.width == 0 || area.height == 0) return false;
    const Vector2 min = {area.x, area.y}, max = area.GetMax() - referenceResolution;
    hasSafeArea = true;
    if (Panel().GetOffsetMin() == min && Panel().GetOffsetMax() == max) return false;
    Panel().SetOffsetMin(min);
    Panel().SetOffsetMax(max);
    return true;
}

} // namespace Client
