#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Client {

using namespace Engine;

// The last thing below a mask: ends it where both are, so that nothing that is drawn later is cut. Cannot be seen.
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
