#pragma once

#include "engine/graphics/geometry/Sprite.h"
#include "engine/ui/graphics/MaskableGraphic.h"

namespace Engine::UI {

// Shows a sprite: whole, with borders that keep their size, repeated, or only a part of it.
class Image : public MaskableGraphic {
    ENGINE_TYPE(Image, MaskableGraphic)

public:
    enum class Type { Simple = 0, Sliced = 1, Tiled = 2, Filled = 3 };
    enum class FillMethod { Horizontal = 0, Vertical = 1, Radial90 = 2, Radial180 = 3, Radial360 = 4 };

    Sprite* GetSprite() const { return sprite.Get(); }
    void SetSprite(Sprite* value);
    void SetOverrideSprite(Sprite* value); // shown instead, if there is one
    Sprite* GetShownSprite() const { return overrideSprite ? overrideSprite.Get() : sprite.Get(); }
    Type GetImageType() const { return imageType; }
    void SetImageType(Type value) { Set(imageType, value); }
    float GetFillAmount() const { return fillAmount; }
    void SetFillAmount(float value) { Set(fillAmount, Maths::Clamp01(value)); }
    FillMethod GetFillMethod() const { return fillMethod; }
    void SetFillMethod(FillMethod value) { Set(fillMethod, value); }

    Texture* MainTexture() override;
    void FillMesh(MeshBuilder& mesh) override;
    void SetNativeSize() override;
    float GetMinWidth() override { return 0; }
    float GetMinHeight() override { return 0; }
    float GetPreferredWidth() override { return GetPreferredSize().x; }
    float GetPreferredHeight() override { return GetPreferredSize().y; }

private:
    Ref<Sprite> sprite, overrideSprite;
    Ref<Sys::Object> kept; // as long as `sprite` is shown
    Type imageType = Type::Simple;
    bool fillCenter = true, fillClockwise = true;
    float fillAmount = 1;
    FillMethod fillMethod = FillMethod::Radial360;
    int fillOrigin = 0; // a side or corner, in the order in which the fill methods count them

    template <class T> void Set(T& field, T value) {
        if (std::exchange(field, value) != value) MarkVertices();
    }
    void SpriteChanged();
    Vector2 GetPreferredSize() const;
};

ENGINE_ENUM(Image::Type, Simple, Sliced, Tiled, Filled)
ENGINE_ENUM(Image::FillMethod, Horizontal, Vertical, Radial90, Radial180, Radial360)

// Shows a texture, or a part of it.
class RawImage : public MaskableGraphic {
    ENGINE_TYPE(RawImage, MaskableGraphic)

public:
    static inline Ref<Sys::Object> (*keep)(Texture* shown) = [](Texture*) { return Ref<Sys::Object>(); }; // see `Sprite`

    Texture* GetTexture() const { return texture.Get(); }
    void SetTexture(Texture* value);
    void SetUvRect(const Rect& value);

    Texture* MainTexture() override { return texture.Get(); }
    void FillMesh(MeshBuilder& mesh) override;
    void SetNativeSize() override;

private:
    Ref<Texture> texture;
    Ref<Sys::Object> kept;
    Rect uvRect = {0, 0, 1, 1};
};

} // namespace Engine::UI
