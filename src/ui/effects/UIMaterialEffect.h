#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ScriptBehaviour.h"
#include "engine/ui/graphics/Interfaces.h"

namespace Kestrom {

using namespace Engine;

enum class ColorModeEnum { Blend = 0, Additive = 1, Screen = 2 };
ENGINE_ENUM(ColorModeEnum, Blend, Additive, Screen)

// How a graphic looks. The defaults change nothing.
struct UIEffectMaterialKey {
    float BlurDistance = 0; // in texels
    Ref<Texture> OverlayTexture;
    ColorModeEnum OverlayColorMode = ColorModeEnum::Blend;
    float OverlaySpeed = 0;
    bool EnableInnerBevel = false;
    Color HighlightColor = Color::clear;
    ColorModeEnum HighlightColorMode = ColorModeEnum::Blend;
    Color ShadowColor = Color::clear;
    ColorModeEnum ShadowColorMode = ColorModeEnum::Blend;
    Vector2 HighlightOffset;
    uint8_t GrayScale = 0; // 255: no colour is left

    bool operator==(const UIEffectMaterialKey& other) const;
    bool IsEmpty() const { return BlurDistance == 0 && !OverlayTexture && !EnableInnerBevel && GrayScale == 0; }
};

// One material for all graphics that look alike, so that they still draw together.
struct UIEffectMaterials {
    // Below a soft mask the material follows that of the mask. Null if nothing is to look different.
    static Material* Get(const UIEffectMaterialKey& key, Material* softMask);
    static void Free(const Material* material); // once for each `Get`
};

// Gives the graphic beside it the looks that the effects on the same object want together.
class UIMaterialEffect : public ScriptBehaviour, public UI::IMaterialModifier {
    ENGINE_TYPE(UIMaterialEffect, ScriptBehaviour)

public:
    const UIEffectMaterialKey& GetMaterialKey() const { return materialKey; }
    void SetMaterialKey(const UIEffectMaterialKey& key);
    void MarkDirty() const;

    Material* ModifyMaterial(Material* base) override;

private:
    UIEffectMaterialKey materialKey;
    Ref<Material> material;
    WeakRef<Material> softMask; // that it was made for

    void GiveBack();
    void OnEnable() override { MarkDirty(); }
    void OnDisable() override;
};

} // namespace Kestrom
