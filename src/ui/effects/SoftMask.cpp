/*
 * A mask cuts graphics by lending them its own material, which knows the clip area, and gives UI
 * effects the same texture and area directly. A SoftMaskable collects the graphics below it, joins
 * a mask above it and shows that mask's material on them. The loans go through LentMaterials, so
 * other materials on the same graphic come back afterwards. Switch turns everything on or off at
 * once, and UpdateArea follows the mask's rectangle.
 */
#include "ui/effects/SoftMask.h"

#include "engine/graphics/Texture2D.h"
#include "engine/platform/Debug.h"
#include "engine/ui/canvas/RectTransform.h"
#include "ui/effects/LentMaterials.h"
#include "ui/windows/UIEffect.h"

#include <algorithm>

namespace Client {

ENGINE_DESCRIBE(SoftMask) { type.Field("sourceMaterial", &SoftMask::sourceMaterial).Requires<RectTransform>(); }
ENGINE_DESCRIBE(SoftMaskable) {}
ENGINE_DESCRIBE(ExcludeSoftMask) { type.Field("ExcludeChild", &ExcludeSoftMask::ExcludeChild); }

// The mask.

void SoftMask::OnCreate() {
    if (!sourceMaterial) return Debug::LogError("[SoftMask] has no Source Material!", this);
    // Each mask needs a copy of its own, because its area is stored in the material. A shared one
    // would give all masks the area set last.
    sourceMaterial = New<Material>(*sourceMaterial);
    sourceMaterial->EnableKeyword("ENABLE_SOFT_CLIP");
}

void SoftMask::UpdateArea() {
    const std::array<Vector3, 4> corners = static_cast<const RectTransform*>(transform)->GetWorldCorners();
    // Corners 0 and 2 lie opposite each other, so the two describe the whole area.
    const Vector4 rect = {corners[0].x, corners[0].y, corners[2].x, corners[2].y};
    // Without a noticeable move there is nothing to pass on, which makes repeated calls cheap.
    if ((rect - lastRect).SqrMagnitude() < 1e-10f) return;
    lastRect = rect;
    if (!sourceMaterial) return;
    sourceMaterial->SetVector("_ClipArea", rect);
    for (const WeakRef<UIEffect>& effect : effects)
        if (effect) effect->SetSoftMaskRect(rect);
}

void SoftMask::PassMaskTo(UIEffect& effect) const {
    if (!sourceMaterial) return;
    // While the mask is off the effect gets a null texture. A texture that isn't a Texture2D
    // becomes null as well.
    auto* texture = isOn ? Cast<Texture2D>(sourceMaterial->GetTexture("_ClipTex")) : nullptr;
    const Vector2 scale = sourceMaterial->GetTextureScale("_ClipTex"), offset = sourceMaterial->GetTextureOffset("_ClipTex");
    effect.SetSoftMaskData(texture, {scale.x, scale.y, offset.x, offset.y}, lastRect);
}

void SoftMask::Switch(bool on) {
    isOn = on;
    // Those that are gone must leave first, as the loops below use the others without asking.
    std::erase(children, nullptr);
    std::erase(effects, nullptr);
    for (const WeakRef<SoftMaskable>& child : children) child->Show(isOn ? sourceMaterial.Get() : nullptr);
    for (const WeakRef<UIEffect>& effect : effects) PassMaskTo(*effect);
}

void SoftMask::OnEnable() {
    // Before Switch, which hands `lastRect` on to the effects.
    UpdateArea();
    Switch(true);
}

void SoftMask::AddEffect(UIEffect& effect) {
    // Adding it twice keeps one entry, but the effect still gets the current data.
    if (!std::ranges::count(effects, &effect)) effects.push_back(&effect);
    PassMaskTo(effect);
}

void SoftMask::AddChild(SoftMaskable& child) {
    if (!std::ranges::count(children, &child)) children.push_back(&child);
    child.Show(isOn ? sourceMaterial.Get() : nullptr);
}

// What it cuts.

void SoftMaskable::Show(Material* material) {
    for (const WeakRef<UI::MaskableGraphic>& graphic : graphics) {
        if (!graphic) continue;
        if (material)
            LentMaterials::Put(*graphic, *this, *material);
        else
            LentMaterials::TakeBack(*graphic, this);
    }
}

void SoftMaskable::Collect(const SceneObject& object) {
    const auto* exclusion = object.GetComponent<ExcludeSoftMask>();
    // An exclusion spares the object's own graphic in any case, and what is below it only with
    // `ExcludeChild`.
    auto* graphic = exclusion ? nullptr : object.GetComponent<UI::MaskableGraphic>();
    if (graphic && !Cast<RendererHost>(graphic)) graphics.push_back(graphic);
    if (exclusion && exclusion->ExcludeChild) return;
    // A child with its own SoftMaskable collects for itself; otherwise two would lend to the same
    // graphics.
    for (const Ref<SceneObject>& child : object.Children())
        if (!child->GetComponent<SoftMaskable>()) Collect(*child);
}

void SoftMaskable::ResetGraphics() {
    // The former list is kept to find graphics that no longer belong here. They give the material
    // back, while AddChild lends it to the present ones, new or old.
    const std::vector<WeakRef<UI::MaskableGraphic>> former = std::exchange(graphics, {});
    Collect(*sceneObject);
    for (const WeakRef<UI::MaskableGraphic>& graphic : former)
        if (graphic && !std::ranges::count(graphics, graphic)) LentMaterials::TakeBack(*graphic, this);
    if (softMask) softMask->AddChild(*this);
}

void SoftMaskable::RemoveGraphics(UI::MaskableGraphic& graphic) {
    if (std::erase(graphics, &graphic)) LentMaterials::TakeBack(graphic, this);
}

void SoftMaskable::Join(SoftMask* mask) {
    // Null goes on even if there was no mask, because loans may have to be taken back.
    if (mask && softMask == mask) return;
    if (softMask) softMask->RemoveChild(*this);
    softMask = mask;
    if (mask)
        mask->AddChild(*this);
    else
        Show(nullptr); // a copy, too, which begins as its source was shown
}

void SoftMaskable::OnParentChanged() {
    if (IsActiveAndEnabled()) Join(GetComponentInParent<SoftMask>(true));
}

} // namespace Client
