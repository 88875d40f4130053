#pragma once

#include "ui/effects/StreamEffect.h"

// Effects on pictures and texts alike.

namespace Kestrom {

// Two colours that run into each other.
class UIGradient : public StreamEffect {
    ENGINE_TYPE(UIGradient, StreamEffect)

public:
    enum class GradientModeEnum { GlobalFullRect = 0, Local = 1, GlobalTextArea = 2 }; // over the rectangle, each quad, or what is drawn
    enum class GradientDirectionEnum { Vertical = 0, Horizontal = 1 };
    enum class ColorModeEnum { Override = 0, Additive = 1, Multiply = 2 };

    GradientModeEnum gradientMode = GradientModeEnum::Local;
    GradientDirectionEnum gradientDirection = GradientDirectionEnum::Vertical;
    ColorModeEnum colorMode = ColorModeEnum::Override;
    bool useGraphicAlpha = true;

    const Color& GetColor1() const { return vertex1; } // at the top or at the left
    void SetColor1(const Color& color) { Set(vertex1, color); }
    const Color& GetColor2() const { return vertex2; }
    void SetColor2(const Color& color) { Set(vertex2, color); }

private:
    Color vertex1 = Color::white, vertex2 = Color::black;

    void Set(Color& field, const Color& color);
    float BlendOf(const UIVertex& vertex, size_t corner, const Rect& box, bool isText) const;
    bool Modify(Stream& stream) override;
};

// Raised edges: two light layers on one side, three dark ones on the other.
class UIOuterBevel : public StreamEffect {
    ENGINE_TYPE(UIOuterBevel, StreamEffect)

public:
    Color highlightColor = Color::white, shadowColor = Color::black;
    Vector2 bevelDirectionAndDepth = {1, 1};
    bool useGraphicAlpha = true;

private:
    bool Modify(Stream& stream) override;
};

// Moves the corners of the box, and all between them.
class UISkew : public StreamEffect {
    ENGINE_TYPE(UISkew, StreamEffect)

public:
    enum class SkewMode { FullRect = 0, TextArea = 1 };

    SkewMode skewMode = SkewMode::FullRect;
    Vector2 lowerLeftOffset, lowerRightOffset, upperLeftOffset, upperRightOffset;

private:
    bool Modify(Stream& stream) override;
};

// A simple image with its mirror image beside it, below it, or both.
class UIImageMirror : public StreamEffect, public UI::ILayoutElement {
    ENGINE_TYPE(UIImageMirror, StreamEffect)

public:
    enum class MirrorModeType { Horizontal = 0, Vertical = 1, Quad = 2 };

    MirrorModeType mirrorMode = MirrorModeType::Horizontal;

    float GetMinWidth() override { return 0; }
    float GetMinHeight() override { return 0; }
    float GetPreferredWidth() override;
    float GetPreferredHeight() override;

private:
    bool Modify(Stream& stream) override;
};

// Flips a graphic around the middle of its rectangle, even while this is disabled.
class UIFlippable : public UI::BaseMeshEffect {
    ENGINE_TYPE(UIFlippable, UI::BaseMeshEffect)

public:
    bool horizontal = false, veritical = false;

    void ModifyMesh(UI::MeshBuilder& mesh) override;
};

ENGINE_ENUM(UIGradient::GradientModeEnum, GlobalFullRect, Local, GlobalTextArea)
ENGINE_ENUM(UIGradient::GradientDirectionEnum, Vertical, Horizontal)
ENGINE_ENUM(UIGradient::ColorModeEnum, Override, Additive, Multiply)
ENGINE_ENUM(UISkew::SkewMode, FullRect, TextArea)
ENGINE_ENUM(UIImageMirror::MirrorModeType, Horizontal, Vertical, Quad)

} // namespace Kestrom
