#pragma once

#include "engine/graphics/Material.h"

#include <functional>

namespace Engine::UI {

// Copies of materials that differ in what `change` sets, and follow their original in everything else.
struct MaterialCopies {
    static Ref<Material> Make(Material& original, std::function<void(Material& copy)> change);
    static void FollowOriginals(); // in every frame, before canvases are drawn
};

} // namespace Engine::UI
