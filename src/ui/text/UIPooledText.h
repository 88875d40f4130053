#pragma once

#include "engine/ui/text/Text.h"

#include <memory>

namespace Client {

// A text that needs little memory: while it is switched off another one uses its generator, and blanks have no vertices.
class UIPooledText : public UI::Text {
    ENGINE_TYPE(UIPooledText, UI::Text)

public:
    TextGenerator& Generator() override;
    TextGenerator& LayoutGenerator() override { return Generator(); }
    void FillMesh(UI::MeshBuilder& mesh) override { AddQuads(mesh, false); }

private:
    std::unique_ptr<TextGenerator> taken;

    void OnDisable() override;
};

} // namespace Client
