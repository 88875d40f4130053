/*
 * Keeps an alpha texture as a mask that starts full, and lowers it under a finger with prints of a
 * brush. `Prepare` makes the mask and a brush in its pixels on first use, once the rectangle has a
 * size. A press sets `finger`, drags go through `PixelAt` to `Wipe`, and `Release` ends the
 * stroke. The dissolve works beside this through the material alone and leaves the mask unchanged.
 */
#include "ui/touch/UiDrawBoardBlit.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/layout/LayoutRebuilder.h"

#include <cmath>

namespace Client {

ENGINE_DESCRIBE(UiDrawBoardBlit) {
    type.Field("blitTexture", &UiDrawBoardBlit::blitTexture)
        .Field("blitInterval", &UiDrawBoardBlit::blitInterval)
        .Field("blitWidth", &UiDrawBoardBlit::blitWidth)
        .Field("blitHeight", &UiDrawBoardBlit::blitHeight)
        .Field("textureRatio", &UiDrawBoardBlit::textureRatio);
    CopyNotes(&UiDrawBoardBlit::authored);
}

void UiDrawBoardBlit::OnCreate() {
    // An interval of 0 would keep the loop in `Wipe` from ending; the negated test also catches a
    // value that is not a number.
    const char* mistake = nullptr;
    if (blitWidth <= 0 || blitHeight <= 0)
        mistake = "Blit Width and Blit Height cannot be less than 1!";
    else if (!(blitInterval > 0))
        mistake = "Blit Interval should be larger than 0!";
    else if (!blitTexture || !blitTexture->IsReadable())
        mistake = "BlitTexture is not readable!";
    if (mistake) {
        Debug::LogError(std::string("[UiDrawBoardBlit] ") + mistake);
        return SetEnabled(false);
    }
    auto* image = GetComponentInChildren<UI::RawImage>();
    if (!image) return;
    // The image gets a copy of its material, since the mask and dissolve values set on a shared
    // one would show wherever else it is used.
    authored.Keep(image->GetMaterial());
    material = New<Material>(**authored);
    image->SetMaterial(material.Get());
}

bool UiDrawBoardBlit::Prepare() {
    if (board) return true;
    const auto* area = Cast<RectTransform>(transform);
    if (!area || !blitTexture || !IsActiveAndEnabled()) return false;
    UI::LayoutRebuilder::Settle(*area); // the window may be new
    const Vector2 size = area->GetRect().GetSize();
    // Rounded up, so that a part of a pixel at the edge is covered: 301 units at a ratio of 0.5
    // give 151 pixels.
    const int width = static_cast<int>(std::ceil(size.x * textureRatio)), height = static_cast<int>(std::ceil(size.y * textureRatio));
    if (width <= 0 || height <= 0) return false;
    board = New<Texture2D>(width, height, TextureFormat::Alpha8, false);
    // Scaled by the rounded size of the board and not by the ratio: 100 of 301 units become about
    // 50.2 of 151 pixels, and `OddSize` makes that 51.
    MakeBrush({static_cast<float>(blitWidth) / size.x * static_cast<float>(width),
               static_cast<float>(blitHeight) / size.y * static_cast<float>(height)});
    ResetBoard();
    if (material) material->SetTexture("_MaskTex", board.Get());
    return true;
}

// An odd number of pixels, so that there is one in the middle.
static int OddSize(float pixels) {
    // Finds the nearest even number and steps to the odd one on the side of the value: 49.5 gives
    // 49, and 50.2 gives 51. Sizes above 0 give at least 1.
    const int even = 2 * static_cast<int>(std::nearbyint(pixels / 2));
    return pixels < static_cast<float>(even) ? even - 1 : even + 1;
}

void UiDrawBoardBlit::MakeBrush(const Vector2& size) {
    brush.width = OddSize(size.x);
    brush.height = OddSize(size.y);
    brush.left.clear();
    // Samples at the centres of the brush's pixels. A brush alpha of 0.25 is stored as 0.75, the
    // most that may remain under it.
    for (int y = 0; y < brush.height; ++y)
        for (int x = 0; x < brush.width; ++x)
            brush.left.push_back(1 - blitTexture
                                         ->Sample((static_cast<float>(x) + 0.5f) / static_cast<float>(brush.width),
                                                  (static_cast<float>(y) + 0.5f) / static_cast<float>(brush.height))
                                         .a);
}

Texture2D* UiDrawBoardBlit::GetTexture() {
    Prepare();
    return board.Get();
}

void UiDrawBoardBlit::ResetBoard() {
    if (!board) return;
    board->SetPixels(std::vector<Color>(static_cast<size_t>(board->width * board->height), Color::white));
    board->Apply();
}

Vector2 UiDrawBoardBlit::PixelAt(const Vector2& screen, const Camera* camera) const {
    const auto& area = *Cast<RectTransform>(transform);
    Vector2 place;
    RectTransformUtility::ScreenPointToLocalPointInRectangle(area, screen, camera, place);
    // The point is relative to the pivot; taking off the minimum counts from the lower left
    // corner. With a minimum of -150 and a ratio of 0.5, x = -50 becomes pixel 50.
    const Vector2 pixel = (place - area.GetRect().GetMin()) * textureRatio;
    return {std::floor(pixel.x), std::floor(pixel.y)};
}

void UiDrawBoardBlit::OnPointerDown(EventSystems::PointerEventData& data) {
    if (finger || !Prepare()) return;
    finger = data.pointerId;
    lastPoint = data.position;
    // The first print is due at once, whatever an earlier stroke left here.
    nextTime = Time::Game();
}

void UiDrawBoardBlit::OnDrag(EventSystems::PointerEventData& data) {
    if (finger != data.pointerId) return;
    const Camera* camera = data.GetPressEventCamera();
    Wipe(PixelAt(std::exchange(lastPoint, data.position), camera), PixelAt(data.position, camera));
}

// The finger moved from one pixel to the other in this frame, and leaves a print in each interval.
void UiDrawBoardBlit::Wipe(const Vector2& from, const Vector2& to) {
    const double frame = Time::GetDeltaTime(), start = Time::Game() - frame;
    // A frame without duration would mean a division by zero below.
    if (frame <= 0 || Time::Game() < nextTime) return;
    // The span that all prints of this move can touch, cut to the board; the upper end is
    // exclusive. From 10 to 20 with a brush of 5 it is 8 to 23.
    const auto reach = [](float from, float to, int brush, int board) {
        const int low = static_cast<int>(std::min(from, to)) - brush / 2, high = static_cast<int>(std::max(from, to)) + brush / 2 + 1;
        return std::pair(std::max(low, 0), std::min(high, board));
    };
    const auto [left, right] = reach(from.x, to.x, brush.width, board->width);
    const auto [bottom, top] = reach(from.y, to.y, brush.height, board->height);
    // Off the board the loops below touch no pixel, but they still run to carry `nextTime` on.
    const bool isOnBoard = left < right && bottom < top;
    std::vector<Color> pixels;
    if (isOnBoard) pixels = board->GetPixels(left, bottom, right - left, top - bottom);

    // Counted from the start of the frame. With a frame of 0.016, an interval of 0.01 and the
    // first print at 0.004, the second falls at 0.014 and the next is due 0.008 into the following
    // frame.
    double time = std::max(0.0, nextTime - start);
    for (; time < frame; time += blitInterval) {
        const Vector2 centre = from + (to - from) * static_cast<float>(time / frame);
        const int brushLeft = static_cast<int>(std::nearbyint(centre.x)) - brush.width / 2;
        const int brushBottom = static_cast<int>(std::nearbyint(centre.y)) - brush.height / 2;
        for (int y = std::max(bottom, brushBottom); y < std::min(top, brushBottom + brush.height); ++y)
            for (int x = std::max(left, brushLeft); x < std::min(right, brushLeft + brush.width); ++x) {
                float& alpha = pixels[static_cast<size_t>((y - bottom) * (right - left) + x - left)].a;
                // Takes the minimum and not the product, so overlapping prints don't add up: 0.75
                // twice stays 0.75.
                alpha = std::min(alpha, brush.left[static_cast<size_t>((y - brushBottom) * brush.width + x - brushLeft)]);
            }
    }
    nextTime = start + time;
    if (!isOnBoard) return;
    board->SetPixels(left, bottom, right - left, top - bottom, pixels);
    board->Apply();
}

void UiDrawBoardBlit::Release() {
    // Lifting, disabling and a change of focus can follow each other; the callback comes once for
    // each press.
    if (!std::exchange(finger, std::nullopt)) return;
    if (releaseCallback) releaseCallback();
}

void UiDrawBoardBlit::PlayDissolve(float duration) {
    if (!IsActiveAndEnabled())
        return Debug::LogError("[UiDrawBoardBlit] Dissolve effect should only activated when the component is active!");
    // A finished tween still counts, as it stays here until `OnDisable` clears it.
    if (dissolve) return Debug::LogError("[UiDrawBoardBlit] One dissolve effect is already running!");
    SwitchDissolve(true);
    dissolve = Tweening::TweenSystem::To(Tweening::Core::DOSetter<float>(Bind<&UiDrawBoardBlit::Dissolve>(*this)), 0, 1, duration);
}

void UiDrawBoardBlit::SwitchDissolve(bool isOn) {
    if (material) material->SetKeyword("ENABLE_DISSOLVE", isOn);
    Dissolve(0);
}

void UiDrawBoardBlit::Dissolve(float share) {
    if (material) material->SetFloat("_AlphaMinus", share);
}

void UiDrawBoardBlit::OnDisable() {
    Release();
    if (!dissolve) return;
    // Killed before the share goes back to 0, or the tween could set it again.
    std::exchange(dissolve, nullptr)->Kill();
    SwitchDissolve(false);
}

} // namespace Client
