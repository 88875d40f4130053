/*
 * Blur and grey last from creation to destruction, so disabling these components doesn't end them.
 * The overlay and the bevel come and go with OnEnable and OnDisable, and they also change vertices
 * through Modify. Setters skip equal values and pass on the others through the object's
 * UIMaterialEffect.
 */
#pragma once

#include "ui/effects/StreamEffect.h"
#include "ui/effects/UIMaterialEffect.h"

// Looks of pictures and texts that need a shader. Those on one object act together.

namespace Kestrom {

// Keeps its blur while disabled; only SetBlur(0) or destroying it takes the blur away.
class UIBlur : public ScriptBehaviour {
    ENGINE_TYPE(UIBlur, ScriptBehaviour)

public:
    float GetBlur() const { return blur; } // whole texels, up to 255
    void SetBlur(float value);

private:
    // As it was set, even if the material gets less of it: after SetBlur(256) this is 256, while
    // the key holds 0.
    float blur = 0;

    void OnCreate() override;
    void OnDestroy() override;
};

// Works like UIBlur, with its own entry in the same key, so an object can have both.
class UIGrayscale : public ScriptBehaviour {
    ENGINE_TYPE(UIGrayscale, ScriptBehaviour)

public:
    int GetGrayScale() const { return grayscale; } // 255: no colour is left
    void SetGrayScale(int value);

private:
    // The key keeps it in one byte, so the useful range is 0 to 255.
    int grayscale = 0;

    void OnCreate() override;
    void OnDestroy() override;
};

// A second picture over the first, which may drift.
class UIOverlayTexture : public StreamEffect {
    ENGINE_TYPE(UIOverlayTexture, StreamEffect)

public:
    enum class TextureModeEnum { Local = 0, GlobalTextArea = 1, GlobalFullRect = 2 }; // over each quad, what is drawn, or the rectangle

    Texture* GetOverlayTexture() const { return overlayTexture.Get(); }
    void SetOverlayTexture(Texture* value) { Set(overlayTexture, Ref<Texture>(value)); }
    ColorModeEnum GetColorMode() const { return colorMode; }
    void SetColorMode(ColorModeEnum value) { Set(colorMode, value); }
    float GetSpeed() const { return speed; }
    void SetSpeed(float value) { Set(speed, value); }
    TextureModeEnum GetTextureMode() const { return textureMode; }
    // Doesn't go through Set, because the material doesn't depend on the mode.
    void SetTextureMode(TextureModeEnum value);

private:
    Ref<Texture> overlayTexture;
    ColorModeEnum colorMode = ColorModeEnum::Blend;
    TextureModeEnum textureMode = TextureModeEnum::Local;
    float speed = 0;

    // While this is inactive the value is only stored, and OnEnable passes it on. Refreshing here
    // at once would bring back the overlay that OnDisable took off.
    template <class T> void Set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        if (IsActive()) Refresh();
    }
    // Writes texture, colour mode and speed together, and adds the UIMaterialEffect if there is
    // none.
    void Refresh();
    bool Modify(Stream& stream) override;
    void OnEnable() override;
    void OnDisable() override;
};

// Edges that look carved: light on one side, dark on the other.
class UIInnerBevel : public StreamEffect {
    ENGINE_TYPE(UIInnerBevel, StreamEffect)

public:
    const Color& GetHighlightColor() const { return highlightColor; }
    void SetHighlightColor(const Color& value) { Set(highlightColor, value); }
    ColorModeEnum GetHighlightColorMode() const { return highlightColorMode; }
    void SetHighlightColorMode(ColorModeEnum value) { Set(highlightColorMode, value); }
    const Color& GetShadowColor() const { return shadowColor; }
    void SetShadowColor(const Color& value) { Set(shadowColor, value); }
    ColorModeEnum GetShadowColorMode() const { return shadowColorMode; }
    void SetShadowColorMode(ColorModeEnum value) { Set(shadowColorMode, value); }
    const Vector2& GetBevelDirectionAndDepth() const { return bevelDirectionAndDepth; }
    void SetBevelDirectionAndDepth(const Vector2& value) { Set(bevelDirectionAndDepth, value); }

private:
    Color highlightColor = Color::white, shadowColor = Color::black;
    ColorModeEnum highlightColorMode = ColorModeEnum::Blend, shadowColorMode = ColorModeEnum::Blend;
    // The sign chooses the direction, the size the depth.
    Vector2 bevelDirectionAndDepth = {1, 1}; // in texels

    // Unlike the overlay's, this refreshes while inactive, too, but with the bevel off: an
    // existing material effect learns the new values, and none is added.
    template <class T> void Set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        Refresh(IsActive());
    }
    // True switches the bevel on and adds the UIMaterialEffect if needed; false switches it off
    // where there is one.
    void Refresh(bool isOn);
    // Needs quads of six vertices, and leaves their positions and colours alone.
    bool Modify(Stream& stream) override;
    void OnEnable() override;
    void OnDisable() override;
};

ENGINE_ENUM(UIOverlayTexture::TextureModeEnum, Local, GlobalTextArea, GlobalFullRect)

} // namespace Kestrom
