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
    if (LayOut()) Raise(changed);
}

void SafeAreaAdpater::SetSafeAreaChangeCallBack(const Sys::Action<>& callback) {
    changed = callback;
    if (hasSafeArea) Raise(changed);
}

// The phone is asked once a second and when it has been turned, but not while the game is paused.
void SafeAreaAdpater::OnFrame() {
    const Vector2 screen = {static_cast<float>(Screen::GetWidth()), static_cast<float>(Screen::GetHeight())};
    const bool isTurned = screen != lastScreen && Time::GetDeltaTime() > 0;
    if (lastCheckSafeAreaTime != 0 && Time::GetTime() < lastCheckSafeAreaTime + 1 && !isTurned) return;
    lastCheckSafeAreaTime = Time::GetTime();
    lastScreen = screen;
    Phone now;
    int width, height;
    Kestrom::DeviceTool::GetScreenSafeArea2(now.safeArea, width, height);
    now.screen = {width ? static_cast<float>(width) : screen.x, height ? static_cast<float>(height) : screen.y};
    const Situation situation = {now, GetReference(), GetAll()};
    if (Panel().GetOffsetMin().x < 0 || now.screen.x <= 0 || now.screen.y <= 0 || situation == last) return;
    last = situation;
    phone = now;
    referenceSafeArea = phone.SafeAreaOf(situation.reference);
    if (LayOut()) Raise(changed);
}

Rect SafeAreaAdpater::Phone::SafeAreaOf(const Vector2& units) const {
    const auto x = [&](float pixels) { return std::floor(pixels * units.x / screen.x); };
    const auto y = [&](float pixels) { return std::floor(pixels * units.y / screen.y); };
    return {x(safeArea.x), y(safeArea.y), x(safeArea.width), y(safeArea.height)};
}

const Canvas* SafeAreaAdpater::GetRootCanvas() const {
    const Canvas* canvas = Canvas::Of(*this);
    return canvas ? canvas->GetRootCanvas() : nullptr;
}

Vector2 SafeAreaAdpater::GetReference() const {
    if (referenceResolution != Vector2::zero) return referenceResolution;
    const Canvas* canvas = GetRootCanvas();
    const auto* scaler = canvas ? canvas->GetComponent<UI::CanvasScaler>() : nullptr;
    return scaler ? scaler->referenceResolution : Vector2::zero;
}

// The canvas is larger than the reference screen wherever the phone has another shape.
Vector2 SafeAreaAdpater::GetAll() const {
    if (referenceResolution != Vector2::zero) return referenceResolution;
    const Canvas* canvas = GetRootCanvas();
    if (!canvas) return Vector2::zero;
    const Vector2 size = static_cast<RectTransform*>(canvas->transform)->GetRect().GetSize();
    return {std::round(size.x), std::round(size.y)};
}

bool SafeAreaAdpater::LayOut() {
    const Vector2 all = GetAll();
    if (all == Vector2::zero || phone.safeArea.width == 0 || phone.safeArea.height == 0) return false;
    const Rect area = phone.SafeAreaOf(all);
    const Vector2 min = {area.x, area.y}, max = area.GetMax() - all;
    hasSafeArea = true;
    if (Panel().GetOffsetMin() == min && Panel().GetOffsetMax() == max) return false;
    Panel().SetOffsetMin(min);
    Panel().SetOffsetMax(max);
    return true;
}

} // namespace Client
