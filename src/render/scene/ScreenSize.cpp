/*
 * Fits things to the screen when its size differs from the one they were made for.
 * ScreenSizeFollower compares sizes in each late frame and calls Follow on a change; the adaptor
 * answers by stretching its scale, the anchor by keeping its distance to the left or right edge.
 * Both need the follower's OnStart, which sets the size to compare with.
 */
#include "render/scene/ScreenSize.h"

#include "engine/platform/Debug.h"
#include "engine/platform/Screen.h"
#include "engine/scene/AfterCopy.h"
#include "render/pipeline/cameras/Cameras.h"

namespace Client {

ENGINE_DESCRIBE(ScreenSizeFollower) {
    type.Field("baseScreenWidth", &ScreenSizeFollower::baseScreenWidth).Field("baseScreenHeight", &ScreenSizeFollower::baseScreenHeight);
}

void ScreenSizeFollower::OnStart() {
    // Begins with the base size, so a screen of just that size never calls Follow, and any other
    // does in the first late frame.
    lastWidth = baseScreenWidth;
    lastHeight = baseScreenHeight;
}

void ScreenSizeFollower::OnLateFrame() {
    const int width = Screen::GetWidth(), height = Screen::GetHeight();
    if (width == lastWidth && height == lastHeight) return;
    lastWidth = width;
    lastHeight = height;
    // A size of 0 is remembered but not followed, which avoids dividing by it; the next real size
    // differs and is followed.
    if (width > 0 && height > 0) Follow(static_cast<float>(width), static_cast<float>(height));
}

ENGINE_DESCRIBE(ScreenSizeAdaptor) { CopyNotes(&ScreenSizeAdaptor::baseScale, &ScreenSizeAdaptor::stretched); }

void ScreenSizeAdaptor::OnStart() {
    ScreenSizeFollower::OnStart();
    const Vector3 scale = transform->GetLocalScale();
    if (scale != stretched) baseScale = scale; // else it is a copy of something that has been stretched
}

void ScreenSizeAdaptor::Follow(float width, float height) {
    const float a = width / static_cast<float>(baseScreenWidth), b = height / static_cast<float>(baseScreenHeight);
    // Only the side with the larger factor grows, always from the unstretched scale. For a base of
    // 1920 by 1080, a screen of 2400 by 1080 gives 1.25 and 1, so x is scaled by 1.25.
    stretched = Maths::Scale(baseScale, a > b ? Vector3{a / b, 1, 1} : Vector3{1, b / a, 1});
    transform->SetLocalScale(stretched);
}

ENGINE_DESCRIBE(ScreenSizeAnchor) {
    type.Field("anchorToLeft", &ScreenSizeAnchor::anchorToLeft);
    CopyNotes(&ScreenSizeAnchor::isAdapted);
}

void ScreenSizeAnchor::OnStart() {
    ScreenSizeFollower::OnStart();
    camera = GetComponentInParent<Camera>();
    if (!camera) camera = SrpEngine::Cameras::GetMainCamera();
    if (!camera) {
        Debug::LogError("[ScreenSizeAnchor] The target camera is missing!", this);
        return SetEnabled(false);
    }
    const float width = static_cast<float>(Screen::GetWidth()), ratio = width / static_cast<float>(Screen::GetHeight());
    const float x = camera->WorldToScreenPoint(transform->GetPosition()).x / width;
    const float edge = anchorToLeft ? 0 : 1, origin = isAdapted ? edge : 0.5f; // authored places lie around the middle
    // The distance to the edge, as a share of the base screen's width. With a base ratio of 1.6, a
    // screen ratio of 2 and a left anchor, a thing at 0.18 gives -0.32 * 2 / 1.6 + 0.5 = 0.1;
    // Follow then puts it at 0.1 * 1.6 / 2 = 0.08 of the width.
    offsetToAnchor = (x - origin) * ratio / GetBaseRatio() + origin - edge;
}

void ScreenSizeAnchor::Follow(float width, float height) {
    if (!camera) return;
    Vector3 at = camera->WorldToScreenPoint(transform->GetPosition());
    // Changes only x, so the height on the screen and the depth stay.
    at.x = (offsetToAnchor * GetBaseRatio() / (width / height) + (anchorToLeft ? 0 : 1)) * width;
    transform->SetPosition(camera->ScreenToWorldPoint(at));
    // From now on the position is measured from the edge, so a later OnStart must not treat it as
    // an authored one.
    isAdapted = true;
}

} // namespace Client
