#pragma once

#include "ui/effects/StreamEffect.h"

// Effects for texts only. They rely on a quad for every character, in the order of the text.

namespace Engine::UI {
class Text;
}

namespace Kestrom {

// Makes letters stand out of the screen, by four layers.
class UIDepthEffect : public StreamEffect {
    ENGINE_TYPE(UIDepthEffect, StreamEffect)

public:
    Color effectColor = Color::black;
    Vector2 directionAndDepth = {-1, 1};
    Vector2 depthPerspectiveStrength;               // how far the layers run towards the middle
    bool onlyInitialCharactersGenerateDepth = true; // not what effects before this one have added
    bool useGraphicAlpha = true;

private:
    bool Modify(Stream& stream) override;
};

// Bends a text along a curve.
class UICurvedText : public StreamEffect {
    ENGINE_TYPE(UICurvedText, StreamEffect)

public:
    enum class CurveModeEnum { TextArea = 0, FullRect = 1 };

    CurveModeEnum curveMode = CurveModeEnum::TextArea;
    AnimationCurve curve = {{{0, 0, 0, 2}, {1, 0, -2, 0}}};
    float strength = 1, frequency = 1, phase = 0;

private:
    bool Modify(Stream& stream) override;
};

// Wraps a text around an upright cylinder, with its middle in front. Without a radius there is nothing to see.
class UICylinderText : public UI::BaseMeshEffect {
    ENGINE_TYPE(UICylinderText, UI::BaseMeshEffect)

public:
    float radius = 220;

    void ModifyMesh(UI::MeshBuilder& mesh) override;
};

// Spaces the letters of each line so that it fills a width.
class UITextExpand : public StreamEffect {
    ENGINE_TYPE(UITextExpand, StreamEffect)

public:
    float fitWidth = -1;    // not above 0: the rectangle's
    std::vector<int> skips; // letters behind which no room is added; negative ones count from the end of the line, -1 for its last gap

private:
    bool IsSkip(int letter, int length) const;
    bool Modify(Stream& stream) override;
};

// Adds the same space behind every letter, in parts of the font size.
class UILetterSpacing : public StreamEffect {
    ENGINE_TYPE(UILetterSpacing, StreamEffect)

public:
    float GetSpacing() const { return spacing; }
    void SetSpacing(float value);

private:
    float spacing = 0;

    bool Modify(Stream& stream) override;
};

ENGINE_ENUM(UICurvedText::CurveModeEnum, TextArea, FullRect)

} // namespace Kestrom
