#pragma once

#include "engine/graphics/renderers/MeshRenderer.h"

#include <unordered_map>

namespace Client {

// Gives things of each name an order of their own, so that equal ones are drawn together.
struct GPUInstancingOrderGroup {
    // Adds to the renderers' sorting orders, so a second call moves them further.
    static void RefreshRenderOrder(const SceneObject& object, std::span<MeshRenderer* const> renderers);
    static void OnGameStop();

private:
    static inline int curOrder = 0; // of the next new name
    static inline std::unordered_map<std::string, int> groupOrder;
};

} // namespace Client
