#pragma once

#include "engine/ui/graphics/Graphic.h"

namespace Client {

using namespace Engine;

// Materials that others put on graphics for a while: the newest one shows. Once all are taken back, a graphic has its own again. A copy has
// them, too, if it is below the same lenders.
struct LentMaterials {
    static void Put(UI::Graphic& graphic, Component& lender, Material& material);
    static void TakeBack(UI::Graphic& graphic, const Component* lender);
};

} // namespace Client
