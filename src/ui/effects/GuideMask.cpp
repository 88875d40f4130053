/*
 * A routine closes a round hole in the material `ma`, from a start radius down to one that takes
 * its edge through the target's corners. OnStart finds the material, then plays what was asked for
 * before there was one. Close sets the radius frame by frame while Follow keeps the centres on the
 * target, and OnImage draws a camera's picture through the same material.
 */
#include "ui/effects/GuideMask.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/graphics/Image.h"

namespace Client {

ENGINE_DESCRIBE(GuideMask) {
    type.Field("ma", &GuideMask::ma)
        .Field("ChangeSpeed", &GuideMask::ChangeSpeed)
        .Field("Acceleration", &GuideMask::Acceleration)
        .Field("waitTime", &GuideMask::waitTime)
        .Field("uiRect", &GuideMask::uiRect)
        .Field("cam", &GuideMask::cam)
        .Field("rootRect", &GuideMask::rootRect)
        .Field("isPlay", &GuideMask::isPlay);
}

void GuideMask::OnStart() {
    if (const auto* image = ma ? nullptr : GetComponent<UI::Image>()) ma = image->GetMaterial();
    if (!ma) return Debug::LogError("Can not find GuideMaskShader!");
    if (std::exchange(isPlay, false)) DoChangeEffect();
}

void GuideMask::OnImage(RenderTexture& source, RenderTexture& destination) { Graphics::Blit(&source, &destination, ma.Get()); }

// Without a material this only notes the wish in `isPlay`, which OnStart fulfils. A running
// routine is stopped first, or two would write their radii in turn.
void GuideMask::DoChangeEffect() {
    isPlay = !ma;
    StopAllRoutines();
    if (ma) closing = StartRoutine(Close());
}

Routine GuideMask::Close() {
    ma->SetFloat("_Radius", startRadius);
    if (!rootRect || !uiRect || !cam) co_return;
    for (const char* centre : {"_Center_X", "_Center_Y", "_Center_XR", "_Center_YR"}) ma->SetFloat(centre, 0.5f);
    co_await RealSeconds(waitTime);
    if (!rootRect || !uiRect || !cam) co_return; // gone meanwhile

    // The hole's edge is where the distances from its two centres add up to `radius`. This radius takes it through the target's corners.
    const Vector2 size = uiRect->GetRect().GetSize(), whole = rootRect->GetRect().GetSize();
    const Vector2 share = {size.x / whole.x, size.y / whole.y};
    const bool isWide = size.x > size.y;
    const float narrow = isWide ? share.y : share.x, along = isWide ? share.x : share.y;
    const float half = narrow * narrow / 2;
    // A corner is half of `narrow` from the near centre on both axes; from the far one it is
    // `along` less that half on the long axis. Shares of 0.4 and 0.2 give 0.1414 + 0.3162 =
    // 0.4576.
    const float smallest = std::sqrt(half) + std::sqrt(half + along * along - narrow * along);

    float speed = ChangeSpeed;
    for (float radius = startRadius; radius > smallest && uiRect && rootRect && cam;) {
        Follow(share);
        // The floor of 0.05 keeps an Acceleration below 1 from stopping the hole before it
        // arrives.
        if (radius - smallest <= 0.25f) speed = std::max(speed * Acceleration, 0.05f);
        // A step counts as 0.03 seconds at most. Clamping to `smallest` is also what ends the
        // loop.
        radius = std::max(radius - speed * static_cast<float>(std::min(Time::fixedDeltaTime, 0.03)), smallest);
        ma->SetFloat("_Radius", radius);
        co_await NextFrame();
    }
}

// The hole has two centres on the target's long axis, half its short side away from the ends.
void GuideMask::Follow(const Vector2& share) const {
    const Rect target = uiRect->GetRect(), root = rootRect->GetRect();
    const Vector3 screen = RectTransformUtility::WorldToScreenPoint(cam.Get(), uiRect->GetPosition());
    Vector2 place;
    RectTransformUtility::ScreenPointToLocalPointInRectangle(*rootRect, {screen.x, screen.y}, cam.Get(), place);
    // `place` is the target's pivot, so its centre is added. With a root 1000 wide that begins at
    // -500, a pivot at 100 and a centre 50 beside it give 650 / 1000 = 0.65.
    const Vector2 centre = {(place.x - root.x + target.GetCenter().x) / root.width,
                            (place.y - root.y + target.GetCenter().y) / root.height};

    // Converts between shares of the height and of the width. A target of 200 by 50 in a root of
    // 1000 by 500 reaches (0.2 - 0.1 / 2) / 2 = 0.075, or 75 units.
    const float form = root.width / root.height;
    Vector2 reach; // from the centre to either of the two
    if (target.width > target.height)
        reach.x = (share.x - share.y / form) / 2;
    else
        reach.y = (share.y - share.x * form) / 2;
    ma->SetFloat("_Center_X", centre.x - reach.x);
    ma->SetFloat("_Center_Y", centre.y - reach.y);
    ma->SetFloat("_Center_XR", centre.x + reach.x);
    ma->SetFloat("_Center_YR", centre.y + reach.y);
}

} // namespace Client
