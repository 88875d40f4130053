#pragma once

#include "engine/ui/graphics/MaskableGraphic.h"

namespace Client {

// Invisible: only catches what points at its rectangle.
class UIEmptyImage : public UI::MaskableGraphic {
    ENGINE_TYPE(UIEmptyImage, UI::MaskableGraphic)

public:
    bool HasPicture() const override { return false; }
};

} // namespace Client
