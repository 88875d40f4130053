/*
 * Shows an object in a window: a camera draws it into a temporary texture, and an image displays
 * that. Display places the object and sets up the camera. OnLateFrame then gets the texture once
 * the image has a size, fits scale and aspect, and keeps the list of taken renderers in step with
 * the hierarchy. Taken renderers move to the camera's layer and their textures are sharpened, with
 * the former state noted for the way back. OnDisable returns texture and renderers but keeps
 * `shown`, so a later frame can take them again.
 */
#include "ui/windows/UI3DDisplay.h"

#include "core/NotesOn.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/device/RenderTexture.h"
#include "engine/platform/Debug.h"
#include "engine/platform/Time.h"
#include "engine/scene/AfterCopy.h"
#include "engine/ui/layout/LayoutRebuilder.h"
#include "ui/windows/FormerLooks.h"

#include <algorithm>

namespace Kestrom {

using Client::FormerLooks;

ENGINE_DESCRIBE(UI3DDisplay) {
    type.Field("displayImage", &UI3DDisplay::displayImage)
        .Field("displayCamera", &UI3DDisplay::displayCamera)
        .Field("displayLayer", &UI3DDisplay::displayLayer)
        .Field("dragSpeed", &UI3DDisplay::dragSpeed)
        .Field("displayRotation", &UI3DDisplay::displayRotation)
        .Field("displayScale", &UI3DDisplay::displayScale)
        .Field("fitScaleRoot", &UI3DDisplay::fitScaleRoot)
        .Field("autoFixed", &UI3DDisplay::autoFixed)
        .Field("standScale", &UI3DDisplay::standScale)
        .Field("scalePow", &UI3DDisplay::scalePow);
    CopyNotes(&UI3DDisplay::dragRotation, &UI3DDisplay::orthographicSize, &UI3DDisplay::shown);
}

// Small pictures want sharper textures.

namespace {

struct Sharpened {
    float mipMapBias = 0; // that it had
    int uses = 0;
};
Client::NotesOn<Texture, Sharpened> sharpened;

void Sharpen(Texture& texture) {
    Sharpened& note = sharpened.Get(texture);
    // Only the first use notes the former bias, as a second one would note -5. With two users the
    // count goes to 2; the first Unsharpen lowers it to 1 and leaves the bias, the second restores
    // it.
    if (note.uses++ == 0) note.mipMapBias = std::exchange(texture.mipMapBias, -5.0f);
}
void Unsharpen(Texture& texture) {
    Sharpened* note = sharpened.Find(texture);
    if (!note || --note->uses > 0) return;
    texture.mipMapBias = note->mipMapBias;
    sharpened.Remove(texture);
}

} // namespace

void UI3DDisplay::OnCreate() {
    if (!displayImage) displayImage = GetComponent<UI::RawImage>();
    // Display may have run before this, and what it has switched on must stay on.
    if (!shown) Switch(false);
}

void UI3DDisplay::OnLateFrame() {
    if (!shown) return GiveBack(true);
    TakeTexture();
    // The root comes before the camera, which reads the root's scale. Renderers that have left are
    // given back before those now below the object are taken.
    FitRoot();
    FitCamera();
    GiveBack(false);
    Take(*shown);
}

void UI3DDisplay::OnDisable() {
    GiveTexture();
    GiveBack(true);
}

// The thing and its camera.

void UI3DDisplay::Display(SceneObject& displayObject, const Camera& lookCamera) {
    Display(displayObject, {.position = lookCamera.transform->GetLocalPosition(),
                            .rotation = lookCamera.transform->GetLocalRotation(),
                            .isOrthographic = lookCamera.orthographic,
                            .orthographicSize = lookCamera.orthographicSize,
                            .fieldOfView = lookCamera.fieldOfView,
                            .near = lookCamera.nearClipPlane,
                            .far = lookCamera.farClipPlane});
}

void UI3DDisplay::DisplayPerspective(SceneObject& displayObject, const Vector3& position, const Vector3& rotation, float fieldOfView,
                                     float near, float far, const Vector3& offset) {
    Display(displayObject, {.position = position,
                            .rotation = Quaternion::Euler(rotation),
                            .fieldOfView = fieldOfView,
                            .near = near,
                            .far = far,
                            .offset = offset});
}

void UI3DDisplay::DisplayOrthographic(SceneObject& displayObject, const Vector3& position, const Vector3& rotation, float orthographicSize,
                                      float near, float far) {
    Display(displayObject, {.position = position,
                            .rotation = Quaternion::Euler(rotation),
                            .isOrthographic = true,
                            .orthographicSize = orthographicSize,
                            .fieldOfView = 60,
                            .near = near,
                            .far = far});
}

void UI3DDisplay::Display(SceneObject& displayObject, const View& view) {
    if (!displayImage) displayImage = GetComponent<UI::RawImage>(); // the window may never have been open
    Debug::Assert(displayImage && displayCamera, "[UI3DDisplay] needs an image and a camera", this);
    if (!displayImage || !displayCamera) return;
    // The same object shown again keeps its renderers taken; only another one makes the display
    // give them back first.
    if (shown != &displayObject) ClearDisplay();
    shown = &displayObject;

    Transform& parent = fitScaleRoot ? *fitScaleRoot : *transform;
    Transform& object = *displayObject.transform;
    object.SetParent(&parent);
    object.SetLocalPosition(view.offset);
    object.SetLocalRotation(GetRotation());
    object.SetLocalScale(displayScale);

    Camera& camera = *displayCamera;
    // Take puts the renderers on displayLayer, the one layer this camera draws. The mask keeps the
    // bit number within 0 to 31.
    camera.cullingMask = LayerMask::Bit(displayLayer & 31);
    camera.sceneObject->layer = 0;
    camera.sceneObject->SetActive(true);
    if (texture) Switch(true); // scripts may have hidden the last thing
    camera.orthographic = view.isOrthographic;
    // Kept unscaled, because FitCamera multiplies it anew in each frame. Starting from the
    // camera's value, a scale of 2 would turn 5 into 10 and then into 20.
    camera.orthographicSize = orthographicSize = view.orthographicSize;
    camera.fieldOfView = view.fieldOfView;
    camera.nearClipPlane = view.near;
    camera.farClipPlane = view.far;
    camera.transform->SetLocalPosition(view.position + view.offset);
    camera.transform->SetLocalRotation(view.rotation);

    UI::LayoutRebuilder::Settle(*displayImage->GetRectTransform()); // the window may be new, and the image has no size yet
    // Does the work of a frame at once, so the object need not wait for the next one to get its
    // layer and texture.
    if (IsActiveAndEnabled()) OnLateFrame();
}

// The object stays where it is in the hierarchy, and the texture is kept for the next one.
void UI3DDisplay::ClearDisplay() {
    GiveBack(true);
    shown = nullptr;
}

// In each frame, as the scale of the screen changes when the device is turned. A window that grows out of nothing has none at first.
void UI3DDisplay::FitRoot() const {
    if (!fitScaleRoot) return;
    const Transform* parent = fitScaleRoot->GetParent();
    const Vector3 own = transform->GetLocalScale(), outer = parent ? parent->GetLossyScale() : Vector3::one;
    if (outer.x == 0 || outer.y == 0 || outer.z == 0) return;
    // Cancels the scale above the root: with 1 here and 0.5 there, the root gets 2 and ends at 1
    // in the world. A zero above has been sorted out, as it would be a divisor.
    const Vector3 scale = {own.x / outer.x, own.y / outer.y, own.z / outer.z};
    if (fitScaleRoot->GetLocalScale() != scale) fitScaleRoot->SetLocalScale(scale);
}

void UI3DDisplay::FitCamera() const {
    if (!displayCamera) return;
    // The texture keeps its first size. In an image that has got another shape, the thing still has its own.
    const Vector2 image = displayImage ? displayImage->GetRectTransform()->GetRect().GetSize() : Vector2();
    if (image.x >= 1 && image.y >= 1) displayCamera->SetAspect(image.x / image.y);
    if (!fitScaleRoot) return;
    const float scale = fitScaleRoot->GetLocalScale().x;
    if (!autoFixed) {
        // The object hangs below the root and grows with it, so the view must grow alike: size 5
        // at scale 2 becomes 10, and the picture stays the same.
        displayCamera->orthographicSize = orthographicSize * scale;
        return;
    }
    const Transform* parent = transform->GetParent();
    const float outer = parent ? parent->GetLossyScale().x : 1;
    // With size 5, scale 2, standScale 1, outer 0.5 and scalePow 1, this gives 5 * 2 * 0.5 = 5
    // instead of 10, so the object looks twice as large in its image.
    if (displayCamera->orthographic && standScale > outer)
        displayCamera->orthographicSize = orthographicSize * scale * std::pow(outer / standScale, scalePow);
}

// Turning.

Quaternion UI3DDisplay::GetRotation() const {
    const Quaternion base = Quaternion::Euler(displayRotation);
    return base * Quaternion::AngleAxis(dragRotation, base * Vector3::up);
}

void UI3DDisplay::ResetRotation() {
    dragRotation = 0;
    if (shown) shown->transform->SetRotation(GetRotation());
}

void UI3DDisplay::SetRotation(const Vector3& rotation) {
    displayRotation = rotation;
    if (shown) shown->transform->SetRotation(GetRotation());
}

void UI3DDisplay::SetScale(const Vector3& scale) {
    displayScale = scale;
    if (shown) shown->transform->SetLocalScale(scale);
}

void UI3DDisplay::OnDrag(EventSystems::PointerEventData& eventData) {
    constexpr float pause = 0.1f; // seconds after which another finger takes over
    // Two fingers must not turn the object together. If finger 0 last turned it at 2.00, finger 1
    // is ignored at 2.05 and takes over at 2.11.
    if (!shown || dragSpeed <= 0 || (finger != eventData.pointerId && Time::GetUnscaledTime() < turnedAt + pause)) return;
    finger = eventData.pointerId;
    turnedAt = Time::GetUnscaledTime();
    // A drag of 100 to the right at a dragSpeed of 25 lowers the angle by 50.
    dragRotation -= eventData.delta.x * dragSpeed / 50;
    shown->transform->SetRotation(GetRotation());
}

// The picture.

void UI3DDisplay::TakeTexture() {
    if (texture || !shown || !displayImage || !displayCamera) return;
    // GiveTexture leaves `size` as it is, so a window opened again gets a texture of the same size
    // without measuring.
    if (size.x < 1 || size.y < 1) {
        constexpr float largest = 2048;
        size = displayImage->GetRectTransform()->GetRect().GetSize();
        if (size.x < 1 || size.y < 1) return; // the layout has not been there yet
        // One divisor for both sides keeps the shape: 3600 x 1200 is divided by max(2, 1) and
        // becomes 1800 x 600.
        if (size.x > largest || size.y > largest) size = size / std::max(size.x / 1800, size.y / 1200);
    }
    texture = RenderTexture::GetTemporary({.width = static_cast<int>(size.x),
                                           .height = static_cast<int>(size.y),
                                           .colorFormat = RenderTextureFormat::ARGB32,
                                           .depthBufferBits = 32});
    displayImage->SetTexture(texture.Get());
    displayCamera->SetTargetTexture(texture.Get());
    Switch(true);
}

void UI3DDisplay::GiveTexture() {
    if (!texture) return;
    // Image and camera let go of the texture before its release, after which it may be handed to
    // another user.
    if (displayImage) displayImage->SetTexture(nullptr);
    if (displayCamera) displayCamera->SetTargetTexture(nullptr);
    Switch(false);
    RenderTexture::ReleaseTemporary(std::exchange(texture, nullptr).Get());
}

void UI3DDisplay::Switch(bool isOn) const {
    if (displayImage) displayImage->SetEnabled(isOn);
    if (displayCamera) displayCamera->SetEnabled(isOn);
}

// What the camera sees.

void UI3DDisplay::Take(const SceneObject& object) {
    for (const Ref<Component>& component : object.Components()) {
        auto* renderer = Cast<Renderer>(component.Get());
        if (!renderer) continue;
        if (!FormerLooks::IsWith(*renderer, *this)) {
            // One that is off is left alone, and taken in a later frame if it has been switched on
            // by then.
            if (!renderer->GetEnabled()) continue;
            FormerLooks::Take(*renderer, *this);
            const Material* material = renderer->GetSharedMaterial();
            Texture* picture = material ? material->GetMainTexture() : nullptr;
            if (picture) Sharpen(*picture);
            // The texture is noted with the renderer, as the material may have another by the time
            // Release lowers the count.
            taken.push_back({renderer, picture});
        }
        // Set in each frame, also for those taken long ago, so a layer changed from outside does
        // not last.
        renderer->sceneObject->layer = displayLayer;
    }
    // Inactive children are passed over until they are active. Those taken before stay taken,
    // since GiveBack looks at the hierarchy and not at activity.
    for (const Ref<SceneObject>& child : object.Children())
        if (child->IsActiveSelf()) Take(*child);
}

void UI3DDisplay::Release(const Taken& one, const Component& display) {
    if (one.renderer) FormerLooks::GiveBack(*one.renderer, display);
    // The count must fall even when the renderer is gone, or the texture would stay sharpened.
    if (one.texture) Unsharpen(*one.texture);
}

void UI3DDisplay::GiveBack(bool all) {
    std::erase_if(taken, [&](const Taken& one) {
        // `all` is tested first, because `shown` may be null in that case. Entries whose renderer
        // is gone are released in either case.
        if (!all && one.renderer && one.renderer->transform->IsChildOf(*shown->transform)) return false;
        Release(one, *this);
        return true;
    });
}

} // namespace Kestrom
