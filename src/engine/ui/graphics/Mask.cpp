/*
 * Marks the shape of a graphic in the stencil, one bit for each level of masks, so that graphics
 * below can test for the bits of the masks above them. `StartMaterial` makes a pair of materials
 * from one base: the first sets this level's bit, the second clears it. Turning a mask on or off
 * or moving it changes the levels below, so the graphics there are marked to fetch their materials
 * again.
 */
#include "engine/ui/graphics/Mask.h"

#include "engine/platform/Debug.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/RectTransformUtility.h"
#include "engine/ui/graphics/StencilMaterial.h"

namespace Engine::UI {

ENGINE_DESCRIBE(Mask) { type.Field("showMaskGraphic", &Mask::showMaskGraphic).Requires<RectTransform>().OnePerObject(); }

Mask::~Mask() {
    StencilMaterial::Remove(start.Get());
    StencilMaterial::Remove(end.Get());
}

void Mask::SetShowMaskGraphic(bool does) {
    showMaskGraphic = does;
    if (Graphic* graphic = GetGraphic()) graphic->MarkMaterial();
}

int Mask::CountAbove(const Transform& transform) {
    int count = 0;
    for (const Transform* ancestor = &transform; ancestor; ancestor = ancestor->GetParent()) {
        const auto* mask = ancestor == &transform ? nullptr : ancestor->GetComponent<Mask>();
        if (mask && mask->IsActive() && mask->GetGraphic()) ++count;
        const auto* canvas = ancestor->GetComponent<Canvas>();
        if (canvas && canvas->GetOverrideSorting()) break;
    }
    return std::min(count, most);
}

Material* Mask::StartMaterial(Material& base) {
    if (!IsActive()) return nullptr;
    // The former pair is given back only after the new one is requested, so an unchanged request
    // finds its shared copy still alive.
    const Ref<Material> formerStart = std::exchange(start, nullptr), formerEnd = std::exchange(end, nullptr);
    const int above = CountAbove(*transform);
    if (above == most)
        Debug::LogWarning("[Mask]" + GetName() + ", more than 8 masks above each other", this);
    else {
        // With 2 masks above, `bit` is 4 and `below` is 3: the start refers to 7, the end to 3,
        // and both read 3 and write only 4.
        const int bit = 1 << above, below = bit - 1;
        start = StencilMaterial::Add(base, {below + bit, 2, 3, showMaskGraphic ? 15 : 0, below, bit});
        end = StencilMaterial::Add(base, {below, 1, 3, 0, below, bit});
    }
    StencilMaterial::Remove(formerStart.Get());
    StencilMaterial::Remove(formerEnd.Get());
    return start.Get();
}

bool Mask::IsRaycastLocationValid(const Vector2& screen, Camera* camera) {
    return !IsActive() || RectTransformUtility::RectangleContainsScreenPoint(*GetRectTransform(), screen, camera);
}

void Mask::MarkBelow() {
    if (Canvas* canvas = Canvas::Of(*this)) canvas->MarkHierarchy(nullptr);
    for (Graphic* graphic : GetComponentsInChildren<Graphic>()) graphic->MarkMaterial();
}

} // namespace Engine::UI
