#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Client {

using namespace Engine;

// Invisible, and the last thing below a mask. It ends the mask where it covers it, so that nothing that is drawn later is cut.
class ClearMaskGraphic : public UI::Graphic {
    ENGINE_TYPE(ClearMaskGraphic, UI::Graphic)

public:
    ~ClearMaskGraphic() override;

private:
    Ref<Material> unmask;

    void Use(Material* material);
    Material* MaskedMaterial(Material& base) override;
    void OnDisable() override;
};

} // namespace Client
