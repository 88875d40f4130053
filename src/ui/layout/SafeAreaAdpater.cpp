#include "ui/layout/SafeAreaAdpater.h"

#include "device/DeviceTool.h"
#include "engine/platform/Screen.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/CanvasScaler.h"

namespace Client {

ENGINE_DESCRIBE(SafeAreaAdpater) { type.Field("referenceResolution", &SafeAreaAdpater::referenceResolution).Requires<RectTransform>(); }

namespace {

// What the phone says about its notch, for all panels.
struct Phone {
    Rect safeArea; // in pixels, as is the screen
    Vector2 screen;

    // The answer holds for a second of the game, so as long as a pause lasts, or until the phone is turned.
    void Ask() {
        const std::array now = {Screen::GetWidth(), Screen::GetHeight(), Screen::turns};
        if (now == turned && Time::Game() < askedAt + 1) return;
        turned = now, askedAt = Time::Game();
        int width, height;
        Kestrom::DeviceTool::GetScreenSafeArea2(safeArea, width, height);
        screen = {static_cast<float>(width ? width : now[0]), static_cast<float>(height ? height : now[1])};
    }
    bool HasSafeArea() const { return safeArea.width != 0 && safeArea.height != 0 && screen.x > 0 && screen.y > 0; }
    Rect SafeAreaOf(const Vector2& units) const { // if the whole screen measures as many
        const auto x = [&](float pixels) { return std::floor(pixels * units.x / screen.x); };
        const auto y = [&](float pixels) { return std::floor(pixels * units.y / screen.y); };
        return {x(safeArea.x), y(safeArea.y), x(safeArea.width), y(safeArea.height)};
    }

private:
    std::array<int, 3> turned = {}; // when it was asked last
    double askedAt = 0;
};
Phone phone;

} // namespace

void SafeAreaAdpater::OnCreate() {
    Panel().SetAnchorMin(Vector2::zero);
    Panel().SetAnchorMax(Vector2::one);
}

void SafeAreaAdpater::OnFrame() {
    phone.Ask();
    KeepClear();
    TellMove();
}

void SafeAreaAdpater::SetSafeAreaChangeCallBack(const Sys::Action<>& callback) {
    changed = callback;
    if (margins && *margins != Margins{}) Raise(changed);
}

void SafeAreaAdpater::TellMove() {
    if (std::exchange(hasMoved, false)) Raise(changed);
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

void SafeAreaAdpater::KeepClear() {
    const Vector2 all = GetAll();
    if (all == Vector2::zero || !phone.HasSafeArea()) return;
    referenceSafeArea = phone.SafeAreaOf(GetReference());
    const Rect area = phone.SafeAreaOf(all);
    const Margins now = {{area.x, area.y}, area.GetMax() - all};
    if (margins == now) return;
    margins = now;
    if (Panel().GetOffsetMin() == now.min && Panel().GetOffsetMax() == now.max) return;
    Panel().SetOffsetMin(now.min);
    Panel().SetOffsetMax(now.max);
    hasMoved = true;
}

} // namespace Client
