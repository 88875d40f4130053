/*
 * Lets graphics with equal looks share one material. Effects store a key in `UIMaterialEffect`,
 * and `ModifyMaterial` then fetches the material for that key and the current soft mask from a
 * table that counts uses. A new key, another mask or disabling gives it back, so each material
 * fetched is freed once. Setting a key does not ask the graphic for a new pass; `MarkDirty` does.
 */
#include "ui/effects/UIMaterialEffect.h"

#include "engine/graphics/Shader.h"
#include "engine/platform/Debug.h"
#include "engine/ui/graphics/Graphic.h"
#include "engine/ui/graphics/MaterialCopies.h"

#include <algorithm>

namespace Kestrom {

ENGINE_DESCRIBE(UIMaterialEffect) {}

// Looks.

static Vector4 Difference(const Color& a, const Color& b) { return {a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a}; }

bool UIEffectMaterialKey::operator==(const UIEffectMaterialKey& other) const {
    // Compared with squared lengths, so colours and offsets less than 0.00001 apart count as
    // equal.
    constexpr float least = 1e-10f;
    return BlurDistance == other.BlurDistance && OverlayTexture == other.OverlayTexture && OverlayColorMode == other.OverlayColorMode &&
           OverlaySpeed == other.OverlaySpeed && EnableInnerBevel == other.EnableInnerBevel &&
           HighlightColorMode == other.HighlightColorMode && ShadowColorMode == other.ShadowColorMode && GrayScale == other.GrayScale &&
           Difference(HighlightColor, other.HighlightColor).SqrMagnitude() < least &&
           Difference(ShadowColor, other.ShadowColor).SqrMagnitude() < least &&
           (HighlightOffset - other.HighlightOffset).SqrMagnitude() < least;
}

// Only switches things on and resets nothing, so it needs a material that carries no looks yet.
static void Apply(const UIEffectMaterialKey& key, Material& material) {
    if (key.BlurDistance > 0) {
        material.EnableKeyword("UIEFFECT_BLUR");
        material.SetFloat("_BlurDistance", key.BlurDistance);
    }
    if (key.OverlayTexture) {
        const bool moves = key.OverlaySpeed > 0;
        material.EnableKeyword(moves ? "UIEFFECT_OVERLAY_ANIMATION" : "UIEFFECT_OVERLAY");
        if (moves) material.SetFloat("_OverlaySpeed", key.OverlaySpeed);
        material.SetTexture("_OverlayTex", key.OverlayTexture.Get());
        material.SetInt("_OverlayColorMode", static_cast<int>(key.OverlayColorMode));
    }
    if (key.EnableInnerBevel) {
        material.EnableKeyword("UIEFFECT_INNER_BEVEL");
        material.SetColor("_HighlightColor", key.HighlightColor);
        material.SetInt("_HighlightColorMode", static_cast<int>(key.HighlightColorMode));
        material.SetColor("_ShadowColor", key.ShadowColor);
        material.SetInt("_ShadowColorMode", static_cast<int>(key.ShadowColorMode));
        material.SetVector("_HighlightOffset", {key.HighlightOffset.x, key.HighlightOffset.y, 0, 0});
    }
    if (key.GrayScale == 0) return;
    material.EnableKeyword(key.GrayScale == 255 ? "UIEFFECT_GRAYSCALE" : "UIEFFECT_GRAYSCALE_LERP");
    // The share of colour that remains: a `GrayScale` of 51 gives 0.8.
    if (key.GrayScale < 255) material.SetFloat("_GrayLerp", 1 - static_cast<float>(key.GrayScale) / 255);
}

// Materials.

namespace {

// Holds the material alive while `uses` is above 0, but does not keep the mask's material alive.
struct Entry {
    UIEffectMaterialKey key;
    WeakRef<Material> softMask;
    Ref<Material> material;
    int uses;
};
std::vector<Entry> entries; // few: one for each look

Ref<Material> Make(const UIEffectMaterialKey& key, Material* softMask) {
    const Ref<Shader> shader = Shader::Find("UI/Effect");
    if (!shader) {
        Debug::LogError("Can not found shader: 'UI/Effect'");
        return nullptr;
    }
    // Holds key and shader by value, so it stays usable after this call has ended.
    const auto change = [key, shader](Material& made) {
        made.SetShader(shader.Get());
        Apply(key, made);
    };
    if (softMask) return UI::MaterialCopies::Make(*softMask, change);
    const Ref<Material> made = New<Material>(*shader);
    change(*made);
    return made;
}

} // namespace

Material* UIEffectMaterials::Get(const UIEffectMaterialKey& key, Material* softMask) {
    if (key.IsEmpty()) return nullptr;
    // The mask is part of the search: equal looks below different masks get different materials.
    const auto known = std::ranges::find_if(entries, [&](const Entry& entry) { //
        return entry.softMask.Address() == softMask && entry.key == key;
    });
    if (known != entries.end()) {
        ++known->uses;
        return known->material.Get();
    }
    const Ref<Material> made = Make(key, softMask);
    // Null is not counted as a use, so there is nothing to free after it.
    return made ? entries.emplace_back(key, softMask, made, 1).material.Get() : nullptr;
}

void UIEffectMaterials::Free(const Material* material) {
    const auto entry = std::ranges::find(entries, material, [](const Entry& one) { return one.material.Get(); });
    if (entry == entries.end()) return Debug::LogError("Can not find the material key.");
    // The last use removes the entry, and with it the table's hold on the material.
    if (--entry->uses == 0) entries.erase(entry);
}

// On a graphic.

void UIMaterialEffect::SetMaterialKey(const UIEffectMaterialKey& key) {
    if (materialKey == key) return;
    materialKey = key;
    // The next `ModifyMaterial` fetches the material for the new key.
    GiveBack();
}

void UIMaterialEffect::MarkDirty() const {
    if (auto* graphic = GetComponent<UI::Graphic>()) graphic->MarkMaterial();
}

void UIMaterialEffect::GiveBack() {
    if (material) UIEffectMaterials::Free(material.Get());
    material = nullptr;
}

void UIMaterialEffect::OnDisable() {
    GiveBack();
    // Makes the graphic ask again; `ModifyMaterial` then returns the base, as this is no longer
    // enabled.
    MarkDirty();
}

Material* UIMaterialEffect::ModifyMaterial(Material* base) {
    auto* graphic = IsActiveAndEnabled() ? GetComponent<UI::Graphic>() : nullptr;
    if (!graphic) return base;
    Material* own = graphic->GetMaterial();
    // The keyword on the graphic's own material, not on `base`, tells whether a soft mask is at
    // work.
    Material* mask = own && own->IsKeywordEnabled("ENABLE_SOFT_CLIP") ? own : nullptr;
    // Has to come before the fetch below, which is skipped while a material is held.
    if (softMask.Address() != mask) GiveBack();
    softMask = mask;
    if (!material) material = UIEffectMaterials::Get(materialKey, mask);
    return material ? material.Get() : base;
}

} // namespace Kestrom
