#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Client {

using namespace Engine;

// Invisible, and the last thing below a mask. It ends the mask where it covers it, so that nothing that is drawn later is cut.
class ClearMaskGraphic : public UI::Graphic {
    ENGINE_TYPE(ClearMaskGraphic, UI::Graphic)

public:
    ~ClearMaskGraphic() override;
    Material* ModifyMaterial(Material* base) override;

private:
    Ref<Material> unmask;

    void Use(Material* material);
    void OnDisable() override;
};

} // namespace Client
