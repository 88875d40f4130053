#pragma once

#include "engine/ui/graphics/MeshEffects.h"

// Effects that put the characters of a text elsewhere. They rely on a quad for each.

namespace Client {

// Moves each character further to the right than the one before it, always by the same amount, over all lines.
class TextSpacing : public UI::BaseMeshEffect {
    ENGINE_TYPE(TextSpacing, UI::BaseMeshEffect)

public:
    float _textSpacing = 1;

    void ModifyMesh(UI::MeshBuilder& mesh) override;
};

// Writes a text in columns, from the top of the rectangle.
class VirticalText : public UI::BaseMeshEffect {
    ENGINE_TYPE(VirticalText, UI::BaseMeshEffect)

public:
    float spacing = 1;   // from one character to the next, in parts of the font size
    int orientation = 0; // 1: the first column is the rightmost

    void ModifyMesh(UI::MeshBuilder& mesh) override;
};

} // namespace Client
