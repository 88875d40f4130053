#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"

namespace Client {

// Invisible: only catches what points at its rectangle.
class UIEmptyImage : public UI::MaskableGraphic {
    ENGINE_TYPE(UIEmptyImage, UI::MaskableGraphic)

public:
    void FillMesh(UI::MeshBuilder&) override {}
};

} // namespace Client
